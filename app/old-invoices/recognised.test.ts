import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { DocumentPreview } from '../shared/document-preview.ts'
import type { Company } from '../shared/records.ts'
import { laidOut } from '../recognition/page.fake.ts'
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

const ITEMS = `

Description                                                                    Amount
First fix                                                                      £900.00

Total                                                                          £900.00`

test('an invoice that a customer wrote is a sale of whoever it was written for, and a purchase of the customer', () => {
  const pages = {
    'addressed to the seller': `
Wren Build Ltd                             SELF-BILLED INVOICE
1 Humber Way                               Invoice number: 7
Hull HU3 2QR                               Invoice date: 5 April 2024

To:
Sam Keating
11 Dock Street
Hull HU1 3DL`,
    'with both named': `
SELF-BILLED INVOICE                        Invoice number: 7
                                           Invoice date: 5 April 2024

Supplier                                   Customer
Sam Keating                                Wren Build Ltd
11 Dock Street                             1 Humber Way
Hull HU1 3DL                               Hull HU3 2QR`,
  }
  for (const [how, page] of Object.entries(pages)) {
    const { lines, segments } = laidOut(page + ITEMS)
    const read = reviewScannedDocument(lines, segments)
    const directions = ['Sam Keating', 'Wren Build Ltd'].map(name => invoiceDirection(read, { name, soleTraderName: '' } as Company))
    assert.deepEqual([read.fields.customer.value, directions], ['Wren Build Ltd', ['sales', 'purchase']], how)
  }
})

const PAGE = `
Peter Marsh t/a Green Thumb
14 Orchard Lane

Invoice 1042                                         Date: 14 May 2025

Bill to:
Jane Patel
7 Elm Close
Hereford HR2 6TR

Description                                                              Amount
Hedge cutting                                                            £100.00

Subtotal                                                                 £100.00
VAT 20%                                                                  £20.00
Total                                                                    £120.00

`
const BANK = 'Sort code 20-11-22, account 4001 2345'
const VAT = 'VAT registration no. GB 123 4567 82'

test('a business knows its own letterhead, and takes no supplier’s invoice for its own', () => {
  const company = {
    name: 'Green Thumb',
    address: '14 Orchard Lane, Hereford HR1 2AB',
    bank: 'P Marsh\n201122 40012345',
    vatNumber: 'GB123456782',
    phone: '+44 7700 900145',
    email: '',
  } as Company
  const direction = (page: string) => {
    const { lines, segments } = laidOut(page)
    return invoiceDirection(reviewScannedDocument(lines, segments), company)
  }
  const cases: [direction: string, page: string][] = [
    ['sales', PAGE + BANK],
    ['sales', PAGE + VAT],
    // Suppliers print our name and address, too, and the customer may be where they delivered to.
    ['unknown', PAGE],
    ['unknown', `${PAGE}Sort code 20-11-22, account 40012346`],
    ['unknown', `${PAGE}VAT no. 987654321`],
    ['unknown', `${PAGE}${VAT}\nVAT no. 987654321`],
    ['unknown', `${PAGE}Customer ${VAT}`],
    ['unknown', `${PAGE}${BANK}\nPaid by direct debit`],
    ['unknown', PAGE.replace('Peter Marsh t/a Green Thumb', '').replace('Jane Patel\n', 'Jane Patel\nGreen Thumb\n') + VAT],
    // The name is a picture.
    ['sales', PAGE.replace('Green Thumb', 'Bookkeeping') + BANK + '\n' + VAT],
    ['unknown', PAGE.replace('Green Thumb', 'Bookkeeping') + VAT],
    // Another trade of the same person, with the same account
    ['unknown', PAGE.replace('Green Thumb', 'Marsh Firewood') + BANK],
    ['unknown', PAGE.replace('Jane Patel', '') + BANK],
    ['unknown', PAGE.replace('HR2 6TR', 'HR1 2AB') + BANK],
    ['purchase', PAGE.replace('Jane Patel', 'Green Thumb') + BANK.replace('20-', '21-')],
  ]
  for (const [expected, page] of cases) assert.equal(direction(page), expected, page)

  // Under a logo, our address looks like the seller's.
  const underLogo = PAGE.replace('Peter Marsh t/a Green Thumb\n14 Orchard Lane', 'Green Thumb\n14 Orchard Lane\nHereford HR1 2AB')
  const another = 'Sort code 60-60-60, account 11112222'
  const marks: [direction: string, text: string][] = [
    ['sales', ''],
    ['sales', VAT],
    ['unknown', 'VAT no. 987654321'],
    ['unknown', another],
    // Our account in those days
    ['sales', `Telephone 07700 900145\n${another}`],
  ]
  for (const [expected, text] of marks) assert.equal(direction(underLogo + text), expected, text)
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
