import { isObject } from '../shared/members.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { freezeDeep, isLasting } from './lasting.ts'

/**
 * A copy of saved records, to change. What never changes is shared with them: entries of the activity log, by far their
 * largest part, invoices as they were issued, and what is only ever replaced as a whole.
 */
export function workingCopy(records: BusinessRecords): BusinessRecords {
  const copy: Record<string, unknown> = { ...records }
  for (const [name, part] of Object.entries(copy)) {
    if (name === 'activity' || name === 'workEntries') copy[name] = Array.isArray(part) ? [...part] : part
    else if (isObject(part)) copy[name] = clone(part, name === 'documents' ? REPLACED : [])
  }
  return copy as unknown as BusinessRecords
}

/** Whoever edits a document gives it new lines, or another customer. */
const REPLACED = ['lines', 'client', 'company']

function clone<T extends object>(value: T, replaced: readonly string[] = []): T {
  if (isLasting(value)) return value
  if (Array.isArray(value)) return value.map(entry => (isObject(entry) ? clone(entry, replaced) : entry)) as T
  const copy = { ...value } as Record<string, unknown>
  for (const name in value) {
    const member = value[name]
    if (!isObject(member)) continue
    if (replaced.includes(name)) keep(member)
    else copy[name] = clone(member, replaced)
  }
  return copy as T
}

/** Whoever changes it all the same hears of it, before the saved records are other than the vault. */
function keep(value: object) {
  if (!Object.isFrozen(value)) freezeDeep(value)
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
    let byId: Map<string | undefined, unknown> | undefined
    for (const [i, entry] of value.entries()) {
      const id = idOf(entry)
      const same = idOf(old[i]) === id ? old[i] : (byId ??= new Map(old.map(entry => [idOf(entry), entry]))).get(id)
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
  if (Array.isArray(one)) {
    return one.length === (other as unknown[]).length && one.every((entry, i) => isEqual(entry, (other as unknown[])[i]))
  }
  const names = Object.keys(one)
  let at = 0
  for (const name in other) {
    if (name !== names[at++] || !isEqual((one as Record<string, unknown>)[name], (other as Record<string, unknown>)[name])) return false
  }
  return at === names.length
}
