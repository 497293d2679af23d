import { invoiceKey, issuedInvoiceKeys } from '../records/documents/invoice-key.ts'
import { isLive } from '../shared/finance.ts'
import { sum } from '../shared/money-math.ts'
import type { BusinessRecords, OldInvoice } from '../shared/records.ts'
import type { ClientSummary, JobSummary } from '../shared/summaries.ts'
import { booksByJob, income } from './job-summary.ts'

const receivedFor = ({ payments }: OldInvoice) => sum(payments, payment => payment.amountPence)

/** What each client was billed, has paid and owes, also from before the program was used, and what came of their jobs. */
export function clientSummaries(records: BusinessRecords, jobs: ReadonlyMap<string, JobSummary>): Map<string, ClientSummary> {
  const live = records.documents.filter(isLive)
  const documentsOf = Map.groupBy(live, ({ clientId }) => clientId)
  const jobsOf = Map.groupBy(records.jobs, ({ clientId }) => clientId)
  const old = records.historicalReceivables ?? []
  const oldOf = Map.groupBy(old, ({ clientId }) => clientId)
  // One that was issued here as well counts as the one issued here.
  const issuedHere = old.length > 0 ? issuedInvoiceKeys(records.documents) : new Map<string, string>()
  const totals = new Map(old.length > 0 ? live.map(({ id, total }) => [id, total]) : [])
  const books = booksByJob(records)

  const summary = (clientId: string): ClientSummary => {
    const documents = documentsOf.get(clientId) ?? []
    const money = income(documents)
    const invoices = oldOf.get(clientId) ?? []
    const same = (invoice: OldInvoice) => issuedHere.get(invoiceKey(invoice))
    const others = invoices.filter(invoice => !same(invoice))
    const repeated = invoices.filter(same)
    const work = jobsOf.get(clientId) ?? []
    const summaries = work.flatMap(({ id }) => jobs.get(id) ?? [])
    const expenses = work.flatMap(({ id }) => books(id).expenses)
    const payments = work.flatMap(({ id }) => books(id).payments)
    return {
      outstanding:
        money.outstanding + sum(others, invoice => (invoice.openingPence === null ? 0 : invoice.openingPence - receivedFor(invoice))),
      revenue: money.net,
      invoicedGross: money.gross,
      issuedVat: money.vat,
      received: money.received,
      receivedGross: money.receivedGross + sum(others, receivedFor),
      settledBeforeImport: sum(invoices, ({ originalPence, openingPence }) => (openingPence === null ? 0 : originalPence - openingPence)),
      historicalInvoiceCount: invoices.length,
      unknownHistoricalBalances: invoices.filter(({ openingPence }) => openingPence === null).length,
      historicalOverlapNeedsReview: repeated.some(invoice => totals.get(same(invoice) ?? '') !== invoice.originalPence),
      historicalOverlapPaymentsPence: sum(repeated, receivedFor),
      contribution: sum(summaries, ({ contribution }) => contribution),
      needsReview: summaries.some(({ needsReview }) => needsReview),
      linkedExpenses: sum(expenses, ({ amount }) => amount),
      expenseVat: sum(expenses, ({ vat }) => vat),
      workerPaid: sum(payments, ({ amount }) => amount),
      workerCost: sum(payments, ({ companyCost }) => companyCost),
      documents: documents.map(({ id }) => id),
      jobs: work.map(({ id }) => id),
    }
  }
  return new Map(records.clients.map(({ id }) => [id, summary(id)]))
}
