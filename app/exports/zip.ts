// Files that leave the program together, packed into one archive in a thread of its own.

import { Worker } from 'node:worker_threads'
import { refusal } from '../shared/refusal.ts'

/** An archive is made in memory, which takes more than twice its size; and from 4 GB on many programs couldn't open it. */
export const LARGEST = 2_000_000_000

export interface PackOptions {
  /** 0 stores, 9 packs hardest. */
  level?: number
  /** Stops the packing. */
  signal?: AbortSignal | undefined
  maxInputBytes?: number
  maxEntries?: number
}

/** The files of an archive by their names in it; a slash makes a folder. */
export type Entries = Readonly<Record<string, Uint8Array>>

export interface PackJob {
  entries: Entries
  level: number
}

export type Packed = { archive: Uint8Array } | { error: string }

let busy = false

const cancelled = () => Object.assign(refusal('Archive export cancelled.'), { code: 'ABORT_ERR' })

/** The archive's bytes. The files' memory may move to the thread: nobody uses them afterwards. */
export async function pack(entries: Entries, options: PackOptions = {}): Promise<Uint8Array> {
  const { level = 6, signal, maxInputBytes = LARGEST, maxEntries = Infinity } = options
  if (busy) throw refusal('Another archive export is running. Wait for it to finish.')
  if (signal?.aborted) throw cancelled()
  const files = Object.values(entries)
  if (files.length > maxEntries) throw refusal('Archive has too many files.')
  if (files.reduce((sum, { length }) => sum + length, 0) > maxInputBytes) throw refusal('Archive exceeds the export size limit.')

  busy = true
  try {
    return await inThread({ entries, level }, signal)
  } finally {
    busy = false
  }
}

function inThread(job: PackJob, signal: AbortSignal | undefined): Promise<Uint8Array> {
  // Small buffers share their memory with others, which must not lose it: those are copied.
  const isOwn = (buffer: ArrayBufferLike, length: number) => buffer instanceof ArrayBuffer && buffer.byteLength === length
  const own = Object.values(job.entries).filter(({ buffer, byteLength }) => isOwn(buffer, byteLength))
  const transferList = [...new Set(own.map(({ buffer }) => buffer as ArrayBuffer))]
  const { promise, resolve, reject } = Promise.withResolvers<Uint8Array>()
  const worker = new Worker(new URL('./zip-worker.ts', import.meta.url), { workerData: job, transferList })
  const stop = () => void worker.terminate()
  signal?.addEventListener('abort', stop, { once: true })
  worker.once('message', (packed: Packed) => {
    if (signal?.aborted) reject(cancelled())
    else if ('error' in packed) reject(new Error(packed.error))
    else resolve(packed.archive)
  })
  worker.once('error', error => reject(signal?.aborted ? cancelled() : error))
  worker.once('exit', code => {
    signal?.removeEventListener('abort', stop)
    reject(signal?.aborted ? cancelled() : refusal('Archive worker exited before completing (code {code}).', { code }))
  })
  return promise
}
