// What was read from the text of one document. Every value is a proposal and brings the lines that it was read from.
import type { BusinessDate, Pence } from './records.ts'

export interface RecognisedLine {
  /** From 1. */
  page: number
  text: string
}

/** Corners from the top left clockwise, as fractions of the page; y grows downwards. */
export type Region = readonly (readonly [x: number, y: number])[]

/** A piece of a page's text with its place. */
export interface Segment extends RecognisedLine {
  region: Region
}

export interface Evidence<V = unknown> extends RecognisedLine {
  region?: Region
  /** What followed the label. */
  raw?: string
  parsed?: V | null
  /** Of an amount: how much its label says. */
  rank?: number
  /** Its label names VAT that the supplier has charged. */
  supplierVat?: true
}

export type PreviewField<V extends string | number = string> = { evidence: Evidence<V>[] } & (
  | { status: 'suggested'; value: V }
  | { status: 'ambiguous' | 'missing'; value: null }
)

export interface PreviewFields {
  reference: PreviewField
  /** Dates as `YYYY-MM-DD`. */
  issuedOn: PreviewField
  dueOn: PreviewField
  customer: PreviewField
  customerAddress: PreviewField
  customerEmail: PreviewField
  customerFirstName: PreviewField
  customerLastName: PreviewField
  netPence: PreviewField<Pence>
  vatPence: PreviewField<Pence>
  totalPence: PreviewField<Pence>
  supplier: PreviewField
}

/** Of these nothing is kept but that they are one. */
export const RESTRICTED_KINDS = [
  'credit-note',
  'proforma',
  'quote',
  'purchase-order',
  'delivery-note',
  'payment-confirmation',
  'account-statement',
  'bank',
  'payroll',
  'identity',
] as const
export type DocumentKind = 'invoice' | 'receipt' | 'unknown' | (typeof RESTRICTED_KINDS)[number]

export type PreviewWarning =
  | 'pages_without_extractable_text'
  | 'non_sterling_currency'
  | 'check_document_identity'
  | 'totals_do_not_reconcile'
  | 'receipt_adjustment_needs_review'
  | 'may_not_be_owed'

export interface LineItem {
  page: number
  description: string
  amountPence: Pence
}

/** What an invoice prints about whoever wrote it, without saying that they are the seller. Numbers are digits alone. */
export interface Letterhead {
  /** It says where the goods went or the work was done: some of the names may be others than the customer's. */
  hasOtherPlace?: true
  names: string[]
  vatNumbers: string[]
  contacts: string[]
  sortCodes: string[]
  accounts: string[]
}

/** How an invoice prints its dates. Where 4/5/2024 leaves the month open, other invoices of the same business may tell it. */
export interface PrintedDates {
  order?: 'day first' | 'month first'
  /** What an open date says if its day comes first. */
  issuedOn?: BusinessDate
  dueOn?: BusinessDate
}

/** What the lines of a document say, whatever file they were read from. */
export interface DocumentReview {
  documentType: 'invoice' | 'receipt' | 'other'
  documentKind: DocumentKind
  fields: PreviewFields
  warnings: PreviewWarning[]
  category: { value: 'supplies' | 'vehicle' | 'travel'; evidence: RecognisedLine[] } | null
  lineItems?: LineItem[]
  /** Only of invoices. */
  letterhead?: Letterhead
  dates?: PrintedDates
  /** The customer wrote it, for whoever works for them. */
  isSelfBilled?: true
}

export interface DocumentPreview extends DocumentReview {
  status?: 'manual_review' | 'manual_entry'
  format: 'pdf'
  pages: number
  pagesWithoutText: number[]
}
