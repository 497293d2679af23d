import assert from 'node:assert/strict'
import { test } from 'node:test'
import { user } from '../main/fake.ts'
import { business, changed, draft, last, setDay } from '../main/sample.fake.ts'
import { issue } from '../records/documents/issuing.ts'
import { payment } from '../records/payments/payments.ts'
import type { ActionName, FormInput } from '../shared/operations/actions.ts'
import type { BusinessRecords, OldInvoice } from '../shared/records.ts'
import { parseCSV } from '../tables/csv.ts'
import { pack } from './accountant-pack.ts'
import { chart } from './chart-data.ts'
import { taxEstimate, vat } from './estimate.ts'
import { summary } from './sole-summary.ts'
import { workingPaper } from './working-paper.ts'

// One tax year as it was lived, in round amounts that can be added up in the head: sales and costs at both ends of the year, money
// that comes in parts, goes back, or comes a year later. Every screen and file has to make the same of it.

const YEAR = { from: '2025-04-06', to: '2026-04-05' }

function lived(settings: [ActionName, FormInput]): BusinessRecords {
  setDay(YEAR.from)
  let records = changed(business({ vatRegistered: true, vatNumber: 'GB123456789', soleTraderName: 'Ann Hill' }), ...settings)
  const on = (day: string, action: ActionName, input: FormInput) => {
    setDay(day)
    records = changed(records, action, input)
  }
  const lines = (price: number) => [{ description: 'Work', quantity: 1, price, vat: 20 }]
  const bill = (date: string, price: number, supply = date) => {
    setDay(date)
    const { id } = draft(records, { date, supply, due: date, lines: lines(price) })
    issue(records, id)
    return id
  }
  const paid = (id: string, date: string, amount: string) => {
    setDay(date)
    return payment(records, id, { date, amount }).id
  }
  const bought = { description: 'Timber', category: 'Materials', vatEligible: true, taxPaid: true, taxTreatment: 'allowable' }
  const spent = (date: string, amount: string, vat: string, paidDate: string, businessPercent: string) =>
    on(paidDate, 'expense-save', { ...bought, date, amount, vat, paidDate, businessPercent })

  // The work was done the day before the year began.
  const parts = bill('2025-04-06', 1000, '2025-04-05')
  paid(parts, '2025-04-06', '600')
  spent('2025-04-06', '240', '40', '2025-04-06', '50')
  const returned = bill('2025-06-01', 500)
  const paymentId = paid(returned, '2025-06-10', '600')
  const refund = { id: returned, paymentId, kind: 'refund', amount: '60', date: '2025-08-01', reason: 'Late', confirm: true } as const
  on('2025-08-01', 'payment-adjust', { ...refund, adjustmentRequestId: crypto.randomUUID() })
  const corrected = bill('2025-09-01', 800)
  on('2025-10-02', 'financial-edit', { id: corrected, lines: lines(600), reason: 'Less work', confirm: true })
  paid(corrected, '2025-11-03', '720')
  on('2026-04-05', 'worker', { name: 'Sam', rate: '14', start: '2025-04-01', leaveYear: '2025-04-01', weeklyHours: '40', active: true })
  on('2026-04-05', 'worker-payment', { workerId: last(records.workers).id, date: '2026-04-05', amount: '900', companyCost: '1000' })
  const cancelled = bill('2026-04-05', 2000)
  // All of this belongs to the next year.
  paid(parts, '2026-04-06', '600')
  spent('2026-04-05', '120', '20', '2026-04-06', '100')
  on('2026-04-10', 'cancel-invoice', { id: cancelled, reason: 'Not wanted', confirm: true })
  return records
}

const company = (vatBasis: string) => lived(['tax-settings', { country: 'GB', region: 'England', businessType: 'limited', vatBasis }])
const trader = (basis: string, vatBasis: string) => lived(['sole-settings', { basis, region: 'England', utr: '', vatBasis }])
const pounds = (pence: readonly number[]) => pence.map(amount => amount / 100)
const values = (records: BusinessRecords, input: object) => pounds(chart(records, { ...YEAR, ...input }).rows.map(({ value }) => value))

test('a company’s year: what was billed, what came in, VAT by tax points or by payments, and Corporation Tax', () => {
  const records = company('standard')
  assert.deepEqual(values(records, { type: 'profit' }), [4100, 300, 1000, 2800])
  assert.deepEqual(values(records, { type: 'profit', basis: 'received' }), [1550, 200, 1000, 350])
  assert.deepEqual(values(records, { type: 'vat' }), [620, 60, 560])
  assert.deepEqual(values(company('cash'), { type: 'vat' }), [310, 40, 270])
  const estimate = taxEstimate(records, { ...YEAR, fullYear: true })
  assert.ok('cashRevenue' in estimate)
  assert.deepEqual(pounds([estimate.cashRevenue, estimate.profit, estimate.incomeOrCorporationTax]), [1550, 2800, 532])
})

test('who owes VAT for old invoices of the period, or for what came in for them, hears of it on the screen and in the accountant’s paper', () => {
  const told = (records: BusinessRecords, date: string, issuedOn = '2025-01-10') => {
    const owed = { issuedOn, startsOn: '2025-02-01', originalPence: 12_000, openingPence: 12_000 }
    records.historicalReceivables = [{ number: '7', ...owed, payments: [{ date, amountPence: 12_000 }] } as unknown as OldInvoice]
    const { note } = chart(records, { ...YEAR, type: 'vat' })
    const files = pack(records, { ...YEAR, includePrivate: false, rawAudit: false, receipts: false }, user())
    return [
      /VAT on imported invoices is not included/.test(note),
      /old invoices, which is not included/.test(String(files['VAT-working-paper.csv'])),
    ]
  }
  for (const records of [company('cash'), trader('cash', 'cash')]) assert.deepEqual(told(records, YEAR.to), [true, true])
  assert.deepEqual(told(company('cash'), '2026-04-06'), [false, false])
  assert.deepEqual(told(company('standard'), YEAR.to), [false, false])
  assert.deepEqual(told(company('standard'), '2026-04-06', YEAR.from), [true, true])
})

test('what was billed before the program was used is in no revenue, and whoever reads only the papers or the estimate hears of it', () => {
  const told = (records: BusinessRecords, issuedOn: string) => {
    const owed = { clientId: 'acme', number: '7', issuedOn, startsOn: issuedOn, originalPence: 12_000, openingPence: 0, payments: [] }
    records.historicalReceivables = [owed as unknown as OldInvoice]
    const files = pack(records, { ...YEAR, includePrivate: false, rawAudit: false, receipts: false }, user())
    const page =
      records.tax.businessType === 'sole'
        ? workingPaper(records, 2025, '')
        : taxEstimate(records, { ...YEAR, fullYear: true }).warnings.join()
    return [/^Old invoices.+issued in this period GBP 120\.00/m.test(String(files['ACCOUNTANT-SUMMARY.txt'])), /Old invoices/.test(page)]
  }
  for (const records of [company('standard'), trader('cash', 'standard')]) {
    assert.deepEqual(told(records, YEAR.to), [true, true])
    assert.deepEqual(told(records, '2025-04-05'), [false, false])
  }
})

test('a sole trader’s year by both methods, with the private share left out', () => {
  const figures = (records: BusinessRecords) => {
    const { turnover, ordinary, staff, profit } = summary(records, 2025)
    return pounds([turnover, ordinary, staff, profit])
  }
  assert.deepEqual(figures(trader('cash', 'standard')), [1550, 100, 1000, 450])
  assert.deepEqual(figures(trader('traditional', 'standard')), [4100, 200, 1000, 2900])
  assert.deepEqual(values(trader('cash', 'cash'), { type: 'vat' }), [310, 20, 290])
})

test('months and quarters add up to the year, and the accountant’s files say what the screens say', () => {
  const records = trader('cash', 'cash')
  const sum = (all: readonly number[]) => all.reduce((total, amount) => total + amount, 0)
  assert.equal(sum(values(records, { type: 'received' })), 1550)
  const starts = ['2025-04-06', '2025-07-06', '2025-10-06', '2026-01-06']
  const ends = ['2025-07-05', '2025-10-05', '2026-01-05', '2026-04-05']
  assert.equal(sum(ends.map((to, i) => vat(records, starts[i], to).balance)), 29_000)

  const files = pack(records, { ...YEAR, includePrivate: false, rawAudit: false, receipts: false }, user())
  const rows = (name: string) => parseCSV(String(files[name]).slice(1)).rows
  const paper = Object.fromEntries(rows('SOLE-working-paper-2025-2026.csv').map(([label, value]) => [label, value]))
  assert.deepEqual([paper['Turnover excluding charged VAT'], paper['Adjusted profit / loss']], ['1550.00', '450.00'])
  assert.deepEqual([rows('VAT-working-paper.csv')[0]?.[2], rows('VAT-working-paper.csv')[3]?.[2]], ['310.00', '20.00'])
  // 600 and 600 less 60, and 720, VAT included.
  assert.equal(sum(rows('payments.csv').map(row => Number(row[3]))), 1860)
  assert.deepEqual(
    rows('invoices.csv').map(row => `${row[5]} ${row[13]}`),
    ['1000.00 paid', '500.00 overdue-partial', '800.00 paid', '2000.00 cancelled'],
  )
})
