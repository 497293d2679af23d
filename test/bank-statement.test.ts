import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { pathToFileURL } from 'node:url'
import { homeFolder } from './home.ts'
import { billed, newBusiness } from './new-business.ts'

test('from a bank’s file to paid invoices, and back', async t => {
  const home = homeFolder()
  const setting = pathToFileURL(join(import.meta.dirname, 'statement-import.ts')).href
  const { page, printed } = await newBusiness(t, { env: { HOME: home, NODE_OPTIONS: `--import=${setting}` } })
  const press = (name: string | RegExp) => page.getByRole('button', { name }).first().click()
  const dialog = (name: string) => page.getByRole('dialog', { name })

  const numbers = await billed(page, { 'Harbour Lettings': 120, 'Wren & Finch': 80 })
  const [year, month, day] = new Date().toISOString().slice(0, 10).split('-')
  const date = `${day}/${month}/${year}`
  writeFileSync(
    join(home, 'statement.csv'),
    `Date,Counter Party,Reference,Type,Amount (GBP),Balance (GBP)
${date},Harbour Lettings,${numbers[0]},FASTER PAYMENT,120.00,1120.00
${date},Wren & Finch,hedge,FASTER PAYMENT,80.00,1200.00
${date},City Fuel,4417,CONTACTLESS,-42.10,1157.90`,
  )

  await press('Full')
  await page.getByRole('button', { name: 'Bank', exact: true }).click()
  const chooser = page.context().waitForEvent('page')
  await press('Import statement files')
  await (await chooser).getByRole('option', { name: 'statement.csv' }).dblclick()
  await dialog('Check the statement').getByText('£200.00').waitFor()
  await press('Add statement')

  // One payment leaves no doubt, the other one needs a look.
  await press(/^Record matched payments/)
  await press('Record ticked payments')
  const row = (text: string) => page.getByRole('row', { name: text })
  await row('Harbour Lettings').getByText('Reconciled').waitFor()
  await row('Wren & Finch').click()
  await dialog('Review payment').getByText('£0.00').waitFor()
  await page.keyboard.press('Enter')
  await row('Wren & Finch').getByText('Reconciled').waitFor()
  await page.getByRole('button', { name: 'Invoices & quotes' }).click()
  assert.equal(await page.getByRole('row').getByText('Paid', { exact: true }).count(), 2)

  // The invoice leads back to the statement, where its payment is undone.
  await page.getByRole('row', { name: 'Harbour Lettings' }).click()
  await press('Undo via Bank reconciliation')
  await press('Open')
  await press('Undo all of this statement')
  await page.getByLabel('Reason').fill('Wrong account')
  await page.getByLabel('I understand and confirm').check()
  await dialog('Undo reconciliation').getByRole('button', { name: 'Undo reconciliation' }).click()
  await row('Harbour Lettings').getByText('Match found').waitFor()
  await page.getByRole('button', { name: 'Invoices & quotes' }).click()
  assert.equal(await page.getByRole('row').getByText('Paid', { exact: true }).count(), 0)
  assert.equal(printed(), '')
})
