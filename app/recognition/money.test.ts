import assert from 'node:assert/strict'
import { test } from 'node:test'
import { amount, isInvoiceAmountLabel, nonSterlingDeclaration, reviewMoney } from './money.ts'
import { laidOut, lines } from './page.fake.ts'

test('a text is an amount only as a whole', () => {
  const cases: [text: string, pence: number | null, unmarked?: boolean][] = [
    ['£1,234.56', 123456],
    ['gbp 12.00', 1200],
    ['12.00 GBP', 1200],
    ['12,345,678.90', 1234567890, true],
    ['12.00', null],
    ['1,2345.00', null, true],
    ['1234567890.00', null, true],
    ['12.5', null, true],
    ['-£12.00', null, true],
    ['£12.00 each', null, true],
  ]
  for (const [text, pence, unmarked = false] of cases) assert.equal(amount(text, unmarked), pence, text)
})

test('another currency is declared in words, pounds are none', () => {
  const foreign = ['Currency: EUR', 'Invoice currency code = USD', 'Currency PLN', 'All prices in euros']
  const sterling = ['Currency: GBP (£)', 'Document currency - Pounds sterling', 'Currency code', 'Euro Car Parts Ltd']
  for (const text of foreign) assert.equal(nonSterlingDeclaration(lines(text)), true, text)
  for (const text of sterling) assert.equal(nonSterlingDeclaration(lines(text)), false, text)
})

/** What was read: an amount, `?` where a person must look, nothing where nothing stands. */
const read = (...texts: string[]) => {
  const fields = Object.values(reviewMoney(lines(...texts)))
  return fields.map(({ status, value }) => (status === 'ambiguous' ? '?' : (value ?? '-'))).join(' ')
}

test('net, VAT and total are read by their labels, the exact ones first', () => {
  const cases: [expected: string, ...lines: string[]][] = [
    ['- - 123456', 'Total: £1,234.56'],
    ['- - 12000', 'Total £100.00', 'Grand total £120.00'],
    ['- - ?', 'Total £100.00', 'Total £120.00'],
    ['10000 2000 12000', 'Subtotal £100.00', 'VAT 20% £20.00', 'TOTAL GBP 120.00'],
    ['10000 2000 12000', 'Total excl. VAT 100.00', 'VAT @ 20% 20.00', 'Total payable £120.00'],
    ['- - -', 'Net 30 days £', 'VAT: 20%', 'Total: see attached', 'Totals £5.00'],
    ['- - 12000', 'Total due £90.00', 'Total £120.00'],
    // Columns for net, VAT and total, or for something else
    ['8000 1600 9600', 'Total £80.00 £16.00 £96.00'],
    ['- - ?', 'Total £50.00 £46.00 £96.00'],
    // Which currency?
    ['- - -', 'Total 12.00'],
    ['- 2000 -', 'Total 120.00', 'VAT £20.00', 'Deposit $5.00'],
    ['- - -', 'Currency: EUR', 'Total £12.00'],
    // Several rates
    ['- ? -', 'VAT total £20.00', 'VAT 20% £20.00', 'VAT 5% £5.00'],
    ['- 2000 -', 'VAT total £20.00', 'VAT 20% £20.00', 'VAT (20%) £20.00'],
    ['- ? -', 'VAT total £20.00', 'VAT 20% £25.00'],
    // VAT that the customer accounts for
    ['- ? -', 'Domestic reverse charge applies', 'VAT £20.00'],
    ['- 2000 -', 'Domestic reverse-charge applies', 'VAT charged by the supplier £20.00', 'VAT £30.00'],
    ['- 2000 -', 'Reverse charge: not applicable', 'VAT £20.00'],
  ]
  for (const [expected, ...texts] of cases) assert.equal(read(...texts), expected, texts.join(' / '))
})

test('an amount belongs to the label on its row, unless there are two', () => {
  const { segments } = laidOut(`
Subtotal                                £20.00
Total               £100.00            £120.00
£7.00      VAT`)
  const { netPence, vatPence, totalPence } = reviewMoney(lines('All in £'), segments)
  assert.deepEqual([netPence.value, netPence.evidence[0]?.text], [2000, 'Subtotal £20.00'])
  assert.deepEqual([vatPence.status, totalPence.status], ['missing', 'ambiguous'])
  const row = reviewMoney(lines('All in £'), laidOut('Total     £80.00     £16.00     £96.00').segments)
  assert.deepEqual([row.netPence.value, row.vatPence.value, row.totalPence.value], [8000, 1600, 9600])
  const prices = laidOut('Total     £1.00').segments.flatMap((cell, i) => Array.from({ length: i ? 65 : 1 }, () => cell))
  assert.equal(reviewMoney(lines('All in £'), prices).totalPence.status, 'missing', 'a price list')
})

test('a line of a list ends where amounts are labelled', () => {
  for (const text of ['Subtotal', 'Total due', 'VAT @ 20%', 'Total £12.00']) assert.equal(isInvoiceAmountLabel(text), true, text)
  for (const text of ['Total gym 12.00', 'VAT return', 'Net curtains £5.00']) assert.equal(isInvoiceAmountLabel(text), false, text)
})
