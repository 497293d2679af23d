import { join } from 'node:path'
import type { Main } from '../../contract.ts'
import { append } from '../../records/activity/audit.ts'
import { fields, text } from '../../records/helpers.ts'
import { REVISION } from '../../records/migrate.ts'
import { now } from '../../shared/business-date.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import { type Refusal, refusal } from '../../shared/refusal.ts'
import type { UnlockReply } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { isHeld } from '../../vault/durable-write.ts'
import { NEWER } from '../../vault/envelope.ts'
import { keyOf, owner, signIn } from '../../vault/login.ts'
import { backupsFolder } from '../../vault/own-names.ts'
import { openVault } from '../../vault/seal.ts'
import { requireAvailable } from '../../vault/storage-folder.ts'
import { ANOTHER_BUSINESS, inspect } from '../../vault/storage-inspection.ts'
import { backup } from '../../vault/vault-copy.ts'
import { countFailure, mustWait, reasonOf } from './attempts.ts'
import { begin, openWith, vaultOf } from './door.ts'
import { requireErasureClear } from './gates.ts'
import type { Enter } from './opening.ts'
import { activeProfile, type ProcessState, type Session, vault } from '../process.ts'
import { asNewAsKnown, versionWith } from './older.ts'
import { recover } from './storage-recovery.ts'
import { rules } from '../record-modules.ts'
import { remindOfRecoveryKey } from './recovery-reminder.ts'
import { sealCurrent, writeVault } from '../saving/vault-file.ts'

type Outcome = Session | Extract<UnlockReply, { migrationRequired: true }>

export const unlockHandlers = (main: Main, state: ProcessState, enter: Enter) =>
  ({
    async 'vault-unlock'(input) {
      requireErasureClear(state)
      if (state.session) throw refusal('Lock before switching local accounts.')
      if (state.unlocking) throw refusal('Unlock already in progress.')
      state.unlocking = true
      try {
        const { password } = fields(input)
        const way = { password, recover: (copy: string) => recover(main, state, copy, { password, confirm: true }) }
        let outcome: Outcome
        try {
          outcome = await unlock(state, fields(input))
        } catch (error) {
          const copy = (error as Error).message === WRONG ? await versionWith(main, state, password) : undefined
          if (copy === undefined) throw error
          return await enter(await way.recover(copy))
        }
        if ('migrationRequired' in outcome) return outcome
        return await enter(await asNewAsKnown(main, state, outcome, way))
      } finally {
        state.unlocking = false
      }
    },
  }) satisfies Partial<Handlers>

async function unlock(state: ProcessState, { password, userId, confirmMigration }: Readonly<Record<string, unknown>>): Promise<Outcome> {
  if (mustWait(state.attempts)) throw refusal('Too many attempts. Please wait a few seconds.')
  if (typeof password !== 'string') throw refusal('Enter a password.')
  const profile = activeProfile(state)
  requireAvailable(profile)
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
const create = (state: ProcessState, password: string): Promise<Session> =>
  begin(state, {
    signIn(db, key) {
      if (activeProfile(state).businessType === 'sole') db.tax.businessType = db.company.businessType = 'sole'
      return owner(db, password, key)
    },
  })

const UPGRADE: Text =
  'This release upgrades records to schema 9, including canonical work records and document preferences. A verified encrypted backup will be saved first. Older versions must not open the upgraded file. Existing financial records and recovery protection are retained.'

const WRONG: Text = 'Wrong password.'

async function open(state: ProcessState, password: string, userId: string, confirmed: boolean): Promise<Outcome> {
  let question: Outcome | undefined
  try {
    return await openWith(state, vaultOf(state), {
      key(sealed) {
        // The file is sound so far, and the wrapped key fails only with another password: nobody need fear for the records.
        return keyOf(sealed, password, userId).catch(error => {
          throw reasonOf(error) ? error : refusal(WRONG)
        })
      },
      older(revision, key) {
        if (!confirmed) {
          question = { migrationRequired: true, fromSchema: revision, toSchema: REVISION, message: UPGRADE }
          throw refusal(UPGRADE)
        }
        const file = vault(state)
        const original = join(backupsFolder(file), `pre-migration-${now().getTime()}.flvault`)
        backup(file, original, { validate: copy => openVault(copy, key, rules) })
      },
      signIn(db, { slot, revision, key }) {
        if (revision >= 6 && !slot) throw refusal('Local user credentials required.')
        return signIn(db, slot, password, key)
      },
      settle(session, revision) {
        if (revision === REVISION && !session.pendingRecovery) return session
        if (session.pendingRecovery) remindOfRecoveryKey(state)
        append(session.db, 'Validated upgrade / recovery protection', {
          entityType: 'migration',
          entityId: `schema-${revision}-to-${REVISION}`,
          source: 'migration',
          reason: 'Explicit upgrade confirmation; encrypted original retained',
        })
        writeVault(state, sealCurrent(session), session.key)
        return session
      },
    })
  } catch (error) {
    if (question) return question
    if ([ANOTHER_BUSINESS, NEWER].includes((error as Refusal).code ?? '') || isHeld(error)) throw error
    countFailure(state.attempts)
    const reason = reasonOf(error)
    // Who has mistyped it must not fear for the records.
    if (reason === WRONG) throw error
    throw reason
      ? refusal('Wrong password or damaged / incompatible file. {reason} Use storage recovery if needed. No empty records were created.', {
          reason,
        })
      : refusal('Wrong password or damaged / incompatible file. Use storage recovery if needed. No empty records were created.')
  }
}
