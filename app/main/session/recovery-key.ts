import { randomBytes } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import { basename, dirname } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import type { Main } from '../../contract.ts'
import { fields } from '../../records/helpers.ts'
import { user } from '../../records/users/users.ts'
import { today } from '../../shared/business-date.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import { codedRefusal, refusal } from '../../shared/refusal.ts'
import { isFull } from '../../shared/system-errors.ts'
import { flushFolder, isHeld, remove, rename } from '../../vault/durable-write.ts'
import { NEWER } from '../../vault/envelope.ts'
import { onlyOwner } from '../../vault/login.ts'
import { fault } from '../../vault/originals/plain-path.ts'
import { inPlaceOf, type RecoveryEnvelope, recoveryToken, typedToken, unwrapRecovery, wrapRecovery } from '../../vault/recovery-key.ts'
import { nameInFiles } from '../../vault/profiles.ts'
import { ANOTHER_VERSION } from '../../vault/sighting.ts'
import { ANOTHER_BUSINESS } from '../../vault/storage-inspection.ts'
import { readEnvelope } from '../../vault/vault-copy.ts'
import { attempt } from '../attempt.ts'
import { countFailure, mustWait } from './attempts.ts'
import { keepMeta } from '../saving/metadata.ts'
import { isBadSpot, leaveDamaged, moveOut } from '../saving/leave-damaged.ts'
import { tellMissing } from '../saving/originals.ts'
import { openWith, vaultOf } from './door.ts'
import { openVersions, requireLastKey } from './entry.ts'
import { giveUpTrip } from './give-up-trip.ts'
import { type Enter, sessionOf } from './opening.ts'
import { activeProfile, type ProcessState, type Session, vault } from '../process.ts'
import { rules } from '../record-modules.ts'
import { tellAside } from './put-aside.ts'
import { asNewAsKnown } from './older.ts'
import { recover as recoverCopy } from './storage-recovery.ts'
import { remindOfRecoveryKey } from './recovery-reminder.ts'
import { allVersions, hasLastKey } from './versions.ts'
import { markAndBackup, sealCurrent, writeVault } from '../saving/vault-file.ts'

const keyFile = (business: string, installationId: string, token: string) => `FERNLIGHT PRIVATE RECOVERY KEY
Business: ${business}
Installation serial: ${installationId}
Recovery key: ${token}

Keep this key offline in a secure place, separately from the computer and backups. Never share it publicly. Anyone holding this key and your encrypted vault can decrypt the data. There is no universal master key. Losing both password and recovery key makes recovery impossible. This key applies to this vault/password generation; export a new key after changing your password. Earlier backups may require their original key/password.
`

export const recoveryHandlers = (main: Main, state: ProcessState, enter: Enter) =>
  ({
    async 'recovery-key-export'() {
      main.requireOpen()
      // Whoever has this key needs no account any more, so the account is asked, also offline, where it can't answer.
      if (main.profile.googleLocal) {
        const unchanged = main.session()
        await confirmAccount(state)
        unchanged()
      }
      const { installationId } = main.records
      const { canceled, filePath } = await main.saveFile({
        // The last key still opens the backups from its time, perhaps as the only thing that does: the new one must not take its place.
        defaultPath: `ZRN Pane-Recovery-${nameInFiles(main.profile)}-${installationId}-${today()}.txt`,
        filters: [{ name: 'Private recovery key', extensions: ['txt'] }],
      })
      if (canceled || !filePath) return false
      saveRecoveryKey(state, state.session!, filePath)
      return true
    },

    async 'recovery-login-reset'(input) {
      const profile = activeProfile(state)
      if (profile.authMode === 'google' && !profile.googleLocal) {
        throw refusal(
          'Reconnect through Google and set an offline password in Google & Gmail. Local recovery does not replace a cloud cache key. Your encrypted backups and records were kept.',
        )
      }
      if (state.session) throw refusal('Lock the application before recovery.')
      const { token, newPassword, confirmResetUsers } = fields(input)
      if (confirmResetUsers !== true) throw refusal('Confirm that recovery resets local logins, preserving business records.')
      if (mustWait(state.attempts)) throw refusal('Wait before trying again.')
      return enter(await rekey(main, state, typedToken(token), newPassword))
    },
  }) satisfies Partial<Handlers>

async function confirmAccount({ identities }: ProcessState): Promise<void> {
  const account = identities.find(identity => identity.owns())
  if (!account) throw refusal('Reconnect with the Google account linked to this business. Your local records are kept.')
  await account.confirm()
}

/**
 * Saves the recovery key in a file and its envelope in the vault. Whatever happens in between, the user is left with a key
 * that opens the vault: an older key file goes only when the new one takes its place.
 */
export function saveRecoveryKey(state: ProcessState, session: Session, file: string): void {
  const { db, key, recovery, pendingRecovery = recoveryToken() } = session
  const profile = activeProfile(state)
  const next = `${file}.${randomBytes(3).toString('hex')}.txt`
  const drop = () => remove(next)
  try {
    writeFileSync(next, keyFile(profile.label, db.installationId, pendingRecovery), { mode: 0o600, flag: 'wx', flush: true })
    flushFolder(dirname(file))
  } catch (error) {
    drop()
    throw error
  }

  const { recoveryExportRequired = false } = profile
  const renewed = { ...session, pendingRecovery, recovery: inPlaceOf(wrapRecovery(key, pendingRecovery, db.installationId), { recovery }) }
  try {
    remindOfRecoveryKey(state)
    writeVault(state, sealCurrent(renewed), key)
  } catch (error) {
    if (!isInForce(recovery, vault(state))) {
      Object.assign(session, renewed)
      throw kept(next)
    }
    drop()
    profile.recoveryExportRequired = recoveryExportRequired
    keepMeta(state)
    throw leaveDamaged(state, error)
  }

  Object.assign(session, renewed)
  try {
    rename(next, file)
    flushFolder(dirname(file))
  } catch {
    throw kept(next)
  } finally {
    markAndBackup(state)
  }
  session.pendingRecovery = undefined
  profile.recoveryExportRequired = false
  profile.recoveryKnown = session.recovery.iv
  keepMeta(state)
}

const kept = (file: string) =>
  refusal(
    'We could not save your recovery key under the name you chose. It is in the file “{file}”. Keep that file and any older one, then save the key again.',
    { file: basename(file) },
  )

/** Whether the vault file still carries this recovery envelope. When it can't be read, nobody knows. */
function isInForce(recovery: RecoveryEnvelope, file: string): boolean {
  try {
    return isDeepStrictEqual(readEnvelope(file).recovery, recovery)
  } catch {
    return false
  }
}

/** Opens the vault with its recovery key and saves it under a new one, with a single Owner who has a new password. */
async function rekey(main: Main, state: ProcessState, token: unknown, newPassword: unknown): Promise<Session> {
  const key = randomBytes(32)
  // From then on the key was right. What fails is no wrong answer, and no attempt to guess.
  let isRight = false
  /** It was right, too, but opens nothing that could be read here. */
  let isUnread = false
  try {
    return await openWith(state, vaultOf(state, { whole: true }), {
      key({ recovery }) {
        // Where something has brought an older vault back, it may not know the key that was saved last.
        const others = openVersions(state, token).filter(version => version.log || hasLastKey(state, version))
        isUnread = [{ recovery }, ...others].some(version => opens(version.recovery, token))
        return { key: unwrapRecovery(recovery, token) }
      },
      signIn(db) {
        isUnread = false
        return onlyOwner(db, newPassword, key)
      },
      async settle(opened) {
        requireLastKey(state, opened.recovery, token)
        isRight = true
        // Under the new key no older copy would open any more.
        const recover = (copy: string) => recoverCopy(main, state, copy, { token, newPassword, confirm: true })
        const newest = await asNewAsKnown(main, state, opened, { token, recover })
        if (newest !== opened) {
          key.fill(0)
          return newest
        }
        // The new key opens nothing of what was put aside.
        void attempt(() => tellAside(main, state, opened), 'What was put aside could not be told of')
        const { db, key: oldKey, currentUserId } = opened
        if (await giveUpTrip(main, db)) rules.restored(db, user(db, currentUserId))
        const session = sessionOf(db, key, currentUserId)
        session.recovery = inPlaceOf(session.recovery, opened)
        remindOfRecoveryKey(state)
        tellMissing(main, mendOriginals(state, session, oldKey))
        replaceVault(state, session, oldKey)
        // Copies from before still know the last one. It opens nothing here any more.
        activeProfile(state).recoveryKnown = session.recovery.iv
        keepMeta(state)
        for (const { rekeyed } of state.identities) void attempt(() => rekeyed?.(oldKey), 'A copy of the old key could not be dropped')
        oldKey.fill(0)
        return session
      },
    })
  } catch (error) {
    key.fill(0)
    const { code = '' } = error as { code?: string }
    if (isRight || [ANOTHER_BUSINESS, NEWER].includes(code) || isHeld(error)) throw error
    if (isUnread) throw fault('LOCAL_OBJECT_RECORDS')
    countFailure(state.attempts)
    if (code === 'GOOGLE_CLOUD_RECOVERY_REQUIRED') throw error
    throw refusal(
      isFromBeforeReset(state, token)
        ? 'Recovery failed. Check the recovery key and new password. Current records were kept. This is an earlier key: if you have not saved a newer one, it still opens the backups from its time on another computer. Choose “Bring a business back from a backup” there.'
        : 'Recovery failed. Check the recovery key and new password. Current records were kept.',
    )
  }
}

function opens(recovery: RecoveryEnvelope | undefined, token: unknown): boolean {
  try {
    unwrapRecovery(recovery, token).fill(0)
    return true
  } catch {
    return false
  }
}

/** Whoever never saved the key that a reset has made has nothing but the one before it. The last copies from then still open with that. */
function isFromBeforeReset(state: ProcessState, token: unknown): boolean {
  const all = allVersions(state)
  const today = all.find(({ path }) => path === vault(state))
  return today !== undefined && all.some(({ salt, recovery }) => salt !== today.salt && opens(recovery, token))
}

/**
 * No copy from before opens under the new key, and one of them may have whole what is damaged here. Answers the names of originals that none
 * has.
 */
function mendOriginals(state: ProcessState, session: Session, oldKey: Buffer): string[] {
  try {
    state.originals?.verifyAll(session.db)
    return []
  } catch {
    try {
      return moveOut(state, session, oldKey)
    } catch (error) {
      // Room can be made.
      if ((error as { code?: string }).code === ANOTHER_VERSION || isFull(error)) throw error
      // Whoever has forgotten his password must get in all the same.
      return []
    }
  }
}

function replaceVault(state: ProcessState, session: Session, oldKey: Buffer) {
  try {
    writeVault(state, sealCurrent(session), session.key, oldKey)
  } catch (error) {
    if ((error as { code?: string }).code === ANOTHER_VERSION) throw error
    if (isBadSpot(error)) throw fault('LOCAL_OBJECT_RECORDS')
    throw codedRefusal(
      'RECOVERY_WRITE_UNCONFIRMED',
      'Recovery could not be confirmed. Keep the current file and its previous copy. Try the new password; if it fails, contact support before retrying recovery.',
    )
  }
}
