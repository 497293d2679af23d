import assert from 'node:assert/strict'
import { test } from 'node:test'
import { confirm, validate } from '../workflow/cost-review.ts'
import { find, key, payrollLike } from './cost-review.ts'
import type { BusinessRecords, Expense, WorkerPayment } from './records.ts'

const expense = (more: Partial<Expense> = {}) =>
  ({
    id: 'e',
    date: '2026-09-30',
    amount: 54_000,
    vat: 0,
    category: 'Other',
    description: 'Wynagrodzenie za wrzesień',
    ...more,
  }) satisfies Expense
const payment = { id: 'p', workerId: 'ann', date: '2026-09-30', amount: 50_000, companyCost: 54_000 } as WorkerPayment
const records = (...expenses: Expense[]) =>
  ({ expenses, workerPayments: [payment], activity: [], installationId: 'x' }) as unknown as BusinessRecords

test('wages are recognised as whole words, or by their stems', () => {
  const texts = ['September wages', 'LOHN September', 'Зарплата', 'Salaryman', 'Sewage pump', 'Milohna']
  assert.deepEqual(
    texts.map(description => payrollLike(expense({ description }))),
    [true, true, true, false, false, false],
  )
})

test('a reversed expense is no second cost, and a long list is cut but counted', () => {
  assert.equal(find(records(expense(), expense({ id: 'r', reversedBy: 'x' }))).total, 1)
  const many = find(records(...Array.from({ length: 12 }, (_, i) => expense({ id: `e${i}` }))), undefined, undefined, 10)
  assert.deepEqual([many.total, many.pairs.length, many.truncated], [12, 10, true])
  assert.equal(find(records(expense()), '2026-10-01').total, 0)
})

test('a confirmed pair can be saved, however long its description reads in JSON', () => {
  const all = records(expense({ description: `wages ${'"\n'.repeat(490)}` }))
  const [pair] = find(all).pairs
  assert.throws(() => confirm(all, { key: pair?.key, confirm: true, reason: ' ' }), /record a reason/)
  confirm(all, { key: pair?.key, confirm: true, reason: 'Agency fee' })
  validate(all)
  assert.equal(find(all).total, 0)
  assert.throws(() => confirm(all, { key: pair?.key, confirm: true, reason: 'Again' }), /^Error: Cost records changed/)
  assert.deepEqual(JSON.parse(key(payment, expense())), [
    'p',
    'e',
    '2026-09-30',
    54_000,
    '2026-09-30',
    54_000,
    'Other',
    expense().description,
  ])
})
