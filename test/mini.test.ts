import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import { homeFolder } from './home.ts'
import type { Page } from 'playwright-core'
import { permits } from '../app/main/environment/mini.ts'
import type { Permission } from '../app/shared/rights.ts'
import { preview, runAction } from './preview.ts'
import { startProgram } from './program.ts'

/** Goes on with the Tab key until the focus is on what is called that, as somebody without a mouse does. */
async function reach(page: Page, name: string) {
  for (let steps = 0; steps < 60; steps++) {
    const focused = await page.evaluate(() => {
      const field = document.activeElement as HTMLInputElement
      return [field.ariaLabel, field.labels?.[0]?.textContent, field.textContent].map(text => text?.trim())
    })
    if (focused.includes(name)) return
    await page.keyboard.press('Tab')
  }
  assert.fail(`The Tab key doesn't lead to “${name}”.`)
}

test('in the small edition the keyboard alone leads from an empty computer to a paid invoice', async t => {
  const home = homeFolder()
  const folder = join(home, `ZRNPane-Mini-Preview-${'0a'.repeat(16)}`)
  const { page, end } = await startProgram({
    folder,
    args: ['--mini-preview=1'],
    env: { XDG_CONFIG_HOME: home, APPDATA: home, HOME: home },
  })
  t.after(end)
  const press = async (...names: string[]) => {
    for (const name of names) {
      await reach(page, name)
      await page.keyboard.press('Enter')
    }
  }
  const type = async (fields: Record<string, string>) => {
    for (const [name, text] of Object.entries(fields)) {
      await reach(page, name)
      await page.keyboard.press('Control+a')
      await page.keyboard.type(text)
    }
  }
  const dialog = (name: string) => page.getByRole('dialog', { name }).waitFor()

  await page.getByRole('heading', { name: 'Protect your business' }).waitFor()
  await type({ Password: 'correct horse', 'Repeat password': 'correct horse' })
  await page.keyboard.press('Enter')
  await page.getByText('Save your recovery key before entering real data.').waitFor()
  await press('New invoice')
  await dialog('Add client')
  await type({ 'Client name': 'Orchard Café', 'Billing address': '3 Mill Road, Leeds' })
  await press('Save client and continue')
  // The terms come in between, and the invoice still waits behind them.
  await page.getByRole('dialog').getByRole('alert').waitFor()
  await press('Review terms')
  await dialog('Product terms')
  await reach(page, 'I have read and accept these terms')
  await page.keyboard.press('Space')
  await press('Record acceptance')
  await dialog('Add client')
  await press('Save client and continue')
  await dialog('Create an invoice')
  await page.getByText('You cannot change your VAT status after you save your first draft.').waitFor()
  await page.keyboard.type('Garden work')
  await type({ 'Price 1': '250' })
  // The key goes on to a second line, which stays empty.
  await page.keyboard.press('Enter')
  await page.getByLabel('Description 2').waitFor()
  await press('Save & preview')
  await dialog('Review your document')
  await press('Issue invoice')
  await dialog('Ready to issue?')
  assert.deepEqual(
    await page
      .locator('.modal li')
      .allInnerTexts()
      .then(all => all.map(text => text.split('\n', 1)[0])),
    ['Full seller/company name', 'Seller address', 'Business email', 'Payment instructions'],
  )
  await press('Complete Missing Details')
  await dialog('Business details')
  await type({
    'Business name': 'Rowan Garden Care Ltd',
    'Business address': '14 Orchard Lane, York',
    'Business email': 'post@rowan.example',
  })
  await press('Save business details')
  await dialog('Ready to issue?')
  await press('Complete Missing Details')
  await dialog('Create an invoice')
  await page.keyboard.press('Enter')
  await dialog('Payment instructions')
  await type({
    'Option name': 'Bank',
    'Account name': 'Rowan Garden Care Ltd',
    'Sort code · 6 digits': '112233',
    'Account number · 8 digits': '12345678',
  })
  await press('Save')
  await dialog('Create an invoice')
  await press('Save & preview')
  await dialog('Review your document')
  await press('Issue invoice')
  await dialog('Ready to issue?')
  await press('Issue now')
  await page.getByRole('button', { name: 'Record payment' }).waitFor()
  await press('Record payment')
  await dialog('Record payment')
  await reach(page, 'I have already received this payment. No money is collected by this app.')
  await page.keyboard.press('Space')
  await press('Save payment')
  await dialog('Review your document')
  await page.keyboard.press('Escape')
  const cells = await page.getByRole('row').last().locator('td, th').allInnerTexts()
  assert.deepEqual(cells.toSpliced(2, 1), ['INV-00001', 'Orchard Café', '£250.00', 'Paid', 'Open'])
})

const open = preview()

test('the small edition shows each user the pages of their rights', async () => {
  const cases: [rights: Permission[], archived: boolean, title: string, pages: string[]][] = [
    [['clients.view'], false, 'Clients', ['Clients']],
    [['workers.manage'], false, 'Workers', ['Workers']],
    [[], false, 'No records available', []],
    [['invoices.view', 'clients.view', 'workers.view'], true, 'Archived business · history kept', ['Invoices & quotes', 'Clients']],
  ]
  for (const [permissions, archived, title, pages] of cases) {
    const page = await open('?mini')
    await page.evaluate(
      ([permissions, archived]) => {
        const { businessLifecycle } = fake.state
        fake.state = { ...fake.state, permissions, businessLifecycle: { ...businessLifecycle, archived } }
        fake.push('state-changed')
      },
      [permissions, archived] as const,
    )
    await page.getByRole('heading', { level: 1, name: title, exact: true }).waitFor()
    assert.deepEqual(await page.locator('nav .nav').allInnerTexts(), pages)
  }
})

test('without quotations, and without anything that the small edition refuses', async () => {
  const page = await open('?mini')
  const numbers = page.locator('main tbody tr > :first-child')
  assert.deepEqual(
    (await numbers.allInnerTexts()).filter(number => number.startsWith('Q-')),
    [],
  )
  await page.getByLabel('Filter invoices').selectOption('Drafts')
  assert.deepEqual(await numbers.allInnerTexts(), ['Draft'])
  await page.getByLabel('Search invoices').fill('nobody')
  await page.getByRole('button', { name: 'All invoices' }).click()
  assert.equal(await numbers.count(), 7)

  await page.keyboard.press('Control+k')
  await runAction(page, 'new-document', { kind: 'quote' })
  await runAction(page, 'nav', { view: 'reports' })
  assert.deepEqual([await page.getByRole('dialog').count(), await page.getByRole('heading', { level: 1 }).innerText()], [0, 'Invoices'])
  const asked = await page.evaluate(() => fake.calls)
  assert.deepEqual(
    asked.filter(([name, ...args]) => !permits(name, args)),
    [],
  )
})

test('the business details keep what has no field there, and an unticked VAT registration is one', async () => {
  const page = await open('?mini')
  await page.evaluate(() => {
    Object.assign(fake.state.data.company, { vatRegistered: true, phone: '01904 555 123' })
    Object.assign(fake.state.data, { documents: [] })
    fake.state.businessLifecycle.hasFinancialHistory = false
    fake.push('state-changed')
    fake.answers['record-change'] = () => fake.state
  })
  await page.getByText('No invoices to show.').waitFor()
  await page.getByRole('button', { name: 'Business details' }).click()
  await page.getByLabel('My business is VAT registered').uncheck()
  await page.getByRole('button', { name: 'Save business details' }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  const [, action, company] = (await page.evaluate(() => fake.calls.findLast(([name]) => name === 'record-change'))) ?? []
  const { vatRegistered, phone } = company as { vatRegistered: boolean; phone: string }
  assert.deepEqual([action, vatRegistered, phone], ['company', false, '01904 555 123'])
})
