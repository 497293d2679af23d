import assert from 'node:assert/strict'
import { after, before, test } from 'node:test'
import { setClock } from '../../shared/business-date.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import { sampleClient, sampleDocument } from '../sample.fake.ts'
import { finder } from '../../shared/search-text.ts'
import { filtered, offeredFilters } from './filtered.ts'

before(() => setClock(() => Date.parse('2026-10-15T12:00:00Z')))
after(() => setClock())

const acme = sampleClient('Acme Ltd')
const priya = sampleClient('Priya Nair', { type: 'individual' })
const document = (id: string, more: Partial<VisibleDocument> = {}, client = acme): VisibleDocument => ({
  ...sampleDocument(`INV-${id}`, client, '2026-10-01', 12000),
  id,
  ...more,
})
const all = { docFilter: 'all', documentSortBy: 'added', documentOrder: 'newest' } as const
const shown = (
  documents: readonly VisibleDocument[],
  { search = '', ...choice }: Partial<Parameters<typeof filtered>[1]> & { search?: string },
) => filtered(documents, { ...all, ...choice }, finder(search)).map(({ id }) => id)

test('each filter shows its documents, and deleted ones stand in their own', () => {
  const payments = [{ id: 'p', amount: 12000, date: '2026-10-02', method: 'Cash', note: '' }]
  const schedule = (status: 'pending' | 'failed') => ({ emailSchedule: { when: '2026-10-20T09:00:00.000Z', status } })
  const documents = [
    document('open'),
    document('late', { due: '2026-10-14', ...schedule('failed') }, priya),
    document('paid', { payments, manualSentAt: '2026-10-02T09:00:00.000Z' }),
    document('planned', schedule('pending')),
    document('cancelled', { archived: true, due: '2026-10-14' }),
    document('draft', { issued: false, number: null }, priya),
    document('quote', { kind: 'quote', sentAt: '2026-10-02T09:00:00.000Z' }),
    document('gone', { deletedAt: '2026-10-02T09:00:00.000Z' }),
  ]
  const cases = {
    all: 'quote draft cancelled planned paid late open',
    deleted: 'gone',
    cancelled: 'cancelled',
    'not-sent': 'late open',
    sent: 'quote paid',
    scheduled: 'planned',
    business: 'quote planned paid open',
    unpaid: 'planned late open',
    overdue: 'late',
    draft: 'draft',
    quote: 'quote',
    paid: 'paid',
  }
  for (const [docFilter, expected] of Object.entries(cases)) assert.equal(shown(documents, { docFilter }).join(' '), expected, docFilter)
  assert.deepEqual(
    offeredFilters(documents, 'all').map(([filter]) => filter),
    Object.keys(cases),
  )
  const rare = offeredFilters([document('open')], 'cancelled').filter(([filter]) => filter === 'cancelled' || filter === 'scheduled')
  assert.deepEqual(
    rare.map(([filter]) => filter),
    ['cancelled'],
  )
})

test('a search finds client and number as they are typed, in any case and however accents are stored', () => {
  const zoe = sampleClient('Zoë Hart'.normalize('NFD'))
  const documents = [document('00001'), document('00002', {}, priya), document('00003', {}, zoe)]
  assert.deepEqual(shown(documents, { search: 'PRIYA' }), ['00002'])
  assert.deepEqual(shown(documents, { search: 'inv-00001' }), ['00001'])
  assert.deepEqual(shown(documents, { search: 'ltd inv' }), ['00001'])
  assert.deepEqual(shown(documents, { search: 'ZOË'.normalize('NFC') }), ['00003'])
})

test('documents without a proper date stand last, and those of one day in the order of their adding', () => {
  const documents = [
    document('first', { due: '2026-10-20' }),
    document('broken', { due: '2026-02-30' }),
    document('second', { due: '2026-10-20' }),
    document('soon', { due: '2026-10-16' }),
  ]
  const byDue = (documentOrder: 'newest' | 'oldest') => shown(documents, { documentSortBy: 'due', documentOrder })
  assert.deepEqual(byDue('oldest'), ['soon', 'first', 'second', 'broken'])
  assert.deepEqual(byDue('newest'), ['second', 'first', 'soon', 'broken'])
  assert.deepEqual(shown(documents, { documentOrder: 'oldest' }), ['first', 'broken', 'second', 'soon'])
})
