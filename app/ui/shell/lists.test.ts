import assert from 'node:assert/strict'
import { after, before, test } from 'node:test'
import { setClock } from '../../shared/business-date.ts'
import { source } from '../../shared/markup.ts'
import { sampleClient, sampleDocument } from '../sample.fake.ts'
import { translator } from '../common/translator.ts'
import { badge, status, unpaidDocuments } from '../common/document-status.ts'
import { finder } from '../../shared/search-text.ts'
import { listPage } from './lists.ts'

before(() => setClock(() => Date.parse('2026-10-15T12:00:00Z')))
after(() => setClock())

const client = sampleClient('Acme Ltd')
const paid = (amount: number) => ({ payments: [{ id: 'p', amount, date: '2026-10-01', method: 'Cash', note: '' }] })

test('a document shows how it stands today', () => {
  const T = translator(() => 'en')
  const cases = [
    [sampleDocument('1', client, '2026-10-12', 12000), 'unpaid', /blue" data-age-bucket="0">Awaiting payment</],
    [sampleDocument('2', client, '2026-10-12', 12000, paid(2000)), 'partial', />Part paid</],
    [sampleDocument('3', client, '2026-08-17', 12000, paid(2000)), 'overdue', /amber" data-age-bucket="2">Overdue · 45 days late</],
    [sampleDocument('4', client, '2026-08-17', 12000, paid(12000)), 'paid', /green">Paid</],
    [sampleDocument('5', client, '2026-08-17', 12000, { archived: true }), 'cancelled', /neutral">Cancelled</],
    [sampleDocument('6', client, '2026-08-17', 12000, { kind: 'quote' }), 'quote', /neutral">Quotation</],
    [sampleDocument(null, client, '2026-08-17', 12000), 'draft', /neutral">Draft</],
  ] as const
  for (const [document, expected, shown] of cases) {
    assert.equal(status(document), expected)
    assert.match(source(badge(T, document)), shown)
  }
  const unpaid = unpaidDocuments(cases.map(([document]) => document))
  assert.deepEqual(
    unpaid.map(({ id }) => id),
    ['1', '2', '3'],
  )
})

test('a long list is turned page by page, and never past its ends', () => {
  const rows = Array.from({ length: 120 }, (_, i) => i)
  assert.deepEqual(listPage([], 3), { items: [], current: 0, pages: 1, start: 0, total: 0 })
  assert.deepEqual(listPage(rows, 7), { items: rows.slice(100), current: 2, pages: 3, start: 100, total: 120 })
  assert.equal(listPage(rows, -1).current, 0)
})

test('a search finds a name as it was pasted', () => {
  for (const typed of ['anna s', ' Anna Shaw ', 'SHAW', '']) assert.equal(finder(typed)('Anna Shaw'), true, typed)
  assert.equal(finder('annas')('Anna Shaw'), false)
})
