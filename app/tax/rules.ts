import type { BusinessRecords } from '../shared/records.ts'

export function migrate(records: BusinessRecords) {
  const sole = (records.sole ??= { basis: 'cash', utr: '', plans: {}, entries: [], mtd: {} })
  sole.basis ??= 'cash'
  sole.utr ??= ''
  sole.plans ??= {}
  sole.entries ??= []
  sole.mtd ??= {}

  records.company.businessType ??= records.tax.businessType === 'sole' ? 'sole' : 'limited'
  records.company.soleTraderName ??= ''
  return records
}

export { validate } from './validate.ts'

export { apply } from './changes.ts'
