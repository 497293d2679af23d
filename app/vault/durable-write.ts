import { hash, randomBytes } from 'node:crypto'
import {
  chmodSync,
  closeSync,
  constants,
  copyFileSync,
  existsSync,
  fsyncSync,
  linkSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { dirname } from 'node:path'
import { now } from '../shared/business-date.ts'
import { refusal } from '../shared/refusal.ts'
import { checkSize, LIMITS } from './limits.ts'

/** Throws when the bytes are not what the file should hold. */
export type Validate = (bytes: Buffer) => unknown

export interface WriteOptions {
  validate?: Validate | undefined
  /** Judges the file that is replaced; without it `validate` does. */
  validatePrevious?: Validate | undefined
  maxBytes?: number
}

export interface Written {
  sha256: string
  size: number
  verifiedAt: string
}

/**
 * Replaces a file so that it is whole at any moment, through a crash or a power cut: either the old one or the new one.
 * What it held before stays beside it, as `.previous` or, when it was damaged, in quarantine.
 */
export function atomic(
  file: string,
  content: string | Uint8Array,
  { validate, validatePrevious = validate, maxBytes = LIMITS.file }: WriteOptions = {},
): Written {
  checkSize(content, maxBytes)
  const bytes = asBuffer(content)
  validate?.(bytes)
  makeFolder(dirname(file))

  const next = `${file}.tmp`
  writeFlushed(next, bytes)
  if (!readFileSync(next).equals(bytes)) throw refusal('Saved file verification failed; original data remains.')

  if (existsSync(file)) {
    const current = soundBytes(file, maxBytes, validatePrevious)
    if (current) keepAsPrevious(file, current)
    else quarantine(file)
  }

  renameSync(next, file)
  flushFolder(dirname(file))
  if (!readFileSync(file).equals(bytes)) throw refusal('Current file verification failed. Use verified previous storage.')
  return { sha256: hash('sha256', bytes), size: bytes.length, verifiedAt: now().toISOString() }
}

export const asBuffer = (content: string | Uint8Array) =>
  typeof content === 'string' ? Buffer.from(content) : Buffer.from(content.buffer, content.byteOffset, content.byteLength)

function soundBytes(file: string, maxBytes: number, validate: Validate | undefined): Buffer | undefined {
  try {
    if (statSync(file).size > maxBytes) return undefined
    const bytes = readFileSync(file)
    validate?.(bytes)
    return bytes
  } catch {
    return undefined
  }
}

function keepAsPrevious(file: string, bytes: Buffer) {
  const copy = `${file}.previous.tmp`
  writeFlushed(copy, bytes)
  if (!readFileSync(copy).equals(bytes)) throw refusal('Previous-copy verification failed.')
  renameSync(copy, `${file}.previous`)
  flushFolder(dirname(file))
}

/** Keeps a damaged file under a name of its own, so that nothing writes over it. */
export function quarantine(file: string): string | undefined {
  if (!existsSync(file)) return undefined
  const copy = `${file}.corrupt-${now().getTime()}-${randomBytes(3).toString('hex')}`
  try {
    copyFileSync(file, copy, constants.COPYFILE_EXCL)
    chmodSync(copy, 0o600)
    flush(copy, 'r+')
  } catch {
    // A bad spot or a full disk stops the copy. A second name keeps what is there, and needs neither.
    rmSync(copy, { force: true })
    linkSync(file, copy)
  }
  return copy
}

const writeFlushed = (file: string, bytes: Buffer) => writeFileSync(file, bytes, { mode: 0o600, flush: true })

function flush(path: string, flags: 'r' | 'r+') {
  const handle = openSync(path, flags)
  try {
    fsyncSync(handle)
  } finally {
    closeSync(handle)
  }
}

// What file systems answer that can't flush folders.
const UNSUPPORTED = new Set(['EINVAL', 'EPERM', 'EISDIR', 'ENOTSUP', 'EBADF', 'EACCES'])

/** Makes new names in a folder last through a power cut, where the file system can do that. */
export function flushFolder(folder: string) {
  try {
    flush(folder, 'r')
  } catch (error) {
    if (!UNSUPPORTED.has((error as NodeJS.ErrnoException).code ?? '')) throw error
  }
}

function makeFolder(folder: string) {
  const topmost = mkdirSync(folder, { recursive: true })
  if (topmost === undefined) return
  for (let made = folder; made.length >= topmost.length; made = dirname(made)) flushFolder(dirname(made))
}
