import assert from 'node:assert/strict'
import { globSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { newBusiness } from './new-business.ts'
import { homeWithPrinter, wordsOf } from './printer.ts'

test('a new worker’s month: the hours, a holiday, the pay, and the statement on paper', async t => {
  const { home, env } = homeWithPrinter()
  const { page } = await newBusiness(t, { env })
  const { keyboard } = page
  const press = (name: string) => page.getByRole('button', { name, exact: true }).first().press('Enter')
  const closed = (name: string) => page.getByRole('dialog', { name }).waitFor({ state: 'detached' })

  await press('Workers')
  await press('Add worker')
  await page.getByRole('dialog', { name: 'Worker profile' }).waitFor()
  await keyboard.type('Tomasz Zieliński')
  await page.getByLabel('Hourly rate £').fill('165')
  await page.getByLabel('Normal hours per week').fill('37.5')
  await page.getByText('Holiday, pay and tax').press('Enter')
  await page.getByLabel('Employment start').fill('2026-04-06')
  await page.getByLabel('Pay frequency').selectOption('Monthly')
  await page.getByText('Pay periods and holiday review').press('Enter')
  await page.getByLabel('I checked these settings').press('Space')
  await page.getByLabel('Worker name').press('Enter')
  await closed('Worker profile')

  await page.getByRole('row', { name: 'Tomasz Zieliński' }).getByRole('button').press('Enter')
  const record = async (what: string, fields: Record<string, string>) => {
    await press(what)
    await page.getByRole('dialog', { name: what }).waitFor()
    for (const [label, value] of Object.entries(fields)) await page.getByLabel(label, { exact: true }).fill(value)
    await keyboard.press('Enter')
    await closed(what)
  }
  await record('Record hours', { Date: '2026-11-03', Hours: '8.125' })
  await record('Record hours', { Date: '2026-11-04', Hours: '10' })
  await record('Record leave', { Date: '2026-11-05', Hours: '7.5' })
  await record('Record payment', { Date: '2026-11-30', 'Net paid to worker £': '2312.40', 'Total company cost £': '3300' })
  await page.locator('[name="workerProfileMonth"]').fill('2026-11')
  /** What stands beside a name. */
  const figure = (name: string) => page.locator(`.modalbody :text-is("${name}") + *`).first().innerText()
  await page.getByText('UK payroll planning estimate').waitFor()
  const NAMES = ['Gross work earnings', 'Actually paid net', 'Income Tax', 'Employee NI', 'Total company cost', 'Taken, hours']
  const shown = await Promise.all(NAMES.map(figure))
  assert.deepEqual(shown, ['£2,990.63', '£2,312.40', '£388.63', '£155.41', '£3,376.67', '7.50'])

  const window = page.context().waitForEvent('page')
  await press('Save worker PDF')
  const chooser = await window
  const gone = chooser.waitForEvent('close')
  const save = chooser.getByRole('button', { name: 'Save' })
  // The window may go before the key is up again.
  await save.press('Enter').catch(() => {})
  await gone
  await page.getByText('Working…').waitFor({ state: 'detached' })
  const [file = ''] = globSync('**/Worker-*.pdf', { cwd: home })
  const paper = await wordsOf(readFileSync(join(home, file)))
  for (const line of ['Tomasz Zieliński', 'Hours 18.125', 'Work value £2990.63', 'Actual net payments £2312.40', 'Leave taken 7.5'])
    assert.ok(paper.includes(line), `"${line}" is not in: ${paper}`)
})
