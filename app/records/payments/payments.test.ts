import assert from 'node:assert/strict'
import { randomUUID } from 'node:crypto'
import { test } from 'node:test'
import { business, draft, setDay } from '../../main/sample.fake.ts'
import { status } from '../../shared/invoice-status.ts'
import type { RefundProposal } from '../../shared/records.ts'
import { issue } from '../documents/issuing.ts'
import { adjustPayment } from './adjustments.ts'
import { payment } from './payments.ts'

/** A business with an issued invoice over £100, due on 31 October; today is the 15th. */
function invoiced() {
  const records = business()
  const invoice = issue(records, draft(records).id)
  const pay = (amount: string, more = {}, requestId?: string) =>
    payment(records, invoice.id, { amount, date: '2026-10-10', ...more }, { requestId })
  const adjust = (input: object, requestId?: string) =>
    adjustPayment(records, invoice.id, { kind: 'refund', date: '2026-10-15', reason: 'Agreed', confirm: true, ...input }, { requestId })
  return { records, invoice, pay, adjust }
}

test('payments never exceed what is due, and carry a day on which money can have moved', () => {
  const { records, invoice, pay } = invoiced()
  pay('60')
  for (const amount of ['40.01', '0'])
    assert.throws(() => pay(amount), /^Error: Payment must be above zero and no more than the remaining balance\.$/)
  assert.throws(() => pay('1', { date: '2026-10-16' }), /^Error: A received payment cannot have a future date\.$/)
  assert.throws(() => pay('1', { date: '' }), /^Error: Choose a valid payment date\.$/)
  records.periodLocks = [{ id: 'q', from: '2026-10-01', to: '2026-10-10', reason: 'Closed', at: '' }]
  assert.throws(() => pay('1'), /^Error: Payment period is closed\./)
  pay('40', { date: '2026-10-15' })
  assert.equal(status(invoice), 'paid')
  invoice.archived = true
  assert.throws(() => pay('1'), /^Error: Choose an issued invoice\.$/)
})

test('a dialog that is sent twice records one payment; with other contents it is refused', () => {
  const { records, invoice, pay, adjust } = invoiced()
  const request = randomUUID().toUpperCase()
  const first = pay('60', { method: '', note: ' Thanks ' }, request)
  assert.equal(first.id, request.toLowerCase())
  const entries = records.activity.length
  assert.equal(pay('60.00', { method: 'Bank transfer', note: 'Thanks' }, request), first)
  assert.deepEqual([invoice.payments.length, records.activity.length], [1, entries])
  const conflict = { code: 'PAYMENT_REQUEST_CONFLICT' }
  for (const more of [{ date: '2026-10-11' }, { method: 'Cash' }, {}]) assert.throws(() => pay('60', more, request), conflict)
  assert.throws(() => pay('sixty', { note: 'Thanks' }, request), conflict)
  assert.throws(() => pay('1', {}, 'no-uuid'), conflict)
  const other = issue(records, draft(records).id)
  const again = { amount: '60', date: '2026-10-10', note: 'Thanks' }
  assert.throws(() => payment(records, other.id, again, { requestId: request }), conflict)

  const refund = { paymentId: first.id, amount: '10' }
  const second = adjust(refund, randomUUID())
  records.periodLocks = [{ id: 'q', from: '2026-10-01', to: '2026-10-31', reason: 'Closed', at: '' }]
  assert.equal(adjust(refund, second.id), second, 'also once its period is closed')
  for (const more of [{ amount: '11' }, { date: '2026-10-14' }, { kind: 'reversal' }, { reason: 'Other' }, { confirm: false }])
    assert.throws(() => adjust({ ...refund, ...more }, second.id), { code: 'PAYMENT_ADJUSTMENT_REQUEST_CONFLICT' })
  assert.throws(() => pay('10', {}, second.id), conflict)
})

test('a payment is given back in parts, but never more than it was', () => {
  const { records, invoice, pay, adjust } = invoiced()
  const { id: paymentId } = pay('100')
  const back = (amount: string, more = {}) => adjust({ paymentId, amount, ...more })
  assert.throws(() => back('10', { reason: ' ' }), /^Error: Confirm the adjustment and give a reason\.$/)
  assert.throws(() => back('10', { date: '2026-10-09' }), /^Error: Refund cannot predate the original payment\.$/)
  assert.throws(() => back('10', { date: '2026-10-16' }), /^Error: A refund cannot have a future date\./)
  assert.throws(() => back('10', { date: '' }), /^Error: Choose a valid refund date\.$/)
  assert.throws(() => back('10', { kind: 'gift' }), /^Error: Choose reversal or refund\.$/)
  assert.throws(() => back('10', { paymentId: 'gone' }), /^Error: Choose an original payment\.$/)
  for (const day of ['2026-10-10', '2026-10-15']) {
    records.periodLocks = [{ id: 'd', from: day, to: day, reason: 'Closed', at: '' }]
    assert.throws(() => back('10'), /^Error: Payment period is closed\./, 'neither the payment’s day nor the refund’s may be closed')
  }
  records.periodLocks = []
  back('30', { date: '2026-10-10' })
  assert.throws(() => back('70.01'), /^Error: Adjustment exceeds the unrefunded payment amount\.$/)
  assert.throws(() => adjust({ paymentId, kind: 'reversal' }), /^Error: A refunded payment cannot be marked as an entry mistake\./)
  const proposal = { id: 'proposal', invoiceId: invoice.id, paymentId, state: 'review-required' } as RefundProposal
  records.refundDrafts = [proposal]
  assert.throws(() => back('70'), /^Error: Void or resolve linked refund proposals/)
  proposal.state = 'void'
  back('70')
  assert.throws(() => back('0.01'), /^Error: This payment has already been fully resolved\.$/)
  assert.equal(status(invoice), 'unpaid')
})

test('a mistaken entry is reversed on its own day, however long ago', () => {
  const { records, invoice, pay, adjust } = invoiced()
  const { id: paymentId } = pay('40', { date: '2020-01-31' })
  const reversal = adjust({ paymentId, kind: 'reversal', amount: '1', date: '' })
  assert.deepEqual(
    [reversal.amount, reversal.date, reversal.method, reversal.actor?.userId],
    [-4000, '2020-01-31', 'Entry reversal', 'system'],
  )
  const { before, after } = records.activity[0] as unknown as Record<string, object>
  assert.deepEqual(before, { balance: 6000, status: 'partial' })
  assert.deepEqual(after, { balance: 10_000, status: 'unpaid', paymentId, adjustmentId: reversal.id, amount: -4000 })

  const linked = pay('5')
  linked.bankOrigin = { actionId: 'a', transactionId: 't', sessionId: 's' }
  assert.throws(() => adjust({ paymentId: linked.id, kind: 'reversal' }), /^Error: Bank-linked payment: open Bank reconciliation/)
  setDay('2026-11-01')
  assert.equal(status(invoice), 'overdue-partial')
})
