import { type BigIntStats, existsSync, lstatSync, realpathSync } from 'node:fs'
import { basename, dirname, isAbsolute, join, normalize, resolve } from 'node:path'
import { type Code, labels } from '../../shared/messages/index.ts'
import { codedRefusal } from '../../shared/refusal.ts'

/** A refusal in the words that the catalogue has for its code. */
export const fault = (code: Code) => codedRefusal(code, labels[code].en)

export const entry = (path: string): BigIntStats | undefined => lstatSync(path, { bigint: true, throwIfNoEntry: false })

/**
 * The normalised path of a store of originals. Neither it nor a folder above it may be a link, and the file has one name only:
 * two names would be two businesses in one file. Who only reads it may find several: backup programs keep what hasn't changed since the last
 * time under a name for each time.
 */
export function plainPath(path: unknown, { absent = false, readOnly = false } = {}): string {
  if (typeof path !== 'string' || !isAbsolute(path)) throw fault('LOCAL_OBJECT_LOCATION')
  const file = normalize(path)
  const found = entry(file)
  if (found && !(found.isFile() && (readOnly || found.nlink === 1n))) throw fault('LOCAL_OBJECT_LOCATION')
  requirePlainFolders(file)
  if (absent && found) throw fault('LOCAL_OBJECT_EXISTS')
  return file
}

export function requirePlainFolders(file: string): void {
  for (let folder = dirname(file); ; folder = dirname(folder)) {
    const found = entry(folder)
    if (found && !found.isDirectory()) throw fault('LOCAL_OBJECT_LOCATION')
    if (dirname(folder) === folder) return
  }
}

/** Where a file really lies: its folder may well be reached through a link. */
export function realPlace(file: string): string {
  const folder = dirname(file)
  // What isn't there yet is no link.
  return join(folder === file || existsSync(folder) ? realpathSync.native(folder) : realPlace(folder), basename(file))
}

/** The real name of a folder that may be a link itself: somebody may keep it on another disk. */
export const realFolder = (folder: string): string => dirname(realPlace(resolve(folder, 'any')))

/** Whether two looks at a file saw the same one. */
export const isSameFile = (one: BigIntStats | undefined, other: BigIntStats | undefined): boolean =>
  one !== undefined && one.dev === other?.dev && one.ino === other.ino
