// A business moves into another folder. Until the copy there is proven, nothing has changed; afterwards the old one stays as it is.
// 1 the settings know the folder, so that a deletion of the business finds it whatever happens
// 2 the business is copied there, and every byte is proved
// 3 whoever asked agrees that it goes on there
// 4 the settings name the copy as the business's own, and it is opened in place of the old one; or all stays where it was
// 5 the old copy says where the business has gone, for a start without these settings
// 6 the copy gets backups of its own

import { hash } from 'node:crypto'
import type { Main } from '../../contract.ts'
import type { BusinessProfile, StorageLocation } from '../../shared/installation.ts'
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
import { markAndBackup, requireStill, see, trust } from '../saving/vault-file.ts'

interface Move {
  check(): void
  lock(): unknown
}

export async function moveTo(main: Main, state: ProcessState, location: StorageLocation, { check, lock }: Move): Promise<void> {
  requireStill(state)
  changeOnlyMeta(state, () => void (activeProfile(state).storageLocations ??= []).push(location))
  let lost: string[]
  try {
    ;({ lost } = await copy(state, location))
  } catch (error) {
    forget(state, location)
    throw Object.assign(error as Error, { code: 'WORKSPACE_LOCATION_COPY' })
  }
  check()
  settle(state, location, lock)
  await attempt(() => leaveWord(state, location), 'The old storage folder could not be marked')
  markAndBackup(state)
  tellLost(main, lost)
}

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
function settle(state: ProcessState, location: StorageLocation, lock: () => unknown) {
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
