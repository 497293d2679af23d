// What the test service refuses, and how.

import { isMembers } from '../shared/members.ts'

export type Json = Readonly<Record<string, unknown>>

/** A refusal, as it goes out. */
export class Refused extends Error {
  readonly status: number
  constructor(status: number, code: string) {
    super(code)
    this.status = status
  }
}
export const refuse = (code: string, status = 400): never => {
  throw new Refused(status, code)
}
export function ensure(holds: unknown, code = 'ACCOUNT114_REQUEST', status = 400): asserts holds {
  if (!holds) refuse(code, status)
}

/** Refuses members that nobody knows, and missing ones. */
export function members<N extends string>(value: unknown, ...names: N[]): Record<N, unknown> {
  ensure(isMembers(value) && Object.keys(value).toSorted().join() === names.toSorted().join())
  return value
}
