import assert from 'node:assert/strict'
import { test } from 'node:test'
import { pdf, typed } from '../pdf/pdf.fake.ts'
import type { DocumentReview } from '../shared/document-preview.ts'
import { laidOut, lines } from './page.fake.ts'
import { propose } from './pdf.ts'
import { reviewScannedDocument } from './review.ts'

const review = (...texts: string[]) => reviewScannedDocument(lines(...texts), [])
/** The values that were read, and `?` for those that a person must look at. */
const values = ({ fields }: DocumentReview) =>
  Object.fromEntries(Object.entries(fields).flatMap(([name, { status, value }]) => (status === 'missing' ? [] : [[name, value ?? '?']])))

test('fields are read by their labels, or left open', () => {
  const cases: [texts: string[], expected: Record<string, unknown>, warnings?: string[]][] = [
    [['Invoice No. 1042', 'Invoice number: 1042'], { reference: '1042' }],
    [['Invoice number: A-1', 'Invoice number: A-2'], { reference: '?' }, ['check_document_identity']],
    // What stands beside the label of a number and is none
    [['Invoice number Date'], { reference: '?' }, ['check_document_identity']],
    [['Invoice number 05/03/2024'], { reference: '?' }, ['check_document_identity']],
    [['Invoice number YO17AB'], { reference: '?' }, ['check_document_identity']],
    [['Invoice: 1042', 'Invoice 1042', 'Invoice no.1042'], {}],
    [
      ['Invoice #A12', 'Bill to: Jane Smith', 'Issued on 5 March 2024'],
      { reference: 'A12', customer: 'Jane Smith', issuedOn: '2024-03-05' },
    ],
    [['Invoice #1', 'Bill to Jane Smith', 'Customer address: 1 High St'], { reference: '1', customerAddress: '1 High St' }],
    [['Invoice #1', 'Customer: SUN001'], { reference: '1', customer: '?' }, ['check_document_identity']],
    [['Customer: Acme Ltd Invoice number 55'], { customer: '?' }, ['check_document_identity']],
    // From the next column
    [['Invoice #1', 'Customer: Job date 5 May 2024'], { reference: '1', customer: '?' }, ['check_document_identity']],
    [
      ['Customer first name: Jane', 'Customer surname: Smith'],
      { customerFirstName: 'Jane', customerLastName: 'Smith', customer: 'Jane Smith' },
    ],
    [
      ['Customer first name: Jane', 'Customer surname: Smith', 'Customer: J Smith'],
      { customerFirstName: 'Jane', customerLastName: 'Smith', customer: '?' },
      ['check_document_identity'],
    ],
    [
      ['Customer first name: Jane', '2| Customer surname: Smith'],
      { customerFirstName: 'Jane', customerLastName: 'Smith', customer: '?' },
      ['check_document_identity'],
    ],
    // Which is the month?
    [['Invoice #1', 'Invoice date: 04/05/2024'], { reference: '1', issuedOn: '?' }],
    [['Invoice #1', 'Invoice date: 5-Sept-2024', 'Due date: Upon receipt'], { reference: '1', issuedOn: '2024-09-05' }],
    [['Invoice #1', 'Invoice date: 5 May 2024', 'Due date: 4 May 2024'], { reference: '1', issuedOn: '2024-05-05', dueOn: '?' }],
    [['Invoice #1', 'Payment due by 5 May 2024.'], { reference: '1', dueOn: '2024-05-05' }],
    [['Invoice #1', 'Payment due within 14 days. Thank you.'], { reference: '1' }],
    [['Invoice #1', 'Pay by bank transfer', 'Pay by: BACS'], { reference: '1' }],
    [['Invoice #1', 'Payment due: 14 days', 'Due date: 5 May 2024'], { reference: '1', dueOn: '2024-05-05' }],
    [['Invoice no. 1', 'Date: 5 May 2024'], { reference: '1', issuedOn: '2024-05-05' }],
    [['Invoice no. 1', 'Order no. 7', 'Date: 5 May 2024'], { reference: '1' }],
    [['Invoice no. 1', 'Wedding of Jane and Tom', 'Date: 5 May 2024'], { reference: '1' }],
  ]
  for (const [texts, expected, warnings = []] of cases) {
    const read = review(...texts)
    assert.deepEqual(values(read), expected, texts.join(' / '))
    assert.deepEqual(read.warnings, warnings, texts.join(' / '))
  }
})

test('amounts are what their labels say only where they add up', () => {
  const cases: [texts: string[], expected: [net?: unknown, vat?: unknown, total?: unknown], warned?: boolean][] = [
    [
      ['Net £100.00', 'VAT £20.00', 'Total £120.00'],
      [10000, 2000, 12000],
    ],
    // A subtotal that holds the VAT, or lacks the delivery
    [['Subtotal £120.00', 'VAT £20.00', 'Total £120.00'], ['?', 2000, 12000], true],
    [['Subtotal £100.00', 'Delivery £5.00', 'VAT £21.00', 'Total £126.00'], ['?', 2100, 12600], true],
    [
      ['Subtotal £150.00', 'Discount 20% £30.00', 'VAT £24.00', 'Total £144.00'],
      [undefined, 2400, 14400],
    ],
    [
      ['Subtotal £120.00', 'Total £120.00', 'Total includes 20% VAT'],
      ['?', undefined, 12000],
    ],
    // VAT on top of what is called the total
    [
      ['Total £100.00', 'VAT £20.00', 'Amount due £120.00'],
      [10000, 2000, 12000],
    ],
    [
      ['Total £100.00', 'VAT £20.00', 'To transfer: £120.00'],
      [undefined, 2000, '?'],
    ],
    [
      ['Total £100.00', 'Amount due £120.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Subtotal £100.00', 'Tax £20.00', 'Total £120.00'],
      [10000, 2000, 12000],
    ],
    [
      ['Labour £100.00', 'Tax £20.00', 'Total £100.00'],
      [undefined, '?', 10000],
    ],
    [
      ['Net 100.00', 'VAT 20.00', 'To pay £120.00'],
      [10000, 2000, 12000],
    ],
    // Of apples, not of pounds
    [
      ['Apples 12.50 £25.00', 'Pears 10.00 £30.00', 'Total 22.50', 'To pay £55.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Apples £25.00', 'Pears £30.00', 'Total 55.00'],
      [undefined, undefined, 5500],
    ],
    // Something was paid, or is left from before
    [
      ['Total £120.00', 'Deposit £20.00', 'Amount due £100.00'],
      [undefined, undefined, 12000],
    ],
    [
      ['Total £120.00', 'Deposit £20.00', 'Balance £100.00'],
      [undefined, undefined, 12000],
    ],
    [
      ['Total £120.00', 'Deposit £60.00', 'Balance £60.00'],
      [undefined, undefined, 12000],
    ],
    [
      ['Total £120.00', 'Deposit £20.00', 'Second payment £30.00', 'Balance £70.00'],
      [undefined, undefined, 12000],
    ],
    [
      ['Total £120.00', 'Deposit £20.00', 'Balance due on completion £100.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Total £120.00', 'Deposit -£20.00'],
      [undefined, undefined, 12000],
    ],
    [
      ['Total £120.00', 'Payable by two monthly instalments of £60.00'],
      [undefined, undefined, 12000],
    ],
    [
      ['Wedding cake, balance outstanding £120.00', 'Total £120.00'],
      [undefined, undefined, 12000],
    ],
    [
      ['Deposit paid £20.00', 'Amount due £100.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Invoice total £120.00', 'Previous balance £30.00', 'Balance due £150.00'],
      [undefined, undefined, 12000],
    ],
    [['Amount due £100.00'], [undefined, undefined, 10000]],
    [
      ['Amount due £100.00', 'Paid £0.00', 'Late payments incur a fee of £40.00'],
      [undefined, undefined, 10000],
    ],
    [
      ['Hedge £100.00', 'Less 10% discount -£10.00', 'Total due £90.00', 'A fee of £40.00 may be charged if paid late'],
      [undefined, undefined, 9000],
    ],
    // The sum goes on below the total
    [
      ['Total £150.00', 'Less 10% discount £15.00', 'Amount due £135.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Total £150.00', 'Plus VAT £30.00', 'Payable £180.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Total £150.00', 'Discount if paid within 7 days £15.00', 'Pay only £135.00'],
      [undefined, undefined, 15000],
    ],
    // Only a part of it is asked for, or more than this invoice charges
    [
      ['Total £240.00', 'First payment, due now £120.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Total £240.00', '50% due now £120.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Total £240.00', 'Less deposit, invoice 12 £120.00', 'To pay £120.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Total £240.00', 'Stage 1 – 30% £72.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Total £240.00', 'Payment 1 of 3 £80.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Total £240.00', '30% paid on booking £72.00', 'Balance £168.00'],
      [undefined, undefined, 24000],
    ],
    [
      ['Total £240.00', 'Less invoice 12 £120.00', 'To pay £120.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Total £240.00', 'Late payment of invoices costs £40.00'],
      [undefined, undefined, 24000],
    ],
    [
      ['Lessons £120.00', 'Carried over from May', '1 × £60.00', 'Total £180.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Lessons £120.00', 'Carried forward £120.00', 'Brought forward from page 1 £120.00', 'Books £60.00', 'Total £180.00'],
      [undefined, undefined, 18000],
    ],
    // What was paid before is a part of what was charged
    [
      ['Patio £240.00', 'Less deposit -£120.00', 'Total £120.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Patio £240.00', 'Deposit paid £120.00', 'Total £120.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Processing payments received £60.00', 'Deposit for patio £60.00', 'Discount -£10.00', 'Total £110.00'],
      [undefined, undefined, 11000],
    ],
    // The sums float, so they were printed first
    [
      ['Total £180.00', 'Description Amount', 'Lessons £120.00', 'Unpaid from May £60.00'],
      [undefined, undefined, '?'],
    ],
    [
      ['Cottage £120.00', 'Total £120.00', 'A deposit of £50.00 is held', 'and given back'],
      [undefined, undefined, 12000],
    ],
    // Several rates, of which only the sum fits
    [
      ['Subtotal £300.00', 'VAT 20% £33.33', 'VAT 5% £6.67', 'Total £340.00'],
      [30000, 4000, 34000],
    ],
    [['Net £130.00', 'Total £120.00'], ['?', undefined, 12000], true],
  ]
  for (const [texts, [netPence, vatPence, totalPence], warned = false] of cases) {
    const read = review('Invoice #1', ...texts)
    const expected = { netPence, vatPence, totalPence }
    const { netPence: net, vatPence: vat, totalPence: total } = values(read)
    assert.deepEqual({ netPence: net, vatPence: vat, totalPence: total }, expected, texts.join(' / '))
    assert.deepEqual(read.warnings, warned ? ['totals_do_not_reconcile'] : [], texts.join(' / '))
  }
})

test('earlier debts, money kept back and VAT on top are told from work and remarks that sound like them', () => {
  const above = {
    '?': `Balance brought forward, Carried over from May, Carried from May, B/fwd, Opening balance, Balance from May, Previous invoice, Arrears,
      Still unpaid from May, Missed payment, April (not yet paid), Owed since May, Overdue, April balance, April (still open), Unpaid from May –,
      Invoice 1041, Inv. no. A-17, May invoice, From last time, Carried over, Unpaid lessons from April, Shortfall in April, Tax deducted 20%,
      CIS 20%, Less CIS tax, Less CIS deducted: see statement, CIS deduction: see statement -, 20% CIS, Tax deducted (CIS), Less tax, Retention 5%`,
    12000: `Invoice processing, Invoice 14 customers, Visit brought forward to Monday, Copies of previous invoices, Cleaning in arrears, Unpaid leave cover, Missed lesson,
      Outstanding repairs, Outstanding decorating, Chase overdue invoices for May, CIS return for May, Payroll and CIS, Tax return, Customer retention,
      CIS deduction statements, CIS tax refund claim, Retention 2 of 3 released, Balance from quote 117,
      Invoices not paid within 30 days: late fee, Overdue invoices are charged`,
  }
  const below = {
    '?': 'All prices exclude VAT., Our rates are subject to VAT., Figures are net of VAT., VAT will be added.',
    12000: `Prices include VAT., We are not VAT registered. Prices exclude VAT., No VAT is charged. Rates exclude VAT.,
      I don’t charge VAT. Prices exclude VAT., Prices are not subject to VAT., Our rates are plus VAT where applicable.`,
  }
  const total = (...texts: string[]) => String(values(review('Invoice #1', 'Lessons £60.00', ...texts))['totalPence'])
  for (const [expected, lines] of Object.entries(above)) {
    for (const line of lines.split(/,\s+/)) assert.equal(total(`${line} £60.00`, 'Total £120.00'), expected, line)
  }
  for (const [expected, lines] of Object.entries(below)) {
    for (const line of lines.split(/,\s+/)) assert.equal(total('Lessons £60.00', 'Total £120.00', line), expected, line)
  }
})

test('an invoice in whole pounds is read, but no rate beside other prices', () => {
  const total = (...texts: string[]) => values(review('Invoice no. 7', ...texts))['totalPence']
  assert.equal(total('Total £1,240'), 124_000)
  assert.equal(total('Hedge £240.00', 'Total £30 per hour'), '?')
  assert.equal(total('Deposit £50', 'Amount due £190'), '?')
  assert.equal(total('Total £200', 'VAT £40', 'Amount due £240'), 24_000)
  assert.equal(total('Total 240'), undefined)
})

test('a document that is none of ours is recognised by its kind, and nothing of it is kept', () => {
  const bank = ['Account number 12345678', 'Date Details', 'Money in Money out', 'Balance']
  const top = Array.from({ length: 11 }, (_, i) => `Line ${i}`)
  const cases: [kind: string, ...texts: string[]][] = [
    ['identity', 'Invoice number: 1', '2| Passport'],
    ['payroll', 'Payslip for May 2024'],
    ['invoice', 'Payslips', 'Invoice number: 1'],
    ['unknown', 'Payslip', 'Passport'],
    ['credit-note', 'VAT credit note CN-12'],
    ['unknown', 'Credit note terms'],
    ['credit-note', 'Credit invoice', 'Invoice number: 1'],
    ['proforma', 'Pro-forma invoice'],
    ['proforma', 'PRO FORMA INVOICE PF-12', 'Invoice number: PF-12'],
    ['quote', ...top, 'Quotation'],
    ['unknown', ...top, 'Line 12', 'Quotation'],
    ['account-statement', 'Account statement'],
    ['bank', 'Account statement', ...bank],
    ['identity', 'National Insurance number letter'],
    ['payroll', 'Employee details', 'Total £12.00'],
    ['purchase-order', 'Purchase order', 'Invoice number: 1'],
    // The order that an invoice answers
    ['invoice', 'Invoice', 'Invoice number: 1', 'Purchase order', '45001234'],
  ]
  for (const [kind, ...texts] of cases) {
    const read = review(...texts)
    assert.equal(read.documentKind, kind, texts.join(' / '))
    if (read.documentType === 'other') assert.deepEqual(values(read), {}, kind)
  }
  const refund = review('REFUND RECEIPT', 'Receipt number: 5', 'Total £12.00')
  assert.deepEqual([refund.documentKind, values(refund), refund.warnings], ['unknown', {}, ['receipt_adjustment_needs_review']])
})

test('a receipt has its own number and date, also where it has no title', () => {
  const titled = review('Corner Shop', 'Receipt no. 88', 'Date: 13/03/2024', 'Total £5.00', 'Printer paper')
  assert.deepEqual(values(titled), { reference: '88', issuedOn: '2024-03-13', totalPence: 500, supplier: 'Corner Shop' })
  assert.equal(titled.category?.value, 'supplies')
  const till = ['Till 3 Transaction 004512', 'Total £12.50']
  assert.deepEqual(
    [review(...till, 'Card payment £12.50').documentType, review(...till, 'Card payment £12.00').documentType],
    ['receipt', 'other'],
  )
  const both = review('Invoice', 'Invoice number: 5', 'Receipt')
  assert.deepEqual([both.documentType, both.warnings], ['other', ['check_document_identity']])
})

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

const reviewPage = (page: string) => {
  const { lines, segments } = laidOut(page)
  return reviewScannedDocument(lines, segments)
}

test('an invoice in columns is read as a person reads it', () => {
  const read = reviewPage(INVOICE)
  assert.deepEqual(values(read), {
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
  assert.deepEqual([read.documentKind, read.warnings], ['invoice', []])
  const wrapped = reviewPage(INVOICE.replace('Leeds LS1 4AB\n', 'Stoke on\nTrent\nST4 1AB\n'))
  assert.equal(wrapped.fields.customerAddress.value, '12 High Street, Stoke on Trent, ST4 1AB')
  const underLogo = reviewPage(INVOICE.replace('Rowan Garden Care Ltd', 'The Old Mill'))
  assert.equal(underLogo.fields.supplier.status, 'missing')
  assert.deepEqual(
    read.lineItems?.map(({ description, amountPence }) => [description, amountPence]),
    [
      ['Hedge cutting VAT 20% · both sides of the drive', 10_000],
      ['Fence repair VAT 20%', 5000],
    ],
  )
})

test('the title of an invoice may hold its number', () => {
  const titled = (title: string, page = INVOICE) =>
    reviewPage(page.replace('TAX INVOICE', title).replace('Invoice number      INV-0042', '').replace('Invoice date ', 'Date'))
  const numbers = {
    'Invoice 1042': '1042',
    'VAT INVOICE: 77/25': '77/25',
    'Invoice - MO-118': 'MO-118',
    // What it is for
    'Invoice 2025': undefined,
    'Invoice 30/06': undefined,
    'Invoice 30/06/2025': undefined,
    'Invoice June': undefined,
    'Invoice 2 of 12': undefined,
  }
  for (const [title, number] of Object.entries(numbers)) {
    const read = titled(title)
    assert.deepEqual([read.documentKind, values(read)['reference']], [number ? 'invoice' : 'unknown', number], title)
  }
  assert.equal(values(titled('Invoice 1042'))['issuedOn'], '2024-04-05')
  const wedding = INVOICE.replace('Due date            05/05/2024', '').replace(
    'York YO1 7AB',
    'York YO1 7AB                                         Wedding at the Old Mill',
  )
  assert.equal(values(titled('Invoice 1042', wedding))['issuedOn'], undefined)

  assert.equal(values(titled('Invoice 1042', wedding.replace('Wedding at', 'Also at')))['issuedOn'], '2024-04-05')

  // Papers about an invoice, or several
  for (const other of ['Dear Mrs Patel', 'Payment reminder', 'Invoice 1041', 'Receipt']) {
    assert.notEqual(titled('Invoice 1042', INVOICE.replace('York YO1 7AB', other)).documentType, 'invoice', other)
  }
  const paid = 'Acme Trading Ltd\n\nDate: 3 May 2024\n\nWe have paid\n\nInvoice 1042\n\nTotal £180.00'
  assert.equal(reviewPage(paid).documentKind, 'unknown')
})

test('an invoice from a book of forms is read', () => {
  const form = `
                                                     INVOICE
To: Mr R Evans                                       No. 2094
18 Hill Street                                       Date 12 February 2025
Conwy LL32 8NU

Details                                                                        £
Boiler service                                                                 120.00

Total                                                                          £120.00`
  assert.deepEqual(values(reviewPage(form)), {
    reference: '2094',
    issuedOn: '2025-02-12',
    customer: 'Mr R Evans',
    customerAddress: '18 Hill Street, Conwy LL32 8NU',
    totalPence: 12_000,
  })
  const ordered = values(reviewPage(form.replace('No. 2094', 'Order 88')))
  assert.deepEqual([ordered['reference'], ordered['issuedOn']], [undefined, undefined])
  const work = values(reviewPage(form.replace('Mr R Evans', 'Supply and fit').replace('Conwy LL32 8NU', '')))
  assert.equal(work['customer'], undefined)
})

test('a customer is found wherever name and address stand', () => {
  const items = `
Description                                                                    Amount
Safety statement                                                               £120.00

Total                                                                          £120.00

Statement on request`
  const pages = {
    'in the window of the envelope, named on the slip below': `
INVOICE                                    Invoice number           Rowan Garden Care
                                           1042                     14 Orchard Lane
    Jane Patel                             Invoice date             York YO1 7AB
    7 Elm Close                            5 April 2024
    Hereford HR2 6TR
${items}

To:  Rowan Garden Care                     Customer                 Jane Patel
     14 Orchard Lane                       Invoice number           1042
     York YO1 7AB                          Amount due               £120.00`,
    'beside it': `
INVOICE                                    Invoice number: 1042
                                           Invoice date: 5 April 2024
To:      Jane Patel
         7 Elm Close
         Hereford HR2 6TR
${items}`,
    'below a heading that shares its line': `
INVOICE                                    Invoice number: 1042

Bill to:                                   Date: 5 April 2024
Jane Patel                                 VAT no: GB123456782
7 Elm Close
Hereford HR2 6TR
${items}`,
    'beside number and date, under a title that shares its line': `
Rowan Garden Care                          SALES INVOICE
14 Orchard Lane
York YO1 7AB

Billed to                                  Invoice number: 1042
Jane Patel                                 Invoice date: 5 April 2024
7 Elm Close                                Terms: 30 days
Hereford HR2 6TR
${items}`,
    'beside a number in the title': `
Rowan Garden Care
14 Orchard Lane, York YO1 7AB

INVOICE TO:                                INVOICE #1042
Jane Patel                                 DATE: 5 April 2024
7 Elm Close
Hereford HR2 6TR
${items}`,
    'further below its heading, with number and date at the right margin': `
                                                                                     INVOICE
Rowan Garden Care                                                                    INV0042
14 Orchard Lane                                                                         DATE
York YO1 7AB                                                                    5 April 2024

Bill to

Jane Patel
7 Elm Close
Hereford HR2 6TR
${items}`,
    'beside a small table, under a title that shares its line with a telephone number': `
Rowan Garden Care
14 Orchard Lane, York YO1 7AB
01904 555 123                                             Tax Invoice

Bill to                                    Inv No.            Issued
Jane Patel                                 INV0042            5 April 2024
7 Elm Close
Hereford HR2 6TR
${items}`,
    'in a table, below a number without a label': `
INVOICE
INV0042

Billed to:                                 Invoice date:            Due date:
Jane Patel                                 5 April 2024             5 May 2024
7 Elm Close
Hereford HR2 6TR
${items}`,
  }
  for (const [where, page] of Object.entries(pages)) {
    const { reference = '', issuedOn, customer, customerAddress } = values(reviewPage(page))
    assert.deepEqual(
      [String(reference).slice(-2), issuedOn, customer, customerAddress],
      ['42', '2024-04-05', 'Jane Patel', '7 Elm Close, Hereford HR2 6TR'],
      where,
    )
  }
  const fitness = pages['below a heading that shares its line'].replace('Jane Patel', 'Total Fitness Ltd')
  assert.equal(values(reviewPage(fitness))['customer'], 'Total Fitness Ltd')
  const slip = `INVOICE\nInvoice number: 1042${items}\n\nTo:      Rowan Garden Care\n         14 Orchard Lane\n         York YO1 7AB`
  assert.equal(values(reviewPage(slip))['customer'], undefined)
})

test('the customer is named behind a label in bold, not below it', async () => {
  const page = typed(`
INVOICE
Rowan Garden Care Ltd
Bill to: Orchard Foods                  Invoice number: 1042
Riverside Mill                          Invoice date: 5 April 2024
Dock Road
Hull HU1 2BB

Description                             Amount
Hedge cutting                           £120.00
Total                                   £120.00`)
  // Another font begins a new text.
  const bold = page.flatMap(([x, y, text]) => {
    const end = text.indexOf(': ') + 1
    return end
      ? ([
          [x, y, text.slice(0, end), 9.1],
          [x + (end + 1) * 5.4, y, text.slice(end + 1)],
        ] as const)
      : ([[x, y, text]] as const)
  })
  for (const texts of [page, bold]) {
    const { customer, customerAddress, reference } = (await propose(pdf([texts]))).fields
    assert.deepEqual(
      [customer.value, customerAddress.value, reference.value],
      ['Orchard Foods', 'Riverside Mill, Dock Road, Hull HU1 2BB', '1042'],
    )
  }
})

test('what stands in the next column is no part of the customer’s name', () => {
  for (const beside of ['Harrow Joinery Ltd', 'Order 5512', 'Kitchen refit', 'Page 1 of 1', 'Job: Kitchen refit']) {
    const page = reviewPage(`
INVOICE                                 Invoice number: 1042
Customer: Tom Reed                      ${beside}
9 High Street                           14 Mill Lane
York YO1 7HH                            Leeds LS1 4AB

Description                             Amount
Hedge cutting                           £120.00
Total                                   £120.00`)
    const { customer, customerAddress } = values(page)
    assert.deepEqual([customer, customerAddress], ['Tom Reed', '9 High Street, York YO1 7HH'], beside)
  }
  const below = reviewPage(`
INVOICE                                 Invoice number: 1042
Bill to:                                Harrow Joinery Ltd
J. Patel t/a Patel Stores               14 Mill Lane
12 Mill Road                            Leeds LS1 4AB
Leeds LS6 2AA`)
  assert.equal(values(below)['customer'], undefined, 'a name that is for a person')
  const wrapped = reviewPage(`
INVOICE                                 Invoice number: 1042
Customer      Jane Patel
details       7 Elm Close
              Hereford HR2 6TR

Description                             Amount`)
  assert.notEqual(values(wrapped)['customer'], 'details')
})

test('whoever stands beside the customer is not the customer', () => {
  const customer = (heading: string, name: string) =>
    values(
      reviewPage(`
INVOICE                                 Invoice number: 1042
${heading.padEnd(39)} Rowan Garden Care
                                        14 Orchard Lane
${name.padEnd(39)} York YO1 7AB
7 Elm Close
Hereford HR2 6TR

Description                             Amount
Hedge cutting                           £120.00
Total                                   £120.00`),
    )['customer']
  for (const heading of ['BILL TO', 'To', 'Billing address', 'Customer details:']) {
    assert.deepEqual([customer(heading, 'Jane Patel'), customer(heading, 'Attn: Jane')], ['Jane Patel', undefined], heading)
  }
  // What sounds like another label
  assert.equal(customer('Customer:', 'Page & Daughters'), undefined)
  // A contact and the firm
  assert.equal(customer('BILL TO', 'Sam Pike, Wren Lettings'), undefined)
  assert.equal(values(review('Invoice #1', 'Bill to: FAO Jane Patel'))['customer'], '?')
  const columns = reviewPage(`
INVOICE
Invoice number: 1042

Customer:        Jane Patel             Rowan Garden Care
                 7 Elm Close            14 Orchard Lane
                 Hereford HR2 6TR       York YO1 7AB

Description                             Amount
Hedge cutting                           £120.00
Total                                   £120.00`)
  assert.equal(values(columns)['customer'], 'Jane Patel')
})

test('the seller beside the customer is known by the heading', () => {
  for (const heading of ['From:', 'Invoice from:']) {
    const { customer, supplier } = values(
      reviewPage(`
INVOICE
Invoice number: 1042

Invoice to:                             ${heading}
Jane Patel                              Rowan Garden Care
7 Elm Close                             14 Orchard Lane
Hereford HR2 6TR                        York YO1 7AB

Description                             Amount
Hedge cutting                           £120.00
Total                                   £120.00`),
    )
    assert.deepEqual([customer, supplier], ['Jane Patel', 'Rowan Garden Care'], heading)
  }
})

test('a name that fills its column is asked about: it may go on below, or be cut off', () => {
  const customer = (first: string, second: string) =>
    values(
      reviewPage(`
INVOICE
Invoice number: 1042

${first}
${second}
               7 Elm Close         14 Orchard Lane
               Hereford HR2 6TR    York YO1 7AB

Description                                                              Amount
Hedge cutting                                                            £120.00
Total                                                                    £120.00`),
    )['customer']
  const seller = 'Rowan Garden Care'
  assert.equal(customer(`Bill to:       Jane Patel          ${seller}`, '               Rose Cottage        The Yard'), 'Jane Patel')
  assert.equal(customer(`Bill to:       Old Post Office     ${seller}`, '               Stores              The Yard'), undefined)
  assert.equal(customer(`Bill to: The Old Post Office       ${seller}`, 'Stores                             The Yard'), undefined)
})

test('a customer with a number in the name is no address with its name below', () => {
  const customer = (first: string, last: string) =>
    values(
      reviewPage(`
INVOICE                                 Invoice number: 1042
Bill to:
${first}
12 High Street
Leeds LS1 4AB
${last}

Description                             Amount
Hedge cutting                           £120.00
Total                                   £120.00`),
    )['customer']
  for (const name of ['3 Rivers Brewery', 'Studio 54 Hair']) assert.equal(customer(name, 'United Kingdom'), undefined, name)
  assert.equal(customer('Flat 2', 'Jane Patel'), 'Jane Patel')
})

test('a heading is no value of the one before it, also where only a part of their row is a line of the file', () => {
  const { segments } = laidOut(`
INVOICE
Customer                                   Invoice #          Invoice date
Jane Patel                                 INV0042            5 April 2024
7 Elm Close
Hereford HR2 6TR

Description                                                                    Amount
Fence                                                                          £120.00`)
  const read = reviewScannedDocument(lines('INVOICE', 'Customer', 'Jane Patel', 'Invoice # Invoice date', 'INV0042 5 April 2024'), segments)
  assert.deepEqual([read.fields.reference.value, read.warnings], ['INV0042', []])
})

test('an earlier debt is asked about also where a file holds all labels first, and then all amounts', () => {
  const total = (page: string) => {
    const { segments } = laidOut(page)
    const isAmount = ({ text }: { text: string }) => Number(text.startsWith('£'))
    const texts = segments.toSorted((a, b) => isAmount(a) - isAmount(b)).map(({ text }) => text)
    return values(reviewScannedDocument(lines(...texts), segments))['totalPence']
  }
  assert.deepEqual([total(INVOICE), total(INVOICE.replace('Fence repair   ', 'Unpaid from May'))], [18_000, '?'])
})

test('a date in figures is read where the rest of the document tells its month', () => {
  const alone = INVOICE.replace('Due date            05/05/2024', '')
  const cases: [expected: string, page: string][] = [
    ['2024-04-05', alone],
    ['2024-04-05', alone.replace('05/04/2024', '5 Apr 2024')],
    // The seller may be anywhere.
    ['?', alone.replace('York YO1 7AB', 'Springfield')],
    ['?', `${alone}\n\nSeller country: Canada`],
    ['?', `${alone}\n\nDate format: MM/DD/YYYY`],
    ['?', `${alone}\n\nDelivered 04/25/2024`],
    ['2024-04-05', `${alone.replace('York YO1 7AB', 'Springfield')}\n\nDelivered 25/04/2024`],
    ['?', `${alone.replace('York YO1 7AB', 'Springfield')}\n\n25/04/2024, 10:15`],
    // Due after a month, or after a day?
    ['2024-04-05', INVOICE.replace('York YO1 7AB', 'Springfield')],
    ['?', INVOICE.replace('05/05/2024', '06/04/2024')],
  ]
  for (const [expected, page] of cases) assert.equal(values(reviewPage(page))['issuedOn'], expected, page)
})

test('only a date of the invoice itself is its date', () => {
  const cases = {
    'Date ': true,
    'Date issued ': true,
    'Date / tax point': true,
    'Date –': true,
    'Date printed': true,
    'Date(s) of work': false,
    'Date due ': false,
    'Date of visit': false,
    'Date paid ': false,
  }
  for (const [label, isOurs] of Object.entries(cases)) {
    const page = INVOICE.replace('Invoice date    ', label.padEnd(16)).replace('Due date            05/05/2024', '')
    assert.equal(values(reviewPage(page))['issuedOn'], isOurs ? '2024-04-05' : undefined, label)
  }
})

test('the day of what was sold is not the date of the invoice, also right below the title', () => {
  const page = reviewPage(`
Rowan Garden Care                       Invoice number: 1042

Invoice
Date              Details                                                Amount (£)
31.05.2024        Hedge cutting                                          120.00
                                                               Total     £120.00`)
  assert.equal(values(page)['issuedOn'], undefined)
})

test('a long line takes no longer than many short ones', () => {
  const long = ['Customer: x', 'Customer address: LS1 4AB', 'Reverse charge', 'VAT', 'Invoice #', 'Subtotal', 'Incl'].flatMap(label =>
    [' ', '1', 'a', 'a,', 'VAT 1.00 ', 'bill to '].map(part => label + part.repeat(90_000 / part.length) + 'y'),
  )
  const { user } = process.cpuUsage()
  for (const text of long) review('Invoice #1', text)
  assert.ok(process.cpuUsage().user - user < 2_000_000)
  assert.throws(() => review('x'.repeat(100_001)), /^Error: PDF_TEXT_LIMIT$/)
  assert.throws(() => review('13| x'), /^Error: INVOICE_LINE$/)
})
