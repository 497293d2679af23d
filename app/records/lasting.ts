import { digest } from './digest.ts'

// Most of a business's records never change once they were made: entries of the activity log, invoices as they were issued.
// Copies of the records share them, and what was worked out of them once stays right.

const lasting = new WeakSet<object>()
const digests = new WeakMap<object, string>()

/** Makes sure that a record, with all that lies in it, never changes again. */
export function freeze<T extends object>(record: T): T {
  freezeDeep(record)
  lasting.add(record)
  return record
}

/** Freezes a value without the promise that copies may share it: whoever copies it gets something to change. */
export function freezeDeep(value: object): void {
  for (const member of Object.values(Object.freeze(value))) if (typeof member === 'object' && member !== null) freezeDeep(member)
}

export const isLasting = (record: object): boolean => lasting.has(record)

/** The digest of a record that never changes from now on, however many copies of the records share it. */
export function lastingDigest(record: object): string {
  const known = digests.get(record) ?? digest(freeze(record))
  digests.set(record, known)
  return known
}
