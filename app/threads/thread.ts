import { Worker } from 'node:worker_threads'
import { type Refusal, refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'

type Work = (...given: never[]) => unknown
/** What the work is given, without the function that it tells its progress to. */
type Given<F extends Work> = Parameters<F> extends [...infer G, (progress: never) => void] ? G : Parameters<F>

interface Options {
  /** Ends the work, which then fails with the reason of the signal. */
  signal?: AbortSignal
  progress?: (value: unknown) => void
  /** Nobody waits longer for a file. */
  seconds?: number
  /** In megabytes: both for what the work itself keeps and for the bytes that it unpacks. */
  memory?: number
  /** Memory of what is given that moves to the thread: nobody uses it afterwards. Otherwise the thread gets a copy. */
  moves?: readonly ArrayBuffer[]
  /** What the user reads when the thread ends without an answer. */
  stopped?: Text
}

const TOO_COMPLICATED: Text = 'This file is too complicated to read. Export it again, as CSV if you can.'

/** What the thread answers, or tells on the way. */
export type Message = { progress: unknown } | { value: unknown } | { error: Partial<Refusal> }

/**
 * Runs a function that a module exports in a thread of its own: `inThread<typeof read>(new URL('./read.ts', import.meta.url), 'read', [bytes])`.
 * Files from elsewhere are read there, so that one made to be slow or huge only ends its own thread.
 */
export function inThread<F extends Work>(
  module: URL,
  name: string,
  given: Given<F>,
  { signal, progress, seconds = 60, memory = 1024, moves = [], stopped = TOO_COMPLICATED }: Options = {},
): Promise<Awaited<ReturnType<F>>> {
  return new Promise((done, failed) => {
    if (signal?.aborted) throw signal.reason
    const worker = new Worker(new URL('./thread-worker.ts', import.meta.url), {
      workerData: { module: module.href, name, given },
      transferList: [...new Set(moves)],
      execArgv: [],
      resourceLimits: { maxOldGenerationSizeMb: memory },
    })
    const end = (finish: () => void) => {
      clearTimeout(timer)
      clearInterval(watch)
      signal?.removeEventListener('abort', abort)
      void worker.terminate()
      finish()
    }
    const abort = () => end(() => failed(signal?.reason))
    const giveUp = () => end(() => failed(refusal(stopped)))
    const timer = setTimeout(giveUp, seconds * 1000)
    // Bytes are no part of the limit that a thread has by itself, so the whole program is watched.
    const most = process.memoryUsage.rss() + memory * 1_000_000
    const watch = setInterval(() => process.memoryUsage.rss() > most && giveUp(), 100)
    signal?.addEventListener('abort', abort)
    worker.on('message', (message: Message) => {
      if ('progress' in message) progress?.(message.progress)
      else if ('error' in message) end(() => failed(Object.assign(new Error(message.error.message), message.error)))
      else end(() => done(message.value as Awaited<ReturnType<F>>))
    })
    // The thread itself answers when the work fails. What ends here ran out of memory.
    worker.on('error', giveUp)
    worker.on('exit', giveUp)
  })
}
