// Small traders write the number of an invoice into its title: "Invoice 1042". Such a title becomes a label with its value, which is
// then read like all others.
import type { RecognisedLine, Segment } from '../shared/document-preview.ts'
import { invoiceNumber, layoutText } from './labels.ts'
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

/** The lines and texts of a document whose title has a number, with a label for that; nothing where there is no such title. */
export function withLabelledTitle(
  lines: readonly RecognisedLine[],
  segments: readonly Segment[],
): { lines: RecognisedLine[]; segments: Segment[] } | undefined {
  const isTitle = ({ page, text }: RecognisedLine) => page === 1 && numberOf(text) !== null
  const [title, ...others] = new Set(segments.filter(isTitle).map(({ text }) => layoutText(text)))
  const isOnTop = () => aboveItems(positionedRows(segments)).some(row => row.some(({ text }) => text === title))
  if (!title || others.length > 0 || !isOnTop() || lines.some(({ text }) => ABOUT_INVOICE.test(text.trim()))) return undefined

  const text = `Invoice number: ${numberOf(title)}`
  return {
    segments: segments.map(segment => (isTitle(segment) ? { ...segment, text } : segment)),
    lines: lines.flatMap(line => {
      const parts = line.page === 1 ? layoutText(line.text).split(title) : []
      return parts.length === 2 ? [parts[0]!, text, parts[1]!].map(part => ({ page: 1, text: part.trim() })) : [line]
    }),
  }
}
