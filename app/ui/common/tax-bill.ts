import { add, taxPeriod, today } from '../../shared/business-date.ts'
import { M } from '../../shared/builders.ts'
import { mode } from '../../shared/presentation.ts'
import type { TaxReminder } from '../../shared/records.ts'
import type { UxContext } from '../context.ts'
import { isFor, lacksProfit, nextTax } from './next-tax.ts'

/** A sole trader's bill comes whether or not somebody has written it down. Once it is done, it stands among the saved deadlines. */
export function taxBill(ux: UxContext): Pick<TaxReminder, 'title' | 'due' | 'notes'> | undefined {
  const { T, D, openViews } = ux
  const isLeftOut = mode(D()) === 'custom' && !openViews().some(({ view }) => view === 'sole')
  const next = nextTax(ux)
  if (!next?.traded || next.date > add(today(), 30) || isLeftOut) return undefined
  const { report, date: due, amount } = next
  const year = taxPeriod(`${report.year}-12-31`).label
  if (D().taxReminders.some(reminder => isFor(reminder, report, due))) return undefined
  const title = T(due === report.deadlines.online ? 'Tax return and payment' : 'Tax: second payment on account')
  return { title, due, notes: [year, amount > 0 && !lacksProfit(ux, report) && M(amount)].filter(Boolean).join(' · ') }
}
