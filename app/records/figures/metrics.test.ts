import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, draft, setDay } from '../../main/sample.fake.ts'
import type { BusinessDocument, BusinessRecords, OldInvoice } from '../../shared/records.ts'
import { compare, summary } from './metrics.ts'
import { period } from './periods.ts'

const MARCH = { from: '2026-03-01', to: '2026-03-31' }
const FOREVER = { from: '1900-01-01', to: '9999-12-31' }

/** An issued invoice over £100 of 1 March 2026, due on the 31st. */
function invoice(records: BusinessRecords, more: Partial<BusinessDocument> = {}): BusinessDocument {
  const document = draft(records, { date: '2026-03-01', due: '2026-03-31', supply: '2026-03-01' })
  return Object.assign(document, { issued: true, number: 'INV-00001' }, more)
}

test('a preset stands for its days', () => {
  const records = business()
  const days = (preset: string, day = '2026-05-20') => Object.values(period(records, { preset }, day)).join(' ')
  const presets = ['month', 'quarter', 'year', 'all', 'financial'].map(preset => days(preset))
  assert.deepEqual(presets, [
    '2026-05-01 2026-05-20',
    '2026-04-01 2026-05-20',
    '2026-01-01 2026-05-20',
    '1900-01-01 9999-12-31',
    '2026-01-01 2026-05-20',
  ])
  records.company.financialYearStart = '2020-09-01'
  assert.equal(days('financial'), '2025-09-01 2026-05-20')
  records.company.financialYearStart = '2024-02-29'
  assert.deepEqual([days('financial', '2027-03-10'), days('financial', '2027-02-10')], ['2027-02-28 2027-03-10', '2026-02-28 2027-02-10'])
  records.tax.businessType = 'sole'
  assert.equal(days('financial'), '2026-04-06 2026-05-20')
  assert.throws(() => period(records, { preset: 'custom', from: '2026-05-21' }, '2026-05-20'), /^Error: Choose a valid metric period\.$/)
})

test('a period is compared with as many days before it, or with the year before', () => {
  const records = business()
  const before = (from: string, to: string, by = '') => {
    const { previous } = compare(records, { preset: 'custom', from, to, compare: by })
    return `${previous.from} ${previous.to}`
  }
  assert.equal(before('2026-03-01', '2026-03-31'), '2026-01-29 2026-02-28')
  assert.equal(before('2024-02-01', '2024-02-29', 'year'), '2023-02-01 2023-02-28')
  assert.equal(before('0001-01-01', '2026-01-01'), '0000-01-01 0000-12-31')
  invoice(records, { financialAdjustments: [{ date: '2026-04-01', total: -500 }] } as BusinessDocument)
  invoice(records, { financialAdjustments: [{ date: '2026-05-01', total: -1000 }] } as BusinessDocument)
  const { changes } = compare(records, { preset: 'custom', from: '2026-05-01', to: '2026-05-30' })
  assert.deepEqual(
    [changes['credits'], changes['count']],
    [
      { absolute: -500, percent: -100 },
      { absolute: 0, percent: null },
    ],
  )
  assert.equal(compare(records, { preset: 'all' }).previous.to, '1899-12-31')
})

test('balances are those at the end of the period', () => {
  const records = business()
  const [first] = [
    invoice(records, { payments: [{ id: 'p', amount: 4000, date: '2026-03-10', method: '', note: '' }] }),
    invoice(records, { date: '2026-11-01' }),
  ]
  const at = (to: string) => {
    const { received, outstanding, overdue } = summary(records, { from: '2026-03-01', to })
    return [received, outstanding, overdue]
  }
  assert.deepEqual(
    [at('2026-03-09'), at('2026-03-31'), at('2026-04-01')],
    [
      [0, 10_000, 0],
      [4000, 6000, 0],
      [4000, 6000, 6000],
    ],
  )
  Object.assign(first, {
    archived: true,
    payments: [],
    financialAdjustments: [{ date: '2026-05-02', net: -10_000, vat: 0, total: -10_000 }],
  })
  assert.deepEqual(
    [at('2026-05-01'), at('2026-05-02')],
    [
      [0, 10_000, 10_000],
      [0, 0, 0],
    ],
  )

  // All time: later invoices count as billed, but owe nothing yet.
  setDay('2026-04-15')
  const all = summary(records, FOREVER)
  assert.deepEqual([all.count, all.invoiced, all.outstanding, all.average], [2, 10_000, 10_000, 10_000])
  assert.match(all.note, /^Invoiced and received are gross amounts\. All-time .* as of today\. Credits use .* issued in the period\.$/)
})

test('an invoice is overdue by the due date that it had then', () => {
  const records = business()
  const document = invoice(records, { due: '2026-04-10' })
  document.revisions = [{ at: '2026-04-15T09:00:00.000Z', reason: '', document: { ...document, due: '2026-03-10' } }]
  assert.deepEqual([summary(records, MARCH).overdue, summary(records, { from: '2026-04-01', to: '2026-04-10' }).overdue], [10_000, 10_000])
  assert.equal(summary(records, { from: '2026-04-01', to: '2026-04-15' }).overdue, 10_000)
  document.revisions = [{ at: '2026-03-31T23:30:00Z', reason: '', document: { ...document, due: '2026-03-10' } }]
  assert.equal(summary(records, MARCH).overdue, 10_000, 'half past midnight in London is already April')
  document.revision = 2
  const unknown = summary(records, MARCH)
  assert.deepEqual([unknown.overdue, unknown.overdueUnknown], [0, 10_000])
  assert.match(unknown.note, / Overdue excludes 10000 pence with incomplete historical due-date history; review those invoices\.$/)
})

test('an old invoice that was issued here as well counts once; an unknown balance is only counted', () => {
  const records = business()
  invoice(records, { number: 'INV-00007' })
  const old = {
    clientId: 'acme',
    issuedOn: '2026-03-02',
    startsOn: '2026-03-03',
    originalPence: 500,
    openingPence: 400,
    payments: [{ date: '2026-03-20', amountPence: 100 }],
  }
  records.historicalReceivables = [
    { ...old, number: 'inv-00007' },
    { ...old, number: 'A1' },
    { ...old, number: 'A2', startsOn: '2026-04-01', payments: [] },
    { ...old, number: 'A3', startsOn: '', openingPence: null, payments: [] },
  ] as unknown as OldInvoice[]
  const figures = summary(records, MARCH)
  assert.deepEqual(
    [
      figures.historicalInvoiceGrossPence,
      figures.historicalPaymentsPence,
      figures.historicalOutstandingPence,
      figures.unknownHistoricalBalances,
    ],
    [1500, 100, 300, 2],
  )
})
