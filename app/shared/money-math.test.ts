import assert from 'node:assert/strict'
import { test } from 'node:test'
import { decimal, percentage, portion, ratio, workAmount } from './money-math.ts'

const NUMBER = 'Use a valid number, with up to 3 decimal places.'

test('decimal reads typed amounts as whole units', () => {
  const accepted: [value: unknown, scale: number, signed: boolean, expected: number][] = [
    ['0', 100, false, 0],
    ['007.50', 100, false, 750],
    ['1.005', 100, false, 101],
    ['1.004', 100, false, 100],
    ['-1.005', 100, true, -101],
    ['-0', 100, true, 0],
    ['2.25', 1000, false, 2250],
    [12.34, 100, false, 1234],
    [-12.345, 1000, true, -12345],
    ['1000000000', 100, false, 100_000_000_000],
  ]
  for (const [value, scale, signed, expected] of accepted) assert.equal(decimal(value, scale, signed), expected, String(value))

  const refused = [
    '1.',
    '.5',
    '+1',
    ' 1',
    '1 ',
    '1,000',
    '1e3',
    '£1',
    '1.0005',
    '-1',
    '-0',
    '1\n',
    '',
    '٣',
    0.1 + 0.2,
    1e-7,
    1e21,
    -1,
    null,
    undefined,
    [5],
    true,
  ]
  for (const value of refused) assert.throws(() => decimal(value), { message: NUMBER }, String(value))
  for (const scale of [0, -100, 1.5, Number.NaN]) assert.throws(() => decimal('1', scale), { message: NUMBER })
  for (const value of ['1000000000.01', 1e20, '9'.repeat(400)]) assert.throws(() => decimal(value), { message: 'Amount is too large.' })
})

test('ratio rounds halves away from zero and refuses what it cannot hold', () => {
  const cases: [Parameters<typeof ratio>, number][] = [
    [[5, 2], 3],
    [[-5, 2], -3],
    [[-1, 3], 0],
    [[2, 3], 1],
    [[1n, 2n], 1],
    [['9007199254740991', 1], Number.MAX_SAFE_INTEGER],
    [[10n ** 40n + 5n, '10000000000000000000000000000000'], 1_000_000_000],
  ]
  for (const [input, expected] of cases) assert.equal(ratio(...input), expected)
  for (const below of [0, -1, 0n]) assert.throws(() => ratio(1, below), { message: 'Invalid calculation denominator.' })
  assert.throws(() => ratio(2n ** 53n, 1n), { message: 'Calculated amount is too large.' })
  // Such a product has lost its last digits before it arrives.
  assert.throws(() => ratio(94_906_267 * 94_906_267, 1000), { message: 'Calculated amount is too large.' })
})

test('a portion is the same exact quotient, however large its numbers are', () => {
  const amounts = [0, 1, -1, 5, -5, 1999, 94_906_265, 94_906_266, -94_906_267, 4_503_599_627_370_495, Number.MAX_SAFE_INTEGER]
  for (const amount of amounts) {
    for (const part of [0, 1, 20, -3, 94_906_266]) {
      for (const whole of [1, 2, 3, 100, 94_906_267, Number.MAX_SAFE_INTEGER]) {
        const quotient = () => ratio(BigInt(amount) * BigInt(part), whole)
        const outcome = (work: () => number) => {
          try {
            return work()
          } catch (error) {
            return (error as Error).message
          }
        }
        assert.equal(
          outcome(() => portion(amount, part, whole)),
          outcome(quotient),
          `${amount} × ${part} ÷ ${whole}`,
        )
      }
    }
  }
  assert.throws(() => portion(1, 1, 0), { message: 'Invalid calculation denominator.' })
})

test('percentage and work amounts round once, on exact sums', () => {
  for (const [amount, percent, expected] of [
    [1000, 0, 0],
    [1000, '100', 1000],
    [999, 50, 500],
    [1000, 33.333, 333],
    [-999, 50, -500],
    [5_000_000_000, 1e-7, 5],
    [4_999_999_999_999_999, 0.1 + 0.2, 15_000_000_000_000],
  ] as const) {
    assert.equal(percentage(amount, percent), expected, `${percent}% of ${amount}`)
  }
  for (const percent of ['', ' ', 100.5, -1, Number.NaN, null, 'x']) {
    assert.throws(() => percentage(1000, percent), { message: 'Invalid business percentage.' })
  }
  assert.equal(workAmount('7.5', 1333), 9998)
  assert.equal(workAmount(0.001, 499), 0)
  assert.throws(() => workAmount(-1, 1333), { message: NUMBER })
  assert.throws(() => workAmount(1, -1), { message: 'Invalid hourly rate snapshot.' })
  assert.throws(() => workAmount('100000000', Number.MAX_SAFE_INTEGER), { message: 'Calculated amount is too large.' })
})
