import { digest } from './digest.ts'

const digests = new WeakMap<object, string>()

/**
 * The digest of a record that never changes once it was made. It is frozen, so the digest stays right and is taken
 * only once, however many copies of the records share it.
 */
export function lastingDigest(record: object): string {
  const known = digests.get(record) ?? digest(freeze(record))
  digests.set(record, known)
  return known
}

export const isLasting = (record: object) => digests.has(record)

export function freeze<T extends object>(value: T): T {
  for (const member of Object.values(Object.freeze(value))) if (typeof member === 'object' && member !== null) freeze(member)
  return value
}
