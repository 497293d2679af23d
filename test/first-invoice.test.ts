import assert from 'node:assert/strict'
import { test } from 'node:test'
import { newBusiness } from './new-business.ts'

test('the first client and the first invoice of a new business, without the mouse', async t => {
  const { page } = await newBusiness(t)
  const { keyboard } = page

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
