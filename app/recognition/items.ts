// The table of what was sold: its lines, and the VAT rates that stand beside them and are no sum of VAT.
import type { LineItem, Segment } from '../shared/document-preview.ts'
import { isBoundary, isItemHeading } from './labels.ts'
import { amount, isInvoiceAmountLabel } from './money.ts'
import { bottomOf, type Cell, positionedRows, type Row } from './rows.ts'

const MOST_ITEMS = 50
const LONGEST = 320

const TOTAL_HEADING = /^(?:(?:line )?total|(?:net )?amount)(?: ?(?:\(?GBP\)?|\(?£\)?))?$/i
const FOOTER = /^(?:(?:amount|balance) due|payment details|notes?)\s*:?$/i
const isFooter = (text: string) => isInvoiceAmountLabel(text) || FOOTER.test(text)

const RATE = /^(?:VAT|sales tax) ?(?:@ ?)?\(?\d{1,2}(?:\.\d{1,2})? *%\)? ?:?$/i
/** A VAT rate that stands alone, as in "VAT (20%)". */
const isVatRate = (text: string): boolean => RATE.test(text)

interface Columns {
  description: Cell
  total: Cell
}

/** The columns of a table of items, if this row is its heading. */
export function itemColumns(row: Row): Columns | undefined {
  const description = row.find(({ text }) => isItemHeading(text))
  const total = description && row.find(({ text, left }) => TOTAL_HEADING.test(text) && left >= description.right + 0.09)
  return total && { description, total }
}

/** The first table of a page: its columns, and the rows below its heading. */
function itemTable(rows: readonly Row[]) {
  const at = rows.findIndex(row => itemColumns(row))
  const columns = rows[at] && itemColumns(rows[at])
  if (!columns) return undefined
  const { description, total } = columns
  const amounts = Math.max(description.right + 0.04, total.left - 0.075)
  return {
    description,
    rows: rows.slice(at + 1).map(row => ({
      bottom: bottomOf(row),
      details: row.filter(({ left, right }) => left >= description.left - 0.03 && right < amounts),
      prices: row.filter(({ left }) => left >= amounts),
    })),
  }
}

const priceOf = (prices: Row, assumeGBP: boolean) => (prices.length === 1 ? amount(prices[0]!.text, assumeGBP) : null)

/** The rates within the lines of a table. An amount to their right is the price of the line. */
export function itemVatRates(segments: readonly Segment[]): Set<Segment> {
  const rates = new Set<Segment>()
  for (const page of new Set(segments.filter(({ text }) => isVatRate(text.trim())).map(({ page }) => page))) {
    const table = itemTable(positionedRows(segments, page))
    for (const { details, prices } of table?.rows ?? []) {
      const [item, ...others] = details
      if (!item) continue
      if (isFooter(item.text)) break
      if (item.left > table!.description.left + 0.045 || priceOf(prices, true) === null) continue
      for (const { text, left, segment } of others) if (isVatRate(text) && left >= item.right + 0.04) rates.add(segment)
    }
  }
  return rates
}

/** What was sold, with the price of each line. `first` are the rows of page 1. */
export function invoiceItems(segments: readonly Segment[], first: readonly Row[], assumeGBP: boolean): LineItem[] {
  const items: LineItem[] = []
  for (const page of new Set(segments.map(({ page }) => page))) {
    const table = itemTable(page === 1 ? first : positionedRows(segments, page))
    let current: LineItem | undefined
    let previous = 0
    for (const { details, prices, bottom } of table?.rows ?? []) {
      if (details[0] && isFooter(details[0].text)) break
      const text = details.map(detail => detail.text).join(' ')
      const price = priceOf(prices, assumeGBP)
      // Sums below the table stand further right than what was sold.
      const isItem = details[0] && details[0].left <= table!.description.left + 0.045
      if (isItem && price !== null) {
        current = { page, description: text.slice(0, LONGEST), amountPence: price }
        items.push(current)
        if (items.length === MOST_ITEMS) return items
      } else if (text && prices.length === 0 && current && bottom - previous <= 0.035 && !isBoundary(text)) {
        current.description = `${current.description} · ${text}`.slice(0, LONGEST)
      } else current = undefined
      previous = bottom
    }
  }
  return items
}
