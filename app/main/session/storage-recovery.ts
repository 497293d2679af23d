import { mkdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { Main } from '../../contract.ts'
import { append } from '../../records/activity/audit.ts'
import { bind } from '../../records/attachment-context.ts'
import { fields, text } from '../../records/helpers.ts'
import * as users from '../../records/users/users.ts'
import { now } from '../../shared/business-date.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import type { BusinessRecords, KeySlot } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { atomic, remove, type Validate } from '../../vault/durable-write.ts'
import { envelope } from '../../vault/envelope.ts'
import { look } from '../../vault/file-content.ts'
import { keyOf, reauthenticate, signIn } from '../../vault/login.ts'
import { isContainer } from '../../vault/originals/database.ts'
import { type Found, findOriginals } from '../../vault/originals/found.ts'
import { backupsFolder } from '../../vault/rotated-backups.ts'
import { openVault } from '../../vault/seal.ts'
import { requireAvailable } from '../../vault/storage-folder.ts'
import { candidates, knownInstallation, markKnown, movedFrom } from '../../vault/storage-inspection.ts'
import { read } from '../../vault/vault-copy.ts'
import { countFailure, mustWait, reasonOf } from './attempts.ts'
import { changeMeta, rememberHistoricalReader } from '../saving/metadata.ts'
import { dropUnused, placeOriginals, refersToOriginals, tellLost } from '../saving/originals.ts'
import { type Enter, sessionOf } from './opening.ts'
import { activeProfile, type ProcessState, type Session, vault } from '../process.ts'
import { rules } from '../record-modules.ts'
import { remindOfRecoveryKey } from './recovery-reminder.ts'
import { sealCurrent, see, writeVault } from '../saving/vault-file.ts'

export const storageRecoveryHandlers = (main: Main, state: ProcessState, enter: Enter) =>
  ({
    async 'storage-recover'(input) {
      if (state.session) throw refusal('Lock the application before recovering damaged storage.')
      if (mustWait(state.attempts)) throw refusal('Wait before trying again.')
      const goBack = leaveLostFolder(state)
      try {
        const { canceled, filePaths } = await main.openFile({
          title: 'Recover encrypted storage - select verified previous storage or a backup',
          defaultPath: backupsFolder(vault(state)),
          filters: [{ name: 'Encrypted storage / previous copy', extensions: ['flvault', 'previous', 'tmp'] }],
        })
        return canceled || !filePaths[0] ? undefined : await enter(await recover(main, state, filePaths[0], fields(input)))
      } finally {
        dropUnused(state)
        if (!state.session) goBack()
      }
    },
  }) satisfies Partial<Handlers>

/**
 * A business whose drive is away for good comes back in the program's own folder. The other one stays listed: should it turn up
 * again, its copy is found there.
 */
function leaveLostFolder(state: ProcessState): () => void {
  const profile = activeProfile(state)
  const { storageLocationId } = profile
  try {
    requireAvailable(profile)
    return () => {}
  } catch {
    // Also while the settings wait for somebody's review: he has to get in first.
    const use = (id: string | undefined) =>
      changeMeta(state, () => {
        const chosen = activeProfile(state)
        if (id === undefined) delete chosen.storageLocationId
        else chosen.storageLocationId = id
      })
    use(undefined)
    mkdirSync(dirname(vault(state)), { recursive: true })
    return () => use(storageLocationId)
  }
}

/**
 * Keeps what is recovered from, and the vault that it replaces or, where that is damaged, its newest copy: somebody may have chosen an
 * older one by mistake, and two saves later nothing else on this computer would hold the newest records.
 */
function keepSafetyCopies(file: string, source: Buffer, isSound: boolean, validate: Validate) {
  const copies = [source]
  for (const newest of isSound ? [file] : candidates(file)) {
    try {
      const found = read(newest)
      validate(found)
      if (!found.equals(source)) copies.push(found)
      break
    } catch {
      // Damaged, or of another key, whose copies stay as they are.
    }
  }
  const time = now().getTime()
  copies.forEach((copy, i) => atomic(join(backupsFolder(file), `before-recovery-${time + i}.flvault`), copy, { validate }))
}

/** The records that lie in the vault now, if it opens with the key of the copy. Missing or damaged: that is what recovery is for. */
function soundRecords(file: string, key: Buffer): BusinessRecords | undefined {
  try {
    const records = rules.migrate(openVault(read(file), key, rules))
    rules.validate(records)
    return records
  } catch {
    return undefined
  }
}

/**
 * Whoever recovers a copy although nothing is damaged is one of today's users, and may do what he may today: otherwise a user
 * who was shut out since would come back with any older copy. The password of the copy counts from then on, since today's may
 * be what was lost.
 */
async function todaysUser(db: BusinessRecords, today: BusinessRecords, slot: KeySlot | undefined, password: unknown, key: Buffer) {
  db.access = today.access
  if (!slot) {
    const [owner] = users.activeOwners(db)
    await reauthenticate(db, owner, password, key)
    return owner!
  }
  const user = users.user(db, slot.id)
  if (!user) throw refusal('User disabled or credentials have changed.')
  user.slot = { ...slot, name: user.name }
  return user
}

/** Makes a copy of the vault the current one, and opens it. */
async function recover(
  main: Main,
  state: ProcessState,
  source: string,
  { password, userId, confirm }: Readonly<Record<string, unknown>>,
): Promise<Session> {
  let key: Buffer | undefined
  let originals: Found | undefined
  try {
    const file = vault(state)
    see(state)
    const bytes = read(source)
    const sealed = envelope(bytes)
    const found = await keyOf(sealed, password, text(userId))
    key = found.key
    originals = findOriginals(file, key, rules, source)
    const db = openVault(sealed, key, rules)
    originals.lookBeside(db)
    bind(originals.found ? { ...originals, verify: () => true } : originals)

    const expected = knownInstallation(file)
    if (expected !== undefined && expected !== db.installationId) {
      throw refusal('This backup belongs to another business. Use the normal Restore option for an intentional replacement.')
    }
    if (confirm !== true) throw refusal('Confirm recovery before replacing current storage.')

    rules.restored(rules.migrate(db))
    // What a business that has moved left here is older than any backup of it.
    const today = movedFrom(file) ? undefined : soundRecords(file, key)
    const user = today ? await todaysUser(db, today, found.slot, password, key) : await signIn(db, found.slot, password, key)
    users.assert(user, 'backup.manage')
    rules.validate(db)

    keepSafetyCopies(file, bytes, today !== undefined, copy => openVault(copy, found.key, rules))
    append(db, 'Explicit recovery from encrypted backup', {
      entityType: 'recovery',
      entityId: db.installationId,
      source: 'backup',
      reason: 'Confirmed by local owner',
    })
    // Only somebody who is in can review the settings. The next save of old invoices asks for that.
    if (state.metadataStatus !== 'needs-review') rememberHistoricalReader(state, db)
    // The copy may be older than the recovery key that its owner saved last.
    remindOfRecoveryKey(state)
    const session = sessionOf(db, key, user, sealed)
    const content = sealCurrent(session)
    // A link that leads nowhere any more would lead the records there.
    if (!look(file)) remove(file)
    if ([file, source].some(isContainer) || refersToOriginals(db)) tellLost(main, placeOriginals(state, session, content, originals))
    else writeVault(state, content, key)
    // It may say that the business has moved, and the next start would look for it there.
    markKnown(file, db.installationId, db.schemaRevision)
    return session
  } catch (error) {
    key?.fill(0)
    countFailure(state.attempts)
    throw refusal('Storage recovery failed: {reason} Current records were not reset.', {
      reason: reasonOf(error) || 'That password does not open this backup. Use the password you had when you saved it.',
    })
  } finally {
    originals?.close()
  }
}
