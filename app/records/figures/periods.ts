import { add, addYears, yearStart } from '../../shared/business-date.ts'
import type { Fields } from '../../shared/operations/actions.ts'
import type { BusinessDate, BusinessRecords, Period } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { date as isDate, today } from '../helpers.ts'

/** The end of all time. */
export const FOREVER = '9999-12-31'
const FIRST_DAY = '0000-01-01'

export type PeriodInput = Fields<'preset' | 'from' | 'to'>

/** The days that a preset stands for; most end today. */
export function period(records: BusinessRecords, input: PeriodInput = {}, day: BusinessDate = today()): Period {
  const from = start(records, input, day)
  const to = input.to || (input.preset === 'all' ? FOREVER : day)
  if (!isDate(from) || !isDate(to) || from > to) throw refusal('Choose a valid metric period.')
  return { from, to }
}

function start(records: BusinessRecords, { preset, from }: PeriodInput, day: BusinessDate): unknown {
  const year = day.slice(0, 4)
  const month = Number(day.slice(5, 7))
  if (preset === 'all') return '1900-01-01'
  if (preset === 'quarter') return `${year}-${String(month - ((month - 1) % 3)).padStart(2, '0')}-01`
  if (preset === 'year') return `${year}-01-01`
  if (preset === 'financial') return financialYear(records, day)
  if (preset === 'custom') return from
  return `${day.slice(0, 7)}-01`
}

function financialYear({ tax, company }: BusinessRecords, day: BusinessDate): BusinessDate {
  const saved = tax.businessType === 'sole' ? '0000-04-06' : company.financialYearStart
  return yearStart(isDate(saved) ? saved : FIRST_DAY, day)
}

/** What a period is compared with: the same days a year earlier, or as many days right before it. */
export function previous({ from, to }: Period, compare: unknown): Period {
  if (to === FOREVER) return { from: FIRST_DAY, to: add(from, -1) }
  if (compare === 'year') return { from: addYears(from, -1), to: addYears(to, -1) }
  const end = add(from, -1)
  const start = Date.parse(end) - (Date.parse(to) - Date.parse(from))
  return { from: new Date(Math.max(start, Date.parse(FIRST_DAY))).toISOString().slice(0, 10), to: end }
}
