// A deletion that somebody has confirmed is finished, whatever came in between: before any business opens again.
import type { Ending } from '../carrier.ts'
import { codedRefusal, type Refusal } from '../shared/refusal.ts'
import { realFolder } from '../vault/originals/plain-path.ts'
import { complete, type Erased, execute, type Journal, metadata, pending } from './erasure.ts'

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

/**
 * At the start. Settings that somebody has to look at first can't forget a business for good. What a subject keeps where it can't be read any
 * more opens nothing either, and is no reason to keep all other businesses closed.
 */
export async function finishDeletions(folder: string, means: Means): Promise<void> {
  const root = realFolder(folder)
  for (const journal of pending(root)) {
    const { kept } = await finish(root, journal, {
      async forget(business) {
        await means.forget(business).catch(error => console.error('Something of a deleted business could not be forgotten:', error))
      },
      changeSettings(change) {
        try {
          means.changeSettings(change)
        } catch (error) {
          throw Object.assign(codedRefusal('INSTALLER_ERASURE_PENDING'), { cause: error })
        }
      },
    })
    for (const path of kept) console.error(`Kept, since it is not the program's: ${path}`)
  }
}
