// A deletion that somebody has confirmed is finished, whatever came in between.
import type { Ending } from '../carrier.ts'
import { codedRefusal, type Refusal } from '../shared/refusal.ts'
import { realFolder } from '../vault/originals/plain-path.ts'
import { complete, dropEnded, type Erased, execute, type Journal, metadata, pending, takeAll } from './erasure.ts'

type Means = Pick<Ending, 'changeSettings' | 'forget'>

/** All that follows once a deletion is decided and nobody has the business open. Done again from its beginning, it ends the same. */
export async function finish(root: string, journal: Journal, { changeSettings, forget }: Means): Promise<Erased> {
  const result = execute(root, journal)
  changeSettings(settings => void metadata(settings, journal))
  await forget(journal)
  complete(root, journal)
  return result
}

/** What somebody hears whose deletion is decided, and has stopped on the way. */
export function unfinished(error: unknown): Refusal {
  const { code = '', message } = error as Refusal
  const detail = `Local deletion could not finish. The confirmed deletion journal is retained; close and reopen ZRN Pane to resume. ${message}`
  const failure = codedRefusal('PRIVACY_DELETE_FAILED', detail)
  return Object.assign(failure, { cause: error }, /^(PRIVACY_|INSTALLER_|ACCOUNT_OS_PROTECTION_)/.test(code) && { code })
}

/** A deletion that goes on at the next start. */
export interface Waiting {
  profileId: string
  /** What can't be removed now. */
  left: string[]
  /** What else has stopped it. */
  error?: unknown
}

interface AtStart extends Means {
  /** Takes the business out of the copies that Setup keeps, where there are any. */
  leaveCopies?: ((journal: Journal) => Promise<void>) | undefined
}

/**
 * At the start. Whatever stops a deletion is no reason to keep all other businesses closed: it waits for the next start, and this one goes on
 * without its business.
 */
export async function finishDeletions(folder: string, { changeSettings, forget, leaveCopies }: AtStart): Promise<Waiting[]> {
  const root = realFolder(folder)
  const waiting: Waiting[] = []
  let journals: Journal[] = []
  try {
    dropEnded(root)
    journals = pending(root)
  } catch (error) {
    console.error('The notes of deletions can’t be read now:', error)
  }
  for (const journal of journals) {
    const waits: Waiting = { profileId: journal.profileId, left: [] }
    try {
      const { kept, left } = takeAll(root, journal)
      for (const path of kept) console.error(`Kept, since it is not the program's: ${path}`)
      waits.left = left
      changeSettings(settings => void metadata(settings, journal))
      await forget(journal).catch(error => console.error('Something of a deleted business could not be forgotten:', error))
      if (!left.length) {
        // Last: they take minutes, which nobody shall lose at each start for a drive that is away.
        await leaveCopies?.(journal)
        complete(root, journal)
        continue
      }
    } catch (error) {
      waits.error = error
    }
    waiting.push(waits)
  }
  return waiting
}
