import assert from 'node:assert/strict'
import { test } from 'node:test'
import { jsonPieces } from './json-pieces.ts'

test('the pieces of a long value together are its JSON text', () => {
  const entry = { at: new Date(0), text: 'ż'.repeat(3000), none: undefined, empty: {}, list: [undefined, null] }
  const long = Array.from({ length: 250 }, () => entry)
  const values = [
    { value: { long, skipped: undefined, also: () => 0, exact: long.slice(0, 200) }, reply: 7 },
    { skipped: undefined },
    { event: 'changed', values: [] },
  ]
  for (const value of values) assert.equal(Buffer.concat(jsonPieces(value)).toString(), JSON.stringify(value))
  assert.deepEqual(
    values.map(value => jsonPieces(value).length > 1),
    [true, false, false],
  )
})
