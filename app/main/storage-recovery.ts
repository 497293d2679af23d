import { join } from 'node:path'
import type { Main } from '../contract.ts'
import { append } from '../records/audit.ts'
import { fields, text } from '../records/helpers.ts'
import * as users from '../records/users.ts'
import { now } from '../shared/business-date.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { refusal } from '../shared/refusal.ts'
import { atomic } from '../vault/durable-write.ts'
import { envelope } from '../vault/envelope.ts'
import { accept, keyOf, owner } from '../vault/login.ts'
import { recoveryToken, wrapRecovery } from '../vault/recovery-key.ts'
import { backupsFolder } from '../vault/rotated-backups.ts'
import { openVault } from '../vault/seal.ts'
import { knownInstallation } from '../vault/storage-inspection.ts'
import { read } from '../vault/vault-copy.ts'
import { countFailure, mustWait, reasonOf } from './attempts.ts'
import { rememberHistoricalReader } from './metadata.ts'
import { openSession, type ProcessState, type Session, vault } from './process.ts'
import { rules } from './record-modules.ts'
import { remindOfRecoveryKey } from './recovery-reminder.ts'
import { markAndBackup, sealCurrent, writeVault } from './vault-file.ts'

export const storageRecoveryHandlers = (main: Main, state: ProcessState, opened: () => void) =>
  ({
    async 'storage-recover'(input) {
      if (state.session) throw refusal('Lock the application before recovering damaged storage.')
      if (mustWait(state)) throw refusal('Wait before trying again.')
      const { canceled, filePaths } = await main.openFile({
        title: 'Recover encrypted storage - select verified previous storage or a backup',
        defaultPath: backupsFolder(vault(state)),
        filters: [{ name: 'Encrypted storage / previous copy', extensions: ['flvault', 'previous', 'tmp'] }],
      })
      if (canceled || !filePaths[0]) return undefined
      openSession(state, await recover(state, filePaths[0], fields(input)))
      markAndBackup(state)
      opened()
      return main.publicState()
    },
  }) satisfies Partial<Handlers>

/** Makes a copy of the vault the current one, and opens it. */
async function recover(
  state: ProcessState,
  source: string,
  { password, userId, confirm }: Readonly<Record<string, unknown>>,
): Promise<Session> {
  let key: Buffer | undefined
  try {
    const file = vault(state)
    const bytes = read(source)
    const sealed = envelope(bytes)
    const found = await keyOf(sealed, password, text(userId))
    key = found.key
    const db = openVault(sealed, key, rules)

    const expected = knownInstallation(file)
    if (expected !== undefined && expected !== db.installationId) {
      throw refusal('This backup belongs to another business. Use the normal Restore option for an intentional replacement.')
    }
    if (confirm !== true) throw refusal('Confirm recovery before replacing current storage.')
    const safetyCopy = join(backupsFolder(file), `before-recovery-${now().getTime()}.flvault`)
    atomic(safetyCopy, bytes, { validate: copy => openVault(copy, found.key, rules) })

    rules.migrate(db)
    // here: e-mails that may have gone out since are not sent again; deleted drafts get their time anew
    const user = found.slot ? accept(db, found.slot) : await owner(db, password, key)
    users.assert(user, 'backup.manage')
    rules.validate(db)

    const pendingRecovery = sealed.recovery ? undefined : recoveryToken()
    const recovery = pendingRecovery ? wrapRecovery(key, pendingRecovery, db.installationId) : sealed.recovery!
    const session: Session = { db, key, salt: sealed.salt, currentUserId: user!.id, recovery, pendingRecovery }
    append(db, 'Explicit recovery from encrypted backup', {
      entityType: 'recovery',
      entityId: db.installationId,
      source: 'backup',
      reason: 'Confirmed by local owner',
    })
    rememberHistoricalReader(state, db)
    // The copy may be older than the recovery key that its owner saved last.
    remindOfRecoveryKey(state)
    writeVault(state, sealCurrent(session), key)
    return session
  } catch (error) {
    key?.fill(0)
    countFailure(state)
    throw refusal('Storage recovery failed: {reason} Current records were not reset.', {
      reason: reasonOf(error) || 'The password does not open this backup.',
    })
  }
}
