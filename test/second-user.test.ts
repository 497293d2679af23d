import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { newBusiness } from './new-business.ts'

const pages = (page: Page) => page.locator('nav [data-action="nav"]').allInnerTexts()

test('the owner makes the program their own and adds somebody, who sees less', async t => {
  const { page } = await newBusiness(t)
  await page.getByRole('button', { name: 'Style' }).click()
  await page.getByLabel('Theme').selectOption('Light')
  await page.getByRole('button', { name: 'Save appearance' }).click()
  await page.getByRole('button', { name: 'Settings' }).click()
  await page.getByLabel('Next number').fill('501')
  await page.getByLabel('Next number').press('Enter')
  await page.getByText('Next document number saved').waitFor()

  await page.getByRole('button', { name: 'Users' }).click()
  await page.getByRole('button', { name: 'Add user' }).click()
  await page.getByLabel('Login name').fill('Ann')
  await page.getByLabel('Password (4+').fill('battery')
  await page.getByRole('button', { name: 'Save account' }).click()
  await page.locator('.export-auth').getByRole('textbox').fill('correct horse')
  await page.keyboard.press('Enter')
  await page.getByText('Staff · Active').waitFor()
  const all = await pages(page)

  await page.getByRole('button', { name: 'Switch user / Lock' }).click()
  await page.getByLabel('Local account').selectOption('Ann')
  await page.getByLabel('Password', { exact: true }).fill('battery')
  await page.keyboard.press('Enter')
  await page.getByText('Ann · Staff').waitFor()
  const seen = await pages(page)
  assert.ok(
    seen.every(label => all.includes(label)),
    seen.join(),
  )
  assert.deepEqual(
    ['Settings', 'Features', 'Style', 'Users'].filter(label => seen.includes(label)),
    [],
  )
  assert.equal(await page.locator('.kpi-strip').count(), 0)
  assert.equal(await page.evaluate(() => document.body.dataset['theme']), 'light')

  // Until now the owner knows Ann's password.
  await page.getByRole('button', { name: 'Change password' }).click()
  await page.getByLabel('Current password').fill('battery')
  for (const again of ['New password ·', 'Repeat new password']) await page.getByLabel(again).fill('staple')
  await page.keyboard.press('Enter')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await page.getByRole('button', { name: 'Switch user / Lock' }).click()
  await page.getByLabel('Local account').selectOption('Ann')
  await page.getByLabel('Password', { exact: true }).fill('staple')
  await page.keyboard.press('Enter')
  await page.getByText('Ann · Staff').waitFor()
})
