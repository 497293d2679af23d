import { percentage } from '../../shared/money-math.ts'
import type { BusinessDate, BusinessRecords, Expense, OldInvoice, Period } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { DashboardOverview, HistoricalTotals, PeriodSummary } from '../../shared/state.ts'
import { KNOWN } from '../../shared/tax-year.ts'
import { date as isDate, today } from '../helpers.ts'
import { invoiceKey, issuedInvoiceKeys } from '../documents/invoice-key.ts'
import { netCost, paidOn } from './costs.ts'
import * as ledger from './ledger.ts'

type Basis = PeriodSummary['basis']

const isSole = ({ tax, sole }: BusinessRecords) => tax.businessType === 'sole' && Boolean(sole)
const isInside = (date: BusinessDate | undefined, { from, to }: Period) => date !== undefined && from <= date && date <= to

/** The month and the year so far. */
export function periods(date: BusinessDate): { month: Period; year: Period } {
  if (!isDate(date)) throw refusal('Invalid summary date.')
  return { month: { from: `${date.slice(0, 7)}-01`, to: date }, year: { from: `${date.slice(0, 4)}-01-01`, to: date } }
}

/** The day on which an expense counts: when it was incurred, or when it was paid, if it was. */
const expenseDate = (expense: Expense, basis: Basis) => (basis === 'invoiced' ? expense.date : paidOn(expense))

/** Revenue, costs and profit before tax of a period. */
export function summary(
  records: BusinessRecords,
  range: Period,
  basis: string = 'invoiced',
  events: readonly ledger.IncomeEvent[] = ledger.events(records),
): PeriodSummary {
  if (basis !== 'invoiced' && basis !== 'received') throw refusal('Choose invoiced or received basis. Forecasts are separate scenarios.')
  const { from, to } = range
  if (!isDate(from) || !isDate(to) || from > to) throw refusal('Choose a valid period.')
  const sole = isSole(records)
  if (sole && from < KNOWN.from) throw refusal('Sole-trader figures begin on {day}.', { day: KNOWN.from })

  let revenue = 0
  for (const event of events) {
    if (basis === 'received') revenue += ledger.received(event, from, to).net
    else if (isInside(event.date, range)) revenue += event.net
  }
  for (const entry of sole ? records.sole.entries : []) {
    if (entry.kind === 'income' && isInside(entry.date, range)) revenue += entry.amount - entry.vat
  }
  let expenses = 0
  for (const expense of records.expenses) {
    if (!isInside(expenseDate(expense, basis), range)) continue
    const cost = netCost(expense, records.company)
    // Of a sole trader's costs only the business share counts.
    expenses += sole ? percentage(cost, expense.businessPercent ?? 100) : cost
  }
  let labour = 0
  for (const { date, companyCost } of records.workerPayments) if (isInside(date, range)) labour += companyCost
  return { ...range, basis, revenue, expenses, labour, profit: revenue - expenses - labour, estimate: true }
}

/** Totals of invoices from before the program was used. One that was issued here as well must not count twice. */
export function historicalTotals(
  old: readonly OldInvoice[],
  issuedKeys: { has(key: string): boolean },
  { from, to }: Period,
): HistoricalTotals {
  const totals = {
    historicalInvoiceGrossPence: 0,
    historicalPaymentsPence: 0,
    historicalOverlapPaymentsPence: 0,
    historicalOutstandingPence: 0,
    unknownHistoricalBalances: 0,
  }
  for (const invoice of old) {
    const overlaps = issuedKeys.has(invoiceKey(invoice))
    if (!overlaps && isInside(invoice.issuedOn, { from, to })) totals.historicalInvoiceGrossPence += invoice.originalPence
    let paid = 0
    for (const { date, amountPence } of invoice.payments) {
      if (date > to) continue
      paid += amountPence
      if (date >= from) totals[overlaps ? 'historicalOverlapPaymentsPence' : 'historicalPaymentsPence'] += amountPence
    }
    if (overlaps || invoice.issuedOn > to) continue
    if (invoice.openingPence === null || invoice.startsOn > to) totals.unknownHistoricalBalances++
    else totals.historicalOutstandingPence += invoice.openingPence - paid
  }
  return totals
}

/** The dashboard's figures for this month, this year and all time. */
export function overview(records: BusinessRecords, date: BusinessDate = today()): DashboardOverview {
  const { month, year } = periods(date)
  const basis = records.preferences.profitBasis === 'received' ? 'received' : 'invoiced'
  const events = ledger.events(records)
  const old = records.historicalReceivables ?? []
  const issuedKeys = old.length > 0 ? issuedInvoiceKeys(records.documents) : new Map<string, string>()
  const sole = isSole(records)

  const figures = (range: Period): PeriodSummary => {
    const historical = historicalTotals(old, issuedKeys, range)
    if (!sole) return { ...summary(records, range, basis, events), ...historical }
    const { to } = range
    const from = range.from < KNOWN.from ? KNOWN.from : range.from
    if (from > to) {
      const nothing = { revenue: 0, expenses: 0, labour: 0, profit: 0, estimate: true } as const
      return { ...range, basis, ...nothing, unsupported: true, ...historical }
    }
    const unsupported = from !== range.from
    const asked = unsupported && { historicalFrom: range.from, historicalTo: range.to }
    return { ...summary(records, { from, to }, basis, events), unsupported, ...historical, ...asked }
  }
  return {
    clients: records.clients.filter(client => !client.deletedAt).length,
    workers: records.workers.length,
    basis,
    month: figures(month),
    year: figures(year),
    all: figures({ from: firstDay(records, date, basis, events, issuedKeys), to: date }),
  }
}

/** The earliest day before `date` that anything is dated on, or `date` itself. */
function firstDay(
  records: BusinessRecords,
  date: BusinessDate,
  basis: Basis,
  events: readonly ledger.IncomeEvent[],
  issuedKeys: ReadonlyMap<string, string>,
): BusinessDate {
  let first = date
  const consider = (day: BusinessDate | undefined) => {
    if (day !== undefined && day < first && isDate(day)) first = day
  }
  for (const event of events) {
    if (basis === 'invoiced') consider(event.date)
    else for (const payment of event.payments) consider(payment.date)
  }
  for (const expense of records.expenses) consider(expenseDate(expense, basis))
  for (const payment of records.workerPayments) consider(payment.date)
  for (const entry of isSole(records) ? records.sole.entries : []) if (entry.kind === 'income') consider(entry.date)
  for (const invoice of records.historicalReceivables ?? []) {
    if (!issuedKeys.has(invoiceKey(invoice))) consider(invoice.issuedOn)
    for (const payment of invoice.payments) consider(payment.date)
  }
  return first
}
