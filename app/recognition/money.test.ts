import assert from 'node:assert/strict'
import { test } from 'node:test'
import { amount, isInvoiceAmountLabel, reviewMoney } from './money.ts'

test('only a whole amount is one', () => {
  const cases = {
    '£1,234.56': 123_456,
    'gbp 12.00': 1200,
    '12.00 GBP': 1200,
    '12,345,678.90': null,
    '£1,2345.00': null,
    '£12.5': null,
    '£1234567890.00': null,
  }
  for (const [text, pence] of Object.entries(cases)) assert.equal(amount(text, false), pence, text)
  assert.equal(amount('12,345,678.90', true), 1_234_567_890)
})

/** Net, VAT and total as they were read; `?` where a person decides. */
function read(text: string) {
  const lines = text.split(' / ').map(text => ({ page: 1, text }))
  return Object.values(reviewMoney(lines)).map(({ status, value }) => (status === 'ambiguous' ? '?' : value))
}

test('an amount is proposed only where everything that names it agrees', () => {
  const cases: [text: string, net: number | string | null, vat: number | string | null, total: number | string | null][] = [
    ['Subtotal £100.00 / VAT 20% £20.00 / Total: £120.00', 10_000, 2000, 12_000],
    ['Total £100.00 / Grand total £120.00', null, null, 12_000],
    ['Total £100.00 / Total £120.00', null, null, '?'],
    ['Net 30 days / VAT: 20% / Totals £5.00 / Total £12.00', null, null, 1200],
    ['Currency: EUR / Total £12.00', null, null, null],
    ['Currency: GBP (£) / Total 12.00', null, null, 1200],
    ['Deposit $5 / Total 12.00 / Net £10.00', 1000, null, null],
    ['Total 12.00', null, null, null],
    ['Domestic reverse charge applies / VAT £20.00 / Total £100.00', null, '?', 10_000],
    ['Reverse charge: not applicable / VAT £20.00', null, 2000, null],
    ['Reverse charge / VAT charged by the supplier £20.00 / VAT £5.00', null, 2000, null],
    ['VAT total £20.00 / VAT 20% £20.00 / VAT 5% £5.00', null, '?', null],
    ['VAT total £20.00 / VAT 20% £20.00 / VAT 20% £20.00', null, 2000, null],
    // Words that most British invoices use, where no other line names the amount.
    ['Net £100.00 / VAT @ 20% £20.00 / Total due £120.00', 10_000, 2000, 12_000],
    ['VAT @ 20% £20.00 / VAT @ 5% £5.00 / VAT £25.00 / Total £125.00 / Amount due £60.00', null, 2500, 12_500],
    ['Deposit received £60.00 / Amount due £60.00', null, null, null],
  ]
  for (const [text, ...expected] of cases) assert.deepEqual(read(text), expected, text)
  assert.deepEqual(['Total £', 'VAT 20%', 'Totals', 'Net 30 days'].map(isInvoiceAmountLabel), [true, true, false, false])
})

test('a label finds its amount further right on its line, and two amounts leave it open', () => {
  const at = (text: string, left: number, top: number) => {
    const [right, bottom] = [left + text.length * 0.009, top + 0.01]
    return {
      page: 1,
      text,
      region: [
        [left, top],
        [right, top],
        [right, bottom],
        [left, bottom],
      ] as const,
    }
  }
  const total = (...segments: ReturnType<typeof at>[]) => {
    const { status, value, evidence } = reviewMoney([{ page: 1, text: 'All in £' }], segments).totalPence
    return [status, value, evidence[0]?.text]
  }
  const label = at('Total', 0.1, 0.5)
  assert.deepEqual(total(label, at('£20.00', 0.8, 0.502), at('£5.00', 0.8, 0.53)), ['suggested', 2000, 'Total £20.00'])
  assert.equal(total(label, at('£20.00', 0.8, 0.5), at('£5.00', 0.6, 0.5))[0], 'ambiguous')
  const prices = Array.from({ length: 65 }, (_, i) => at('£20.00', 0.2 + i / 100, 0.5))
  assert.equal(total(label, ...prices)[0], 'missing', 'a crowded table')
})
