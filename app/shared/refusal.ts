import type { Code, messages } from './messages/index.ts'
import { fill, type Values } from './texts/fill.ts'
import type { Template, Text, ValuesOf } from './texts/index.ts'

/**
 * What a rule throws when it refuses. The message is the English sentence with its values filled in.
 * A sentence with values has no row of its own in the table of texts, so the refusal also carries the template
 * and the values; they travel to the page beside the message, which fills them into the user's language.
 */
export interface Refusal extends Error {
  code?: string
  template?: string
  values?: Values
}

/** A code of the catalogue has a text of its own, which this text would hide: such a refusal is a `codedRefusal`. */
type Fitting<K, C> = C extends Code ? (K extends keyof typeof messages ? C : never) : C

type Details<K, C> = [K] extends [Template] ? [values: ValuesOf<K>, code?: C & Fitting<K, C>] : [code?: C & Fitting<K, C>]

/** `throw refusal('Choose a client.')`; the code only where somebody branches on it. */
export function refusal<K extends Text | Template, C extends string = never>(text: K, ...details: Details<K, C>): Refusal
export function refusal(text: string, ...details: (string | Values | undefined)[]): Refusal {
  const values = details.find(detail => typeof detail === 'object')
  const code = details.find(detail => typeof detail === 'string')
  const error: Refusal = values ? Object.assign(new Error(fill(text, values)), { template: text, values }) : new Error(text)
  if (code) error.code = code
  // The stack should begin where the rule refused.
  Error.captureStackTrace?.(error, refusal)
  return error
}

/**
 * A refusal that is worded by its code: `codedRefusal('BUSINESS_ARCHIVED', 'Reopen this business first.')`.
 * The user reads the text of the code; the detail is English, for tests and for the record of the failure.
 */
export function codedRefusal(code: Code, detail: string = code): Refusal {
  const error = Object.assign(new Error(detail), { code })
  Error.captureStackTrace?.(error, codedRefusal)
  return error
}

/** What a failure is told by, where it has a code. */
export function codeOf(error: unknown): string {
  const { code } = (error ?? {}) as { code?: unknown }
  return typeof code === 'string' ? code : ''
}
