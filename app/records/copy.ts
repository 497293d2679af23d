import type { AuditEntry, BusinessRecords } from '../shared/records.ts'

/** A copy of saved records, to change. Entries of the activity log, by far their largest part, never change and are shared. */
export function workingCopy(records: BusinessRecords): BusinessRecords {
  const copy = structuredClone({ ...records, activity: [] as AuditEntry[] })
  copy.activity = [...records.activity]
  return copy
}
