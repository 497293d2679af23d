// Invoices print much of what they say in columns. What stands below or beside its label becomes a line with that label here, so that
// everything is read, and proven, in the same way.
import type { PreviewField, RecognisedLine, Segment } from '../shared/document-preview.ts'
import { valid as isMailbox } from '../shared/email-address.ts'
import {
  BUYER,
  buyerAddress,
  contactText,
  endsWithBillingPostcode,
  endsWithPostcode,
  invoiceNumber,
  isBuyerName,
  isBuyerNameLine,
  isInvoiceHeading,
  isStreetLine,
  rules,
  separateFields,
} from './labels.ts'
import { digitalInvoiceDate, suggestion } from './readings.ts'
import { aboveItems, type Cell, composed, itemColumns, layoutText, positionedRows, type Row, textOf } from './rows.ts'

// ---- Words

const isBuyerHeading = (text: string) => new RegExp(`^${BUYER} ?:?$`, 'i').test(text)
const isBillTo = (text: string) => /^bill(?:ed)?[ -]to ?:?$/i.test(text)

interface Kind {
  cell: RegExp
  line: string
  /** How far to the right its value may begin. */
  reach: number
  read(text: string): unknown
}
const british = (text: string) => digitalInvoiceDate(text, true)
const KINDS: readonly Kind[] = [
  { cell: /^invoice (?:number|no\.?) ?:?$|^invoice ?# ?:?$/i, line: 'Invoice number: ', reach: 0.32, read: invoiceNumber },
  { cell: /^(?:invoice date|date of issue|issued on) ?:?$/i, line: 'Invoice date: ', reach: 0.76, read: british },
  { cell: /^(?:due date|payment due(?: date)?|pay by) ?:?$/i, line: 'Due date: ', reach: 0.76, read: british },
]
const [REFERENCE] = KINDS as [Kind, ...Kind[]]

const NEXT_HEADER =
  /^(?:(?:invoice|order|purchase order|po|quote|account|customer) (?:number|no\.?|reference|date)|due date|payment due(?: date)?) ?:?$/i
const isNextHeader = (text: string) => NEXT_HEADER.test(text)

const OTHER_BLOCK =
  /^(?:ship(?:ped)? to|deliver(?:ed|y)? to|(?:shipping|delivery) (?:address|details)|return (?:address|details)|seller|supplier|vendor|merchant|sold by|remit to|payment(?: terms| details)?|invoice details|description|notes?)(?: ?:.*)?$/i
const CONTACT_END =
  /^(?:sub ?total|total|grand total|invoice total|net|vat|tax|amounts?|balance|payment|due|description|items?|quantity|unit price|rate|order|reference|terms|thank you|page)\b/i
const METADATA =
  /^(?:order|purchase order|po|delivery|despatch|dispatch|work|job|site|service|payment|paid|due|bill to|billed to|ship to|supplier|seller|vendor|customer|buyer)\b/i
const SELLER_STOP = /^(?:remit to|payee|bank details|payment (?:details|address)|ship(?:ped)? to|shipping address)/i

/** What belongs to an order or a payment, not to the invoice above it. */
export const isMetadata = (text: string) => METADATA.test(text)

const INVOICE_CODE = /^inv-[a-z\d][a-z\d/-]{0,43}$/i
export const isReferenceAnchor = (text: string) => REFERENCE.cell.test(text) || rules.reference[0].test(text) || INVOICE_CODE.test(text)

const PLACE = String.raw`\p{L}[\p{L}\p{M} .'’()-]{1,50}`
const isLocality = (text: string) => new RegExp(String.raw`^${PLACE}, *${PLACE}$`, 'u').test(text)
const withoutEmailLabel = (text: string) => text.replace(/^e[- ]?mail ?: ?/i, '')

// ---- Labels with their values beside them

/** The lines of a document, those of the first page in which columns ran together told anew. */
export function invoiceLayoutFields(lines: readonly RecognisedLine[], segments: readonly Segment[]): RecognisedLine[] {
  const rows = positionedRows(segments)
  const replaced = new Set<string>()
  const found: string[] = []
  const headings: { row: number; cell: Cell }[] = []
  const above = new Set(aboveItems(rows))

  for (const [i, row] of rows.entries()) {
    const [first, second] = row
    if (first && second && row.length === 2 && first.bottom < 0.65 && above.has(row) && second.left - first.right >= 0.09) {
      if (separateFields(first.text, second.text)) {
        replaced.add(`${first.text} ${second.text}`).add(`${second.text} ${first.text}`)
        found.push(first.text, second.text)
      }
    }
    const sellers = row.some(({ text }) => isBuyerHeading(text)) ? row.filter(({ text }) => rules.supplier[0].test(text)) : []
    if (sellers.length > 0) {
      replaced.add(textOf(row))
      found.push(...sellers.map(({ text }) => text))
    }
    for (const [at, cell] of row.entries()) {
      if (isBuyerHeading(cell.text)) headings.push({ row: i, cell })
      const kind = KINDS.find(kind => kind.cell.test(cell.text))
      if (!kind) continue
      const after = row.slice(at + 1)
      const end = after.findIndex(({ text }) => isNextHeader(text) || KINDS.some(other => other.cell.test(text)))
      const [value, ...others] = end < 0 ? after : after.slice(0, end)
      const distance = (value?.left ?? 0) - cell.right
      if (!value || others.length > 0 || distance < -0.002 || distance > kind.reach || kind.read(value.text) === null) continue
      // A buyer's heading has its value below, whatever else its line was read with.
      if (at === 0 || isBuyerHeading(textOf(row.slice(0, at)))) replaced.add(textOf(row))
      found.push(kind.line + value.text)
    }
  }
  const [heading, ...more] = headings
  if (heading && more.length === 0) found.push(...buyer(rows, heading.row, heading.cell))
  return [...lines.filter(({ page, text }) => page !== 1 || !replaced.has(layoutText(text))), ...found.map(composed)]
}

// ---- The buyer below their heading

interface Block {
  entries: string[]
  /** What stands right below it. */
  next: Row | undefined
}

function blockBelow(rows: readonly Row[], at: number, heading: Cell): Block {
  const entries: string[] = []
  let last = heading
  for (const row of rows.slice(at + 1, at + 8)) {
    const [cell, ...others] = row.filter(({ left }) => Math.abs(left - heading.left) <= 0.018)
    const ends = { entries, next: row }
    if (!cell || others.length > 0) return ends
    const { text, bottom } = cell
    const email = withoutEmailLabel(text)
    const isFar = bottom - heading.bottom > 0.18 || bottom - last.bottom > Math.max(0.012, 1.9 * Math.max(cell.height, last.height))
    const isOther = isNextHeader(text) || isBuyerHeading(text) || OTHER_BLOCK.test(text) || CONTACT_END.test(text)
    if (isFar || isOther || !(contactText(text) || isMailbox(email))) return ends
    entries.push(isMailbox(email) ? email : text)
    last = cell
    if (endsWithBillingPostcode(text) && isBuyerName(entries[0] ?? '')) return { entries, next: undefined }
  }
  return { entries, next: undefined }
}

function buyer(rows: readonly Row[], at: number, heading: Cell): string[] {
  const { entries, next } = blockBelow(rows, at, heading)
  return [...(nameAndAddress(entries) ?? []), ...(isBillTo(heading.text) ? billTo(entries, next, heading) : [])]
}

/** A name above or below its address, where a postcode tells which is which. */
function nameAndAddress(entries: readonly string[]): string[] | undefined {
  if (entries.length < 2 || entries.length > 6) return undefined
  const [first = '', second = ''] = entries
  const last = entries.at(-1) ?? ''
  const between = entries.slice(1, -1)
  const hasAddress = isStreetLine(second) || (entries.length > 2 && between.every(text => /\p{L}/u.test(text) && !endsWithPostcode(text)))
  const isNamed = isBuyerNameLine(first) || (entries.length > 2 && isBuyerName(first) && !isStreetLine(first.split(' ').at(-1) ?? ''))
  const nameFirst = isNamed && hasAddress && endsWithBillingPostcode(last)
  const addressFirst = isStreetLine(first) && endsWithPostcode(entries.at(-2) ?? '') && isBuyerNameLine(last) && last.includes(' ')
  if (!nameFirst && !addressFirst) return undefined
  const address = (nameFirst ? entries.slice(1) : entries.slice(0, -1)).join(', ')
  return contactText(address) ? [`Bill to: ${nameFirst ? first : last}`, `Customer address: ${address}`] : undefined
}

/** What can be said of a buyer whose address has no postcode. */
function billTo(entries: readonly string[], next: Row | undefined, heading: Cell): string[] {
  const [first = ''] = entries
  const last = entries.at(-1) ?? ''
  const email = isMailbox(last) ? last : undefined
  const lines = entries.slice(1, email && entries.length > 1 ? -1 : undefined)
  const columns = next && itemColumns(next)
  const hasItems = columns !== undefined && columns.description.bottom - heading.bottom <= 0.2
  const isPartial = lines.length >= 2 && lines.length <= 5 && isLocality(lines.at(-1) ?? '') && lines.every(line => buyerAddress(line))
  const isName = isBuyerNameLine(first)
  const found: string[] = []
  if (isName && ((email && entries.length === 2) || (hasItems && (isPartial || entries.length === 1)))) {
    found.push(`Bill to: ${first}`)
    if (isPartial) found.push(`Customer address: ${lines.join(', ')}`)
  }
  if (email && (entries.length === 1 || (isName && (entries.length === 2 || (hasItems && isPartial)))))
    found.push(`Customer email: ${email}`)
  return found
}

// ---- What an invoice says at its top without a label

/** A date beside the invoice's number, given the rows of its first page. */
export function invoiceHeaderDate(rows: readonly Row[]): PreviewField {
  const header = aboveItems(rows).filter(([first]) => first && first.bottom < 0.65)
  const cells = header.flat()
  const references = cells.filter(({ text }) => isReferenceAnchor(text))
  const isBeside = (one: Cell, other: Cell) => Math.max(one.left - other.right, other.left - one.right) < 0.035
  const found = header.flatMap((row): string[] => {
    const date = row.find(
      cell =>
        /^date(?::|\s|$)/i.test(cell.text) &&
        references.some(reference => {
          const [upper, lower] = [reference.bottom, cell.bottom].toSorted((a, b) => a - b) as [number, number]
          const isBetween = (other: Cell) => upper < other.bottom && other.bottom < lower && isMetadata(other.text) && isBeside(other, cell)
          return isBeside(reference, cell) && lower - upper < 0.12 && !cells.some(isBetween)
        }),
    )
    if (!date) return []
    const own = /^date[:\s]\s*(\d.*)$/i.exec(date.text)?.[1]
    if (own) return [own]
    const [value, ...others] = row.slice(row.indexOf(date) + 1)
    const distance = (value?.left ?? 1) - date.right
    return value && others.length === 0 && distance >= -0.002 && distance <= 0.24 ? [value.text] : []
  })
  return suggestion(
    found.map(value => composed(`Invoice date: ${value}`)),
    rules.issuedOn,
  )
}

const SELLER = /^\p{L}[\p{L}\p{M}\d &.,'’()-]*$/u

/** Whose name stands with street and postcode above the buyer's. */
export function invoiceSeller(rows: readonly Row[]): string | undefined {
  const at = rows.findIndex(row => row.some(({ text }) => isBuyerHeading(text)))
  const heading = rows[at]?.find(({ text }) => isBuyerHeading(text))
  if (!heading || at < 3) return undefined
  const column = rows.slice(0, at).flatMap(row => row.find(({ left }) => Math.abs(left - heading.left) < 0.025) ?? [])
  const end = column.findIndex(({ text }) => SELLER_STOP.test(text))
  const cells = end < 0 ? column : column.slice(0, end)
  const names = new Set(
    cells.slice(0, -2).flatMap((name, i) => {
      const [street, town] = cells.slice(i + 1) as [Cell, Cell]
      const isSeller =
        town.bottom - name.bottom <= 0.08 &&
        name.text.length <= 120 &&
        SELLER.test(name.text) &&
        !isInvoiceHeading(name.text) &&
        !OTHER_BLOCK.test(name.text) &&
        isStreetLine(street.text) &&
        endsWithPostcode(town.text)
      return isSeller ? [name.text] : []
    }),
  )
  const [name] = names
  return names.size === 1 ? name : undefined
}
