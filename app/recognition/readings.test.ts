import assert from 'node:assert/strict'
import { test } from 'node:test'
import { date, digitalInvoiceDate, type LabelRule, suggestion } from './readings.ts'

test('a date is read as it is printed, or not at all', () => {
  const cases: [text: string, anywhere: string | null, british?: string | null][] = [
    ['2024-03-05', '2024-03-05'],
    ['2024-3-5', null],
    ['2024/3/5', '2024-03-05'],
    ['March 5, 2024', '2024-03-05'],
    ['MAR 05,2024', '2024-03-05'],
    ['05 mar 2024', '2024-03-05'],
    ['5 March, 2024', '2024-03-05'],
    ['5 Sept 2024', null],
    ['5th March 2024', null],
    ['04/05/2024', null, '2024-05-04'],
    ['04-05-2024', null, '2024-05-04'],
    ['04.05.2024', '2024-05-04'],
    ['05/05/2024', '2024-05-05'],
    ['13/03/2024', '2024-03-13'],
    ['05/13/2024', null],
    ['30/02/2024', null],
    ['Feb 29, 2024', '2024-02-29'],
    ['29 Feb 2023', null],
    ['05/03/24', null],
    ['5/3-2024', null],
  ]
  for (const [text, anywhere, british = anywhere] of cases) assert.deepEqual([date(text), date(text, true)], [anywhere, british], text)
})

test('a date with hyphens and a month’s name comes from a program', () => {
  assert.deepEqual(
    [date('5-Sept-2024'), digitalInvoiceDate('5-Sept-2024'), digitalInvoiceDate('05-march-2024')],
    [null, '2024-09-05', '2024-03-05'],
  )
})

test('labelled lines make a value only where they agree', () => {
  const rule: LabelRule = [/^invoice (?:number|no\.)[: ]*(.*)$/i, text => (/^[A-Z\d-]+$/.test(text) ? text : null)]
  const read = (...lines: string[]) => {
    const { status, value, evidence } = suggestion(
      lines.map(text => ({ page: 1, text })),
      rule,
    )
    return [status, value, evidence.length]
  }
  assert.deepEqual(read('Invoice number: A-1', 'Invoice no. A-1', 'Thanks'), ['suggested', 'A-1', 2])
  assert.deepEqual(read('Invoice number: A-1', 'Invoice number: A-2'), ['ambiguous', null, 2])
  assert.deepEqual(read('Invoice number: A-1', 'Invoice number: see above'), ['ambiguous', null, 2])
  assert.deepEqual(read('Invoice number:'), ['missing', null, 1])
})
