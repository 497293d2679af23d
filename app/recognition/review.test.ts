import assert from 'node:assert/strict'
import { test } from 'node:test'
import { typed } from '../bank/pdf.fake.ts'
import type { DocumentReview, Segment } from '../shared/document-preview.ts'
import { positionedRows } from './rows.ts'
import { reviewScannedDocument } from './review.ts'

/** The pieces of a page that is typed as it looks, on A4 with 100 characters a line, and its lines as a PDF tells them. */
function page(text: string) {
  const segments = typed(text).map(([x, y, text]): Segment => {
    const [left, right, top, bottom] = [x / 595, (x + text.length * 5.4) / 595, (y - 9) / 842, y / 842]
    return {
      page: 1,
      text,
      region: [
        [left, top],
        [right, top],
        [right, bottom],
        [left, bottom],
      ],
    }
  })
  const lines = positionedRows(segments).map(row => ({ page: 1, text: row.map(({ text }) => text).join(' ') }))
  return { lines, segments }
}

/** What stands in the fields that were read; `?` where a person decides. */
const told = ({ fields }: DocumentReview) =>
  Object.fromEntries(
    Object.entries(fields)
      .filter(([, { status }]) => status !== 'missing')
      .map(([name, { status, value }]) => [name, status === 'ambiguous' ? '?' : value]),
  )

const laidOut = (text: string) => {
  const { lines, segments } = page(text)
  return reviewScannedDocument(lines, segments)
}

const INVOICE = `
Rowan Garden Care Ltd
14 Orchard Lane
York YO1 7AB

TAX INVOICE

Bill to:                                             Invoice number      INV-0042
Acme Trading Ltd                                     Invoice date        05/04/2024
12 High Street                                       Due date            05/05/2024
Leeds LS1 4AB

Description                                          VAT                 Amount
Hedge cutting                                        VAT 20%             £100.00
both sides of the drive
Fence repair                                         VAT 20%             £50.00

Subtotal                                                                 £150.00
VAT                                                                      £30.00
Total                                                                    £180.00`

test('an invoice in columns is read as a person reads it', () => {
  const review = laidOut(INVOICE)
  assert.deepEqual(told(review), {
    reference: 'INV-0042',
    issuedOn: '2024-04-05',
    dueOn: '2024-05-05',
    customer: 'Acme Trading Ltd',
    customerAddress: '12 High Street, Leeds LS1 4AB',
    netPence: 15_000,
    vatPence: 3000,
    totalPence: 18_000,
    supplier: 'Rowan Garden Care Ltd',
  })
  assert.deepEqual([review.documentKind, review.warnings], ['invoice', []])
  assert.deepEqual(
    review.lineItems?.map(({ description, amountPence }) => [description, amountPence]),
    [
      ['Hedge cutting VAT 20% · both sides of the drive', 10_000],
      ['Fence repair VAT 20%', 5000],
    ],
  )
})

test('a date in figures is a person’s matter where the document may be American', () => {
  const issued = (text: string) => told(laidOut(text))['issuedOn']
  assert.equal(issued(`${INVOICE}\n\nDate format: MM/DD/YYYY`), '?')
  assert.equal(issued(`${INVOICE}\n\nSeller country: Canada`), '?')
  assert.equal(issued(INVOICE.replace('York YO1 7AB', 'Springfield')), '?')
  assert.equal(issued(INVOICE.replace('05/05/2024', '04/25/2024')), '?')
  assert.equal(issued(INVOICE.replace('05/04/2024', '5 Apr 2024')), '2024-04-05')
})

/** The kind of a document that is only lines, its fields, and what to look at. */
const plain = (text: string) => {
  const review = reviewScannedDocument(text.split(' / ').map(text => ({ page: 1, text })))
  return [review.documentKind, told(review), review.warnings] as const
}

test('what doesn’t agree is left to a person', () => {
  const cases: [text: string, fields: object, warnings: string[]][] = [
    ['Invoice number: A-1 / Customer: Acme Ltd Invoice number 55', { reference: 'A-1', customer: '?' }, ['check_document_identity']],
    [
      'Invoice no. 7 / Customer first name: Jane / Customer surname: Smith',
      { reference: '7', customer: 'Jane Smith', customerFirstName: 'Jane', customerLastName: 'Smith' },
      [],
    ],
    [
      'Invoice no. 7 / Net £100.00 / VAT £20.00 / Total £110.00',
      { reference: '7', netPence: 10_000, vatPence: 2000, totalPence: 11_000 },
      ['totals_do_not_reconcile'],
    ],
    ['Invoice no. 7 / Due date: Upon receipt', { reference: '7' }, []],
    ['Invoice no. 7 / Invoice date: 5 May 2024 / Due date: 4 May 2024', { reference: '7', issuedOn: '2024-05-05', dueOn: '?' }, []],
    ['Invoice no. 7 / Currency: USD', { reference: '7' }, ['non_sterling_currency']],
    ['Invoice / Date: 5 May 2024 / Order date 1 May 2024 / Invoice no. 7', { reference: '7' }, []],
    ['Invoice / Date: 5 May 2024 / Invoice no. 7', { reference: '7', issuedOn: '2024-05-05' }, []],
  ]
  for (const [text, fields, warnings] of cases) assert.deepEqual(plain(text), ['invoice', fields, warnings], text)
})

test('each document is taken for what it is, and of private ones nothing is kept', () => {
  const till = 'Corner Store / Till 3 Transaction 004512 / Total £12.50'
  const bank = 'Account statement / Account number 1 / Date Money in Money out Balance'
  const cases: [text: string, kind: string, fields?: object][] = [
    [`${till} / Card payment £12.50`, 'receipt', { reference: '004512', totalPence: 1250 }],
    [`${till} / Card payment £12.00`, 'unknown', { totalPence: 1250 }],
    [
      'Corner Store / Receipt no. 9 / Date: 5 May 2024 / Total £5.00',
      'receipt',
      { reference: '9', issuedOn: '2024-05-05', supplier: 'Corner Store', totalPence: 500 },
    ],
    ['REFUND RECEIPT / Total £5.00', 'unknown'],
    ['Payslip for May 2024 / Total £5.00', 'payroll'],
    ['Payslip / Passport', 'unknown'],
    ['VAT credit note CN-12 / Invoice no. 7', 'credit-note'],
    ['Invoice no. 7 / Credit note terms', 'invoice', { reference: '7' }],
    ['Invoice no. 7 / Credit note notes', 'invoice', { reference: '7' }],
    [bank, 'bank'],
    ['Account statement / Account number 1', 'account-statement'],
    [`${'A line / '.repeat(11)}Quotation`, 'quote'],
    [`${'A line / '.repeat(12)}Quotation`, 'unknown'],
    ['Employee details / Name', 'payroll'],
  ]
  for (const [text, kind, fields = {}] of cases) assert.deepEqual(plain(text).slice(0, 2), [kind, fields], text)
  const other = reviewScannedDocument([
    { page: 1, text: 'Invoice' },
    { page: 2, text: 'Passport' },
  ])
  assert.equal(other.documentKind, 'identity')
})

test('a long line takes no longer than many short ones', () => {
  const line = 'invoice bill to '.repeat(6000)
  const start = performance.now()
  reviewScannedDocument([{ page: 1, text: `Customer: ${line}`.slice(0, 99_000) }])
  reviewScannedDocument([{ page: 1, text: `Customer: x${' '.repeat(99_000)}y` }])
  assert.ok(performance.now() - start < 2000)
  assert.throws(() => reviewScannedDocument([{ page: 1, text: 'x'.repeat(100_001) }]), /^Error: PDF_TEXT_LIMIT$/)
  assert.throws(() => reviewScannedDocument([{ page: 13, text: 'x' }]), /^Error: INVOICE_LINE$/)
})
