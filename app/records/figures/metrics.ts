import { isIssuedInvoice } from '../../shared/finance.ts'
import { sum } from '../../shared/money-math.ts'
import type { Fields } from '../../shared/operations/actions.ts'
import type { BusinessDate, BusinessRecords, Job, Pence, Period } from '../../shared/records.ts'
import { original } from '../../shared/original-figures.ts'
import type { MetricSummary, PeriodComparison } from '../../shared/state.ts'
import { dueAtPeriodEnd } from './due-at-period-end.ts'
import { date as isDate, today } from '../helpers.ts'
import { issuedInvoiceKeys } from '../documents/invoice-key.ts'
import { FOREVER, period, type PeriodInput, previous } from './periods.ts'
import { historicalTotals } from './overview.ts'

/** How invoicing went in a period. Balances are those at its end, or of today for all time. */
export function summary(records: BusinessRecords, { from, to }: Period, asOf: BusinessDate = today()): MetricSummary {
  const allTime = to === FOREVER
  const balanceDay = allTime ? asOf : to
  const isInside = (date: BusinessDate | undefined) => date !== undefined && from <= date && date <= to
  const isCashInside = (date: BusinessDate) => from <= date && date <= balanceDay

  const invoices = records.documents.filter(isIssuedInvoice)
  const sums = { count: 0, invoiced: 0, net: 0, vat: 0, received: 0, outstanding: 0, overdue: 0, overdueUnknown: 0, credits: 0 }
  let originals = 0
  for (const invoice of invoices) {
    const first = original(invoice)
    const changes = invoice.financialAdjustments ?? []
    for (const event of [first, ...changes]) {
      if (!isInside(event.date)) continue
      sums.invoiced += event.total
      sums.net += event.net
      sums.vat += event.vat
      if (event.total < 0) sums.credits += event.total
    }
    if (isInside(first.date)) {
      sums.count++
      originals += first.total
    }
    let paid = 0
    for (const { date, amount } of invoice.payments) {
      if (isCashInside(date)) sums.received += amount
      if (date <= balanceDay) paid += amount
    }
    if (first.date > balanceDay) continue
    const billed = changes.reduce((sum, { date, total }) => (date <= balanceDay ? sum + total : sum), first.total)
    if (billed <= paid) continue
    const balance = billed - paid
    sums.outstanding += balance
    const due = dueAtPeriodEnd(invoice, balanceDay)
    if (due === undefined) sums.overdueUnknown += balance
    else if (due < balanceDay) sums.overdue += balance
  }

  const old = records.historicalReceivables ?? []
  const { historicalOverlapPaymentsPence: _, ...historical } = historicalTotals(
    old,
    old.length > 0 ? issuedInvoiceKeys(invoices) : new Set(),
    { from, to: balanceDay },
  )
  const expenses = records.expenses.filter(expense => isInside(expense.date))
  return {
    from,
    to,
    ...sums,
    hasHistoricalInvoices: old.length > 0,
    ...historical,
    expenseVat: sum(expenses, expense => expense.vat || 0),
    payroll: sum(records.workerPayments, payment => (isCashInside(payment.date) ? payment.companyCost : 0)),
    expenses: sum(expenses, expense => expense.amount),
    average: sums.count > 0 ? Math.round(originals / sums.count) : 0,
    clients: records.clients.filter(client => !client.deletedAt).length,
    workers: records.workers.length,
    jobs: records.jobs.filter(job => isInside(jobDate(job))).length,
    quotes: records.documents.filter(({ kind, deletedAt, purgedAt, date }) => kind === 'quote' && !deletedAt && !purgedAt && isInside(date))
      .length,
    note: note(allTime, sums.overdueUnknown),
  }
}

const jobDate = ({ plannedStart, date, plannedDate, createdAt }: Job) =>
  [plannedStart, date, plannedDate, createdAt?.slice(0, 10)].find(day => isDate(day))

const note = (allTime: boolean, overdueUnknown: Pence) =>
  [
    'Invoiced and received are gross amounts.',
    allTime
      ? 'All-time invoice totals include future-dated documents; receipts and balances are as of today.'
      : 'Outstanding/overdue are cumulative balances at the period end.',
    'Credits use their correction dates. Average invoice uses original invoice totals issued in the period.',
    ...(overdueUnknown
      ? [`Overdue excludes ${overdueUnknown} pence with incomplete historical due-date history; review those invoices.`]
      : []),
  ].join(' ')

const COMPARED = [
  'count',
  'invoiced',
  'received',
  'outstanding',
  'overdue',
  'average',
  'credits',
  'jobs',
  'quotes',
  'vat',
] as const satisfies (keyof MetricSummary)[]

/** A period beside the one before it, or beside the same days a year earlier. */
export function compare(records: BusinessRecords, input: PeriodInput & Fields<'compare'> = {}): PeriodComparison {
  const day = today()
  const chosen = period(records, input, day)
  const [now, before] = [summary(records, chosen, day), summary(records, previous(chosen, input.compare), day)]
  const changes = COMPARED.map(figure => {
    const absolute = now[figure] - before[figure]
    return [figure, { absolute, percent: before[figure] === 0 ? null : (absolute * 100) / Math.abs(before[figure]) }] as const
  })
  return { current: now, previous: before, changes: Object.fromEntries(changes) }
}
