import type { LineItem, Segment } from '../shared/document-preview.ts'
import { isMetadata } from './layout.ts'
import { amount, isInvoiceAmountLabel } from './money.ts'
import { bottomOf, type Cell, itemColumns, layoutText, positionedRows, type Row, textOf } from './rows.ts'

const VAT_RATE = /^(?:vat|sales tax) ?\(?\d{1,2}(?:\.\d{1,2})? ?%\)? ?:?$/i
export const isVatRate = (text: string) => VAT_RATE.test(text)

const isEnd = (text: string) => isInvoiceAmountLabel(text) || /^(?:amount due|balance due|payment details|notes?) ?:?$/i.test(text)

/** The rows of a page below the heading of its items, each with its words and its prices. */
function itemRows(rows: readonly Row[]) {
  const at = rows.findIndex(row => itemColumns(row))
  const heading = rows[at]
  const columns = heading && itemColumns(heading)
  if (!columns) return undefined
  const { description, total } = columns
  const prices = Math.max(description.right + 0.04, total.left - 0.075)
  const below = rows.slice(at + 1).map(row => ({
    row,
    details: row.filter(({ left, right }) => left >= description.left - 0.03 && right < prices),
    prices: row.filter(({ left }) => left >= prices),
  }))
  return { description, below }
}

/** The cells that only name the rate of one item: they are no VAT of the invoice. */
export function itemVatRates(segments: readonly Segment[]): Set<Segment> {
  const rates = new Set<Segment>()
  const pages = new Set(segments.filter(({ text }) => isVatRate(layoutText(text))).map(({ page }) => page))
  for (const page of pages) {
    const table = itemRows(positionedRows(segments, page))
    for (const { details, prices } of table?.below ?? []) {
      const [item, ...others] = details
      if (!item) continue
      if (isEnd(item.text)) break
      const [price, ...more] = prices
      const isItem = item.left <= (table?.description.left ?? 0) + 0.045 && price && more.length === 0 && amount(price.text, true) !== null
      if (!isItem) continue
      for (const { text, left, segment } of others) if (isVatRate(text) && left >= item.right + 0.04) rates.add(segment)
    }
  }
  return rates
}

const MOST = 50
const LONGEST = 320

/** What was billed, item by item. `first`: the rows of page 1, which the caller has already. */
export function invoiceItems(segments: readonly Segment[], first: readonly Row[], assumeGBP: boolean): LineItem[] {
  const items: LineItem[] = []
  for (const page of new Set(segments.map(segment => segment.page))) {
    let current: LineItem | undefined
    let above = 0
    for (const { row, details, prices } of itemRows(page === 1 ? first : positionedRows(segments, page))?.below ?? []) {
      const [start] = details
      if (start && isEnd(start.text)) break
      const text = textOf(details)
      const [price, ...others] = prices as [Cell?, ...Cell[]]
      const amountPence = price && others.length === 0 ? amount(price.text, assumeGBP) : null
      const bottom = bottomOf(row)
      if (text && amountPence !== null) {
        current = { page, description: text.slice(0, LONGEST), amountPence }
        items.push(current)
        if (items.length === MOST) return items
      } else if (text && !price && current && bottom - above <= 0.035 && !isMetadata(text)) {
        current.description = `${current.description} · ${text}`.slice(0, LONGEST)
      } else {
        current = undefined
      }
      above = bottom
    }
  }
  return items
}
