import { realpathSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import * as profiles from '../vault/profiles.ts'
import { secondFolder } from '../vault/rotated-backups.ts'
import { metaFile, type ProcessState } from './process.ts'

/** How the names begin of what lies in the user data folder beside the settings and the vaults. */
const IN_USER_DATA = ['page-storage.json', 'device-identity.', 'businesses', 'updates', 'Account', 'ErasureJournal', 'ObjectTransfers']

/**
 * Whether the program keeps something of its own there, by whatever name the folder is reached: nothing that a user saves may
 * take its place. What lies beside a vault begins with the vault's name.
 */
export function isOwnFile(state: ProcessState, path: string): boolean {
  const { meta, folder } = state
  const vaults = meta.profiles.map(({ id }) => profiles.file(meta, folder, id))
  const { installationId, preferences } = state.session?.db ?? {}
  const elsewhere = preferences?.backupLocation && installationId ? [secondFolder(preferences.backupLocation, installationId)] : []
  const own = [metaFile(state), ...IN_USER_DATA.map(name => join(folder, name)), ...vaults, ...elsewhere]
  const place = real(path)
  // Other businesses have their backups in folders of the same kind, wherever those are.
  if (/[\\/]zrnpane-[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}[\\/]/.test(place)) return true
  return own.some(start => place.startsWith(real(start)))
}

/** Windows tells names apart by their letters alone, and so do many memory sticks. */
function real(path: string): string {
  try {
    return join(realpathSync.native(dirname(path)), basename(path)).toLowerCase()
  } catch {
    return path.toLowerCase()
  }
}
