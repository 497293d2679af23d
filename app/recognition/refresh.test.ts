import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { DocumentPreview, PreviewField, PreviewFields } from '../shared/document-preview.ts'
import { lines } from './page.fake.ts'
import { cachedInvoiceLayoutNeedsRefresh } from './refresh.ts'
import { reviewScannedDocument } from './review.ts'

test('a kept preview is read again where an earlier version may have been wrong', () => {
  const review = reviewScannedDocument(lines('Invoice', 'Invoice number: 5', 'Bill to: Jane Smith', 'VAT 20% £20.00', 'Total £120.00'))
  const preview: DocumentPreview = { ...review, format: 'pdf', pages: 1, pagesWithoutText: [] }
  const needs = (change: Partial<DocumentPreview>, fields: Partial<PreviewFields> = {}) =>
    cachedInvoiceLayoutNeedsRefresh({ ...preview, ...change, fields: { ...preview.fields, ...fields } })
  const item = (description: string) => ({ lineItems: [{ page: 1, description, amountPence: 2000 }] })
  const told = (text: string, raw: string, value: string): PreviewField => ({
    status: 'suggested',
    value,
    evidence: [{ page: 1, text, raw }],
  })

  assert.equal(needs({}), false)
  assert.equal(needs(item('Logo VAT 5%')), false)
  assert.equal(needs(item('Subtotal · for May')), true)
  assert.equal(needs(item('Logo VAT 20%')), true)
  assert.equal(needs({ ...item('Subtotal'), documentType: 'receipt' }), false)
  const joined = 'Bill to: Jane Smith Invoice date: 01/02/2024'
  assert.equal(needs({}, { customer: told(joined, joined.slice(9), 'Jane Smith') }), true)
  assert.equal(needs({}, { dueOn: told('Due date: 01.02.2024', '01.02.2024', '2024-01-02') }), true)
  assert.equal(needs({}, { dueOn: told('Due date: 13.02.2024', '13.02.2024', '2024-02-13') }), false)
})
