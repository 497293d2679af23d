import { today } from '../../shared/business-date.ts'
import { hasTax } from '../../shared/tax-figures.ts'
import type { UxContext } from '../context.ts'

/** What a sole trader pays to the tax office next. Of a blank year nobody has entered anything yet. */
export function nextTax({ state }: Pick<UxContext, 'state'>) {
  const [next] = Object.values(state.soleReports ?? {})
    .filter(hasTax)
    .flatMap(report => [
      { report, date: report.deadlines.online, amount: report.january, ahead: report.july },
      ...(report.july > 0 ? [{ report, date: report.deadlines.july, amount: report.july, ahead: report.july }] : []),
    ])
    .filter(({ date }) => date >= today())
    .toSorted((a, b) => (a.date < b.date ? -1 : 1))
  return next && { ...next, isBlank: next.amount === 0 && next.report.turnover === 0 && next.report.costs === 0 }
}
