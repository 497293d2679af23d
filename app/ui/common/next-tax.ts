import { taxPeriod, today } from '../../shared/business-date.ts'
import type { BusinessDate, TaxReminder } from '../../shared/records.ts'
import { hasTax } from '../../shared/tax-figures.ts'
import type { UxContext } from '../context.ts'

/** Whether a deadline is the one of that tax bill. Its title is in the language in which it was ticked off; the year reads the same in all. */
export const isFor = ({ due, notes }: TaxReminder, { year }: { year: number }, date: BusinessDate) =>
  due === date && notes.startsWith(taxPeriod(`${year}-12-31`).label)

/** What a sole trader pays to the tax office next, and hasn't ticked off yet. Of a blank year nobody has entered anything yet. */
export function nextTax({ state, D }: Pick<UxContext, 'state' | 'D'>) {
  const done = D().taxReminders.filter(({ done }) => done)
  const [next] = Object.values(state.soleReports ?? {})
    .filter(hasTax)
    .flatMap(report => [
      { report, date: report.deadlines.online, amount: report.january, ahead: report.july },
      ...(report.july > 0 ? [{ report, date: report.deadlines.july, amount: report.july, ahead: report.july }] : []),
    ])
    .filter(({ date, report }) => date >= today() && !done.some(reminder => isFor(reminder, report, date)))
    .toSorted((a, b) => (a.date < b.date ? -1 : 1))
  return next && { ...next, isBlank: next.amount === 0 && next.report.turnover === 0 && next.report.costs === 0 }
}
