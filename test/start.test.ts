import assert from 'node:assert/strict'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { homeFolder } from './home.ts'
import { createBusiness } from './new-business.ts'
import { startProgram } from './program.ts'
import { noScreen, startScreen } from './screen.ts'

test('npm start opens the program on a new computer, and finds the business again', { skip: noScreen }, async t => {
  const { scripts } = JSON.parse(readFileSync(join(import.meta.dirname, '../package.json'), 'utf8')) as { scripts: { start: string } }
  const [, entry = '', ...args] = scripts.start.split(' ')
  const home = homeFolder()
  const { display } = await startScreen(t)
  // As after the first step of `tools/run.js`, which starts itself anew and would leave this test behind.
  const env = { DISPLAY: display, TEST_WITH_WINDOW: '1', MALLOC_TRIM_THRESHOLD_: '131072' }
  const start = async () => {
    const program = await startProgram({ entry, args, home, env })
    t.after(program.end)
    return program
  }

  const { page, ended } = await start()
  await createBusiness(page)
  assert.equal(await ended(page.getByRole('button', { name: 'Exit' }).click()), 0)
  // Where the records of all users lie. Elsewhere they would seem to be gone.
  assert.ok(existsSync(join(home, '.config/zrn-pane/activation.json')))

  const again = (await start()).page
  await again.getByLabel('Password', { exact: true }).fill('correct horse')
  await again.keyboard.press('Enter')
  await again.getByRole('button', { name: 'Exit' }).waitFor()
})
