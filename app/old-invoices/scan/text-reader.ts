// The text of thousands of documents. Starting a thread takes ten times as long as reading an invoice, so a few threads read them all.
// One that meets a document which is too slow or too large for it ends with that, and the next document gets a new thread.
import type { ReadingFailure } from '../../shared/folder-import.ts'
import { availableParallelism } from 'node:os'
import { Worker } from 'node:worker_threads'
import type { DocumentPreview } from '../../shared/document-preview.ts'
import { FILE_LIMIT } from '../file.ts'

export type Parsed = { result: DocumentPreview; error?: never } | { result?: never; error: ReadingFailure }

export interface TextReader {
  /** Takes the bytes for itself. Gives up soon after `isCurrent` has become false. */
  read(bytes: Uint8Array<ArrayBuffer>, isCurrent: () => boolean): Promise<Parsed>
  close(): void
}

/** How many threads there are at most: the computer still belongs to its user. */
export const THREADS = Math.max(1, Math.min(4, Math.floor(availableParallelism() / 2)))

const LONGEST = 20_000
/** What a thread may keep, in megabytes. Bytes that it unpacks are no part of that, so the whole program is watched for them. */
const HEAP = 144
const MOST_UNPACKED = 400_000_000

export function textReader(longest = LONGEST): TextReader {
  const all: TextReader[] = []
  const idle: TextReader[] = []
  /** Documents that wait for a thread. */
  const waiting: ((thread: TextReader | undefined) => void)[] = []
  function anyThread(): TextReader | undefined | Promise<TextReader | undefined> {
    const thread = idle.pop()
    if (thread || all.length === THREADS) return thread ?? new Promise(resolve => waiting.push(resolve))
    const started = readingThread(longest)
    all.push(started)
    return started
  }
  return {
    async read(bytes, isCurrent) {
      const thread = await anyThread()
      if (!thread) return { error: 'UNREADABLE' }
      try {
        return await thread.read(bytes, isCurrent)
      } finally {
        const next = waiting.shift()
        if (next) next(thread)
        else idle.push(thread)
      }
    },
    close() {
      for (const end of waiting.splice(0)) end(undefined)
      for (const thread of all) thread.close()
    },
  }
}

/** Reads one document at a time. */
function readingThread(longest: number): TextReader {
  let worker: Worker | undefined
  const end = () => {
    void worker?.terminate()
    worker = undefined
  }
  const start = () => {
    const started = new Worker(new URL('./text-thread.ts', import.meta.url), {
      execArgv: [],
      resourceLimits: { maxOldGenerationSizeMb: HEAP },
    })
    // Between two documents nobody waits for it, and the program may end.
    started.unref()
    // One that ends while nobody waits concerns nobody, but reads nothing more.
    started
      .on('error', () => undefined)
      .on('exit', () => {
        if (worker === started) worker = undefined
      })
    return started
  }
  return {
    close: end,
    async read(bytes, isCurrent) {
      if (bytes.length === 0 || bytes.length > FILE_LIMIT) return { error: 'UNREADABLE' }
      const reading = (worker ??= start())
      const { promise, resolve } = Promise.withResolvers<Parsed>()
      const giveUp = (error: ReadingFailure = 'UNREADABLE') => {
        end()
        resolve({ error })
      }
      const fail = () => giveUp()
      const most = process.memoryUsage.rss() + MOST_UNPACKED
      const timer = setTimeout(() => giveUp('TIME_LIMIT'), longest)
      // What filled the memory may have been something else, so the document gets another chance, like one that took too long.
      const watch = setInterval(() => (!isCurrent() || process.memoryUsage.rss() > most) && giveUp('TIME_LIMIT'), 250)
      reading.once('message', resolve).once('error', fail).once('exit', fail)
      reading.postMessage(bytes, [bytes.buffer])
      try {
        return await promise
      } finally {
        clearTimeout(timer)
        clearInterval(watch)
        reading.off('message', resolve).off('error', fail).off('exit', fail)
      }
    },
  }
}
