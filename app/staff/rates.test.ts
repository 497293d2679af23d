import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { business, last } from '../main/sample.fake.ts'
import { setClock } from '../shared/business-date.ts'
import type { BusinessRecords, RatePlan, Worker } from '../shared/records.ts'
import { rateAt, ratePreview } from '../shared/worker-planning-core.ts'
import { due, hasDue, planRise, raiseNow, switchPlan, validate } from './rates.ts'

afterEach(() => setClock())

const worker = (id: string, rate: number, more: Partial<Worker> = {}) => ({
  id,
  name: id,
  rate,
  active: true,
  start: '2026-01-05',
  ...more,
})

function rated(...workers: object[]): BusinessRecords {
  const records = business()
  const [client] = records.clients
  assert.ok(client)
  client.hourlyRate = 2000
  records.clients.push({ ...client, id: 'flat', hourlyRate: 0 })
  return Object.assign(records, { workers: workers.length ? workers : [worker('ann', 1500), worker('ben', 1800)] })
}
const rates = ({ workers, clients }: BusinessRecords) => [
  ...workers.map(({ rate }) => rate),
  ...clients.map(({ hourlyRate }) => hourlyRate),
]
const plan = (records: BusinessRecords, more: object = {}) => {
  planRise(records, { date: '2026-10-15', amount: '1', workers: 'on', enabled: 'on', ...more })
  return records.ratePlans.at(-1) as RatePlan
}

test('rates rise together, as somebody has seen and confirmed it', () => {
  const records = rated()
  const rise = { mode: 'percent', amount: '2.5', workers: 'on', clients: 'on', confirm: 'on' }
  const preview = ratePreview(records, rise).expected
  assert.throws(() => raiseNow(records, { ...rise, confirm: undefined }), /^Error: Confirm the increase/)
  assert.throws(() => raiseNow(records, { ...rise, effective: '2026-10-16' }), /^Error: Bulk increases apply today\./)
  const [ann] = records.workers
  assert.ok(ann)
  ann.rate = 1501
  assert.throws(() => raiseNow(records, { ...rise, preview }), /^Error: Rates changed after the preview\./)
  ann.rate = 1500
  raiseNow(records, { ...rise, preview })
  assert.deepEqual(rates(records), [1538, 1845, 2050, 0])
  assert.deepEqual(records.workers[0]?.rateHistory, [
    { date: '2026-01-05', rate: 1500, initialRecorded: true },
    { date: '2026-10-15', rate: 1538, previousRate: 1500 },
  ])
  assert.equal(records.clients[0]?.rateHistory?.[0]?.date, '0001-01-01')
  assert.equal(records.activity[0]?.action, 'Hourly rate increase 2.50%: 2 workers, 1 clients; 1 clients without hourly rates skipped.')
})

test('who starts later starts with the risen rate', () => {
  const records = rated(worker('eve', 1500, { start: '2026-11-01', rateHistory: [{ date: '2026-11-01', rate: 1500 }] }))
  raiseNow(records, { amount: '1', workers: 'on', confirm: 'on' })
  assert.equal(records.workers[0]?.rateHistory?.at(-1)?.date, '2026-11-01')
})

test('a planned rise comes once, however late', () => {
  const records = rated()
  const yearly = plan(records, { annual: 'on', date: '2026-10-15' })
  yearly.next = '2024-02-29'
  const once = plan(records, { mode: 'percent', amount: '10' })
  const off = plan(records, { enabled: undefined })
  assert.ok(hasDue(records))
  assert.equal(due(records), 2)
  assert.deepEqual(rates(records).slice(0, 2), [1760, 2090])
  assert.deepEqual([yearly.next, yearly.enabled, yearly.runs], ['2027-02-28', true, 1])
  assert.deepEqual(yearly.last, { date: '2026-10-15', planned: '2024-02-29', workers: 2, clients: 0, skippedClients: 0 })
  assert.deepEqual([once.enabled, off.enabled, hasDue(records)], [false, false, false])
  assert.throws(() => switchPlan(records, { id: once.id, enabled: true }), /^Error: This one-time increase is already complete\.$/)
  switchPlan(records, { id: off.id, enabled: true })
  assert.ok(hasDue(records))
})

test('hours of days on which nobody opened the program are paid at the rate planned for them', () => {
  const records = rated(worker('ann', 1221), worker('bob', 1300, { rateHistory: [{ date: '2026-10-18', rate: 1300 }] }))
  plan(records, { date: '2026-10-16', amount: '0.50' })
  assert.equal(due(records, '2026-10-21'), 1)
  const [ann, bob] = records.workers as [Worker, Worker]
  const on = (who: Worker) => ['2026-10-15', '2026-10-16', '2026-10-20'].map(day => rateAt(who, day))
  assert.deepEqual(on(ann), [1221, 1271, 1271])
  assert.equal(on(bob)[2], 1350, 'a rate that was changed in between is raised, too')
})

test('two rises that were missed come in the order of their days, whichever was planned first', () => {
  const records = rated(worker('ann', 1000))
  plan(records, { date: '2026-10-20', amount: '0.50' })
  plan(records, { date: '2026-10-17', mode: 'percent', amount: '10' })
  assert.equal(due(records, '2026-10-21'), 2)
  const [ann] = records.workers as [Worker]
  assert.deepEqual(
    ['2026-10-16', '2026-10-17', '2026-10-20'].map(day => rateAt(ann, day)),
    [1000, 1100, 1150],
  )
})

test('a yearly rise that comes on its day doesn’t come again on that day', () => {
  const records = rated()
  const yearly = plan(records, { annual: 'on', date: '2026-10-15' })
  assert.deepEqual([due(records), yearly.next, due(records)], [1, '2027-10-15', 0])
})

test('a plan that can’t be applied keeps the others from nothing', () => {
  const records = rated(worker('ann', 99_999_950))
  const impossible = plan(records, { amount: '0.50' })
  impossible.delta = 100
  plan(records, { workers: undefined, clients: 'on' })
  assert.equal(due(records), 1)
  assert.deepEqual(rates(records), [99_999_950, 2100, 0])
  assert.deepEqual([impossible.enabled, impossible.runs, impossible.last], [true, 0, null])
  assert.throws(() => due(records), /^Error: RATE_RANGE$/)
})

test('what is no plan is refused', () => {
  const records = rated()
  assert.throws(() => plan(records, { date: '2026-10-14' }), /^Error: Choose today or a future UK date\.$/)
  assert.throws(() => plan(records, { workers: '' }), /^Error: Select workers, clients, or both\.$/)
  assert.throws(() => plan(records, { amount: '10000.01' }), /^Error: RATE_RANGE$/)
  assert.ok(validate(Object.assign(records, { ratePlans: [plan(records)] })))
  for (const more of [{ id: '' }, { delta: 0 }, { mode: 'pounds' }, { runs: -1 }, { next: 'soon' }]) {
    const [first] = records.ratePlans
    assert.throws(() => validate({ ...records, ratePlans: [{ ...first, ...more } as RatePlan] }), /^Error: Invalid rate plan\.$/)
  }
  for (let i = records.ratePlans.length; i < 100; i++) plan(records)
  assert.throws(() => plan(records), /^Error: Maximum 100 rate plans\.$/)
})

test('a deleted client, whom nobody sees, keeps their rate and bars nobody’s rise', () => {
  const records = rated()
  records.clients.push({ ...last(records.clients), hourlyRate: 2000, id: 'gone', deletedAt: '2026-10-01T09:00:00.000Z' })
  const shown = { ...records, clients: records.clients.filter(({ deletedAt }) => !deletedAt) }
  const rise = { amount: '1', clients: 'on', confirm: 'on' }
  raiseNow(records, { ...rise, preview: ratePreview(shown, rise).expected })
  assert.deepEqual(
    records.clients.map(({ hourlyRate }) => hourlyRate),
    [2100, 0, 2000],
  )
})
