import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { getDocument, OPS } from 'pdfjs-dist/legacy/build/pdf.mjs'
import type { Page } from 'playwright-core'
import { invoiceHTML, invoicesHTML } from '../app/documents/customer-document.ts'
import { title } from '../app/documents/page.ts'
import { chromiumHost } from '../app/host/chromium/host.ts'
import { type Dialogs, pdfOf } from '../app/host/host.ts'
import { business, draft } from '../app/main/sample.fake.ts'
import type { DocumentInput } from '../app/records/documents/drafts.ts'
import { articles } from '../app/pdf/cut.ts'
import { issue } from '../app/records/documents/issuing.ts'
import type { BusinessDocument, Company, Line } from '../app/shared/records.ts'
import type { Desktop } from '../app/ui/desktop.ts'
import { draftInvoice, newBusiness } from './new-business.ts'
import { homeWithPrinter, PIXEL } from './printer.ts'

declare const desktop: Desktop

const host = chromiumHost({ dialogs: () => ({}) as Dialogs })

const MARGIN = (16 / 25.4) * 72
/** As long as logos may be. */
const logo = `data:image/png;base64,${Buffer.concat([Buffer.from(PIXEL, 'base64'), Buffer.alloc(2_249_900)]).toString('base64')}`

const print = (html: string) => pdfOf(host, { html }, { ownPageSize: true })

/** A PDF's title, and of each page the words, as they follow each other, the links, and whether there is a picture. */
async function read(pdf: Uint8Array) {
  const file = await getDocument({ data: new Uint8Array(pdf), verbosity: 0 }).promise
  const pages = Array.from({ length: file.numPages }, async (_, i) => {
    const page = await file.getPage(i + 1)
    const [, , width, height] = page.view as [number, number, number, number]
    const { items } = await page.getTextContent()
    const words = items.flatMap(item => ('str' in item && item.str.trim() ? [item] : []))
    for (const { str, transform, width: length } of words) {
      const [left, bottom] = transform.slice(4) as [number, number]
      const inside = left > MARGIN - 1 && left + length < width - MARGIN + 1 && bottom > MARGIN - 1 && bottom < height - MARGIN + 1
      assert.ok(inside, `"${str}" stands in the margin of page ${i + 1}`)
      // The browser makes everything smaller when something is too wide.
      if (str === 'Total:') assert.equal(transform[0].toFixed(1), '13.5')
    }
    const { fnArray } = await page.getOperatorList()
    return {
      text: words
        .map(({ str }) => str)
        .join('')
        .replace(/\s/g, ''),
      links: (await page.getAnnotations()).map(({ url, rect }) => `${url} ${rect.map(Math.round)}`),
      picture: fnArray.includes(OPS.paintImageXObject),
    }
  })
  const { info } = await file.getMetadata()
  return { title: (info as { Title: string }).Title, pages: await Promise.all(pages) }
}

const pounds = (pence: number) => `£${(pence / 100).toFixed(2)}`
const UNITS = { hours: 'hrs', items: 'items', service: '' }

test('paper shows what the records say, in every template, with long names, large amounts and many lines', async () => {
  const WORK = [
    'Plastering',
    'Rewired the kitchen and fitted eight double sockets. '.repeat(3),
    'Wärmepumpeninstallationsdienstleistung'.repeat(3),
  ]
  const many = Array.from({ length: 50 }, (_, i) => ({
    description: WORK[i % 3],
    quantity: 1 + (i % 7) / 8,
    price: 10 + i,
    vat: [20, 5, 0][i % 3],
    unit: ['hours', 'items', 'service'][i % 3],
    ...(i % 2 && { workDate: '2026-09-30' }),
  }))
  const large = [{ description: 'New warehouse', quantity: 1000, price: 1000, vat: 20, unit: 'items', workDate: '2026-09-30' }]
  // So many lines just fill two pages.
  const full = Array.from({ length: 38 }, () => ({ description: 'Work', quantity: 1, price: 10, vat: 20, workDate: '2026-09-30' }))
  const long = 'Przedsiębiorstwo Produkcyjno-Handlowo-Usługowe Brzęczyszczykiewicz i Wspólnicy Spółka z ograniczoną odpowiedzialnością'
  const VAT = { vatRegistered: true, vatNumber: '123456789' }
  const cases: [company: Partial<Company>, input: DocumentInput][] = [
    [
      { ...VAT, documentStyle: 'classic', logo, name: long, email: `${'a'.repeat(60)}@hill.example`, phone: '0113 496 0000' },
      { lines: large },
    ],
    [
      { ...VAT, documentStyle: 'clean', terms: long.repeat(20) },
      { lines: many, notes: `${long}\ud83d`, discountType: 'percent', discountValue: 10 },
    ],
    [{ documentStyle: 'bold', documentDensity: 'compact', logo, logoPosition: 'right', logoWidth: 320 }, { lines: many }],
    [VAT, { lines: full }],
    [{ documentRendererVersion: 1, website: `https://${long.replaceAll(' ', '-')}.example` }, { lines: many }],
  ]
  const documents: BusinessDocument[] = []
  const alone: Awaited<ReturnType<typeof read>>[] = []
  for (const [company, input] of cases) {
    const records = business({ documentRendererVersion: 2, ...company })
    records.clients.forEach(client => (client.name = long))
    const document = issue(records, draft(records, input).id)
    document.number = `Łódź (${documents.push(document)}`
    const { title: name, pages } = await read(await print(invoiceHTML(document)))
    alone.push({ title: name, pages })
    const whole = pages.map(({ text }) => text).join('')
    const row = ({ workDate, description, quantity, unit, pricePence, vat, net }: Line) =>
      [workDate ?? '—', description, quantity, UNITS[unit], pounds(pricePence), document.company.vatRegistered && `${vat}%`, pounds(net)]
        .filter(Boolean)
        .join('')
        .replace(/\s/g, '')
    for (const line of document.lines) assert.ok(whole.includes(row(line)), `${row(line)} is not in\n${whole}`)
    assert.ok(whole.includes(`Total:${pounds(document.total)}`))

    assert.equal(pages[0]?.picture, Boolean(company.logo))
    assert.equal(pages.length > 1, document.lines.length > 1)
    const ofTotals = pages.findIndex(({ text }) => text.includes('Subtotal'))
    for (const [i, { text }] of pages.entries())
      if (i > 0 && i <= ofTotals) assert.match(text, /^Workdate/, `page ${i + 1} has no table head`)
    const last = row(document.lines.at(-1) as Line)
    assert.ok(pages[ofTotals]?.text.includes(last), 'the totals stand alone on their page')
  }

  assert.deepEqual(await Promise.all(articles(await print(invoicesHTML(documents)), documents.map(title)).map(read)), alone)
  const short = documents.slice(3, 4)
  const tooWide = await print(invoicesHTML(short).replace('<footer>', '<p style="width: 900px">Wide</p><footer>'))
  assert.throws(() => articles(tooWide, short.map(title)), /otherwise than expected/, 'all would be smaller for one')
})

test('a logo is chosen, and an invoice saved as PDF and given to a printer', async t => {
  const { home, env } = homeWithPrinter()
  const { page } = await newBusiness(t, { env })

  /** What an operation answers, once somebody has dealt with its window. */
  const withWindow = async <T>(asked: () => Promise<T>, use: (window: Page) => Promise<unknown>) => {
    const opened = page.context().waitForEvent('page')
    const answer = asked()
    await use(await opened)
    return answer
  }
  const id = await draftInvoice(page)

  const chosen = await withWindow(
    () => page.evaluate(() => desktop.companyLogoChoose()),
    async window => {
      await window.getByRole('option', { name: 'logo.png' }).dblclick()
    },
  )
  assert.ok(chosen.ok && chosen.value && chosen.value.data.company.logo.endsWith(PIXEL), JSON.stringify(chosen).slice(0, 200))

  const saved = await withWindow(
    () => page.evaluate(id => desktop.documentPdfSave(id), id),
    window => window.getByRole('button', { name: 'Save' }).click(),
  )
  assert.deepEqual(saved, { ok: true, value: true })
  const printed = await withWindow(
    () => page.evaluate(id => desktop.documentPrint(id), id),
    window => window.getByRole('button', { name: 'Office' }).click(),
  )
  assert.deepEqual(printed, { ok: true, value: true })
  assert.match(readFileSync(join(home, 'paper.pdf'), 'latin1'), /^%PDF-/)
})
