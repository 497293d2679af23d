import type { ListRow } from '../../shared/old-invoices.ts'
import type { OldInvoiceView, PublicState } from '../../shared/state.ts'
import type { Answers } from '../desktop.fake.ts'
import { drawnPage } from '../evidence/evidence.fake.ts'
import { folderAnswers } from './folder.fake.ts'

const original = { name: 'Ridley 2021-05.pdf', type: 'application/pdf', size: 48_000, sha256: '0'.repeat(64) } as const

const old = (number: string, clientId: string, customerName: string, issuedOn: string, more: Partial<OldInvoiceView>): OldInvoiceView => ({
  clientId,
  number,
  issuedOn,
  startsOn: '2026-10-01',
  dueOn: '',
  originalPence: 32500,
  openingPence: 0,
  currency: 'GBP',
  id: number.toLowerCase(),
  original: null,
  payments: [],
  customerName,
  outstandingPence: 0,
  savedAt: '2026-10-01T10:00:00.000Z',
  vatNotStated: false,
  markUnpaidStatus: 'allowed',
  paymentIssuedInvoiceId: null,
  ...more,
})

/** Invoices from before the program was used: paid, owed in part, and one of which nobody knows. */
export const sampleOldInvoices = (): OldInvoiceView[] => [
  old('A-101', 'priya-nair', 'Priya Nair', '2021-04-19', { originalPence: 215400 }),
  old('A-102', 'tom-ridley', 'Tom Ridley', '2021-05-12', {
    dueOn: '2021-05-26',
    originalPence: 98720,
    openingPence: 98720,
    outstandingPence: 48720,
    payments: [{ id: 'paid', date: '2026-10-08', amountPence: 50000, method: 'Bank transfer', reference: 'RIDLEY OCT' }],
    markUnpaidStatus: 'payments',
    original,
  }),
  old('A-103', 'northgate-dental-practice', 'Northgate Dental Practice', '2021-06-01', {
    startsOn: '',
    openingPence: null,
    outstandingPence: null,
    vatNotStated: true,
  }),
]

function listed(
  line: number,
  number: string,
  customer: string,
  { raw, ...more }: Partial<Omit<ListRow, 'raw'>> & { raw?: Partial<ListRow['raw']> },
) {
  const cells = {
    number,
    customer,
    address: '9 Mill Lane, York',
    date: '2021-03-01',
    currency: 'GBP',
    total: '325.00',
    outstanding: '',
    net: '',
    vat: '',
    ...raw,
  }
  const { date, ...texts } = cells
  const amounts = { totalPence: 32500, outstandingPence: null, netPence: null, vatPence: null }
  return { line, raw: cells, invoice: { ...texts, ...amounts, date: /^\d{4}-/.test(date) ? date : null }, review: [], ...more }
}

export const oldInvoiceAnswers = (state: () => PublicState): Answers => ({
  ...folderAnswers(state),
  'old-invoice-review': ({ clientId, number, issuedOn, startsOn, dueOn, openingAmount }) => ({
    issues: [],
    clientName: state().data.clients.find(({ id }) => id === clientId)?.name ?? '',
    invoice: {
      clientId,
      number,
      issuedOn,
      startsOn,
      dueOn,
      originalPence: 32500,
      openingPence: openingAmount ? 32500 : null,
      currency: 'GBP',
    },
  }),
  'old-invoice-list-preview': () => ({
    filename: 'Invoices 2021.csv',
    format: 'csv',
    rows: [
      listed(2, 'B-1', 'Tom Ridley', { clientMatch: { status: 'suggested', id: 'tom-ridley', name: 'Tom Ridley' } }),
      listed(3, 'B-2', 'Baker & Sons', { raw: { date: '01/03/2021' }, review: ['date-invalid', 'outstanding-unknown'] }),
      listed(4, 'B-2', 'Priya Nair', {
        raw: { address: '5 High Street, York', vat: '54.17' },
        review: ['invoice-number-repeated', 'row-layout'],
        clientMatch: { status: 'review' },
      }),
      listed(5, 'B-4', 'Priya Nair', { review: ['totals-do-not-reconcile'] }),
    ],
    count: 4,
    reviewCount: 3,
  }),
  'invoice-import-history': ({ page }) => ({
    page,
    pages: 2,
    batches: [{ id: 'batch', at: '2026-10-01T10:00:00.000Z', typed: false, imported: 3, remaining: 2, examples: ['A-101', 'A-102'] }],
  }),
  'invoice-import-review': ({ batchId }) =>
    batchId === null
      ? { eligible: 1, protected: 1, proof: 'all' }
      : {
          id: batchId,
          at: '2026-10-01T10:00:00.000Z',
          rows: [
            { id: 'a-101', number: 'A-101', status: 'eligible', startsOn: '2026-10-01', outstandingPence: 0, removeProof: 'one' },
            { id: 'a-102', number: 'A-102', status: 'payments', startsOn: '2026-10-01', outstandingPence: 48720 },
            { id: 'gone', number: 'A-100', status: 'undone', outstandingPence: null },
          ],
          eligible: 1,
          proof: 'batch',
        },
  'invoice-import-undo': () => ({ removed: 1, state: state() }),
  'old-invoice-save': () => ({ invoiceId: 'a-101', duplicate: false, state: state() }),
  'old-invoice-original-choose': () => ({
    id: 'chosen',
    name: 'Ridley 2021-05.pdf',
    requiresUnspecifiedVAT: true,
    printedTotalPence: 32500,
  }),
  'old-invoice-payment': ({ invoiceId }) => ({ invoiceId, paymentId: 'new', duplicate: false, state: state() }),
  'old-invoice-mark-unpaid': ({ invoiceId }) => ({ invoiceId, duplicate: false, state: state() }),
  'old-invoice-page-image': ({ page }) => drawnPage(original.name, page),
  'chosen-original-page-image': ({ page }) => drawnPage(original.name, page),
  'old-invoice-original-export': () => true,
  'old-invoice-original-summary': () => ({
    vatPence: 16453,
    lineItems: [{ page: 1, description: 'Replaced guttering at the rear of the house', amountPence: 61200 }],
  }),
})
