import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Desktop } from '../app/ui/desktop.ts'
import { newBusiness } from './new-business.ts'

declare const desktop: Desktop

test('the end of a month: recorded hours are billed, a mistake is reversed, and the closed month stays as it is', async t => {
  const { page } = await newBusiness(t)
  const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click()
  const dialog = (name: string) => page.getByRole('dialog', { name, exact: true })
  const menu = (name: string) => page.locator('.navgroup').getByRole('button', { name, exact: true }).click()
  const lastMonth = new Date()
  lastMonth.setUTCDate(0)
  const day = lastMonth.toISOString().slice(0, 10)

  await press('Full')
  await menu('Home')
  await press('Add client')
  await page.getByLabel('Client name').fill('Northgate Dental Practice')
  await page.getByText('More client details').click()
  await page.getByLabel('Agreed hourly rate £ · optional').fill('38')
  await press('Save client')
  await menu('Workers')
  await press('Add worker')
  await page.getByLabel('Worker name').fill('Sam Okafor')
  await page.getByLabel('Hourly rate £').fill('14')
  await press('Save')
  await dialog('Worker profile').waitFor({ state: 'detached' })

  // Hours on a job become its invoice, with the worker behind the line.
  await menu('Jobs')
  await press('New job')
  await page.getByLabel('Site / job name').fill('Car park hedge')
  await page.getByLabel('Client').selectOption('Northgate Dental Practice')
  await press('Save')
  await dialog('Job card').getByRole('button', { name: 'Record hours' }).click()
  await page.getByLabel('Date', { exact: true }).fill(day)
  await page.getByLabel('Hours', { exact: true }).fill('7,5')
  await press('Save')
  await dialog('Job card').getByText('Hours: 7.5').waitFor()
  await press('Create invoice from job')
  assert.equal(await page.getByLabel('Quantity 1').inputValue(), '7.5')
  assert.deepEqual(await page.locator('#editorTotals b').allInnerTexts(), ['£285.00', '£0.00', '£285.00'])
  assert.equal(await page.getByRole('region', { name: 'Sam Okafor' }).getByLabel('Hours').inputValue(), '7.5')
  await press('Save & preview')
  await press('Close')

  await menu('Expenses')
  await press('Add expense')
  await page.getByLabel('Date', { exact: true }).fill(day)
  await page.getByLabel('Amount GBP').fill('81.20')
  await page.getByLabel('Description').fill('Fence posts')
  await press('Save expense')
  await page.getByText('Closed periods').click()
  await press('Close period')
  await page.getByLabel('Start date').fill(`${day.slice(0, 8)}01`)
  await page.getByLabel('Reason').fill('VAT return sent')
  await dialog('Close period').getByRole('button', { name: 'Close period' }).click()
  await dialog('Close period').waitFor({ state: 'detached' })

  await press('Open')
  const details = dialog('Expense details')
  await details.getByText('To correct it, reverse it').waitFor()
  assert.equal(await details.getByRole('button', { name: 'Edit' }).count(), 0)
  await press('Reverse / correct')
  await page.getByLabel('Reason').fill('Returned to the shop')
  await page.getByLabel('I checked this expense and want to reverse it.').check()
  await press('Reverse expense')
  await press('Open reversal')
  await details.getByText('£-81.20').waitFor()
  await press('Close')

  const state = await page.evaluate(() => desktop.publicState())
  assert.ok(state.ok)
  const { expenses, periodLocks, documents } = state.value.data
  assert.deepEqual(
    expenses.map(({ amount }) => amount),
    [8120, -8120],
  )
  assert.deepEqual([periodLocks[0]?.to, documents[0]?.staffWork?.[0]?.hours], [day, 7.5])
})
