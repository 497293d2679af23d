import { decimal, portion } from './money-math.ts'
import type { Pence } from './records.ts'

// The one calculation behind a document's figures: what the editor shows while somebody types is what a save stores.

/** What a line costs before the document's discount, from its quantity in thousandths. */
export const gross = (quantity: number, price: Pence) => portion(quantity, price, 1000)

/**
 * Takes a document's discount off its lines and adds VAT. `discount` is pence for the type "amount", else hundredths of a
 * percent. It is rounded once; each line bears what the discount on all lines so far has grown by, so the shares add up
 * to it exactly.
 */
export function totals(lines: readonly { gross: Pence; vat: number }[], discount: number, type: unknown) {
  const subtotal = lines.reduce((sum, line) => sum + line.gross, 0)
  const whole = type === 'amount' ? discount : portion(subtotal, discount, 10_000)
  let reached = 0
  let taken = 0
  let net = 0
  let vat = 0
  const shares = lines.map(line => {
    reached += line.gross
    const before = taken
    taken = subtotal === 0 ? 0 : portion(whole, reached, subtotal)
    const share = line.gross - (taken - before)
    const tax = portion(share, line.vat, 100)
    net += share
    vat += tax
    return { net: share, tax, total: share + tax }
  })
  return { subtotal, shares, net, vat, total: net + vat }
}

/** The discount as typed. An emptied field means none. */
export const typedDiscount = ({ discountValue, discount }: { discountValue?: unknown; discount?: unknown }): unknown =>
  (discountValue ?? discount) || 0

/** The fields of the editor that its totals depend on. */
export interface TypedFigures {
  lines: readonly { quantity?: unknown; price?: unknown; vat?: unknown }[]
  discountType?: unknown
  discountValue?: unknown
  discount?: unknown
}

/** Net, VAT and total of a document while it is being typed; null while a field can't be read. */
export function runningTotals(typed: TypedFigures, vatRegistered: boolean): { net: Pence; vat: Pence; total: Pence } | null {
  try {
    const lines = typed.lines.map(({ quantity, price, vat }) => ({
      gross: gross(decimal(quantity || 0, 1000), decimal(price || 0)),
      vat: vatRegistered ? Number(vat) : 0,
    }))
    if (!lines.every(line => Number.isInteger(line.vat))) return null
    const { net, vat, total } = totals(lines, decimal(typedDiscount(typed)), typed.discountType)
    return Number.isSafeInteger(total) ? { net, vat, total } : null
  } catch {
    return null
  }
}
