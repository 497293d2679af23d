import type { BusinessDate, BusinessRecords, Expense } from './records.ts'

/** Whether a day lies in a closed period. Nothing that is dated inside one may change. */
export const locked = ({ periodLocks }: Pick<BusinessRecords, 'periodLocks'>, date: BusinessDate): boolean =>
  periodLocks.some(({ from, to }) => from <= date && date <= to)

/** Whether an expense belongs to a closed period: by its day, or by the day it was paid. */
export const expensePeriodClosed = (
  records: Pick<BusinessRecords, 'periodLocks'>,
  { date, taxPaid, paidDate }: Pick<Expense, 'date' | 'taxPaid' | 'paidDate'>,
): boolean => locked(records, date) || (taxPaid !== false && locked(records, paidDate || date))
