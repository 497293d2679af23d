import { actor } from '../../request.ts'
import { now } from '../../shared/business-date.ts'
import { unrefunded } from '../../shared/finance.ts'
import { balance, status } from '../../shared/invoice-status.ts'
import type { Fields } from '../../shared/operations/actions.ts'
import type { BusinessDate, BusinessDocument, BusinessRecords, Payment, RefundProposal } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { append } from '../activity/chain.ts'
import { locked } from '../../shared/closed-periods.ts'
import { date, decimal, text, today } from '../helpers.ts'
import { amountAgain, newId, type Submission, submitted } from './requests.ts'
import { activeInvoice, isLinked, periodClosed } from './payments.ts'

type AdjustmentInput = Fields<'paymentId' | 'kind' | 'amount' | 'date' | 'reason' | 'confirm'>

const METHODS = { reversal: 'Entry reversal', refund: 'Refund' } as const

/** Answers a payment with a linked negative entry: a reversal if it was entered by mistake, a refund if money went back. */
export function adjustPayment(
  records: BusinessRecords,
  documentId: string,
  input: AdjustmentInput,
  { requestId }: Submission = {},
): Payment {
  const reason = text(input.reason, 1000)
  const earlier = submitted(records, requestId, conflict)
  if (earlier) {
    if (earlier.document.id !== documentId || !isSameAdjustment(earlier.payment, earlier.document, input, reason)) throw conflict()
    return earlier.payment
  }

  const document = activeInvoice(records, documentId)
  if (!document) throw refusal('Choose an active issued invoice.')
  const original = originalPayment(document, input)
  if (!original) throw refusal('Choose an original payment.')
  if (original.bankOrigin) {
    throw refusal('Bank-linked payment: open Bank reconciliation and undo its session. No payment was changed.')
  }
  if (input.confirm !== true || !reason) throw refusal('Confirm the adjustment and give a reason.')
  // Payment ids are unique within their invoice only.
  const isProposed = ({ invoiceId, paymentId, state }: RefundProposal) =>
    invoiceId === document.id && paymentId === original.id && state !== 'void'
  if (records.refundDrafts.some(isProposed)) {
    throw refusal('Void or resolve linked refund proposals before adjusting this payment.')
  }
  const { kind } = input
  if (kind !== 'reversal' && kind !== 'refund') throw refusal('Choose reversal or refund.')

  const adjustments = document.payments.filter(payment => payment.adjustmentOf === original.id)
  const available = unrefunded(document, original)
  if (available <= 0 || adjustments.some(payment => payment.kind === 'reversal')) {
    throw refusal('This payment has already been fully resolved.')
  }
  if (kind === 'reversal' && adjustments.length > 0) {
    throw refusal('A refunded payment cannot be marked as an entry mistake. Resolve the remaining amount as a refund.')
  }
  const amount = kind === 'reversal' ? available : decimal(input.amount)
  if (amount === 0 || amount > available) throw refusal('Adjustment exceeds the unrefunded payment amount.')
  const day = kind === 'reversal' ? original.date : refundDate(input.date, original)
  if (locked(records, day) || locked(records, original.date)) throw periodClosed()

  const adjustment: Payment = {
    id: newId(requestId),
    amount: -amount,
    date: day,
    method: METHODS[kind],
    note: reason,
    kind,
    adjustmentOf: original.id,
    recordedAt: now().toISOString(),
    actor: actor(),
    reason,
  }
  const before = { balance: balance(document), status: status(document) }
  document.payments.push(adjustment)
  append(records, kind === 'refund' ? 'Recorded linked refund' : 'Reversed mistaken manual payment', {
    entityType: 'payment-adjustment',
    entityId: adjustment.id,
    source: 'manual-payment',
    reason,
    before,
    after: {
      balance: balance(document),
      status: status(document),
      paymentId: original.id,
      adjustmentId: adjustment.id,
      amount: adjustment.amount,
    },
  })
  return adjustment
}

const originalPayment = ({ payments }: BusinessDocument, { paymentId }: AdjustmentInput) =>
  payments.find(payment => payment.id === paymentId && payment.amount > 0)

function refundDate(value: unknown, original: Payment): BusinessDate {
  if (!date(value)) throw refusal('Choose a valid refund date.')
  if (value < original.date) throw refusal('Refund cannot predate the original payment.')
  if (value > today()) throw refusal('A refund cannot have a future date. Record it when paid.')
  return value
}

/** Whether an entry is what this form would record now. Its period may have been closed since. */
function isSameAdjustment(entry: Payment, document: BusinessDocument, input: AdjustmentInput, reason: string): boolean {
  const original = originalPayment(document, input)
  const { kind } = input
  if (!original || original.bankOrigin || isLinked(entry) || (kind !== 'reversal' && kind !== 'refund') || input.confirm !== true)
    return false
  const [amount, day] = kind === 'reversal' ? [original.amount, original.date] : [amountAgain(input.amount, conflict), input.date]
  return (
    entry.adjustmentOf === original.id &&
    entry.kind === kind &&
    entry.reason === reason &&
    entry.note === reason &&
    entry.method === METHODS[kind] &&
    entry.amount === -amount &&
    entry.date === day
  )
}

const conflict = () =>
  refusal(
    'This adjustment attempt has already changed. Check the invoice payment history before recording another reversal or refund.',
    'PAYMENT_ADJUSTMENT_REQUEST_CONFLICT',
  )
