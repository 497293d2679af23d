import { today } from './business-date.ts'
import { billing } from './original-figures.ts'
import type { BusinessDate, BusinessDocument, OldInvoice, Payment, Pence } from './records.ts'
import type { VisibleDocument } from './state.ts'

type Paid = Pick<BusinessDocument, 'payments'>
type Invoice = Pick<BusinessDocument, 'kind' | 'issued' | 'deletedAt' | 'purgedAt'>
type Owed = Paid & Pick<BusinessDocument, 'total'>

const isBy = ({ date }: Payment, day: BusinessDate) => !date || date <= day

/** Neither in Deleted nor gone for good. */
export const isLive = ({ deletedAt, purgedAt }: Pick<Invoice, 'deletedAt' | 'purgedAt'>) => !deletedAt && !purgedAt

/** An invoice that counts: issued and not deleted. A cancelled one still does. */
export const isIssuedInvoice = (document: Invoice) => document.kind === 'invoice' && document.issued && isLive(document)

/** What is still due at the end of a day, whatever has become of the document. */
export const balance = (document: Owed, date: BusinessDate = today()): Pence => Math.max(0, document.total - received(document, date))

/** What was received up to a day, less what was given back. */
export const received = (document: Paid, date: BusinessDate = today()): Pence =>
  document.payments.reduce((sum, payment) => (isBy(payment, date) ? sum + payment.amount : sum), 0)

/** What is left of a payment after its reversal and refunds. */
export const unrefunded = ({ payments }: Paid, { id, amount }: Payment): Pence =>
  payments.reduce((left, payment) => (payment.adjustmentOf === id ? left + payment.amount : left), amount)

/** Whoever types a payment may take the day on which they saw it. Less than a week, as equal parts are often paid weekly. */
const SEEN_WITHIN = 6 * 86_400_000

/** Payments that may be the one on a bank statement: the same day and amount, and nothing of it was taken back. */
export const matchingPayments = (paid: { payments: readonly Payment[] }, date: BusinessDate, amount: Pence): Payment[] =>
  alikePayments(paid, date, amount).filter(payment => payment.date === date)

/** Payments of an amount that were recorded on a day or a few days off it. Only a person can tell whether they are the one on a statement. */
export const alikePayments = (paid: { payments: readonly Payment[] }, date: BusinessDate, amount: Pence): Payment[] =>
  paid.payments.filter(
    payment =>
      (payment.method === 'Bank transfer' || payment.method === 'Bank statement') &&
      !payment.adjustmentOf &&
      Math.abs(Date.parse(payment.date) - Date.parse(date)) <= SEEN_WITHIN &&
      payment.amount === amount &&
      !paid.payments.some(({ adjustmentOf }) => adjustmentOf === payment.id),
  )

/** The payments of an old invoice, told as those of any other. */
export const paymentsOf = ({ payments }: Pick<OldInvoice, 'payments'>): Payment[] =>
  payments.map(({ id, date, amountPence, method, reference }) => ({ id, date, amount: amountPence, method, note: reference }))

/** All-time totals. A cancelled invoice is billed and credited, and nothing is due on it. */
export function totals(documents: readonly VisibleDocument[], date: BusinessDate = today()) {
  const sums = { net: 0, vat: 0, total: 0, paid: 0, balance: 0 }
  for (const document of documents) {
    if (!isIssuedInvoice(document)) continue
    for (const { net, vat, total } of billing(document)) {
      sums.net += net
      sums.vat += vat
      sums.total += total
    }
    sums.paid += received(document, date)
    if (!document.archived) sums.balance += balance(document, date)
  }
  return sums
}

export interface Age {
  tone: 'neutral' | 'green' | 'blue' | 'amber' | 'red'
  days: number
  /** Not yet due, up to 29, up to 59, and 60 days late or more; -1 where nothing is due. */
  bucket: -1 | 0 | 1 | 2 | 3
}

/** How late an invoice is. */
export function age(document: VisibleDocument, date: BusinessDate): Age {
  if (!isIssuedInvoice(document) || document.archived) return { tone: 'neutral', days: 0, bucket: -1 }
  if (balance(document, date) === 0) return { tone: 'green', days: 0, bucket: -1 }
  const days = Math.max(0, Math.floor((Date.parse(date) - Date.parse(document.due)) / 86_400_000))
  if (days >= 60) return { tone: 'red', days, bucket: 3 }
  if (days >= 1) return { tone: 'amber', days, bucket: days >= 30 ? 2 : 1 }
  return { tone: 'blue', days, bucket: 0 }
}

/** The six months that end with the month of a day: billed and received in each, and what is open on that day by its age. */
export function snapshot(documents: readonly VisibleDocument[], date: BusinessDate) {
  const buckets: [Pence, Pence, Pence, Pence] = [0, 0, 0, 0]
  const months = lastMonths(date).map(month => ({ month, billed: 0, received: 0 }))
  const byMonth = new Map(months.map(entry => [entry.month, entry]))
  const monthOf = (day: BusinessDate) => (day && day <= date ? byMonth.get(day.slice(0, 7)) : undefined)
  let paidCount = 0
  let openCount = 0
  for (const document of documents) {
    if (!isIssuedInvoice(document)) continue
    for (const event of billing(document)) {
      const month = monthOf(event.date)
      if (month) month.billed += event.total
    }
    for (const payment of document.payments) {
      const month = monthOf(payment.date)
      if (month) month.received += payment.amount
    }
    if (document.archived) continue
    const { bucket } = age(document, date)
    if (bucket === -1) paidCount++
    else {
      openCount++
      buckets[bucket] += balance(document, date)
    }
  }
  const outstanding = buckets.reduce((sum, amount) => sum + amount)
  return { buckets, months, paidCount, openCount, outstanding, received: months.reduce((sum, month) => sum + month.received, 0) }
}

/** `YYYY-MM` of the month of a day and the five before it, oldest first. */
function lastMonths(date: BusinessDate): string[] {
  const last = Number(date.slice(0, 4)) * 12 + Number(date.slice(5, 7)) - 1
  return [5, 4, 3, 2, 1, 0].map(back => {
    const month = last - back
    return `${String(Math.floor(month / 12)).padStart(4, '0')}-${String((month % 12) + 1).padStart(2, '0')}`
  })
}
