import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { DocumentPreview } from '../shared/document-preview.ts'
import type { Company } from '../shared/records.ts'
import { reviewScannedDocument } from '../recognition/review.ts'
import { canConfirmUnspecifiedVAT, historicalTaxNeedsReview, invoiceDirection, needsScannedInvoiceReview } from './recognised.ts'

const read = (text: string, pagesWithoutText: number[] = []): DocumentPreview => ({
  ...reviewScannedDocument(text.split(' / ').map(text => ({ page: 1, text }))),
  format: 'pdf',
  pages: 1,
  pagesWithoutText,
})

test('an invoice belongs to the side that the business stands on', () => {
  const company = { name: 'Acme Ltd', soleTraderName: '' } as Company
  const cases = {
    'Seller: ACME Limited / Customer: Wren': 'sales',
    'Seller: Wren / Bill to: Acme Ltd.': 'purchase',
    'Seller: Acme Ltd / Customer: Acme Ltd': 'unknown',
    'Customer: Wren': 'unknown',
  }
  for (const [text, direction] of Object.entries(cases)) assert.equal(invoiceDirection(read(text), company), direction, text)
})

test('a total whose VAT isn’t shown is for a person to confirm, and a scan to be typed in', () => {
  const cases: [text: string, needsReview: boolean, canConfirm: boolean][] = [
    ['Invoice no. 7 / Net £100.00 / Total £120.00', true, true],
    ['Invoice no. 7 / Net £120.00 / Total £120.00', false, false],
    ['Invoice no. 7 / Net £130.00 / Total £120.00', true, false],
    ['Invoice no. 7 / Total £120.00', false, false],
    ['Invoice no. 7 / Net £1.00 / Net £2.00 / Total £120.00', true, false],
  ]
  for (const [text, ...expected] of cases) {
    assert.deepEqual([historicalTaxNeedsReview(read(text).fields), canConfirmUnspecifiedVAT(read(text))], expected, text)
  }
  assert.deepEqual([read('x', [1]), read('Invoice no. 7', [1]), read('x')].map(needsScannedInvoiceReview), [true, false, false])
})
