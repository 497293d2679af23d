import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { BusinessDocument, BusinessRecords } from '../shared/records.ts'
import { cashShares, chartContributions, contribution, contributions } from './contribution.ts'

const invoice = (more: Partial<BusinessDocument> = {}): BusinessDocument => ({
  ...({ kind: 'invoice', issued: true, id: 'i', date: '2026-03-10', client: {}, payments: [] } as unknown as BusinessDocument),
  lines: [{ net: 10_000 } as BusinessDocument['lines'][number]],
  workerIds: ['a', 'b'],
  staffWork: [],
  total: 12_000,
  vat: 2000,
  ...more,
})
const paid = (...payments: [date: string, amount: number][]) =>
  payments.map(([date, amount]) => ({ date, amount }) as BusinessDocument['payments'][number])
const business = (documents: BusinessDocument[], more: object = {}) =>
  ({
    documents,
    workers: [
      { id: 'a', name: 'Ann' },
      { id: 'b', name: 'Ben' },
    ],
    timesheets: [],
    jobs: [],
    workerPayments: [],
    ...more,
  }) as unknown as BusinessRecords

test('money received is shared as the invoice was shared when it came', () => {
  const half = invoice({ payments: paid(['2026-05-02', 6000], ['2026-06-02', 6000]) })
  assert.deepEqual(cashShares(half, '2026-05-01', '2026-05-31'), { a: 2500, b: 2500 })

  const moved = invoice({
    payments: paid(['2026-05-01', 12_000], ['2026-05-10', -12_000], ['2026-06-01', 12_000]),
    attributionAdjustments: [{ id: '1', date: '2026-05-15', revision: 1, before: { a: 5000, b: 5000 }, after: { a: 10_000 } }],
  })
  assert.deepEqual(cashShares(moved, '0000-01-01', '9999-12-31'), { a: 10_000, b: 0 })
  assert.deepEqual(cashShares(moved, '2026-05-01', '2026-05-31'), { a: 0, b: 0 })
  assert.deepEqual(cashShares(moved, '2026-06-01', '2026-06-30'), { a: 10_000 })
})

test('odd pennies add up, whatever periods they are asked for in', () => {
  const odd = invoice({
    total: 10_001,
    vat: 1667,
    workerIds: ['a', 'b', 'c'],
    payments: paid(['2026-05-01', 3333], ['2026-05-02', 3334], ['2026-05-03', 3334]),
  })
  const days = ['2026-05-01', '2026-05-02', '2026-05-03'].map(day => cashShares(odd, day, day))
  const whole = cashShares(odd, '2026-05-01', '2026-05-03')
  for (const worker of ['a', 'b', 'c'])
    assert.equal(
      days.reduce((sum, day) => sum + (day[worker] ?? 0), 0),
      whole[worker],
    )
  assert.equal(
    Object.values(whole).reduce((sum, part) => sum + part, 0),
    10_001 - 1667,
  )
})

test('a correction counts on its own day, and only what it changes', () => {
  const corrected = invoice({
    issuedSnapshot: invoice(),
    financialAdjustments: [
      {
        id: '1',
        date: '2026-05-10',
        number: 'INV-1-ADJ-1',
        net: 2000,
        vat: 400,
        total: 2400,
        reason: '',
        previous: invoice(),
        replacement: invoice({ lines: [{ net: 12_000 } as BusinessDocument['lines'][number]] }),
      },
    ],
  })
  const records = business([corrected, invoice({ id: 'deleted', deletedAt: '2026-03-11T09:00:00.000Z' })])
  assert.equal(contribution(records, 'a', '2026-03-01', '2026-03-31').revenue, 5000)
  assert.deepEqual(
    [contribution(records, 'a', '2026-05-01', '2026-05-31')].map(({ revenue, legacy }) => [revenue, legacy]),
    [[1000, true]],
  )
})

test('a worker costs what was earned or what was paid, whichever is more', () => {
  const hours = { workerId: 'a', date: '2026-03-09', hours: 7.5, rate: 1500 }
  const records = business([invoice()], {
    timesheets: [{ id: 't', ...hours, amount: 11_250, jobId: '', notes: '' }],
    workerPayments: [
      { workerId: 'a', date: '2026-03-31', amount: 9000, companyCost: 12_000 },
      { workerId: 'a', date: '2026-04-01', amount: 9000, companyCost: 12_000 },
    ],
  })
  const march = contributions(records, '2026-03-01', '2026-03-31').get('a')
  assert.deepEqual(march, contribution(records, 'a', '2026-03-01', '2026-03-31'))
  assert.deepEqual([march?.hours, march?.earned, march?.actualNet, march?.cost, march?.contribution], [7.5, 11_250, 9000, 12_000, -7000])
  assert.deepEqual(chartContributions(records, '2026-03-01', '2026-03-31'), [
    { label: 'Ann', revenue: 5000, cost: 12_000, value: -7000 },
    { label: 'Ben', revenue: 5000, cost: 0, value: 5000 },
  ])
})
