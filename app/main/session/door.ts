// The one way into a business, whatever opens it: a password, a recovery key, an account, a copy of its vault.
// 1 no other business is open: there is one store of originals at a time
// 2 it is noted which vault lies there, and its envelope is read. What comes later isn't ours to replace
// 3 whoever asks finds the key that opens this envelope
// 4 the originals can be read before the records, which are checked with them. If somebody has saved meanwhile: again from 2
// 5 the records are read, and are those of this business
// 6 they are brought up to date, unless whoever asks has to be asked first
// 7 somebody is signed in who may be
// 8 they are checked as a whole
// 9 what must be saved before anybody is in is saved
// Only then is there a session, and `enter` of `opening.ts` makes it the open one. Whatever fails on the way: the key is wiped, the
// store closed, what was read leaves the memory, and until 9 nothing has changed on the disk.

import { randomBytes } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import type { Beginning, Entrant } from '../../carrier.ts'
import { bind } from '../../records/attachment-context.ts'
import { takeOver } from '../../records/copy.ts'
import { REVISION } from '../../records/migrate.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { seed } from '../../updates/feed.ts'
import { remove } from '../../vault/durable-write.ts'
import { envelope, type VaultEnvelope } from '../../vault/envelope.ts'
import { look } from '../../vault/file-content.ts'
import { isContainer } from '../../vault/originals/database.ts'
import { type Found, findOriginals } from '../../vault/originals/found.ts'
import { openVault } from '../../vault/seal.ts'
import type { SealedVault } from '../../vault/sealed-vault.ts'
import { knownInstallation, markKnown, requireOwn } from '../../vault/storage-inspection.ts'
import { read, readEnvelope } from '../../vault/vault-copy.ts'
import { type ProcessState, type Session, vault } from '../process.ts'
import { rules } from '../record-modules.ts'
import { publisher } from '../release.ts'
import { dropUnused, getsStore, openOriginals, placeOriginals, refersToOriginals, withoutStore } from '../saving/originals.ts'
import { sealCurrent, see, trust, writeVault } from '../saving/vault-file.ts'
import { legible } from './later-version.ts'
import { forgetRead } from './lock.ts'
import { remindOfRecoveryKey } from './recovery-reminder.ts'
import { sessionOf } from './opening.ts'

/** What is opened. */
export interface Source {
  envelope(): VaultEnvelope
  /** Makes the originals readable. False if the envelope is no longer the newest one. */
  originals(sealed: VaultEnvelope, key: Buffer): boolean
  /** The records as they were saved; refuses those of another business. */
  records(sealed: VaultEnvelope, key: Buffer): BusinessRecords
  upToDate(records: BusinessRecords, sealed: VaultEnvelope, key: Buffer): BusinessRecords
  /** What was read is sound, as it lies there. */
  checked?(): void
}

export async function openWith(state: ProcessState, source: Source, entrant: Entrant): Promise<Session> {
  if (state.session) throw refusal('Lock before switching local accounts.')
  let key: Buffer | undefined
  try {
    const sealed = source.envelope()
    const opened = await entrant.key(sealed)
    key = opened.key
    if (!source.originals(sealed, key)) {
      key.fill(0)
      return await openWith(state, source, entrant)
    }
    const stored = legible(sealed, () => source.records(sealed, opened.key))
    const revision = stored.schemaRevision ?? 1
    if (revision < REVISION) entrant.older?.(revision, key)
    const db = legible(sealed, () => source.upToDate(stored, sealed, opened.key))
    const user = await entrant.signIn(db, { ...opened, revision })
    legible(sealed, () => rules.validate(db))
    if (revision === REVISION) source.checked?.()
    const session = sessionOf(db, key, user.id, sealed)
    return (await entrant.settle?.(session, revision)) ?? session
  } catch (error) {
    key?.fill(0)
    dropUnused(state)
    void forgetRead(state)
    throw error
  }
}

/**
 * The vault of the chosen business. `whole`: it is going to be written under another key, so nothing of it may be taken over as it is,
 * or be proved later.
 */
export function vaultOf(state: ProcessState, { whole = false } = {}): Source {
  const file = vault(state)
  return {
    envelope() {
      see(state)
      return readEnvelope(file)
    },
    originals(sealed, key) {
      openOriginals(state, key)
      return !state.originals || state.originals.holds(sealed)
    },
    records(sealed, key) {
      const records = openVault(sealed, key, rules, { provesLater: !whole, keeps: !whole })
      requireOwn(file, records)
      return records
    },
    upToDate(records, sealed, key) {
      const stored = { ...records }
      try {
        rules.migrate(records)
      } catch (error) {
        // What lies in blocks can't be changed, and seldom needs it: only when this program fills something that the last one didn't know.
        if (error instanceof TypeError) return rules.migrate(openVault(sealed, key, rules, { provesLater: !whole }))
        throw error
      }
      takeOver(stored, records)
      return records
    },
    // The next save needn't check these bytes again before it keeps them as the previous copy.
    checked: () => trust(state, file, state.sightings.get(file)),
  }
}

/** Another copy of the business, from wherever. It takes the place of the vault only when `settle` says so. */
export interface Copy extends Source {
  /** The copy as it was read. */
  readonly bytes: Buffer
  /** Puts what was opened where the vault lies, which is kept. Answers the names of originals that are missing. */
  takePlace(session: Session): string[]
  /** Its originals are read until then. */
  close(): void
}

export function copyOf(state: ProcessState, path: string): Copy {
  const file = vault(state)
  let bytes: Buffer = Buffer.alloc(0)
  let originals: Found | undefined

  function withStore(session: Session, content: SealedVault): string[] {
    try {
      return placeOriginals(state, session, content, originals)
    } catch (error) {
      // Once it was closed, the store was made: then it isn't the drive that can't have one.
      if (!originals || originals.isClosed || (error as { errcode?: number }).errcode === undefined) throw error
      const missing = withoutStore(error, session.db, originals)
      writeVault(state, sealCurrent(session), session.key)
      return missing
    }
  }

  return {
    get bytes() {
      return bytes
    },
    envelope() {
      see(state)
      bytes = read(path)
      return envelope(bytes)
    },
    originals(_, key) {
      originals = findOriginals(file, key, rules, path)
      // They are looked for afterwards: where they are, the records themselves may tell.
      bind(originals.lenient)
      return true
    },
    records(sealed, key) {
      const records = openVault(sealed, key, rules)
      originals?.lookBeside(records)
      const expected = knownInstallation(file)
      if (expected !== undefined && expected !== records.installationId) {
        throw refusal('This backup belongs to another business. Use the normal Restore option for an intentional replacement.')
      }
      return records
    },
    upToDate: rules.migrate,
    takePlace(session) {
      const content = sealCurrent(session)
      // A link that leads nowhere any more would lead the records there.
      if (!look(file)) remove(file)
      let lost: string[] = []
      // Those of a company come from its other computers, whatever it had here so far.
      const needsStore = refersToOriginals(session.db) || session.db.cloud114 !== undefined
      if (needsStore || [file, path].some(isContainer)) lost = withStore(session, content)
      else writeVault(state, content, session.key)
      // It may say that the business has moved, and the next start would look for it there.
      markKnown(file, session.db.installationId, session.db.schemaRevision)
      return lost
    },
    close: () => originals?.close(),
  }
}

/** Records as a new business begins with. */
export function newRecords(state: ProcessState): BusinessRecords {
  if (state.workspace.travel) throw refusal('The prepared USB records are missing. Return to the office copy; no new records were created.')
  const records = rules.migrate(rules.initial())
  if (state.mini) records.preferences.offline = true
  return seed(records, publisher(state))
}

/** Makes the vault of the chosen business, which has none yet. */
export async function begin(
  state: ProcessState,
  { key = randomBytes(32), records = newRecords(state), signIn, vault: known }: Beginning,
): Promise<Session> {
  const file = vault(state)
  // Only here. Where a folder is missing later on, its drive may be, and records that are saved in its place would vanish when it comes back.
  mkdirSync(dirname(file), { recursive: true })
  see(state)
  try {
    const db = rules.migrate(records)
    const user = await signIn(db, key)
    const session = sessionOf(db, key, user.id, known)
    remindOfRecoveryKey(state)
    const content = sealCurrent(session)
    if (!state.keepsOriginals || !getsStore(() => placeOriginals(state, session, content))) writeVault(state, content, key)
    return session
  } catch (error) {
    key.fill(0)
    dropUnused(state)
    throw error
  }
}
