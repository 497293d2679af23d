import assert from 'node:assert/strict'
import { test } from 'node:test'
import { rules } from '../main/record-modules.ts'
import { business, changed, draft, last, setDay } from '../main/sample.fake.ts'
import { issue } from '../records/documents/issuing.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { following, recurringPreview } from './repeats.ts'

const days = (frequency: Parameters<typeof following>[0]['frequency'], anchorDay: number, ...first: string[]) => {
  for (let i = 0; i < 3; i++) first.push(following({ frequency, interval: 10, anchorDay }, first.at(-1)!))
  return first.join(' ')
}

test('a repeat keeps its day of the month through shorter ones', () => {
  assert.equal(days('monthly', 31, '2026-01-31'), '2026-01-31 2026-02-28 2026-03-31 2026-04-30')
  assert.equal(days('quarterly', 30, '2026-11-30'), '2026-11-30 2027-02-28 2027-05-30 2027-08-30')
  assert.equal(days('yearly', 29, '2024-02-29'), '2024-02-29 2025-02-28 2026-02-28 2027-02-28')
  assert.equal(days('fortnightly', 1, '2026-12-28'), '2026-12-28 2027-01-11 2027-01-25 2027-02-08')
  assert.equal(days('custom', 1, '2026-02-25'), '2026-02-25 2026-03-07 2026-03-17 2026-03-27')
})

/** A monthly invoice since August; today is 15 October. */
function monthly() {
  const records = business()
  const lines = [{ description: 'Garden', quantity: 2, price: 45, vat: 0, workDate: '2026-07-30' }]
  const { id } = issue(records, draft(records, { date: '2026-07-31', due: '2026-08-14', supply: '2026-07-31', lines, jobId: '' }).id)
  const next = changed(records, 'recurring', { id, frequency: 'monthly', next: '2026-08-31' })
  return { records: next, id: last(next.recurring).id }
}
const dates = (records: BusinessRecords) => recurringPreview(records, last(records.recurring)).dates

test('due dates become drafts or are skipped, each exactly once', () => {
  const { records, id } = monthly()
  assert.deepEqual(dates(records), ['2026-08-31', '2026-09-30'])
  assert.throws(
    () => changed(records, 'recurring-catchup', { id, dates: ['2026-09-30'], skip: [], confirm: true }),
    /^Error: Due dates changed/,
  )
  const next = changed(records, 'recurring-catchup', { id, dates: ['2026-09-30'], skip: ['2026-08-31'], confirm: true })
  const [, made] = next.documents
  assert.deepEqual(
    [next.documents.length, made?.date, made?.due, made?.lines[0]?.workDate, made?.number],
    [2, '2026-09-30', '2026-10-14', '2026-09-29', null],
  )
  assert.deepEqual([dates(next), next.recurring[0]?.next], [[], '2026-10-31'])

  const early = changed(next, 'recurring-generate', { id })
  assert.deepEqual([early.documents[2]?.date, early.recurring[0]?.next], ['2026-10-31', '2026-11-30'])
  const back = changed(early, 'recurring-edit', { id, frequency: 'monthly', next: '2026-08-31', interval: '7', dueDays: '30' })
  assert.deepEqual([back.recurring[0]?.next, back.recurring[0]?.anchorDay], ['2026-11-30', 31])

  // Other terms of payment don't move it to the 30th for good; a new rhythm begins with the day that stands there.
  const edit = (from: BusinessRecords, frequency: string) =>
    changed(from, 'recurring-edit', { id, frequency, next: '2026-11-30', dueDays: '7' })
  const after = (edited: BusinessRecords) => last(changed(edited, 'recurring-generate', { id }).recurring).next
  assert.equal(after(edit(back, 'monthly')), '2026-12-31')
  assert.equal(after(edit(edit(back, 'weekly'), 'monthly')), '2026-12-30')
})

test('a repeat that begins on the day of its invoice goes on from there, and keeps that day', () => {
  const { records } = monthly()
  const [invoice] = records.documents
  const next = changed(records, 'recurring', { id: invoice?.id, frequency: 'monthly', next: invoice?.date })
  const later = recurringPreview(next, last(next.recurring)).dates
  assert.deepEqual([invoice?.date, ...later], ['2026-07-31', '2026-08-31', '2026-09-30'])
})

test('a repeat charges the hour as agreed with the client for its day, and leaves other prices alone', () => {
  const records = business()
  const client = last(records.clients)
  client.hourlyRate = 2000
  const lines = (['hours', 'hours', 'service'] as const).map((unit, i) => ({
    description: 'Garden',
    quantity: 2,
    price: [20, 35, 20][i],
    unit,
  }))
  const { id } = issue(records, draft(records, { date: '2026-07-31', due: '2026-08-14', supply: '2026-07-31', lines, jobId: '' }).id)
  const planned = changed(records, 'recurring', { id, frequency: 'monthly', next: '2026-08-31' })
  const rise = { date: '2026-09-15', rate: 2200, previousRate: 2000 }
  Object.assign(last(planned.clients), { hourlyRate: 2200, rateHistory: [{ date: '0001-01-01', rate: 2000 }, rise] })

  const all = { id: last(planned.recurring).id, dates: ['2026-08-31', '2026-09-30'], skip: [], confirm: true }
  const { documents } = changed(changed(planned, 'recurring-catchup', all), 'duplicate', { id })
  assert.deepEqual(
    documents.slice(1).map(({ lines }) => lines.map(({ pricePence }) => pricePence)),
    [
      [2000, 3500, 2000],
      [2200, 3500, 2000],
      [2200, 3500, 2000],
    ],
  )
  const anew = changed(changed(planned, 'cancel-invoice', { id, reason: 'Wrong date', confirm: true }), 'duplicate', { id })
  assert.equal(last(anew.documents).lines[0]?.pricePence, 2000, 'in place of a cancelled invoice the same work is billed')
})

test('work from before a rise is repeated at its own price, and the next work at the new one', () => {
  const records = business()
  const client = last(records.clients)
  client.hourlyRate = 2000
  const lines = [{ description: 'Garden', quantity: 2, price: 20, unit: 'hours', workDate: '2026-08-20' }]
  issue(records, draft(records, { date: '2026-09-02', supply: '2026-09-02', lines }).id)
  const rise = { date: '2026-10-01', rate: 2200, previousRate: 2000 }
  Object.assign(client, { hourlyRate: 2200, rateHistory: [{ date: '0001-01-01', rate: 2000 }, rise] })

  const repeated = (records: BusinessRecords, day: string) => {
    setDay(day)
    const next = changed(records, 'duplicate', { id: last(records.documents).id })
    const [line] = last(next.documents).lines
    return { next, line: [line?.workDate, line?.pricePence] }
  }
  const september = repeated(records, '2026-10-02')
  assert.deepEqual(september.line, ['2026-09-19', 2000])
  assert.deepEqual(repeated(september.next, '2026-11-02').line, ['2026-10-20', 2200])
})

test('an hour that was free stays free once the client has an hourly price', () => {
  const records = business()
  const lines = [{ description: 'Yearly check', quantity: 1, price: 0, unit: 'hours' }]
  const { id } = issue(records, draft(records, { lines }).id)
  last(records.clients).hourlyRate = 4000
  assert.equal(last(changed(records, 'duplicate', { id }).documents).total, 0)
})

test('nothing is drafted for a client who is gone, or by a repeat that rests', () => {
  const { records, id } = monthly()
  const inactive = changed(records, 'client-inactive', { id: 'acme' })
  assert.match(recurringPreview(inactive, last(inactive.recurring)).blocked, /inactive or deleted/)
  assert.throws(() => changed(inactive, 'recurring-generate', { id }), /inactive or deleted/)
  const paused = changed(records, 'recurring-toggle', { id })
  assert.deepEqual(dates(paused), [])
  assert.throws(() => changed(paused, 'recurring-generate', { id }), /Resume this recurring invoice/)
  const ended = changed(records, 'recurring-cancel', { id, confirm: true })
  assert.throws(() => changed(ended, 'recurring-toggle', { id }), /not found/)
})

test('after years away the dates come in portions', () => {
  const { records, id } = monthly()
  const weekly = changed(records, 'recurring-edit', { id, frequency: 'weekly', next: '2026-08-31' })
  setDay('2028-01-01')
  const { dates: due, truncated } = recurringPreview(weekly, last(weekly.recurring))
  assert.deepEqual([due.length, truncated], [60, true])
  const next = changed(weekly, 'recurring-catchup', { id, dates: [], skip: due, confirm: true })
  assert.equal(next.recurring[0]?.next, following(last(weekly.recurring), due.at(-1)!))
})

test('a date that an older version drafted without noting it is known again, the same at every start', () => {
  const { records, id } = monthly()
  const next = changed(records, 'recurring-catchup', { id, dates: ['2026-09-30'], skip: ['2026-08-31'], confirm: true })
  next.occurrences = []
  const [first, second] = [next, structuredClone(next)].map(older => rules.migrate(older).occurrences)
  assert.deepEqual(
    first?.map(({ date, documentId }) => [date, documentId]),
    [['2026-09-30', next.documents[1]?.id]],
  )
  assert.deepEqual(second, first)
  assert.deepEqual(rules.migrate(next).occurrences, second)
})
