import type { CommitResult, FolderCommitItem, FolderKind, FolderResults, ItemReply, SalesBatch, ScanMonitor } from '../folder-import.ts'
import type {
  ChosenOriginal,
  Entry,
  EntryReview,
  ImportHistory,
  ImportReview,
  ImportTotals,
  ListFailure,
  ListPreview,
  OldInvoicePayment,
  OriginalSummary,
  PdfPreview,
} from '../old-invoices.ts'
import type { PageImage } from '../pdf-preview.ts'
import type { Pence } from '../records.ts'
import type { PublicState } from '../state.ts'
import { operation } from './row.ts'

/** An old invoice names its customer, so nobody sees it who may not see both. */
const SEEN = ['clients.view', 'invoices.view'] as const

/** The business that the page shows: what was asked there must not be done in another one. */
interface InBusiness {
  businessId: string
}

interface OfInvoice extends InBusiness {
  invoiceId: string
}

interface OldInvoiceInput extends InBusiness {
  /** Empty without a PDF. */
  originalId: string
  confirm: boolean
  invoice: Entry
  acceptUnspecifiedVAT?: boolean
}

interface MarkUnpaid extends OfInvoice {
  expectedOpeningPence: Pence | null
  confirm: boolean
}

interface ImportUndo extends InBusiness {
  /** None: everything that was ever taken over. */
  batchId: string | null
  proof: string
  confirm: boolean
  /** The page asks for it by itself. */
  password?: string
  /** Only this one of the batch. */
  invoiceId?: string
}

interface OldInvoiceReply {
  invoiceId: string
  /** The very same had been saved before, and nothing was changed. */
  duplicate: boolean
  /** By which it can be taken back. */
  batchId?: string
  state: PublicState
}

interface FolderStart extends InBusiness {
  /** True and "archive" ask for another source, "folder" checks the remembered one again. */
  choose: boolean | 'archive' | 'folder'
  watch?: boolean
  /** Looks for new files in a folder that is watched, without a word to anybody. */
  background?: true
  invoicesOnly?: true
}

interface ResultsPage extends InBusiness {
  /** Pages count from 0. */
  page: number
  kind?: FolderKind | 'all'
  customerOnly?: boolean
  customerGroupPage?: number
}

interface BatchPage extends InBusiness {
  watchId?: string
  acceptUnspecifiedVAT?: boolean
  page?: number
}

interface CustomerChoices extends InBusiness {
  watchId: string
  choices: { groupId: string; clientId: string }[]
}

interface FolderSave extends InBusiness {
  confirm: boolean
  items: FolderCommitItem[]
  watchId?: string
  acceptUnspecifiedVAT?: boolean
}

/** Who imports a folder sees and adds old invoices. */
const IMPORT = [...SEEN, 'invoices.create'] as const

export const oldInvoices = {
  // It is about the file alone: only who may see clients is told which of them it could mean.
  'old-invoice-list-preview': operation<() => ListPreview | PdfPreview | { error: ListFailure } | null>({
    class: 'immediate',
    right: ['invoices.create', 'invoices.view'],
    uncounted: true,
  }),
  'old-invoice-review': operation<(input: Entry) => EntryReview>({ class: 'queued', right: [...SEEN, 'invoices.create'] }),
  'old-invoice-original-choose': operation<(input: InBusiness) => ChosenOriginal | null>({
    class: 'queued',
    right: [...SEEN, 'invoices.create'],
  }),
  'old-invoice-save': operation<(input: OldInvoiceInput) => OldInvoiceReply>({ class: 'immediate', right: [...SEEN, 'invoices.create'] }),
  'old-invoice-payment': operation<(input: OldInvoicePayment) => OldInvoiceReply & { paymentId: string }>({
    class: 'queued',
    right: [...SEEN, 'payments.record'],
  }),
  'old-invoice-mark-unpaid': operation<(input: MarkUnpaid) => OldInvoiceReply>({
    class: 'queued',
    right: [...SEEN, 'invoices.edit', 'payments.record'],
    notOnTravelCopy: true,
  }),
  'old-invoice-original-export': operation<(input: OfInvoice) => boolean>({ class: 'queued', right: SEEN, archived: true }),
  'old-invoice-page-image': operation<(input: OfInvoice & { page: number }) => PageImage & { name: string }>({
    class: 'immediate',
    right: SEEN,
  }),
  'chosen-original-page-image': operation<(input: InBusiness & { originalId: string; page: number }) => PageImage & { name: string }>({
    class: 'immediate',
    right: SEEN,
  }),
  'old-invoice-original-summary': operation<(input: OfInvoice) => OriginalSummary | null>({ class: 'immediate', right: SEEN }),
  'folder-scan-start': operation<(input: FolderStart) => FolderResults | { status: 'chooseSubfolder' } | null>({
    class: 'immediate',
    right: IMPORT,
  }),
  'folder-scan-status': operation<(input: InBusiness) => ScanMonitor | null>({ class: 'immediate', right: IMPORT, uncounted: true }),
  'folder-scan-stop': operation<(input: InBusiness) => FolderResults | null>({ class: 'immediate', right: IMPORT, uncounted: true }),
  'folder-results-page': operation<(input: ResultsPage) => FolderResults | null>({ class: 'immediate', right: IMPORT, uncounted: true }),
  'folder-item': operation<(input: InBusiness & { id: string }) => ItemReply | null>({ class: 'immediate', right: IMPORT }),
  'folder-batch': operation<(input: BatchPage) => SalesBatch>({ class: 'immediate', right: IMPORT, uncounted: true }),
  'folder-customer-choices': operation<(input: CustomerChoices) => FolderResults>({ class: 'queued', right: IMPORT }),
  'folder-save': operation<(input: FolderSave) => CommitResult & { state: PublicState }>({ class: 'queued', right: IMPORT }),
  'invoice-import-history': operation<(input: InBusiness & { page: number }) => ImportHistory>({
    class: 'immediate',
    uncounted: true,
    right: SEEN,
    archived: true,
  }),
  'invoice-import-review': operation<(input: InBusiness & { batchId: string | null }) => ImportReview | ImportTotals>({
    class: 'immediate',
    uncounted: true,
    right: SEEN,
    archived: true,
  }),
  'invoice-import-undo': operation<(input: ImportUndo) => { removed: number; state: PublicState }>({
    class: 'queued',
    confirms: 'password',
    right: [...SEEN, 'invoices.void'],
    notOnTravelCopy: true,
  }),
} as const
