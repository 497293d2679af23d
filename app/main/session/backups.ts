import { randomUUID } from 'node:crypto'
import { mkdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { dirname, isAbsolute, join, relative, resolve } from 'node:path'
import { isSaved, type Main } from '../../contract.ts'
import { importVerified, transfer } from '../../records/activity/audit.ts'
import { run } from '../../records/attachment-context.ts'
import { fields, text, today } from '../../records/helpers.ts'
import * as users from '../../records/users/users.ts'
import { now } from '../../shared/business-date.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { codedRefusal, refusal } from '../../shared/refusal.ts'
import type { PublicState } from '../../shared/state.ts'
import { omit, pick } from '../../vault/hide-members.ts'
import { LIMITS } from '../../vault/limits.ts'
import { accept, keyOf } from '../../vault/login.ts'
import { isContainer } from '../../vault/originals/database.ts'
import { type Found, findOriginals } from '../../vault/originals/found.ts'
import { realPlace } from '../../vault/originals/plain-path.ts'
import { backupsFolder, secondFolder } from '../../vault/rotated-backups.ts'
import { openVault } from '../../vault/seal.ts'
import { backup, readEnvelope } from '../../vault/vault-copy.ts'
import { reasonOf } from './attempts.ts'
import { copying } from '../saving/copying.ts'
import { moveOriginals } from '../saving/move-originals.ts'
import { fetchOriginals, refersToOriginals, tellLost } from '../saving/originals.ts'
import { activeProfile, type ProcessState, vault } from '../process.ts'
import { rules } from '../record-modules.ts'
import { verifyVaultBytes } from '../saving/vault-file.ts'

const FILTERS = [{ name: 'Encrypted ZRN Pane backup', extensions: ['flvault'] }]

export const backupHandlers = (main: Main, state: ProcessState) =>
  ({
    async 'backup-save'() {
      const unchanged = main.exportSession()
      requireRecoverableBackup(state)
      const { canceled, filePath } = await main.saveFile({ defaultPath: `ZRN Pane-backup-${today()}.flvault`, filters: FILTERS })
      if (canceled || !filePath) return false
      return main.transaction(async () => {
        unchanged()
        requireRecoverableBackup(state)
        const { key } = state.session!
        if (state.originals) {
          const lost = await copying('backup', state.originals.file, realPlace(filePath), key)
          unchanged()
          tellLost(main, lost)
        } else backup(vault(state), filePath, { validate: bytes => verifyVaultBytes(state, bytes, key) })
        note(main, filePath)
        state.backupStatus = { errors: [], verifiedAt: null, ...state.backupStatus, manualVerifiedAt: now().toISOString() }
        return true
      })
    },

    async 'backup-location-choose'() {
      main.requireOpen()
      const { canceled, filePaths } = await main.openFile({
        title: 'Choose a second encrypted-backup location (external drive recommended)',
        folder: true,
        createFolder: true,
      })
      if (canceled || !filePaths[0]) return false
      const destination = resolve(filePaths[0])
      const file = vault(state)
      if (destination === resolve(dirname(file)) || isInside(destination, backupsFolder(file))) {
        throw refusal('Choose a separate folder or external drive.')
      }
      const probe = join(destination, `.zrn-write-test-${randomUUID()}`)
      writeFileSync(probe, 'test', { mode: 0o600, flag: 'wx' })
      rmSync(probe)
      mkdirSync(secondFolder(destination, main.records.installationId), { recursive: true })

      const copy = main.copy()
      copy.preferences.backupLocation = destination
      transfer(copy, 'Selected second encrypted backup location', {
        destination,
        entityType: 'backup',
        format: 'Encrypted backup folder',
      })
      return main.commit(copy)
    },

    async 'backup-restore'(input) {
      const unchanged = main.exportSession()
      main.requireWrite()
      const { actorPassword, password, userId } = fields(input)
      await main.reauthenticate({ password: actorPassword })
      unchanged()
      const { canceled, filePaths } = await main.openFile({ filters: FILTERS })
      const [file] = filePaths
      if (canceled || !file) return false
      return main.transaction(async () => {
        unchanged()
        main.requireWrite()
        return restore(main, state, file, password, text(userId))
      })
    },
  }) satisfies Partial<Handlers>

function note(main: Main, destination: string) {
  try {
    main.auditTransfer('Created encrypted backup', { destination, entityType: 'backup', format: 'Encrypted .flvault' })
  } catch {
    // The file is there and sound. Saying that it failed would be wrong, and so would keeping quiet.
    throw codedRefusal('EXPORT_AUDIT_UNCONFIRMED')
  }
}

function isInside(path: string, folder: string) {
  const way = relative(folder, path)
  return !way.startsWith('..') && !isAbsolute(way)
}

/** A business that opens through Google may have no password yet. A backup of it would open for nobody. */
function requireRecoverableBackup(state: ProcessState) {
  const { authMode, offlineConfigured } = activeProfile(state)
  if (authMode === 'google' && !offlineConfigured) throw codedRefusal('GOOGLE_OFFLINE_BACKUP_PASSWORD_REQUIRED')
}

/** A backup from before the second drive was chosen would end the copies there without a word, and one from elsewhere send them elsewhere. */
const OF_THIS_COMPUTER = ['backupLocation', 'background', 'startWithWindows', 'closeAction', 'updateUrl', 'offline'] as const

/**
 * Puts the records of a backup in place of the open ones. The business stays what it is: its users, their passwords, its
 * key and its history are the current ones.
 */
async function restore(main: Main, state: ProcessState, file: string, password: unknown, userId: string): Promise<PublicState> {
  let key: Buffer | undefined
  let originals: Found | undefined
  try {
    const current = vault(state)
    if (resolve(file) === resolve(current)) throw refusal('Choose a separate encrypted backup, not current storage.')
    if (!isContainer(file) && statSync(file).size > LIMITS.file) throw refusal('Backup is too large.')
    const sealed = readEnvelope(file)
    const found = await keyOf(sealed, password, userId)
    key = found.key
    originals = findOriginals(current, key, rules, file)
    originals.lookBeside(main.records)
    const restored = run(originals.found ? { ...originals, verify: () => true } : originals, () =>
      rules.restored(rules.migrate(openVault(sealed, found.key, rules))),
    )
    if (found.slot) users.assert(accept(restored, found.slot), 'backup.manage')

    const session = state.session!
    const safetyCopy = join(backupsFolder(current), `before-restore-${now().getTime()}.flvault`)
    backup(current, safetyCopy, { validate: bytes => verifyVaultBytes(state, bytes, session.key) })
    if (restored.cloud114) {
      throw refusal(
        'Restore this cloud backup through the original company recovery workflow. It cannot replace another local business or Google link.',
      )
    }

    if (refersToOriginals(restored)) {
      if (!state.originals) await moveOriginals(main, state)
      tellLost(main, await fetchOriginals(state, restored, originals))
    }
    const copy = main.copy()
    const { installationId, access, activity, auditVersion, travelState = { version: 1, active: null, history: [] } } = copy
    const preferences = { ...omit(restored.preferences, ...OF_THIS_COMPUTER), ...pick(copy.preferences, new Set(OF_THIS_COMPUTER)) }
    const next: BusinessRecords = { ...restored, installationId, access, activity, auditVersion, travelState, preferences }
    delete next.travelContext
    importVerified(next, restored, null, 'backup')
    transfer(next, 'Restored financial records; retained current business accounts and history', {
      sourcePath: file,
      entityType: 'recovery',
      format: 'Encrypted backup',
    })
    return main.commit(next)
  } catch (error) {
    if (isSaved(error)) throw error
    throw refusal('Cannot restore: {reason} Current records were not silently reset.', {
      reason: reasonOf(error) || 'That password does not open this backup. Use the password you had when you saved it.',
    })
  } finally {
    key?.fill(0)
    originals?.close()
  }
}
