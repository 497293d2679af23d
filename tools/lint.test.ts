import assert from 'node:assert/strict'
import { test } from 'node:test'
import { namesTaxYear, objection, wayTo } from './lint.ts'

test('imports go one way', () => {
  const allowed = [
    ['main/save.ts', 'vault/seal.ts'],
    ['bank/read.ts', 'clients/find.ts'],
    ['vault/seal.ts', 'host/host.ts'],
    ['main/page.ts', 'ui/scripts.ts'],
    ['ui/bank/bank-ui.ts', 'ui/texts/languages.ts'],
    ['ui/bank/bank-ui.ts', 'shared/markup.ts'],
  ]
  const refused = [
    ['shared/finance.ts', 'records/payments.ts'],
    ['records/payments.ts', 'bank/read.ts'],
    ['bank/read.ts', 'main/save.ts'],
    ['bank/read.ts', 'host/chromium/pipe.ts'],
    ['main/page.ts', 'ui/bank/bank-ui.ts'],
    ['ui/bank/bank-ui.ts', 'host/host.ts'],
  ]
  const objected = ([from = '', to = '']: string[]) => objection(from, to) !== null
  assert.deepEqual(allowed.filter(objected), [])
  assert.deepEqual(
    refused.filter(pair => !objected(pair)),
    [],
  )
})

test('subjects form no circle', () => {
  const folders = new Map([
    ['tax', new Set(['staff', 'pdf'])],
    ['staff', new Set(['documents', 'pdf'])],
    ['documents', new Set(['tax'])],
  ])
  assert.deepEqual(wayTo('tax', 'staff', folders), ['staff', 'documents', 'tax'])
  assert.equal(wayTo('tax', 'pdf', folders), undefined)
})

test('a tax year is told from other numbers and dates', () => {
  const years = [2027, '2026/27', 'from 2027-04-06 on', 'Rules after 5 April 2027', 'после 5 апреля 2027', 'nach dem 5. April 2027']
  const others = [2048, 2000, '01/10/2026', '2026-10-15', '1 April 2024', 'INV-2026/0012', '5 April', undefined]
  assert.deepEqual([years.filter(year => !namesTaxYear(year)), others.filter(namesTaxYear)], [[], []])
})
