import assert from 'node:assert/strict'
import { afterEach, beforeEach, test } from 'node:test'
import { setDay } from '../main/sample.fake.ts'
import { setClock } from '../shared/business-date.ts'
import type { BusinessRecords, TimeEntry, Worker } from '../shared/records.ts'
import { nextYear } from './dated.ts'
import { estimate } from './holiday.ts'
import { type WorkerForm, workerInput } from './worker-profile.ts'

beforeEach(() => setDay('2026-10-15'))
afterEach(() => setClock())

const base = { name: 'Ann', rate: '12', weeklyHours: 37.5, start: '2020-01-06', holidayReviewed: true }
const ann = (form: WorkerForm = {}, stored: Partial<Worker> = {}) => workerInput({ ...base, ...form }, stored)

const entry = (date: string, hours: number): TimeEntry => ({
  id: `${date} ${hours}`,
  workerId: 'ann',
  date,
  hours,
  rate: 1200,
  amount: hours * 1200,
  jobId: '',
  notes: '',
})

const records = (leave: [date: string, hours: number][] = [], timesheets: TimeEntry[] = [], documents: object[] = []) =>
  ({
    leave: leave.map(([date, hours]) => ({ workerId: 'ann', date, hours })),
    timesheets,
    documents,
    jobs: [],
  }) as unknown as BusinessRecords

const holiday = (worker: Worker, asOf = '2026-10-15', business = records()) => estimate(business, { ...worker, id: 'ann' }, asOf)

test('regular hours: 5.6 weeks, by days of the year, up to the next hundredth', () => {
  const cases: [form: WorkerForm, entitlement: number, accrued: number, asOf?: string][] = [
    [{}, 210, 210],
    [{ weeklyHours: 24, daysPerWeek: 3 }, 134.4, 134.4],
    [{ weeklyHours: 48, daysPerWeek: 6 }, 224, 224],
    [{ start: '2026-10-01' }, 107.59, 17.5],
    [{ start: '2026-10-15' }, 99.54, 44.6, '2026-12-10'],
    [{ start: '2026-11-01' }, 89.76, 0],
  ]
  for (const [form, entitlement, accrued, asOf] of cases) {
    const summary = holiday(ann(form), asOf)
    assert.deepEqual([summary.entitlement, summary.accruedToDate], [entitlement, accrued], JSON.stringify(form))
  }
  const changed = { hoursHistory: [...(ann().hoursHistory ?? []), { date: '2026-10-05', weeklyHours: 22.5, daysPerWeek: 3 }] }
  assert.equal(holiday({ ...ann(), ...changed }).entitlement, 167.89)
})

test('a start that was corrected to an earlier day gives the holiday of the whole year', () => {
  const first = ann({ start: '2026-10-15' })
  assert.equal(holiday(ann({ start: '2020-01-01' }, first)).entitlement, 210)
})

test('leave is taken off in exact hours', () => {
  const leave: [string, number][] = [
    ['2026-05-01', 8],
    ['2026-10-15', 7.5],
    ['2026-12-24', 0.1],
    ['2026-04-05', 99],
    ['2027-04-06', 99],
  ]
  const summary = holiday(ann({ weeklyHours: 23.2125 }), '2026-10-15', records(leave))
  assert.deepEqual(
    [summary.entitlement, summary.taken, summary.booked, summary.available, summary.remaining, summary.status],
    [129.99, 15.5, 0.1, 114.49, 114.39, 'estimated'],
  )
  assert.equal(holiday(ann(), '2026-10-15', records([['2026-05-01', 300]])).available, 0)
})

test('irregular hours: 12.07% of each pay period, in whole hours', () => {
  const irregular = { holidayType: 'irregular', holidayCapHours: 8 }
  const work = [
    entry('2026-05-04', 24),
    entry('2026-05-05', 16),
    entry('2026-05-12', 18.5),
    entry('2026-05-13', 18.5),
    entry('2026-10-14', 12.5),
  ]
  const summary = holiday(ann(irregular), '2026-10-15', records([], work))
  assert.deepEqual(
    summary.periods.map(({ from, rawHours, roundedHours, completed }) => [from, rawHours, roundedHours, completed]),
    [
      ['2026-05-04', 4.828, 5, true],
      ['2026-05-11', 4.4659, 4, true],
      ['2026-10-12', 1.50875, 2, false],
    ],
  )
  assert.deepEqual([summary.uncappedEntitlement, summary.entitlement, summary.provisional], [9, 8, 2])
  assert.deepEqual([summary.reviewReasons, summary.available], [[], 8])
})

test('work that records disagree about leaves the balance open, also where only one of them lies in the leave year', () => {
  const invoiced = (date: string) => ({
    id: 'i',
    kind: 'invoice',
    issued: true,
    client: {},
    lines: [{}],
    staffWork: [{ ...entry(date, 7), workEntryId: 'w', originId: 'timesheet|2026-05-04 8', lineIndex: 0 }],
  })
  const irregular = ann({ holidayType: 'irregular', holidayCapHours: 9 })
  for (const date of ['2026-05-04', '2026-04-03']) {
    const business = records([], [entry('2026-05-04', 8)], [invoiced(date)])
    const { entitlement, available, remaining, reviewReasons } = holiday(irregular, undefined, business)
    assert.deepEqual([entitlement, available, remaining, reviewReasons], [0, null, null, ['WORK_REVIEW']], date)
  }
})

test('a figure that can’t be given, or has to be looked at, says why', () => {
  const cases: [form: WorkerForm, asOf: string, reasons: string[], hasFigure: boolean][] = [
    [{ holidayReviewed: false }, '2026-10-15', ['PROFILE_REVIEW_REQUIRED'], true],
    [{ holidayScenario: 'sickness' }, '2026-10-15', ['SPECIAL_CIRCUMSTANCES'], true],
    [{ leaveYear: '2025-04-06' }, '2026-04-06', ['LEAVE_YEAR_ENDED'], true],
    [{}, '2026-04-05', ['LEAVE_YEAR_NOT_STARTED'], true],
    [{ holidayType: 'irregular' }, '2026-10-15', ['IRREGULAR_SCOPE_REVIEW'], true],
    [{ holidayType: 'irregular', leaveYear: '2024-03-31' }, '2024-05-01', ['LEAVE_YEAR_BEFORE_REFORM'], false],
    [{ status: 'contractor' }, '2026-10-15', [], false],
    [{ weeklyHours: 0 }, '2026-10-15', [], false],
  ]
  for (const [form, asOf, reasons, hasFigure] of cases) {
    const summary = holiday(ann(form), asOf)
    assert.deepEqual([summary.reviewReasons, summary.entitlement !== null], [reasons, hasFigure], JSON.stringify(form))
    assert.equal(summary.status, 'needs-review')
  }
  const early = holiday(ann({ start: '2026-10-01' }), '2026-10-15', records([['2026-09-30', 8]]))
  assert.deepEqual([early.reviewReasons, early.taken], [['LEAVE_BEFORE_EMPLOYMENT_START'], 0])
  assert.equal(nextYear('2024-02-29'), '2025-02-28')
})
