import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Figure } from '../../shared/records.ts'
import { translator } from '../../shared/texts/translator.ts'
import { sampleFigures } from '../sample.fake.ts'
import { chips } from './counters.ts'

const T = translator('en')

test('invoices from before the program count in the totals, and what isn’t known of them is said', () => {
  const old = {
    hasHistoricalInvoices: true,
    historicalInvoiceGrossPence: 10000,
    historicalPaymentsPence: 2500,
    historicalOutstandingPence: 7500,
    unknownHistoricalBalances: 2,
  }
  const shown = (figure: Figure, more = {}) =>
    chips(figure, sampleFigures(more).current, T).map(({ label, value, note }) => [label, value, ...(note ? [note] : [])].join(' | '))
  const cases: [Figure, plain: string[], withOld: string[]][] = [
    ['invoiced', ['Invoiced · gross | £1,842.00'], ['Total invoiced · gross | £1,942.00', 'Imported invoices | £100.00']],
    ['received', ['Received · gross | £315.60'], ['Received · gross | £340.60']],
    [
      'outstanding',
      ['Outstanding at period end | £2,322.00'],
      ['Outstanding at period end | £2,397.00 | Old invoices with unknown payment status · 2'],
    ],
    ['vat', ['Invoice VAT · sales | £307.00'], ['Invoice VAT · sales | £307.00 | VAT on imported invoices is excluded.']],
    ['count', ['Invoices issued | 1'], ['Invoices issued | 1']],
  ]
  for (const [figure, plain, withOld] of cases) assert.deepEqual([shown(figure), shown(figure, old)], [plain, withOld], figure)
})
