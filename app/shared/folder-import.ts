// What a scan of a folder or an archive tells the page: how each file stands, which invoices can be saved, and what to ask about others.
import { type DocumentKind, type DocumentPreview, RESTRICTED_KINDS } from './document-preview.ts'
import type { ChosenOriginal, ClientMatch, Entry } from './old-invoices.ts'
import type { BusinessDate, Client, Pence } from './records.ts'

/** Why an archive could not be taken. */
export const ARCHIVE_CODES = ['ARCHIVE_LIMIT', 'ARCHIVE_EMPTY', 'ARCHIVE_READER_REQUIRED', 'ARCHIVE_UNREADABLE'] as const
export type ArchiveCode = (typeof ARCHIVE_CODES)[number]

/** In the order in which they are offered. */
export const documentKinds = ['invoice', 'receipt', ...RESTRICTED_KINDS, 'multiple', 'unknown'] as const satisfies (
  | DocumentKind
  | 'multiple'
)[]
export type FolderKind = (typeof documentKinds)[number]

/** Invoices that somebody can open, check and save. */
export const REVIEWABLE = ['READ', 'REVIEW', 'NUMBER_CONFLICT'] as const

/** Why the text of a document couldn't be read. */
export const READING_FAILURES = ['TIME_LIMIT', 'PDF_PAGE_LIMIT', 'PDF_TEXT_LIMIT', 'UNREADABLE'] as const
export type ReadingFailure = (typeof READING_FAILURES)[number]

export type FolderStatus =
  | (typeof REVIEWABLE)[number]
  | ReadingFailure
  | ArchiveCode
  | 'DUPLICATE'
  | 'ALREADY_SAVED'
  | 'NOT_INVOICE'
  | 'OCR_DISABLED'
  | 'FILE_SIZE'
  /** An invoice in an archive whose name isn't taken: it has to be renamed, or unpacked. */
  | 'ARCHIVE_NAME'
  | 'RESCAN_REQUIRED'

export type ReviewReason = 'scanNeedsManualReview' | 'vatMissingFromTotals' | 'mayNotBeOwed'
export type Counts = Partial<Record<FolderStatus, number>>

export type ScanStatus = 'scanning' | 'complete' | 'stopped' | 'unavailable' | ArchiveCode

export interface ScanMonitor {
  status: ScanStatus
  watchId: string
  watching: boolean
  watchEnabled: boolean
  useOcr: false
  changedOnDisk: boolean
}

export interface FolderPageRow {
  id: string
  status: FolderStatus
  documentKind: FolderKind
  /** The file held something else at the last scan. */
  changed: boolean
  reviewReason?: ReviewReason
  name: string
  /** Whether it can be opened for review. */
  open: boolean
}

export interface FolderScanPage extends ScanMonitor {
  folder: string
  source: 'folder' | 'archive'
  invoicesOnly: true
  page: number
  pages: number
  kind: FolderKind | 'all'
  total: number
  counts: Counts
  rows: FolderPageRow[]
  activeFile: string | null
  scanned: number
  cachedCount: number
  checkingChanges: boolean
  customerOnly?: true
  sourcesScanned?: number
  scanTotal: number | null
  scanCounts: Counts
  hasInvoicesToReview: boolean
}

export interface NewCustomer {
  name: string
  address: string
  email?: string
}

export type CustomerDetail =
  | 'customerReviewAddressUnclear'
  | 'customerReviewEmailUnclear'
  | 'customerReviewMultipleCards'
  | 'customerReviewMissingDetails'
  | 'customerReviewEmailDiffers'
  | 'customerReviewAddressDiffers'
  | 'customerReviewChooseCard'
  | 'customerReviewInvoiceConflict'

export type SalesReason =
  | 'purchaseInvoice'
  | 'alreadySaved'
  | 'invoiceNumberExists'
  | 'checkInvoiceCustomer'
  | 'invoiceNumberRepeated'
  /** Another file has the same number, but not of this customer. */
  | 'read'

export interface ReadyRow {
  id: string
  digest: string
  name: string
  /** The customer as printed. */
  client: string
  requiresUnspecifiedVAT?: true
  values: {
    clientId: string
    customer: NewCustomer | null
    number: string
    issuedOn: BusinessDate
    startsOn: BusinessDate
    /** Empty where none is printed. */
    dueOn: BusinessDate
    originalAmount: string
  }
}

/** One printed customer, who may be one of several clients. */
export interface CustomerGroup {
  id: string
  customer: string
  address: string
  /** Invoices that wait for the choice. */
  count: number
  options: (Pick<Client, 'id' | 'name' | 'address' | 'email'> & { invoiceCount: number })[]
}

/** An invoice that somebody has reviewed, to be saved. */
export interface FolderCommitItem {
  id: string
  digest: string
  kind: 'invoice' | 'expense'
  /** With a new customer, `clientId` is empty. */
  values: Entry & { customer: NewCustomer | null }
}

export interface CommitResult {
  saved: { clients: number; invoices: number; expenses: 0; duplicates: number }
  invoiceTotalPence: Pence
  /** By which all that was saved can be taken back. */
  batchId: string | null
}

/** A page of what a scan found, with what the records say to it. */
export interface FolderResults extends Omit<FolderScanPage, 'rows'> {
  rows: (FolderPageRow & { salesReviewReason?: SalesReason; customerReviewDetail?: CustomerDetail })[]
  /** Whether documents of a folder can be saved in this business. Without that all about sales is empty. */
  localSave: boolean
  salesBatchAvailable: boolean
  salesReadyCount: number
  salesCustomerReviewCount: number
  salesCustomerGroupCount: number
  customerGroupPage: number
  customerGroupPages: number
  salesCustomerGroups: CustomerGroup[]
  unspecifiedVatCount: number
  salesReadyCountWithUnspecifiedVAT: number
  salesReadyTotalPence: Pence
  salesReadyTotalWithUnspecifiedVATPence: Pence
  /** Who wrote the invoices, where that isn't the open business, whose name stands beside it. */
  unmatchedSeller?: string
  openCompanyName?: string
}

/** Invoices that are saved at once. */
export interface SalesBatch {
  rows: ReadyRow[]
  page: number
  pages: number
  readyCount: number
  unspecifiedVatCount: number
}

interface ItemPreview extends DocumentPreview {
  filename: string
  localSave: boolean
  customerReviewDetail?: CustomerDetail
  /** A scan without text, to be typed in. */
  manualInvoiceScan?: true
  invoiceDirection?: 'sales' | 'purchase' | 'unknown'
  requiresUnspecifiedVAT?: true
  /** Whether its printed total may be taken although no VAT is shown. */
  confirmPrintedTotal?: boolean
  printedTotalPence?: Pence | null
  clientMatch?: ClientMatch
  newCustomer?: NewCustomer | null
}

/** So many documents are saved at once, and so many bytes of them. */
export const MAX_ITEMS = 50
export const MAX_BYTES = 16 * 2 ** 20

/** Documents in their order, in groups that are each small enough to be saved at once. */
export function groupsToSave<D extends { size: number }>(documents: readonly D[]): D[][] {
  const groups: D[][] = []
  let bytes = 0
  for (const document of documents) {
    const group = groups.at(-1)
    if (group && group.length < MAX_ITEMS && bytes + document.size <= MAX_BYTES) {
      group.push(document)
      bytes += document.size
    } else {
      groups.push([document])
      bytes = document.size
    }
  }
  return groups
}

export interface ItemReply {
  preview: ItemPreview
  /** Held until it is saved, for what can be saved. */
  original?: ChosenOriginal
  digest: string
  /** In bytes. */
  size: number
}
