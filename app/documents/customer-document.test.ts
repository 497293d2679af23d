import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, draft, setDay } from '../main/sample.fake.ts'
import type { DocumentInput } from '../records/documents/drafts.ts'
import { issue } from '../records/documents/issuing.ts'
import type { BusinessDocument, Company, Payment } from '../shared/records.ts'
import { invoiceHTML } from './customer-document.ts'
import { filename } from './filename.ts'

const SIGNS: Record<string, string> = { lt: '<', gt: '>', quot: '"', '#39': "'", amp: '&' }
const JPEG = `data:image/jpeg;base64,${Buffer.from('ffd8ffc0000b080001000101011100ffd9', 'hex').toString('base64')}`

/** What stands on the page, a line a paragraph, heading or cell. */
const read = (page: string) =>
  (page.split(/<body[^>]*>/)[1] ?? '')
    .replace(/<\/(?:p|h\d|t[dh]|div|footer|strong)>|<br>/g, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&(\w+|#39);/g, (_, name: string) => SIGNS[name] ?? '?')
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean)

const VAT = { vatRegistered: true, vatNumber: '123456789' }

function made({ company, input, issued = true }: { company?: Partial<Company>; input?: DocumentInput; issued?: boolean } = {}) {
  const records = business({ documentRendererVersion: 2, ...company })
  const document = draft(records, { supply: '2026-10-01', ...input })
  return issued ? issue(records, document.id) : document
}

const lines = (...rates: number[]) => rates.map(vat => ({ description: `At ${vat}`, quantity: 1.5, price: 10, vat, unit: 'hours' }))

test('a page names both sides, the work, what it costs and how to pay, in this order', () => {
  const company = {
    ...VAT,
    email: 'office@hill.example',
    phone: '0113 496 0000',
    website: 'hill.example',
    companyNumber: '01234567',
    terms: 'Thank you.',
    paymentMethods: [
      {
        id: 'a',
        label: 'Bank',
        type: 'bank',
        text: 'Quote the number',
        accountName: 'Hill',
        bankName: '',
        sortCode: '10-20-30',
        accountNumber: '',
      },
    ] satisfies Company['paymentMethods'],
    defaultPaymentMethodId: 'a',
  }
  const input = { lines: lines(20, 0, 5), reference: 'PO 1', notes: 'Keys\nare back', discountType: 'percent', discountValue: 10 }
  assert.deepEqual(
    read(invoiceHTML(made({ company, input, issued: false }))),
    [
      'DRAFT — NOT A VALID VAT INVOICE',
      ['Hill Plumbing Ltd', '1 Hill Street, Leeds', 'office@hill.example · 0113 496 0000', 'hill.example'],
      ['Company number: 01234567', 'VAT registration: 123456789'],
      ['VAT INVOICE', 'DRAFT', 'DRAFT — not issued'],
      ['Bill to', 'Acme Ltd', '2 Dale Road, York'],
      ['Invoice and supply date: 2026-10-01', 'Due date: 2026-10-31', 'Reference: PO 1'],
      ['Description', 'Qty / unit', 'Unit price', 'VAT', 'Net amount'],
      ['At 20', '1.5 hrs', '£10.00', '20%', '£13.50'],
      ['At 0', '1.5 hrs', '£10.00', '0%', '£13.50'],
      ['At 5', '1.5 hrs', '£10.00', '5%', '£13.50'],
      ['Discount applied: 10%', 'Subtotal (after discount): £40.50'],
      ['VAT 0% on £13.50: £0.00', 'VAT 5% on £13.50: £0.68', 'VAT 20% on £13.50: £2.70', 'Total VAT: £3.38', 'Total: £43.88'],
      ['Keys', 'are back'],
      ['Payment details & terms', 'Bank', 'Account name: Hill', 'Sort code: 10-20-30', 'Quote the number', 'Thank you.'],
      'Hill Plumbing Ltd · Draft · GBP',
    ].flat(),
  )
})

test('each kind and state of a document says what it is, and nothing that only others say', () => {
  const paid = (date: string, amount: number) => ({ payments: [{ date, amount } as Payment] })
  const older = { supplyCaptionVersion: undefined, showSupplyDate: undefined }
  const sole = { businessType: 'sole', soleTraderName: 'Ann Hill', companyNumber: '1' } as const
  const cases: [what: string, document: Parameters<typeof made>[0], later: object, shown: string[], notShown?: RegExp][] = [
    [
      'a quotation',
      { input: { kind: 'quote', supply: '2026-10-09' }, company: VAT },
      {},
      ['QUOTATION', 'Prepared for', 'Date: 2026-10-01', 'Valid until: 2026-10-31', 'VAT 20% on £100.00: £20.00', 'Payment details & terms'],
      /supply|Balance|Payments|Total VAT|VALID/,
    ],
    [
      'a supply date that the user wants to show',
      { input: { showSupplyDate: true } },
      {},
      ['Date: 2026-10-01', 'Date of service / supply: 2026-10-01'],
    ],
    [
      'another supply date',
      { input: { supply: '2026-09-30' }, company: VAT },
      {},
      ['Date of service / supply (VAT tax point): 2026-09-30'],
    ],
    ['an invoice from before supply dates had a choice', {}, older, ['Date: 2026-10-01', 'Supply / tax point: 2026-10-01']],
    [
      'an invoice from before VAT was summed up',
      { company: VAT },
      { printVatTotal: undefined },
      ['VAT 20% on £100.00: £20.00'],
      /Total VAT/,
    ],
    ['a discount of nothing, in pounds', { input: { discountType: 'amount', discountValue: 0 } }, {}, ['Discount applied: £0.00']],
    [
      'no discount',
      { input: { discountType: 'percent', discountValue: 0 } },
      {},
      ['Subtotal (after discount): £100.00'],
      /Discount applied|VAT/,
    ],
    [
      'a credit note',
      { company: VAT },
      { creditNote: true },
      ['CREDIT NOTE', 'Credit amount: £120.00', 'Credit against the original invoice. No payment is due on this credit note.'],
      /Due date|Payment details|Payments recorded|Balance|Total VAT/,
    ],
    [
      'a cancelled invoice',
      {},
      { archived: true, ...paid('2026-10-02', 4000) },
      ['CANCELLED — retained for history', 'Payments recorded: £40.00', 'Balance due: £0.00'],
    ],
    ['a corrected invoice', {}, { revision: 2, correctedAt: '2026-10-09T23:30:00.000Z' }, ['Corrected version 2 · 2026-10-09']],
    ['money that comes tomorrow', {}, paid('2026-10-16', 4000), ['Payments recorded: £0.00', 'Balance due: £100.00']],
    ['an invoice in the trash', {}, { deletedAt: '2026-10-14T10:00:00.000Z' }, ['Balance due: £0.00']],
    [
      'a sole trader without a trading name',
      { company: { ...sole, name: '' } },
      {},
      ['Ann Hill', 'Ann Hill · INV-00001 · GBP'],
      /Sole trader|Company number/,
    ],
    ['a sole trader with a trading name', { company: sole }, {}, ['Hill Plumbing Ltd', 'Sole trader: Ann Hill'], /Company number/],
    [
      'one line with a day',
      { input: { lines: [{ ...lines(0)[0], workDate: '2026-09-29' }, ...lines(0)] } },
      {},
      ['Work date', '2026-09-29', '—'],
    ],
    [
      'a line from before prices were kept in pence and lines had units',
      {},
      { lines: [{ description: 'Old work', quantity: 2, price: 10.5, vat: 0, net: 2100, tax: 0, total: 2100 }] },
      ['Old work', '2', '£10.50', '£21.00'],
    ],
    ['an invoice that has lost its address', {}, { client: { name: 'Acme' } }, ['INCOMPLETE INVOICE RECORD — REQUIRED DETAILS MISSING']],
    ['a photo from before photos were private', { input: { workPhoto: JPEG } }, { printWorkPhoto: undefined }, ['Work photo']],
    ['a photo of the work', { input: { workPhoto: JPEG } }, {}, [], /Work photo/],
    ['a photo on a draft', { input: { workPhoto: JPEG }, issued: false }, {}, [], /Work photo/],
  ]
  for (const [what, made_, later, shown, notShown] of cases) {
    const page = read(invoiceHTML({ ...made(made_), ...later }))
    for (const line of shown) assert.ok(page.includes(line), `${what}: no "${line}" in\n${page.join('\n')}`)
    if (notShown) assert.doesNotMatch(page.join('\n'), notShown, what)
  }
})

test('nothing that somebody typed becomes markup or style', () => {
  const hostile = `</title></style><script>alert("'&amp;$&")</script>`
  const image = `data:image/png;base64,AAAA"><script>`
  const texts = { name: hostile, address: hostile, terms: hostile, bank: hostile, soleTraderName: hostile, website: `x.example/${hostile}` }
  const document = made({ company: VAT, input: { notes: hostile, reference: hostile, lines: [{ ...lines(20)[0], description: hostile }] } })
  const company = {
    ...document.company,
    ...texts,
    logo: image,
    color: 'red;}',
    documentStyle: '"><script>' as never,
    logoPosition: image as never,
  }
  for (const documentRendererVersion of [2, 1]) {
    const page = invoiceHTML({
      ...document,
      number: hostile,
      client: { ...document.client, name: hostile },
      company: { ...company, documentRendererVersion },
    })
    assert.doesNotMatch(page, /<script|<img|red;/)
    assert.equal(read(page).filter(line => line === hostile).length, 8, 'all of it is shown as it was typed')
  }
})

test('websites are links where a browser would open them', () => {
  const link = (website: string) =>
    /<p>(?:<a href="([^"]*)">)?([^<]*x\.example[^<]*)</.exec(invoiceHTML(made({ company: { website } })))?.slice(1)
  assert.deepEqual(link('x.example/a b'), ['https://x.example/a%20b', 'x.example/a b'])
  assert.deepEqual(link(' HTTP://x.example '), ['http://x.example/', 'x.example'])
  assert.deepEqual(link('https://ann:secret@x.example'), [undefined, 'ann:secret@x.example'])
})

test('template, accent and logo are those of the document; what was issued before there were any stays plain', () => {
  const logo = 'data:image/png;base64,AAAA'
  const styled = {
    documentStyle: 'bold',
    documentDensity: 'compact',
    logoPosition: 'centre',
    color: '#112233',
    website: 'https://x.example',
  } as const
  const page = (company: Partial<Company>) => invoiceHTML(made({ company: { logo, ...company } }))
  const current = page(styled)
  for (const part of ['data-template="bold"', 'data-density="compact"', 'data-position="centre"', '--accent:#112233'])
    assert.ok(current.includes(part))
  const widths = [40, 60, 320, 400].map(logoWidth => /width:(\d+)px/.exec(page({ logoWidth }))?.[1])
  assert.deepEqual(widths, ['130', '60', '320', '130'])

  const old = made({ company: { logo, ...styled } })
  const issued = (more: Partial<Company>, state = {}) =>
    ({ ...old, ...state, company: { ...old.company, ...more, documentRendererVersion: 1 } }) as BusinessDocument
  assert.equal(
    invoiceHTML(issued({})),
    invoiceHTML(issued({ documentStyle: 'classic', documentDensity: 'comfortable', logoPosition: 'left' })),
  )
  assert.ok(read(invoiceHTML(issued({}))).includes('https://x.example'))
  assert.ok(read(invoiceHTML(issued({}, { deletedAt: '2026-10-14T10:00:00.000Z' }))).includes('Balance due: £100.00'))
  assert.ok(read(invoiceHTML(issued({}, { archived: true }))).includes('Balance due: £0.00'))
})

test('a PDF is named after its number, a draft after client and day, without what a disk refuses', () => {
  setDay('2026-10-15')
  const name = (more: object) =>
    filename({ id: '0123456789', number: null, date: '2026-10-15', client: { name: 'A/B: "C"?' }, ...more } as BusinessDocument)
  assert.equal(name({ number: 'INV-00001' }), 'INV-00001.pdf')
  assert.equal(name({}), 'Draft-A_B_ _C__-2026-10-15-01234567.pdf')
  assert.equal(name({ client: { name: '' } }), 'Draft-0123456789.pdf')
  assert.equal(name({ number: 'INV\n1. .' }), 'INV_1.pdf')
  assert.equal(name({ client: { name: `${'x'.repeat(113)}😀` } }), `Draft-${'x'.repeat(113)}.pdf`)
})
