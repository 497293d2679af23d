import assert from 'node:assert/strict'
import { execFileSync, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { startProgram } from './program.ts'

// All other tests use a browser without windows. This one has a screen, a window manager and a keyboard.

const missing = ['Xvfb', 'openbox', 'xdotool'].filter(tool => spawnSync('which', [tool]).status !== 0)

test('in a real window the browser’s own keys do nothing, and its close button asks the program', {
  skip: missing.length > 0 && `needs ${missing.join(', ')}`,
}, async t => {
  const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1366x768x24'], { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] })
  t.after(() => screen.kill())
  const [, , , answer] = screen.stdio
  assert.ok(answer)
  const [number] = (await once(answer, 'data')) as [Buffer]
  const env = { ...process.env, DISPLAY: `:${String(number).trim()}` }
  const manager = spawn('openbox', { env, stdio: 'ignore' })
  t.after(() => manager.kill())

  const program = await startProgram({ entry: 'test/desktop-program.ts', env: { DISPLAY: env.DISPLAY, TEST_WITH_WINDOW: '1' } })
  t.after(program.end)
  const { page } = program
  const keyboard = (...words: string[]) => execFileSync('xdotool', words, { env }).toString()
  const windows = () => keyboard('search', '--onlyvisible', '--class', 'zrn-pane').trim().split('\n').length
  /** Fails only when the test's own time is over. */
  const until = async (condition: () => unknown) => {
    while (!(await condition())) await wait(50)
  }
  const hasFocus = () => page.evaluate(() => document.hasFocus())

  await page.getByLabel('Client').click()
  await until(hasFocus)
  for (const key of ['ctrl+n', 'ctrl+t', 'ctrl+shift+n', 'ctrl+h', 'ctrl+u', 'F12', 'ctrl+shift+i', 'F5', 'ctrl+r', 'ctrl+w'])
    keyboard('key', key)
  keyboard('type', 'Alice')
  keyboard('key', 'alt+F4')
  await until(() => /^close$/m.test(program.printed()))
  assert.equal(windows(), 1)
  assert.equal(await page.getByLabel('Client').inputValue(), 'Alice')
  assert.equal(program.printed().match(/^close$/gm)?.length, 1)

  const opens = page.context().waitForEvent('page')
  let isRead = false
  const read = page.evaluate('desktop.fail()').then(() => (isRead = true))
  await (await opens).getByText('Because').waitFor()
  await until(() => windows() === 2)
  // The window manager gives it the keyboard in its own time.
  await until(() => {
    if (!isRead) keyboard('key', 'Return')
    return isRead
  })
  await read
})
