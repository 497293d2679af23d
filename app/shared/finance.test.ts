import assert from 'node:assert/strict'
import { test } from 'node:test'
import { age, balance, received, snapshot, totals } from './finance.ts'
import { status } from './invoice-status.ts'
import type { BusinessDocument } from './records.ts'

/** An issued invoice over £12 with £2 VAT, of 1 March 2026, due on the 31st. */
const invoice = (more: object = {}) =>
  ({
    kind: 'invoice',
    issued: true,
    date: '2026-03-01',
    due: '2026-03-31',
    net: 1000,
    vat: 200,
    total: 1200,
    payments: [],
    ...more,
  }) as unknown as BusinessDocument
const paid = (amount: number, date?: string) => ({ amount, date })

test('an invoice ages from the day after it was due, until it is paid', () => {
  const ages = ['2026-03-31', '2026-04-01', '2026-04-29', '2026-04-30', '2026-05-29', '2026-05-30'].map(day =>
    Object.values(age(invoice(), day)).join(),
  )
  assert.deepEqual(ages, ['blue,0,0', 'amber,1,1', 'amber,29,1', 'amber,30,2', 'amber,59,2', 'red,60,3'])
  assert.equal(age(invoice({ payments: [paid(1200, '2026-06-01')] }), '2026-06-01').tone, 'green')
  for (const more of [{ archived: true }, { issued: false }, { kind: 'quote' }, { deletedAt: 'x' }])
    assert.equal(age(invoice(more), '2026-06-01').bucket, -1)
})

test('a payment counts from its day on; one without a day always counts', () => {
  const part = invoice({ payments: [paid(100), paid(500, '2026-04-02'), paid(-200, '2026-04-10')] })
  assert.deepEqual(
    ['2026-04-01', '2026-04-02', '2026-04-10'].map(day => [received(part, day), balance(part, day)]),
    [
      [100, 1100],
      [600, 600],
      [400, 800],
    ],
  )
  const late = invoice({ payments: [paid(400, '2026-04-20')] })
  assert.deepEqual(
    ['2026-03-31', '2026-04-01', '2026-04-20'].map(day => status(late, day)),
    ['unpaid', 'overdue', 'overdue-partial'],
  )
  assert.equal(status(invoice({ payments: [paid(400, '2026-03-02'), paid(-400, '2026-03-02')] }), '2026-03-31'), 'unpaid')
})

test('totals and months follow what was billed when, also for a corrected or cancelled invoice', () => {
  const corrected = invoice({
    total: 900,
    issuedSnapshot: invoice(),
    financialAdjustments: [{ date: '2026-05-02', net: -250, vat: -50, total: -300 }],
    payments: [paid(100), paid(400, '2026-04-05'), paid(400, '2026-06-01')],
  })
  const cancelled = invoice({ archived: true, financialAdjustments: [{ date: '2026-04-01', net: -1000, vat: -200, total: -1200 }] })
  // What a user without the history gets: only these events count.
  const redacted = invoice({
    financialEvents: [{ date: '2026-05-03', net: 10, vat: 0, total: 10 }],
    financialAdjustments: [{ total: 999 }],
  })
  const all = [corrected, cancelled, redacted, invoice({ issued: false }), invoice({ purgedAt: 'x' })]
  assert.deepEqual(totals(all, '2026-05-31'), { net: 760, vat: 150, total: 910, paid: 500, balance: 400 + 1200 })

  const { months, ...rest } = snapshot(all, '2026-05-31')
  assert.deepEqual(months, [
    { month: '2025-12', billed: 0, received: 0 },
    { month: '2026-01', billed: 0, received: 0 },
    { month: '2026-02', billed: 0, received: 0 },
    { month: '2026-03', billed: 2400, received: 0 },
    { month: '2026-04', billed: -1200, received: 400 },
    { month: '2026-05', billed: -290, received: 0 },
  ])
  assert.deepEqual(rest, { buckets: [0, 0, 0, 1600], paidCount: 0, openCount: 2, outstanding: 1600, received: 400 })
})
