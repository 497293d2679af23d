// Setup files on this computer: each is proved to be exactly the one that its release describes, and kept where nobody changes it.

import { randomBytes } from 'node:crypto'
import {
  type BigIntStats,
  chmodSync,
  closeSync,
  constants,
  copyFileSync,
  fstatSync,
  lstatSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { refusal } from '../shared/refusal.ts'
import { flush, flushFolder, remove, rename } from '../vault/durable-write.ts'
import { fileDigest } from '../vault/file-content.ts'
import { type AnyRelease, compare, LARGEST_SETUP } from './release.ts'

/** The name of a release's Setup file, once it is proved to be nothing but that. */
export function setupName({ file, version }: Pick<AnyRelease, 'file' | 'version'>): string {
  const named = /^ZRNPane-Setup-([\d.]+)\.exe$/.exec(file)?.[1]
  try {
    if (named !== undefined && compare(named, version) === 0) return file
  } catch {
    // It says so below.
  }
  throw refusal('Invalid update installer filename.')
}

const same = (one: BigIntStats, other: BigIntStats) =>
  one.size === other.size && one.mtimeNs === other.mtimeNs && one.ctimeNs === other.ctimeNs

/** Refuses unless a file is the Setup file that a release describes. Its links, size and kind are looked at before a byte is read. */
export function verifyFile(file: string, release: Pick<AnyRelease, 'size' | 'sha256'>): true {
  const { size, sha256 } = release
  if (!Number.isSafeInteger(size) || size < 2 || size > LARGEST_SETUP) throw refusal('Invalid update manifest size.')
  const found = lstatSync(file, { bigint: true })
  if (!found.isFile() || found.nlink !== 1n) throw refusal('Update must be a regular file without links.')
  if (found.size !== BigInt(size)) throw refusal('Update size does not match the signed manifest checksum.')

  const handle = openSync(file, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0))
  try {
    const opened = fstatSync(handle, { bigint: true })
    if (opened.dev !== found.dev || opened.ino !== found.ino || !same(opened, found)) {
      throw refusal('Update file changed before verification.')
    }
    let start = ''
    let length = 0
    const digest = fileDigest(handle, piece => {
      if (length < 2) start += piece.toString('latin1', 0, 2 - length)
      length += piece.length
    })
    if (length < size) throw refusal('Update checksum failed: incomplete file.')
    if (!same(fstatSync(handle, { bigint: true }), opened)) throw refusal('Update file changed during verification.')
    if (start !== 'MZ' || digest !== sha256) throw refusal('Update checksum does not match the signed manifest.')
    return true
  } finally {
    closeSync(handle)
  }
}

/** A new folder that only this user can read. */
export function privateFolder(parent: string, prefix: string): string {
  mkdirSync(parent, { recursive: true })
  const folder = mkdtempSync(join(parent, prefix))
  if (process.platform !== 'win32') chmodSync(folder, 0o700)
  return folder
}

export interface Staged {
  directory: string
  file: string
  manifest: string
}

/** Copies a Setup file and its manifest into a folder of their own, and verifies the copy: what becomes of the first one is no matter. */
export function prepareInstaller(file: string, token: string, release: AnyRelease, folder: string): Staged {
  const name = setupName(release)
  const directory = privateFolder(folder, 'staging-')
  try {
    const staged = { directory, file: join(directory, name), manifest: join(directory, name.replace(/exe$/, 'flmanifest')) }
    copyPrivately(file, staged.file)
    writeFileSync(staged.manifest, token, { flag: 'wx', mode: 0o600, flush: true })
    flushFolder(directory)
    verifyFile(staged.file, release)
    return staged
  } catch (error) {
    rmSync(directory, { recursive: true, force: true })
    throw error
  }
}

function copyPrivately(from: string, to: string) {
  copyFileSync(from, to, constants.COPYFILE_EXCL)
  if (process.platform !== 'win32') chmodSync(to, 0o600)
  flush(to)
}

/** Puts a verified copy of one file in the place of another. */
export function replaceVerifiedFile(source: string, target: string, release: AnyRelease): void {
  verifyFile(source, release)
  const next = `${target}.${randomBytes(8).toString('hex')}.tmp`
  try {
    copyPrivately(source, next)
    verifyFile(next, release)
    rename(next, target)
    verifyFile(target, release)
  } finally {
    remove(next)
  }
}
