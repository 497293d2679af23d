import assert from 'node:assert/strict'
import { globSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { homeFolder } from './home.ts'
import { parseCSV } from '../app/tables/csv.ts'
import { openZip } from '../app/tables/zip.ts'
import { newBusiness } from './new-business.ts'

test('a sole trader’s year: sales, miles and costs become a tax estimate, and a pack that the accountant can read', async t => {
  const home = homeFolder()
  const { page } = await newBusiness(t, { env: { HOME: home } })
  const press = (name: string) => page.getByRole('button', { name, exact: true }).first().press('Enter')
  const menu = (name: string) => page.locator('.navgroup').getByRole('button', { name, exact: true }).press('Enter')
  const idle = () => page.getByText('Working…').waitFor({ state: 'detached' })

  await press('Full')
  await menu('Tax planning')
  await page.getByText('Tax settings').press('Enter')
  await page.getByLabel('Business type').selectOption('Sole trader')
  await press('Save')
  await page.getByRole('heading', { name: 'Your self-employed workspace' }).waitFor()
  await page.locator('[name="soleYear"]').selectOption('2025/26')

  const record = async (what: string, fields: Record<string, string>) => {
    await press(what)
    const dialog = page.getByRole('dialog')
    for (const [label, value] of Object.entries(fields)) await dialog.getByLabel(label, { exact: true }).fill(value)
    for (const box of await dialog.getByRole('checkbox').all()) await box.check()
    await dialog.getByRole('button', { name: 'Save' }).press('Enter')
    await dialog.waitFor({ state: 'detached' })
  }
  for (let month = 4; month < 16; month++) {
    const date = `${month > 12 ? 2026 : 2025}-${String(((month - 1) % 12) + 1).padStart(2, '0')}-10`
    await record('Income without invoice', {
      'Total received £': '3,500.00',
      'Record date': date,
      Description: 'Garden work, paid in cash',
    })
  }
  await page.getByText('Mileage, home working and your own funding').press('Enter')
  const vehicle = { 'Vehicle reference / registration': 'yk19 rgc', 'Business journey / purpose': 'All sites' }
  await record('Add business mileage', { 'Record date': '2025-12-31', 'Business miles · this journey only': '11000', ...vehicle })

  await press('Expense / receipt')
  const expense = page.getByRole('dialog', { name: 'Add expense' })
  await expense.getByLabel('Amount GBP').fill('2400')
  await expense.getByLabel('Date', { exact: true }).fill('2025-06-01')
  await expense.getByLabel('Description').fill('Tools and plants')
  assert.equal(await expense.getByLabel('Date paid · used by cash basis').inputValue(), '2025-06-01', 'it was paid on its day')
  await expense.getByRole('button', { name: 'Save expense' }).press('Enter')
  await expense.waitFor({ state: 'detached' })
  await menu('Sole trader')
  const total = page.locator('.stats.sum').last()
  assert.match(await total.innerText(), /£42,000.00[^]*£4,750.00[^]*£37,250.00/)

  // It isn't deducted until somebody has looked at it.
  await page.getByText('1 expense(s) need review').waitFor()
  await page.getByText('Review expenses and business use').press('Enter')
  await press('Review')
  await page.getByLabel('Income Tax treatment').selectOption('Allowable business expense')
  await press('Save')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  // £34,850 profit: £4,456.00 Income Tax and £1,336.80 National Insurance.
  assert.match(await total.innerText(), /£7,150.00[^]*£34,850.00[^]*£5,792.80/)

  const saved = async (button: string, pattern: string) => {
    const window = page.context().waitForEvent('page')
    await press(button)
    const password = page.getByLabel('Current password')
    if (button === 'Export accountant pack') {
      await password.fill('correct horse')
      await password.press('Enter')
    }
    const chooser = await window
    const gone = chooser.waitForEvent('close')
    // The window may go before the key is up again.
    const save = chooser.getByRole('button', { name: 'Save' })
    await save.press('Enter').catch(() => {})
    await gone
    await idle()
    const [file = ''] = globSync(pattern, { cwd: home })
    return readFileSync(join(home, file))
  }
  assert.equal((await saved('Save PDF', '**/ZRNPane-Sole-2025-working-paper.pdf')).subarray(0, 5).toString(), '%PDF-')
  await page.getByLabel('I understand this export contains readable financial records.').check()
  const pack = openZip(await saved('Export accountant pack', '**/ZRNPane-Sole-2025-2026-*.zip'))
  const rows = (name: string) => parseCSV(String(pack.read(name)).slice(1)).rows
  const paper = Object.fromEntries(rows('SOLE-working-paper-2025-2026.csv').map(([label, value]) => [label, value]))
  assert.deepEqual(
    ['Turnover excluding charged VAT', 'Mileage claims', 'Taxable profit used; no loss relief', 'Estimated balance'].map(row => paper[row]),
    ['42000.00', '4750.00', '34850.00', '5792.80'],
  )
  assert.equal(rows('sole-cash-records.csv').length, 12)
  assert.deepEqual(rows('expenses.csv')[0]?.slice(0, 4), ['2025-06-01', 'Tools and plants', 'Other — review eligibility', '2400.00'])
  assert.ok(String(pack.read('READ-ME-ACCOUNTANT.txt')).includes('NOT a tax return'))
})
