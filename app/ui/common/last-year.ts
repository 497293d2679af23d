import { today } from '../../shared/business-date.ts'
import type { UxContext } from '../context.ts'

/** Whoever enters a whole box of last year's receipts is asked once. */
const meant = new Set<string>()

/**
 * In the first weeks of a year people still type the last one. The amount would then count in another tax year, and in a VAT return that was
 * sent long ago. True if the day is meant.
 */
export async function isMeant(
  { T, day }: Pick<UxContext, 'T' | 'day'>,
  date: string,
  confirm: (question: string) => Promise<boolean>,
): Promise<boolean> {
  const [year, now] = [date.slice(0, 4), today()]
  const isSlip = now.slice(5) < '03' && Number(year) === Number(now.slice(0, 4)) - 1 && date.slice(5) <= now.slice(5)
  if (!isSlip || meant.has(year)) return true
  if (!(await confirm(T('Check the year of this date: {date}.', { date: day(date) })))) return false
  meant.add(year)
  return true
}
