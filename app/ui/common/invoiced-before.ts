import { M, notice } from '../../shared/builders.ts'
import type { TypedFigures } from '../../shared/document-totals.ts'
import { isLive } from '../../shared/finance.ts'
import type { Content } from '../../shared/markup.ts'
import { sum } from '../../shared/money-math.ts'
import { invoicedBefore } from '../../shared/quote-terms.ts'
import type { Pence } from '../../shared/records.ts'
import type { UxContext } from '../context.ts'

/** What is being charged now, as far as it is known. */
type Charged = Parameters<typeof invoicedBefore>[1] &
  Pick<TypedFigures, 'discountType' | 'discountValue'> & { total?: Pence | null; notes?: string }

/**
 * Says what a client was charged already for the work of an accepted quotation, before they are charged all of it. In the editor also
 * how to deduct it: no line may be below nought, and a fixed discount takes the place of the one that was quoted. It comes off all lines
 * alike, so its VAT is that of the deposit only where all have one rate.
 */
export function invoicedNotice({ T, D }: Pick<UxContext, 'T' | 'D'>, invoice: Charged, { editing = false } = {}): Content {
  const { documents } = D()
  const before = invoicedBefore(documents, invoice)
  const quote = documents.find(({ id }) => id === invoice.sourceQuoteId)
  if (before.length === 0 || !quote) return false
  const values = { amount: M(sum(before, ({ total }) => total)), numbers: before.map(({ number }) => number).join(', ') }
  const known = [T('Already invoiced for this job: {amount} ({numbers}).', values)]

  const net = sum(before, ({ net }) => net)
  const discount = quote.discountCents + net
  const { total, discountType, discountValue, notes = '' } = invoice
  // Whoever was told so once more would lose it.
  const isDeducted = discountType === 'amount' && Math.round(Number(discountValue) * 100) >= discount
  if (!isDeducted) known.push(T('Deduct what was part of this quote.'))
  if (typeof total === 'number' && total !== quote.total) {
    known.push(T('The quote comes to {quote}, this invoice to {invoice}.', { quote: M(quote.total), invoice: M(total) }))
  }

  // Whoever has paid a deposit, and sees no word of it, takes it off once more.
  if (isDeducted && !before.some(({ number }) => number && notes.includes(number))) {
    const { numbers } = values
    known.push(
      T('Your client reads this as a discount. Name {numbers} under “{section}”, so that nobody deducts it again.', {
        numbers,
        section: T('Client note'),
      }),
    )
  }

  const rates = new Set([quote, ...before].flatMap(({ lines }) => lines.map(({ vat }) => vat)))
  // The invoice of another quotation for this job may have deducted it already.
  const isShared = documents.some(
    other =>
      other.kind === 'invoice' &&
      isLive(other) &&
      !other.archived &&
      other.jobId === quote.jobId &&
      ![undefined, '', quote.id].includes(other.sourceQuoteId),
  )
  if (editing && !isDeducted && net <= quote.net && rates.size === 1 && !isShared) {
    const way = { section: T('Discount / PO / reference'), amount: M(discount) }
    known.push(T('To deduct all of it, choose “£” under “{section}” and enter {amount}.', way))
  }
  return notice(known.join(' '), { warm: true })
}
