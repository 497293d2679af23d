import assert from 'node:assert/strict'
import { afterEach, beforeEach, test } from 'node:test'
import { setDay } from '../main/sample.fake.ts'
import { setClock } from '../shared/business-date.ts'
import type { Worker } from '../shared/records.ts'
import { type WorkerForm, workerInput } from './worker-profile.ts'

beforeEach(() => setDay('2026-10-15'))
afterEach(() => setClock())

const form = (more: WorkerForm = {}): WorkerForm => ({ name: 'Ann Example', rate: '15', weeklyHours: '37.5', daysPerWeek: '5', ...more })
/** The profile after one saved form after another. The form always sends the whole profile. */
const saved = (...changes: WorkerForm[]): Worker =>
  changes.reduce((stored: Partial<Worker>, change) => workerInput({ ...form(), start: '2026-01-05', ...change }, stored), {}) as Worker

test('a new profile needs a name and a rate', () => {
  const worker = workerInput({ firstName: 'Ann', lastName: 'Example', rate: 15 })
  const expected = {
    active: true,
    inactiveReason: '',
    id: '',
    name: 'Ann Example',
    role: '',
    firstName: 'Ann',
    lastName: 'Example',
    niNumber: '',
    address: '',
    phone: '',
    insuranceNumber: '',
    insuranceExpiry: '',
    email: '',
    status: 'employee',
    engagement: 'permanent',
    rate: 1500,
    weeklyHours: 0,
    daysPerWeek: 5,
    holidayType: 'regular',
    holidayPay: 'normal',
    start: '2026-10-15',
    leaveYear: '2026-04-06',
    region: 'England',
    payPeriod: 'weekly',
    taxCode: '1257L',
    niCategory: 'A',
    pension: false,
    notes: '',
    hoursHistory: [{ date: '2026-10-15', weeklyHours: 0, daysPerWeek: 5 }],
    payWeekEnds: 0,
    payMonthAnchor: 1,
    holidayCapHours: null,
    holidayScenario: 'standard',
    holidayReviewed: false,
    rateHistory: [{ date: '2026-10-15', rate: 1500 }],
  }
  assert.deepEqual({ ...worker, id: '' }, expected)
  // Digests are taken over stored records: their members stand in this order.
  assert.deepEqual(Object.keys(worker), Object.keys(expected))
})

test('what can’t be right is refused', () => {
  const cases: [change: WorkerForm, refused: RegExp][] = [
    [{ rate: '' }, /^Use a valid number/],
    [{ weeklyHours: 169 }, /^Enter a valid non-negative number\.$/],
    [{ daysPerWeek: 7.5 }, /^Enter a valid non-negative number\.$/],
    [{ daysPerWeek: 0 }, /^Add worker name and normal working days\.$/],
    [{ name: ' ' }, /^Add worker name and normal working days\.$/],
    [{ taxCode: 'S1257L' }, /^Tax code S1257L requires Scotland in the worker profile\./],
    [{ taxCode: 'CBR', region: 'Scotland' }, /^Tax code CBR requires Wales in the worker profile\./],
    [{ insuranceExpiry: '2026-02-30' }, /^Choose a valid insurance expiry date\.$/],
    [{ holidayPay: 'rolled' }, /^Rolled-up holiday pay is supported only/],
    [{ payMonthAnchor: '' }, /^Choose valid pay-period boundaries\.$/],
    [{ payWeekEnds: 7 }, /^Choose valid pay-period boundaries\.$/],
    [{ holidayCapHours: '0' }, /^Enter a valid reviewed holiday cap in hours\.$/],
    [{ holidayScenario: 'strike' }, /^Choose a supported holiday review category\.$/],
    ...['QQ123456C', 'GB123456A', 'JK123456E', 'JK12345D'].map((niNumber): [WorkerForm, RegExp] => [
      { niNumber },
      /valid UK National Insurance/,
    ]),
  ]
  for (const [change, message] of cases) assert.throws(() => workerInput(form(change)), { message }, JSON.stringify(change))
  assert.equal(workerInput(form({ niNumber: 'jk 12 34 56 d' })).niNumber, 'JK123456D')
  assert.equal(workerInput(form({ taxCode: 'S1257L', status: 'contractor' })).region, 'England')
})

test('a changed schedule counts from its day', () => {
  const first = { date: '2026-01-05', weeklyHours: 37.5, daysPerWeek: 5 }
  const cases: [change: WorkerForm, history: object[], now: number][] = [
    [{}, [first], 37.5],
    [{ hoursEffective: '2026-10-15' }, [first], 37.5],
    [{ weeklyHours: 20 }, [first, { date: '2026-10-15', weeklyHours: 20, daysPerWeek: 5 }], 20],
    // What comes into force later waits.
    [{ weeklyHours: 20, hoursEffective: '2026-11-01' }, [first, { date: '2026-11-01', weeklyHours: 20, daysPerWeek: 5 }], 37.5],
    [{ weeklyHours: 20, hoursEffective: '2026-01-05' }, [{ ...first, weeklyHours: 20 }], 20],
  ]
  for (const [change, history, now] of cases) {
    const { hoursHistory, weeklyHours } = saved({}, change)
    assert.deepEqual([hoursHistory, weeklyHours], [history, now], JSON.stringify(change))
  }
  assert.throws(
    () => saved({}, { weeklyHours: 20, hoursEffective: '2026-01-04' }),
    /^Error: Schedule change cannot precede employment start\.$/,
  )
})

test('a changed rate counts from its day, and a later one stays', () => {
  const first = { date: '2026-01-05', rate: 1500 }
  const cases: [changes: WorkerForm[], history: object[], now: number][] = [
    [[{ rateEffective: '2026-10-15' }], [first], 1500],
    [[{ rate: 16 }], [first, { date: '2026-10-15', rate: 1600 }], 1600],
    [[{ rate: 16 }, { rate: 15, rateEffective: '2026-05-01' }], [first, { date: '2026-10-15', rate: 1600 }], 1600],
    [
      [{ rate: 17 }, { rate: 16, rateEffective: '2026-05-01' }],
      [first, { date: '2026-05-01', rate: 1600 }, { date: '2026-10-15', rate: 1700 }],
      1700,
    ],
  ]
  for (const [changes, history, now] of cases) {
    const { rateHistory, rate } = saved({}, ...changes)
    assert.deepEqual([rateHistory, rate], [history, now], JSON.stringify(changes))
  }
  for (const rateEffective of ['2026-01-04', '2026-10-16', 'soon']) {
    assert.throws(() => saved({}, { rate: 16, rateEffective }), /^Error: Use a valid effective date up to today/)
  }
})

test('the rate and the schedule of somebody who starts later can still be put right', () => {
  const start = '2026-11-02'
  const today = { rateEffective: '2026-10-15', hoursEffective: '2026-10-15' }
  const { rateHistory, rate, hoursHistory } = saved({ start, rate: 51, weeklyHours: 73.5 }, { start, ...today })
  assert.deepEqual([rateHistory, rate], [[{ date: start, rate: 1500 }], 1500])
  assert.deepEqual(hoursHistory, [{ date: start, weeklyHours: 37.5, daysPerWeek: 5 }])
})

test('a start that is moved to an earlier day takes the first schedule and rate with it', () => {
  const { hoursHistory, rateHistory } = saved({ start: '2026-10-15' }, { start: '2020-01-01' })
  assert.deepEqual([hoursHistory?.[0]?.date, rateHistory?.[0]?.date], ['2020-01-01', '2020-01-01'])
})
