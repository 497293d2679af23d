import assert from 'node:assert/strict'
import { test } from 'node:test'
import { area, B, field, M, select, table } from './builders.ts'
import { source } from './markup.ts'

test('amounts', () => {
  const cases: [number | undefined, string][] = [
    [undefined, '£0.00'],
    [123456, '£1,234.56'],
    [-1250, '£-12.50'],
    [100_000_000_001, '£1,000,000,000.01'],
  ]
  for (const [pence, text] of cases) assert.equal(M(pence), text)
})

test('a name full of markup stays a name in every builder', () => {
  const name = '"><button data-action="session-lock">'
  const drawn = [
    B('open', name, { id: name, title: name }),
    field(name, 'name', { value: name, hint: name, error: name, placeholder: name }),
    area(name, 'note', { value: name }),
    select(name, 'client', [[name, name]], name),
    table(name, [{ label: name }], [[name], { cells: [name], 'data-id': name }]),
  ].map(source)
  assert.deepEqual(drawn.join('').match(/<button[^>]*>/g), [source(B('open', '', { id: name, title: name })).match(/<button[^>]*>/)?.[0]])
})

test('a choice is found by its text, and an empty one stays choosable', () => {
  const chosen = (value: string | number | null) =>
    source(
      select(
        'Year',
        'year',
        [
          ['', 'All'],
          [1, 'First'],
          [2, 'Second'],
        ],
        value,
      ),
    ).match(/<option value="(\d*)" selected/)?.[1]
  assert.deepEqual([chosen('1'), chosen(2), chosen(null), chosen('7')], ['1', '2', '', undefined])
})

test('a text that begins with an empty line keeps it', () => {
  assert.match(source(area('Note', 'note', { value: '\nsecond line' })), />\n\nsecond line<\/textarea>/)
})
