import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, changed, draft, last } from '../main/sample.fake.ts'
import { issue } from '../records/documents/issuing.ts'
import { payment } from '../records/payments/payments.ts'
import type { ActionName, FormInput } from '../shared/operations/index.ts'

test('what is closed stays closed, whatever part of the program asks', () => {
  const first = business()
  first.tax.businessType = 'sole'
  const invoice = issue(first, draft(first, { date: '2026-08-03', supply: '2026-08-03', due: '2026-08-17' }).id).id
  const { id: paymentId } = payment(first, invoice, { amount: '60', date: '2026-08-20' })
  const inside = draft(first, { date: '2026-08-05', supply: '2026-08-05', due: '2026-08-19' }).id
  let records = first
  const enter = (action: ActionName, input: FormInput) => {
    records = changed(records, action, input)
  }
  enter('worker', { name: 'Ann Rowan', rate: '15', start: '2026-01-05', leaveYear: '2026-01-05', weeklyHours: '40', active: true })
  const workerId = last(records.workers).id
  const [day, later] = ['2026-08-10', '2026-10-01']
  enter('timesheet', { workerId, date: day, hours: '8' })
  const hours = last(records.timesheets)
  enter('expense-save', { date: day, amount: '12', vat: '0', taxPaid: true })
  const expense = last(records.expenses).id
  enter('expense-save', { date: day, amount: '96', vat: '16', taxPaid: false })
  const bill = last(records.expenses).id
  enter('sole-entry', { date: day, kind: 'drawings', amount: '100', description: 'Rent' })
  const entry = last(records.sole.entries).id
  enter('expense-save', { date: '2026-09-10', amount: '8', vat: '0', taxPaid: true })
  const open = last(records.expenses).id
  enter('period-lock', { from: '2026-08-01', to: '2026-08-31', reason: 'VAT return sent' })

  const attempts: [ActionName, FormInput][] = [
    ['issue', { id: inside, confirm: true }],
    ['payment', { id: invoice, amount: '10', date: day }],
    ['payment-adjust', { id: invoice, paymentId, kind: 'reversal', amount: '60', date: later, reason: 'Typed twice', confirm: true }],
    ['cancel-invoice', { id: invoice, reason: 'Wrong', confirm: true }],
    ['timesheet', { workerId, date: day, hours: '1' }],
    ['timesheet', { id: hours.id, workerId, date: day, hours: '1', reason: 'Wrong', expectedRevision: 0 }],
    ['worker-payment', { workerId, date: day, amount: '10', companyCost: '10' }],
    ['expense-save', { date: day, amount: '13', vat: '0', taxPaid: true }],
    ['expense-save', { date: later, paidDate: day, amount: '13', vat: '0', taxPaid: true }],
    ['expense-save', { id: expense, amount: '13' }],
    ['expense-save', { id: expense, taxPaid: true, paidDate: later }],
    ['expense-save', { id: bill, taxPaid: true, paidDate: day }],
    ['expense-save', { id: bill, taxPaid: true, paidDate: later, vat: '0' }],
    ['sole-expense-review', { id: expense, taxTreatment: 'allowable' }],
    ['sole-expense-review', { id: open, taxTreatment: 'allowable', taxPaid: true, paidDate: day }],
    ['sole-entry', { date: day, kind: 'drawings', amount: '1', description: 'Rent' }],
    ['sole-entry-delete', { id: entry, confirm: true }],
  ]
  for (const [action, input] of attempts) {
    assert.throws(() => changed(records, action, input), /clos|period/i, `${action} ${JSON.stringify(input)}`)
  }
  // On open days everything goes on.
  enter('payment', { id: invoice, amount: '10', date: later })
  enter('expense-save', { id: bill, taxPaid: true, paidDate: later, paymentMethod: 'Card' })
  const paid = records.expenses.find(({ id }) => id === bill)
  assert.deepEqual([paid?.amount, paid?.vat, paid?.date, paid?.paidDate], [9600, 1600, day, later])
  enter('expense-save', { date: later, amount: '13', vat: '0', taxPaid: true })
  enter('expense-duplicate', { id: open })
  // A copy is a cost of today.
  enter('period-lock', { from: '2026-10-15', to: '2026-10-15', reason: 'Counted' })
  assert.throws(() => changed(records, 'expense-duplicate', { id: open }), /period is closed/)
})
