import { add } from '../../shared/business-date.ts'
import type { BusinessDate, Period, Worker } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { date } from '../helpers.ts'
import { isWhole } from '../values.ts'

/** The same day of the month after, or so many months later. Only for days that every month has. */
function monthsLater(day: BusinessDate, months: number): BusinessDate {
  const next = new Date(day)
  next.setUTCMonth(next.getUTCMonth() + months)
  return next.toISOString().slice(0, 10)
}

/** The week or month that a worker is paid for, around a day. It plans work; it is no pay day. */
export function bounds(
  day: unknown,
  frequency: unknown,
  { payWeekEnds = 0, payMonthAnchor = 1 }: Pick<Worker, 'payWeekEnds' | 'payMonthAnchor'>,
): Period {
  if (!date(day) || (frequency !== 'weekly' && frequency !== 'monthly')) {
    throw refusal('Choose a valid work date and weekly/monthly period.')
  }
  if (!isWhole(payWeekEnds, 0, 6) || !isWhole(payMonthAnchor, 1, 28)) throw refusal('Choose valid pay-period boundaries.')
  if (frequency === 'weekly') {
    const to = add(day, (payWeekEnds - new Date(day).getUTCDay() + 7) % 7)
    return { from: add(to, -6), to }
  }
  const anchor = day.slice(0, 8) + String(payMonthAnchor).padStart(2, '0')
  const from = anchor > day ? monthsLater(anchor, -1) : anchor
  return { from, to: add(monthsLater(from, 1), -1) }
}

/** The first and the last day of a month, written `YYYY-MM`. */
export function monthBounds(month: unknown): Period {
  const from = `${String(month)}-01`
  if (typeof month !== 'string' || !date(from)) throw refusal('Choose a valid month.')
  return { from, to: add(monthsLater(from, 1), -1) }
}
