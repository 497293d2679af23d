import { AsyncLocalStorage } from 'node:async_hooks'
import { LIMITS } from '../shared/storage-limits.ts'
import type { LocalObjectReference } from '../shared/records.ts'
import { isDigest } from './values.ts'

// Where originals are kept beside the records, a reference stands in place of their bytes. Only code that runs with
// the store of its session can follow it: a reference says what an original is, not where.

const FORMAT = 'ZRN-LOCAL-OBJECT-1'

/** A store of originals. */
export interface Resolver {
  verify(reference: LocalObjectReference): boolean
  read(reference: LocalObjectReference): Uint8Array
}

interface Scope extends Resolver {
  bound: Resolver | null
}

const active = new AsyncLocalStorage<Resolver | Scope>()

const unavailable = () => Object.assign(new Error('LOCAL_OBJECT_UNAVAILABLE'), { code: 'LOCAL_OBJECT_UNAVAILABLE' })

const TYPES: readonly unknown[] = ['application/pdf', 'image/png', 'image/jpeg', 'image/webp']

/** Whether a value claims to be a reference. Whoever meets such a value holds it to that. */
export const candidate = (value: unknown): value is LocalObjectReference =>
  typeof value === 'object' && value !== null && 'format' in value && value.format === FORMAT

export const reference = (value: unknown): value is LocalObjectReference =>
  candidate(value) &&
  Object.keys(value).length === 4 &&
  isDigest(value.sha) &&
  Number.isSafeInteger(value.bytes) &&
  value.bytes > 0 &&
  value.bytes <= LIMITS.receipt &&
  TYPES.includes(value.mime)

/** The size of an original that the running work can really read. */
export function verify(value: unknown, limit: number, mime?: string): number {
  const sound = reference(value) && value.bytes <= limit && (mime === undefined || value.mime === mime)
  if (!sound || active.getStore()?.verify(value) !== true) throw unavailable()
  return value.bytes
}

export function read(value: unknown, limit: number): Uint8Array {
  const size = verify(value, limit)
  const file = active.getStore()?.read(value as LocalObjectReference)
  if (!(file instanceof Uint8Array) || file.length !== size) throw unavailable()
  return file
}

/** Runs work that reads its originals from this store, through all its waits. */
export function run<T>(resolver: Resolver, work: () => T): T {
  if (typeof resolver?.verify !== 'function' || typeof resolver.read !== 'function') throw unavailable()
  return active.run(resolver, work)
}

/** Runs work whose store may change while it runs, for example because it unlocks a business. */
export function scope<T>(first: Resolver | null | undefined, work: () => T): T {
  const scope: Scope = {
    bound: first ?? null,
    verify: reference => scope.bound?.verify(reference) === true,
    read(reference) {
      if (!scope.bound) throw unavailable()
      return scope.bound.read(reference)
    },
  }
  return active.run(scope, work)
}

/** Gives the running scope another store, or none. False where there is no scope. */
export function bind(resolver: Resolver | null): boolean {
  const running = active.getStore()
  if (!running || !('bound' in running)) return false
  running.bound = resolver
  return true
}

/** A function that reads the original later, wherever it is called, from the store of the running work. */
export function reader(value: unknown, limit: number): () => Uint8Array {
  verify(value, limit)
  const store = active.getStore() as Resolver
  const copy = structuredClone(value)
  return () => active.run(store, () => read(copy, limit))
}
