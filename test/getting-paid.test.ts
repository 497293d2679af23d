import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type { Desktop } from '../app/ui/desktop.ts'
import { homeWithPrinter, wordsOf } from './printer.ts'
import { startProgram } from './program.ts'

declare const desktop: Desktop

const PASSWORD = 'correct horse'

/** The documents as they are stored. */
const stored = async (page: Page) => {
  const state = await page.evaluate(() => desktop.publicState())
  assert.ok(state.ok)
  return state.value.data.documents
}

test('a sole trader saves a client and a service, writes an invoice, completes what it lacks, issues it and is paid', async t => {
  const { home, env } = homeWithPrinter()
  const folder = join(home, 'records')
  const program = await startProgram({ folder, env })
  t.after(program.end)
  const { page } = program
  const press = (name: string | RegExp) => page.getByRole('button', { name }).first().click()
  const dialog = (name: string) => page.getByRole('dialog', { name })
  /** Presses a button that opens a window of its own, which is answered. */
  const pressForWindow = async (name: string, answer: (window: Page) => Promise<unknown>) => {
    const opened = page.context().waitForEvent('page')
    await press(name)
    await answer(await opened)
  }
  const pressInWindow = (name: string, then: string) => pressForWindow(name, window => window.getByRole('button', { name: then }).click())

  await press('Create business')
  await page.getByLabel('Business type').selectOption('Sole trader / self-employed')
  await page.getByLabel('Business name').fill('Rowan Garden Care')
  await page.keyboard.press('Enter')
  await page.getByLabel('Repeat password').fill(PASSWORD)
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await page.keyboard.press('Enter')
  await press('Review terms')
  await page.getByLabel('I have read and accept these terms').check()
  await press('Record acceptance')
  await dialog('Product terms').waitFor({ state: 'detached' })
  await page.getByLabel('My business is VAT registered').check()
  await press('Save business details')
  await page.getByText('Business details saved').waitFor()
  await pressForWindow('Add or replace logo', window => window.getByRole('option', { name: 'logo.png' }).dblclick())
  await page.getByAltText('Company logo').waitFor()

  await press('Clients')
  await press('Add client')
  await page.getByLabel('Client name').fill('Harbour & Vale <Property> Ltd')
  await press('Save client')
  await page.getByText('Harbour & Vale <Property> Ltd').waitFor()
  await press('Full')
  await press('Saved services')
  await press('Add service')
  await page.getByLabel('Description').fill('Lawn renovation')
  await page.getByLabel('Unit price £').fill('420')
  assert.equal(await page.getByLabel('VAT').inputValue(), '20', 'as on a new invoice line')
  await press('Save service')
  await page.getByText('£420.00 · 20% VAT').waitFor()

  await press('Invoices & quotes')
  await press('Create invoice')
  await page.getByLabel('Description 1').fill('Hedge cutting')
  await page.getByLabel('Quantity 1').fill('6,5')
  await page.getByLabel('Price 1').fill('38')
  await page.getByText('Work descriptions').click()
  await page.getByLabel('Add a saved service').selectOption({ index: 1 })
  await page.getByText('Discount / PO / reference').click()
  await page.getByLabel('Discount value').fill('10')
  // 247 + 420 = 667, less 10%, and 20% VAT on that
  assert.deepEqual(await page.locator('#editorTotals b').allInnerTexts(), ['£600.30', '£120.06', '£720.36'])
  await press('Save & preview')

  await press('Issue document')
  const review = dialog('Ready to issue?')
  const missing = review.locator('[role="alert"] strong')
  assert.deepEqual(await missing.allInnerTexts(), [
    'Seller address',
    'Sole trader legal full name',
    'Customer billing address',
    'VAT registration number',
  ])
  await press('Complete Missing Details')
  await page.keyboard.type('Rowan Ashe')
  await page.getByLabel('Business address').fill('14 Orchard Lane\nYork')
  await page.getByLabel('VAT registration number').fill('GB123456789')
  await press('Save business details')
  await review.waitFor()
  assert.deepEqual(await missing.allInnerTexts(), ['Customer billing address'])
  await press('Complete Missing Details')
  await page.keyboard.type('Harbour House, Whitby')
  await press('Save client')
  await press('Continue Anyway')
  await page.getByRole('heading', { name: 'INV-00001' }).waitFor()

  await pressInWindow('Save PDF', 'Save')
  await page.getByText('PDF saved').waitFor()
  await pressInWindow('Print', 'Office')
  await page.getByText('Document sent to printer').waitFor()
  const [invoice] = await stored(page)
  assert.ok(invoice)
  const pounds = (pence: number) => `£${(pence / 100).toFixed(2)}`
  const { number, client, company, date, due, lines, net, vat, total } = invoice
  const names = [number, client.name, client.address, 'Rowan Ashe', company.address, company.vatNumber, date, due]
  const amounts = [pounds(net), pounds(vat), `Total: ${pounds(total)}`]
  const said = [...names, ...lines.flatMap(line => [line.description, pounds(line.net)]), ...amounts]
  for (const file of ['INV-00001.pdf', 'paper.pdf']) {
    const text = (await wordsOf(readFileSync(join(home, file)))).replaceAll(' ', '')
    for (const part of said) assert.ok(text.includes(String(part).replace(/\s/g, '')), `${part} is not in ${file}:\n${text}`)
  }

  for (const [amount, left] of [
    ['200', '£520.36'],
    [null, '£0.00'],
  ] as const) {
    await press('Record payment')
    if (amount) await page.getByLabel('Amount received (£)').fill(amount)
    await page.getByLabel('I have already received this payment').check()
    await press('Save payment')
    await dialog('Review your document').locator('dd', { hasText: left }).waitFor()
  }
  await press('Close')

  await press('Switch user / Lock')
  assert.equal(await page.getByText('Harbour').count(), 0)
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await page.keyboard.press('Enter')
  await press('Invoices & quotes')
  const row = 'INV-00001 Harbour & Vale <Property> Ltd £720.36 Due: £0.00 Paid'
  const shown = async (page: Page) => (await page.locator('tbody tr').innerText()).replace(/\s+/g, ' ')
  for (const part of row.split(' ')) assert.ok((await shown(page)).includes(part))
  await press('Exit')
  assert.equal(await program.ended(), 0)

  const again = await startProgram({ folder, env })
  t.after(again.end)
  await again.page.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await again.page.keyboard.press('Enter')
  await again.page.getByRole('button', { name: 'Invoices & quotes' }).waitFor()
  const [kept] = await stored(again.page)
  assert.deepEqual(
    kept?.payments.map(({ amount }) => amount),
    [20000, 52036],
  )
  assert.equal(again.printed(), '')
})
