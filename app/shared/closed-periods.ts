import type { BusinessDate, BusinessRecords } from './records.ts'

/** Whether a day lies in a closed period. Nothing that is dated inside one may change. */
export const locked = ({ periodLocks }: Pick<BusinessRecords, 'periodLocks'>, date: BusinessDate): boolean =>
  periodLocks.some(({ from, to }) => from <= date && date <= to)
