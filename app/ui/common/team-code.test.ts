import assert from 'node:assert/strict'
import { test } from 'node:test'
import { normaliseCode } from './team-code.ts'

test('a code is read however it comes', () => {
  const cases: [typed: unknown, code: string][] = [
    [' team-7kqm r3xd-94hb-wz2f ', 'TEAM-7KQM-R3XD-94HB-WZ2F'],
    ['7kqmr3xd94hbwz2f', 'TEAM-7KQM-R3XD-94HB-WZ2F'],
    ['0123456789abcdef01234567', 'TEAM-012345-6789AB-CDEF01-234567'],
    // These letters are in no code, since they are read as digits.
    ['7KQMR3XD94HBWZ2I', ''],
    ['7KQMR3XD94HBWZ2F'.padEnd(65), ''],
    [undefined, ''],
  ]
  for (const [typed, code] of cases) assert.equal(normaliseCode(typed), code, String(typed))
})
