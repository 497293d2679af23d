// The pages of a PDF as pictures. Nothing is read from the file, and nothing in it is run.
import type { PDFDocumentLoadingTask } from 'pdfjs-dist'
import type { Failure, PageImage } from '../../shared/pdf-preview.ts'

const MOST_PAGES = 1000
const LONGEST = 15 * 1024 * 1024
const [WIDTH, HEIGHT, PIXELS] = [1600, 2000, 4_000_000]

type Library = Pick<typeof import('pdfjs-dist'), 'getDocument'>

const failure = (code: Failure) => Object.assign(new Error(code), { code })

let library: Promise<Library> | undefined
/** Rises with each `cancel`: what began before is no longer wanted. */
let generation = 0
const running = new Set<PDFDocumentLoadingTask>()

const address = (path: string) => new URL(`pdf-assets/${path}`, document.baseURI).href

/** Loads the library once. Its worker does its part in the page's own thread. */
async function load(): Promise<Library> {
  library ??= (async () => {
    const worker = (await import(address('pdf.worker.min.mjs'))) as unknown
    Object.assign(globalThis, { pdfjsWorker: worker })
    return (await import(address('pdf.min.mjs'))) as Library
  })()
  try {
    return await library
  } catch {
    library = undefined
    throw failure('PDF_ENGINE_UNAVAILABLE')
  }
}

function decode(text: unknown): Uint8Array {
  try {
    return Uint8Array.from(atob(text as string), sign => sign.charCodeAt(0))
  } catch {
    throw failure('PDF_INVALID_INPUT')
  }
}

export function cancel(): void {
  generation++
  for (const task of running) task.destroy().catch(() => {})
  running.clear()
}

export async function render(text: unknown, page: unknown = 1): Promise<PageImage> {
  if (typeof text !== 'string' || text.length > LONGEST || !isPage(page)) throw failure('PDF_INVALID_INPUT')
  const started = generation
  const assertWanted = () => {
    if (generation !== started) throw failure('PDF_PREVIEW_CANCELLED')
  }
  const { getDocument } = await load()
  assertWanted()
  const task = getDocument({
    data: decode(text),
    enableXfa: false,
    disableFontFace: true,
    useSystemFonts: false,
    useWorkerFetch: false,
    isOffscreenCanvasSupported: false,
    maxImageSize: 16_000_000,
    canvasMaxAreaInBytes: 16_000_000,
    standardFontDataUrl: address('standard_fonts/'),
    cMapUrl: address('cmaps/'),
    cMapPacked: true,
    wasmUrl: address('wasm/'),
    verbosity: 0,
  })
  running.add(task)
  let locked = false
  task.onPassword = () => {
    locked = true
    task.destroy().catch(() => {})
  }
  try {
    const file = await task.promise
    assertWanted()
    if (file.numPages > MOST_PAGES || page > file.numPages) throw failure('PDF_PAGE_OUT_OF_RANGE')
    return await draw(file, page, assertWanted)
  } catch (error) {
    if (locked) throw failure('PDF_PASSWORD_REQUIRED')
    const { code } = error as { code?: unknown }
    if (typeof code === 'string' && /^PDF_[A-Z_]+$/.test(code)) throw error
    throw failure(generation === started ? 'PDF_DOCUMENT_UNREADABLE' : 'PDF_PREVIEW_CANCELLED')
  } finally {
    running.delete(task)
    task.destroy().catch(() => {})
  }
}

const isPage = (page: unknown): page is number => Number.isInteger(page) && (page as number) >= 1 && (page as number) <= MOST_PAGES

async function draw(file: Awaited<PDFDocumentLoadingTask['promise']>, number: number, assertWanted: () => void): Promise<PageImage> {
  const page = await file.getPage(number)
  const size = page.getViewport({ scale: 1 })
  if (!(size.width > 0 && size.height > 0 && size.width + size.height < Infinity)) throw failure('PDF_INVALID_INPUT')
  const scale = Math.min(1.25, WIDTH / size.width, HEIGHT / size.height)
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.ceil(size.width * scale))
  canvas.height = Math.max(1, Math.ceil(size.height * scale))
  const { width, height } = canvas
  if (width * height > PIXELS) throw failure('PDF_PAGE_TOO_LARGE')
  try {
    await page.render({ canvas, viewport: page.getViewport({ scale }), background: 'rgb(255, 255, 255)' }).promise
    assertWanted()
    const data = canvas.toDataURL('image/png').slice('data:image/png;base64,'.length)
    return { type: 'image/png', data, width, height, page: number, pages: file.numPages, engine: 'canvas' }
  } finally {
    // Gives its memory back at once.
    canvas.width = canvas.height = 1
  }
}
