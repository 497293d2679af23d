// What the test service refuses, and how.

export type Json = Readonly<Record<string, unknown>>

export const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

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
  ensure(isObject(value) && Object.keys(value).toSorted().join() === names.toSorted().join())
  return value
}
