import { now } from '../../shared/business-date.ts'
import { isCode, labels } from '../../shared/messages/index.ts'
import { wordsFor } from '../../shared/system-errors.ts'

/** Wrong passwords in a row, and until when, in milliseconds, nobody may try another one. */
export interface Attempts {
  failed: number
  waitUntil: number
}

const LONGEST = 30_000

export function mustWait({ waitUntil }: Attempts): boolean {
  const left = waitUntil - now().getTime()
  // Where more is left, the clock was set back. That must not keep the owner out for hours.
  return left > 0 && left <= LONGEST
}

/** Whoever guesses passwords has to wait, a little longer each time. */
export function countFailure(attempts: Attempts): void {
  attempts.failed++
  attempts.waitUntil = now().getTime() + Math.min(LONGEST, attempts.failed * 1500)
}

/** Why it failed, for the user, also where only a code says so. A key that doesn't fit only makes the cipher complain, in words that say nothing more. */
export const reasonOf = (error: unknown): string => {
  const { code, message } = error as { code?: unknown; message?: unknown }
  if (code === message && isCode(code)) return labels[code].en
  const words = wordsFor(error)
  return words.includes('unable to authenticate data') ? '' : words
}
