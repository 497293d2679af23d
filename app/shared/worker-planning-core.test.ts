import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { TimeEntry, WorkEntry } from './records.ts'
import { add, csv, editableTimesheetIds, money, rateAt, ratePreview, referencePay } from './worker-planning-core.ts'

const code = (expected: string) => (error: Error) => error.message === expected

test('pasted pounds are read exactly or not at all', () => {
  assert.deepEqual(['£12.5', '0', ' 1000000.00 ', 7.25].map(money), [1250, 0, 100_000_000, 725])
  for (const typed of ['12.345', '1,200', '-5', '', '1000000.01', '1e3', null]) assert.throws(() => money(typed), code('REF_MONEY'))
})

test('pasted reference weeks lose their heading and name the line that is wrong', () => {
  assert.deepEqual(csv('Week ending, Gross\r\n\r\n2026-04-11, £300.10\r\n2026-04-04,0,unpaid'), [
    { ending: '2026-04-11', reason: 'none', grossPence: 30_010 },
    { ending: '2026-04-04', reason: 'unpaid', grossPence: 0 },
  ])
  const cases = [
    ['2026-04-11,300\n\nnext week,300', 'REF_ROW 2'],
    ['2026-04-11,300,none,more', 'REF_ROW 1'],
    ['2026-04-11,300,Unpaid', 'REF_REASON'],
    ['2026-04-11,1 300', 'REF_MONEY'],
    ['2026-04-11,300\n'.repeat(105), 'REF_ROWS'],
  ] as const
  for (const [text, expected] of cases) assert.throws(() => csv(text), code(expected))
})

const weeks = (count: number, pay: (i: number) => number) =>
  Array.from({ length: count }, (_, i) => ({ ending: add('2026-04-11', -7 * i), grossPence: pay(i), reason: 'none' }))
const leave = { leaveDate: '2026-04-15', employmentStart: '2020-01-01', grossConfirmed: true, historyComplete: true }

test('holiday pay is the average of the last 52 paid weeks, however far back they reach', () => {
  const steady = referencePay({ ...leave, entries: weeks(60, () => 30_000) })
  assert.deepEqual([steady.status, steady.paidWeeks, steady.consideredWeeks], ['planning-estimate', 52, 52])
  const unpaid = referencePay({ ...leave, entries: weeks(70, i => (i < 10 ? 0 : 30_000)) })
  assert.deepEqual([unpaid.averageWeeklyPence, unpaid.excluded.length, unpaid.consideredWeeks], [30_000, 10, 62])
  // 1001 and 1000 over two weeks: half a penny is rounded up.
  const short = referencePay({ ...leave, employmentStart: '2026-03-29', entries: weeks(3, i => 1001 - i) })
  assert.deepEqual([short.averageWeeklyPence, short.ignored], [1001, ['2026-03-28']])
})

test('a week without an entry keeps the average open; the leave week itself never counts', () => {
  const entries = weeks(52, () => 30_000)
  const gap = referencePay({ ...leave, entries: entries.toSpliced(3, 1) })
  assert.deepEqual([gap.status, gap.averageWeeklyPence, gap.missing[0]], ['needs-review', null, '2026-03-21'])
  for (const leaveDate of ['2026-04-12', '2026-04-18']) {
    assert.equal(referencePay({ ...leave, leaveDate, entries }).lastCompleteWeek, '2026-04-11')
  }
  const later = [{ ending: '2026-04-18', grossPence: 1, reason: 'none' }]
  assert.throws(() => referencePay({ ...leave, entries: later }), code('REF_FUTURE'))
  assert.throws(() => referencePay({ ...leave, entries: [entries[0], entries[0]] }), code('REF_WEEK'))
})

const entry = (id: string, more: object = {}) =>
  ({ id, originId: `timesheet|${id}`, workEntryId: `work-${id}`, workerId: 'ann', date: '2026-05-04', ...more }) as TimeEntry
const work = (id: string, more: object = {}) =>
  ({
    originId: `timesheet|${id}`,
    approvalState: 'approved',
    sourceRefs: [{ source: 'timesheet', sourceId: id }],
    ...more,
  }) as WorkEntry

test('only time that stands by itself can be corrected', () => {
  const timesheets = [
    entry('free'),
    entry('corrected', { correctionVersion: 1, revision: 2 }),
    entry('foreign', { revision: 2 }),
    entry('closed', { date: '2026-03-31' }),
    entry('drafted'),
    entry('proposed'),
    entry('doubtful'),
    entry('linked', { originId: 'timesheet|free2' }),
    entry('rounded', { legacyAmountNeedsReview: true }),
  ]
  const records = {
    timesheets,
    workEntries: [work('free'), work('doubtful', { needsReview: true })],
    periodLocks: [{ id: 'p', from: '2026-03-01', to: '2026-03-31', reason: 'VAT', at: '' }],
    documents: [{ staffWork: [{ originId: 'timesheet|drafted' }] }],
    refundDrafts: [{ sourceSnapshot: { staffWork: [{ sourceId: 'proposed' }] } }],
  }
  assert.deepEqual(editableTimesheetIds(records), ['free', 'corrected'])

  let deep: object = {}
  for (let i = 0; i < 81; i++) deep = { deep }
  assert.deepEqual(editableTimesheetIds({ ...records, recurring: [deep] }), [])
})

test('the rate of a day is the last one that began by then', () => {
  const rateHistory = [
    { date: '2026-04-01', rate: 1500 },
    { date: '2026-01-01', rate: 1400 },
    { date: '2026-04-01', rate: 1600 },
  ]
  const rates = ['2025-12-31', '2026-03-31', '2026-04-01'].map(day => rateAt({ rate: 1300, rateHistory }, day))
  assert.deepEqual(rates, [1300, 1400, 1600])
})

test('a rise reaches whoever is active and paid by the hour, rounded to the penny', () => {
  const records = {
    workers: [
      { id: 'ann', name: 'Ann', rate: 1255 },
      { id: 'bob', name: 'Bob', rate: 2000, active: false },
    ],
    clients: [
      { id: 'acme', name: 'Acme', hourlyRate: 4000 },
      { id: 'fixed', name: 'Fixed price', hourlyRate: 0 },
    ],
  }
  const { expected } = ratePreview(records, { mode: 'percent', amount: '10', workers: 'on', clients: true })
  assert.deepEqual(expected, [
    ['workers', 'ann', 1255, 1381],
    ['clients', 'acme', 4000, 4400],
  ])
  for (const input of [{ amount: '1' }, { amount: '0', workers: true }, { mode: 'percent', delta: 100_001, workers: true }]) {
    assert.throws(() => ratePreview(records, input), code('RATE_RANGE'))
  }
})
