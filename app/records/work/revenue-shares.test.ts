import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Line, StaffWork } from '../../shared/records.ts'
import { revenueShares, splitValue } from './revenue-shares.ts'

const line = (net: number) => ({ net }) as Line
const work = (workerId: string, lineIndex: number, hours: number) => ({ workerId, lineIndex, hours }) as StaffWork

test('parts add up to the penny, also of a credit', () => {
  assert.deepEqual(splitValue(100, { a: 1, b: 1, c: 1, none: 0 }), { a: 33, b: 34, c: 33 })
  assert.deepEqual(splitValue(-100, { a: 1, b: 1, c: 1 }), { a: -33, b: -34, c: -33 })
  assert.deepEqual(splitValue(100, { none: 0 }), {})
})

test('a line belongs to those who worked on it, and to nobody where hours stand on other lines only', () => {
  const lines = [line(10_000), line(501)]
  const workerIds = ['ann', 'bob', 'ann']
  const staffWork = [work('bob', 0, 1.5), work('ann', 0, 0.5), work('gone', 1, 8)]
  assert.deepEqual(revenueShares({ lines, workerIds, staffWork }), { shares: { bob: 7500, ann: 2500, __unassigned__: 501 }, legacy: false })
  assert.deepEqual(revenueShares({ lines, workerIds }), { shares: { ann: 5251, bob: 5250 }, legacy: true })
  assert.deepEqual(revenueShares({ lines }), { shares: { __unassigned__: 10_501 }, legacy: false })
})
