// The open business and its file: sealing, writing, checking, and the copies that each save leaves.

import { existsSync, lstatSync, realpathSync } from 'node:fs'
import { basename, join } from 'node:path'
import { lengthOf, MAX_BYTES } from '../../cloud/snapshot.ts'
import { goesOnFrom, logEnd } from '../../records/activity/newest.ts'
import { type Resolver, run } from '../../records/attachment-context.ts'
import { now } from '../../shared/business-date.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { type Refusal, refusal } from '../../shared/refusal.ts'
import { wordsFor } from '../../shared/system-errors.ts'
import type { StorageSafety } from '../../shared/state.ts'
import { copiesIn } from '../../vault/backup-list.ts'
import { atomic } from '../../vault/durable-write.ts'
import { fileVersion, look } from '../../vault/file-content.ts'
import { LIMITS } from '../../vault/limits.ts'
import { fault } from '../../vault/originals/plain-path.ts'
import { verifyPublished } from '../../vault/published.ts'
import { backupsFolder } from '../../vault/own-names.ts'
import { rotate, secondFolder } from '../../vault/rotated-backups.ts'
import { openVault, sealRecords } from '../../vault/seal.ts'
import type { SealedVault } from '../../vault/sealed-vault.ts'
import { ANOTHER_VERSION, formOf, isStill, keepUnsaved, requireSame, sight } from '../../vault/sighting.ts'
import * as profiles from '../../vault/profiles.ts'
import { inspect, markKnown } from '../../vault/storage-inspection.ts'
import { backup, read } from '../../vault/vault-copy.ts'
import { requireStorage } from '../session/gates.ts'
import { notify } from '../window/lifecycle.ts'
import { rememberHistoricalReader, requireReader, saveMeta } from './metadata.ts'
import { copiesOf, resolving, writeInto } from './originals.ts'
import { activeProfile, type ProcessState, type Session, vault } from '../process.ts'
import { rules } from '../record-modules.ts'

/** The content of the vault file for these records. */
export const sealCurrent = ({ db, key, salt, recovery }: Omit<Session, 'currentUserId'>): SealedVault =>
  sealRecords(db, key, salt, recovery)

/** Opens vault bytes and checks everything in them. */
function validateVault(bytes: Uint8Array, key: Uint8Array): BusinessRecords {
  const records = rules.migrate(openVault(bytes, key, rules))
  rules.validate(records)
  return records
}

/** Checks everything in vault bytes, once for the same bytes. */
export const verifyVaultBytes = ({ provenVaults }: ProcessState, bytes: Uint8Array, key: Uint8Array): void =>
  provenVaults.verify(bytes, key, validateVault)

/** Whether a vault file opens with the key and is sound. One that nobody has touched since it was checked isn't read again. */
function isSound(state: ProcessState, file: string, key: Uint8Array): boolean {
  if (isProven(state, file)) return true
  const { originals } = state
  const verify = () => verifyVaultBytes(state, read(file), key)
  try {
    // A copy may refer to originals that only other stores have, as after the recovery of an older one.
    if (originals) run({ verify: () => true, read: reference => originals.read(reference) }, verify)
    else verify()
  } catch {
    return false
  }
  trust(state, file)
  return true
}

const isProven = ({ provenFiles }: ProcessState, file: string) => provenFiles.get(file) === fileVersion(file)

/** Notes that a vault file was checked, or holds what was; as it was seen, when that is a while ago. */
export const trust = ({ provenFiles }: ProcessState, file: string, { version } = { version: fileVersion(file) }) =>
  void provenFiles.set(file, version)

/** The first version of the envelope that is sealed in blocks. */
const BLOCKS = 4

/** Notes which vault lies there now. Whoever is going to replace it does so first: what comes later isn't his to replace. */
export function see(state: ProcessState): void {
  const file = vault(state)
  state.sightings.set(file, sight(file))
}

/**
 * Refuses where another version has taken the place of the open one, which is kept then. Whoever copies the vault asks first: it would be a copy
 * of that other version.
 */
export function requireStill(state: ProcessState): void {
  const { session } = state
  const file = vault(state)
  const seen = state.sightings.get(file)
  if (session && !isStill(file, seen)) requireSame(file, seen, sealCurrent(session).whole, copy => isSound(state, copy, session.key))
}

/**
 * Before a business is closed: a synchronised folder may have brought another version, with backups of its own. What was saved here last would
 * be in no file any more, so it gets one, which the next login offers.
 */
export function keepLast(state: ProcessState): void {
  const { session, sightings, meta, folder } = state
  if (!session) return
  const file = profiles.file(meta, folder, session.businessId)
  const seen = sightings.get(file)
  // Where the drive has gone, nothing is made in its place.
  if (!seen || isStill(file, seen) || sight(file).folder !== seen.folder) return
  const own = logEnd(session.db)
  const isFurther = (copy: string) => {
    const records = recordsIn(copy, session.key)
    return records !== undefined && logEnd(records)?.hash !== own?.hash && goesOnFrom(records, own)
  }
  const copies = copiesIn(backupsFolder(file))
  const [copy = file] = copies
  // A save that was refused has left one with the last change in it: nothing older may be offered in its place. Another computer's may have come since.
  const refused = copies.find(copy => basename(copy).startsWith('not-saved-')) ?? file
  if (!isStill(copy, seen) && ![file, copy, refused].some(isFurther)) keepUnsaved(file, sealCurrent(session).whole)
}

/**
 * Replaces the vault file. What it held before stays beside it if it opens with `previousKey`, which is another one only
 * when the business gets a new key.
 */
export function writeVault(state: ProcessState, sealed: SealedVault, key: Uint8Array, previousKey = key): void {
  requireStorage(state)
  if (state.quitting || !state.writes.owns()) throw refusal('Storage is closing or a write is outside its transaction.')
  const file = vault(state)
  if (state.originals) {
    const { originals } = state
    writeInto(state, originals, sealed, key)
    trust(state, file)
    state.sightings.set(file, sight(file, originals.ownHead))
    return
  }
  const content = sealed.whole
  if (formOf(content) >= BLOCKS) {
    // Programs from before can't read what comes now.
    requireReader(state, ['blocksReader'])
    const { form = BLOCKS } = state.sightings.get(file) ?? {}
    if (form < BLOCKS && existsSync(file)) backup(file, join(backupsFolder(file), `pre-migration-${now().getTime()}.flvault`))
  }
  const opens = (current: string) => isSound(state, current, previousKey)
  const mayReplace = () => requireSame(file, state.sightings.get(file), content, opens)
  // It may be a link into a synchronised folder. Replaced by a file, it would leave the old records there without a word.
  const place = lstatSync(file, { throwIfNoEntry: false })?.isSymbolicLink() ? realpathSync(file) : file
  try {
    atomic(place, content, { isSound: opens, mayReplace, makesFolder: false })
  } catch (error) {
    // Its last steps may fail when the new file is in place already. Then the records are saved, and the user must not hear otherwise.
    try {
      verifyPublished(place, content)
    } catch {
      // Another version may have taken its place in the same moment.
      if ((error as Refusal).code !== ANOTHER_VERSION) mayReplace()
      throw error
    }
  }
  trust(state, file)
  see(state)
}

/**
 * After a save: remembers that there are records here, and brings the backups up to them. A failure is shown, the save stands.
 * `content`: what was written, where that is known.
 */
export function markAndBackup(state: ProcessState, content?: SealedVault): void {
  const { session } = state
  if (!session) return
  const { db, key, salt } = session
  const file = vault(state)
  try {
    rememberHistoricalReader(state, db)
    if (state.originals) requireReader(state, ['blocksReader'])
    markKnown(file, db.installationId, db.schemaRevision)
    const profile = activeProfile(state)
    if (!profile.vaultCreated || profile.secondCopies !== secondCopies(db)) {
      Object.assign(profile, { vaultCreated: true, secondCopies: secondCopies(db) })
      saveMeta(state)
    }
    state.backupStatus = rotate(file, {
      salt,
      isSound: copy => isSound(state, copy, key),
      hasMore: copy => hasMore(state, copy, session),
      copied: copy => trust(state, copy),
      secondLocation: db.preferences.backupLocation ?? '',
      installationId: db.installationId,
      ...(state.originals &&
        copiesOf(state.originals, () => renewBackups(state, session.key), {
          content,
          isProven: copy => isProven(state, copy),
          isSound: copy => isSound(state, copy, key),
        })),
    })
    // Another version may have come in the same moment. Then these are copies of that one.
    if (!isStill(file, state.sightings.get(file))) keepUnsaved(file, sealCurrent(session).whole)
  } catch (error) {
    state.backupStatus = { errors: [{ error: wordsFor(error) }], verifiedAt: null }
  }
}

/** Where the backups on another drive are. */
export const secondCopies = ({ preferences: { backupLocation }, installationId }: BusinessRecords): string =>
  backupLocation ? secondFolder(backupLocation, installationId) : ''

/** For reading records alone. Where their originals are is another question. */
export const withoutOriginals: Resolver = {
  verify: () => true,
  read() {
    throw fault('LOCAL_OBJECT_UNAVAILABLE')
  },
}

/** The records in a copy that this key opens. */
export function recordsIn(copy: string, key: Uint8Array): BusinessRecords | undefined {
  try {
    return run(withoutOriginals, () => openVault(read(copy), key, rules, { provesLater: true }))
  } catch {
    return undefined
  }
}

/** Whether a copy has something that the open records lack, as when an older vault was brought back. */
function hasMore(state: ProcessState, copy: string, { db, key }: Session): boolean {
  // What this program has written, or is the vault itself, needn't be read.
  if (isProven(state, copy) || isStill(copy, state.sightings.get(vault(state)))) return false
  const records = recordsIn(copy, key)
  return records !== undefined && !goesOnFrom(db, logEnd(records))
}

/** Once more, after all that a place lacked has been copied there. */
function renewBackups(state: ProcessState, key: Buffer): void {
  const work = () => {
    if (state.session?.key !== key) return
    resolving(state, () => markAndBackup(state))
    notify(state.window, 'state-changed')
  }
  state.writes.run(work).catch(() => {})
}

/** From here on the user is warned that the business fills its file. */
const FULL = 0.7

/** What fills first: the file of the records, or what other computers can get of them. */
function fullest(bytes: number, records: BusinessRecords | undefined): NonNullable<StorageSafety['size']> {
  const room = (bytes: number, limit: number) => ({ bytes, limit, warning: bytes >= FULL * limit })
  const own = room(bytes, LIMITS.file)
  if (!records?.cloud114) return own
  const shared = room(lengthOf(records), MAX_BYTES)
  return shared.bytes / shared.limit > own.bytes / own.limit ? { ...shared, isCloud: true } : own
}

/** How well the records of the open business are kept. */
export function storageSafety(state: ProcessState): StorageSafety {
  const file = vault(state)
  const found = look(file)
  const bytes = state.originals?.recordsLength ?? (found && 'size' in found ? Number(found.size) : 0)
  return {
    ...inspect(file, true, isProven(state, file)),
    metadataStatus: state.metadataStatus,
    metadataError: state.metadataFault?.message ?? '',
    backup: state.backupStatus,
    limits: LIMITS,
    size: fullest(bytes, state.session?.db),
    canMoveOriginals: state.keepsOriginals && !state.originals,
  }
}
