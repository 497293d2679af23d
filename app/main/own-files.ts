import { realpathSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import * as profiles from '../vault/profiles.ts'
import { metaFile, type ProcessState } from './process.ts'

/**
 * Whether the program keeps something of its own there, by whatever name the folder is reached: nothing that a user saves may
 * take its place. What lies beside a vault begins with the vault's name.
 */
export function isOwnFile(state: ProcessState, path: string): boolean {
  const { meta, folder } = state
  const vaults = meta.profiles.map(({ id }) => profiles.file(meta, folder, id))
  const own = [metaFile(state), join(folder, 'page-storage.json'), join(folder, 'businesses'), ...vaults]
  return own.some(start => real(path).startsWith(real(start)))
}

/** Windows tells names apart by their letters alone, and so do many memory sticks. */
function real(path: string): string {
  try {
    return join(realpathSync.native(dirname(path)), basename(path)).toLowerCase()
  } catch {
    return path.toLowerCase()
  }
}
