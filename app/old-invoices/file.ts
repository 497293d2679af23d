// Files of old invoices come from other programs and other people: they are read safely, and understood in a thread of their own.
import { constants } from 'node:fs'
import { lstat, open } from 'node:fs/promises'
import type { propose } from '../recognition/pdf.ts'
import { inThread } from '../threads/thread.ts'

/** The largest file, in bytes. */
export const FILE_LIMIT = 2_000_000

const failure = (code: 'FILE_SIZE' | 'FILE_CHANGED') => Object.assign(new Error(code), { code })

/** The bytes of a regular file, as it was at one moment. */
export async function readWhole(path: string, limit = FILE_LIMIT): Promise<Buffer> {
  const seen = await lstat(path)
  if (!seen.isFile() || seen.size === 0 || seen.size > limit) throw failure('FILE_SIZE')
  // Windows has neither of the last two: there they add nothing.
  const { O_RDONLY, O_NOFOLLOW, O_NONBLOCK } = constants
  const file = await open(path, O_RDONLY | O_NOFOLLOW | O_NONBLOCK)
  let bytes: Buffer | undefined
  try {
    const opened = await file.stat()
    if (!opened.isFile() || opened.dev !== seen.dev || opened.ino !== seen.ino || opened.size !== seen.size) throw failure('FILE_CHANGED')
    bytes = Buffer.alloc(seen.size)
    for (let read = 0; read < bytes.length; ) {
      const { bytesRead } = await file.read(bytes, read, bytes.length - read, read)
      if (bytesRead === 0) throw failure('FILE_CHANGED')
      read += bytesRead
    }
    const after = await file.stat()
    if (after.size !== opened.size || after.mtimeMs !== opened.mtimeMs) throw failure('FILE_CHANGED')
    return bytes
  } catch (error) {
    bytes?.fill(0)
    throw error
  } finally {
    await file.close()
  }
}

/** What a thread may take to understand one file. */
export const READING = { seconds: 20, memory: 144 }

/** Runs work that ends as soon as `unchanged` throws: nobody waits for a file that they no longer see. */
export async function whileUnchanged<T>(unchanged: () => void, work: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const stop = new AbortController()
  const watch = setInterval(() => {
    try {
      unchanged()
    } catch (error) {
      stop.abort(error)
    }
  }, 250)
  try {
    return await work(stop.signal)
  } finally {
    clearInterval(watch)
  }
}

/** What the text of a PDF says. */
export const readPdf = (bytes: Uint8Array, unchanged: () => void) =>
  whileUnchanged(unchanged, signal =>
    inThread<typeof propose>(new URL('../recognition/pdf.ts', import.meta.url), 'propose', [bytes], { ...READING, signal }),
  )
