// Copies of the records on other computers: none may lose or change what another one knows of old invoices.
import { isDeepStrictEqual } from 'node:util'
import { locked } from '../shared/closed-periods.ts'
import { invoiceKey, issuedInvoiceKeys } from '../records/documents/invoice-key.ts'
import type { BusinessRecords, OldInvoice } from '../shared/records.ts'
import { codedRefusal } from '../shared/refusal.ts'
import { immutable, MAX_RECORDS, type Payment, paymentKey, remaining } from './stored.ts'

type Rows = readonly OldInvoice[] | undefined

/** Throws unless another copy kept every old invoice and payment as it was. It may have more of them. */
export function preserve(prior: Rows = [], next: Rows = []): void {
  const others = new Map(next.map(invoice => [invoice.id, invoice]))
  const isKept = (invoice: OldInvoice) => {
    const other = others.get(invoice.id)
    return (
      other !== undefined &&
      isDeepStrictEqual(immutable(other), immutable(invoice)) &&
      isDeepStrictEqual(other.payments.slice(0, invoice.payments.length), invoice.payments)
    )
  }
  if (!prior.every(isKept)) {
    throw codedRefusal(
      'HISTORICAL_RECEIVABLES_CONFLICT',
      'The synced copy changed an existing old invoice or payment. Review the two copies.',
    )
  }
}

/** Both copies' payments, after the server's own; null where somebody has to look at it. */
export function mergePayments(
  local: readonly OldInvoice[],
  server: readonly OldInvoice[],
  others: Pick<BusinessRecords, 'documents' | 'periodLocks'>,
): OldInvoice[] | null {
  if (local.length !== server.length) return null
  const issued = issuedInvoiceKeys(others.documents)
  const merged: OldInvoice[] = []
  for (const [i, theirs] of server.entries()) {
    const ours = local[i] as OldInvoice
    if (!isDeepStrictEqual(immutable(ours), immutable(theirs))) return null
    const payments = isDeepStrictEqual(ours.payments, theirs.payments) ? theirs.payments : union(ours, theirs, others, issued)
    if (!payments) return null
    merged.push({ ...theirs, payments })
  }
  return merged
}

function union(
  ours: OldInvoice,
  theirs: OldInvoice,
  others: Pick<BusinessRecords, 'periodLocks'>,
  issued: { has(key: string): boolean },
): Payment[] | null {
  if (issued.has(invoiceKey(theirs))) return null
  const own = new Set(ours.payments.map(({ id }) => id))
  const news = theirs.payments.filter(({ id }) => !own.has(id))
  if (news.some(({ date }) => locked(others, date))) return null
  // The same sum on both may be one payment that two people have noted in their own words, and nobody could take it back.
  const sums = new Set(news.map(({ amountPence }) => amountPence))
  const known = new Map(theirs.payments.map(payment => [payment.id, payment]))
  const faces = new Set(theirs.payments.map(paymentKey))
  const payments = [...theirs.payments]
  for (const payment of ours.payments) {
    const same = known.get(payment.id)
    const isDoubtful = faces.has(paymentKey(payment)) || sums.has(payment.amountPence) || locked(others, payment.date)
    if (same ? !isDeepStrictEqual(same, payment) : isDoubtful) return null
    if (!same) payments.push(payment)
  }
  const fits = payments.length <= MAX_RECORDS && (remaining({ ...theirs, payments }) ?? 0) >= 0
  return fits ? payments : null
}
