import { now } from '../shared/business-date.ts'
import { wordsFor } from '../shared/system-errors.ts'
import type { ProcessState } from './process.ts'

// Whoever guesses passwords has to wait, a little longer each time. It is one count for every way into a business, so that
// going from one door to the next doesn't help.

export const mustWait = ({ attempts }: ProcessState): boolean => now().getTime() < attempts.waitUntil

export function countFailure({ attempts }: ProcessState): void {
  attempts.failed++
  attempts.waitUntil = now().getTime() + Math.min(30_000, attempts.failed * 1500)
}

/** Why it failed, for the user. A key that doesn't fit only makes the cipher complain, in words that say nothing more. */
export const reasonOf = (error: unknown): string => {
  const words = wordsFor(error)
  return words.includes('unable to authenticate data') ? '' : words
}
