import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { rules } from '../../main/record-modules.ts'
import { setClock } from '../../shared/business-date.ts'
import type { ActionName } from '../../shared/operations/actions.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { apply } from './business-changes.ts'
import { firstFree, importedInvoiceFloors, invoiceSeries } from '../documents/numbering.ts'

const records = (more: object = {}): BusinessRecords => Object.assign(rules.migrate(rules.initial()), more)
const change = (business: BusinessRecords, action: ActionName, input: object) => () => apply(business, action, { ...input })

afterEach(() => setClock())

test('document numbers go forward only', () => {
  const business = records({
    documents: [
      { issued: true, number: 'INV-00009' },
      { issued: false, number: null },
      { issued: true, number: 'B-ACME-00020' },
    ],
    clients: [
      { id: 'acme', type: 'business', series: 'ACME', nextInvoice: 3 },
      { id: 'plain', type: 'business', series: '' },
      { id: 'person', type: 'individual', series: 'ME' },
    ],
  })
  const next = (series: string, next: unknown) => change(business, 'numbering', { series, next })
  const tooLow = /^Error: Next number must not be lower/
  for (const number of [0, '', 1.5, 100_000_000, 'x']) assert.throws(next('invoice', number), /^Error: Choose an integer from 1/)
  assert.throws(next('invoice', 9), tooLow)
  next('invoice', '10')()
  next('quote', 1)()
  assert.throws(next('acme', 20), tooLow)
  next('acme', 99_999_999)()
  for (const series of ['plain', 'person', 'nobody']) assert.throws(next(series, 50), /^Error: Choose a document series\.$/)
  assert.deepEqual([business.company.nextInvoice, business.company.nextQuote, business.clients[0]?.nextInvoice], [10, 1, 99_999_999])
  assert.equal(business.activity[0]?.action, 'Saved numbering')
})

test('numbers on invoices from other programs are taken', () => {
  const numbers = ['inv-0041', '57', 'B-acme-12', '１００', 'INV-99999999', 'B-ACME-100000000', '2026/1', '']
  const old = records({ historicalReceivables: numbers.slice(0, 4).map(number => ({ number })) })
  assert.deepEqual(
    [...importedInvoiceFloors(old)],
    [
      ['INV-', 101],
      ['B-ACME-', 13],
    ],
  )
  assert.equal(firstFree(old, invoiceSeries(old.company)), 101)
  const highest = importedInvoiceFloors(records({ historicalReceivables: numbers.map(number => ({ number })) }))
  assert.deepEqual([highest.get('INV-'), highest.get('B-ACME-')], [100_000_000, 13])
})

test('what the look form leaves out, or gets wrong, stays as it was', () => {
  const business = records()
  const { preferences } = business
  change(business, 'appearance', { fontSize: '20', theme: 'warm', comfort: 'on', updateChannel: 'preview' })()
  change(business, 'appearance', { fontSize: 17, theme: 'pink', offline: false, density: 'tight', skippedUpdateVersion: '' })()
  assert.deepEqual(
    [preferences.fontSize, preferences.theme, preferences.comfort, preferences.updateChannel, preferences.offline, preferences.density],
    [20, 'warm', true, 'preview', false, 'comfortable'],
  )
  assert.throws(change(business, 'appearance', { headerPinned: 'on' }), /^Error: Choose a valid header pin setting\.$/)
  assert.throws(change(business, 'appearance', { skippedUpdateVersion: '1.2' }), /^Error: Use a valid skipped version/)
})

test('the VAT basis is guarded before anything else of the tax settings', () => {
  const closed = records({ periodLocks: [{}] })
  assert.throws(change(closed, 'tax-settings', { vatBasis: 'cash', country: 'XX' }), { code: 'VAT_BASIS_PERIOD_CLOSED' })
  assert.throws(change(closed, 'tax-settings', { country: 'XX' }), /^Error: Choose a supported country\.$/)
  const business = records()
  change(business, 'tax-settings', { country: 'GB', region: 'Mars', businessType: 'sole', vatBasis: 'cash' })()
  assert.deepEqual(business.tax, { country: 'GB', region: 'England', businessType: 'sole', vatBasis: 'cash' })
  assert.equal(business.company.businessType, 'sole')
})

test('a document sent by other means is marked with a reason, and the mark can be taken back', () => {
  setClock(() => Date.parse('2026-10-15T09:00:00Z'))
  const business = records({ documents: [{ id: 'd', issued: true }, { id: 'draft' }, { id: 'cancelled', issued: true, archived: true }] })
  const sent = (action: 'mark-sent' | 'undo-sent', input: object) => change(business, action, { id: 'd', confirm: true, ...input })
  for (const input of [{ id: 'draft' }, { id: 'cancelled' }, { id: 'none' }, { confirm: 'on' }]) {
    assert.throws(sent('mark-sent', { reason: 'Post', ...input }), /^Error: Confirm an issued document was sent\.$/)
  }
  assert.throws(sent('undo-sent', { reason: 'Mistake' }), /^Error: No manual sent flag to undo\.$/)
  assert.throws(sent('mark-sent', { reason: ' ' }), /^Error: Give a reason/)
  sent('mark-sent', { reason: 'By post' })()
  assert.equal(business.documents[0]?.manualSentAt, '2026-10-15T09:00:00.000Z')
  sent('undo-sent', { reason: 'Mistake' })()
  const entry = business.activity[1]
  assert.deepEqual([entry?.['before'], entry?.['after']], [{ manualSentAt: '2026-10-15T09:00:00.000Z' }, { manualSentAt: null }])
  assert.deepEqual([entry?.reason, entry?.source, entry?.entityId], ['Mistake', 'manual', 'd'])
})

test('a chart needs a known kind and a period that runs forward', () => {
  const business = records()
  const chart = { type: 'vat', layout: 'line', from: '2026-01-01', to: '2026-01-01' }
  for (const wrong of [{ type: 'pie' }, { layout: 'dots' }, { from: '2026-02-30' }, { to: '2025-12-31' }]) {
    assert.throws(change(business, 'chart-preferences', { ...chart, ...wrong }), /^Error: Choose a valid chart and period\.$/)
  }
  change(business, 'chart-preferences', chart)()
  assert.deepEqual(business.preferences.chart, { ...chart, basis: 'invoiced', expectedProfit: '' })
})
