// The Owner moves a business into a folder of its own, perhaps on another drive. Until the copy there is proven, nothing has changed;
// afterwards the old one stays as it is.

import { hash, randomBytes } from 'node:crypto'
import { dirname, resolve } from 'node:path'
import type { Main } from '../../contract.ts'
import type { Host } from '../../host/host.ts'
import { fields } from '../../records/helpers.ts'
import { isOwner } from '../../records/users/users.ts'
import { now } from '../../shared/business-date.ts'
import type { BusinessProfile, StorageLocation } from '../../shared/installation.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import { realPlace } from '../../vault/originals/plain-path.ts'
import { ownFile } from '../../vault/profiles.ts'
import * as folders from '../../vault/storage-folder.ts'
import { markKnown } from '../../vault/storage-inspection.ts'
import { read } from '../../vault/vault-copy.ts'
import { attempt } from '../attempt.ts'
import { activeProfile, type ProcessState, type Session, vault } from '../process.ts'
import { copying } from '../saving/copying.ts'
import { changeOnlyMeta } from '../saving/metadata.ts'
import { openOriginals, tellLost } from '../saving/originals.ts'
import { markAndBackup, see, trust } from '../saving/vault-file.ts'

const PERIOD = 300_000
const PROGRAM = resolve(import.meta.dirname, '../../..')

/** A folder that was chosen and not confirmed yet. */
interface Choice {
  token: string
  location: StorageLocation
  records: BusinessRecords
  epoch: number
  file: string
  at: number
}

export function storageFolderHandlers(main: Main, state: ProcessState, host: Pick<Host, 'openFolder'>, lock: () => Promise<void>) {
  let pending: Choice | undefined
  main.onLock(() => {
    pending = undefined
  })

  function requireOwner() {
    main.requireOpen()
    if (state.workspace.mode === 'usb' || !isOwner(main.user))
      throw refusal('Only the business Owner can change the office storage folder.')
    if (state.metadataFault) throw refusal('Recover the saved application settings before changing the storage folder.')
  }

  const moment = () => ({ records: main.records, epoch: state.sessionEpoch, file: vault(state) })
  const isSame = (then: Pick<Choice, 'records' | 'epoch' | 'file'>) => {
    const { records, epoch, file } = moment()
    return then.records === records && then.epoch === epoch && then.file === file
  }

  return {
    async 'storage-folder-open'(request) {
      if (request !== undefined) throw refusal('Folder selection accepts no path.')
      main.requireOpen()
      const file = folders.checked(realPlace(vault(state)))
      if (await host.openFolder(dirname(file))) throw refusal('Windows could not open the business storage folder.')
      return { opened: true }
    },

    async 'storage-folder-choose'(request) {
      if (request !== undefined) throw refusal('Choose the storage folder in the Windows dialog; no caller path is accepted.')
      requireOwner()
      pending = undefined
      const before = moment()
      const { canceled, filePaths } = await main.openFile({
        title: 'Choose a parent folder for this business',
        defaultPath: dirname(before.file),
        folder: true,
        createFolder: true,
      })
      const [parent] = filePaths
      if (canceled || parent === undefined) return { cancelled: true }
      requireOwner()
      if (!isSame(before)) throw refusal('The business changed while choosing a folder.')
      const { id: profileId, storageLocations = [] } = main.profile
      if (storageLocations.length >= folders.MAX_LOCATIONS) {
        throw refusal('Ten managed copy locations are already registered. Review retained copies before creating another.')
      }
      const location = folders.createPlan({
        parent: realFolder(parent),
        source: realPlace(before.file),
        profileId,
        installationId: main.records.installationId,
        forbidden: [PROGRAM],
      })
      const token = randomBytes(32).toString('hex')
      pending = { ...before, token, location, at: now().getTime() }
      return { cancelled: false, token, sourceFolder: dirname(before.file), destinationFolder: location.folder, sourceKept: true }
    },

    async 'storage-folder-move'(input) {
      const { confirm, token, ...others } = fields(input)
      if (confirm !== true || typeof token !== 'string' || Object.keys(others).length)
        throw refusal('Review and confirm the storage copy first.')
      requireOwner()
      const chosen = pending
      pending = undefined
      if (!chosen || chosen.token !== token || !isSame(chosen) || now().getTime() - chosen.at > PERIOD) {
        throw refusal('The storage review changed or expired. Choose the folder again.')
      }
      const { location } = chosen
      // Known before anything is copied, so that a deletion of the business finds the folder whatever happens.
      changeOnlyMeta(state, () => void (activeProfile(state).storageLocations ??= []).push(location))
      let lost: string[]
      try {
        ;({ lost } = await copy(state, location))
      } catch (error) {
        forget(state, location)
        throw Object.assign(error as Error, { code: 'WORKSPACE_LOCATION_COPY' })
      }
      requireOwner()
      if (!isSame(chosen)) throw refusal('The business changed while copying; the original location stays active.')
      settle(state, location, lock)
      await attempt(() => leaveWord(state, location), 'The old storage folder could not be marked')
      // There are no backups yet.
      markAndBackup(state)
      tellLost(main, lost)
      main.notify('state-changed')
      return main.publicState()
    },
  } satisfies Partial<Handlers>
}

/** A user's own folder may well be reached through a link; the record names it as it really is. */
const realFolder = (path: string) => dirname(realPlace(resolve(path, 'business')))

const copy = (state: ProcessState, location: StorageLocation) => {
  const source = realPlace(vault(state))
  const recordDigest = hash('sha256', read(source))
  return copying('copyToFolder', { source, location, recordDigest }, (state.session as Session).key)
}

/** After a copy that failed. A folder of which something may be left stays known. */
function forget(state: ProcessState, location: StorageLocation) {
  if (!folders.dropEmpty(location)) return
  changeOnlyMeta(state, () => {
    const profile = activeProfile(state)
    const others = profile.storageLocations?.filter(({ id }) => id !== location.id) ?? []
    if (others.length) profile.storageLocations = others
    else delete profile.storageLocations
  })
}

/** Says where the business first lived where it lives now: the settings that know it may be lost. */
function leaveWord({ folder, session }: ProcessState, location: StorageLocation) {
  const { installationId, schemaRevision } = (session as Session).db
  markKnown(ownFile(folder, location.profileId), installationId, schemaRevision, location)
}

const UNSETTLED: Text = 'The storage folder metadata could not be verified. Both copies were kept; recover settings before editing records.'

/** Goes on with the copy. Where that can't be, everything stays where it was. */
function settle(state: ProcessState, location: StorageLocation, lock: () => Promise<void>) {
  const session = state.session as Session
  const { key } = session
  const use = (choose: (profile: BusinessProfile) => void) => {
    changeOnlyMeta(state, () => choose(activeProfile(state)))
    see(state)
    openOriginals(state, key)
    // The copy has no damaged originals, and what refers to them there is another.
    session.db = state.originals?.database() ?? session.db
    trust(state, vault(state))
    state.saveMetrics.clear()
    state.stateReadMetrics.clear()
  }
  const { storageLocationId: before } = activeProfile(state)
  try {
    use(profile => Object.assign(profile, { storageLocationId: location.id, vaultCreated: true }))
  } catch (error) {
    try {
      use(profile => {
        if (before === undefined) delete profile.storageLocationId
        else profile.storageLocationId = before
      })
    } catch {
      state.metadataStatus = 'needs-review'
      state.metadataFault = refusal(UNSETTLED)
      void lock()
      throw refusal(UNSETTLED)
    }
    throw error
  }
}
