import { randomBytes } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { append } from '../../records/activity/audit.ts'
import { takeOver } from '../../records/copy.ts'
import { fields, text } from '../../records/helpers.ts'
import { REVISION } from '../../records/migrate.ts'
import { now } from '../../shared/business-date.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { type Refusal, refusal } from '../../shared/refusal.ts'
import { wordsFor } from '../../shared/system-errors.ts'
import type { UnlockReply } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { isHeld } from '../../vault/durable-write.ts'
import { NEWER } from '../../vault/envelope.ts'
import { keyOf, owner, signIn } from '../../vault/login.ts'
import { backupsFolder } from '../../vault/rotated-backups.ts'
import { openVault } from '../../vault/seal.ts'
import { requireAvailable } from '../../vault/storage-folder.ts'
import { ANOTHER_BUSINESS, inspect, requireOwn } from '../../vault/storage-inspection.ts'
import { backup, readEnvelope } from '../../vault/vault-copy.ts'
import { countFailure, mustWait, reasonOf } from './attempts.ts'
import { requireErasureClear } from './gates.ts'
import { type Enter, sessionOf } from './opening.ts'
import { activeProfile, type ProcessState, type Session, vault } from '../process.ts'
import { rules } from '../record-modules.ts'
import { remindOfRecoveryKey } from './recovery-reminder.ts'
import { dropUnused, openOriginals, placeOriginals } from '../saving/originals.ts'
import { sealCurrent, see, trust, writeVault } from '../saving/vault-file.ts'

type Outcome = Session | Extract<UnlockReply, { migrationRequired: true }>

export const unlockHandlers = (state: ProcessState, enter: Enter) =>
  ({
    async 'vault-unlock'(input) {
      requireErasureClear(state)
      if (state.session) throw refusal('Lock before switching local accounts.')
      if (state.unlocking) throw refusal('Unlock already in progress.')
      state.unlocking = true
      try {
        const outcome = await unlock(state, fields(input))
        return 'migrationRequired' in outcome ? outcome : await enter(outcome)
      } finally {
        state.unlocking = false
        dropUnused(state)
      }
    },
  }) satisfies Partial<Handlers>

async function unlock(state: ProcessState, { password, userId, confirmMigration }: Readonly<Record<string, unknown>>): Promise<Outcome> {
  if (mustWait(state.attempts)) throw refusal('Too many attempts. Please wait a few seconds.')
  if (typeof password !== 'string') throw refusal('Enter a password.')
  const profile = activeProfile(state)
  requireAvailable(profile)
  see(state)
  const { recoveryRequired, error, currentExists } = inspect(vault(state), profile.vaultCreated)
  if (recoveryRequired) throw refusal('{reason} Use Recover damaged / missing storage.', { reason: error ?? '' })
  if (profile.authMode === 'google' && !(currentExists && profile.offlineConfigured)) {
    throw refusal(
      'This company uses Google sign-in. Offline password access has not been configured; reconnect to Google. Existing records were kept.',
    )
  }
  return currentExists ? open(state, password, text(userId), confirmMigration === true) : create(state, password)
}

/** Makes a business with its first Owner. */
async function create(state: ProcessState, password: string): Promise<Session> {
  // Only here. Where a folder is missing later on, its drive may be, and records that are saved in its place would vanish when it comes back.
  mkdirSync(dirname(vault(state)), { recursive: true })
  see(state)
  const key = randomBytes(32)
  try {
    const db = rules.migrate(rules.initial())
    if (activeProfile(state).businessType === 'sole') db.tax.businessType = db.company.businessType = 'sole'
    const session = sessionOf(db, key, await owner(db, password, key))
    remindOfRecoveryKey(state)
    const content = sealCurrent(session)
    if (!state.keepsOriginals || !getsStore(state, session, content)) writeVault(state, content, key)
    return session
  } catch (error) {
    key.fill(0)
    throw error
  }
}

/**
 * Brings records up to date. Those in blocks can't be changed, and seldom need it: only when this program fills something that
 * the last one didn't know, they are read once more.
 */
function upToDate(db: BusinessRecords, again: () => BusinessRecords): BusinessRecords {
  const stored = { ...db }
  try {
    rules.migrate(db)
  } catch (error) {
    if (error instanceof TypeError) return rules.migrate(again())
    throw error
  }
  takeOver(stored, db)
  return db
}

const UPGRADE: Text =
  'This release upgrades records to schema 9, including canonical work records and document preferences. A verified encrypted backup will be saved first. Older versions must not open the upgraded file. Existing financial records and recovery protection are retained.'

/** Some network drives know no locks, which a store needs. There the receipts go into the records, as they did before. */
function getsStore(state: ProcessState, session: Session, content: Buffer): boolean {
  try {
    placeOriginals(state, session, content)
    return true
  } catch (error) {
    console.error(`Receipts get no store of their own: ${wordsFor(error)}`)
    return false
  }
}

async function open(state: ProcessState, password: string, userId: string, confirmed: boolean): Promise<Outcome> {
  const file = vault(state)
  let key: Buffer | undefined
  try {
    const sealed = readEnvelope(file)
    const found = await keyOf(sealed, password, userId).catch(error => {
      // The file is sound so far, and the wrapped key fails only with another password: nobody need fear for the records.
      throw reasonOf(error) ? error : refusal('That password does not fit.')
    })
    key = found.key
    openOriginals(state, key)
    if (state.originals && !state.originals.holds(sealed)) {
      // Somebody has saved while the password was checked. The next save would undo that, unless it is read now.
      key.fill(0)
      see(state)
      // Not awaited here: where it fails, it has counted and explained that itself.
      return open(state, password, userId, confirmed)
    }
    let db = openVault(sealed, key, rules, { provesLater: true, keeps: true })
    requireOwn(file, db)

    const revision = db.schemaRevision ?? 1
    if (revision < REVISION && !confirmed) {
      key.fill(0)
      return { migrationRequired: true, fromSchema: revision, toSchema: REVISION, message: UPGRADE }
    }
    if (revision < REVISION) {
      const original = join(backupsFolder(file), `pre-migration-${now().getTime()}.flvault`)
      backup(file, original, { validate: copy => openVault(copy, found.key, rules) })
    }
    if (revision >= 6 && !found.slot) throw refusal('Local user credentials required.')

    db = upToDate(db, () => openVault(sealed, found.key, rules, { provesLater: true }))
    const user = await signIn(db, found.slot, password, key)
    rules.validate(db)
    // These bytes are checked now: the next save needn't do it again before it keeps them as the previous copy.
    if (revision === REVISION) trust(state, file, state.sightings.get(file))

    const session = sessionOf(db, key, user, sealed)
    if (revision < REVISION || session.pendingRecovery) {
      if (session.pendingRecovery) remindOfRecoveryKey(state)
      append(db, 'Validated upgrade / recovery protection', {
        entityType: 'migration',
        entityId: `schema-${revision}-to-${REVISION}`,
        source: 'migration',
        reason: 'Explicit upgrade confirmation; encrypted original retained',
      })
      writeVault(state, sealCurrent(session), key)
    }
    return session
  } catch (error) {
    key?.fill(0)
    if ([ANOTHER_BUSINESS, NEWER].includes((error as Refusal).code ?? '') || isHeld(error)) throw error
    countFailure(state.attempts)
    const reason = reasonOf(error)
    throw reason
      ? refusal('Wrong password or damaged / incompatible file. {reason} Use storage recovery if needed. No empty records were created.', {
          reason,
        })
      : refusal('Wrong password or damaged / incompatible file. Use storage recovery if needed. No empty records were created.')
  }
}
