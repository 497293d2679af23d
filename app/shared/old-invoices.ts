import type { BusinessDate, Instant, OldInvoice, Pence } from './records.ts'
import type { DocumentPreview, LineItem } from './document-preview.ts'

export const ENTRY_FIELDS = ['clientId', 'number', 'issuedOn', 'startsOn', 'dueOn', 'originalAmount', 'openingAmount'] as const
export type EntryField = (typeof ENTRY_FIELDS)[number]

/** An old invoice as it was typed. An empty `openingAmount`: nobody knows whether it is paid. An empty `startsOn`: today. */
export type Entry = Readonly<Record<EntryField, string>>

/** All but the members that an old invoice gets when it is saved. */
export type ReviewedInvoice = Omit<OldInvoice, 'id' | 'original' | 'payments'>

export type EntryReview =
  { issues: EntryField[]; invoice?: undefined; clientName?: undefined } | { issues: []; invoice: ReviewedInvoice; clientName: string }

/** The PDF that was chosen for an old invoice, which the main side holds until that is saved. */
export interface ChosenOriginal {
  id: string
  name: string
  /** It shows a net amount and a higher total, but no VAT: somebody has to accept its printed total. */
  requiresUnspecifiedVAT?: true
  printedTotalPence?: Pence | null
}

/** What the original of an old invoice says beyond its total. */
export interface OriginalSummary {
  vatPence: Pence | null
  lineItems: LineItem[]
}

export interface OldInvoicePayment {
  businessId: string
  invoiceId: string
  confirm: boolean
  /** Tells an attempt that is sent again from a second payment. */
  operationId: string
  expectedRemainingPence: Pence
  date: BusinessDate
  amount: string
  method: string
  reference: string
}

// ---- Lists from other programs

export type ListColumn = 'number' | 'customer' | 'address' | 'date' | 'currency' | 'total' | 'outstanding' | 'net' | 'vat'

/** What somebody has to look at in a row, by its column. */
export type ListIssue =
  | 'row-layout'
  | 'currency-not-supported'
  | 'outstanding-exceeds-total'
  | 'vat-exceeds-total'
  | 'totals-do-not-reconcile'
  /** A credit note, a draft or a void one. */
  | 'not-owed'
  /** The invoices of a month, or of all rows above. */
  | 'sum-of-rows'
  | 'invoice-number-repeated'
  | `${ListColumn}-${'required' | 'invalid' | 'unknown' | 'ambiguous'}`

/** A row as it could be understood. */
export interface ListedInvoice {
  number: string
  customer: string
  address: string
  date: BusinessDate | null
  currency: string | null
  totalPence: Pence | null
  outstandingPence: Pence | null
  netPence: Pence | null
  vatPence: Pence | null
}

/** Whom an invoice means, if that is certain. */
export type ClientMatch = { status: 'suggested'; id: string; name: string } | { status: 'review' }

export interface ListRow {
  /** Of the file. */
  line: number
  invoice: ListedInvoice
  /** What stands in its cells. */
  raw: Record<ListColumn, string>
  review: ListIssue[]
  clientMatch?: ClientMatch
}

export interface ListPreview {
  filename: string
  format: 'csv' | 'xlsx'
  sheet?: string
  rows: ListRow[]
  count: number
  reviewCount: number
}

/** One invoice, as its PDF was understood. */
export interface PdfPreview extends DocumentPreview {
  filename: string
  clientMatch?: ClientMatch
  /** Held for the old invoice that is filled from it. */
  scannedOriginal?: ChosenOriginal
  /** Its VAT isn't stated, and nothing shows that the open business wrote it: its total can't be taken as printed. */
  blockHistoricalDraft?: true
  /** Pictures of pages: somebody types what they say. */
  manualInvoiceScan?: true
  /** Another business has written it, to this one. */
  isPurchase?: true
}

export const LIST_FAILURES = [
  'EMPTY_TABLE',
  'MULTIPLE_SHEETS',
  'ROW_LIMIT',
  'CELL_LIMIT',
  'PDF_PAGE_LIMIT',
  'PDF_TEXT_LIMIT',
  'FILE_SIZE',
  'UNREADABLE',
] as const
export type ListFailure = (typeof LIST_FAILURES)[number]

// ---- What was taken over together

export interface ImportHistory {
  /** From 0. */
  page: number
  pages: number
  /** `typed`: by hand, one invoice. */
  batches: { id: string; at: Instant; typed: boolean; imported: number; remaining: number; examples: string[] }[]
}

export interface ImportReviewRow {
  id: string
  number: string
  status: 'eligible' | 'payments' | 'closed' | 'undone' | 'missing' | 'protected'
  startsOn?: string
  outstandingPence: Pence | null
  /** Proves that this row alone was reviewed. */
  removeProof?: string
}

export interface ImportReview {
  id: string
  at: Instant
  rows: ImportReviewRow[]
  eligible: number
  proof: string
}

/** Of all that was ever taken over, only the numbers. */
export interface ImportTotals {
  eligible: number
  protected: number
  proof: string
  rows?: undefined
}
