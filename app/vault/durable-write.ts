import { hash, randomBytes, randomUUID } from 'node:crypto'
import {
  chmodSync,
  closeSync,
  constants,
  copyFileSync,
  existsSync,
  fsyncSync,
  linkSync,
  lstatSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import { now } from '../shared/business-date.ts'
import { refusal } from '../shared/refusal.ts'
import { databaseSays } from '../shared/system-errors.ts'
import { holds } from './file-content.ts'
import { checkSize, LIMITS } from './limits.ts'

/** Throws when the bytes are not what the file should hold. */
export type Validate = (bytes: Buffer) => unknown

export interface WriteOptions {
  validate?: Validate | undefined
  /** Whether the file that is replaced deserves to stay as the previous copy; without it `validate` decides. */
  isSound?: ((file: string) => boolean) | undefined
  /** Asked before anything happens, and once more in the last moment before the new file takes its place: throws to keep the old one. */
  mayReplace?: (() => void) | undefined
  /** Not where a folder that is gone must be missed, as with the drive that it was on. */
  makesFolder?: boolean
  maxBytes?: number
}

export interface Written {
  readonly sha256: string
  size: number
  verifiedAt: string
}

/**
 * Replaces a file so that it is whole at any moment, through a crash or a power cut: either the old one or the new one.
 * What it held before stays beside it, as `.previous` or, when it was damaged, in quarantine.
 */
export function atomic(file: string, content: string | Uint8Array, { validate, ...options }: WriteOptions = {}): Written {
  const { maxBytes = LIMITS.file, isSound = current => passes(current, maxBytes, validate), mayReplace, makesFolder = true } = options
  checkSize(content, maxBytes)
  const bytes = asBuffer(content)
  validate?.(bytes)
  mayReplace?.()
  if (makesFolder) makeFolder(dirname(file))
  replace(file, bytes, { isSound, mayReplace }, next => writeFileSync(next, bytes, { mode: 0o600, flush: true }))
  flushFolder(dirname(file))
  if (!holds(file, bytes)) throw refusal('Current file verification failed. Use verified previous storage.')
  return {
    // On a large vault this takes as long as writing it, and hardly anybody asks.
    get sha256() {
      return hash('sha256', bytes)
    },
    size: bytes.length,
    verifiedAt: now().toISOString(),
  }
}

/**
 * Replaces a file, whole at any moment, by a content or another file that was checked before. `from` is what the system makes it of: a
 * file that holds the same is quicker than the content itself. The caller flushes the folder, once for all copies in it: until then a
 * power cut brings back what was there.
 */
export function atomicCopy(source: string | Buffer, file: string, isSound: (file: string) => boolean, from = source): void {
  replace(file, source, { isSound }, next =>
    typeof from === 'string' ? copyFlushed(from, next) : writeFileSync(next, from, { mode: 0o600, flush: true }),
  )
}

/** `content`: what the new file must hold, or the file that holds the same. */
function replace(
  file: string,
  content: Buffer | string,
  { isSound, mayReplace }: { isSound: (file: string) => boolean; mayReplace?: WriteOptions['mayReplace'] },
  write: (next: string) => void,
) {
  const next = `${file}.tmp`
  const orDiscard = <T>(step: () => T): T => {
    try {
      return step()
    } catch (error) {
      discard(next)
      throw error
    }
  }
  const isDamaged = orDiscard(() => {
    write(next)
    if (!holds(next, content)) throw refusal('Saved file verification failed; original data remains.')
    if (!existsSync(file)) return false
    if (!isSound(file)) return true
    keepAsPrevious(file)
    return false
  })
  // Should this or the last step fail, the new file stays: nothing else may be whole.
  if (isDamaged) quarantine(file)
  orDiscard(() => mayReplace?.())
  rename(next, file)
}

/** Half a file helps nobody, and on a full disk it would take the last room. */
export function discard(file: string): void {
  try {
    remove(file)
  } catch {
    // What stopped the write may stop this as well.
  }
}

export const asBuffer = (content: string | Uint8Array) =>
  typeof content === 'string' ? Buffer.from(content) : Buffer.from(content.buffer, content.byteOffset, content.byteLength)

function passes(file: string, maxBytes: number, validate: Validate | undefined): boolean {
  try {
    const found = statSync(file)
    if (!found.isFile() || found.size > maxBytes) return false
    const bytes = readFileSync(file)
    validate?.(bytes)
    return true
  } catch {
    return false
  }
}

/** The file gets a second name before the new one takes its first: that is quick, and needs no room on a full disk. */
export function keepAsPrevious(file: string) {
  const copy = `${file}.previous.tmp`
  remove(copy)
  keepAs(file, copy)
  rename(copy, `${file}.previous`)
  // Renaming does nothing where both are names of one file, as after an interrupted write.
  remove(copy)
}

/** A write that broke off can leave a file its second name. Whoever refuses files with several takes that away first. */
export function endSecondName(file: string) {
  const found = lstatSync(file, { throwIfNoEntry: false })
  if (!found || found.nlink === 1) return
  for (const copy of [`${file}.previous.tmp`, `${file}.previous`]) {
    if (lstatSync(copy, { throwIfNoEntry: false })?.ino === found.ino) remove(copy)
  }
}

/** Gives a file that is going to be replaced another name, under which it stays. */
export function keepAs(file: string, copy: string) {
  try {
    linkSync(file, copy)
  } catch {
    // Memory sticks know no second names.
    copyFlushed(file, copy)
    if (!holds(copy, file)) throw refusal('Previous-copy verification failed.')
  }
}

/** The name under which a damaged file stays: one of its own, so that nothing writes over it. */
export const damagedName = (file: string): string => `${file}.corrupt-${now().getTime()}-${randomBytes(3).toString('hex')}`

/** Keeps a damaged file. */
export function quarantine(file: string): string | undefined {
  if (!existsSync(file)) return undefined
  const copy = damagedName(file)
  if (!statSync(file).isFile()) {
    // A folder, or what never ends when it is read.
    rename(file, copy)
    return copy
  }
  try {
    copyFlushed(file, copy, constants.COPYFILE_EXCL)
  } catch {
    // A bad spot or a full disk stops the copy. A second name keeps what is there, and needs neither.
    linkSync(file, copy)
  }
  return copy
}

const HELD = new Set(['EPERM', 'EACCES', 'EBUSY'])

/** Whether another program has the file, or it may not be used: that says nothing about what it holds. */
export const isHeld = (error: unknown): boolean =>
  HELD.has((error as NodeJS.ErrnoException).code ?? '') || databaseSays(error, 'busy', 'locked')

/** Throws where no files can be made, or removed again. On Windows only trying tells. */
export function tryWriting(folder: string): void {
  const attempt = join(folder, `.zrn-write-test-${randomUUID()}`)
  writeFileSync(attempt, '', { mode: 0o600, flag: 'wx' })
  remove(attempt)
}

/** Renames over whatever has the name. */
export const rename = (from: string, to: string) => onceFree(() => renameSync(from, to))

/** Deletes a file, if it is there. */
export const remove = (file: string) => onceFree(() => rmSync(file, { force: true }))

/**
 * Windows changes no names while another program has the file open, as virus scanners and synchronised folders do for a moment
 * with every new one. Some let nobody read it meanwhile.
 */
export function onceFree<T>(work: () => T): T {
  for (let pause = 10; ; pause *= 2) {
    try {
      return work()
    } catch (error) {
      if (pause > 320 || !isHeld(error)) throw error
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pause)
    }
  }
}

function copyFlushed(source: string, copy: string, mode = 0) {
  try {
    // Where the file system can, both share their content until one of them changes.
    onceFree(() => copyFileSync(source, copy, mode | constants.COPYFILE_FICLONE))
    makePrivate(copy)
    flush(copy)
  } catch (error) {
    discard(copy)
    throw error
  }
}

/** Nobody else on this computer shall read it. Memory sticks and shared folders have no such rights, and refuse to set them. */
function makePrivate(file: string) {
  try {
    chmodSync(file, 0o600)
  } catch {
    // Its content is there, and that is what counts.
  }
}

/** Waits until a file, or with `r` a folder, is on the disk. */
export function flush(path: string, flags: 'r' | 'r+' = 'r+'): void {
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
