import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, changed, draft, last } from '../main/sample.fake.ts'
import { issue } from '../records/documents/issuing.ts'
import { summary as metrics } from '../records/figures/metrics.ts'
import { summary } from '../records/figures/overview.ts'
import type { Period } from '../shared/records.ts'
import { contribution } from '../staff/contribution.ts'
import { vatAndSales } from './estimate.ts'

/** Something of everything on the last day of June, and twice as much on the first day of July. */
function books() {
  let records = changed(business({ vatRegistered: true, vatNumber: 'GB123456789' }), 'worker', {
    name: 'Ann',
    rate: '15',
    start: '2026-01-05',
  })
  const workerId = last(records.workers).id
  for (const [date, times] of [
    ['2026-06-30', 1],
    ['2026-07-01', 2],
  ] as const) {
    const lines = [{ description: 'Work', quantity: times, price: 100, vat: 20 }]
    const { id } = draft(records, { date, supply: date, due: date, lines, workerIds: [workerId] })
    issue(records, id)
    const pounds = (amount: number) => String(amount * times)
    records = changed(records, 'payment', { id, amount: pounds(120), date })
    records = changed(records, 'expense-save', { date, amount: pounds(24), vat: pounds(4), vatEligible: true, category: 'Other' })
    records = changed(records, 'worker-payment', { workerId, date, amount: pounds(10) })
    records = changed(records, 'timesheet', { workerId, date, hours: String(times) })
  }
  return { records, workerId }
}

test('the first and the last day of a period belong to it, and to no other, in every figure', () => {
  const { records, workerId } = books()
  const figures = ({ from, to }: Period) => {
    const { revenue, expenses, labour, profit } = summary(records, { from, to })
    const { count, invoiced, received, payroll, expenses: spent, expenseVat } = metrics(records, { from, to })
    const { output, input, salesNet } = vatAndSales(records, from, to)
    const worker = contribution(records, workerId, from, to)
    return {
      profit: { revenue, expenses, labour, profit, received: summary(records, { from, to }, 'received').revenue },
      metrics: { count, invoiced, received, payroll, spent, expenseVat },
      vat: { output, input, salesNet },
      worker: [worker.revenue, worker.received, worker.hours, worker.earned, worker.actualNet],
    }
  }
  const times = (n: number) => ({
    profit: { revenue: 10_000 * n, expenses: 2000 * n, labour: 1000 * n, profit: 7000 * n, received: 10_000 * n },
    metrics: { count: 1, invoiced: 12_000 * n, received: 12_000 * n, payroll: 1000 * n, spent: 2400 * n, expenseVat: 400 * n },
    vat: { output: 2000 * n, input: 400 * n, salesNet: 10_000 * n },
    worker: [10_000 * n, 10_000 * n, n, 1500 * n, 1000 * n],
  })
  assert.deepEqual(figures({ from: '2026-04-01', to: '2026-06-30' }), times(1))
  assert.deepEqual(figures({ from: '2026-07-01', to: '2026-09-30' }), times(2))
  assert.deepEqual(figures({ from: '2026-06-30', to: '2026-06-30' }), times(1))
})
