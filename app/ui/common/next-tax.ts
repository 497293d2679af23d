import { add, taxPeriod, today } from '../../shared/business-date.ts'
import type { BusinessDate, Pence, TaxReminder } from '../../shared/records.ts'
import { hasTax, type SoleReport } from '../../shared/tax-figures.ts'
import type { UxContext } from '../context.ts'

/** Whether a deadline is the one of that tax bill. Its title is in the language in which it was ticked off; the year reads the same in all. */
export const isFor = ({ due, notes }: TaxReminder, { year }: { year: number }, date: BusinessDate) =>
  due === date && notes.startsWith(taxPeriod(`${year}-12-31`).label)

/** What was announced here as paid in advance for a year: twice half of the last one's tax. */
export function announced({ state }: Pick<UxContext, 'state'>, { year }: SoleReport): Pence {
  const before = state.soleReports?.[year - 1]
  return before && hasTax(before) ? 2 * before.advance : 0
}

/** That counts as paid until somebody enters what they really paid. */
export const paidAhead = (ux: Pick<UxContext, 'state'>, report: SoleReport): Pence =>
  report.plan.paymentsPaid === 0 && !report.plan.nonePaid ? announced(ux, report) : 0

/** What January asks for. */
export const january = (ux: Pick<UxContext, 'state'>, report: SoleReport): Pence =>
  Math.max(0, report.balance - paidAhead(ux, report)) + report.advance

/** Whether somebody has worked in an earlier business since then, from which the same company went on in this one, as for VAT. */
function workedBefore({ state }: Pick<UxContext, 'state'>, from: BusinessDate): boolean {
  const { business, businessLifecycle } = state
  return business.company !== undefined && (businessLifecycle.effectiveDate ?? '') > from
}

/** Whether a tax year lacks the profit of such an earlier business, which only its owner can enter. */
export const lacksProfit = (ux: Pick<UxContext, 'state'>, { from, plan }: SoleReport): boolean =>
  workedBefore(ux, from) && plan.otherTradingProfit === 0 && plan.adjustment <= 0

/**
 * What a sole trader pays to the tax office next, and hasn't ticked off yet. Of a blank year nobody has entered anything yet: there was
 * business all the same if old invoices are of that year or there was an earlier business, and then the tax office may want the second
 * payment in July, too. Whoever has missed the day owes it all the more: it stays for a month.
 */
export function nextTax({ state, D }: Pick<UxContext, 'state' | 'D'>) {
  const { taxReminders, historicalReceivables: old = [] } = D()
  const [next] = Object.values(state.soleReports ?? {})
    .filter(hasTax)
    .flatMap(report => {
      const { deadlines, july, turnover, costs, from, to } = report
      const isBlank = report.january === 0 && turnover === 0 && costs === 0
      const traded = !isBlank || workedBefore({ state }, from) || old.some(({ issuedOn }) => issuedOn >= from && issuedOn <= to)
      const due = { report, ahead: july, isBlank, traded }
      return [
        { ...due, date: deadlines.online, amount: isBlank ? 0 : january({ state }, report) },
        ...(july > 0 || (isBlank && traded) ? [{ ...due, date: deadlines.july, amount: july }] : []),
      ]
    })
    .filter(
      ({ date, report, traded }) =>
        date >= (traded ? add(today(), -30) : today()) && !taxReminders.some(reminder => reminder.done && isFor(reminder, report, date)),
    )
    .toSorted((a, b) => (a.date < b.date ? -1 : 1))
  return next
}
