import { lstatSync } from 'node:fs'
import { dirname, isAbsolute, join, resolve } from 'node:path'

/** Where the program's own data would lie, and the folder that it was started with. */
export interface Folders {
  /** Parent of every program's user data. */
  appData: string
  /** As given at the start; empty if none was. */
  folder: string
}

/** Whether a test runs on this folder and no other. Windows doesn't tell large letters from small ones. */
export const isOwn = ({ appData, folder }: Folders, name: string) =>
  isAbsolute(appData) && isAbsolute(folder) && resolve(folder).toLowerCase() === join(resolve(appData), name).toLowerCase()

/** Whether all that is there of a path are real folders: a link could lead a test into somebody's records. */
export function isUnlinked(folder: string): boolean {
  const up = dirname(folder)
  try {
    const found = lstatSync(folder, { throwIfNoEntry: false })
    return (!found || found.isDirectory()) && (up === folder || isUnlinked(up))
  } catch {
    return false
  }
}
