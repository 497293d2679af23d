import type { Main } from '../contract.ts'
import { type AppWindow, type Host, inHiddenWindow, type Page } from '../host/host.ts'
import type { BusinessDocument } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { invoiceHTML } from './customer-document.ts'
import { filename } from './filename.ts'

/** A document of the open business. */
export function getDoc(main: Main, id: unknown): BusinessDocument {
  main.requireOpen()
  const document = main.records.documents.find(document => document.id === id)
  if (!document) throw refusal('Document not found.')
  return document
}

/**
 * Opens a document in a window that nobody sees, for as long as the work on it takes. Work outside the write queue brings
 * the copy that it took inside, so that exactly that version is printed, whatever happens to the document meanwhile.
 */
export function printWindow<T>(
  main: Main,
  host: Host,
  id: string,
  work: (window: AppWindow) => Promise<T>,
  snapshot?: BusinessDocument,
): Promise<T> {
  return inHiddenWindow(host, snapshot ? { html: invoiceHTML(snapshot) } : address(main, id), work)
}

const address = (main: Main, id: string): Page => `fernlight://document/${encodeURIComponent(getDoc(main, id).id)}`

export const pdfBuffer = (main: Main, host: Host, id: string, snapshot?: BusinessDocument): Promise<Uint8Array> =>
  printWindow(main, host, id, window => window.pdf({ ownPageSize: true }), snapshot)

/** Saves a document as a PDF where the user wants it; false if nowhere. */
export async function savePdf(main: Main, host: Host, document: BusinessDocument): Promise<boolean> {
  const unchanged = main.session()
  const pdf = await pdfBuffer(main, host, document.id)
  unchanged()
  const { canceled, filePath } = await main.saveFile({
    defaultPath: filename(document),
    filters: [{ name: 'PDF', extensions: ['pdf'] }],
  })
  if (canceled || !filePath) return false
  await main.exportFile(filePath, pdf, { format: 'PDF' })
  return true
}

/** For many documents, one after another: they share a window, since opening one takes longer than printing. */
export const manyPdfs = <T>(main: Main, host: Host, work: (pdf: (id: string) => Promise<Uint8Array>) => Promise<T>): Promise<T> =>
  inHiddenWindow(host, { html: '' }, window =>
    work(async id => {
      await window.load(address(main, id))
      return window.pdf({ ownPageSize: true })
    }),
  )
