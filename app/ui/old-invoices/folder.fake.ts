import type { FolderResults, ItemReply, ReadyRow } from '../../shared/folder-import.ts'
import type { PublicState } from '../../shared/state.ts'
import type { Answers } from '../desktop.fake.ts'

type FoundRow = FolderResults['rows'][number]

const row = (id: string, name: string, more: Partial<FoundRow> = {}): FoundRow => ({
  id,
  name,
  status: 'READ',
  documentKind: 'invoice',
  changed: false,
  open: true,
  ...more,
})

/** A folder whose check is complete: most of it is ready, some files want a look. */
export const sampleResults = (): FolderResults => ({
  folder: 'Invoices 2021–2024',
  source: 'folder',
  status: 'complete',
  watchId: 'first',
  watching: false,
  watchEnabled: false,
  useOcr: false,
  changedOnDisk: false,
  invoicesOnly: true,
  page: 0,
  pages: 11,
  kind: 'all',
  total: 214,
  counts: {},
  scanCounts: { READ: 172, REVIEW: 7, DUPLICATE: 6, NOT_INVOICE: 27, ARCHIVE_READER_REQUIRED: 1, UNREADABLE: 1 },
  activeFile: null,
  scanned: 214,
  cachedCount: 12,
  checkingChanges: false,
  sourcesScanned: 214,
  scanTotal: 214,
  hasInvoicesToReview: true,
  localSave: true,
  salesBatchAvailable: true,
  salesReadyCount: 2,
  salesReadyTotalPence: 247900,
  unspecifiedVatCount: 1,
  salesReadyCountWithUnspecifiedVAT: 3,
  salesReadyTotalWithUnspecifiedVATPence: 280400,
  salesCustomerReviewCount: 3,
  salesCustomerGroupCount: 1,
  customerGroupPage: 0,
  customerGroupPages: 1,
  salesCustomerGroups: [
    {
      id: 'group',
      customer: 'Northgate Dental Practice',
      address: '31 Park Row\nCardiff CF10 1EP',
      count: 12,
      options: [{ id: 'northgate-dental-practice', name: 'Northgate Dental Practice', address: '', email: '', invoiceCount: 4 }],
    },
  ],
  rows: [
    row('unclear', '2021/Patel kitchen.pdf', {
      salesReviewReason: 'checkInvoiceCustomer',
      customerReviewDetail: 'customerReviewMultipleCards',
    }),
    row('twice', '2022/INV-118 (copy).pdf', { status: 'NUMBER_CONFLICT', salesReviewReason: 'invoiceNumberRepeated' }),
    row('scan', '2021/scan0007.pdf', { status: 'REVIEW', documentKind: 'unknown', reviewReason: 'scanNeedsManualReview' }),
    row('cancelled', '2022/INV-119 cancelled.pdf', { status: 'REVIEW', reviewReason: 'mayNotBeOwed' }),
    row('ready', '2021/INV-101 Ridley.pdf', { changed: true }),
    row('policy', '2021/Public liability.pdf', { status: 'NOT_INVOICE', documentKind: 'unknown', open: false }),
    row('archive', 'old.rar', { status: 'ARCHIVE_READER_REQUIRED', documentKind: 'unknown', open: false }),
  ],
})

const ready = (id: string, number: string, originalAmount: string, more: Partial<ReadyRow> = {}): ReadyRow => ({
  id,
  digest: id,
  name: `2021/${number}.pdf`,
  client: 'Tom Ridley',
  values: {
    clientId: 'tom-ridley',
    customer: null,
    number,
    issuedOn: '2021-04-19',
    startsOn: '2026-10-15',
    dueOn: '2021-05-03',
    originalAmount,
  },
  ...more,
})

const customer = { name: 'Mill Lane Surgery', address: '8 Mill Lane, Leeds LS1 4AP' }
const values = { ...ready('', 'INV-103', '325.00').values, clientId: '', customer }

const readyRows = [
  ready('ready', 'INV-101', '2154.00'),
  ready('b'.repeat(64), 'INV-102', '325.00'),
  ready('vat', 'INV-103', '325.00', { requiresUnspecifiedVAT: true, client: customer.name, values }),
]

const read = <V>(value: V, text: string) => ({ status: 'suggested' as const, value, evidence: [{ page: 1, text }] })
const missing = { status: 'missing' as const, value: null, evidence: [] }

const sampleItem = (): ItemReply => ({
  digest: 'unclear',
  size: 60_000,
  original: { id: 'chosen', name: 'Patel kitchen.pdf' },
  preview: {
    documentType: 'invoice',
    documentKind: 'invoice',
    format: 'pdf',
    pages: 1,
    pagesWithoutText: [],
    warnings: [],
    category: null,
    filename: '2021/Patel kitchen.pdf',
    localSave: true,
    invoiceDirection: 'sales',
    customerReviewDetail: 'customerReviewMultipleCards',
    clientMatch: { status: 'review' },
    newCustomer: { name: 'Priya Patel', address: '8 Mill Lane, Leeds LS1 4AP' },
    lineItems: [{ page: 1, description: 'Replaced guttering at the rear of the house', amountPence: 61200 }],
    fields: {
      reference: read('INV-107', 'Invoice number: INV-107'),
      issuedOn: read('2021-06-14', 'Date 14 June 2021'),
      dueOn: missing,
      customer: read('Priya Patel', 'Bill to Priya Patel'),
      customerAddress: read('8 Mill Lane, Leeds LS1 4AP', '8 Mill Lane'),
      customerEmail: missing,
      customerFirstName: missing,
      customerLastName: missing,
      netPence: missing,
      vatPence: missing,
      totalPence: read(61200, 'Total £612.00'),
      supplier: read('Harbour & Sons', 'Harbour & Sons'),
    },
  },
})

/** Nothing is remembered until `folder-scan-start` is told to answer `sampleResults()`. */
export const folderAnswers = (state: () => PublicState): Answers => ({
  'folder-scan-start': ({ choose }) => (choose ? sampleResults() : null),
  'folder-scan-status': () => sampleResults(),
  'folder-results-page': ({ page, customerOnly }) => ({ ...sampleResults(), page, ...(customerOnly && { customerOnly }) }),
  'folder-item': () => sampleItem(),
  'folder-batch': ({ acceptUnspecifiedVAT = false }) => {
    const rows = readyRows.filter(({ requiresUnspecifiedVAT }) => acceptUnspecifiedVAT || !requiresUnspecifiedVAT)
    return { rows, page: 0, pages: 1, readyCount: rows.length, unspecifiedVatCount: 1 }
  },
  'folder-customer-choices': () => sampleResults(),
  'folder-save': ({ items }) => ({
    saved: { clients: 1, invoices: items.length, expenses: 0, duplicates: 0 },
    invoiceTotalPence: 32500 * items.length,
    batchId: 'batch',
    state: state(),
  }),
})
