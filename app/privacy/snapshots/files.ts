// The files of Setup's copies: each is looked at before it is read or replaced, so that no link leads elsewhere.

import { hash } from 'node:crypto'
import { closeSync, fstatSync, openSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { codedRefusal } from '../../shared/refusal.ts'
import { flushFolder, onceFree, remove, rename } from '../../vault/durable-write.ts'
import { fileDigest } from '../../vault/file-content.ts'
import { entry, requirePlainFolders } from '../../vault/originals/plain-path.ts'

export const MIB = 1024 * 1024

/** What Windows puts into any folder that somebody looks at. */
export const BY_WINDOWS = /^(desktop\.ini|thumbs\.db)$/i

export const blocked = (detail: string) => codedRefusal('INSTALLER_PROFILE_ERASURE_BLOCKED', detail)
export function must(holds: boolean, detail: string): asserts holds {
  if (!holds) throw blocked(detail)
}

export const sha256 = (bytes: Uint8Array | string) => hash('sha256', bytes)

/** A file that has one name, and no link on its way. */
export function plainFile(path: string): bigint {
  requirePlainFolders(path)
  const found = entry(path)
  must(found !== undefined, 'An installer snapshot member is missing.')
  must(found.isFile() && found.nlink === 1n, 'Linked or unsafe installer snapshot path.')
  return found.size
}

export function plainFolder(path: string) {
  requirePlainFolders(path)
  must(entry(path)?.isDirectory() === true, 'Linked or unsafe installer snapshot path.')
}

export function readControl(path: string, largest: number): Buffer {
  must(plainFile(path) <= largest, 'Installer snapshot control file is too large.')
  return readFileSync(path)
}

export function json(bytes: Uint8Array): unknown {
  try {
    return JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(bytes))
  } catch {
    throw blocked('Invalid installer snapshot JSON.')
  }
}

/** The digest of a file that nobody changes meanwhile. */
export function digestOf(path: string): string {
  plainFile(path)
  const look = (found = entry(path)) => found && [found.dev, found.ino, found.size, found.mtimeNs, found.ctimeNs].join()
  const before = look()
  const file = onceFree(() => openSync(path, 'r'))
  try {
    const digest = fileDigest(file)
    must(look(fstatSync(file, { bigint: true })) === before && look() === before, 'Installer snapshot changed.')
    return digest
  } finally {
    closeSync(file)
  }
}

/** Puts a file into its place as a whole. */
export function put(path: string, bytes: Uint8Array | string, temporary: string) {
  remove(temporary)
  writeFileSync(temporary, bytes, { flag: 'wx', mode: 0o600, flush: true })
  if (entry(path)) plainFile(path)
  rename(temporary, path)
  flushFolder(dirname(path))
}

/** Where a member of a copy lies. A copy names its members as Windows does. */
export const place = (snapshot: string, path: string) => join(snapshot, ...path.split('\\'))
