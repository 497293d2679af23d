import { availableParallelism } from 'node:os'
import type { Main } from '../contract.ts'
import { type AppWindow, type Host, hiddenWindow, type Page, pdfOf } from '../host/host.ts'
import { articles } from '../pdf/cut.ts'
import type { BusinessDocument } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { invoiceHTML, invoicesHTML } from './customer-document.ts'
import { filename } from './filename.ts'
import { title } from './page.ts'

/** A document of the open business. */
export function getDoc(main: Main, id: unknown): BusinessDocument {
  main.requireOpen()
  const document = main.records.documents.find(document => document.id === id)
  if (!document) throw refusal('Document not found.')
  return document
}

/** Where the page of a document can be had. */
export const address = (main: Main, id: string): Page => `fernlight://document/${encodeURIComponent(getDoc(main, id).id)}`

/**
 * The PDF of a document. Work outside the write queue brings the copy that it took inside, so that exactly that version is drawn,
 * whatever happens to the document meanwhile.
 */
export const pdfBuffer = async (main: Main, host: Host, id: string, snapshot?: BusinessDocument): Promise<Uint8Array> =>
  pdfOf(host, snapshot ? { html: invoiceHTML(snapshot) } : address(main, id), { ownPageSize: true })

/** Saves a document as a PDF where the user wants it; false if nowhere. */
export async function savePdf(main: Main, host: Host, document: BusinessDocument): Promise<boolean> {
  const unchanged = main.session()
  let drawn: Promise<Uint8Array> | undefined
  const draw = () => {
    drawn ??= pdfBuffer(main, host, document.id)
    drawn.catch(() => {})
    return drawn
  }
  const { canceled, filePath } = await main.saveFile({
    defaultPath: filename(document),
    filters: [{ name: 'PDF', extensions: ['pdf'] }],
    // While the user looks for a place. Before that it would hold up the window.
    shown: () => void draw(),
  })
  if (canceled || !filePath) return false
  const pdf = await draw()
  unchanged()
  await main.exportFile(filePath, pdf, { format: 'PDF' })
  return true
}

/** So many windows print side by side, each so many documents as one, of so many letters at most: logos and photos are among them. */
const LANES = Math.min(4, availableParallelism())
const TOGETHER = 25
const LONGEST = 20_000_000

const portions = (ids: readonly string[], size: number) =>
  Array.from({ length: Math.ceil(ids.length / size) }, (_, i) => ids.slice(i * size, (i + 1) * size))

/** The PDFs of many documents, in their order. */
export async function* manyPdfs(main: Main, host: Host, ids: readonly string[], signal: AbortSignal): AsyncGenerator<Uint8Array, void> {
  const all = portions(ids, Math.min(TOGETHER, Math.ceil(ids.length / LANES)))
  const windows = all.slice(0, LANES).map(() => hiddenWindow(host))
  const end = () => {
    for (const window of windows) window.destroy()
  }
  signal.addEventListener('abort', end)
  try {
    const printed: Promise<Uint8Array[]>[] = []
    for (const [i, portion] of all.entries()) {
      const pdfs = Promise.resolve(printed[i - LANES]).then(() => together(main, windows[i % LANES]!, portion))
      // Whoever waits for an earlier one hears of that first.
      pdfs.catch(() => {})
      printed.push(pdfs)
    }
    for (const pdfs of printed) yield* await pdfs
  } finally {
    signal.removeEventListener('abort', end)
    end()
  }
}

async function together(main: Main, window: AppWindow, ids: readonly string[]): Promise<Uint8Array[]> {
  const print = async (page: Page) => {
    await window.load(page)
    return window.pdf({ ownPageSize: true })
  }
  if (ids.length === 1) return [await print(address(main, ids[0]!))]
  const documents = ids.map(id => getDoc(main, id))
  const html = invoicesHTML(documents)
  let size = 1
  if (html.length > LONGEST) size = Math.ceil(ids.length / 2)
  else {
    try {
      return articles(await print({ html }), documents.map(title))
    } catch {
      // One of them is too wide for the paper, or the browser builds its PDFs otherwise: each alone, then.
    }
  }
  const pdfs: Uint8Array[] = []
  for (const part of portions(ids, size)) pdfs.push(...(await together(main, window, part)))
  return pdfs
}
