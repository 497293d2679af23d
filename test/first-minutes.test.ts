import assert from 'node:assert/strict'
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { homeFolder } from './home.ts'
import { startProgram } from './program.ts'

test('from an empty computer to a business of one’s own, whose unsaved work is asked about at the end', async t => {
  const home = homeFolder()
  const folder = join(home, 'records')
  const program = await startProgram({ folder, env: { HOME: home } })
  t.after(program.end)
  const { page } = program

  await page.getByRole('button', { name: 'Create business' }).click()
  await page.getByLabel('Business type').selectOption('Sole trader / self-employed')
  await page.getByLabel('Business name').fill('Rowan Garden Care')
  await page.keyboard.press('Enter')
  await page.getByLabel('Repeat password').fill('correct horse')
  await page.getByLabel('Password', { exact: true }).fill('correct horse')
  await page.keyboard.press('Enter')

  const opened = page.context().waitForEvent('page')
  await page.getByRole('button', { name: 'Save recovery key' }).first().click()
  const chooser = await opened
  await chooser.getByRole('button', { name: 'Save' }).click()
  await page.getByText('Recovery key saved. Keep it private.').waitFor()
  const [file = ''] = readdirSync(home, { recursive: true, encoding: 'utf8' }).filter(name => /Recovery.*\.txt$/.test(name))
  assert.match(readFileSync(join(home, file), 'utf8'), /FLR2(-[0-9A-F]{8}){8}/)

  await page.getByRole('button', { name: 'Review terms' }).click()
  await page.getByLabel('I have read and accept these terms').check()
  await page.getByRole('button', { name: 'Record acceptance' }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  assert.equal(await page.locator('main .notice.warm').count(), 0)

  const selector = page.getByRole('combobox', { name: 'Business', exact: true })
  assert.deepEqual(await selector.locator('option').allInnerTexts(), ['Rowan Garden Care'])
  const second = fork(join(import.meta.dirname, '../app/main.ts'), ['--user-data-dir', folder], { execArgv: [], stdio: 'ignore' })
  assert.deepEqual(await once(second, 'exit'), [0, null], 'a second start leaves the records alone')
  assert.equal(await page.getByLabel('trader name').inputValue(), '', 'what the business is called in the list is no legal name')
  await page.getByLabel('trader name').fill('Rowan Hill')
  await page.getByLabel('Business address').fill('14 Orchard Lane, York')
  await page.getByRole('button', { name: 'Exit' }).click()
  assert.equal(await program.ended(page.getByRole('button', { name: 'Save and exit' }).click()), 0)

  const again = await startProgram({ folder, env: { HOME: home } })
  t.after(again.end)
  await again.page.getByRole('heading', { name: 'Welcome back' }).waitFor()
  await again.page.keyboard.type('correct horse')
  await again.page.keyboard.press('Enter')
  await again.page.getByRole('button', { name: 'Settings' }).click()
  const saved = ['name', 'address'].map(name => again.page.locator(`[data-form="company"] [name="${name}"]`).inputValue())
  assert.deepEqual(await Promise.all(saved), ['Rowan Hill', '14 Orchard Lane, York'])
})
