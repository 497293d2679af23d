import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, changed, draft, last, setDay } from '../main/sample.fake.ts'
import { issue } from '../records/documents/issuing.ts'
import { canonical } from '../records/work/work.ts'
import { workAmount } from '../shared/money-math.ts'
import type { BusinessRecords, Worker } from '../shared/records.ts'

/** A job for a client who pays £45 an hour, on which Ann worked. */
function working() {
  const records = business({ vatRegistered: true })
  last(records.clients).hourlyRate = 4500
  const worker = { id: 'ann', name: 'Ann', rate: 1500, start: '2026-04-01', leaveYear: '2026-04-01', weeklyHours: 40, daysPerWeek: 5 }
  records.workers.push(worker as Worker)
  const next = changed(records, 'job-save', { name: 'New roof', clientId: 'acme' })
  const { id } = last(next.jobs)
  const work = (to: BusinessRecords, date: string, hours: number) => {
    const amount = workAmount(hours, 1500)
    to.timesheets.push({ id: `t-${date}`, workerId: 'ann', date, hours, rate: 1500, amount, jobId: id, notes: '' })
  }
  work(next, '2026-10-12', 7.5)
  work(next, '2026-10-13', 0.25)
  return { records: next, id, work }
}

test('recorded hours of a job are charged once, and stay one piece of work', () => {
  const { records, id, work } = working()
  const first = changed(records, 'job-invoice', { id })
  const invoice = last(first.documents)
  assert.deepEqual([invoice.lines[0]?.quantity, invoice.net, invoice.vat, invoice.workerIds], [7.75, 34_875, 6975, ['ann']])
  assert.equal(changed(first, 'job-invoice', { id }).documents.length, 1, 'the draft is still open')

  first.company.vatNumber = 'GB123456789'
  issue(first, invoice.id)
  assert.deepEqual(
    canonical(first).rows.map(row => [row.sourceRefs.length, row.needsReview]),
    [
      [2, false],
      [2, false],
    ],
  )
  assert.equal(changed(first, 'job-invoice', { id }).documents[1]?.total, 0, 'nothing is left to charge')
  const cancelled = changed(first, 'cancel-invoice', { id: invoice.id, reason: 'Wrong client', confirm: true })
  assert.equal(last(changed(cancelled, 'job-invoice', { id }).documents).lines[0]?.quantity, 7.75, 'a cancelled invoice charges nobody')
  work(first, '2026-10-14', 2)
  const next = changed(first, 'job-invoice', { id })
  const [, second] = next.documents
  assert.deepEqual([second?.lines[0]?.quantity, second?.jobInvoiceKey], [2, `job|${id}|2`])

  // As an ordinary invoice, that draft holds the same hours.
  delete second?.jobInvoiceKey
  assert.throws(() => changed(next, 'job-invoice', { id }), new RegExp(`already reserved by draft Acme Ltd \\(${second?.id}\\)`))
})

test('hours that were worked before the price rose are charged at the old one', () => {
  const { records, id, work } = working()
  setDay('2026-10-20')
  const dearer = changed(records, 'rates-bulk', { amount: '5', clients: 'on', confirm: 'on' })
  assert.deepEqual(
    last(changed(dearer, 'job-invoice', { id }).documents).lines.map(line => [line.quantity, line.price]),
    [[7.75, 45]],
  )
  work(dearer, '2026-10-20', 2)
  const invoice = last(changed(dearer, 'job-invoice', { id }).documents)
  assert.deepEqual(
    invoice.lines.map(line => [line.quantity, line.price]),
    [
      [7.75, 45],
      [2, 50],
    ],
  )
  assert.deepEqual(
    invoice.staffWork.map(({ date, lineIndex }) => [date, lineIndex]),
    [
      ['2026-10-12', 0],
      ['2026-10-13', 0],
      ['2026-10-20', 1],
    ],
  )
})

test('hours behind a fixed price are not charged by the hour as well, whenever they were worked', () => {
  const { records, id, work } = working()
  const quote = issue(records, draft(records, { kind: 'quote', jobId: id }).id)
  const accepted = changed(records, 'quote-state', { id: quote.id, state: 'accepted' })
  const converted = changed(accepted, 'quote-convert', { id: quote.id })
  setDay('2026-10-20')
  work(converted, '2026-10-19', 3)
  assert.throws(() => changed(converted, 'job-invoice', { id }), /not linked to its recorded work/)
  last(converted.documents).deletedAt = '2026-10-20T12:00:00.000Z'
  assert.equal(last(changed(converted, 'job-invoice', { id }).documents).lines[0]?.quantity, 10.75)
})

test('an invoice that says nothing of hours bars those recorded by its day, not later ones', () => {
  const { records, id, work } = working()
  const { timesheets } = records
  records.timesheets = []
  const deposit = changed(records, 'job-invoice', { id })
  assert.deepEqual([deposit.documents[0]?.total, deposit.documents[0]?.lines[0]?.unit], [0, 'service'])
  Object.assign(last(deposit.documents), { issued: true, number: 'INV-00001' })
  assert.throws(() => changed({ ...deposit, timesheets }, 'job-invoice', { id }), /not linked to its recorded work/)
  setDay('2026-10-20')
  work(deposit, '2026-10-19', 3)
  assert.equal(changed(deposit, 'job-invoice', { id }).documents.length, 2)
})
