import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, changed, draft } from '../main/sample.fake.ts'
import { add, taxPeriod } from '../shared/business-date.ts'
import type { BusinessRecords, Expense, OldInvoice } from '../shared/records.ts'
import { KNOWN } from '../shared/tax-year.ts'
import { chart, type ChartInput } from './chart-data.ts'
import { type EstimateInput, taxEstimate, vat } from './estimate.ts'
import { homeEstimate } from './projection.ts'

const year = { from: '2026-01-01', to: '2026-12-31', fullYear: true }
const payment = (amount: number, date: string) => ({ id: date, amount, date, method: '', note: '' })

function invoice(records: BusinessRecords, net: number, date: string, more: object = {}) {
  const lines = [{ description: 'Work', quantity: 1, price: net, vat: 20 }]
  return Object.assign(draft(records, { date, supply: date, lines }), { issued: true, number: `INV-${date.replaceAll('-', '')}`, ...more })
}

const expense = (amount: number, vat: number, more: Partial<Expense> = {}): Expense => ({
  id: `cost-${amount}`,
  date: '2026-05-01',
  amount,
  vat,
  category: 'Other',
  description: 'Tools',
  vatEligible: true,
  ...more,
})

/** A sole trader without any books yet. */
const trader = () => changed(business({ vatRegistered: true }), 'sole-settings', { basis: 'cash', region: 'England' })

test('a company’s year: earned revenue, costs without VAT, and Corporation Tax on the rest', () => {
  const records = business({ vatRegistered: true })
  invoice(records, 50_000, '2026-02-01', { payments: [payment(3_000_000, '2026-03-01'), payment(3_000_000, '2027-01-05')] })
  records.expenses.push(expense(120_000, 20_000), expense(60_000, 10_000, { taxPaid: false }))
  const estimate = taxEstimate(records, { ...year, adjustment: '-500' })
  const { revenue, costs, profit, outputVAT, inputVAT, vatBalance, incomeOrCorporationTax, warnings } = estimate
  assert.deepEqual(
    { revenue, costs, profit, outputVAT, inputVAT, vatBalance, incomeOrCorporationTax, warnings: warnings.length },
    {
      revenue: 5_000_000,
      costs: 150_000,
      profit: 4_800_000,
      outputVAT: 1_000_000,
      inputVAT: 30_000,
      vatBalance: 970_000,
      incomeOrCorporationTax: 912_000,
      warnings: 3,
    },
  )
  assert.equal('cashRevenue' in estimate && estimate.cashRevenue, 2_500_000)
  assert.equal(taxEstimate(records, { ...year, adjustment: '-90000' }).profit, 0)

  // By payments: half the invoice was paid in the year, and VAT on a cost that isn't paid can't be claimed.
  records.tax.vatBasis = 'cash'
  assert.deepEqual(vat(records, year.from, year.to), { output: 500_000, input: 20_000, balance: 480_000 })
  records.company.vatRegistered = false
  assert.deepEqual([taxEstimate(records, year).costs, vat(records, year.from, year.to).input], [180_000, 0])
})

test('an estimate is refused in words, the first fault first', () => {
  const company = business()
  const sole = trader()
  const abroad = { ...company, tax: { ...company.tax, country: 'IE' } }
  const cases: [BusinessRecords, EstimateInput, RegExp][] = [
    [abroad, year, /^Tax estimates are supported for UK only/],
    [company, { ...year, to: '2025-12-31' }, /^Choose a valid accounting period/],
    [company, { ...year, adjustment: '+5', fullYear: false }, /^Use a valid number/],
    [company, { ...year, fullYear: 'on' }, /^Corporation Tax estimate requires/],
    [company, { ...year, to: '2026-12-30', associated: '-1' }, /^Corporation Tax estimate requires/],
    [company, { ...year, associated: '101' }, /^Enter a valid non-negative number/],
    [company, { ...year, from: '2024-01-01', to: '2024-12-31' }, /^Corporation Tax planning supports/],
    [sole, { from: '2026-04-06', to: '2027-04-04' }, /^Choose the exact sole-trader tax year/],
    [sole, taxPeriod(add(KNOWN.to, 1)), /^Choose the exact sole-trader tax year/],
    [sole, {}, /^Choose the exact sole-trader tax year/],
    [{ ...sole, tax: { ...sole.tax, country: 'IE' } }, { from: '2026-04-06', to: '2027-04-05' }, /^UK only/],
  ]
  for (const [records, input, message] of cases) assert.throws(() => taxEstimate(records, input), { message }, JSON.stringify(input))
})

test('the home page remembers the period that was estimated, unless there is nothing to estimate', () => {
  const records = business()
  assert.deepEqual(homeEstimate(records), {})
  invoice(records, 50_000, '2026-02-01')
  const remembered = changed(records, 'tax-preview-settings', { ...year, adjustment: ' 0 ', associated: '0', theme: 'dark' })
  assert.deepEqual(remembered.preferences.taxPreview, { ...year, adjustment: '0', associated: '0' })
  assert.deepEqual(homeEstimate(remembered).taxEstimate, { amount: 950_000, from: year.from, to: year.to })
  assert.throws(() => changed(records, 'tax-preview-settings', { ...year, fullYear: 'on' }), {
    message: /^Corporation Tax estimate requires/,
  })
  remembered.tax.country = 'IE'
  assert.deepEqual(homeEstimate(remembered).taxEstimate, { error: 'Tax estimates are supported for UK only.' })
})

const rows = (records: BusinessRecords, input: ChartInput) => chart(records, input).rows.map(({ label, value }) => [label, value])

test('a chart’s months are cut to its period, and there are at most 120', () => {
  const records = business({ vatRegistered: true })
  for (const day of ['2025-01-14', '2025-01-15', '2025-02-28', '2025-03-11'])
    invoice(records, 100, day, { payments: [payment(12_000, '2025-02-01')] })
  const spring = { from: '2025-01-15', to: '2025-03-10' }
  assert.deepEqual(rows(records, { type: 'revenue', ...spring }), [
    ['2025-01', 10_000],
    ['2025-02', 10_000],
    ['2025-03', 0],
  ])
  assert.deepEqual(
    rows(records, { type: 'received', basis: 'invoiced', ...spring }).map(([, value]) => value),
    [0, 40_000, 0],
  )
  assert.equal(rows(records, { type: 'monthly-profit', from: '2016-01-01', to: '2025-12-31' }).length, 120)
  assert.throws(() => rows(records, { type: 'expenses', from: '2016-01-01', to: '2026-01-01' }), { message: /at most 120 months/ })
  assert.throws(() => rows(records, { type: 'vat', from: '2026-01-02', to: '2026-01-01' }), { message: 'Choose a valid period.' })
  assert.throws(() => rows(trader(), { type: 'revenue', from: '2025-03-01', to: '2025-06-01' }), { message: /^Sole-trader figures begin/ })
  assert.deepEqual(rows(trader(), { type: 'hours', from: '2025-03-01', to: '2025-06-01' }), [])
})

test('a forecast is the tax on one entered profit, whatever the books say', () => {
  const records = business({ vatRegistered: true })
  invoice(records, 700, '2026-05-01')
  const old = { clientId: 'acme', number: '7', issuedOn: '2026-05-01', startsOn: '2026-05-01', originalPence: 100, openingPence: 0 }
  records.historicalReceivables = [{ ...old, payments: [] } as unknown as OldInvoice]
  const forecast = { type: 'forecast', from: year.from, to: year.to, expectedProfit: '50000' }
  assert.deepEqual(
    rows(records, forecast).map(([, value]) => value),
    [5_000_000, 950_000, 0],
  )
  assert.doesNotMatch(chart(records, forecast).note, /Old invoices/)
  assert.throws(() => rows(records, { ...forecast, to: '2026-12-30' }), { message: /full 12-month/ })
  assert.throws(() => rows(records, { ...forecast, expectedProfit: undefined }), { message: /^Enter expected annual/ })
  assert.throws(() => rows(records, { ...forecast, expectedProfit: '' }), { message: /^Use a valid number/ })

  const sole = changed(trader(), 'sole-plan', { year: 2026, adjustment: '900', method: 'allowance', allowanceEligible: 'on' })
  assert.deepEqual(
    rows(sole, { ...forecast, from: '2026-04-06', to: '2027-04-05' }).map(([, value]) => value),
    [5_000_000, 748_600, 224_580],
  )
})

test('VAT of a payment grows with what was paid so far; a private share isn’t claimed', () => {
  const records = business({ vatRegistered: true })
  records.tax.vatBasis = 'cash'
  const paid = [payment(3333, '2026-01-10'), payment(3333, '2026-02-10'), payment(3334, '2026-03-10')]
  Object.assign(invoice(records, 100, '2026-01-01', { payments: paid }), { net: 8333, vat: 1667, total: 10_000 })
  const months = ['01', '02', '03'].map(month => vat(records, `2026-${month}-01`, `2026-${month}-28`).output)
  assert.deepEqual(months, [556, 555, 556])

  const sole = trader()
  sole.expenses.push(expense(6000, 1000, { businessPercent: 33.5 }))
  assert.equal(vat(sole, year.from, year.to).input, 335)
})
