// Somebody looks at a list of old invoices, or at one of them. Nothing of it is kept: each is checked and saved by itself.
import { basename, extname } from 'node:path'
import type { Main } from '../contract.ts'
import { can } from '../records/users/users.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { LIST_FAILURES, type ListFailure, type ListPreview, type PdfPreview } from '../shared/old-invoices.ts'
import { refusal } from '../shared/refusal.ts'
import { inThread } from '../threads/thread.ts'
import { type OriginalHolder, printedTotal } from './chosen.ts'
import { addSuggestions } from './customer-match.ts'
import { READING, readPdf, readWhole, whileUnchanged } from './file.ts'
import type { readList } from './list.ts'
import { invoiceDirection, needsScannedInvoiceReview } from './recognised.ts'

/** The recognition of PDFs says what is wrong in its message alone. */
function codeOf(error: unknown): ListFailure {
  const { code, message } = error as { code?: string; message?: string }
  return LIST_FAILURES.find(failure => failure === code || failure === message) ?? 'UNREADABLE'
}

export function listHandlers(main: Main, chosen: OriginalHolder) {
  let isOpen = false
  /** Nobody else can save an old invoice, which needs its customer. */
  const seesClients = () => can(main.user, 'clients.view')

  async function readTable(path: string, format: 'csv' | 'xlsx', unchanged: () => void): Promise<ListPreview> {
    const bytes = await readWhole(path)
    const list = await whileUnchanged(unchanged, signal =>
      inThread<typeof readList>(new URL('./list.ts', import.meta.url), 'readList', [bytes, format], { ...READING, signal }),
    ).finally(() => bytes.fill(0))
    return { ...list, filename: basename(path) }
  }

  /** The PDF itself is held as the original of the invoice that somebody fills from it. */
  async function readInvoice(path: string, unchanged: () => void): Promise<PdfPreview> {
    const bytes = await readWhole(path)
    let isHeld = false
    try {
      const preview: PdfPreview = { ...(await readPdf(bytes, unchanged)), filename: basename(path) }
      unchanged()
      const { requiresUnspecifiedVAT, confirmPrintedTotal } = printedTotal(preview, main.records.company)
      const isScan = needsScannedInvoiceReview(preview)
      if (requiresUnspecifiedVAT && !confirmPrintedTotal) return { ...preview, blockHistoricalDraft: true }
      if ((preview.documentType !== 'invoice' && !isScan) || !seesClients()) return preview
      isHeld = true
      return {
        ...preview,
        scannedOriginal: chosen.hold(path, bytes, preview),
        ...(isScan && { manualInvoiceScan: true }),
        ...(invoiceDirection(preview, main.records.company) === 'purchase' && { isPurchase: true }),
      }
    } finally {
      if (!isHeld) bytes.fill(0)
    }
  }

  async function open(unchanged: () => void) {
    const { canceled, filePaths } = await main.openFile({ filters: [{ name: 'CSV / XLSX / PDF', extensions: ['csv', 'xlsx', 'pdf'] }] })
    unchanged()
    const [path] = filePaths
    if (canceled || !path) return null
    const format = extname(path).slice(1).toLowerCase()
    if (format !== 'csv' && format !== 'xlsx' && format !== 'pdf') return { error: 'UNREADABLE' as const }
    try {
      const preview = await (format === 'pdf' ? readInvoice(path, unchanged) : readTable(path, format, unchanged))
      unchanged()
      if (seesClients()) addSuggestions(preview, main.records.clients)
      return preview
    } catch (error) {
      unchanged()
      return { error: codeOf(error) }
    }
  }

  return {
    async 'old-invoice-list-preview'() {
      if (isOpen) throw refusal('An invoice preview is already open.')
      main.requireWrite()
      const { records } = main
      const session = main.session('Session changed. Reopen the invoice preview.')
      isOpen = true
      try {
        return await open(() => {
          session()
          // Its suggestions would be about clients as they were.
          if (main.records !== records) throw refusal('Session changed. Reopen the invoice preview.')
        })
      } finally {
        isOpen = false
      }
    },
  } satisfies Partial<Handlers>
}
