import { awaitsReview, netCost } from '../records/figures/costs.ts'
import { received } from '../records/figures/ledger.ts'
import { byJob, type WorkView } from '../records/work/work.ts'
import { today } from '../shared/business-date.ts'
import { isIssuedInvoice, isLive } from '../shared/finance.ts'
import { balance } from '../shared/invoice-status.ts'
import { sum } from '../shared/money-math.ts'
import { billing } from '../shared/original-figures.ts'
import type { BusinessDocument, BusinessRecords, Expense, Job, Pence, WorkEntry, WorkerPayment } from '../shared/records.ts'
import type { JobSummary } from '../shared/summaries.ts'
import type { Text } from '../shared/texts/index.ts'

const FIRST_DAY = '0000-01-01'

/** What belongs to one job, or to one client. */
interface Books {
  documents: readonly BusinessDocument[]
  expenses: readonly Expense[]
  payments: readonly WorkerPayment[]
}

/** Finds the records of each job at once, since every save asks for all of them. */
export function booksByJob({ documents, expenses, workerPayments }: BusinessRecords): (jobId: string) => Books {
  const live = documents.filter(document => document.jobId && isLive(document))
  const [byDocument, byExpense, byPayment] = [
    Map.groupBy(live, ({ jobId }) => jobId),
    Map.groupBy(expenses, ({ jobId }) => jobId),
    Map.groupBy(workerPayments, ({ jobId }) => jobId),
  ]
  return jobId => ({
    documents: byDocument.get(jobId) ?? [],
    expenses: byExpense.get(jobId) ?? [],
    payments: byPayment.get(jobId) ?? [],
  })
}

/** What was billed on documents and what came in for them, corrections included. */
export function income(documents: readonly BusinessDocument[], day = today()) {
  const invoices = documents.filter(isIssuedInvoice)
  const billed = invoices.flatMap(billing)
  return {
    invoices,
    net: sum(billed, event => event.net),
    vat: sum(billed, event => event.vat),
    gross: sum(billed, event => event.total),
    received: sum(invoices, invoice => received(invoice, FIRST_DAY, day).net),
    receivedGross: sum(invoices, ({ payments }) => sum(payments, ({ amount, date }) => (date <= day ? amount : 0))),
    outstanding: sum(invoices, invoice => balance(invoice, day)),
  }
}

/** What a job is measured by: all that its client accepted, extras included, or else the latest offer. */
function agreed(offers: readonly BusinessDocument[]) {
  const accepted = offers.filter(({ quoteState }) => quoteState === 'accepted')
  return accepted.length > 0 ? accepted : offers.toSorted((a, b) => ((a.issuedAt ?? a.date) < (b.issuedAt ?? b.date) ? -1 : 1)).slice(-1)
}

/** Of each worker the hours at their rate, or what they really cost once that is more: one is paid by the hour, another for the job. */
function labour(rows: readonly WorkEntry[], payments: readonly WorkerPayment[]): Pence {
  const [worked, paid] = [Map.groupBy(rows, row => row.workerId), Map.groupBy(payments, payment => payment.workerId)]
  const costOf = (worker: string) =>
    Math.max(
      sum(worked.get(worker) ?? [], row => row.amount),
      sum(paid.get(worker) ?? [], payment => payment.companyCost),
    )
  return sum([...new Set([...worked.keys(), ...paid.keys()])], costOf)
}

/** Money, hours and costs of one job, all without VAT but for `outstanding` and `receivedGross`. */
function jobSummary(records: BusinessRecords, { id, status }: Job, books: Books, view: WorkView): JobSummary {
  const { documents, expenses, payments } = books
  const day = today()
  const offers = documents.filter(
    ({ kind, issued, archived, quoteState }) => kind === 'quote' && issued && !archived && quoteState !== 'rejected',
  )
  const quotes = agreed(offers)
  const { invoices, ...money } = income(documents, day)
  const work = byJob(records, id, undefined, undefined, view)

  const costs = (...kinds: Expense['directKind'][]) =>
    sum(expenses, expense => (kinds.includes(expense.directKind ?? '') ? netCost(expense, records.company) : 0))
  const labourCost = labour(work.rows, payments)
  const [labourExpenses, materials, mileage, other] = [costs('labour'), costs('materials'), costs('mileage'), costs('other', '')]
  const directCost = labourCost + labourExpenses + materials + mileage + other
  const contribution = money.net - directCost

  const doubtful = view.rows.some(row => row.jobId === id && (row.needsReview || row.excludedFromTotals))
  const unreviewed = records.tax.businessType === 'sole' && expenses.some(awaitsReview)
  const warnings: Text[] = [
    ...(doubtful ? (['Check the hours recorded for this job.'] as const) : []),
    ...(unreviewed ? (['One expense for this job has not been checked for tax yet.'] as const) : []),
  ]
  const live = invoices.filter(({ archived }) => !archived)
  return {
    jobId: id,
    quoted: sum(quotes, ({ net }) => net),
    quotedDocumentId: quotes.at(-1)?.id ?? '',
    activeQuoteCount: offers.filter(({ conversionId }) => !conversionId).length,
    invoicedNet: money.net,
    received: money.received,
    receivedGross: money.receivedGross,
    outstanding: money.outstanding,
    hours: work.hours,
    work: work.rows.map(row => row.id),
    labourCost,
    labourExpenses,
    materials,
    mileage,
    other,
    directCost,
    contribution,
    margin: money.net === 0 ? null : Math.round((contribution * 1000) / money.net) / 10,
    warnings,
    needsReview: warnings.length > 0,
    completeness: status === 'completed' && live.length > 0 && money.outstanding === 0 ? 'complete' : 'partial',
    completedNotInvoiced: status === 'completed' && live.length === 0,
    documents: documents.map(document => document.id),
    payments: invoices.flatMap(invoice => invoice.payments.map(({ date, amount }) => ({ documentId: invoice.id, date, amount }))),
    costs: expenses.map(({ id, date, amount, directKind = '' }) => ({ id, date, amount, directKind })),
    note: 'Contribution estimate before overheads and tax.',
  }
}

/** The summaries of all jobs. */
export function jobSummaries(records: BusinessRecords, view: WorkView): Map<string, JobSummary> {
  const books = booksByJob(records)
  const rows = Map.groupBy(view.rows, ({ jobId }) => jobId)
  return new Map(records.jobs.map(job => [job.id, jobSummary(records, job, books(job.id), { ...view, rows: rows.get(job.id) ?? [] })]))
}
