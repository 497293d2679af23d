import assert from 'node:assert/strict'
import { test } from 'node:test'
import { add, dayOf, instant, localInput, now, setClock, taxPeriod, today, valid, yearStart } from './business-date.ts'

const padded = (number: number, digits: number) => String(number).padStart(digits, '0')

test('valid knows which days there are', () => {
  for (const year of [0, 1900, 2000, 2023, 2024, 9999]) {
    for (let month = 0; month <= 13; month++) {
      for (let day = 0; day <= 32; day++) {
        const text = `${padded(year, 4)}-${padded(month, 2)}-${padded(day, 2)}`
        const inCalendar = new Date(new Date(0).setUTCFullYear(year, month - 1, day)).toISOString().startsWith(text)
        assert.equal(valid(text), inCalendar, text)
      }
    }
  }
  for (const value of ['2026-1-5', '20260105', '2026-01-05 ', '2026-01-05\n', 20_260_105, null, ['2026-01-05']]) assert.ok(!valid(value))
})

test('today is the day in London, whatever was asked before', () => {
  for (const [moment, day] of [
    ['2026-06-30T23:30:00.000Z', '2026-07-01'],
    ['2026-06-30T22:59:59.999Z', '2026-06-30'],
    ['2026-12-31T23:30:00.000Z', '2026-12-31'],
    ['2026-03-29T22:59:59.999Z', '2026-03-29'],
    ['2026-03-29T23:00:00.000Z', '2026-03-30'],
    ['2026-10-25T23:59:59.999Z', '2026-10-25'],
  ] as const) {
    assert.equal(today(moment), day, moment)
    assert.equal(today(Date.parse(moment)), day, moment)
  }
  assert.throws(() => today(Number.NaN))
  assert.equal(dayOf('2026-07-01T23:30:00.000Z'), '2026-07-02')
  assert.equal(dayOf('unknown'), 'unknown')
})

test('the program follows the clock that a test sets', () => {
  setClock(() => Date.parse('2026-10-15T09:00:00.000Z'))
  assert.deepEqual(
    [now().toISOString(), today(), localInput(), taxPeriod().label],
    ['2026-10-15T09:00:00.000Z', '2026-10-15', '2026-10-15T10:00', '2026/27'],
  )
  setClock()
  const before = Date.now()
  assert.ok(now().getTime() >= before && now().getTime() <= Date.now())
})

test('a year begins on the day on which the first one did', () => {
  for (const [first, date, start] of [
    ['2020-09-01', '2026-09-01', '2026-09-01'],
    ['2020-09-01', '2026-08-31', '2025-09-01'],
    ['2024-02-29', '2027-02-27', '2026-02-28'],
    ['2024-02-29', '2025-02-27', '2024-02-29'],
    ['2030-01-01', '2026-05-01', '2026-01-01'],
  ] as const) {
    assert.equal(yearStart(first, date), start)
  }
})

test('add counts calendar days', () => {
  for (const [date, days, expected] of [
    ['2026-12-31', 1, '2027-01-01'],
    ['2024-03-01', -1, '2024-02-29'],
    ['2026-03-28', 2, '2026-03-30'],
    ['0099-12-31', 1, '0100-01-01'],
  ] as const) {
    assert.equal(add(date, days), expected)
  }
  const first = { message: 'Choose a valid date and whole number of days.' }
  for (const [date, days] of [
    ['2026-01-01', 366_001],
    ['2026-01-01', 1.5],
    ['2026-01-01', Number.NaN],
    ['2026-02-30', 1],
  ] as const)
    assert.throws(() => add(date, days), first)
  const outside = { message: 'The resulting date is outside the supported calendar.' }
  assert.throws(() => add('9999-12-31', 1), outside)
  assert.throws(() => add('0000-01-01', -1), outside)
})

test('instant reads London times and refuses those that the clock change skips or repeats', () => {
  for (const [value, expected] of [
    ['2026-07-01', '2026-06-30T23:00:00.000Z'],
    ['2026-01-15', '2026-01-15T00:00:00.000Z'],
    ['2026-03-29T02:00', '2026-03-29T01:00:00.000Z'],
    ['2026-10-25T00:59', '2026-10-24T23:59:00.000Z'],
    ['2026-10-25T02:00', '2026-10-25T02:00:00.000Z'],
    ['2026-07-01T12:00+01:00', '2026-07-01T11:00:00.000Z'],
    ['2026-10-25T01:30:15.5Z', '2026-10-25T01:30:15.500Z'],
  ] as const) {
    assert.equal(instant(value), expected)
  }
  const refused: [unknown[], string][] = [
    [['2026-03-29T01:00', '2026-03-29T01:59'], 'This London time is skipped when the clocks change. Choose another time.'],
    [['2026-10-25T01:00', '2026-10-25T01:59'], 'This London time occurs twice when the clocks change. Choose another time.'],
    [
      [
        '2026-07-01T24:00',
        '2026-07-01T24:00Z',
        '2026-07-01T12:60',
        '2026-02-30T12:00',
        '2026-02-30T12:00Z',
        '2026-07-01T12:00:00',
        '2026-07-01 12:00',
        '2026-07-01T12:00+99:00',
        '',
        null,
        5,
      ],
      'Choose a valid London date and time.',
    ],
  ]
  for (const [values, message] of refused) for (const value of values) assert.throws(() => instant(value), { message }, String(value))
  for (const moment of ['2026-07-01T11:00:59.999Z', '2026-01-01T00:00:00.000Z'])
    assert.equal(instant(localInput(moment)), `${moment.slice(0, 16)}:00.000Z`)
})

test('the tax year begins on 6 April', () => {
  assert.deepEqual(taxPeriod('2026-04-05'), { year: 2025, label: '2025/26', from: '2025-04-06', to: '2026-04-05' })
  assert.deepEqual(taxPeriod('2026-04-06'), { year: 2026, label: '2026/27', from: '2026-04-06', to: '2027-04-05' })
  assert.equal(taxPeriod('2000-01-01').label, '1999/00')
  assert.throws(() => taxPeriod('2026-04-31'), { message: 'Choose a valid date.' })
})
