import type { Main } from '../contract.ts'
import { saveArchive } from '../exports/archive.ts'
import { unique } from '../exports/pdf-names.ts'
import { type Host, pdfOf } from '../host/host.ts'
import { adjustmentDocuments } from '../records/documents/corrections.ts'
import { fields } from '../records/helpers.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { BusinessDocument } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { invoiceHTML } from './customer-document.ts'
import { filename } from './filename.ts'

/** What an invoice was before it was corrected, and what customers get of a correction. */
export function correctionHandlers(main: Main, host: Host) {
  const pdf = (document: BusinessDocument) => pdfOf(host, { html: invoiceHTML(document) })
  const find = (id: unknown) => main.records.documents.find(document => document.id === id)

  return {
    async 'correction-pdf-save'(input) {
      main.requireOpen()
      const { id, index } = fields(input)
      const invoice = find(id)
      const version = invoice?.revisions?.[Number(index)]?.document
      if (!invoice || !version) throw refusal('Previous version not found.')
      const { canceled, filePath } = await main.saveFile({ defaultPath: `${invoice.number}-previous-${Number(index) + 1}.pdf` })
      if (canceled || !filePath) return false
      await main.exportFile(filePath, await pdf(version), { format: 'PDF' })
      return true
    },

    async 'adjustment-pdf-save'(input) {
      main.requireOpen()
      const { id, index } = fields(input)
      const invoice = find(id)
      if (!invoice) throw refusal('Invoice not found.')
      const documents = adjustmentDocuments(invoice, Number(index))
      const { canceled, filePath } = await main.saveFile({
        defaultPath: `${invoice.number}-correction.zip`,
        filters: [{ name: 'Credit / replacement PDFs', extensions: ['zip'] }],
      })
      if (canceled || !filePath) return false
      const entries: Record<string, Uint8Array> = {}
      const names = new Set<string>()
      for (const document of documents) entries[unique(filename(document), names)] = await pdf(document)
      await saveArchive(main, filePath, entries)
      return true
    },
  } satisfies Partial<Handlers>
}
