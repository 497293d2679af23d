import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { BusinessDocument, BusinessRecords, StaffWork, TimeEntry } from '../../shared/records.ts'
import { byJob, canonical, entries, sync } from './work.ts'

const HOURS = { workerId: 'ann', date: '2026-05-04', hours: 7.5, rate: 1500 }

const entry = (more: Partial<TimeEntry> = {}): TimeEntry => ({ id: 't1', ...HOURS, amount: 11_250, jobId: '', notes: '', ...more })

const invoice = (work: Partial<StaffWork> = {}, more: Partial<BusinessDocument> = {}) =>
  ({
    id: 'd1',
    kind: 'invoice',
    issued: true,
    number: 'INV-00001',
    client: { id: 'c1', name: 'Client' },
    lines: [{ description: 'Painting' }],
    staffWork: [{ workEntryId: 'w1', ...HOURS, lineIndex: 0, ...work }],
    ...more,
  }) as BusinessDocument

const records = (timesheets: TimeEntry[], documents: BusinessDocument[] = []) =>
  ({ timesheets, documents, jobs: [], workers: [] }) as unknown as BusinessRecords

const linked = { originId: 'timesheet|t1' }

test('hours that were also invoiced count once, with both records named', () => {
  const { rows, warnings } = canonical(records([entry()], [invoice(linked)]))
  assert.deepEqual(warnings, [])
  assert.equal(rows.length, 1)
  assert.deepEqual(rows[0]?.sourceRefs, [
    { source: 'timesheet', sourceId: 't1' },
    { source: 'invoice', sourceId: 'd1|w1' },
  ])
  assert.equal(rows[0]?.description, 'Painting')
})

test('hours behind an invoice that name no origin count once, whichever way a time entry names them', () => {
  for (const originId of ['invoice|w1', 'invoice|d1|w1']) {
    const { totalHours, warnings } = entries(records([entry({ originId })], [invoice()]), 'ann')
    assert.deepEqual([totalHours, warnings], [7.5, []], originId)
  }
})

test('records that disagree about the same work stay visible and out of all totals', () => {
  const work = entries(
    records([entry(), entry({ id: 't2', date: '2026-05-05', hours: 0.1, amount: 150 })], [invoice({ ...linked, rate: 1600 })]),
    'ann',
  )
  assert.equal(work.excluded[0]?.approvalState, 'needs-review')
  assert.deepEqual([work.totalHours, work.totalGross, work.needsReview, work.overlap], [0.1, 150, 1, 1])
})

test('separate records of one day are questioned, unless they belong to two jobs', () => {
  const { rows, warnings } = canonical(records([entry()], [invoice()]))
  assert.deepEqual(
    rows.map(row => [row.needsReview, row.excludedFromTotals]),
    [
      [true, false],
      [true, false],
    ],
  )
  assert.deepEqual(
    warnings.map(warning => warning.type),
    ['possible-duplicate'],
  )
  const apart = records([entry({ jobId: 'kitchen' })], [invoice({}, { jobId: 'garden' })])
  assert.deepEqual(canonical(apart).warnings, [])
  assert.deepEqual([byJob(apart, 'garden').hours, byJob(apart, 'garden').grossCost], [7.5, 11_250])
})

test('two entries of one day that were both invoiced are not questioned, nor is a third that waits for its invoice', () => {
  const timesheets = [entry(), entry({ id: 't2' }), entry({ id: 't3' })]
  const invoices = [invoice(linked), invoice({ workEntryId: 'w2', originId: 'timesheet|t2' }, { id: 'd2' })]
  const { rows, warnings } = canonical(records(timesheets, invoices))
  assert.deepEqual([rows.length, rows.some(row => row.needsReview), warnings], [3, false, []])
})

test('an amount that was rounded by an older version is kept and pointed out', () => {
  const { rows, warnings } = canonical(records([entry({ amount: 11_249, legacyAmountNeedsReview: true })]))
  assert.deepEqual([rows[0]?.amount, rows[0]?.needsReview, warnings[0]?.type], [11_249, true, 'legacy-rounding'])
})

for (const end of ['deletedAt', 'purgedAt', 'archived']) {
  test(`private hours of an invoice with ${end} are no work any more`, () => {
    assert.equal(canonical(records([], [invoice({}, { [end]: '2026-06-01T00:00:00.000Z' })])).rows.length, 0)
  })
}

test('a time entry without an id gets one that stays the same', () => {
  const { id: _, ...nameless } = entry()
  const [first, second] = [1, 2].map(() => sync(records([{ ...nameless } as TimeEntry])).timesheets[0])
  assert.match(first?.id ?? '', /^work-[\da-f]{32}$/)
  assert.deepEqual(first, second)
  assert.equal(first?.originId, `timesheet|${first?.id}`)
})
