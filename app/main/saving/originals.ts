// The store of originals of the open business, where it has one: then it lies at the place of the vault file, and holds the records
// as well. It opens together with the business, under the same key, and closes with it.

import { existsSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Main } from '../../contract.ts'
import { bind, candidate, type Resolver } from '../../records/attachment-context.ts'
import { now } from '../../shared/business-date.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { databaseSays, isFull, wordsFor } from '../../shared/system-errors.ts'
import type { Text } from '../../shared/texts/index.ts'
import { translator } from '../../shared/texts/translator.ts'
import { atomicCopy, rename } from '../../vault/durable-write.ts'
import { type Container, open } from '../../vault/originals/container.ts'
import { isContainer } from '../../vault/originals/database.ts'
import { keepOriginals, restoreRecords } from '../../vault/originals/copies.ts'
import { BACKUP, type Found, useSpares } from '../../vault/originals/found.ts'
import { inline } from '../../vault/originals/inline.ts'
import { realPlace } from '../../vault/originals/plain-path.ts'
import { copyRecords, isLarge } from '../../vault/originals/record-copies.ts'
import { slots } from '../../vault/originals/slots.ts'
import { backupsFolder } from '../../vault/own-names.ts'
import { type RotateOptions } from '../../vault/rotated-backups.ts'
import { useBlocks } from '../../vault/seal.ts'
import type { SealedVault } from '../../vault/sealed-vault.ts'
import { requireSame, sight } from '../../vault/sighting.ts'
import { type ProcessState, type Session, vault } from '../process.ts'
import { rules } from '../record-modules.ts'
import { copyingUntil } from './copying.ts'

/** From here on the running work, and all that comes later, reads its originals from this store. */
export function hold(state: ProcessState, originals: Container | undefined): void {
  if (state.originals !== originals) state.originals?.close()
  state.originals = originals
  bind(originals ?? null)
}

/** Opens the store of the business that is being opened, if it has one. */
export function openOriginals(state: ProcessState, key: Uint8Array): void {
  const file = vault(state)
  if (!isContainer(file)) {
    hold(state, undefined)
    return
  }
  // The smaller the text of the records, the quicker each save. No older program reads a store anyway.
  useBlocks(key)
  const originals = open(realPlace(file), key, rules)
  useSpares(originals, file, rules, () => state.session?.db)
  hold(state, originals)
}

/** Closes what was opened for a business that then didn't open. */
export function dropUnused(state: ProcessState): void {
  if (!state.session) hold(state, undefined)
}

/** Runs work that needs the originals of the open business, whoever asks for it. */
export const resolving = <T>({ originals }: ProcessState, work: () => T): T => (originals ? originals.run(work) : work())

/** Begins a save: takes the originals out of changed records into the store, if there is one. */
export function takeOriginals(state: ProcessState, records: BusinessRecords, sealed: () => SealedVault): void {
  const { originals } = state
  if (!originals) return
  try {
    originals.take(records)
    if (isInPlace(originals)) return
  } catch (error) {
    if (isInPlace(originals)) throw error
  }
  // The version that is kept needs its new originals in it: the store won't have them.
  originals.undo()
  refuseElsewhere(state, sealed())
}

/** Writes sealed records into the store, unless somebody else has changed it. */
export function writeInto(state: ProcessState, originals: Container, content: SealedVault, key: Uint8Array): void {
  try {
    // First, or somebody else could save between the look and the writing.
    originals.claim()
  } catch (error) {
    if (isInPlace(originals)) throw error
  }
  if (!isInPlace(originals)) {
    originals.undo()
    refuseElsewhere(state, content)
  }
  originals.write(content, key)
}

/** Whether the store still lies where it was opened. */
export function isInPlace(originals: Container): boolean {
  try {
    return originals.isOwn()
  } catch {
    // The drive is gone, and what was open on it with it.
    return false
  }
}

/** Says why the store is not where it was: its drive is away, or somebody has put another version there. */
function refuseElsewhere(state: ProcessState, content: SealedVault): never {
  const file = vault(state)
  requireSame(file, state.sightings.get(file), content.whole, () => true)
  throw refusal('A file or folder is missing. If it is on another drive, connect that drive and try again.')
}

/** Puts a new store with these records in place of whatever lies there, which is kept. Answers the names of originals that are missing. */
export function placeOriginals(state: ProcessState, session: Session, content: SealedVault, source?: Found): string[] {
  const file = vault(state)
  const { db: records, key, salt, recovery } = session
  const keep = () => {
    // First: an open store knows what it was, and one that is opened again would take another version for its own.
    requireSame(file, state.sightings.get(file), content.whole, () => true)
    // Windows moves no file that is open.
    source?.close()
    if (!existsSync(file)) return undefined
    mkdirSync(backupsFolder(file), { recursive: true })
    // A second name instead would lock its user out after a crash in this moment: a store may have one only. A damaged one may
    // still have originals that no copy has.
    const kept = join(backupsFolder(file), `before-recovery-${now().getTime()}-store.flvault`)
    rename(file, kept)
    return kept
  }
  const { saved, lost } = restoreRecords(
    { destination: realPlace(file), key, records, credentials: { salt, recovery }, source, keep },
    rules,
  )
  state.sightings.set(file, sight(file))
  openOriginals(state, key)
  session.db = saved
  return lost
}

// ---- Backups

/** So much is copied within a save; more goes on beside it. */
const QUICK = 32 * 1024 * 1024

/** Copies of originals that are being brought up to date beside everything else, by path; and why one of them failed. */
const copies = new Map<string, { failure?: string }>()

interface Copied {
  /** What was written, where that is known. */
  content?: SealedVault | undefined
  isProven(copy: string): boolean
  isSound(copy: string): boolean
}

/** How the backups of records with a store are made. `renew` makes them once more, when all originals are there. */
export const copiesOf = (
  originals: Container,
  renew: () => void,
  { content = originals.records(), isProven, isSound }: Copied,
): Pick<RotateOptions, 'content' | 'update' | 'complete'> => ({
  ...(isLarge(content)
    ? {
        update(copy) {
          try {
            copyRecords(content, copy, { key: originals.key, identity: originals, isProven: isProven(copy), isSound })
          } catch (error) {
            // Some network drives know no locks, which a store needs. There a copy is a plain file.
            if ((error as { errcode?: number }).errcode === undefined || databaseSays(error, 'full', 'readOnly')) throw error
            atomicCopy(content.whole, copy, isSound)
          }
        },
      }
    : { content: content.whole }),
  complete(location) {
    const file = realPlace(join(location, BACKUP))
    const running = copies.get(file)
    try {
      if (!running && keepOriginals(originals, file, rules, QUICK)) return undefined
    } catch (error) {
      // The records get their copies all the same.
      return wordsFor(error)
    }
    if (!running || running.failure) void copyBeside(originals, file, renew)
    return running?.failure ?? UNFINISHED
  },
})

const UNFINISHED: Text = 'Receipts and documents are still being copied to this place.'

async function copyBeside(originals: Container, file: string, renew: () => void): Promise<void> {
  copies.set(file, {})
  try {
    await copyingUntil(originals.closing.signal, 'keepOriginals', originals.file, file, originals.key)
    copies.delete(file)
    renew()
  } catch (error) {
    if (originals.closing.signal.aborted) copies.delete(file)
    else copies.set(file, { failure: wordsFor(error) })
  }
}

/** Whether records need a store. */
export const refersToOriginals = (records: BusinessRecords): boolean => slots(records).some(({ item }) => candidate(item.data))

/** Says which originals are damaged in every copy. Nobody waits for the answer. */
export const tellLost = (main: Main, names: readonly string[]): void =>
  tell(main, names, (T, names) => T('These documents were damaged in every copy and could not be recovered: {names}', { names }))

/** Says which originals a copy lacks that somebody has brought back: he may have them somewhere else. */
export const tellMissing = (main: Main, names: readonly string[]): void =>
  tell(main, names, (T, names) =>
    T(
      'Your records are back. The files of these receipts and documents were not found with the copy, or are damaged there: {names}. They lie in “originals.store”, in the folder where the copy was made. Bring that whole folder here, choose “Settings → Password & backup → Restore backup” and the copy inside it: then they are back too.',
      { names },
    ),
  )

/** So many names are said. */
const MOST = 12

/** Says names that are missing, if there are any. */
export function tell(main: Main, names: readonly string[], say: (T: ReturnType<typeof translator>, names: string) => string) {
  if (!names.length) return
  const more = names.length > MOST ? ` … (+${names.length - MOST})` : ''
  const message = say(translator(main.language), names.slice(0, MOST).join(', ') + more)
  void main.ask({ type: 'warning', title: 'ZRN Pane', message, buttons: ['Close'] })
}

const tellNoStore = (error: unknown) => console.error(`Receipts get no store of their own: ${wordsFor(error)}`)

/** Some network drives know no locks, which a store needs. There the originals stand in the records, as they did before. */
export function withoutStore(error: unknown, records: BusinessRecords, source: Resolver): string[] {
  // That passes, and the records would take even more room with their originals in them.
  if (isFull(error) || databaseSays(error, 'readOnly')) throw error
  tellNoStore(error)
  return inline(records, source)
}

/** Answers whether a new business gets a store. Without one its originals stay in its records, where they are. */
export function getsStore(make: () => unknown): boolean {
  try {
    make()
    return true
  } catch (error) {
    tellNoStore(error)
    return false
  }
}
