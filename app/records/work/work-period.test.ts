import assert from 'node:assert/strict'
import { test } from 'node:test'
import { bounds, monthBounds } from './work-period.ts'

test('a pay period holds its day and ends as the worker is paid', () => {
  const cases = [
    ['2026-04-12', 'weekly', {}, '2026-04-06', '2026-04-12'],
    ['2026-04-12', 'weekly', { payWeekEnds: 5 }, '2026-04-11', '2026-04-17'],
    ['2026-04-11', 'weekly', { payWeekEnds: 5 }, '2026-04-11', '2026-04-17'],
    ['2026-03-10', 'monthly', { payMonthAnchor: 15 }, '2026-02-15', '2026-03-14'],
    ['2026-12-28', 'monthly', { payMonthAnchor: 28 }, '2026-12-28', '2027-01-27'],
    ['2026-01-03', 'monthly', { payMonthAnchor: 4 }, '2025-12-04', '2026-01-03'],
  ] as const
  for (const [day, frequency, worker, from, to] of cases) assert.deepEqual(bounds(day, frequency, worker), { from, to })
  assert.throws(() => bounds('2026-02-30', 'weekly', {}), /Choose a valid work date/)
  assert.throws(() => bounds('2026-02-20', 'monthly', { payMonthAnchor: 29 }), /Choose valid pay-period boundaries/)
})

test('a month has its own last day', () => {
  assert.deepEqual(monthBounds('2028-02'), { from: '2028-02-01', to: '2028-02-29' })
  assert.throws(() => monthBounds('2026-13'), /Choose a valid month/)
})
