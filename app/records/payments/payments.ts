import { isIssuedInvoice } from '../../shared/finance.ts'
import { balance } from '../../shared/invoice-status.ts'
import type { Fields } from '../../shared/operations/actions.ts'
import type { BusinessDocument, BusinessRecords, Payment } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { append } from '../activity/chain.ts'
import { locked } from '../../shared/closed-periods.ts'
import { date, decimal, text, today } from '../helpers.ts'
import { amountAgain, newId, type Submission, submitted } from './requests.ts'

export type PaymentInput = Fields<'amount' | 'date' | 'method' | 'note'>

/** Records money received on an invoice. The same request a second time gives the first payment back and changes nothing. */
export function payment(records: BusinessRecords, documentId: string, input: PaymentInput, { requestId }: Submission = {}): Payment {
  const method = text(input.method, 80) || 'Bank transfer'
  const note = text(input.note, 500)
  const earlier = submitted(records, requestId, conflict)
  if (earlier) {
    const { document, payment } = earlier
    const same =
      document.id === documentId &&
      payment.amount === amountAgain(input.amount, conflict) &&
      payment.date === input.date &&
      payment.method === method &&
      payment.note === note
    if (!same || payment.amount < 0 || payment.adjustmentOf || isLinked(payment)) throw conflict()
    return payment
  }

  const document = activeInvoice(records, documentId)
  if (!document) throw refusal('Choose an issued invoice.')
  const amount = decimal(input.amount)
  if (amount === 0 || amount > balance(document)) throw refusal('Payment must be above zero and no more than the remaining balance.')
  if (!date(input.date)) throw refusal('Choose a valid payment date.')
  if (input.date > today()) throw refusal('A received payment cannot have a future date.')
  if (locked(records, input.date)) throw periodClosed()

  const received: Payment = { id: newId(requestId), amount, date: input.date, method, note }
  document.payments.push(received)
  append(records, `Recorded payment for ${document.number}`)
  return received
}

/** An invoice that money can still move on. */
export const activeInvoice = ({ documents }: Pick<BusinessRecords, 'documents'>, id: string): BusinessDocument | undefined =>
  documents.find(document => document.id === id && isIssuedInvoice(document) && !document.archived)

/** Whether a payment belongs to a bank statement or a stored original, not to somebody's typing. */
export const isLinked = ({ bankOrigin, sourceDocumentId }: Payment): boolean => Boolean(bankOrigin || sourceDocumentId)

export const periodClosed = () => refusal('Payment period is closed. Reopen it with a reason first.')

const conflict = () =>
  refusal(
    'This payment attempt has already changed. Check the invoice payment history before recording another payment.',
    'PAYMENT_REQUEST_CONFLICT',
  )
