import { hasExactly, isMembers } from '../records/helpers.ts'
import type { Journey } from '../shared/cloud.ts'
import { failed } from './diagnostics.ts'

/** What somebody chose at the welcome: nothing else can be chosen there, no account, company or role. */
export function journeyIn(input: unknown): Journey | undefined {
  if (input === undefined) return undefined
  const isPlain = isMembers(input) && [Object.prototype, null].includes(Object.getPrototypeOf(input) as object | null)
  if (isPlain && hasExactly(input, ['intent']) && (input.intent === 'personal' || input.intent === 'join')) return input.intent
  throw failed('ACCOUNT114_REQUEST')
}
