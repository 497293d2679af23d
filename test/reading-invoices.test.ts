import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { after, before, test } from 'node:test'
import type { Browser, Page } from 'playwright-core'
import { invoiceHTML } from '../app/documents/customer-document.ts'
import { business, draft } from '../app/main/sample.fake.ts'
import { ocrRuntime } from '../app/recognition/ocr-runtime.ts'
import { textReader } from '../app/old-invoices/scan/text-reader.ts'
import { propose } from '../app/recognition/pdf.ts'
import { issue } from '../app/records/documents/issuing.ts'
import { reviewScannedDocument } from '../app/recognition/review.ts'
import type { DocumentReview } from '../app/shared/document-preview.ts'
import { makeRuntime } from '../tools/ocr-runtime.ts'
import { invoices } from './invoices.ts'
import { startPages } from './preview.ts'

let browser: Browser
let page: Page
before(async () => {
  browser = await startPages()
  page = await browser.newPage({ viewport: { width: 794, height: 1123 }, deviceScaleFactor: 2 })
})
after(() => browser.close())

const readOf = ({ fields }: DocumentReview) =>
  Object.fromEntries(Object.entries(fields).flatMap(([name, { status, value }]) => (status === 'suggested' ? [[name, value]] : [])))

test('invoices from many hands are read right, or left open', async t => {
  const reader = textReader()
  t.after(() => reader.close())
  for (const { name, reads, page: html } of invoices) {
    await page.setContent(html)
    const bytes = await page.pdf({ preferCSSPageSize: true, printBackground: true })
    const { result, error } = await reader.read(Uint8Array.from(bytes), () => true)
    assert.ok(result, `${name}: ${error}`)
    assert.deepEqual(readOf(result), reads, name)
  }
})

test('the program’s own invoices come back whole, for somebody who has nothing left but the PDFs', async () => {
  const vat = { vatRegistered: true, vatNumber: 'GB123456789' }
  const lines = [
    { description: 'Hedge cutting', quantity: 2, price: 38, vat: 20 },
    { description: 'Plants', quantity: 1, price: 12.5, vat: 0 },
  ]
  for (const [company, input] of [
    [{}, { lines: lines.slice(1) }],
    [vat, { lines }],
    [vat, { lines, supply: '2026-09-20', discountType: 'percent', discountValue: 10 }],
  ] as const) {
    const records = business({ address: '1 Hill Street\nLeeds LS1 4AP', bank: '12-34-56 12345678', ...company })
    Object.assign(records.clients[0] ?? {}, { address: '2 Dale Road\nYork YO1 7HH' })
    const invoice = issue(records, draft(records, input).id)
    const { number, date, due, net, total } = invoice
    await page.setContent(invoiceHTML(invoice))
    const read = readOf(await propose(await page.pdf({ preferCSSPageSize: true, printBackground: true })))
    assert.deepEqual(read, {
      reference: number,
      issuedOn: date,
      dueOn: due,
      customer: 'Acme Ltd',
      customerAddress: '2 Dale Road, York YO1 7HH',
      netPence: net,
      ...(invoice.vat > 0 && { vatPence: invoice.vat }),
      totalPence: total,
      supplier: 'Hill Plumbing Ltd',
    })
  }
})

test('nothing wrong is read from their scans either', async t => {
  const build = resolve(import.meta.dirname, '../build')
  mkdirSync(build, { recursive: true })
  const folder = mkdtempSync(join(build, 'scans-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const inventory = await makeRuntime(folder)
  const ocr = ocrRuntime({ resources: folder, inventory, platform: 'win32' })!(t.signal)
  t.after(() => ocr.close())
  // Each takes seconds, and longer beside other work.
  const scanned = ['two columns, meta table right', 'deposit paid', 'header row of values']
  for (const { name, reads, page: html } of invoices.filter(({ name }) => scanned.includes(name))) {
    await page.setContent(`${html}<style>body { padding: 60px; rotate: 0.7deg; filter: blur(0.3px) }</style>`)
    const reply = await ocr.read(await page.screenshot({ type: 'jpeg', quality: 70 }), 'image')
    assert.ok(reply.error === undefined, name)
    const lines = reply.lines.filter(({ score }) => score >= 0.9)
    const read = readOf(reviewScannedDocument(lines, lines))
    assert.deepEqual({ ...reads, ...read }, reads, name)
    assert.equal(read['totalPence'], reads.totalPence, name)
  }
})
