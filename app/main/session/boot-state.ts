import { languageOf } from '../../shared/languages.ts'
import type { BootState } from '../../shared/state.ts'
import { wordsFor } from '../../shared/system-errors.ts'
import { choices } from '../../rights/profile-boot-view.ts'
import { listed } from '../../vault/profiles.ts'
import { activeLocation, requireAvailable } from '../../vault/storage-folder.ts'
import { directory, inspect } from '../../vault/storage-inspection.ts'
import { requireErasureClear } from './gates.ts'
import { activeProfile, currentUser, type ProcessState, vault } from '../process.ts'
import { googleWelcome, releaseFor, version } from '../release.ts'

/** Records on a drive that isn't connected are neither missing nor damaged. */
function away(state: ProcessState): Partial<BootState> {
  const profile = activeProfile(state)
  try {
    requireAvailable(profile)
    return {}
  } catch (error) {
    const { folder = '' } = activeLocation(profile) ?? {}
    return { exists: true, recoveryRequired: false, error: wordsFor(error), awayFolder: folder }
  }
}

/** What the locked screen needs: which businesses there are, and who may log in to the chosen one. */
export function bootState(state: ProcessState): BootState {
  requireErasureClear(state)
  const { meta, workspace, mini, sandbox } = state
  const { vaultCreated, authMode = 'local', googleLocal = false, offlineConfigured = false } = activeProfile(state)
  const file = vault(state)
  const { message = '', template, values } = state.metadataFault ?? {}
  const { users, hasRecoveryKey } = directory(file)
  return {
    sessionOpen: currentUser(state) !== undefined,
    businesses: choices(listed(meta, state.folder)),
    activeBusinessId: meta.activeBusinessId,
    ...(mini && { edition: 'mini' }),
    releaseEnvironment: releaseFor(state).environment,
    googleWelcome: googleWelcome(state),
    cloudSync: false,
    authMode,
    personalGoogleLocal: googleLocal,
    offlineConfigured,
    ...inspect(file, vaultCreated),
    ...away(state),
    metadataError: message,
    ...(template && values && { metadataErrorText: { template, values } }),
    metadataStatus: state.metadataStatus,
    loginUsers: users,
    workspace,
    version,
    localQA: sandbox?.kind === 'local',
    qaEnvironment: sandbox?.kind ?? null,
    recoveryAvailable: hasRecoveryKey,
    locale: languageOf(meta.locale),
  }
}
