// What the text of a PDF says. Runs in a thread of its own, since files from elsewhere may be made to be slow or huge.
import type { DocumentPreview, RecognisedLine, Segment } from '../shared/document-preview.ts'
import { locate } from '../pdf/resources.ts'
import { isOneWord } from '../pdf/words.ts'
import { MOST_CHARACTERS, MOST_PAGES } from './fields.ts'
import { isAddressed, layoutText } from './labels.ts'
import { reviewScannedDocument } from './review.ts'

const MOST_BYTES = 2_000_000

type Library = typeof import('pdfjs-dist/legacy/build/pdf.mjs')
type Page = import('pdfjs-dist').PDFPageProxy
type Item = Extract<Awaited<ReturnType<Page['getTextContent']>>['items'][number], { str: string }>

export async function propose(bytes: Uint8Array): Promise<DocumentPreview> {
  if (!(bytes instanceof Uint8Array) || bytes.length === 0 || bytes.length > MOST_BYTES) throw new Error('PDF_SIZE')
  const { moduleURL, workerURL, fonts, cMaps, wasm } = locate()
  const library = (await import(moduleURL)) as Library
  library.GlobalWorkerOptions.workerSrc = workerURL
  const loading = library.getDocument({
    // The library takes the bytes for itself.
    data: Uint8Array.from(bytes),
    useWorkerFetch: false,
    disableFontFace: true,
    useSystemFonts: false,
    stopAtErrors: true,
    enableXfa: false,
    verbosity: 0,
    cMapUrl: cMaps,
    cMapPacked: true,
    standardFontDataUrl: fonts,
    wasmUrl: wasm,
  })
  try {
    const file = await loading.promise
    if (file.numPages > MOST_PAGES) throw new Error('PDF_PAGE_LIMIT')
    const lines: RecognisedLine[] = []
    const segments: Segment[] = []
    const pagesWithoutText: number[] = []
    let characters = 0
    for (let number = 1; number <= file.numPages; number++) {
      const page = await file.getPage(number)
      const read = await textOf(page, number, MOST_CHARACTERS - characters)
      characters += read.characters
      // The back of a printed sheet lacks nothing. A first page always does.
      if (read.lines.length === 0 && (lines.length === 0 || !(await isBlank(page, library.OPS).catch(() => false)))) {
        pagesWithoutText.push(number)
      }
      lines.push(...read.lines)
      segments.push(...read.segments)
      page.cleanup()
    }
    const { warnings, ...review } = reviewScannedDocument(lines, segments)
    return {
      status: lines.length > 0 ? 'manual_review' : 'manual_entry',
      format: 'pdf',
      pages: file.numPages,
      pagesWithoutText,
      ...review,
      warnings: pagesWithoutText.length > 0 ? ['pages_without_extractable_text', ...warnings] : warnings,
    }
  } finally {
    await loading.destroy()
  }
}

async function textOf(page: Page, number: number, most: number) {
  const viewport = page.getViewport({ scale: 1 })
  const { items } = await page.getTextContent()
  const lines: RecognisedLine[] = []
  const runs: Run[] = []
  let characters = 0
  let line: string[] = []
  let endsWithSpace = true
  let before: Item | undefined
  const end = () => {
    const text = line.join('').trim()
    if (text) lines.push({ page: number, text })
    line = []
    endsWithSpace = true
  }
  for (const item of items) {
    if (!('str' in item)) continue
    const { str, hasEOL, width, height, transform } = item
    characters += str.length
    if (characters > most) throw new Error('PDF_TEXT_LIMIT')
    const isWhole = !(before && goesOn(before, item))
    if (str) {
      before = item
      if (isWhole && !endsWithSpace && !/^\s/.test(str)) line.push(' ')
      line.push(str)
      endsWithSpace = /\s$/.test(str)
    }
    const [, skew = 0, , , x = 0, y = 0] = transform as number[]
    if (str.trim() && viewport.rotation === 0 && width > 0 && height > 0 && Math.abs(skew) < 0.01) {
      const [left, bottom] = viewport.convertToViewportPoint(x, y) as [number, number]
      const run = { text: layoutText(str), left, right: left + width, top: bottom - height, bottom }
      const last = runs.at(-1)
      if (last && isOneText(last, run)) Object.assign(last, { text: `${last.text}${isWhole ? ' ' : ''}${run.text}`, right: run.right })
      else runs.push(run)
    }
    if (hasEOL) end()
  }
  end()
  const at = (x: number, y: number) => [x / viewport.width, y / viewport.height] as const
  const segments = runs.map(({ text, left, right, top, bottom }): Segment => {
    return { page: number, text, region: [at(left, top), at(right, top), at(right, bottom), at(left, bottom)] }
  })
  return { lines, segments, characters }
}

interface Run {
  text: string
  left: number
  right: number
  top: number
  bottom: number
}

/** Whether a word goes on in the next text. */
function goesOn(before: Item, { str, transform }: Item): boolean {
  const [, , , height = 0, x = 0, y = 0] = transform as number[]
  const [, , , , left = 0, bottom = 0] = before.transform as number[]
  const isTouching = bottom === y && Math.abs(left + before.width - x) < 0.05 * height
  return isTouching && isOneWord(before.str, str)
}

/**
 * Whether a text goes on: some programs place each word by itself. A label and its amount stay two, but the customer's name belongs to its
 * label, also where only that is bold. What stands below is the address then, not the name.
 */
function isOneText(last: Run, next: Run): boolean {
  const height = next.bottom - next.top
  const gap = next.left - last.right
  const isNear = Math.abs(next.bottom - last.bottom) < 0.1 * height && gap > -0.1 * height && gap < 0.65 * height
  return (
    isNear && (last.text === '£' || isAddressed(last.text) || !(last.text.endsWith(':') || /^(?:£|GBP\b|[\d,]+\.\d\d$)/.test(next.text)))
  )
}

/** Whether a page draws nothing. What only prepares a drawing shows nothing, and neither do spaces that the font doesn't have. */
async function isBlank(page: Page, OPS: Library['OPS']): Promise<boolean> {
  const { fnArray, argsArray } = await page.getOperatorList()
  const preparing = new Set([
    OPS.setLineCap,
    OPS.setLineJoin,
    OPS.setLineWidth,
    OPS.setDash,
    OPS.setFont,
    OPS.beginText,
    OPS.endText,
    OPS.setStrokeRGBColor,
    OPS.setFillRGBColor,
    OPS.setGState,
    OPS.setTextRenderingMode,
    OPS.save,
    OPS.restore,
    OPS.moveText,
    OPS.setTextMatrix,
    OPS.setLeading,
    OPS.setCharSpacing,
    OPS.setWordSpacing,
    OPS.dependency,
  ])
  const isSpace = (glyph: unknown) => {
    const { originalCharCode, isInFont } = glyph as { originalCharCode?: number; isInFont?: boolean }
    return typeof glyph === 'number' || (originalCharCode === 32 && isInFont === false)
  }
  return fnArray.every((operator, i) => {
    if (preparing.has(operator)) return true
    const [glyphs] = (argsArray[i] ?? []) as [unknown]
    return operator === OPS.showText && Array.isArray(glyphs) && glyphs.every(isSpace)
  })
}
