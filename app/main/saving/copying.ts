import { inThread } from '../../threads/thread.ts'
import type * as copies from './copies-thread.ts'

type Copies = typeof copies
type Given<N extends keyof Copies> = Parameters<Copies[N]>

/** Copies a business in a thread of its own, however long that takes. The thread gets a copy of the key at once, and wipes it. */
export const copying = <N extends keyof Copies>(name: N, ...given: Given<N>) => copyingUntil(undefined, name, ...given)

/** Copies a business in a thread of its own, unless that is ended before. */
export const copyingUntil = <N extends keyof Copies>(signal: AbortSignal | undefined, name: N, ...given: Given<N>) =>
  inThread<Copies[N]>(new URL('./copies-thread.ts', import.meta.url), name, given as never, {
    ...(signal && { signal }),
    seconds: 86_400,
    memory: 4096,
    stopped: 'Business storage copying stopped before verification. The source was kept.',
  })
