import type { ProviderError } from '../shared/records.ts'

export interface Letter {
  sender: string
  recipient: string
  /** The whole message, as it travels. */
  message: Uint8Array
}

/** A provider has the message, or this is why it hasn't; or nobody can tell. */
export type Submission =
  | { status: 'accepted'; providerMessageId: string | null }
  | { status: 'failed'; error: ProviderError }
  | { status: 'uncertain'; error: ProviderError | null }
  /** Somebody stopped it before a byte of the message had left. */
  | { status: 'stopped' }

/**
 * The reason of an abort that gives a message whose bytes are under way a moment to arrive: otherwise nobody would know
 * whether it has.
 */
export const UNLESS_LEAVING = 'unless the message is leaving'
const MOMENT = 10_000

/** Calls `stop` when the signal says so: a moment later, where the message is leaving and only that is a reason to wait. */
export function whenStopped(signal: AbortSignal, stop: () => void, isLeaving = () => true): void {
  const stopped = () => {
    if (signal.reason === UNLESS_LEAVING && isLeaving()) setTimeout(stop, MOMENT).unref()
    // At once: a moment later it may have begun to leave.
    else stop()
  }
  if (signal.aborted) stopped()
  else signal.addEventListener('abort', stopped, { once: true })
}
