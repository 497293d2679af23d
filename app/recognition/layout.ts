// Invoices print much of what they say as tables and blocks: a label with its value beside it, the buyer's name above the
// address. What stands like that becomes lines with labels, which are then read like all others.
import type { PreviewField, RecognisedLine, Segment } from '../shared/document-preview.ts'
import { valid } from '../shared/email-address.ts'
import { isOffice } from '../shared/office.ts'
import { itemColumns } from './items.ts'
import {
  buyerAddress,
  contactText,
  endsWithBillingPostcode,
  endsWithPostcode,
  invoiceNumber,
  isBillingHeader,
  isBillToHeading,
  hasOwnDate,
  isAddressed,
  isBuyerHeading,
  isBuyerName,
  isCompany,
  isContact,
  isInvoiceHeading,
  isNameText,
  isNumberCell,
  isReferenceAnchor,
  isStreet,
  layoutText,
  RULES,
} from './labels.ts'
import { suggestion, ukDate } from './readings.ts'
import { bottomOf, type Cell, phrasesOf, positionedRows, type Row, runsOf, textOf } from './rows.ts'

/** The part of the page where an invoice says who, when and to whom, by the bottom of a row. */
const HEADER = 0.65
export const aboveItems = (rows: readonly Row[]) => {
  const items = rows.findIndex(row => itemColumns(row))
  return rows.filter((row, i) => (items < 0 || i < items) && bottomOf(row) < HEADER)
}

export const composed = (text: string): RecognisedLine => ({ page: 1, text })

/** The lines of a document, where those of page 1 that hold several fields are replaced by a line for each. */
export function invoiceLayoutFields(lines: readonly RecognisedLine[], segments: readonly Segment[]): RecognisedLine[] {
  const rows = positionedRows(segments)
  const replaced = new Set<string>()
  const found: string[] = []
  const buyers: { heading: Cell; below: readonly Row[] }[] = []
  const isLine = (part: string) => lines.some(({ text }) => layoutText(text).includes(part))

  for (const row of rows) {
    // What stands in the next column is no part of the customer's name.
    const columns = phrasesOf(row)
    const at = columns.findIndex(({ text }) => isBillingHeader(text))
    const [buyer, next] = [columns[at], columns[at + 1] ?? columns[at - 1]]
    if (!buyer || !next) continue
    for (const text of runsOf(columns)) replaced.add(text)
    replaced.add(`${next.text} ${buyer.text}`)
    found.push(...columns.map(({ text }) => text))
  }
  rows.forEach((row, i) => {
    // The heading of a table has its values below.
    const [label, next] = row
    const isHeading = label && (isHeaderCell(label.text) || isBuyerHeading(label.text))
    if (isHeading && next && isHeaderCell(next.text)) replaced.add(textOf(row))
    const sellers = row.some(({ text }) => isBuyerHeading(text)) ? row.filter(({ text }) => RULES.supplier[0].test(text)) : []
    if (sellers.length > 0) replaced.add(textOf(row))
    found.push(...sellers.map(({ text }) => text))

    row.forEach((cell, at) => {
      if (isBuyerHeading(cell.text)) {
        const below = rows.slice(i + 1)
        buyers.push({ heading: cell, below })
        const [heading, name, ...others] = phrasesOf(row.slice(at))
        if (blockBelow(cell, below).block.length > 0 || hasAddressBelow(cell, below)) {
          // Whoever it is stands below, so what is beside belongs to something else.
          replaced.add(textOf(row))
          const beside = row[at + 1]
          if (beside && !isHeaderCell(beside.text)) found.push(textOf(row.slice(at + 1)))
        } else if (name && others[0] && heading?.text === cell.text && isLine(`${cell.text} ${name.text} ${others[0].text}`)) {
          // It stands beside, and the third column says something else.
          for (const text of runsOf(phrasesOf(row))) replaced.add(text)
          found.push(`${cell.text} ${name.text}`, ...others.map(({ text }) => text))
        }
      }
      const line = valueBeside(cell, row.slice(at + 1))
      if (!line) return
      // The value of a buyer's heading stands below it, whatever its line goes on with.
      if (at === 0 || isBuyerHeading(textOf(row.slice(0, at)))) replaced.add(textOf(row))
      found.push(line)
    })
  })
  const [buyer] = buyers
  if (buyer && buyers.length === 1) found.push(...buyerLines(buyer.heading, buyer.below))
  return [...lines.filter(({ page, text }) => page !== 1 || !replaced.has(layoutText(text))), ...found.map(composed)]
}

// ---- A label and the value to its right

const isIssueCell = (text: string) => /^(?:invoice date|date of issue|issued on) ?:?$/i.test(text)
const isDueCell = (text: string) => /^(?:due date|payment due(?: date)?|pay by) ?:?$/i.test(text)
const isNextHeader = (text: string) =>
  /^(?:(?:invoice|order|purchase order|po|quote|account|customer) (?:number|no\.?|reference|date)|(?:payment )?due date) ?:?$/i.test(text)
const isHeaderCell = (text: string) => isNextHeader(text) || isNumberCell(text) || isIssueCell(text) || isDueCell(text)

const CELLS = [
  { is: isNumberCell, label: 'Invoice number', reach: 0.32, read: invoiceNumber },
  { is: isIssueCell, label: 'Invoice date', reach: 0.76, read: ukDate },
  { is: isDueCell, label: 'Due date', reach: 0.76, read: ukDate },
] as const

function valueBeside(label: Cell, others: Row): string | undefined {
  const kind = CELLS.find(({ is }) => is(label.text))
  const end = others.findIndex(({ text }) => isHeaderCell(text))
  const [value, second] = end < 0 ? others : others.slice(0, end)
  if (!kind || !value || second) return undefined
  const apart = value.left - label.right
  return apart >= -0.002 && apart <= kind.reach && kind.read(value.text) !== null ? `${kind.label}: ${value.text}` : undefined
}

// ---- The buyer, below a heading

/** Where the goods went or the work was done, perhaps to somebody else than the customer. */
const PLACE =
  '(?:ship(?:ped)?|deliver(?:ed|y)?) to|(?:shipping|delivery|site|job|property) (?:address|details)|(?:work )?(?:carried out|done) at|site|property|tenant'
export const OTHER_PLACE = new RegExp(`^(?:${PLACE})(?: ?:.*)?$`, 'i')
export const OTHER_BLOCK = new RegExp(
  `^(?:${PLACE}|remit to|(?:invoice )?from|return (?:address|details)|seller|supplier|vendor|merchant|sold by|payment(?: (?:terms|details))?|invoice details|description|notes?)(?: ?:.*)?$`,
  'i',
)
const BLOCK_END =
  /^(?:sub ?total|total|grand total|invoice total|net|vat|tax|amounts?|balance|payment|due|description|items?|quantity|unit price|rate|order|reference|terms|thank you|page)\b/i
const LOCALITY_AND_COUNTY = /^\p{L}[\p{L}\p{M} .'’()-]{1,50}, *\p{L}[\p{L}\p{M} .'’()-]{1,50}$/u
const withoutEmailLabel = (text: string) => text.replace(/^e[- ]?mail ?: ?/i, '')

/** Texts beside a block have lines of their own, which are no part of it. */
export const crossing = (rows: readonly Row[], { left }: Cell): Row[] =>
  rows.filter(row => row.some(cell => cell.left <= left + 0.018 && cell.right >= left - 0.018))

/** What stands under the beginning of a heading, however near the column before it ends. */
function inColumn(row: Row, { left }: Cell): Row {
  const begins = (cell: Cell) => Math.abs(cell.left - left) <= 0.018
  const at = row.findIndex(begins)
  return at < 0 ? [] : phrasesOf(row.slice(at)).filter(begins)
}

/** Whether an address stands there, whatever its first line sounds like: "Page & Sons" is a customer. */
export function hasAddressBelow(heading: Cell, rows: readonly Row[]): boolean {
  const column = rows.flatMap(row => inColumn(row, heading).slice(0, 1))
  const end = column.findIndex(({ bottom, height }, i) => bottom - (column[i - 1] ?? heading).bottom > 2.7 * height)
  return column.slice(0, end < 0 ? undefined : end).some(({ text }) => endsWithBillingPostcode(text))
}

/** The texts under a heading, as long as they go on as one block, and the row that ended it. */
export function blockBelow(heading: Cell, rows: readonly Row[]): { block: string[]; next: Row | undefined } {
  const block: string[] = []
  let last = heading
  for (const row of crossing(rows, heading).slice(0, 7)) {
    const [cell, second] = inColumn(row, heading)
    const end = { block, next: row }
    if (!cell || second) return end
    const { text, bottom, height } = cell
    // Below the heading of a table, or before an empty line, there is more room.
    const most = last === heading && isAddressed(heading.text) ? 2.7 : 1.9
    if (bottom - heading.bottom > 0.18 || bottom - last.bottom > Math.max(0.012, most * Math.max(height, last.height))) return end
    const email = withoutEmailLabel(text)
    if (!valid(email) && !isContact(text) && contactText(text) === null) return end
    if (isNextHeader(text) || isBuyerHeading(text) || isInvoiceHeading(text) || OTHER_BLOCK.test(text)) return end
    if (BLOCK_END.test(text) && !(block.length === 0 && isCompany(text))) return end
    block.push(valid(email) ? email : text)
    if (endsWithBillingPostcode(text) && isNameText(block[0]!)) break
    last = cell
  }
  return { block, next: undefined }
}

export function buyerLines(heading: Cell, below: readonly Row[], isBillTo = isBillToHeading(heading.text)): string[] {
  const { block, next } = blockBelow(heading, below)
  const lines = block.length >= 2 && block.length <= 6 ? nameAndAddress(block) : []
  const [first] = block
  if (!first || !isBillTo || isNameUnclear(block)) return lines

  const email = valid(block.at(-1)) ? block.at(-1) : undefined
  const address = block.slice(1, email && block.length > 1 ? -1 : undefined)
  const items = next && itemColumns(next)
  const itemsFollow = items !== undefined && items.description.bottom - heading.bottom <= 0.2
  const isPartial =
    address.length >= 2 &&
    address.length <= 5 &&
    LOCALITY_AND_COUNTY.test(address.at(-1)!) &&
    address.every(line => buyerAddress(line) !== null)
  const isNamed = isBuyerName(first)
  const followed = itemsFollow && (isPartial || block.length === 1)
  if (isNamed && ((email && block.length === 2) || followed)) {
    lines.push(`Bill to: ${first}`)
    if (isPartial) lines.push(`Customer address: ${onOneLine(address)}`)
  }
  if (email && (block.length === 1 || (isNamed && (block.length === 2 || (itemsFollow && isPartial))))) {
    lines.push(`Customer email: ${email}`)
  }
  return lines
}

const COMPANY = /\b(?:ltd|limited|llp|plc|cic|inc|llc)\.?$/i
/** Of these somebody has a contact, too, or a name that takes two lines. */
const ORGANISATION = /\b(?:trust|association|society|council|committee|partnership|foundation|charity|academy|university)$/i
/** "The Old School", "The Nursery" and "Flat 2, Park School" are houses. */
const FIRM =
  /^(?!(?:the )?old\b|the [a-z]+$)\D*(?:\b(?:school|college|church|nursery|hotel|restaurant|lettings|services|agency|solicitors)|(?:&| and) (?:co|sons?|daughters?|partners)\.?)$/i
const isNameUnclear = (block: readonly string[]) =>
  block.some(isContact) ||
  // A single word above the street may be the end of a name that was too long for its line.
  (block.length > 3 && /^\p{L}+$/u.test(block[1]!)) ||
  [COMPANY, ORGANISATION].some(words => !words.test(block[0] ?? '') && block.slice(1).some(text => words.test(text))) ||
  // Further down it is the house.
  (!FIRM.test(block[0] ?? '') && FIRM.test(block[isOffice(block[1] ?? '') ? 2 : 1] ?? ''))

/**
 * Whether a name may be cut off, or go on in the next line: it reaches up to the next column, or the word below had no room behind it.
 * `rows` are those of its page.
 */
export function isNameCut(name: string, rows: readonly Row[]): boolean {
  const margin = Math.max(...rows.flat().map(({ right }) => right))
  const places = rows.flatMap((row, i) => {
    const phrases = phrasesOf(row)
    const at = phrases.findIndex(({ text }) => ` ${text} `.includes(` ${name} `))
    const [cell, ...others] = at < 0 ? [] : phrases.slice(at)
    const { block } = cell ? blockBelow(cell, rows.slice(i + 1)) : { block: [] }
    return cell ? [{ cell, others, block, label: phrases[at - 1], below: rows.slice(i + 1, i + 4).flat() }] : []
  })
  const isCut = ({ cell, others, block, label, below }: (typeof places)[number]) => {
    if (isNameUnclear([name, ...block])) return true
    const { text, left, right, bottom, height } = cell
    const letter = (right - left) / text.length
    const columns = [...others, ...below.filter(other => other.left > right)]
    const room = Math.min(margin, ...columns.map(column => column.left)) - right
    if (!text.endsWith(name) || (columns.length > 0 && room < letter)) return true
    const begins = label && isAddressed(label.text) ? [left, label.left] : [left]
    const next = below.find(other => other.bottom - bottom > 0.5 * height && begins.some(begin => Math.abs(begin - other.left) < 0.005))
    if (!next || next.bottom - bottom > 1.9 * height || contactText(next.text) === null) return false
    const [word = ''] = next.text.split(' ')
    return (!isStreet(next.text) || isCompany(next.text)) && (word.length + 4) * letter > room
  }
  return GOES_ON.test(name) || (places.length > 0 && places.every(isCut))
}

const GOES_ON = /\b(?:upon|on|under|of|the|in|and)$|&$/i
/** An address with commas between its lines, but none where one was too long for its column. */
const onOneLine = (lines: readonly string[]) =>
  lines.reduce((line, next) => {
    const isCut = GOES_ON.test(line) || /^(?:road|street|lane|avenue|drive|close|way|court|place|crescent|gardens)$/i.test(next)
    return `${line}${isCut ? '' : ','} ${next}`
  })

/** How an address begins that has its name below: "3 Rivers Brewery" is a customer. */
const HOUSE = /^(?:flat|unit)\b|^\d.*\b(?:road|street|lane|avenue|drive|close|way|court|place|crescent|gardens)(?:,|$)/i

/** A complete address, with the name above it or, as on some letters, below. */
function nameAndAddress(block: readonly string[]): string[] {
  const [first, second, last] = [block[0]!, block[1]!, block.at(-1)!]
  const between = block.slice(1, -1)
  const addressFollows = isStreet(second) || (block.length >= 3 && between.every(text => /\p{L}/u.test(text) && !endsWithPostcode(text)))
  const isNamed = isBuyerName(first) || (block.length >= 3 && isNameText(first) && !isStreet(first.split(' ').at(-1)!))
  const nameFirst = isNamed && addressFollows && endsWithBillingPostcode(last)
  const addressFirst = HOUSE.test(first) && endsWithPostcode(block.at(-2)!) && isBuyerName(last) && last.includes(' ')
  if (nameFirst ? isNameUnclear(block) : !addressFirst) return []
  const [name, address] = nameFirst ? [first, block.slice(1)] : [last, block.slice(0, -1)]
  const line = onOneLine(address)
  return contactText(line) === null ? [] : [`Bill to: ${name}`, `Customer address: ${line}`]
}

// ---- The date and the seller, which often have no label

/** A date that stands beside the number of the invoice, and beside nothing else that it could belong to. */
export function invoiceHeaderDate(rows: readonly Row[]): PreviewField {
  const header = aboveItems(rows)
  const cells = header.flat()
  const anchors = cells.filter(({ text }) => isReferenceAnchor(text))
  const boundaries = cells.filter(({ text }) => hasOwnDate(text))
  const across = (a: Cell, b: Cell) => Math.max(a.left, b.left) - Math.min(a.right, b.right)
  const isBeside = (date: Cell) =>
    anchors.some(
      anchor =>
        across(anchor, date) < 0.035 &&
        Math.abs(anchor.bottom - date.bottom) < 0.12 &&
        !boundaries.some(
          boundary =>
            across(boundary, date) < 0.035 &&
            boundary.bottom > Math.min(anchor.bottom, date.bottom) &&
            boundary.bottom < Math.max(anchor.bottom, date.bottom),
        ),
    )
  return labelledDate(header, isBeside)
}

/** "Date due" and "Date of visit" are others. */
const DATE = new RegExp(
  `^date(?: ?[:–-]|\\s+\\d|(?: ?[/&(] ?| and | )(?:${[
    '(?:billed|charged|created|generated|invoiced|issued|prepared|printed|produced|raised|sent|submitted|written)\\b',
    '(?:of (?:the )?)?(?:bill|document|invoice|issue|tax point)\\b',
    'time ?:?$',
  ].join('|')})|$)`,
  'i',
)

/** The date of the first cell in each row that begins with that word and is `isOurs`. */
function labelledDate(header: readonly Row[], isOurs: (cell: Cell) => boolean): PreviewField {
  const lines = header.flatMap(row => {
    const at = row.findIndex(cell => DATE.test(cell.text) && isOurs(cell))
    const date = row[at]
    if (!date) return []
    const own = /^date[:\s]\s*(\d.*)$/i.exec(date.text)?.[1]
    if (own) return [composed(`Invoice date: ${own}`)]
    const value = row[at + 1]
    const apart = value ? value.left - date.right : -1
    return value && at + 2 === row.length && apart >= -0.002 && apart <= 0.24 ? [composed(`Invoice date: ${value.text}`)] : []
  })
  return suggestion(lines, RULES.issuedOn)
}

/** What may have a date of its own, which isn't that of the invoice. */
const DATED =
  /\b(?:order|quote|delivery|job|site|work|service|visit|event|wedding|party|venue|booking|course|lesson|session|tour|start|completed)\b/i
const ABOUT_INVOICE = /^(?:(?:(?:VAT|tax) )?invoice\b|due\b|payment (?:due|terms)\b|pay(?:ment)? by\b|terms\b|(?:no\.? ?:?|#) ?\d)/i

/** The one date of a header, if it stands with what concerns the invoice, or alone where nothing else could have one. */
export function onlyDate(rows: readonly Row[]): PreviewField {
  const header = aboveItems(rows)
  const cells = header.flat()
  const [date, second] = cells.filter(({ text }) => DATE.test(text))
  if (!date || second) return suggestion([], RULES.issuedOn)
  const near = cells.filter(
    cell =>
      cell !== date &&
      cell.left <= date.right &&
      cell.right >= date.left &&
      Math.abs(cell.bottom - date.bottom) <= 1.4 * Math.max(cell.height, date.height),
  )
  const isOurs = near.length > 0 ? near.every(({ text }) => ABOUT_INVOICE.test(text)) : !cells.some(({ text }) => DATED.test(text))
  return labelledDate(header, cell => isOurs && cell === date)
}

export const SELLER = /^\p{L}[\p{L}\p{M}\d &.,'’()-]{0,119}$/u
const SELLER_STOP = /^(?:remit to|payee|bank details|payment (?:details|address)|ship(?:ped)? to|shipping address)\b/i

/** The name above a complete British address, in the column over the buyer. */
export function invoiceSeller(rows: readonly Row[]): string | undefined {
  const at = rows.findIndex(row => row.some(({ text }) => isBuyerHeading(text)))
  const heading = rows[at]?.find(({ text }) => isBuyerHeading(text))
  if (!heading || at < 3) return undefined
  const all = rows.slice(0, at).flatMap(row => phrasesOf(row).find(({ left }) => Math.abs(left - heading.left) < 0.025) ?? [])
  const stop = all.findIndex(({ text }) => SELLER_STOP.test(text))
  const column = stop < 0 ? all : all.slice(0, stop)
  const names = column.flatMap((name, i) => {
    const [street, town] = column.slice(i + 1, i + 3)
    const isSeller =
      street &&
      town &&
      town.bottom - name.bottom <= 0.08 &&
      SELLER.test(name.text) &&
      !isInvoiceHeading(name.text) &&
      !OTHER_BLOCK.test(name.text) &&
      isStreet(street.text) &&
      endsWithPostcode(town.text)
    return isSeller ? [name.text] : []
  })
  return new Set(names).size === 1 ? names[0] : undefined
}
