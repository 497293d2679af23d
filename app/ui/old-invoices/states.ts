// How the files of a folder or an archive stand, in words and colours.
import type { Tone } from '../../shared/builders.ts'
import type {
  ArchiveCode,
  Counts,
  CustomerDetail,
  FolderKind,
  FolderResults,
  FolderStatus,
  ReviewReason,
  SalesReason,
} from '../../shared/folder-import.ts'
import type { Text, Translate } from '../../shared/texts/index.ts'
import type { Intake } from './intake.ts'

export const ARCHIVE = {
  ARCHIVE_UNREADABLE: 'Could not read archive',
  ARCHIVE_READER_REQUIRED: 'RAR import requires 7-Zip installed on this PC.',
  ARCHIVE_LIMIT: 'Archive exceeds import limits.',
  ARCHIVE_EMPTY: 'No PDFs or supported images in this archive.',
} as const satisfies Record<ArchiveCode, Text>

const UNREADABLE = ['Could not read this file', 'amber'] as const

/** In the order in which their numbers are told. */
const STATUS = {
  READ: ['Read', 'green'],
  ALREADY_SAVED: ['Already saved', 'blue'],
  REVIEW: ['Needs review', 'amber'],
  NUMBER_CONFLICT: ['Repeated invoice number', 'amber'],
  RESCAN_REQUIRED: ['Check this file again', 'amber'],
  UNREADABLE,
  PDF_PAGE_LIMIT: UNREADABLE,
  PDF_TEXT_LIMIT: UNREADABLE,
  TIME_LIMIT: ['File took too long to read', 'amber'],
  ARCHIVE_UNREADABLE: [ARCHIVE.ARCHIVE_UNREADABLE, 'amber'],
  ARCHIVE_READER_REQUIRED: [ARCHIVE.ARCHIVE_READER_REQUIRED, 'amber'],
  ARCHIVE_LIMIT: [ARCHIVE.ARCHIVE_LIMIT, 'amber'],
  ARCHIVE_NAME: UNREADABLE,
  FILE_SIZE: ['File exceeds the import limit', 'amber'],
  // Without text recognition, that is all it means.
  OCR_DISABLED: ['File exceeds the import limit', 'amber'],
  DUPLICATE: ['Duplicate file', 'neutral'],
  NOT_INVOICE: ['Skipped · no sales invoice found', 'neutral'],
  ARCHIVE_EMPTY: [ARCHIVE.ARCHIVE_EMPTY, 'neutral'],
} as const satisfies Record<FolderStatus, readonly [Text, Tone]>

const REASON = {
  purchaseInvoice: ['Supplier invoice · use Expenses', 'neutral'],
  alreadySaved: ['Already saved', 'blue'],
  invoiceNumberExists: ['Invoice number already recorded for this customer', 'amber'],
  checkInvoiceCustomer: ['Confirm customer', 'amber'],
  invoiceNumberRepeated: ['Several files use this invoice number. Compare the originals.', 'amber'],
  read: STATUS.READ,
} as const satisfies Record<SalesReason, readonly [Text, Tone]>

export const CUSTOMER_DETAIL = {
  customerReviewInvoiceConflict: 'Invoices with the same customer name or email contain different customer details',
  customerReviewAddressUnclear: 'The address on the invoice is unclear',
  customerReviewEmailUnclear: 'The email on the invoice is unclear',
  customerReviewMultipleCards: 'Several customers have this name',
  customerReviewMissingDetails: 'No customer address or email was found on the invoice',
  customerReviewEmailDiffers: 'The invoice email conflicts with a saved customer record',
  customerReviewAddressDiffers: 'The invoice address differs from the customer record',
  customerReviewChooseCard: 'Choose the customer record for this invoice',
} as const satisfies Record<CustomerDetail, Text>

const UNPACK: Text = 'Unpack the archive to import this file: its name has characters such as [ and ].'

export const NOT_OWED: Text =
  'Check whether this is owed: the document may be cancelled, credited, a draft, a reminder or a self-billed invoice.'

const REVIEW_REASON = {
  scanNeedsManualReview: 'Scanned PDF needs review',
  vatMissingFromTotals: 'Subtotal and total differ. No VAT amount is shown.',
  mayNotBeOwed: NOT_OWED,
} as const satisfies Record<ReviewReason, Text>

export const KIND: Readonly<Partial<Record<FolderKind, Text>>> = {
  invoice: 'Invoice',
  receipt: 'Receipt',
  payroll: 'Payroll document',
  identity: 'Identity document',
  bank: 'Bank statement',
  'credit-note': 'Credit note',
  proforma: 'Pro forma invoice',
  quote: 'Quote or estimate',
  'purchase-order': 'Purchase order',
  'delivery-note': 'Delivery or packing note',
  'payment-confirmation': 'Payment confirmation',
  'account-statement': 'Account statement',
}

type Found = FolderResults['rows'][number]

/** What is said of a file, and what that is about. */
export function stateOf({ reviewed }: Intake, row: Found): { label: Text; tone: Tone; details: Text[] } {
  if (reviewed.some(({ id }) => id === row.id)) return { label: 'Reviewed', tone: 'green', details: [] }
  const { status, salesReviewReason, customerReviewDetail, reviewReason } = row
  const [label, tone] = salesReviewReason ? REASON[salesReviewReason] : STATUS[status]
  const details = [
    customerReviewDetail && CUSTOMER_DETAIL[customerReviewDetail],
    reviewReason && REVIEW_REASON[reviewReason],
    status === 'ARCHIVE_NAME' && UNPACK,
  ]
  return { label, tone, details: details.filter(text => typeof text === 'string') }
}

/** Wants a look, and has had none. */
export const isDoubtful = (intake: Intake, row: Found) => row.open && stateOf(intake, row).tone === 'amber'

const counted = (counts: Counts) => (Object.keys(STATUS) as FolderStatus[]).map(status => [status, counts[status] ?? 0] as const)

/** How many files stand well, wait, or want a look. */
export function parts(counts: Counts): [number, Tone][] {
  const tones = new Map<Tone, number>()
  for (const [status, count] of counted(counts)) tones.set(STATUS[status][1], (tones.get(STATUS[status][1]) ?? 0) + count)
  return [...tones].map(([tone, count]) => [count, tone])
}

/** Several states can have one name. */
export function counts(T: Translate, all: Counts): string[] {
  const named = new Map<Text, number>()
  for (const [status, count] of counted(all)) if (count > 0) named.set(STATUS[status][0], (named.get(STATUS[status][0]) ?? 0) + count)
  return [...named].map(([text, count]) => `${T(text).replace(/\.$/, '')}: ${count}`)
}
