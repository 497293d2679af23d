import type { BusinessRecords } from '../shared/records.ts'

export function initialize(records: BusinessRecords) {
  records.creditDrafts ??= []
  records.refundDrafts ??= []
  return records
}
