import { gross, totals } from '../../shared/document-totals.ts'
import type { Line, Totals } from '../../shared/records.ts'
import { VAT_RATES } from '../../shared/records/common.ts'
import { UNITS } from '../../shared/records/documents.ts'
import { refusal } from '../../shared/refusal.ts'
import { date, decimal, oneOf, text } from '../helpers.ts'

const LARGEST_LINE = 1_000_000_000
const LARGEST_DOCUMENT = 10_000_000_000

/** A line as a form sends it, or as a document keeps it. */
type TypedLine = { readonly [Member in keyof Line]?: unknown }

/** Turns typed lines and a discount into checked lines with exact amounts, and the totals of the document. */
export function calculate(typed: unknown, discount: unknown = 0, vatRegistered = false, discountType: unknown = 'percent'): Totals {
  if (!Array.isArray(typed) || typed.length < 1 || typed.length > 10_000) throw refusal('Add between 1 and 10,000 items.')
  const rows = typed.map((line: TypedLine | null) => readLine(line ?? {}, vatRegistered))

  const type = discountType === 'amount' ? 'amount' : 'percent'
  const value = decimal(discount)
  if (type === 'percent' && value > 10_000) throw refusal('Discount cannot exceed 100%.')
  const { subtotal, shares, net, vat, total } = totals(rows, value, type)
  if (type === 'amount' && value > subtotal) throw refusal('Discount cannot exceed subtotal.')
  if (total > LARGEST_DOCUMENT) throw refusal('Invoice total is too large.')
  return {
    lines: rows.map(({ line }, i) => ({ ...line, ...shares[i]! })),
    net,
    vat,
    total,
    discount: type === 'percent' ? value / 100 : 0,
    discountType: type,
    discountValue: value / 100,
    discountCents: subtotal - net,
  }
}

function readLine(line: TypedLine, vatRegistered: boolean) {
  const description = text(line.description, 1000)
  if (!description) throw refusal('Add an item description.')
  const workDate = text(line.workDate, 10)
  if (workDate && !date(workDate)) throw refusal('Choose a valid work date for each dated item.')
  const quantity = decimal(line.quantity, 1000)
  if (quantity === 0) throw refusal('Quantity must be above zero.')
  const pricePence = decimal(line.price)
  const vat = oneOf(VAT_RATES, vatRegistered ? Number(line.vat) : 0)
  if (vat === undefined) throw refusal('Choose a supported VAT rate.')
  const amount = gross(quantity, pricePence)
  if (amount > LARGEST_LINE) throw refusal('Line total is too large.')
  const unit = oneOf(UNITS, line.unit, 'service')
  return {
    gross: amount,
    vat,
    line: { description, ...(workDate && { workDate }), quantity: quantity / 1000, price: pricePence / 100, pricePence, vat, unit },
  } as const
}
