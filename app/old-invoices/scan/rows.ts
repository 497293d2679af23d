// What a scan finds out about each file.
import type { DocumentKind } from '../../shared/document-preview.ts'
import type { ArchiveCode } from './members.ts'

/** In the order in which they are offered. */
export const documentKinds = [
  'invoice',
  'receipt',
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
  'multiple',
  'unknown',
] as const satisfies (DocumentKind | 'multiple')[]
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
  | 'RESCAN_REQUIRED'

/** Where a document lies in an archive of a scanned folder. */
export interface Member {
  archive: string
  entry: string
  /** How the archive was when it was scanned. */
  stamp: string | null
}

/** One scanned file, or one document of an archive. */
export interface FolderScanRow {
  /** The way to it inside the folder or the archive. */
  relative: string
  status: FolderStatus
  /** SHA-256 of its bytes, where they were read. */
  digest?: string
  kind?: 'pdf'
  size?: number
  reviewReason?: 'scanNeedsManualReview' | 'vatMissingFromTotals'
  /** The first file of this scan with the same bytes. */
  duplicateOf?: string
  member?: Member
  /** Its text was read by an earlier scan. */
  reused?: true
  documentKind: FolderKind
}
