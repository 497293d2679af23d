import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, draft } from '../../main/sample.fake.ts'
import type { BusinessRecords, Expense, WorkerPayment } from '../../shared/records.ts'
import { overview, summary } from './overview.ts'

const MAY = { from: '2026-05-01', to: '2026-05-31' }
const expense = (more: Partial<Expense>) => ({ date: '2026-05-02', amount: 1200, vat: 200, ...more }) as Expense

/** A VAT-registered business with an invoice over £100 plus VAT in April, half of it paid in May. */
function earning(): BusinessRecords {
  const records = business({ vatRegistered: true })
  const invoice = draft(records, { date: '2026-04-20', due: '2026-05-20', supply: '2026-04-20' })
  Object.assign(invoice, { issued: true, number: 'INV-00001', payments: [{ amount: 6000, date: '2026-05-03' }] })
  records.workerPayments = [{ date: '2026-05-04', companyCost: 300 }] as WorkerPayment[]
  return records
}

test('profit follows the invoices or the money', () => {
  const records = earning()
  records.expenses = [expense({ vatEligible: true }), expense({ date: '2026-04-30', paidDate: '2026-05-30' }), expense({ taxPaid: false })]
  const figures = (basis: string) => {
    const { revenue, expenses, labour, profit } = summary(records, MAY, basis)
    return [revenue, expenses, labour, profit]
  }
  assert.deepEqual(figures('invoiced'), [0, 1000 + 1200, 300, -2500])
  assert.deepEqual(figures('received'), [5000, 1000 + 1200, 300, 2500])
  assert.throws(() => summary(records, MAY, 'hoped'), /^Error: Choose invoiced or received basis\./)
  assert.throws(() => summary(records, { from: MAY.to, to: MAY.from }), /^Error: Choose a valid period\.$/)
})

test('a sole trader counts the business share of costs and income from the own records', () => {
  const records = earning()
  records.tax.businessType = 'sole'
  records.expenses = [expense({ vatEligible: true, businessPercent: 33.333 })]
  records.sole.entries = [
    { id: '1', kind: 'income', date: '2026-05-05', amount: 600, vat: 100 },
    { id: '2', kind: 'drawings', date: '2026-05-05', amount: 900, vat: 0 },
  ] as typeof records.sole.entries
  const { revenue, expenses } = summary(records, MAY)
  assert.deepEqual([revenue, expenses], [500, 333])
  assert.throws(() => summary(records, { from: '2025-04-05', to: '2026-05-31' }), /^Error: Sole-trader figures begin on 2025-04-06/)
})

test('the dashboard reaches back to the first thing on record; a sole trader only as far as the tax years known', () => {
  const records = earning()
  records.expenses = [expense({ date: '2024-06-01' })]
  const { month, year, all, basis } = overview(records, '2026-05-20')
  assert.deepEqual([basis, month.from, year.from, all.from, all.revenue], ['invoiced', '2026-05-01', '2026-01-01', '2024-06-01', 10_000])

  records.tax.businessType = 'sole'
  const sole = overview(records, '2026-05-20').all
  assert.deepEqual([sole.from, sole.to, sole.unsupported, sole.historicalFrom], ['2025-04-06', '2026-05-20', true, '2024-06-01'])
  assert.throws(() => overview(records, '2026-13-01'), /^Error: Invalid summary date\.$/)
})
