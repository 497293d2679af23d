// Invoices that were issued before the business used the program: what they were about, what was still owed on the day on which
// they were taken over, and what was paid since. They are never corrected: who wants another balance undoes the import.
import { isDeepStrictEqual } from 'node:util'
import { append } from '../records/activity/chain.ts'
import { candidate, verify } from '../records/attachment-context.ts'
import { locked } from '../records/closed-periods.ts'
import { invoiceKey, issuedInvoiceKeys } from '../records/documents/invoice-key.ts'
import { date, id, today } from '../records/helpers.ts'
import type { Check } from '../records/rules.ts'
import { isList, isNew, isOneOf, isText, isWhole, type Unchecked } from '../records/values.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessDate, BusinessRecords, OldInvoice, Pence } from '../shared/records.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import type { MarkUnpaidStatus } from '../shared/state.ts'
import type { Text } from '../shared/texts/index.ts'
import { omit } from '../vault/hide-members.ts'
import { pence, review } from './entry.ts'
import { originalBytes, PDF_LIMIT } from './original.ts'

export { invoiceKey, issuedInvoiceKeys }

const MAX_RECORDS = 10_000
const MAX_PENCE = 100_000_000_000
const METHODS = ['Bank transfer', 'Cash', 'Card (external)', 'Other'] as const

type Original = NonNullable<OldInvoice['original']>
type Payment = OldInvoice['payments'][number]
type WithRegister = Pick<BusinessRecords, 'historicalReceivables'>
type Periods = Pick<BusinessRecords, 'periodLocks'>

const invalid = (text: Text) => refusal(text, 'HISTORICAL_RECEIVABLES_INVALID')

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

// ---- What may be stored

const UUID = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/
const isUUID = (value: unknown): value is string => typeof value === 'string' && UUID.test(value)
const isAmount = (value: unknown, least = 0): value is Pence => isWhole(value, least, MAX_PENCE)
const isShortText = (value: unknown, max: number): value is string =>
  isText(value, max) && value.trim() === value && !/[\p{Cc}\p{Cf}]/u.test(value)

const hasExactly = (value: unknown, names: readonly string[]): boolean =>
  typeof value === 'object' &&
  value !== null &&
  !Array.isArray(value) &&
  Object.keys(value).length === names.length &&
  names.every(name => Object.hasOwn(value, name))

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

function validateOriginal(original: Unchecked<Original>): void {
  if (original === null) return
  const sound =
    hasExactly(original, ORIGINAL) &&
    isShortText(original?.name, 200) &&
    /^[^<>:"/\\|?*]+\.pdf$/i.test(original.name) &&
    original.type === 'application/pdf' &&
    isWhole(original.size, 1, PDF_LIMIT) &&
    typeof original.sha256 === 'string' &&
    /^[\da-f]{64}$/.test(original.sha256)
  if (!sound) throw invalid('The original must be a PDF of up to 2 MB.')
  const { data, size, sha256 } = original as Original
  // Every save asks. The store of originals proves the bytes when it reads them, and needn't for this.
  if (!candidate(data)) originalBytes(original as Original).fill(0)
  else if (verify(data, PDF_LIMIT, 'application/pdf') !== size || data.sha !== sha256) {
    throw invalid('The original PDF did not pass its integrity check.')
  }
}

/** Two payments of one invoice never share it: the second would be the first one entered again. */
const paymentKey = ({ date, amountPence, method, reference }: Payment) => JSON.stringify([date, amountPence, method, reference])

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

// ---- Changes

/** Whether money that is owed from a day on would change figures that are closed. */
const crossesClosedPeriod = ({ periodLocks }: Periods, from: BusinessDate, day: BusinessDate) =>
  periodLocks.some(period => period.to >= from && period.from <= day)

/** What never changes once it is saved, but for marking the invoice unpaid. */
const immutable = (invoice: OldInvoice) => ({ ...omit(invoice, 'payments'), original: originalMetadata(invoice.original) })

const audit = (records: BusinessRecords, action: string, entityId: string, details: object) =>
  append(records, action, { entityType: 'old-invoice', entityId, ...details })

/** Adds an old invoice. The same one again gives back what is there. */
export function save(
  records: BusinessRecords,
  input: unknown,
  original: OldInvoice['original'],
  day: BusinessDate = today(),
  { vatNotStated = false }: { vatNotStated?: boolean } = {},
): { invoiceId: string; duplicate: boolean } {
  const { invoice } = review(
    records.clients.filter(client => !client.deletedAt),
    input,
    day,
  )
  if (!invoice) throw invalid('Check the customer, dates and amounts before saving.')
  validateOriginal(original)

  const register = records.historicalReceivables ?? []
  const key = invoiceKey(invoice)
  const saved = register.find(other => invoiceKey(other) === key)
  if (saved) {
    if (isDeepStrictEqual(immutable(saved), { ...invoice, id: saved.id, original: originalMetadata(original) })) {
      return { invoiceId: saved.id, duplicate: true }
    }
    throw codedRefusal(
      'HISTORICAL_RECEIVABLES_CONFLICT',
      'An old invoice with that number is already saved for this customer. Review the saved record.',
    )
  }
  if (issuedInvoiceKeys(records.documents).has(key)) {
    throw codedRefusal(
      'HISTORICAL_RECEIVABLES_CONFLICT',
      'An issued invoice with this number already exists for this customer. Open the issued invoice.',
    )
  }
  if (invoice.openingPence && crossesClosedPeriod(records, invoice.startsOn, day)) {
    throw codedRefusal(
      'HISTORICAL_BALANCE_CLOSED',
      'The old invoice balance affects a closed period. Save it for reference with an unknown balance or choose an open balance date.',
    )
  }
  if (register.length >= MAX_RECORDS) throw invalid('The old invoice register is full.')

  const added: OldInvoice = { ...invoice, id: id(), original, payments: [] }
  records.version = 2
  records.historicalReceivables = [...register, added]
  const { number, clientId, openingPence } = added
  audit(records, 'Saved old invoice', added.id, { after: { number, clientId, openingPence, ...(vatNotStated && { vatNotStated }) } })
  return { invoiceId: added.id, duplicate: false }
}

function find({ historicalReceivables = [] }: WithRegister, invoiceId: unknown): OldInvoice {
  const invoice = historicalReceivables.find(invoice => invoice.id === invoiceId)
  if (!invoice) throw invalid('Choose a saved old invoice from this company.')
  return invoice
}

type PaymentInput = Fields<'invoiceId' | 'operationId' | 'expectedRemainingPence' | 'date' | 'amount' | 'method' | 'reference'>

/** Records money received since the balance date. The same attempt again changes nothing, whatever has happened since. */
export function recordPayment(
  records: BusinessRecords,
  input: PaymentInput,
  day: BusinessDate = today(),
): { invoiceId: string; paymentId: string; duplicate: boolean } {
  const invoice = find(records, input.invoiceId)
  const owed = remaining(invoice)
  if (owed === null) {
    throw refusal('The balance is unknown. This invoice was saved for reference.', 'HISTORICAL_PAYMENT_BALANCE_UNKNOWN')
  }
  const { operationId, expectedRemainingPence: expected, method } = input
  const amountPence = isText(input.amount, 30) ? pence(input.amount) : null
  const reference = typeof input.reference === 'string' ? input.reference.trim() : input.reference
  if (
    !isUUID(operationId) ||
    !isAmount(expected) ||
    !amountPence ||
    !date(input.date) ||
    input.date < invoice.startsOn ||
    input.date > day ||
    !isOneOf(METHODS, method) ||
    !isShortText(reference, 120)
  ) {
    throw codedRefusal('HISTORICAL_PAYMENT_INPUT', 'Check the payment amount, date and method.')
  }
  const payment: Payment = { id: operationId, date: input.date, amountPence, method: method as string, reference }
  const result = { invoiceId: invoice.id, paymentId: payment.id }

  for (const other of records.historicalReceivables ?? []) {
    const earlier = other.payments.find(({ id }) => id === payment.id)
    if (!earlier) continue
    if (other === invoice && isDeepStrictEqual(earlier, payment)) return { ...result, duplicate: true }
    throw codedRefusal('HISTORICAL_PAYMENT_REVIEW', 'This payment attempt already used different values.')
  }
  if (issuedInvoiceKeys(records.documents).has(invoiceKey(invoice))) {
    throw codedRefusal(
      'HISTORICAL_PAYMENT_OVERLAP',
      'Open the issued invoice with this number to record its payment. Review any payments already on the imported copy.',
    )
  }
  if (owed !== expected) {
    throw codedRefusal('HISTORICAL_PAYMENT_REVIEW', 'The balance changed. Review the old invoice before recording another payment.')
  }
  if (amountPence > owed) throw codedRefusal('HISTORICAL_PAYMENT_AMOUNT', 'Payment exceeds the remaining balance.')
  if (invoice.payments.some(other => paymentKey(other) === paymentKey(payment))) {
    throw codedRefusal(
      'HISTORICAL_PAYMENT_DUPLICATE',
      'A payment with these details is already recorded. Review the history. Use a distinct reference for a separate payment.',
    )
  }
  if (locked(records, payment.date)) throw codedRefusal('HISTORICAL_PAYMENT_PERIOD_CLOSED', 'The payment period is closed.')
  if (invoice.payments.length >= MAX_RECORDS) throw invalid('The old invoice payment history is full.')

  invoice.payments.push(payment)
  const { id: paymentId, date: paidOn } = payment
  audit(records, 'Recorded an old invoice payment', invoice.id, { after: { paymentId, date: paidOn, amountPence } })
  return { ...result, duplicate: false }
}

const balanceDate = ({ openingPence, startsOn }: OldInvoice, day: BusinessDate) => (openingPence === null ? day : startsOn)

/** Whether the whole of an old invoice can be made due, or why not. */
export function markUnpaidStatus(
  records: Pick<BusinessRecords, 'documents' | 'periodLocks'>,
  invoice: OldInvoice,
  day: BusinessDate = today(),
  issued: { has(key: string): boolean } = issuedInvoiceKeys(records.documents),
): MarkUnpaidStatus {
  const from = balanceDate(invoice, day)
  if (invoice.payments.length > 0) return 'payments'
  if (issued.has(invoiceKey(invoice))) return 'overlap'
  if (invoice.openingPence === invoice.originalPence) return 'unpaid'
  if (from <= invoice.issuedOn) return 'date'
  return crossesClosedPeriod(records, from, day) ? 'closed' : 'allowed'
}

const WHY_NOT = {
  payments: 'This old invoice has recorded payments. Review its payment history.',
  overlap: 'Review the issued invoice with this number before changing its imported copy.',
  date: 'Set the opening balance after the invoice date.',
  closed: 'The old invoice balance affects a closed period.',
} as const satisfies Partial<Record<MarkUnpaidStatus, Text>>

/** Makes the whole of an old invoice due from its balance date on; one whose balance nobody knew is due from today. */
export function markUnpaid(
  records: BusinessRecords,
  { invoiceId, expectedOpeningPence: expected }: Fields<'invoiceId' | 'expectedOpeningPence'>,
  day: BusinessDate = today(),
): { invoiceId: string; duplicate: boolean } {
  const invoice = find(records, invoiceId)
  if (expected !== null && !isAmount(expected)) throw invalid('Review the old invoice balance again.')
  const status = markUnpaidStatus(records, invoice, day)
  if (status === 'unpaid') return { invoiceId: invoice.id, duplicate: true }
  if (status !== 'allowed') throw invalid(WHY_NOT[status])
  if (invoice.openingPence !== expected) throw invalid('The balance changed. Reopen the old invoice and review it.')
  const balance = () => ({ openingPence: invoice.openingPence, startsOn: invoice.startsOn })
  const before = balance()
  invoice.startsOn = balanceDate(invoice, day)
  invoice.openingPence = invoice.originalPence
  audit(records, 'Marked old invoice as unpaid', invoice.id, { before, after: balance() })
  return { invoiceId: invoice.id, duplicate: false }
}

/** Notes which old invoices were saved together, so that they can be taken back together. */
export function recordImport(records: BusinessRecords, saved: readonly string[]): string | null {
  if (saved.length === 0) return null
  const batch = id()
  append(records, 'Imported old invoices', {
    entityType: 'old-invoice-import',
    entityId: batch,
    records: saved.map(id => ({ id, number: find(records, id).number })),
    source: 'invoice-import',
  })
  return batch
}

// ---- Copies of the records on other computers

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

function union(ours: OldInvoice, theirs: OldInvoice, others: Periods, issued: { has(key: string): boolean }): Payment[] | null {
  if (issued.has(invoiceKey(theirs))) return null
  const own = new Set(ours.payments.map(({ id }) => id))
  if (theirs.payments.some(({ id, date }) => !own.has(id) && locked(others, date))) return null
  const known = new Map(theirs.payments.map(payment => [payment.id, payment]))
  const faces = new Set(theirs.payments.map(paymentKey))
  const payments = [...theirs.payments]
  for (const payment of ours.payments) {
    const same = known.get(payment.id)
    if (same ? !isDeepStrictEqual(same, payment) : faces.has(paymentKey(payment)) || locked(others, payment.date)) return null
    if (!same) payments.push(payment)
  }
  const fits = payments.length <= MAX_RECORDS && (remaining({ ...theirs, payments }) ?? 0) >= 0
  return fits ? payments : null
}
