import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, changed, draft, last, setDay } from '../main/sample.fake.ts'
import { issue } from '../records/documents/issuing.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { invoicedBefore } from '../shared/quote-terms.ts'
import { quoteState } from './quotes.ts'

/** A business with an issued quotation over £100. */
function quoted() {
  const records = business()
  const { id } = issue(records, draft(records, { kind: 'quote', expiryDate: '2026-10-31' }).id)
  return { records, id }
}
const byId = ({ documents }: BusinessRecords, id: string | undefined) => documents.find(document => document.id === id)!

test('an accepted quotation becomes one job and one invoice, however often it is asked for', () => {
  const { records, id } = quoted()
  assert.throws(() => changed(records, 'quote-convert', { id }), /^Error: Accept the quote first\.$/)
  let next = changed(records, 'quote-state', { id, state: 'accepted' })
  for (let i = 0; i < 2; i++) next = changed(next, 'quote-job', { id })
  next = changed(next, 'quote-convert', { id })
  next = changed(next, 'duplicate', { id, convert: true })
  assert.deepEqual([next.jobs.length, next.documents.length], [1, 2])

  const invoice = byId(next, byId(next, id).conversionId)
  assert.deepEqual(
    [invoice.kind, invoice.total, invoice.jobId, invoice.sourceQuoteId, invoice.date],
    ['invoice', 10_000, next.jobs[0]?.id, id, '2026-10-15'],
  )
  assert.deepEqual([next.jobs[0]?.title, next.jobs[0]?.address, next.jobs[0]?.quoteId], ['Work', '2 Dale Road, York', id])
  assert.throws(() => changed(next, 'quote-state', { id, state: 'rejected' }), /already converted/)
  assert.throws(() => changed(next, 'correct-document', { id }), /^Error: Duplicate an accepted\/converted quote/)
})

test('the invoice of a quotation can be made anew only once the first one is gone for good', () => {
  const { records, id } = quoted()
  const next = changed(changed(records, 'quote-state', { id, state: 'accepted' }), 'quote-convert', { id })
  const invoice = last(next.documents)
  invoice.deletedAt = '2026-10-15T12:00:00.000Z'
  assert.throws(() => changed(next, 'quote-convert', { id }), /is in Deleted/)
  invoice.purgedAt = invoice.deletedAt
  delete invoice.sourceQuoteId
  const again = changed(next, 'quote-convert', { id })
  assert.equal(byId(again, byId(again, id).conversionId).purgedAt, undefined)
  assert.equal(again.documents.length, 3)
})

test('an offer that changed after it was accepted needs a new yes', () => {
  const { records, id } = quoted()
  const next = changed(records, 'quote-state', { id, state: 'accepted' })
  byId(next, id).revision = 1
  assert.throws(() => changed(next, 'quote-convert', { id }), /^Error: The accepted version changed/)
  const anew = changed(next, 'quote-state', { id, state: 'accepted' })
  assert.match(changed(anew, 'quote-convert', { id }).documents[1]?.conversionKey ?? '', /\|2\|1$/)
})

test('an offer runs out on its day, but a late yes counts', () => {
  const { records, id } = quoted()
  const state = () => quoteState(byId(records, id))
  assert.equal(state(), 'issued')
  byId(records, id).manualSentAt = '2026-10-15T12:00:00.000Z'
  assert.equal(state(), 'sent')
  setDay('2026-11-01')
  assert.equal(state(), 'expired')
  assert.equal(quoteState(byId(changed(records, 'quote-state', { id, state: 'accepted' }), id)), 'accepted')
})

test('what was invoiced on the job of a quotation is known before all of it is charged', () => {
  const { records, id } = quoted()
  let next = changed(changed(records, 'quote-state', { id, state: 'accepted' }), 'quote-job', { id })
  const { jobId } = byId(next, id)
  const deposit = draft(next, { jobId, lines: [{ description: 'Deposit', quantity: 1, price: 30 }] })
  const before = (of = { id: '', sourceQuoteId: id }) => invoicedBefore(next.documents, of).map(({ number }) => number)
  assert.deepEqual(before(), [], 'a draft asks for nothing yet')
  issue(next, deposit.id)
  next = changed(next, 'quote-convert', { id })
  assert.equal(last(next.documents).total, 10_000)
  assert.deepEqual(before({ id: last(next.documents).id, sourceQuoteId: id }), ['INV-00001'])
})

test('a deposit can still be asked for once the invoice of the whole sum has been begun', () => {
  const { records, id } = quoted()
  let next = changed(changed(records, 'quote-state', { id, state: 'accepted' }), 'quote-convert', { id })
  next = changed(next, 'quote-job', { id })
  const [job, invoice] = [next.jobs[0], last(next.documents)]
  assert.deepEqual([byId(next, id).jobId, invoice.jobId], [job?.id, job?.id])
  issue(next, draft(next, { jobId: job?.id, lines: [{ description: 'Deposit', quantity: 1, price: 30 }] }).id)
  assert.deepEqual(
    invoicedBefore(next.documents, invoice).map(({ number }) => number),
    ['INV-00001'],
  )
})

test('a quotation that somebody marked as sent counts as sent everywhere, until that is taken back', () => {
  const { records, id } = quoted()
  const accepted = changed(records, 'quote-state', { id, state: 'accepted' })
  const sent = changed(accepted, 'quote-state', { id, state: 'sent' })
  const quote = byId(sent, id)
  assert.deepEqual([quoteState(quote), quote.manualSentAt, quote.acceptedVersion], ['sent', '2026-10-15T12:00:00.000Z', undefined])
  const back = changed(sent, 'undo-sent', { id, confirm: true, reason: 'Still in the drawer' })
  assert.equal(quoteState(byId(back, id)), 'issued')
})
