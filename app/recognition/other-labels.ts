// What else programs call the parts of an invoice, and where else they put them. This is asked only for what the usual labels
// didn't tell, so nothing that they say is read otherwise.
import type { PreviewField, PreviewFields, RecognisedLine, Segment } from '../shared/document-preview.ts'
import { valid } from '../shared/email-address.ts'
import {
  endsWithPostcode,
  invoiceNumber,
  isAddressed,
  isBuyerHeading,
  isBuyerName,
  isInvoiceHeading,
  isItemsHeading,
  isStreet,
  layoutText,
  onPage,
  RULES,
} from './labels.ts'
import { aboveItems, blockBelow, buyerLines, composed, crossing, hasAddressBelow, OTHER_BLOCK } from './layout.ts'
import { type LabelRule, suggestion, ukDate } from './readings.ts'
import { type Cell, phrasesOf, positionedRows, type Row, runsOf, textOf } from './rows.ts'

const NUMBER = /^(?:(?:tax )?inv(?:oice)?\.? ?(?:(?:number|num|no|nr|ref(?:erence)?|id)\b\.?|#)|#(?= ?INV-))/i
const DATE =
  /^(?:invoice ?\/ ?tax date|(?:invoice|issue|billing|invoice and supply) date|date (?:of (?:issue|invoice)|issued)|issued(?: on)?\b|invoiced(?: on)?\b)(?: ?\/ ?tax point)?/i
const DUE = /^(?:due(?: (?:date|on|by))?\b|date due|payment due(?: (?:date|on|by))?\b|(?:please )?pay(?:ment)? by\b|payable by\b)/i

const VALUES = [
  { field: 'reference', label: 'Invoice number', words: NUMBER, read: invoiceNumber },
  { field: 'issuedOn', label: 'Invoice date', words: DATE, read: ukDate },
  { field: 'dueOn', label: 'Due date', words: DUE, read: ukDate },
] as const

/** How this program and apps on phones number invoices, which need no label then: somebody may have nothing left but the PDFs. */
const OWN_NUMBER = /^(?:INV-?|B-[A-Z\d]{1,12}-)\d+$/

const SELLER = /^(?:(?:invoice )?from|seller|supplier|vendor|our details)\s*:?$/i
const TITLE = /^(?:(?:VAT|tax|sales) )?invoice\b/i
/** Of several invoices. "Statement Homes Ltd" is a customer. */
const STATEMENT = /^(?:.{0,40} )?statement(?:$|\W*\d| ?[^\w\s]| (?:as|balance|date|for|from|no|number|of|page|period|summary|to|total)\b)/i

/** Some write statements for others: "Drafting statement 40.00". */
const PRICE = /\d\.\d\d(?!\d)/

export function readOtherLabels(fields: PreviewFields, lines: readonly RecognisedLine[], segments: readonly Segment[]): PreviewFields {
  const first = onPage(lines, 1)
  // The title may share its line with the seller's name.
  const isInvoice = fields.reference.status === 'suggested' || first.some(({ text }) => TITLE.test(text))
  if (!isInvoice || first.some(({ text }) => STATEMENT.test(text) && !PRICE.test(text))) return fields
  const rows = positionedRows(segments)
  const header = aboveItems(rows)
  const texts = rows.map(phrasesOf)
  /** Several texts side by side are no value of the first one's label. A file may hold only some of a row as one line. */
  const joined = new Set(rows.flatMap(runsOf))
  const isUntold = ({ status, evidence }: PreviewField) =>
    status === 'missing' ||
    (status === 'ambiguous' && evidence.every(({ raw, parsed, text }) => !raw || (parsed === null && joined.has(layoutText(text)))))
  const orElse = (field: PreviewField, rule: LabelRule, found: readonly string[]) => {
    const other = isUntold(field) ? suggestion(found.map(composed), rule) : field
    return other.status === 'missing' ? field : other
  }

  const told = VALUES.map(({ field, label, words, read }) => {
    const found = texts.flatMap((row, i) => row.flatMap((_, at) => valueOf(texts, i, at, words, read)))
    if (field === 'reference' && found.length === 0) found.push(...numberOfTitle(texts))
    return [
      field,
      orElse(
        fields[field],
        RULES[field],
        found.map(value => `${label}: ${value}`),
      ),
    ] as const
  })
  const buyer = buyerFrom(rows)
  const customer = orElse(fields.customer, RULES.customer, buyer)
  return {
    ...fields,
    ...Object.fromEntries(told),
    customer,
    customerAddress: orElse(fields.customerAddress, RULES.customerAddress, buyer),
    customerEmail: orElse(fields.customerEmail, RULES.customerEmail, buyer),
    supplier: orElse(fields.supplier, RULES.supplier, sellerFrom(header, customer)),
  }
}

// ---- A label and its value: on one line, beside it or below

function valueOf(rows: readonly Row[], i: number, at: number, words: RegExp, read: (text: string) => string | null): string[] {
  const cell = rows[i]![at]!
  // A word in the middle of a text that is spaced widely is no label.
  if (at > 0 && cell.left - rows[i]![at - 1]!.right < 1.4 * cell.height) return []
  const label = words.exec(cell.text)?.[0] ?? (isShort(rows, i, cell, words) ? cell.text : undefined)
  if (label === undefined) return []
  const rest = cell.text.slice(label.length).trim()
  const value = rest.replace(/^:\s*/, '')
  const isApart = label.endsWith('#') || /^[:\s]/.test(cell.text.slice(label.length))
  if (value) return isApart && read(value) !== null ? [value] : []
  const beside = rows[i]![at + 1]
  if (beside && beside.left - cell.right <= 0.32 && read(beside.text) !== null) return [beside.text]
  const [below, next] = column(rows.slice(i + 1), cell)
  if (!below || below.bottom - cell.bottom > 3 * cell.height || read(below.text) === null) return []
  // A list of invoices isn't one.
  const isList = next && next.bottom - below.bottom <= 3 * cell.height && read(next.text) !== null
  return isList ? [] : [below.text]
}

const SHORT_NUMBER = /^(?:(?:no|number)\b\.? ?:? ?|# ?)(\S+)$/i

/** "INVOICE" and below or beside it "No. 1042". */
function numberOfTitle(rows: readonly Row[]): string[] {
  return rows.flatMap((row, i) =>
    row.flatMap((title, at) => {
      if (!isInvoiceHeading(title.text)) return []
      const below = column(rows.slice(i + 1), title)[0]
      const near = below && below.bottom - title.bottom <= 3 * title.height ? [below, row[at + 1]] : [row[at + 1]]
      const numbers = near.flatMap(cell => invoiceNumber(SHORT_NUMBER.exec(cell?.text ?? '')?.[1] ?? '') ?? [])
      return below && OWN_NUMBER.test(below.text) ? [below.text] : numbers
    }),
  )
}

/** "Invoice" and "Date" are enough where they stand together, in a heading or one above the other. Over what was sold, it is the day of that. */
function isShort(rows: readonly Row[], i: number, cell: Cell, words: RegExp): boolean {
  const near = rows
    .slice(Math.max(0, i - 6), i + 7)
    .flat()
    .filter(({ left, right }) => Math.min(Math.abs(left - cell.left), Math.abs(right - cell.right)) <= 0.01)
    .filter(({ bottom }) => Math.abs(bottom - cell.bottom) <= 3 * cell.height)
  if (words === NUMBER) return /^invoice ?:?$/i.test(cell.text) && near.some(({ text }) => /^(?:invoice )?date ?:?$/i.test(text))
  const others = isItemsHeading(textOf(rows[i]!)) ? rows[i]! : [...near, ...rows[i]!]
  return (
    words === DATE &&
    /^date ?:?$/i.test(cell.text) &&
    others.some(({ text }) => NUMBER.test(text) || OWN_NUMBER.test(text) || /^invoice$/i.test(text))
  )
}

/** What stands under a text: each begins, ends or is centred where the text does. */
function column(rows: readonly Row[], { left, right }: Cell): Cell[] {
  const isUnder = (cell: Cell) =>
    [cell.left - left, cell.right - right, (cell.left + cell.right - left - right) / 2].some(apart => Math.abs(apart) <= 0.008)
  return rows
    .slice(0, 12)
    .flatMap(row => row.find(cell => cell.left < right && cell.right > left) ?? [])
    .filter((cell, i) => i > 0 || isUnder(cell))
}

// ---- Who

function buyerFrom(rows: readonly Row[]): string[] {
  const headings = (is: (text: string) => boolean) =>
    rows.flatMap((row, i) => row.filter(({ text }) => is(text)).map(heading => ({ heading, i })))
  const usual = headings(isBuyerHeading)
  const [found, second] = usual.length > 0 ? usual : headings(isAddressed)
  if (second) return []
  if (!found) return buyerAfterLabel(rows)
  const { heading, i } = found
  const below = crossing(rows.slice(i + 1), heading)
  const lines = buyerLines(heading, below, true)
  const { block } = blockBelow(heading, below)
  if (block.length === 0) return hasAddressBelow(heading, below) ? [] : buyerBeside(rows, rows[i]!, heading, usual.length > 0)
  const after = below[block.length]?.find(({ left }) => Math.abs(left - heading.left) <= 0.018)
  const hasEmail = lines.length > 0 && after && valid(after.text) && endsWithPostcode(block.at(-1) ?? '')
  return hasEmail ? [...lines, `Customer email: ${after.text}`] : lines
}

/**
 * "To:" with name and address beside it; or the name alone on a slip at the end, with the address where the letter's window is. On such a
 * slip, "To:" is whoever gets the money.
 */
function buyerBeside(rows: readonly Row[], row: Row, heading: Cell, isCustomer: boolean): string[] {
  const header = aboveItems(rows)
  const name = phrasesOf(row).find(({ left }) => left >= heading.right)
  if (!name || !(isCustomer || header.includes(row))) return []
  const found = header.flatMap((row, i) =>
    phrasesOf(row).flatMap(cell => {
      const lines = cell.text === name.text ? buyerLines(cell, [[cell], ...header.slice(i + 1)], false) : []
      return lines.length > 0 ? [lines] : []
    }),
  )
  return found.length === 1 ? found[0]! : []
}

const BUYER_AND_NAME = /^(?:(?:invoiced?|bill(?:ed)?|sold) to|to|customer|client) ?: ?(\S.*)$/i

/** "To: Jane Smith", with the address below. */
function buyerAfterLabel(rows: readonly Row[]): string[] {
  const found = rows.flatMap((row, i) =>
    phrasesOf(row).flatMap(cell => {
      const text = BUYER_AND_NAME.exec(cell.text)?.[1]
      return text ? [{ name: { ...cell, text }, i }] : []
    }),
  )
  const [buyer, second] = found
  return buyer && !second ? buyerLines(buyer.name, [[buyer.name], ...rows.slice(buyer.i + 1)], false) : []
}

const COMPANY = /\b(?:ltd|limited|llp|plc|cic|& co|& sons|company|group|services)\.?$/i

/** The one company with a British address at the top that isn't the customer. */
function sellerFrom(header: readonly Row[], customer: PreviewField): string[] {
  const [from, second] = header.flatMap((row, i) => row.filter(({ text }) => SELLER.test(text)).map(heading => ({ heading, i })))
  if (from && !second) {
    const { block } = blockBelow(from.heading, header.slice(from.i + 1))
    const [name, street] = block
    return name && street && isBuyerName(name) && isStreet(street) && block.some(endsWithPostcode) ? [`Seller: ${name}`] : []
  }
  // Without a customer, the company could be the one that the invoice was sent to.
  if (customer.status !== 'suggested') return []
  /** What stands below another text belongs to that, perhaps as the place that something was delivered to. */
  const isFirst = (name: Cell, above: readonly Row[]) => {
    const before = crossing(above, name)
      .at(-1)
      ?.findLast(({ left }) => left <= name.left + 0.018)
    return !before || isInvoiceHeading(before.text) || name.bottom - before.bottom > 1.9 * Math.max(name.height, before.height)
  }
  const names = header.flatMap((row, i) =>
    phrasesOf(row).flatMap(name => {
      if (!isFirst(name, header.slice(0, i))) return []
      if (!COMPANY.test(name.text) || !isBuyerName(name.text) || OTHER_BLOCK.test(name.text) || isInvoiceHeading(name.text)) return []
      const { block } = blockBelow(name, header.slice(i + 1))
      return block.slice(0, 5).some(endsWithPostcode) ? [name.text] : []
    }),
  )
  const others = new Set(names.filter(name => name !== customer.value))
  return others.size === 1 ? [`Seller: ${[...others][0]}`] : []
}
