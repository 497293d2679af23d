import assert from 'node:assert/strict'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { buildHelpers } from '../../tools/helpers.ts'
import { testOnWindows, windowsPath, wineEnvironment } from '../../tools/wine.ts'
import { browserPort } from './browser.ts'
import { startWindows } from './own-windows.ts'

const env = wineEnvironment()

test('the program prints, and lives on beside the clock', { skip: !env && 'needs wine', timeout: 200_000 }, async t => {
  buildHelpers()
  const { addPrinter, desktop, icons, paper, env: own } = await startWindows(t, env ?? {})
  addPrinter('Office')
  const waits = join(own['WINEPREFIX'], 'waits')
  const tests = testOnWindows({ ...own, TEST_BROWSER: await browserPort(t), TEST_WAITS: windowsPath(waits) }, 'test/windows/journey.ts')
  const clicks = setInterval(() => {
    if (existsSync(waits)) desktop('mousemove', '--window', icons() ?? '', '10', '10', 'click', '--repeat', '2', '--delay', '50', '1')
  }, 500)
  t.after(() => clearInterval(clicks))
  const { status, printed } = await tests
  assert.equal(status, 0, printed)
  assert.match(paper(), /%%Pages: 1\n/)
})
