// Originals for somebody outside the program: all of a period with their register, or pictures as one PDF.
import type { Main } from '../contract.ts'
import { saveArchive } from '../exports/archive.ts'
import { type AppWindow, type Host, inHiddenWindow } from '../host/host.ts'
import { fields } from '../records/helpers.ts'
import { html, type Markup, source } from '../shared/markup.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { SourceDocument } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { periodDate } from '../shared/source-documents.ts'
import { bytes } from './evidence.ts'
import { exportPack, selection } from './export-pack.ts'

const MOST_IMAGES = 100
const MOST_PIXELS = 32_000_000
/** Of all pictures together: they stand in one text, which can't be of any length. */
const MOST_BYTES = 250_000_000

/** A page for each picture. Nothing in it may run or load anything. */
function imageHTML(documents: readonly SourceDocument[]): Markup {
  if (documents.length === 0 || documents.length > MOST_IMAGES) throw refusal('Select 1–100 images for a PDF.')
  if (documents.some(({ type }) => type === 'application/pdf')) {
    throw refusal('PDF originals remain separate. Select images only for an image PDF.')
  }
  if (documents.reduce((sum, { size }) => sum + size, 0) > MOST_BYTES)
    throw refusal('These images are too large for one PDF. Select fewer.')
  const policy = "default-src 'none'; img-src data:; style-src 'unsafe-inline'; base-uri 'none'; form-action 'none'"
  return html`<!doctype html><html lang="en-GB"><head><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${policy}">
<title>ZRN Pane</title><style>
@page { size: A4; margin: 12mm }
body { margin: 0; font: 12px sans-serif }
section { break-after: page; break-inside: avoid }
section:last-child { break-after: auto }
h1 { margin: 0 0 4mm; font-size: 14px; overflow-wrap: anywhere }
img { display: block; width: 100%; max-height: 245mm; object-fit: contain; object-position: left top }
</style></head><body>${documents.map(
    document =>
      html`<section><h1>${document.name} · ${periodDate(document)}</h1><img alt="" src="data:${document.type};base64,${Buffer.from(bytes(document)).toString('base64')}"></section>`,
  )}</body></html>`
}

/** The number of the first picture that can't be drawn: one that was copied in part begins like a whole one. */
const DAMAGED =
  'Promise.all([...document.images].map(image => image.decode().then(() => true, () => false))).then(all => all.indexOf(false))'

/** Asks the page itself: what a picture needs in memory doesn't follow from the size of its file. */
const PIXELS = 'Math.max(...[...document.images].map(image => image.naturalWidth * image.naturalHeight))'

export function exportHandlers(main: Main, host: Host) {
  let printing: AppWindow | undefined
  main.onLock(() => printing?.destroy())

  async function print(page: Markup, documents: readonly SourceDocument[]): Promise<Uint8Array> {
    try {
      return await inHiddenWindow(host, { html: source(page) }, async window => {
        printing = window
        const damaged = documents[Number(await window.evaluate(DAMAGED))]
        if (damaged) throw refusal('“{name}” is damaged and can’t be shown. Select the other images only.', { name: damaged.name })
        if (Number(await window.evaluate(PIXELS)) > MOST_PIXELS) throw refusal('Image is too large for PDF export.')
        return window.pdf({ ownPageSize: true })
      })
    } finally {
      printing = undefined
    }
  }

  async function exportSelection(sent: unknown, images: boolean) {
    main.requireOpen()
    const request = fields(sent) as Fields<'confirm' | 'from' | 'to' | 'kind' | 'ids'>
    if (request.confirm !== true) throw refusal('Confirm the readable document export.')
    const unchanged = main.session('Session changed. Choose Export again.')
    const chosen = selection(main.records, request, main.user)
    if (chosen.length === 0) throw refusal('No documents in this selection and period.')
    const page = images && imageHTML(chosen)
    const ending = images ? 'pdf' : 'zip'
    const { canceled, filePath } = await main.saveFile({
      defaultPath: `ZRN-documents-${[request.from, request.to].join('-')}.${ending}`,
      filters: [{ name: images ? 'Selected images as PDF' : 'Originals and register', extensions: [ending] }],
    })
    if (canceled || !filePath) return false
    unchanged()
    if (page) {
      const pdf = await print(page, chosen)
      unchanged()
      await main.exportFile(filePath, pdf, { entityType: 'source-document', count: chosen.length })
      return { count: chosen.length }
    }
    const { files, count, unfilled } = exportPack(main.records, request, main.user)
    const entries = Object.fromEntries(
      Object.entries(files).map(([name, file]) => [name, typeof file === 'string' ? Buffer.from(file) : file]),
    )
    await saveArchive(main, filePath, entries, { details: { entityType: 'source-document', count } })
    return { count, unfilled }
  }

  return {
    'source-pack-export': sent => exportSelection(sent, false) as Promise<false | { count: number; unfilled: number }>,
    'source-images-pdf': sent => exportSelection(sent, true),
  } satisfies Partial<Handlers>
}
