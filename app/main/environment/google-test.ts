import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { type Folders, isOwn, isUnlinked } from './own-folder.ts'

const PROFILES: Readonly<Record<string, string>> = { normal: 'ZRNPane-OAuth100-Normal', pilot: 'ZRNPane-Sync99-Pilot' }

/** A build that tests the sign-in with Google never opens anybody's records. */
export function validate(marker: string, folders: Folders): void {
  const { mode } = JSON.parse(readFileSync(marker, 'utf8')) as { mode: string }
  if (!Object.hasOwn(PROFILES, mode) || !isOwn(folders, PROFILES[mode] ?? '')) {
    throw new Error('Use the OAuth100 test launcher. The installed ZRN Pane profile was not opened.')
  }
  if (!isUnlinked(resolve(folders.folder))) throw new Error('Linked test profile refused.')
}
