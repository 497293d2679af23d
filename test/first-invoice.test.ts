import assert from 'node:assert/strict'
import { test } from 'node:test'
import { startProgram } from './program.ts'

test('the first client and the first invoice of a new business, without the mouse', async t => {
  const program = await startProgram()
  t.after(program.end)
  const { page } = program
  const { keyboard } = page
  await page.getByRole('button', { name: 'Create business' }).click()
  await page.getByLabel('Business name').fill('Rowan Garden Care')
  await keyboard.press('Enter')
  await page.getByLabel('Repeat password').fill('correct horse')
  await page.getByLabel('Password', { exact: true }).fill('correct horse')
  await keyboard.press('Enter')
  await page.getByRole('button', { name: 'Review terms' }).click()
  await page.getByLabel('I have read and accept these terms').check()
  await page.getByRole('button', { name: 'Record acceptance' }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  await page.getByRole('button', { name: 'Home' }).press('Enter')
  await page.getByRole('button', { name: 'New invoice' }).press('Enter')
  await page.getByRole('dialog', { name: 'Add client' }).waitFor()
  await keyboard.type('Priya Nair')
  await keyboard.press('Enter')

  await page.getByRole('dialog', { name: 'Create an invoice' }).waitFor()
  for (const [description, quantity, price] of [
    ['Hedge cutting', '6.5', '38'],
    ['Lawn renovation', '1', '420'],
    ['Bark mulch, 100 l', '12', '8.95'],
  ] as const) {
    for (const text of [description, quantity]) {
      await keyboard.type(text)
      await keyboard.press('Tab')
    }
    await keyboard.press('Tab')
    await keyboard.type(price)
    await keyboard.press('Enter')
  }
  await keyboard.press('Enter')
  const total = await page.locator('#editorTotals b').last().innerText()
  await keyboard.press('Enter')
  await page.getByRole('dialog', { name: 'Review your document' }).waitFor()
  await page.frameLocator('#docPreview').getByText(total).first().waitFor()
  assert.equal(total, '£774.40')
})
