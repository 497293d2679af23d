// Small traders write more into the title of an invoice than that it is one. "Invoice 1042" becomes a label with its value, and "Rowan
// Garden Care – INVOICE" a name and a title. Both are then read like all others.
import type { RecognisedLine, Region, Segment } from '../shared/document-preview.ts'
import { invoiceNumber, isInvoiceHeading, layoutText, onPage } from './labels.ts'
import { aboveItems } from './layout.ts'
import { positionedRows } from './rows.ts'

const TITLE = /^(?:(?:VAT|tax|sales) )?invoice(?: ?[:–-] ?| )(\S+)$/i
/** What an invoice is for, and not its number: a year, or a day of it. */
const TIME = /^(?:20[0-4]\d|(?:0?[1-9]|[12]\d|3[01])[-/](?:0?[1-9]|1[0-2]))$/
/** Letters, and what is sent about payments, name invoices, too. */
const ABOUT_INVOICE = /^(?:(?:dear|hello|hi)\b|(?:.{0,40} )?(?:statement|reminder|remittance|payment advice) ?:?$)/i

const numberOf = (text: string) => {
  const number = TITLE.exec(layoutText(text))?.[1] ?? ''
  return TIME.test(number) ? null : invoiceNumber(number)
}

interface Read {
  lines: RecognisedLine[]
  segments: Segment[]
}

/** The lines and texts of a document with a title that is read like those of others; nothing where it has none. */
export const withPlainTitle = (lines: readonly RecognisedLine[], segments: readonly Segment[]): Read | undefined =>
  withLabelledTitle(lines, segments) ?? withOwnTitle(lines, segments)

/** With a label for the number in the title. */
function withLabelledTitle(lines: readonly RecognisedLine[], segments: readonly Segment[]): Read | undefined {
  const isTitle = ({ page, text }: RecognisedLine) => page === 1 && numberOf(text) !== null
  const [title, ...others] = new Set(segments.filter(isTitle).map(({ text }) => layoutText(text)))
  const isOnTop = () => aboveItems(positionedRows(segments)).some(row => row.some(({ text }) => text === title))
  if (!title || others.length > 0 || !isOnTop() || lines.some(({ text }) => ABOUT_INVOICE.test(text.trim()))) return undefined

  const number = numberOf(title)
  const text = `Invoice number: ${number}`
  return {
    segments: segments.map(segment => (isTitle(segment) ? { ...segment, text } : segment)),
    lines: lines.flatMap(line => {
      const parts = line.page === 1 ? layoutText(line.text).split(title) : []
      return parts.length === 2 ? [parts[0]!, text, parts[1]!].map(part => ({ page: 1, text: part.trim() })) : [line]
    }),
  }
}

const TOP = 12
/** With a small letter it is the end of a sentence: "please pay this invoice". */
const NAME_AND_TITLE = /^(\p{Lu}.{1,80}?)(?: ?[-–—|·:] ?| )((?:(?:VAT|TAX|Tax|SALES|Sales) )?(?:INVOICE|Invoice))$/u

/** With the name of the seller and the title apart. */
function withOwnTitle(lines: readonly RecognisedLine[], segments: readonly Segment[]): Read | undefined {
  const top = onPage(lines, 1).slice(0, TOP)
  // Beside anything else, such as a telephone number, the title is a text of its own.
  const titles = onPage(segments, 1).flatMap(({ text }) => (isInvoiceHeading(layoutText(text)) ? [layoutText(text)] : []))
  const parts = (text: string) => {
    const line = layoutText(text)
    const [, ...found] = NAME_AND_TITLE.exec(line) ?? []
    const apart = titles.find(title => line.endsWith(` ${title}`))
    if (found.length > 0) return found
    return apart === undefined ? undefined : [line.slice(0, -apart.length - 1), apart]
  }
  const [title, ...others] = top.filter(({ text }) => parts(text))
  if (!title || others.length > 0 || lines.some(({ text }) => isInvoiceHeading(text) || ABOUT_INVOICE.test(text.trim()))) return undefined
  const isTitle = ({ page, text }: RecognisedLine) => page === 1 && layoutText(text) === layoutText(title.text)
  return {
    lines: lines.flatMap(line => (line === title ? parts(line.text)!.map(text => ({ ...line, text })) : [line])),
    segments: segments.flatMap(segment => (isTitle(segment) ? parted(segment, parts(segment.text)!) : [segment])),
  }
}

/** A text in two, with the gap between them that columns have. */
function parted({ region, text, ...segment }: Segment, [first = '', last = '']: readonly string[]): Segment[] {
  const [[left, top] = [0, 0], [right] = [0], [, bottom] = [0, 0]] = region
  const at = (share: number) => left + (right - left) * share
  const box = (from: number, to: number): Region => [
    [from, top],
    [to, top],
    [to, bottom],
    [from, bottom],
  ]
  return [
    { ...segment, text: first, region: box(left, at((0.75 * first.length) / text.length)) },
    { ...segment, text: last, region: box(at(1 - last.length / text.length), right) },
  ]
}
