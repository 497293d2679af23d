import type { BusinessDate, BusinessRecords, Payment, Pence } from '../shared/records.ts'
import { isIssuedInvoice, matchingPayments } from '../shared/finance.ts'
import { balance } from '../shared/invoice-status.ts'
import type { Suggestion } from '../shared/bank-import.ts'

/** An invoice that can receive a payment from a statement. */
export interface PaymentTarget {
  id: string
  number: string
  clientId: string
  name: string
  date: BusinessDate
  balance: Pence
  payments: readonly Payment[]
  historical: boolean
}

/** Every issued invoice that still counts, with the name that its client has today. */
export function invoices({ documents, clients }: Pick<BusinessRecords, 'documents' | 'clients'>): PaymentTarget[] {
  const names = new Map(clients.map(({ id, name }) => [id, name]))
  return documents
    .filter(document => isIssuedInvoice(document) && !document.archived)
    .map(document => ({
      id: document.id,
      number: document.number ?? '',
      clientId: document.clientId,
      name: names.get(document.clientId) ?? document.client.name,
      date: document.date,
      balance: balance(document),
      payments: document.payments,
      historical: false,
    }))
}

/** Text without what banks and programs change on its way: case, blanks, signs. */
export const normalised = (text: string) =>
  text
    .normalize('NFKC')
    .toUpperCase()
    .replaceAll(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()

/** Whether a value stands in a text as whole words. Both are normalised; a short value would be found anywhere. */
export const hasWords = (text: string, value: string) => value.length >= 3 && ` ${text} `.includes(` ${value} `)

interface Line {
  date: BusinessDate
  amount: Pence
  description: string
  reference: string
  reviewRequired?: boolean
}

const MOST = 12

/** Each is looked for in every line of a statement, so it is put into plain words once. */
const words = new WeakMap<PaymentTarget, { number: string; name: string }>()
function wordsOf(target: PaymentTarget) {
  const known = words.get(target) ?? { number: normalised(target.number), name: normalised(target.name) }
  words.set(target, known)
  return known
}

/** Which invoices have a payment of an amount. All lines of a statement ask the same invoices, so it is found out once. */
const paid = new WeakMap<readonly PaymentTarget[], ReadonlyMap<Pence, ReadonlySet<PaymentTarget>>>()
function paidLike(targets: readonly PaymentTarget[], { amount }: Line) {
  let known = paid.get(targets)
  if (!known) {
    const found = new Map<Pence, Set<PaymentTarget>>()
    for (const target of targets) {
      for (const { amount } of target.payments) found.set(amount, (found.get(amount) ?? new Set()).add(target))
    }
    paid.set(targets, (known = found))
  }
  return known.get(amount)
}

/** The invoices that a line of a statement most likely pays, the likeliest first. `recorded` finds the payments that may be the one. */
export function suggest(targets: readonly PaymentTarget[], line: Line, recorded = matchingPayments): Suggestion[] {
  const { date, amount, description, reference, reviewRequired = false } = line
  const alike = paidLike(targets, line)
  const text = normalised(`${description} ${reference}`)
  const scored = targets.flatMap((target): Suggestion[] => {
    const payments = alike?.has(target) ? recorded(target, date, amount) : []
    // Most invoices are paid: words needn't be looked for in them.
    const isOpen = target.balance >= amount && date >= target.date
    if (payments.length === 0 && !isOpen) return []
    const known = wordsOf(target)
    const number = hasWords(text, known.number)
    const name = hasWords(text, known.name)
    const exact = target.balance === amount
    // Several clients may pay the same within a week.
    const existing = payments.filter(payment => payment.date === date || number || name).length
    if (existing === 0 && !(isOpen && (number || name || exact))) return []
    const { id, clientId, historical } = target
    return [
      {
        id,
        clientId,
        number: target.number,
        name: target.name,
        historical,
        score: (number ? 50 : 0) + (name ? 30 : 0) + (exact ? 20 : 0) + (existing > 0 ? 15 : 0),
        strong: number && name && (exact || existing === 1) && !reviewRequired,
        existing,
      },
    ]
  })
  return scored.toSorted((a, b) => b.score - a.score).slice(0, MOST)
}
