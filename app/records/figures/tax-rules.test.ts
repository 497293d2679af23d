import assert from 'node:assert/strict'
import { test } from 'node:test'
import { add, taxPeriod } from '../../shared/business-date.ts'
import { KNOWN } from '../../shared/tax-year.ts'
import { at, corporation, get, incomeTaxPence, incomeTaxPounds, livingWageAt, payrollContributions, yearOf } from './tax-rules.ts'

/** The first tax year without rules. */
const next = taxPeriod(add(KNOWN.to, 1))
const otherYear = { message: /^UK estimates support verified tax years 2025\/26.* and \d{4}\/\d\d only\./ }

test('a tax year begins on 6 April, and a year without rules is refused', () => {
  assert.deepEqual([yearOf('2026-04-05'), yearOf('2026-04-06')], [2025, 2026])
  assert.deepEqual([at('2026-04-05').year, at('2026-04-06').year], ['2025/26', '2026/27'])
  for (const year of [2024, next.year, String(next.year), 'toString']) assert.throws(() => get(year), otherYear)
  assert.throws(() => at(next.from), otherYear)
  assert.throws(() => at('2026-02-30'), { message: 'Choose a valid payment date.' })
  assert.throws(() => Object.assign(get(2026).ni.weekly, { pt: 0 }), TypeError)
})

test('the living wage changes on 1 April', () => {
  assert.deepEqual(livingWageAt('2025-03-31'), { from: '', to: '', rate: 0, unsupported: true })
  assert.equal(livingWageAt('2026-03-31').rate, 12.21)
  assert.equal(livingWageAt('2026-04-01').rate, 12.71)
})

test('Income Tax of a year', () => {
  const cases: [...Parameters<typeof incomeTaxPence>, expected: { tax: number; allowance: number }][] = [
    [5_000_000, 'England', 2026, null, { tax: 748_600, allowance: 1_257_000 }],
    [11_000_000, 'Wales', 2026, null, { tax: 3_343_200, allowance: 757_000 }],
    // The taper leaves half a penny.
    [10_000_001, 'England', 2026, null, { tax: 2_743_201, allowance: 1_257_000 }],
    [15_000_000, 'England', 2026, null, { tax: 5_370_300, allowance: 0 }],
    [1_257_000, 'England', 2025, null, { tax: 0, allowance: 1_257_000 }],
    [-5000, 'England', 2026, null, { tax: 0, allowance: 1_257_000 }],
    [5_000_000, 'Scotland', 2026, null, { tax: 898_205, allowance: 1_257_000 }],
    [5_000_000, 'Scotland', 2025, null, { tax: 901_380, allowance: 1_257_000 }],
    [1_000_000, 'England', 2026, 0, { tax: 200_000, allowance: 0 }],
  ]
  for (const [income, region, year, allowance, expected] of cases) {
    assert.deepEqual(incomeTaxPence(income, region, year, allowance), expected, `${region} ${year}, ${income}`)
  }
  assert.equal(incomeTaxPounds(50_000), 748_600)
  // These are 102.5 pence, though the double is a little less.
  assert.equal(incomeTaxPounds(1.025, 'England', 0), 21)
  for (const income of [0.5, Number.NaN, 2 ** 53]) {
    assert.throws(() => incomeTaxPence(income), { message: 'Invalid income-tax planning amount.' })
  }
  assert.throws(() => incomeTaxPence(100, 'England', 2026, -1), { message: 'Invalid income-tax planning amount.' })
  assert.throws(() => incomeTaxPounds(Number.POSITIVE_INFINITY), { message: 'Invalid income-tax planning amount.' })
})

test('National Insurance and pension of one pay period', () => {
  const cases: [input: Parameters<typeof payrollContributions>[0], expected: number[]][] = [
    [{ gross: 50_000, pension: true }, [2064, 6060, 1520, 380, 1140]],
    [{ gross: 50_000 }, [2064, 6060, 0, 0, 0]],
    // A tenth of a penny rounds up from 6.
    [{ gross: 9610 }, [0, 1, 0, 0, 0]],
    [{ gross: 9611 }, [0, 2, 0, 0, 0]],
    [{ gross: 100_000, pension: true, year: 2025 }, [5866, 13_560, 3388, 847, 2541]],
    [{ gross: 500_000, period: 'monthly', category: 'M' }, [26_750, 12_165, 0, 0, 0]],
    [{ gross: 500_000, period: 'monthly', category: 'C' }, [0, 68_745, 0, 0, 0]],
  ]
  for (const [input, expected] of cases) assert.deepEqual(Object.values(payrollContributions(input)), expected, JSON.stringify(input))
  for (const input of [{ gross: -1 }, { gross: 0.5 }, { gross: 1, category: 'B' }, { gross: 1, period: 'daily' }]) {
    assert.throws(() => payrollContributions(input), { message: 'Unsupported payroll planning inputs.' })
  }
})

test('Corporation Tax with marginal relief, whose limits associated companies share', () => {
  const year = ['2026-01-01', '2026-12-31'] as const
  for (const [profit, associated, expected] of [
    [5_000_000, 0, 950_000],
    [7_500_000, 0, 1_612_500],
    [10_000_000, 0, 2_275_000],
    [25_000_000, 0, 6_250_000],
    [10_000_000, 1, 2_462_500],
  ] as const) {
    assert.equal(corporation(profit, associated, ...year), expected)
  }
  for (const [from, to] of [
    ['2024-12-31', '2025-12-30'],
    [add(next.from, -364), next.from],
  ] as const) {
    assert.throws(() => corporation(1, 0, from, to), { message: /^Corporation Tax planning supports accounting periods from/ })
  }
})
