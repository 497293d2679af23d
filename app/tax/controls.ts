// The figures of a period by which an accountant checks the rest of the pack, to the penny. The order of the members is the file's.
import { events as incomeEvents } from '../records/figures/ledger.ts'
import { summary as metrics } from '../records/figures/metrics.ts'
import { summary } from '../records/figures/overview.ts'
import { date } from '../records/helpers.ts'
import { find as findPayrollPairs } from '../shared/cost-review.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { vatAndSales } from './estimate.ts'
import { metadata } from '../records/figures/tax-rules.ts'

const METHODS = {
  invoiced:
    'Original issued invoice document dates plus posted adjustments on correction dates; direct posted bank income is separate from invoice controls.',
  received:
    'Recorded payment dates. Cumulative VAT allocation rounds once and preserves each penny. Paid costs only; legacy costs with no paid flag/date assume paid on their record date.',
  labour:
    'Entered worker company costs on payment dates. Unpaid payroll accrual is not modelled. Do not also enter the same payroll as an ordinary expense.',
  vat: 'Recorded tax-point dates for standard VAT or payment dates for cash VAT; eligible business input VAT only. Incomplete VAT working paper, not a VAT return.',
  forecast: 'User scenario, excluded from recorded control totals.',
  proposals: 'Credit/refund proposals do not post. Only existing posted adjustments and recorded payment/refund events affect totals.',
}

export function period(records: BusinessRecords, input: Fields<'from' | 'to' | 'basis'>) {
  const { from, to } = input
  if (!date(from) || !date(to) || from > to) throw refusal('Choose a valid control period.')
  const { tax, sole, documents, creditDrafts, refundDrafts } = records
  const basis = input.basis || (tax.businessType === 'sole' && sole.basis === 'cash' ? 'received' : 'invoiced')
  if (basis !== 'invoiced' && basis !== 'received') throw refusal('Choose invoiced or received export basis.')

  const range = { from, to }
  const events = incomeEvents(records)
  const proposals = (drafts: readonly { state: string }[]) => drafts.filter(({ state }) => state !== 'void').length
  return {
    review: {
      possibleDuplicatePayrollCosts: findPayrollPairs(records, from, to).total,
      autoExcluded: false,
      note: 'Review possible duplicate payroll expenses. Both records remain in totals until corrected; a confirmed separate cost remains included.',
    },
    version: 1,
    currency: 'GBP',
    amountUnit: 'pence',
    from,
    to,
    basis,
    vatBasis: tax.vatBasis,
    invoiceControls: metrics(records, range),
    profit: summary(records, range, basis, events),
    comparison: { invoiced: summary(records, range, 'invoiced', events), received: summary(records, range, 'received', events) },
    vat: vatAndSales(records, from, to, events),
    excluded: {
      trashInvoices: documents.filter(({ kind, deletedAt, purgedAt }) => kind === 'invoice' && (deletedAt || purgedAt)).length,
      creditProposals: proposals(creditDrafts),
      refundProposals: proposals(refundDrafts),
      forecast: true,
    },
    rules: metadata(),
    methods: METHODS,
  }
}
