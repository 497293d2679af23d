import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { homeFolder } from './home.ts'
import { pdf, typed } from '../app/pdf/pdf.fake.ts'
import type { Desktop } from '../app/ui/desktop.ts'
import { newBusiness } from './new-business.ts'

declare const desktop: Desktop

test('a tradesman’s day: a call becomes a job, a quote, an invoice; a receipt an expense; the monthly customer a repeat', async t => {
  const home = homeFolder()
  writeFileSync(join(home, 'till.pdf'), pdf([typed('NORTHERN TIMBER 384.00')]))
  writeFileSync(join(home, 'second.pdf'), pdf([typed('NORTHERN TIMBER, SECOND LOAD')]))
  const { page } = await newBusiness(t, { env: { HOME: home } })
  const press = (name: string, exact = true) => page.getByRole('button', { name, exact }).first().click()
  const dialog = (name: string) => page.getByRole('dialog', { name, exact: true })
  const menu = (name: string) => page.locator('.navgroup').getByRole('button', { name, exact: true }).click()

  await press('Full')
  await page.getByLabel('Full company / trader name').fill('Rowan Garden Care Limited')
  await page.getByLabel('Business address').fill('1 Station Road\nYork')
  await press('Save business details')
  await menu('Home')
  await page.getByText('Nothing needs your attention.').waitFor()
  await press('Add client')
  await page.getByLabel('Client name').fill('Tom Ridley')
  await page.getByLabel('Billing address').fill('9 Mill Lane\nYork')
  await press('Save client')

  // The call: a patio.
  await menu('Jobs')
  await press('New job')
  await page.getByLabel('Site / job name').fill('Patio, 9 Mill Lane')
  await page.getByLabel('Client').selectOption('Tom Ridley')
  assert.equal(await page.getByLabel('Address').inputValue(), '9 Mill Lane\nYork')
  await press('Save')

  // The offer, and the yes to it.
  await dialog('Job card').getByRole('button', { name: 'New quote' }).click()
  assert.equal(await page.getByLabel('Description 1').inputValue(), 'Patio, 9 Mill Lane')
  await page.getByLabel('Price 1').fill('6100')
  await press('Save & preview')
  await press('Issue document')
  await press('Continue Anyway')
  await press('Mark as sent')
  await press('Accepted by client')
  await press('Close')
  await menu('Jobs')
  await press('Open job')
  await dialog('Job card').getByRole('button', { name: 'Convert to invoice' }).click()
  await page.getByLabel('Description 1').waitFor()
  await press('Save & preview')
  await press('Issue document')
  await press('Continue Anyway')
  await page.getByRole('heading', { name: 'INV-00001' }).waitFor()
  await page.getByText('Other actions').click()
  await press('Repeat this work')
  await dialog('Repeat this work').getByLabel('Repeat').selectOption('Every month')
  await press('Create repeat template')
  await page.getByRole('heading', { name: 'Repeat invoices' }).waitFor()
  await press('Create next draft')
  await dialog('Review your document').getByRole('heading', { name: 'Invoice' }).waitFor()

  // Beside the first one, another price would bill the work twice.
  await page.getByText('Other actions').click()
  await press('Repeat this work')
  await dialog('Repeat this work').getByText('This client already has repeat invoices.').waitFor()
  await press('Close')

  // The receipt, chosen while half of the form is filled in.
  await menu('Expenses')
  await press('Add expense')
  await page.getByLabel('Amount GBP').fill('384')
  const attach = async (name: string) => {
    const chooser = page.context().waitForEvent('page')
    await press('Attach a photo or PDF to see it here.')
    await (await chooser).getByRole('option', { name }).dblclick()
    await page.locator('[data-preview="ready"] img').waitFor()
  }
  await attach('till.pdf')
  assert.equal(await page.locator('[data-preview]').getAttribute('data-engine'), 'canvas')
  assert.equal(await page.getByLabel('Amount GBP').inputValue(), '384')
  await page.getByLabel('Supplier').fill('Northern Timber')
  await page.getByText('Link to job · optional').first().click()
  await page.getByLabel('Link to job · optional').selectOption('Patio, 9 Mill Lane')
  await page.getByLabel('Direct job cost').selectOption('Materials')
  await press('Save expense')
  await dialog('Add expense').waitFor({ state: 'detached' })

  // The same once more is questioned, and nothing that was typed is lost.
  await press('Add expense')
  await page.getByLabel('Amount GBP').fill('384')
  await page.getByLabel('Supplier').fill('northern timber')
  await press('Save expense')
  await page.getByLabel('Checked: this is a separate cost').check()
  assert.equal(await page.getByLabel('Supplier').inputValue(), 'northern timber')
  await press('Save expense')
  await dialog('Add expense').waitFor({ state: 'detached' })

  // The day is done; what is left stands on the home page, and the search finds the job by keys alone.
  await menu('Home')
  await page.getByRole('button', { name: 'Expenses without a receipt In the last 90 days:' }).waitFor()
  await page.keyboard.press('Control+k')
  await page.keyboard.type('patio')
  await page.getByRole('option', { name: 'Patio, 9 Mill Lane Job' }).waitFor()
  for (const key of ['ArrowUp', 'ArrowDown', 'Enter']) await page.keyboard.press(key)
  const card = dialog('Job card')
  await card.waitFor()
  assert.match(
    await card.innerText(),
    /Invoiced, excluding VAT\s+£6,100\.00[\s\S]+Materials\s+£-384\.00[\s\S]+Contribution\s+93\.7%\s+£5,716\.00/,
  )

  // An invoice that is looked up there leads back to the card.
  await card.getByRole('row', { name: 'INV-00001' }).getByRole('button').click()
  await dialog('Review your document').getByRole('heading', { name: 'INV-00001' }).waitFor()
  await page.keyboard.press('Escape')
  await card.waitFor()

  const state = await page.evaluate(() => desktop.publicState())
  assert.ok(state.ok)
  const { documents, expenses, recurring } = state.value.data
  assert.deepEqual([documents.length, expenses.length, recurring.length], [3, 2, 1])
  assert.ok(expenses[0]?.attachment && expenses[0].sourceDocumentId)
  assert.equal(expenses[1]?.attachment, undefined, 'one receipt belongs to one expense')

  // The receipt that was missing is found in the van.
  await press('Close')
  await press('Expenses without a receipt', false)
  await press('Open')
  await attach('second.pdf')
  await press('Save expense')
  await menu('Home')
  await page.getByText('Nothing needs your attention.').waitFor()
  await page.getByText('New records are saved only on this computer.').waitFor()
})
