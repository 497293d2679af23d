import assert from 'node:assert/strict'
import { test } from 'node:test'
import { runningTotals } from '../../shared/document-totals.ts'
import { calculate } from './calculate.ts'

/** Lines from [price, VAT rate, quantity]. */
const lines = (...rows: [price: unknown, vat?: unknown, quantity?: unknown][]) =>
  rows.map(([price, vat = 0, quantity = 1]) => ({ description: 'Work', quantity, price, vat }))
const nets = (...args: Parameters<typeof calculate>) => calculate(...args).lines.map(line => line.net)

test('amounts are rounded where a penny is made, and never drift', () => {
  assert.equal(calculate(lines(['0.335', 0, 3])).total, 102)
  assert.deepEqual(nets(lines([1], [1], [1]), 10), [90, 90, 90])
  assert.deepEqual(nets(lines([1], [1], [1]), '0.10', false, 'amount'), [97, 96, 97])
  assert.deepEqual(
    calculate(lines(['0.97', 20], ['0.98', 20], ['0.50', 5]), 0, true).lines.map(line => line.tax),
    [19, 20, 3],
  )
  const typed = calculate(lines([100]), '12.345')
  assert.deepEqual([typed.discount, typed.discountValue, typed.discountCents], [12.35, 12.35, 1235])
  const free = calculate(lines([3, 20], [5, 5]), 100, true)
  assert.deepEqual([free.net, free.vat, free.total, free.discountCents], [0, 0, 0, 800])
})

test('a line is stored with the members and the order that digests rely on', () => {
  const [line] = calculate(
    [{ description: ' Boiler ', quantity: '1.5', price: '45.55', vat: '20', unit: 'days', workDate: '' }],
    0,
    true,
  ).lines
  const amounts = { net: 6833, tax: 1367, total: 8200 }
  const stored = { description: 'Boiler', quantity: 1.5, price: 45.55, pricePence: 4555, vat: 20, unit: 'service', ...amounts }
  assert.equal(JSON.stringify(line), JSON.stringify(stored))
  assert.equal(calculate(lines([1, 17.5])).lines[0]?.vat, 0, 'without VAT registration no rate counts')
})

test('what makes no sense is refused in words', () => {
  const refused: [expected: string, ...args: Parameters<typeof calculate>][] = [
    ['Add between 1 and 10,000 items.', []],
    ['Add between 1 and 10,000 items.', undefined],
    ['Add an item description.', [{ description: ' ', quantity: 1, price: 1 }]],
    ['Choose a valid work date for each dated item.', [{ description: 'Work', quantity: 1, price: 1, workDate: '2026-02-30' }]],
    ['Quantity must be above zero.', lines([1, 0, '0.000'])],
    ['Use a valid number, with up to 3 decimal places.', lines(['1,000'])],
    ['Choose a supported VAT rate.', lines([1, 17.5]), 0, true],
    ['Line total is too large.', lines(['10000000.01'])],
    ['Discount cannot exceed subtotal.', lines([1]), '1.01', false, 'amount'],
    ['Discount cannot exceed subtotal.', lines([0]), '0.01', false, 'amount'],
    ['Discount cannot exceed 100%.', lines([1]), '100.01'],
    ['Invoice total is too large.', lines(...Array.from({ length: 11 }, (): [number] => [10_000_000]))],
  ]
  for (const [message, ...args] of refused) assert.throws(() => calculate(...args), { message })
})

test('whatever is typed: lines add up to the document, and the editor shows what is saved', () => {
  // A fixed row of random numbers, so that a failure can be repeated.
  let seed = 7
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below
  for (let run = 0; run < 3000; run++) {
    const typed = {
      lines: lines(
        ...Array.from({ length: 1 + random(8) }, (): [string, number, string] => [
          `${random(3000)}.${random(1000)}`,
          [0, 5, 20][random(3)] ?? 0,
          `${1 + random(40)}.${random(1000)}`,
        ]),
      ),
      discountType: random(2) ? 'amount' : 'percent',
      discountValue: `${random(random(2) ? 100 : 3000)}.${random(100)}`,
    }
    const vatRegistered = random(3) > 0
    const shown = runningTotals(typed, vatRegistered)
    let saved: ReturnType<typeof calculate>
    try {
      saved = calculate(typed.lines, typed.discountValue, vatRegistered, typed.discountType)
    } catch {
      continue
    }
    const sum = (member: 'net' | 'tax' | 'total') => saved.lines.reduce((all, line) => all + line[member], 0)
    const { net, vat, total } = saved
    assert.deepEqual(shown, { net, vat, total }, JSON.stringify(typed))
    assert.deepEqual([sum('net'), sum('tax'), sum('total')], [net, vat, total])
    assert.ok(saved.lines.every(line => line.net >= 0 && line.tax >= 0))
    const again = calculate(saved.lines, saved.discountValue, vatRegistered, saved.discountType)
    assert.deepEqual(again, saved, 'saving a draft again changes nothing')
  }
})

test('the editor shows totals while a field is still empty, and none while one is wrong', () => {
  const totals = (line: object, more = {}) => runningTotals({ lines: [{ price: '10', quantity: '1', vat: '20', ...line }], ...more }, true)
  assert.deepEqual(totals({ quantity: '' }), { net: 0, vat: 0, total: 0 })
  assert.deepEqual(totals({}, { discountValue: '', discount: 5 }), { net: 1000, vat: 200, total: 1200 })
  assert.deepEqual(totals({}, { discountType: 'amount', discountValue: '15' }), { net: -500, vat: -100, total: -600 })
  for (const line of [{ price: '10.1234' }, { quantity: '-1' }, { vat: 17.5 }, { price: '1e9' }]) assert.equal(totals(line), null)
})
