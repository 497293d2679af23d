import assert from 'node:assert/strict'
import { test } from 'node:test'
import { workbook } from '../tables/xlsx.ts'
import { readList } from './list.ts'

const csv = (...lines: string[]) => readList(Buffer.from(lines.join('\n')), 'csv')

test('each row says what it lacks, and a complete one nothing', () => {
  const head = 'Invoice No.,Customer,Date,Currency,Total,Balance due'
  const cases: [row: string, issues: string][] = [
    ['INV-7,Acme Ltd,2024-03-01,gbp,120.5,20.00', ''],
    ['INV-8,Acme Ltd,01/03/2024,GBP,"1,200.00",£5', 'date-invalid total-invalid outstanding-invalid'],
    [',,,,-5.00,', 'number-required customer-required date-required currency-required total-invalid outstanding-unknown'],
    ['INV-9,Acme Ltd,2024-03-01,EUR,120,121', 'currency-not-supported outstanding-exceeds-total'],
    ['A-1,Acme Ltd,2024-03-01,GBP,120,0,more', 'row-layout'],
    ['ａ-2,Acme Ltd,2024-03-01,GBP,120,0', 'invoice-number-repeated'],
    ['A-2,Acme Ltd,2024-03-01,GBP,120,0', 'invoice-number-repeated'],
  ]
  const { rows, count, reviewCount } = csv(head, ...cases.map(([row]) => row))
  assert.deepEqual(
    rows.map(({ review }) => review.join(' ')),
    cases.map(([, issues]) => issues),
  )
  assert.deepEqual([count, reviewCount, rows[0]?.line], [7, 6, 2])
  assert.partialDeepStrictEqual(rows[0]?.invoice, { currency: 'GBP', totalPence: 12050, outstandingPence: 2000 })
})

test('a row that is no invoice, or one that nobody owes, says so', () => {
  const cases: [row: string, issues: string][] = [
    ['A-1,Acme Ltd,2024-03-01,GBP,120,0,Invoice,Sent', ''],
    ['A-2,Acme Ltd,2024-03-01,GBP,120,0,Credit note,Sent', 'not-owed'],
    ['A-3,Acme Ltd,2024-03-01,GBP,120,0,Invoice,VOID', 'not-owed'],
    ['A-4,Draft,2024-03-01,GBP,120,0,Invoice,Draft', 'not-owed'],
    ['A-5,Total Fitness,2024-03-01,GBP,120,0,Invoice,Sent', ''],
    ['A-7,Acme Ltd,2024-03-01,GBP,120,0,Draft invoice,', 'not-owed'],
    ['A-8,Acme Ltd,2024-03-01,GBP,120,0,Invoice,Sent,No', ''],
    ['A-9,Acme Ltd,2024-03-01,GBP,120,0,Invoice,Sent,Yes', 'not-owed'],
    ['A-10,Acme Ltd,2024-03-01,GBP,120,120,Invoice,Cancelled - duplicate', 'not-owed'],
    ['A-11,Acme Ltd,2024-03-01,GBP,120,120,Invoice,Written off 2021', 'not-owed'],
    ['A-12,Acme Ltd,2024-03-01,GBP,120,120,Draft beer,Credit 30 days', ''],
    ['Balance b/f,Acme Ltd,2024-03-01,GBP,120,120,,', 'sum-of-rows'],
    ['A-6,May,2024-03-01,GBP,120,0,Invoice,Sent', ''],
    [',March 2024,,GBP,240,0,,', 'number-required date-required sum-of-rows'],
    ['Total for March,,,GBP,240,0,,', 'customer-required date-required sum-of-rows'],
  ]
  const { rows } = csv('Number,Customer,Date,Currency,Total,Balance due,Type,Status,Void', ...cases.map(([row]) => row))
  assert.deepEqual(
    rows.map(({ review }) => review.join(' ')),
    cases.map(([, issues]) => issues),
  )
})

test('of two columns that could be the total, none is taken', () => {
  const { rows } = csv('Number,Total,Invoice total,Net,VAT', 'A-1,120.00,,100.00,20.00')
  assert.equal(rows[0]?.raw.total, '120.00 / —')
  assert.ok(rows[0]?.review.includes('total-ambiguous') && !rows[0].review.includes('total-required'))
  assert.deepEqual(csv('Number,Total,Net,VAT', 'A-1,121,100,20').rows[0]?.review.at(-1), 'totals-do-not-reconcile')
})

test('a list that nobody could look through is refused with its reason', () => {
  const long = Array.from({ length: 1001 }, (_, i) => `A-${i}`)
  assert.throws(() => csv('Number'), { code: 'EMPTY_TABLE' })
  assert.throws(() => csv('Number', ...long), { code: 'ROW_LIMIT' })
  assert.throws(() => csv('Number', 'x'.repeat(501)), { code: 'CELL_LIMIT' })
  assert.equal(readList(workbook('Old', [['Number'], ['A-1']]), 'xlsx').rows[0]?.invoice.number, 'A-1')
})
