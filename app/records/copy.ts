import type { AuditEntry, BusinessRecords } from '../shared/records.ts'
import { isLasting } from './lasting.ts'

/**
 * A copy of saved records, to change. What never changes is shared with them: entries of the activity log, by far their
 * largest part, and invoices as they were issued.
 */
export function workingCopy(records: BusinessRecords): BusinessRecords {
  const copy = clone({ ...records, activity: [] as AuditEntry[] })
  copy.activity = [...records.activity]
  return copy
}

function clone<T extends object>(value: T): T {
  if (isLasting(value)) return value
  const copy = (Array.isArray(value) ? [...value] : { ...value }) as Record<string, unknown>
  for (const name of Object.keys(copy)) {
    const member = copy[name]
    if (typeof member === 'object' && member !== null) copy[name] = clone(member)
  }
  return copy as T
}

/**
 * Takes from the saved records what wasn't changed in their copy, so that from here on "the same" is one comparison: for the
 * activity log, the vault and the page. Saved records never change, so two versions may share them.
 */
export function takeOver(saved: BusinessRecords, copy: BusinessRecords): void {
  const [before, after] = [saved, copy] as unknown as Record<string, unknown>[]
  for (const [name, value] of Object.entries(after!)) {
    const old = before![name]
    if (old === value) continue
    if (!Array.isArray(value) || !Array.isArray(old)) {
      if (isEqual(old, value)) after![name] = old
      continue
    }
    const byId = new Map(old.map(entry => [idOf(entry), entry]))
    for (const [i, entry] of value.entries()) {
      const same = idOf(old[i]) === idOf(entry) ? old[i] : byId.get(idOf(entry))
      if (same !== entry && isEqual(same, entry)) value[i] = same
    }
    if (value.length === old.length && value.every((entry, i) => entry === old[i])) after![name] = old
  }
}

const idOf = (entry: unknown) => (entry as { id?: string } | undefined)?.id

/** Whether two values would be written as the same text. */
function isEqual(one: unknown, other: unknown): boolean {
  if (one === other) return true
  if (typeof one !== 'object' || typeof other !== 'object' || one === null || other === null) return false
  if (Array.isArray(one) !== Array.isArray(other)) return false
  const names = Object.keys(one)
  const others = Object.keys(other)
  return (
    names.length === others.length &&
    names.every(
      (name, i) => name === others[i] && isEqual((one as Record<string, unknown>)[name], (other as Record<string, unknown>)[name]),
    )
  )
}
