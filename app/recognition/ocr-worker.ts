// Reads scanned pages, in a process of its own. Its text is handed to the interpreter of the OCR runtime, which also holds the
// libraries: nothing of the program can be imported here but types.
//
// Requests on standard input: kind (0 PDF, 1 picture), length (32 bits, little-endian), the document. Answers on standard
// output: one line of JSON each. Everything else that anybody prints goes to standard error.
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { parseArgs } from 'node:util'
import type { OcrLine, OcrReply } from './ocr.ts'

const MOST_BYTES = 20_000_000
const MOST_PAGES = 12
const MOST_CHARACTERS = 100_000
const MOST_PIXELS = 24_000_000
/** Of a page that is drawn here, at 200 dots an inch. */
const PAGE_PIXELS = 4_000_000

const { values, positionals } = parseArgs({
  args: process.argv.slice(1),
  allowPositionals: true,
  options: { backend: { type: 'string', default: 'paddle' }, rectify: { type: 'boolean' }, threads: { type: 'string', default: '2' } },
})
const [models] = positionals
if (!models || positionals.length > 1 || !/^(?:paddle|onnx)$/.test(values.backend) || !/^[12]$/.test(values.threads)) {
  throw new Error('Usage: models folder, --backend paddle|onnx, --rectify, --threads 1|2')
}

const reply = process.stdout.write.bind(process.stdout)
process.stdout.write = process.stderr.write.bind(process.stderr)

const load = createRequire(join(dirname(process.execPath), 'worker.js'))
const sharp = load('sharp') as typeof import('sharp').default

interface Picture {
  png: Buffer
  width: number
  height: number
}
type Line = Pick<OcrLine, 'text' | 'score' | 'addressReadings'> & {
  box: { x0: number; y0: number; x1: number; y1: number }
  /** In degrees, clockwise. */
  angle: number
}
type Read = (picture: Picture) => Promise<Line[]>

async function engine(): Promise<Read> {
  const { createWorker, OEM, PSM } = load('tesseract.js') as typeof import('tesseract.js')
  const worker = await createWorker('eng', OEM.LSTM_ONLY, { langPath: join(models!, '4.0.0_best_int'), cacheMethod: 'none' })
  const recognise = async (png: Buffer, mode: string) => {
    await worker.setParameters({ tessedit_pageseg_mode: mode as never, user_defined_dpi: '200' })
    const { data } = await worker.recognize(png, {}, { blocks: true, text: false })
    return cellsOf((data.blocks ?? []).flatMap(({ paragraphs }) => paragraphs.flatMap(({ lines }) => lines.flatMap(wordsOf))))
  }
  return async ({ png }) => {
    // Columns of their own are read better apart, tables line by line. A digit that the two readings disagree on is none.
    const readings = [await recognise(png, PSM.SPARSE_TEXT), await recognise(png, PSM.SINGLE_BLOCK)]
    const [lines = [], others = []] = readings.toSorted((a, b) => amounts(b) - amounts(a))
    return lines.map(line => (others.some(other => contradicts(line, other)) ? { ...line, score: 0 } : line))
  }
}

const amounts = (lines: readonly Line[]) => lines.filter(({ text, score }) => score >= 0.9 && /^[-£(]*\d[\d,]*\.\d\d\)?$/.test(text)).length

const digits = (text: string) => text.replaceAll(/[^\d.]/g, '')
function contradicts({ text, box }: Line, other: Line): boolean {
  const height = box.y1 - box.y0
  const isSamePlace = (['x0', 'x1', 'y1'] as const).every(side => Math.abs(box[side] - other.box[side]) < height)
  return isSamePlace && /\d/.test(text) && digits(text) !== digits(other.text)
}

interface Word {
  text: string
  score: number
  box: Line['box']
  angle: number
}

/** The words of a line, each down to where the line stands, whether its own letters reach below it or not. */
function wordsOf({ words, baseline: { x0, y0, x1, y1 } }: import('tesseract.js').Line): Word[] {
  const slope = (y1 - y0) / (x1 - x0 || 1)
  const angle = (Math.atan(slope) * 180) / Math.PI
  return words.flatMap(({ text, confidence, bbox }) => {
    const box = { ...bbox, y1: y0 + slope * ((bbox.x0 + bbox.x1) / 2 - x0) }
    return text.trim() ? [{ text: text.trim(), score: confidence / 100, box, angle }] : []
  })
}

/** Words that follow each other belong together. After a gap wider than between words, the next column begins. */
function cellsOf(words: readonly Word[]): Line[] {
  const cells: Word[][] = []
  for (const word of words.toSorted((a, b) => a.box.x0 - b.box.x0)) {
    const before = cells.find(cell => {
      const { box } = cell.at(-1)!
      const height = Math.max(word.box.y1 - word.box.y0, box.y1 - box.y0)
      const gap = word.box.x0 - box.x1
      return gap <= 1.1 * height && gap >= -0.3 * height && Math.abs(word.box.y1 - box.y1) <= 0.4 * height
    })
    if (before) before.push(word)
    else cells.push([word])
  }
  return cells.map(cell => {
    const numbers = cell.filter(({ text }) => /\d/.test(text)).map(({ score }) => score)
    const text = cell.map(({ text }) => text).join(' ')
    const score = cell.reduce((sum, { score }) => sum + score, 0) / cell.length
    const [first, last] = [cell[0]!, cell.at(-1)!]
    const [y0, y1] = [Math.min(...cell.map(({ box }) => box.y0)), (first.box.y1 + last.box.y1) / 2]
    return {
      text,
      // In an amount or a date a single wrong digit is as bad as ten.
      score: /^[-£(]*\d/.test(text) ? Math.min(score, ...numbers) : score,
      box: { x0: first.box.x0, x1: last.box.x1, y0, y1 },
      angle: first.angle,
    }
  })
}

// ---- Documents

async function* pagesOf(kind: number, bytes: Buffer): AsyncGenerator<Picture> {
  if (kind === 1) {
    const options = { limitInputPixels: MOST_PIXELS, failOn: 'error' } as const
    const { format, pages = 1 } = await sharp(bytes, options).metadata()
    if (!['jpeg', 'png', 'tiff', 'webp'].includes(format)) throw new Error('UNREADABLE')
    if (pages > MOST_PAGES) throw new Error('PDF_PAGE_LIMIT')
    for (let page = 0; page < pages; page++) {
      const picture = sharp(bytes, { ...options, page })
        .rotate()
        .flatten({ background: 'white' })
      const { data, info } = await picture
        .resize(2000, 2000, { fit: 'inside', withoutEnlargement: true })
        .png()
        .toBuffer({ resolveWithObject: true })
      yield { png: data, width: info.width, height: info.height }
    }
    return
  }
  const root = dirname(load.resolve('pdfjs-dist/package.json'))
  const { getDocument } = (await import(pathToFileURL(join(root, 'legacy/build/pdf.mjs')).href)) as typeof import('pdfjs-dist')
  const { createCanvas } = load('@napi-rs/canvas') as typeof import('@napi-rs/canvas')
  const part = (name: string) => `${join(root, name).replaceAll('\\', '/')}/`
  const loading = getDocument({
    data: Uint8Array.from(bytes),
    useSystemFonts: false,
    enableXfa: false,
    verbosity: 0,
    cMapUrl: part('cmaps'),
    standardFontDataUrl: part('standard_fonts'),
    wasmUrl: part('wasm'),
  })
  try {
    const file = await loading.promise
    if (file.numPages > MOST_PAGES) throw new Error('PDF_PAGE_LIMIT')
    for (let number = 1; number <= file.numPages; number++) {
      const page = await file.getPage(number)
      const { width, height } = page.getViewport({ scale: 1 })
      if (!(width > 0 && height > 0)) throw new Error('UNREADABLE')
      const viewport = page.getViewport({ scale: Math.min(200 / 72, Math.sqrt(PAGE_PIXELS / (width * height))) })
      const canvas = createCanvas(Math.floor(viewport.width), Math.floor(viewport.height))
      await page.render({ canvas: canvas as never, viewport }).promise
      yield { png: canvas.toBuffer('image/png'), width: canvas.width, height: canvas.height }
      page.cleanup()
    }
  } finally {
    await loading.destroy()
  }
}

// ---- Pages

interface Page extends Picture {
  lines: Line[]
}
const letters = (lines: readonly Line[]) => lines.reduce((sum, { text, score }) => sum + (score >= 0.8 ? text.length : 0), 0)

async function turned({ png }: Picture, degrees: number): Promise<Picture> {
  const { data, info } = await sharp(png).rotate(degrees, { background: 'white' }).png().toBuffer({ resolveWithObject: true })
  return { png: data, width: info.width, height: info.height }
}

/** By how many degrees a page lies askew, where most of its longer lines agree. */
function angleOf(lines: readonly Line[], width: number): number {
  const long = lines.filter(({ score, box }) => score >= 0.9 && box.x1 - box.x0 > 0.09 * width)
  const angles = long.map(({ angle }) => angle).toSorted((a, b) => a - b)
  const half = angles.length >> 1
  const median = angles.length % 2 ? angles[half]! : (angles[half - 1]! + angles[half]!) / 2
  const agreeing = angles.filter(angle => Math.abs(angle - median) <= 1)
  return angles.length >= 3 && agreeing.length * 3 >= angles.length * 2 && Math.abs(median) <= 7 ? median : 0
}

/** Reads a page upright and level: what stands on one printed line must be found at one height. */
async function readPage(read: Read, picture: Picture, isFirst: boolean): Promise<Page> {
  let page: Page = { ...picture, lines: await read(picture) }
  // A sheet that lay sideways or upside down in the scanner gives hardly a word.
  if (letters(page.lines) < 20) {
    for (const degrees of [90, 270, 180]) {
      const other = await turned(picture, degrees)
      const lines = await read(other)
      if (letters(lines) > letters(page.lines) + 20) page = { ...other, lines }
    }
  }
  const angle = angleOf(page.lines, page.width)
  if (Math.abs(angle) < 0.2) return page
  const level = await turned(page, -angle)
  const lines = await read(level)
  return { ...level, lines: isFirst && Math.abs(angle) >= 1 ? await confirmAddress(read, page, lines) : lines }
}

async function answer(read: Read, kind: number, bytes: Buffer): Promise<OcrReply> {
  const lines: OcrLine[] = []
  const pagesWithoutText: number[] = []
  let characters = 0
  let number = 0
  for await (const picture of pagesOf(kind, bytes)) {
    const page = await readPage(read, picture, ++number === 1)
    const found = page.lines.filter(({ text }) => text)
    if (found.length === 0) pagesWithoutText.push(number)
    for (const { text, score, box, addressReadings } of found) {
      characters += text.length
      if (characters > MOST_CHARACTERS) throw new Error('PDF_TEXT_LIMIT')
      const at = (x: number, y: number) => [fraction(x / page.width), fraction(y / page.height)] as const
      const region = [at(box.x0, box.y0), at(box.x1, box.y0), at(box.x1, box.y1), at(box.x0, box.y1)]
      lines.push({ page: number, text, score, region, ...(addressReadings && { addressReadings }) })
    }
  }
  return { pages: number, pagesWithoutText, lines, ...(values.rectify && { rectified: true }) }
}
const fraction = (value: number) => Math.min(1, Math.max(0, value))

// ---- A house number whose first digit was read as a letter, which happens on pages that lie askew

const ADDRESS = /^((?:(?:customer|buyer|client)(?:['’]s)?|bill(?:ed)?[ -]to) (?:billing |postal )?address ?: ?)(.*)$/i
const INVOICE = /^(?:(?:VAT|tax|sales|commercial) )?invoice$/i

/** The one address of a buyer among lines, if it was read well. */
function addressOf(lines: readonly Line[]) {
  const found = lines.flatMap(line => {
    const [, label = '', value] = ADDRESS.exec(line.text) ?? []
    return value === undefined ? [] : [{ line, label, value }]
  })
  return found.length === 1 && found[0]!.line.score >= 0.95 ? found[0] : undefined
}

/** Takes a digit for a letter only where the line alone and the level page both say so. */
async function confirmAddress(read: Read, page: Page, level: Line[]): Promise<Line[]> {
  const first = addressOf(page.lines)
  const isInvoice = page.lines.some(({ text, score }) => score >= 0.9 && INVOICE.test(text))
  if (!first || !isInvoice || first.value.length > 240 || !/^[IlO]\d{1,4}\s/.test(first.value)) return level
  const expected = first.label + (first.value.startsWith('O') ? '0' : '1') + first.value.slice(1)
  const again = addressOf(level)
  if (again?.line.text !== expected) return level

  const { x0, y0, x1, y1 } = first.line.box
  const more = Math.round((y1 - y0) * 0.4)
  const [left, top] = [Math.max(0, x0 - more), Math.max(0, y0 - more)]
  const size = { width: Math.min(page.width, x1 + more) - left, height: Math.min(page.height, y1 + more) - top }
  const crop = await sharp(page.png)
    .extract({ left, top, ...size })
    .normalise()
    .png()
    .toBuffer()
  const alone = addressOf(await read({ png: crop, ...size }))
  const reading = ({ text, score }: Line) => ({ text, score })
  const corrected: Line =
    alone?.line.text === expected
      ? {
          ...again.line,
          score: Math.min(first.line.score, alone.line.score, again.line.score),
          addressReadings: { original: reading(first.line), crop: reading(alone.line), deskewed: reading(again.line) },
        }
      : { ...again.line, ...reading(first.line) }
  return level.map(line => (line === again.line ? corrected : line))
}

// ---- Requests, one after another

const input = process.stdin[Symbol.asyncIterator]() as AsyncIterator<Buffer>
let rest: Buffer = Buffer.alloc(0)

/** The next bytes; fewer where the input ends. */
async function take(size: number): Promise<Buffer> {
  const parts = [rest]
  let { length } = rest
  while (length < size) {
    const { done, value } = await input.next()
    if (done) break
    parts.push(value)
    length += value.length
  }
  const all = Buffer.concat(parts)
  rest = all.subarray(size)
  return all.subarray(0, size)
}

async function request(): Promise<{ kind: number; bytes: Buffer } | undefined> {
  const header = await take(5)
  if (header.length === 0) return undefined
  const [kind = 2, size] = [header[0], header.length === 5 ? header.readUInt32LE(1) : 0]
  const isValid = kind <= 1 && size >= 1 && size <= MOST_BYTES
  const bytes = isValid ? await take(size) : header
  if (!isValid || bytes.length < size) throw new Error('INVALID_OCR_REQUEST')
  return { kind, bytes }
}

let read: Read | undefined
try {
  for (let next = await request(); next; next = await request()) {
    const { kind, bytes } = next
    read ??= await engine()
    const result = await answer(read, kind, bytes).catch(({ message }: Error): OcrReply => {
      return { error: message === 'PDF_PAGE_LIMIT' || message === 'PDF_TEXT_LIMIT' ? message : 'UNREADABLE' }
    })
    await new Promise(done => reply(`${JSON.stringify(result)}\n`, done))
  }
  process.exit(0)
} catch (error) {
  const { name, message } = error as Error
  process.stderr.write(`${name}: ${message.slice(0, 240)}\n`, () => process.exit(1))
}
