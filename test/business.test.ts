import assert from 'node:assert/strict'
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { test } from 'node:test'
import type { Desktop } from '../app/ui/desktop.ts'
import { startProgram } from './program.ts'

declare const desktop: Desktop

test('a business is made, closed, opened again and left with its records saved', async t => {
  const program = await startProgram()
  t.after(program.end)
  const { page, folder } = program
  const password = 'correct horse'

  await page.getByText('Start without a name').click()
  await page.getByLabel('Password', { exact: true }).fill(password)
  await page.getByLabel('Repeat password').fill(password)
  await page.getByRole('button', { name: 'Create secure storage' }).click()
  await page.getByRole('button', { name: 'Switch user / Lock' }).waitFor()

  const accepted = await page.evaluate(async () => {
    const texts = await desktop.legalTexts()
    if (!texts.ok) return texts.error
    const { version, hash } = texts.value
    await desktop.legalAccept({ version, hash, confirm: true })
    const saved = await desktop.recordChange('company', { name: 'Hill Plumbing Ltd' })
    return saved.ok ? saved.value.data.company.name : saved.error
  })
  assert.equal(accepted, 'Hill Plumbing Ltd')

  const second = fork(join(import.meta.dirname, '../app/main.ts'), ['--user-data-dir', folder], { execArgv: [], stdio: 'ignore' })
  assert.deepEqual(await once(second, 'exit'), [0, null], 'a second start leaves the records alone')

  await page.evaluate(() => desktop.sessionLock())
  const locked = await page.evaluate(() => desktop.publicState())
  assert.equal(locked.ok || locked.error, 'Log in first.')

  await page.getByLabel('Password', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Unlock ZRN Pane' }).click()
  await page.getByRole('button', { name: 'Switch user / Lock' }).waitFor()
  const opened = await page.evaluate(() => desktop.publicState())
  assert.equal(opened.ok && opened.value.data.company.name, 'Hill Plumbing Ltd')

  assert.equal(await program.ended(page.getByRole('button', { name: 'Exit' }).click()), 0)
  assert.equal(program.printed(), '')
})
