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
