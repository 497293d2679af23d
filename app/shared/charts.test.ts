import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type ChartData, format, render } from './charts.ts'
import { source } from './markup.ts'

const drawn = (rows: [label: string, value: number][], layout: string, unit?: ChartData['unit']) =>
  source(render({ title: 'Wages', note: '', rows: rows.map(([label, value]) => ({ label, value })), ...(unit && { unit }) }, layout))
const all = (text: string, pattern: RegExp) => [...text.matchAll(pattern)].map(([, found]) => found)

test('hours stand in the digits of the language, amounts as everywhere in the program', () => {
  for (const [value, unit, locale, expected] of [
    [-123_456, 'GBP', 'en', '-£1,234.56'],
    [123_456, undefined, 'de', '£1,234.56'],
    [7.5, 'hours', 'en', '7.50 h'],
    [7.125, 'hours', 'pl', '7,125 godz.'],
    [1, 'hours', 'fr', '1.00 h'],
  ] as const) {
    assert.equal(format(value, unit, locale), expected)
  }
})

test('bars share one scale, and losses have their own colour', () => {
  const text = drawn(
    [
      ['<Ann>', 20_000],
      ['Ben', -5000],
    ],
    'pie',
  )
  assert.deepEqual(all(text, /style="(.*?)"/g), [
    'width: 100%; background: var(--blue, #655be6)',
    'width: 25%; background: var(--danger, #a13048)',
  ])
  assert.ok(text.includes('&lt;Ann&gt;') && !text.includes('<Ann>'))
  assert.equal(drawn([], 'bars'), '<p>No recorded values for this period.</p>')
  assert.throws(() => drawn([['Ann', Number.NaN]], 'bars'), { message: 'Invalid chart values.' })
})

test('columns stand on the zero line, losses hang below it', () => {
  const text = drawn(
    [
      ['2026-01', 10_000],
      ['2026-02', 0],
      ['2026-03', -10_000],
      ['2026-04', 1],
    ],
    'columns',
  )
  assert.deepEqual(all(text, /<rect .*? (y="[\d.]+" width="44" height="[\d.]+")/g), [
    'y="20" width="44" height="117"',
    'y="137" width="44" height="0"',
    'y="137" width="44" height="117"',
    'y="136" width="44" height="1"',
  ])
  assert.deepEqual(all(text, /text-anchor="end".*?>(.*?)</g), ['£100.00', '£50.00', '£0.00', '-£50.00', '-£100.00'])
  // Without any value the scale still has a top.
  assert.ok(drawn([['2026-01', 0]], 'line').includes('£1.00'))
})

test('names below the axis are thinned, points are not', () => {
  const months = Array.from({ length: 36 }, (_, i): [string, number] => [
    `${2024 + Math.floor(i / 12)}-${String((i % 12) + 1).padStart(2, '0')}`,
    i,
  ])
  const text = drawn(months, 'line', 'hours')
  assert.equal(all(text, /(<circle)/g).length, 36)
  assert.deepEqual(all(text, /text-anchor="middle".*?>(.*?)</g), [
    '2024-01',
    '2024-04',
    '2024-07',
    '2024-10',
    '2025-01',
    '2025-04',
    '2025-07',
    '2025-10',
    '2026-01',
    '2026-04',
    '2026-07',
    '2026-12',
  ])
})
