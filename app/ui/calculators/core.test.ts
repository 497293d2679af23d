import assert from 'node:assert/strict'
import { test } from 'node:test'
import { calculate, discount, duration, margin, money, shift, vat } from './core.ts'

const outcome = (work: () => unknown) => {
  try {
    return work()
  } catch (error) {
    return (error as Error).message
  }
}
const table = <T>(work: (typed: T) => unknown, cases: readonly (readonly [typed: T, expected: unknown])[]) => {
  for (const [typed, expected] of cases)
    assert.deepEqual(
      outcome(() => work(typed)),
      expected,
      JSON.stringify(typed),
    )
}

test('expressions', () => {
  table(calculate, [
    ['200×10%', 20],
    ['200+10%', 200.1],
    ['1,000', 'thousands'],
    ['0,125×2', 0.25],
    ['3,5×2', 7],
    ['1 000', 'thousands'],
    ['1 + 2', 3],
    ['2^3^2', 512],
    ['−2^2', -4],
    ['2^−1', 0.5],
    ['−−3', 3],
    ['2×−3', -6],
    ['0.1+0.2', 0.3],
    ['10÷3', 3.33333333333],
    ['1÷0', 'zero'],
    ['0^−1', 'range'],
    ['(−8)^(1÷3)', 'range'],
    ['1e15', 1e15],
    ['1e16', 'range'],
    ['(2', 'parenthesis'],
    ['2)', 'syntax'],
    ['alert(1)', 'syntax'],
    ['2(3)', 'syntax'],
    ['2+', 'number'],
    ['', 'number'],
    ['5.', 5],
    ['.5', 0.5],
    ['50%%', 0.005],
    ['(1+2)%', 0.03],
    [`${'('.repeat(39)}7${')'.repeat(39)}`, 7],
    [`${'('.repeat(40)}7${')'.repeat(40)}`, 'length'],
    ['1'.repeat(257), 'length'],
  ])
  assert.equal(money(0.005), 1)
  assert.equal(money(10.005), 1001)
})

test('the pay of a shift', () => {
  const usual = { method: 'shift', start: '09:00', end: '17:00', breaks: '30', rate: '15', factor: '1' }
  const pay = (typed: object) => {
    const { minutes, pay, effectiveRate } = shift({ ...usual, ...typed })
    return [minutes, pay, effectiveRate]
  }
  table(pay, [
    [{}, [450, 11_250, 1500]],
    [{ rate: '12.21', factor: '1.5' }, [450, 13_736, 1832]],
    [{ start: '22:00', end: '06:00' }, 'overnight'],
    [{ start: '22:00', end: '06:00', overnight: true }, [450, 11_250, 1500]],
    [{ end: '09:00', overnight: true, breaks: '0' }, [1440, 36_000, 1500]],
    [{ overnight: true }, 'time'],
    [{ end: '09:00' }, 'break'],
    [{ start: '9:00' }, 'time'],
    [{ method: 'duration', hours: '24', minutes: '1' }, 'time'],
    [{ method: 'duration', hours: '7.501', minutes: '0' }, 'time'],
    [{ method: 'duration', hours: '7.5', minutes: '0', breaks: '0' }, [450, 11_250, 1500]],
    [{ rate: ' ' }, 'number'],
  ])
})

test('VAT, discounts, margins and hours', () => {
  table(
    ([amount, vatRate, direction]) => Object.values(vat({ amount, vatRate, direction })),
    [
      [
        ['100', '20', 'add'],
        [10_000, 2000, 12_000],
      ],
      [
        ['100', '20', 'extract'],
        [8333, 1667, 10_000],
      ],
      [
        ['10', '17.5', 'extract'],
        [851, 149, 1000],
      ],
      // Exactly half a penny, which a product of doubles would miss.
      [
        ['12.50', '33.16', 'add'],
        [1250, 415, 1665],
      ],
      [
        ['10', '0', 'extract'],
        [1000, 0, 1000],
      ],
      [['10', '0', 'guess'], 'syntax'],
    ],
  )
  table(
    ([amount, discountType, typed]) => Object.values(discount({ amount, discountType, discount: typed })).slice(1),
    [
      [
        ['100', 'percent', '33.333'],
        [3333, 6667],
      ],
      [
        ['19.99', 'percent', '12.5'],
        [250, 1749],
      ],
      [['10.00', 'amount', '10.01'], 'number'],
      [
        ['10.01', 'amount', '10.005'],
        [1001, 0],
      ],
    ],
  )
  table(
    ([cost, price, quantity]) => Object.values(margin({ cost, price, quantity })),
    [
      [
        ['60', '100', '1'],
        [6000, 10_000, 4000, 40, (40 / 60) * 100],
      ],
      [
        ['120', '100', '2'],
        [24_000, 20_000, -4000, -20, (-2000 / 12_000) * 100],
      ],
      [
        ['0', '0', '1'],
        [0, 0, 0, null, null],
      ],
      [['60', '100', '1.5'], 'quantity'],
      [['60', '100', '0'], 'number'],
      [['10000000000', '1', '1000000'], 'range'],
    ],
  )
  table(
    ([direction, value]) => {
      const { minutes, label } = duration({ direction, value })
      return [minutes, label]
    },
    [
      [
        ['decimal', '7.51'],
        [451, '7:31'],
      ],
      [
        ['decimal', '0.0083'],
        [0, '0:00'],
      ],
      [
        ['clock', '07:30'],
        [450, '7:30'],
      ],
      [['clock', '7:5'], 'duration'],
      [['clock', '7:60'], 'duration'],
      [['clock', '1000001:00'], 'duration'],
      [
        ['clock', '1000000:59'],
        [60_000_059, '1000000:59'],
      ],
      [['decimal', '7,5'], 'number'],
    ],
  )
})
