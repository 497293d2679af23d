import type { BusinessDate, BusinessRecords, Expense } from './records.ts'

/** Whether a day lies in a closed period. Nothing that is dated inside one may change. */
export const locked = ({ periodLocks }: Pick<BusinessRecords, 'periodLocks'>, date: BusinessDate): boolean =>
  periodLocks.some(({ from, to }) => from <= date && date <= to)

type Dated = Pick<Expense, 'date' | 'taxPaid' | 'paidDate'>

/** Whether an expense was paid in a closed period. */
export const paymentClosed = (records: Pick<BusinessRecords, 'periodLocks'>, { date, taxPaid, paidDate }: Dated): boolean =>
  taxPaid !== false && locked(records, paidDate || date)

/** Whether an expense belongs to a closed period: by its day, or by the day it was paid. */
export const expensePeriodClosed = (records: Pick<BusinessRecords, 'periodLocks'>, expense: Dated): boolean =>
  locked(records, expense.date) || paymentClosed(records, expense)
