// Files that leave the program together, packed into one archive in a thread of its own.

import { refusal } from '../shared/refusal.ts'
import { inThread } from '../threads/thread.ts'
import type * as work from './zip-work.ts'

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
    return await inThread<typeof work.zip>(new URL('./zip-work.ts', import.meta.url), 'zip', [entries, level], {
      ...(signal && { signal }),
      moves: owned(files),
      seconds: 3600,
      memory: 8000,
      stopped: 'Archive exceeds the export size limit.',
    })
  } catch (error) {
    throw signal?.aborted ? cancelled() : error
  } finally {
    busy = false
  }
}

/** Small buffers share their memory with others, which must not lose it: those are copied. */
const owned = (files: readonly Uint8Array[]) =>
  files.flatMap(({ buffer, byteLength }) => (buffer instanceof ArrayBuffer && buffer.byteLength === byteLength ? [buffer] : []))
