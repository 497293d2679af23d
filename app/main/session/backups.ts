import { mkdirSync, statSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { isSaved, type Main } from '../../contract.ts'
import { importVerified, transfer } from '../../records/activity/audit.ts'
import { hasAllOf } from '../../records/activity/newest.ts'
import { run } from '../../records/attachment-context.ts'
import { counters } from '../../records/documents/number-marks.ts'
import { fields, today } from '../../records/helpers.ts'
import { now } from '../../shared/business-date.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { codedRefusal, refusal } from '../../shared/refusal.ts'
import type { PublicState } from '../../shared/state.ts'
import { translator } from '../../shared/texts/translator.ts'
import { withOwn } from '../../travel/content.ts'
import { tryWriting } from '../../vault/durable-write.ts'
import { LIMITS } from '../../vault/limits.ts'
import { keeperOf, keyOfCopy } from '../../vault/login.ts'
import { batches } from '../../vault/originals/container.ts'
import { isContainer } from '../../vault/originals/database.ts'
import { type Found, findOriginals } from '../../vault/originals/found.ts'
import { backupsFolder } from '../../vault/own-names.ts'
import * as profiles from '../../vault/profiles.ts'
import { secondFolder } from '../../vault/rotated-backups.ts'
import { openVault } from '../../vault/seal.ts'
import { isInside } from '../../vault/storage-folder.ts'
import { knownInstallation } from '../../vault/storage-inspection.ts'
import { backup, readEnvelope } from '../../vault/vault-copy.ts'
import { volumeOf } from '../../vault/volume.ts'
import { programFolder } from '../../program-folder.ts'
import { reasonOf } from './attempts.ts'
import { backupTo } from './carrier.ts'
import { tellHome } from './give-up-trip.ts'
import { legible } from './later-version.ts'
import { tellNumbers } from './numbers-since.ts'
import { peopleOf, tellPeople } from './people.ts'
import { fetchOriginals } from '../saving/leave-damaged.ts'
import { moveOriginals } from '../saving/move-originals.ts'
import { refersToOriginals, tell, tellMissing, withoutStore } from '../saving/originals.ts'
import { activeProfile, type ProcessState, vault } from '../process.ts'
import { rules } from '../record-modules.ts'
import { markAndBackup, requireStill, verifyVaultBytes } from '../saving/vault-file.ts'

const FILTERS = [{ name: 'Encrypted ZRN Pane backup', extensions: ['flvault'] }]

export const backupHandlers = (main: Main, state: ProcessState) =>
  ({
    async 'backup-save'() {
      const unchanged = main.exportSession()
      requireRecoverableBackup(state)
      // With originals a backup replaces no file, so the second one of a day needs a name of its own.
      const when = state.originals ? now().toISOString().replaceAll(':', '-') : today()
      const defaultPath = `ZRN Pane-backup-${profiles.nameInFiles(main.profile)}-${when}.flvault`
      const { canceled, filePath } = await main.saveFile({ defaultPath, filters: FILTERS })
      if (canceled || !filePath) return false
      return main.transaction(async () => {
        unchanged()
        requireRecoverableBackup(state)
        await backupTo(main, state, filePath)
        unchanged()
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
      if (destination === resolve(dirname(file)) || [backupsFolder(file), programFolder].some(folder => isInside(destination, folder))) {
        throw refusal('Choose a separate folder or external drive.')
      }
      tryWriting(destination)
      mkdirSync(secondFolder(destination, main.records.installationId), { recursive: true })

      const copy = main.copy()
      copy.preferences.backupLocation = destination
      transfer(copy, 'Selected second encrypted backup location', {
        destination,
        entityType: 'backup',
        format: 'Encrypted backup folder',
      })
      const saved = main.commit(copy)
      if (!SYNCHRONISED.test(destination) && volumeOf(destination) === volumeOf(dirname(file))) tellSameDrive(main)
      return saved
    },

    async 'backup-restore'(input) {
      const unchanged = main.exportSession()
      main.requireWrite()
      const { password } = fields(input)
      const { canceled, filePaths } = await main.openFile({ filters: FILTERS })
      const [file] = filePaths
      if (canceled || !file || !(await isMeant(main, state, file))) return false
      return main.transaction(async () => {
        unchanged()
        main.requireWrite()
        return restore(main, state, file, password)
      })
    },
  }) satisfies Partial<Handlers>

/** Whoever keeps the books of several businesses has their backups side by side, perhaps all under one password. */
async function isMeant(main: Main, { meta, folder }: ProcessState, file: string): Promise<boolean> {
  const owner = knownInstallation(file)
  if (owner === undefined || owner === main.records.installationId) return true
  const other = meta.profiles.find(({ id }) => knownInstallation(profiles.file(meta, folder, id)) === owner)
  if (!other) return true
  const T = translator(main.language)
  const message = T('This is a backup of “{other}”. It would replace all records of “{name}”.', {
    other: other.label,
    name: main.profile.label,
  })
  const buttons = [T('Restore backup'), T('Cancel')]
  return (await main.ask({ type: 'warning', title: T('Restore encrypted backup'), message, buttons, defaultId: 1, cancelId: 1 })) === 0
}

/** Folders whose files a service also keeps somewhere else, as these are called on people's computers. */
const SYNCHRONISED = /[\\/](OneDrive|Dropbox|Google ?Drive|My Drive|iCloud ?Drive)/i

/** From here on, Home doesn't say any more that all records are on one computer. */
function tellSameDrive(main: Main) {
  const T = translator(main.language)
  const message = T('This folder is on the same drive as your records. If the drive fails, you lose these backups too.')
  void main.ask({ type: 'warning', title: 'ZRN Pane', message, buttons: [T('Close')] })
}

function note(main: Main, destination: string) {
  try {
    main.auditTransfer('Created encrypted backup', { destination, entityType: 'backup', format: 'Encrypted .flvault' })
  } catch {
    // The file is there and sound. Saying that it failed would be wrong, and so would keeping quiet.
    throw codedRefusal('EXPORT_AUDIT_UNCONFIRMED')
  }
}

/** A business that opens through Google may have no password yet. A backup of it would open for nobody. */
function requireRecoverableBackup(state: ProcessState) {
  const { authMode, offlineConfigured } = activeProfile(state)
  if (authMode === 'google' && !offlineConfigured) throw codedRefusal('GOOGLE_OFFLINE_BACKUP_PASSWORD_REQUIRED')
}

/**
 * Puts the records of a backup in place of the open ones. The business stays what it is: its users, their passwords, its
 * key and its history are the current ones.
 */
async function restore(main: Main, state: ProcessState, file: string, password: unknown): Promise<PublicState> {
  let key: Buffer | undefined
  let originals: Found | undefined
  try {
    const current = vault(state)
    if (resolve(file) === resolve(current)) throw refusal('Choose a separate encrypted backup, not current storage.')
    if (!isContainer(file) && statSync(file).size > LIMITS.file) throw refusal('Backup is too large.')
    const sealed = readEnvelope(file)
    const found = await keyOfCopy(sealed, password)
    key = found.key
    originals = findOriginals(current, key, rules, file)
    originals.lookBeside(main.records)
    const { lenient } = originals
    const restored = legible(sealed, () => run(lenient, () => rules.migrate(openVault(sealed, found.key, rules))))
    originals.lookBeside(restored)
    if (found.slot) await keeperOf(restored, sealed, password, found.slot)

    const session = state.session!
    requireStill(state)
    const safetyCopy = join(backupsFolder(current), `before-restore-${now().getTime()}.flvault`)
    backup(current, safetyCopy, { validate: bytes => verifyVaultBytes(state, bytes, session.key) })
    if (restored.cloud114) {
      throw refusal(
        'Restore this cloud backup through the original company recovery workflow. It cannot replace another local business or Google link.',
      )
    }

    if (broughtMissing(main, state, restored, originals)) return main.publicState()
    const missing = await bringOriginals(main, state, restored, originals)
    const copy = main.copy()
    const { installationId, activity, auditVersion, travelState = { version: 1, active: null, history: [] } } = copy
    const isOwn = restored.installationId === installationId
    const access = isOwn ? peopleOf(copy, restored, main.user, session.key.equals(found.key)) : copy.access
    // One from before the second drive was chosen would end the copies there without a word, and one from elsewhere send them elsewhere.
    const preferences = withOwn(restored.preferences, copy.preferences)
    const next: BusinessRecords = { ...restored, installationId, access, activity, auditVersion, travelState, preferences }
    delete next.travelContext
    // Older records don't change whether the business is on its way to the cloud, where others may give its next number.
    delete next.cloudPublish116
    if (copy.cloudPublish116) next.cloudPublish116 = copy.cloudPublish116
    importVerified(next, restored, null, 'backup')
    rules.restored(next, main.user)
    transfer(next, 'Restored financial records; retained current business accounts and history', {
      sourcePath: file,
      entityType: 'recovery',
      format: 'Encrypted backup',
    })
    const marks = { ...counters(state.meta) }
    const answer = main.commit(next, { restored: true })
    tellNumbers(main, marks, restored)
    tellMissing(main, missing)
    tellLeftOut(main, copy, restored, safetyCopy)
    tellHome(main, restored.travelContext)
    tellPeople(main, copy.access, access, main.user.id)
    return answer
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

/** Invoices that the clients have, and the books no longer: issued since the backup was made, or by another business than it is of. */
function tellLeftOut(main: Main, before: BusinessRecords, restored: BusinessRecords, file: string): void {
  const kept = new Set(restored.documents.filter(({ issued }) => issued).map(({ id }) => id))
  const missing = before.documents.flatMap(({ id, issued, number }) => (issued && number && !kept.has(id) ? [number] : []))
  tell(main, missing, (T, names) =>
    T(
      'Issued, but no longer in your records: {names}. To go back to the records from before, choose “Settings → Password & backup → Restore backup” and this file: {file}',
      { names, file },
    ),
  )
}

/**
 * Whoever got the records back without their receipts, and has worked on since, wants these alone from the copy: its records are all in
 * the present ones. Answers whether that was so.
 */
function broughtMissing(main: Main, state: ProcessState, restored: BusinessRecords, source: Found): boolean {
  const { originals } = state
  const awaited = originals?.awaited ?? []
  if (!originals || !awaited.length || !hasAllOf(main.records, restored)) return false
  const absent = [...batches(awaited)].flatMap(batch => originals.adopt(batch, source))
  if (absent.length === awaited.length) return false
  markAndBackup(state)
  const message = translator(main.language)(
    'The missing receipts and documents are back. Your records are newer than this backup and were kept. To go back to its records, restore it once more.',
  )
  void main.ask({ type: 'info', title: 'ZRN Pane', message, buttons: ['Close'] })
  return true
}

/** Brings the originals of a backup to where those of this business are. Answers the names of those that are missing. */
async function bringOriginals(main: Main, state: ProcessState, restored: BusinessRecords, source: Found): Promise<string[]> {
  if (!refersToOriginals(restored)) return []
  try {
    if (!state.originals) await moveOriginals(main, state)
  } catch (error) {
    return withoutStore(error, restored, source)
  }
  return fetchOriginals(state, restored, source, true)
}
