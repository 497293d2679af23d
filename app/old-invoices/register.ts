// Invoices that were issued before the business used the program: what they were about, what was still owed on the day on which
// they were taken over, and what was paid since. They are never corrected: who wants another balance undoes the import.
import { isDeepStrictEqual } from 'node:util'
import { append } from '../records/activity/chain.ts'
import type { LoggedAction } from '../shared/activity-words.ts'
import { locked } from '../shared/closed-periods.ts'
import { invoiceKey, issuedInvoiceKeys } from '../records/documents/invoice-key.ts'
import { date, id, today } from '../records/helpers.ts'
import { isOneOf, isText } from '../records/values.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessDate, BusinessRecords, OldInvoice } from '../shared/records.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import type { MarkUnpaidStatus } from '../shared/state.ts'
import type { Text } from '../shared/texts/index.ts'
import { pence, review } from './entry.ts'
import {
  immutable,
  invalid,
  isAmount,
  isShortText,
  isUUID,
  MAX_RECORDS,
  METHODS,
  originalMetadata,
  type Payment,
  paymentKey,
  remaining,
  validateOriginal,
  type WithRegister,
} from './stored.ts'

/** Whether money that is owed from a day on would change figures that are closed. */
const crossesClosedPeriod = ({ periodLocks }: Pick<BusinessRecords, 'periodLocks'>, from: BusinessDate, day: BusinessDate) =>
  periodLocks.some(period => period.to >= from && period.from <= day)

const audit = (records: BusinessRecords, action: LoggedAction, entityId: string, details: object) =>
  append(records, action, { entityType: 'old-invoice', entityId, ...details })

/** Adds an old invoice. The same one again gives back what is there. */
export function save(
  records: BusinessRecords,
  input: unknown,
  original: OldInvoice['original'],
  { vatNotStated = false }: { vatNotStated?: boolean } = {},
): { invoiceId: string; duplicate: boolean } {
  const day = today()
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
export function recordPayment(records: BusinessRecords, input: PaymentInput): { invoiceId: string; paymentId: string; duplicate: boolean } {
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
    input.date > today() ||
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
): { invoiceId: string; duplicate: boolean } {
  const day = today()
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

/** The source of those that came from a folder or an archive, and of one that somebody typed. */
export const [IMPORTED, TYPED] = ['invoice-import', 'typed-invoice'] as const

/** Notes which old invoices were saved together, so that they can be taken back together. */
export function recordImport(
  records: BusinessRecords,
  saved: readonly string[],
  source: typeof IMPORTED | typeof TYPED = IMPORTED,
): string | null {
  if (saved.length === 0) return null
  const batch = id()
  append(records, 'Imported old invoices', {
    entityType: 'old-invoice-import',
    entityId: batch,
    records: saved.map(id => ({ id, number: find(records, id).number })),
    source,
  })
  return batch
}
