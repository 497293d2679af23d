import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { NumberingMarks } from '../../shared/installation.ts'
import { rules } from '../../main/record-modules.ts'
import { workingCopy } from '../copy.ts'
import { acceptOlder, advanceMarks, isOlder } from '../documents/number-marks.ts'
import { append } from './any-words.fake.ts'
import { goesOnFrom, logEnd } from './newest.ts'
import { packOlder, packsOf } from './packed.ts'

/** A copy of the records after so many more saves. */
function later(records: ReturnType<typeof rules.initial>, saves: number) {
  const copy = workingCopy(records)
  for (let i = 0; i < saves; i++) append(copy, 'Payment')
  return copy
}

test('the activity log tells older records from newer ones, and from those that went another way', () => {
  const start = later(rules.migrate(rules.initial()), 3)
  const here = later(start, 2)
  const elsewhere = later(start, 4)
  const packed = later(here, 2500)
  packOlder(packed)
  assert.ok(packsOf(packed.activity).length)
  for (const [records, end, expected] of [
    [here, start, true],
    [start, here, false],
    [here, here, true],
    [elsewhere, here, false],
    [packed, here, true],
    [packed, elsewhere, false],
    [packed, later(packed, 1), false],
    [here, packed, false],
  ] as const) {
    assert.equal(goesOnFrom(records, logEnd(end)), expected)
  }
})

test('the mark of the newest records goes back only when somebody says so', () => {
  const marks: NumberingMarks = { maxInvoice: 1, maxQuote: 1, seriesCounters: {} }
  const old = later(rules.migrate(rules.initial()), 1)
  assert.ok(!isOlder(old, marks), 'nothing was seen here yet')
  const current = later(old, 3)
  advanceMarks(marks, current)
  const workedOn = later(old, 9)
  advanceMarks(marks, workedOn)
  assert.deepEqual(
    [current, old, workedOn].map(records => isOlder(records, marks)),
    [false, true, true],
  )
  acceptOlder(marks, workedOn)
  assert.ok(!isOlder(workedOn, marks) && isOlder(current, marks))
})
