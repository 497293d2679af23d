import assert from 'node:assert/strict'
import { test } from 'node:test'
import { source } from '../../shared/markup.ts'
import { translator } from '../../shared/texts/translator.ts'
import type { UxContext } from '../context.ts'
import { sampleClient, sampleDocument, sampleRecords, sampleState } from '../sample.fake.ts'
import { pages } from './home.ts'

test('what is overdue is told as an amount only while all of it is counted', () => {
  const shown = (count: number) => {
    const client = sampleClient('Acme')
    const documents = Array.from({ length: count }, (_, i) => sampleDocument(`INV-${10_000 + i}`, client, '2026-01-10', 1000))
    const groups = {
      overdue: documents.map(({ id }) => id).slice(0, 100),
      quotes: [],
      recurring: [],
      receipts: [],
      uninvoiced: [],
      review: [],
      deadlines: [],
    }
    const records = { ...sampleRecords(), documents, actionCentre: { groups } }
    const ux = {
      T: translator('en'),
      D: () => records,
      state: sampleState(),
      day: String,
      head: () => null,
      allowed: () => true,
      openViews: () => [{ view: 'documents', name: 'Invoices' }],
    } as unknown as UxContext
    return source(pages.dashboard.draw(ux)).replaceAll(/<[^>]*>|\s+/g, ' ')
  }
  assert.match(shown(99), /99 +Overdue invoices +Acme +£990\.00/)
  assert.match(shown(130), /100\+ +Overdue invoices +Acme/)
  assert.doesNotMatch(shown(130), /Acme +£/)
})
