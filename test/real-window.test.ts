import assert from 'node:assert/strict'
import { test } from 'node:test'
import { startProgram } from './program.ts'
import { noScreen, startScreen, until } from './screen.ts'

// All other tests use a browser without windows. This one has a screen, a window manager and a keyboard.

test('in a real window the browser’s own keys do nothing, and its close button asks the program', { skip: noScreen }, async t => {
  const { display, desktop: keyboard } = await startScreen(t)

  const program = await startProgram({ entry: 'test/desktop-program.ts', env: { DISPLAY: display, TEST_WITH_WINDOW: '1' } })
  t.after(program.end)
  const { page } = program
  const windows = () => keyboard('search', '--onlyvisible', '--class', 'zrn-pane').split('\n').length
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

  // Somebody works with another program, while the locked page of this one is loaded anew.
  const inSight = () => keyboard('search', '--onlyvisible', '--class', 'zrn-pane')
  keyboard('windowminimize', inSight())
  await until(() => inSight() === '')
  await Promise.all([page.waitForEvent('framenavigated', frame => frame.url().endsWith('index.html')), page.evaluate('desktop.renew()')])
  await page.getByText('Ready').waitFor()
  assert.equal(inSight(), '')
})
