import { M, notice } from '../../shared/builders.ts'
import type { Content } from '../../shared/markup.ts'
import { sum } from '../../shared/money-math.ts'
import { invoicedBefore } from '../../shared/quote-terms.ts'
import type { UxContext } from '../context.ts'

/** Says what a client was charged already for the work of an accepted quotation, before they are charged all of it. */
export function invoicedNotice({ T, D }: Pick<UxContext, 'T' | 'D'>, invoice: Parameters<typeof invoicedBefore>[1]): Content {
  const before = invoicedBefore(D().documents, invoice)
  if (before.length === 0) return false
  const values = { amount: M(sum(before, ({ total }) => total)), numbers: before.map(({ number }) => number).join(', ') }
  return notice(T('Already invoiced for this job: {amount} ({numbers}). Deduct what was part of this quote.', values), { warm: true })
}
