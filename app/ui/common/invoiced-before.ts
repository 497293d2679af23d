import { M, notice } from '../../shared/builders.ts'
import { isLive } from '../../shared/finance.ts'
import type { Content } from '../../shared/markup.ts'
import { sum } from '../../shared/money-math.ts'
import { invoicedBefore } from '../../shared/quote-terms.ts'
import type { UxContext } from '../context.ts'

/**
 * Says what a client was charged already for the work of an accepted quotation, before they are charged all of it. In the editor also
 * how to deduct it: no line may be below nought, and a fixed discount takes the place of the one that was quoted. It comes off all lines
 * alike, so its VAT is that of the deposit only where all have one rate.
 */
export function invoicedNotice(
  { T, D }: Pick<UxContext, 'T' | 'D'>,
  invoice: Parameters<typeof invoicedBefore>[1],
  { editing = false } = {},
): Content {
  const { documents } = D()
  const before = invoicedBefore(documents, invoice)
  if (before.length === 0) return false
  const values = { amount: M(sum(before, ({ total }) => total)), numbers: before.map(({ number }) => number).join(', ') }
  const known = T('Already invoiced for this job: {amount} ({numbers}). Deduct what was part of this quote.', values)

  const quote = editing && documents.find(({ id }) => id === invoice.sourceQuoteId)
  const net = sum(before, ({ net }) => net)
  const plain = notice(known, { warm: true })
  if (!quote || net > quote.net) return plain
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
  if (rates.size > 1 || isShared) return plain
  const way = { section: T('Discount / PO / reference'), amount: M(quote.discountCents + net) }
  return notice(`${known} ${T('To deduct all of it, choose “£” under “{section}” and enter {amount}.', way)}`, { warm: true })
}
