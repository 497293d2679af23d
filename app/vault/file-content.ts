import { createHash } from 'node:crypto'
import { type BigIntStats, closeSync, fstatSync, openSync, readdirSync, readSync, statSync } from 'node:fs'

const CHUNK = 128 * 1024
const PIECE = 1024 * 1024

/** Whether a file holds exactly these bytes, or the same as another file. Large files are never read as a whole. */
export function holds(file: string, expected: Buffer | string): boolean {
  const handle = openSync(file, 'r')
  const other = typeof expected === 'string' ? openSync(expected, 'r') : undefined
  try {
    const { size } = fstatSync(handle)
    if (size !== (other === undefined ? expected.length : fstatSync(other).size)) return false
    const [found, compared] = [Buffer.allocUnsafe(CHUNK), Buffer.allocUnsafe(other === undefined ? 0 : CHUNK)]
    for (let at = 0; at < size; at += CHUNK) {
      const length = Math.min(CHUNK, size - at)
      if (!readChunk(handle, found, at, length)) return false
      if (other === undefined) {
        if (found.compare(expected as Buffer, at, at + length, 0, length) !== 0) return false
      } else if (!readChunk(other, compared, at, length) || found.compare(compared, 0, length, 0, length) !== 0) return false
    }
    return true
  } finally {
    closeSync(handle)
    if (other !== undefined) closeSync(other)
  }
}

/** Fills `chunk` with what stands at a place of an open file; false when the file ends before that. */
export function readChunk(handle: number, chunk: Buffer, at: number, length: number): boolean {
  for (let done = 0; done < length; ) {
    const read = readSync(handle, chunk, done, length - done, at + done)
    if (read === 0) return false
    done += read
  }
  return true
}

/** The SHA-256 of an open file. `each` gets it piece by piece, and mustn't keep any. */
export function fileDigest(handle: number, each: (piece: Buffer) => unknown = () => {}): string {
  const sum = createHash('sha256')
  const room = Buffer.allocUnsafe(PIECE)
  for (let at = 0; ; ) {
    const piece = room.subarray(0, readSync(handle, room, 0, PIECE, at))
    if (piece.length === 0) return sum.digest('hex')
    sum.update(piece)
    each(piece)
    at += piece.length
  }
}

/** Nothing for a file that doesn't exist, and the fault where nobody can tell: a drive may be away for a moment. */
export function look(file: string): BigIntStats | Error | undefined {
  try {
    return statSync(file, { bigint: true, throwIfNoEntry: false })
  } catch (error) {
    return error as Error
  }
}

/** The names in a folder. One that can't be looked into offers nothing to recover from. */
export function list(folder: string): string[] {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}

/** Another text whenever the file is another one or was touched in any way; the same for all files that don't exist. */
export function fileVersion(file: string): string {
  const found = look(file)
  if (found instanceof Error) return found.message
  const { dev, ino, size, mtimeNs, ctimeNs } = found ?? ({} as Partial<BigIntStats>)
  return [dev, ino, size, mtimeNs, ctimeNs].join()
}
