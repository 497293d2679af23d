// An old invoice as it is stored, and what every save makes sure of.
import { candidate, verify } from '../records/attachment-context.ts'
import { invoiceKey } from '../records/documents/invoice-key.ts'
import { date, hasExactly } from '../records/helpers.ts'
import type { Check } from '../records/rules.ts'
import { isDigest, isList, isNew, isOneOf, isText, isWhole, type Unchecked } from '../records/values.ts'
import type { BusinessRecords, OldInvoice, Pence } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'
import { omit } from '../rights/hide-members.ts'
import { originalBytes, PDF_LIMIT } from './original.ts'

export const MAX_RECORDS = 10_000
const MAX_PENCE = 100_000_000_000
export const METHODS = ['Bank transfer', 'Cash', 'Card (external)', 'Other'] as const

type Original = NonNullable<OldInvoice['original']>
export type Payment = OldInvoice['payments'][number]
export type WithRegister = Pick<BusinessRecords, 'historicalReceivables'>

export const invalid = (text: Text) => refusal(text, 'HISTORICAL_RECEIVABLES_INVALID')

/** What is still owed; null when nobody knows. */
export const remaining = ({ openingPence, payments }: Pick<OldInvoice, 'openingPence' | 'payments'>): Pence | null =>
  openingPence === null ? null : payments.reduce((left, { amountPence }) => left - amountPence, openingPence)

export const hasUnknownBalances = ({ historicalReceivables = [] }: WithRegister): boolean =>
  historicalReceivables.some(({ openingPence }) => openingPence === null)

/** An original is told by this, never by how its bytes are kept. */
export function originalMetadata(original: OldInvoice['original']): Omit<Original, 'data'> | null {
  if (!original) return null
  const { name, type, size, sha256 } = original
  return { name, type, size, sha256 }
}

const UUID = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/
export const isUUID = (value: unknown): value is string => typeof value === 'string' && UUID.test(value)
export const isAmount = (value: unknown, least = 0): value is Pence => isWhole(value, least, MAX_PENCE)
export const isShortText = (value: unknown, max: number): value is string =>
  isText(value, max) && value.trim() === value && !/[\p{Cc}\p{Cf}]/u.test(value)

const ORIGINAL = ['name', 'type', 'data', 'size', 'sha256'] as const satisfies (keyof Original)[]
const PAYMENT = ['id', 'date', 'amountPence', 'method', 'reference'] as const satisfies (keyof Payment)[]
const INVOICE = [
  'clientId',
  'number',
  'issuedOn',
  'startsOn',
  'dueOn',
  'originalPence',
  'openingPence',
  'currency',
  'id',
  'original',
  'payments',
] as const satisfies (keyof OldInvoice)[]

export function validateOriginal(original: Unchecked<Original>): void {
  if (original === null) return
  const sound =
    hasExactly(original, ORIGINAL) &&
    isShortText(original?.name, 200) &&
    /^[^<>:"/\\|?*]+\.pdf$/i.test(original.name) &&
    original.type === 'application/pdf' &&
    isWhole(original.size, 1, PDF_LIMIT) &&
    isDigest(original.sha256)
  if (!sound) throw invalid('The original must be a PDF of up to 2 MB.')
  const { data, size, sha256 } = original as Original
  // Every save asks. The store of originals proves the bytes when it reads them, and needn't for this.
  if (!candidate(data)) originalBytes(original as Original).fill(0)
  else if (verify(data, PDF_LIMIT, 'application/pdf') !== size || data.sha !== sha256) {
    throw invalid('The original PDF did not pass its integrity check.')
  }
}

/** Two payments of one invoice never share it: the second would be the first one entered again. */
export const paymentKey = ({ date, amountPence, method, reference }: Payment) => JSON.stringify([date, amountPence, method, reference])

function isInvoice(invoice: Unchecked<OldInvoice>, clients: ReadonlySet<unknown>): invoice is OldInvoice {
  if (!hasExactly(invoice, INVOICE)) return false
  const { id, clientId, number, currency, issuedOn, startsOn, dueOn, originalPence, openingPence, payments } = invoice as Record<
    keyof OldInvoice,
    unknown
  >
  const isKnown = openingPence !== null
  return (
    isUUID(id) &&
    clients.has(clientId) &&
    isShortText(number, 80) &&
    number !== '' &&
    currency === 'GBP' &&
    date(issuedOn) &&
    (isKnown ? date(startsOn) && startsOn > issuedOn : startsOn === '') &&
    (dueOn === '' || (date(dueOn) && dueOn >= issuedOn)) &&
    isAmount(originalPence, 1) &&
    isList(payments, MAX_RECORDS) &&
    (isKnown ? isAmount(openingPence) && openingPence <= originalPence : payments.length === 0)
  )
}

const isPayment = (payment: Payment, { startsOn }: OldInvoice) =>
  hasExactly(payment, PAYMENT) &&
  isUUID(payment.id) &&
  date(payment.date) &&
  payment.date >= startsOn &&
  isAmount(payment.amountPence, 1) &&
  isOneOf(METHODS, payment.method) &&
  isShortText(payment.reference, 120)

/** Throws the first fault of the register. */
export const validate: Check = ({ version, historicalReceivables, clients }) => {
  if (historicalReceivables === undefined && version === 1) return
  if (version !== 2 || !isList(historicalReceivables, MAX_RECORDS) || historicalReceivables.length === 0) {
    throw invalid('Unsupported old invoice records.')
  }
  const known = new Set<unknown>(clients.map(client => client.id))
  const [ids, keys, paymentIds] = [new Set<unknown>(), new Set<unknown>(), new Set<unknown>()]
  for (const invoice of historicalReceivables) {
    if (!isInvoice(invoice, known) || !isNew(invoice.id, ids)) throw invalid('Invalid old invoice record.')
    if (!isNew(invoiceKey(invoice), keys)) throw invalid('Repeated old invoice number for the same customer.')
    validateOriginal(invoice.original)
    const faces = new Set<unknown>()
    for (const payment of invoice.payments) {
      if (!isPayment(payment, invoice) || !isNew(payment.id, paymentIds)) throw invalid('Invalid old invoice payment.')
      if (!isNew(paymentKey(payment), faces)) throw invalid('Repeated payment on an old invoice.')
    }
    if ((remaining(invoice) ?? 0) < 0) throw invalid('Recorded payments exceed the opening balance.')
  }
}

/** What never changes once it is saved, but for marking the invoice unpaid. */
export const immutable = (invoice: OldInvoice) => ({ ...omit(invoice, 'payments'), original: originalMetadata(invoice.original) })
