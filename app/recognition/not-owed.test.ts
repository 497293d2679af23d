import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { DocumentReview } from '../shared/document-preview.ts'
import { pdf, typed } from '../pdf/pdf.fake.ts'
import { laidOut, lines } from './page.fake.ts'
import { propose } from './pdf.ts'
import { reviewScannedDocument } from './review.ts'

const INVOICE = `
Rowan Garden Care Ltd                                INVOICE
14 Orchard Lane
York YO1 7AB

Bill to:                                             Invoice number      1042
Acme Trading Ltd                                     Invoice date        05/04/2024
12 High Street
Leeds LS1 4AB

Description                                                              Amount
Draft                                                                    £100.00
Cancelled lesson                                                         £50.00
credited with thanks

Total                                                                    £150.00`

const isDoubted = ({ documentType, warnings }: DocumentReview) => documentType !== 'invoice' || warnings.includes('may_not_be_owed')
const review = (page: string) => {
  const { lines, segments } = laidOut(page)
  return reviewScannedDocument(lines, segments)
}

test('an invoice that was never owed, or no longer is, is for a person', () => {
  const titles = [
    'DRAFT INVOICE',
    'Invoice (pro forma)',
    'Sales credit note CN-7',
    'INVOICE (CREDIT NOTE)',
    'Invoice (credit)',
    'Credit note for invoice 1042 of 5 April 2024',
    'CREDIT NOTE (INVOICE 1042)',
    'REFUND',
    'Refund invoice',
    'Rowan Garden Care CREDIT NOTE',
    'VOID INVOICE 1042',
    'Invoice – CANCELLED',
    'Invoice reminder',
    'Final reminder',
    'A friendly reminder',
    'OVERDUE – please pay now',
    'FINAL NOTICE',
    'Booking confirmation',
    'Self-billed VAT invoice',
    'Self Billing Invoice',
    'Cancelled 3 May 2024',
    'D R A F T',
    'Status: Draft',
    'Overdue invoice',
    'Statement',
    'Sample invoice',
    '*** CANCELLED ***',
  ]
  for (const title of titles) {
    assert.equal(isDoubted(reviewScannedDocument(lines('Rowan', title, 'Invoice number: 1042', 'Total £150.00'))), true, title)
    assert.equal(isDoubted(review(INVOICE.replace('INVOICE', title))), true, title)
  }
  const below = [
    'Credited in full by CN-12',
    'Replaced by invoice 1043',
    'Please note that this is not a VAT invoice.',
    'This invoice has been cancelled.',
    'CANCELLED',
    'Refunded £150.00',
    'For information only. Do not pay.',
    'Invoice 1042 has been cancelled and replaced by invoice 1043.',
    'Written off 03/05/2025',
    'Less credit note CN-12                                                   £150.00',
    'This is a pro forma invoice.',
    'A VAT invoice will be issued when this is paid.',
    'This quote is valid for 30 days.',
    'The VAT shown is your output tax due to HMRC.',
  ]
  for (const line of below) assert.equal(isDoubted(review(`${INVOICE}\n\n${line}`)), true, line)

  const usual = [
    'Cancelled bookings are charged in full.',
    'Reminder: payment is due within 14 days of this invoice.',
    'Credit cards are welcome',
    'Draft beer and void forms',
    'A credit note follows within 7 days',
    'Credit notes are sent by e-mail',
    'Refunds within 14 days',
    'Please do not pay by cheque',
    'We have no self-billing agreement',
    'Less credit notes £0.00',
  ]
  for (const page of [INVOICE, `Ask for a credit note for invoice errors\n${INVOICE}`]) assert.equal(isDoubted(review(page)), false)
  for (const line of usual) assert.equal(isDoubted(review(`${INVOICE}\n\n${line}`)), false, line)
})

test('an offer or a credit that was made from an invoice is for a person, wherever its title stands', () => {
  const page = (title: string) => `
Date: 03.05.2024
Rowan Garden Care                       Acme Trading Ltd
14 Orchard Lane                         12 High Street
York YO1 7AB                            Leeds LS1 4AB
01904 555 123                           ${title}

Invoice number: 1042

Work carried out                                                         Charge
Hedge cutting                                                            £150.00

Total                                                                    £150.00`
  for (const title of [
    'Quotation',
    'Estimate',
    'Quote for Acme Trading Ltd',
    'Credit note',
    'Credit note for Acme Trading Ltd',
    'C R E D I T  N O T E',
    'Rowan Garden Care Estimate',
    'Rowan Garden Care – QUOTE',
    'Rowan Garden Care Statement',
    'Revised quotation',
    'Sales receipt',
  ]) {
    assert.equal(isDoubted(review(page(title))), true, title)
  }
  for (const text of ['Call us for a quote', 'Get a Free Quote', 'Due on receipt']) assert.equal(isDoubted(review(page(text))), false, text)
  for (const title of ['Invoice', 'Invoice for Acme Trading Ltd', 'Invoice 1042'])
    assert.equal(isDoubted(review(page(`Estimate\n${' '.repeat(40)}${title}`))), false, title)
})

test('a letter about an unpaid invoice is no invoice', () => {
  const letter = (text: string) =>
    reviewScannedDocument(lines('Rowan Garden Care', 'Dear Ms Patel,', 'Invoice number: 1042', text, 'Total £150.00'))
  assert.equal(isDoubted(letter('The above invoice has not been paid.')), true)
  assert.equal(isDoubted(letter('Thank you for your order.')), false)
})

test('the dates of a reminder are not those of its invoice', () => {
  const dates = (...texts: string[]) => {
    const { issuedOn, dueOn } = reviewScannedDocument(lines('Final reminder', 'Invoice number: 1042', ...texts)).fields
    return [issuedOn.value, dueOn.value]
  }
  assert.deepEqual(dates('Date: 3 June 2024', 'Pay by: 10 June 2024'), [null, null])
  assert.deepEqual(dates('Date: 3 June 2024', 'Invoice date: 5 April 2024', 'Due date: 5 May 2024'), ['2024-04-05', '2024-05-05'])
})

test('a title in small capitals is read, whose first letters are larger', async () => {
  const texts = typed(INVOICE)
  const [x = 0, y = 0] = texts.find(([, , text]) => text === 'INVOICE') ?? []
  const others = texts.filter(([, , text]) => text !== 'INVOICE')
  const title = [
    [x, y, 'D', 12],
    [x + 7.2, y, 'RAFT'],
    [x + 34.2, y, 'I', 12],
    [x + 41.4, y, 'NVOICE'],
  ] as const
  assert.equal(isDoubted(await propose(pdf([[...others, ...title]]))), true)
})

test('a total below the price of one item is another sum, unless something was taken off', () => {
  const total = (page: string) => review(page).fields.totalPence.value
  const larger = INVOICE.replace('£100.00', '£900.00')
  assert.deepEqual([total(INVOICE), total(larger)], [15_000, null])
  for (const line of ['Paid already £800.00', 'Discount £800.00', 'Exchange -£800.00', 'Old mower (800.00)']) {
    assert.equal(total(larger.replace('\nTotal ', `\n${line}\n\nTotal `)), 15_000, line)
  }
})

test('a spreadsheet puts bold labels at the end of the file: on the second page, too, they belong to their amounts', () => {
  const { segments } = laidOut(`
Previous balance                                                         £50.00
Total                                                                    £200.00`)
  const second = segments.map(segment => ({ ...segment, page: 2 }))
  const first = laidOut(INVOICE.replace(/\nTotal.*/, ''))
  const all = [...first.lines, ...lines('2| Previous balance £50.00', '2| £200.00', '2| Total')]
  assert.equal(reviewScannedDocument(all, [...first.segments, ...second]).fields.totalPence.status, 'ambiguous')
})

test('a total in euros below the one in pounds makes no invoice foreign', () => {
  const read = (...texts: string[]) => {
    const { warnings, fields } = reviewScannedDocument(lines('Invoice', 'Invoice number: 5', ...texts))
    return [fields.totalPence.value, ...warnings]
  }
  assert.deepEqual(read('Total £120.00', 'Total in euros €140.00'), [12_000])
  assert.deepEqual(read('Total in euros €140.00', 'Total £120.00'), [null, 'non_sterling_currency'])
  assert.deepEqual(read('Total £120.00', 'All prices are in euros'), [null, 'non_sterling_currency'])
})

test('a second invoice in the same file is for a person, and so is an attached receipt with another total', () => {
  const invoice = INVOICE.replace('Invoice number      1042', '')
  const both = (title: string, second = invoice) => {
    const pages = [invoice.replace('INVOICE', 'Invoice 1042'), second.replace('INVOICE', title)].map(laidOut)
    const on = <L extends { page: number }>(all: readonly L[], i: number) => all.map(one => ({ ...one, page: i + 1 }))
    const read = reviewScannedDocument(
      pages.flatMap(({ lines }, i) => on(lines, i)),
      pages.flatMap(({ segments }, i) => on(segments, i)),
    )
    const { reference, totalPence } = read.fields
    return [totalPence.value, reference.value ?? reference.evidence.map(({ page, raw }) => `${raw} on ${page}`), ...read.warnings]
  }
  assert.deepEqual(both('Invoice 1042'), [15_000, '1042'])
  assert.deepEqual(both('Invoice 1043'), [15_000, ['1042 on 1', '1043 on 2'], 'check_document_identity'])
  assert.deepEqual(both('', 'Timber Yard Ltd\nTotal £54.36'), [null, '1042'])
})

test('a name that may take two lines is for a person', () => {
  const below = (line: string) =>
    review(INVOICE.replace('Acme Trading Ltd', 'The Friends     ').replace('12 High', `${line}\n12 High`)).fields.customer.value
  for (const house of ['Park House', 'The Old School', 'The Nursery', 'Flat 2, Park School', 'The Lodge\nPark School'])
    assert.equal(below(house), 'The Friends')
  for (const name of ['Leeds Music Trust', 'Park School', 'Wren & Sons']) assert.equal(below(name), null)
  assert.equal(review(INVOICE.replace('Acme Trading Ltd', 'Payne &           ')).fields.customer.value, null)
})

test('an invoice whose customer is unclear is no other paper because its number stands on a slip, too', () => {
  const page = INVOICE.replace('Rowan Garden Care Ltd                                INVOICE', 'Rowan Garden Care Ltd INVOICE')
    .replace('Acme Trading Ltd', 'Jo Reeve        ')
    .replace('12 High', 'Park School\n12 High')
  const { documentType, warnings } = review(`${page}\n\nRemittance advice\nInvoice number: 1042 Amount due: £150.00`)
  assert.deepEqual([documentType, warnings], ['invoice', ['check_document_identity']])
})

test('the title may follow the name of the seller', () => {
  const named = (title: string) =>
    review(INVOICE.replace('Rowan Garden Care Ltd                                INVOICE', title).replace('Invoice number      1042', ''))
  for (const title of ['Rowan Garden Care – Invoice', 'Rowan Garden Care INVOICE']) {
    const { documentKind, fields } = named(title)
    assert.deepEqual(
      [documentKind, fields.customer.value, fields.supplier.value],
      ['invoice', 'Acme Trading Ltd', 'Rowan Garden Care'],
      title,
    )
  }
  assert.equal(named('Please pay this invoice').documentKind, 'unknown')
})
