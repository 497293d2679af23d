import assert from 'node:assert/strict'
import { test } from 'node:test'
import { projectRecords } from '../main/page/projected-records.ts'
import { business, changed, draft, last, setDay } from '../main/sample.fake.ts'
import { issue } from '../records/documents/issuing.ts'
import { overview } from '../records/figures/overview.ts'
import { payment } from '../records/payments/payments.ts'
import { canonical } from '../records/work/work.ts'
import { workAmount } from '../shared/money-math.ts'
import type { BusinessRecords, OldInvoice, Worker } from '../shared/records.ts'
import { addSummaries } from './projection.ts'

function shown(records: BusinessRecords, day = '2026-10-15') {
  const data = projectRecords(records, {}, {})
  addSummaries(data, records, day, overview(records, day), canonical(records))
  return data
}

/** A quoted job of £1,000 that is half invoiced and partly paid, with hours and materials, in a VAT-registered business. */
function kitchen() {
  const records = business({ vatRegistered: true, vatNumber: 'GB123456789' })
  const worker = { id: 'ann', name: 'Ann', rate: 1500, start: '2026-04-01', leaveYear: '2026-04-01', weeklyHours: 40, daysPerWeek: 5 }
  records.workers.push(worker as Worker)
  const lines = (price: number) => [{ description: 'Kitchen', quantity: 1, price, vat: 20 }]
  const quote = issue(records, draft(records, { kind: 'quote', lines: lines(1000) }).id)
  const next = changed(changed(records, 'quote-state', { id: quote.id, state: 'accepted' }), 'quote-job', { id: quote.id })
  const jobId = next.jobs[0]?.id ?? ''
  const { id } = issue(next, draft(next, { lines: lines(500), jobId }).id)
  payment(next, id, { amount: '240', date: '2026-10-10' })
  next.timesheets.push({
    id: 't',
    workerId: 'ann',
    date: '2026-10-05',
    hours: 8,
    rate: 1500,
    amount: workAmount(8, 1500),
    jobId,
    notes: '',
  })
  const cost = { date: '2026-10-06', amount: '60', vat: '10', vatEligible: true, jobId, directKind: 'materials', supplier: 'Timber' }
  return { records: changed(next, 'expense-save', cost), jobId, id }
}

test('a job adds up without VAT: quoted, invoiced, received, and what it cost', () => {
  const { records, jobId } = kitchen()
  const { jobs, clients } = shown(records)
  const summary = jobs[0]?.summary
  assert.deepEqual(
    [summary?.quoted, summary?.invoicedNet, summary?.received, summary?.outstanding, summary?.labourCost, summary?.materials],
    [100_000, 50_000, 20_000, 36_000, 12_000, 5000],
  )
  assert.deepEqual([summary?.contribution, summary?.margin, summary?.hours], [33_000, 66, 8])
  const spend = (to: BusinessRecords, directKind: string) =>
    changed(to, 'expense-save', { date: '2026-10-07', amount: '12', vat: '0', jobId, directKind, supplier: directKind })
  const dearer = shown(['labour', 'mileage', ''].reduce(spend, records)).jobs[0]?.summary
  assert.deepEqual([dearer?.directCost, dearer?.other, dearer?.contribution], [20_600, 1200, 29_400])
  assert.deepEqual(
    [clients[0]?.summary?.outstanding, clients[0]?.summary?.issuedVat, clients[0]?.summary?.expenseVat],
    [36_000, 10_000, 1000],
  )
})

test('a job costs what each of its workers costs, by the hour or for the job', () => {
  const { records, jobId } = kitchen()
  records.workers.push({ ...last(records.workers), id: 'bob', name: 'Bob' })
  const paid = (workerId: string, amount: string, to: BusinessRecords) =>
    changed(to, 'worker-payment', { workerId, date: '2026-10-08', amount, companyCost: amount, jobId })
  const labour = (of: BusinessRecords) => shown(of).jobs[0]?.summary?.labourCost
  const both = paid('bob', '80', records)
  assert.equal(labour(both), 20_000)
  assert.equal(labour(paid('ann', '100', both)), 20_000, 'her pay is for the same hours')
  assert.equal(labour(paid('ann', '130', both)), 21_000)
})

test('a job is measured by all that its client accepted, extras included, and by nothing they refused', () => {
  const { records, jobId } = kitchen()
  const offered = (price: number, state: string, to: BusinessRecords) => {
    const lines = [{ description: 'Extra', quantity: 1, price, vat: 20 }]
    return changed(to, 'quote-state', { id: issue(to, draft(to, { kind: 'quote', jobId, lines }).id).id, state })
  }
  const quoted = (of: BusinessRecords) => shown(of).jobs[0]?.summary?.quoted
  assert.equal(quoted(changed(records, 'quote-state', { id: records.documents[0]?.id, state: 'rejected' })), 0)
  assert.equal(quoted(offered(200, 'accepted', offered(5000, 'rejected', records))), 120_000)
})

test('an old invoice that was issued here as well is owed once', () => {
  const { records, id } = kitchen()
  const { number } = records.documents.find(document => document.id === id) ?? {}
  const old = (more: Partial<OldInvoice>) =>
    ({
      id: number,
      clientId: 'acme',
      number: 'A7',
      issuedOn: '2026-01-01',
      originalPence: 30_000,
      openingPence: 20_000,
      payments: [],
      ...more,
    }) as OldInvoice
  const paid = [{ id: 'p', date: '2026-02-01', amountPence: 5000, method: '', reference: '' }]
  records.historicalReceivables = [
    old({ payments: paid }),
    old({ id: 'same', number: number ?? '', payments: paid }),
    old({ id: 'unknown', number: 'A8', openingPence: null }),
  ]
  const summary = shown(records).clients[0]?.summary
  assert.deepEqual(
    [summary?.outstanding, summary?.receivedGross, summary?.historicalOverlapPaymentsPence, summary?.unknownHistoricalBalances],
    [51_000, 29_000, 5000, 1],
  )
  assert.equal(summary?.historicalOverlapNeedsReview, true)
})

test('the home page names what waits, and nothing that is done', () => {
  const { records, jobId, id } = kitchen()
  const groups = (of: BusinessRecords, day?: string) =>
    Object.entries<string[]>({ ...shown(of, day).actionCentre?.groups }).flatMap(([name, ids]) => (ids.length > 0 ? [name] : []))
  assert.deepEqual(groups(records), ['quotes', 'receipts'])
  const [quote] = records.documents
  const next = changed(changed(records, 'quote-convert', { id: quote?.id }), 'tax-reminder', { title: 'VAT return', due: '2026-11-07' })
  assert.deepEqual(groups(next), ['receipts', 'deadlines'])
  setDay('2026-11-01')
  assert.deepEqual(groups(next, '2026-11-01'), ['overdue', 'receipts', 'deadlines'])

  // What is closed can't take a receipt any more.
  const closed = changed(next, 'period-lock', { from: '2026-10-01', to: '2026-10-31', reason: 'VAT return sent' })
  assert.deepEqual(groups(closed, '2026-11-01'), ['overdue', 'deadlines'])

  const invoice = next.documents.find(document => document.id === id)
  if (invoice) invoice.archived = true
  const done = changed(next, 'job-save', { id: jobId, status: 'completed' })
  assert.deepEqual(groups(done, '2026-11-01'), ['receipts', 'uninvoiced', 'deadlines'])
})
