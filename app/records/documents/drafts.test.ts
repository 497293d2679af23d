import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, draft, setDay } from '../../main/sample.fake.ts'
import type { BusinessDocument, BusinessRecords, Client } from '../../shared/records.ts'
import { docInput, repeatInput } from './drafts.ts'
import { paymentInput } from '../payments/options.ts'
import { acceptedTerms } from './quote-conversion.ts'

const store = (records: BusinessRecords, document: BusinessDocument) => {
  records.documents = records.documents.map(other => (other.id === document.id ? document : other))
  return document
}
const editable = ({ lines, clientId, date, due, supply, id }: BusinessDocument) => ({ lines, clientId, date, due, supply, id })

test('a draft has its members in their order and keeps copies of client and company', () => {
  const records = business({ vatRegistered: true })
  const [client] = records.clients as [Client]
  client.additionalAddress = 'Private'
  const quote = draft(records, { kind: 'quote', separateSeries: 'yes', workerIds: ['a', 'a', 7] })
  assert.deepEqual(
    Object.keys(quote).join(' '),
    [
      'lines net vat total discount discountType discountValue discountCents expiryDate quoteState conversionId id kind clientId client',
      'company date due supply notes reference paymentMethodId workLocation staffWork workerIds jobId separateSeries number issued',
      'payments created',
    ].join(' '),
  )
  assert.deepEqual(
    [quote.total, quote.expiryDate, quote.quoteState, quote.workerIds, quote.separateSeries],
    [12_000, '2026-10-31', 'draft', ['a'], false],
  )
  client.name = 'Renamed'
  records.company.name = 'Renamed'
  assert.deepEqual([quote.client.name, quote.company.name, 'additionalAddress' in quote.client], ['Acme Ltd', 'Hill Plumbing Ltd', false])
})

test('saving a draft again keeps its id, its links and its first time, and takes the rest from the form', () => {
  const records = business()
  const first = draft(records, { showSupplyDate: true })
  Object.assign(first, { recurringId: 'monthly', recurringRevision: 0 })
  setDay('2026-10-16')
  const second = docInput(records, { ...editable(first), notes: 'New' })
  assert.deepEqual(
    [second.id, second.created, second.recurringId, second.recurringRevision, second.showSupplyDate, second.notes],
    [first.id, first.created, 'monthly', 0, true, 'New'],
  )
  assert.notEqual(docInput(records, { ...editable(first), id: 'unknown' }).id, 'unknown')
})

test('a draft tells how to pay: as chosen, else as usual, and so does its copy once that option is gone', () => {
  const records = business()
  const [usual, other] = ['Bank', 'Cash'].map(label => paymentInput({ label, type: 'other' }))
  assert.ok(usual && other)
  Object.assign(records.company, { paymentMethods: [usual, other], defaultPaymentMethodId: usual.id })
  const first = draft(records, { paymentMethodId: other.id, due: '2026-10-01' })
  const labels = () => [draft(records), first, repeatInput(records, first)].map(document => document.paymentInstructions?.label)
  assert.deepEqual(labels(), ['Bank', 'Cash', 'Cash'])
  records.company.paymentMethods = [usual]
  assert.deepEqual(labels(), ['Bank', 'Cash', 'Bank'])
  const again = { ...editable(first), due: '2026-10-02', paymentMethodId: other.id }
  assert.equal(docInput(records, again).paymentInstructions?.label, 'Cash', 'what was saved keeps its details')
  assert.throws(() => draft(records, { paymentMethodId: other.id }), /^Error: Choose an existing payment option\./)
  assert.equal(draft(records, { paymentMethodId: '' }).paymentInstructions, null)
})

test('a document that must not change is refused, as are a form without client or with impossible dates', () => {
  const records = business()
  const stored = draft(records)
  const refused = (message: RegExp, more: object) => assert.throws(() => docInput(records, { ...editable(stored), ...more }), message)
  refused(/^Error: Choose a client\./, { clientId: 'gone' })
  refused(/^Error: Choose valid document, supply and due dates\./, { supply: '2026-02-30' })
  refused(/^Error: Choose valid document, supply and due dates\./, { kind: 'quote', expiryDate: 'soon' })
  refused(/^Error: Due date cannot precede the document date\./, { due: '2026-09-30' })
  refused(/^Error: Choose valid document, supply and due dates\./, { date: '1 October' })
  refused(/^Error: Choose a supported work photo\./, { workPhoto: 'data:image/jpeg;base64,AAAA' })
  stored.deletedAt = '2026-10-02T09:00:00.000Z'
  refused(/^Error: This document is deleted\./, {})
  delete stored.deletedAt
  stored.issued = true
  refused(/^Error: Issued documents cannot be edited\./, {})
})

test('an invoice made from an accepted quotation keeps its client, and its quotation stays as accepted', () => {
  const records = business()
  records.clients.push({ ...(records.clients as [Client])[0], id: 'other' })
  const quote = draft(records, { kind: 'quote' })
  const invoice = draft(records)
  const accepted = { number: 2, revision: 0, digest: acceptedTerms(quote), clientId: 'acme', at: '' }
  Object.assign(quote, { quoteState: 'accepted', conversionId: invoice.id, acceptedVersion: accepted })
  Object.assign(invoice, { sourceQuoteId: quote.id, conversionKey: `quote|${quote.id}|2|0` })
  const save = (more = {}) => store(records, docInput(records, { ...editable(invoice), ...more }))
  assert.equal(save().conversionKey, invoice.conversionKey)
  assert.throws(() => save({ clientId: 'other' }), /must keep the same client/)
  assert.throws(() => save({ kind: 'quote' }), /must keep the same client/)
  quote.total++
  assert.throws(save, /The accepted version changed/)
  quote.total--
  quote.clientId = 'other'
  assert.throws(save, /The accepted quote client changed/)
  quote.clientId = 'acme'
  quote.conversionId = ''
  assert.throws(save, /The quote conversion link changed/)
})

test('a repeated document is a new draft of today; dated work moves by calendar days, across a clock change too', () => {
  const records = business()
  const line = { description: 'Work', quantity: 1, price: 100 }
  const source = draft(records, { kind: 'quote', lines: [{ ...line, workDate: '2026-09-28' }, line], reference: 'PO 7', jobId: 'job' })
  Object.assign(source, { number: 'Q-00001', issued: true, quoteState: 'accepted', workerIds: ['w'], workLocation: 'Roof' })
  setDay('2026-10-31')
  const copy = repeatInput(records, source, { convert: true })
  assert.deepEqual(
    [copy.kind, copy.date, copy.supply, copy.due, copy.reference],
    ['invoice', '2026-10-31', '2026-10-31', '2026-11-14', 'PO 7'],
  )
  const days = ({ lines }: BusinessDocument) => lines.map(({ workDate }) => workDate)
  assert.deepEqual(days(repeatInput(records, source)), ['2026-10-28', undefined])
  assert.deepEqual(days(copy), ['2026-09-28', undefined], 'the invoice of a quotation bills the same day’s work')
  assert.deepEqual([copy.number, copy.issued, copy.jobId, copy.workLocation, copy.workerIds], [null, false, '', '', []])
  assert.equal(repeatInput(records, source).expiryDate, '2026-11-14')
})
