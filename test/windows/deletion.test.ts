import assert from 'node:assert/strict'
import { globSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import type { Desktop } from '../../app/ui/desktop.ts'
import { buildHelpers } from '../../tools/helpers.ts'
import { runInWine, testOnWindows, windowsPath, wineEnvironment, wineNode } from '../../tools/wine.ts'
import { makeFolder } from '../../tools/windows-folder.ts'
import { createBusiness } from '../new-business.ts'
import { windowsBrowser } from './browser.ts'
import { startWindows } from './own-windows.ts'

declare const desktop: Desktop

const env = wineEnvironment()
const options = { skip: !env && 'needs wine', timeout: 600_000 }

test('a business leaves Setup’s copies, while Windows’ own mutex keeps Setup away', {
  skip: !env && 'needs wine',
  timeout: 300_000,
}, async t => {
  buildHelpers()
  // The folders of the installed program are the user's own, so it takes a user who has nothing yet.
  const { env: own } = await startWindows(t, env ?? {})
  // One after another: two of them hold that mutex, and each would find Setup at work.
  const files = 'app/privacy/{lease,snapshot-worker,windows-deletion}.test.ts'
  const { status, printed } = await testOnWindows(own, '--test-concurrency=1', files)
  assert.equal(status, 0, printed.slice(-6000))
})

test('the packaged program deletes a business of which Setup has kept a copy', options, async t => {
  const folder = mkdtempSync(join(tmpdir(), 'zrn-packaged-'))
  t.after(() => rmSync(folder, { recursive: true, maxRetries: 5 }))
  const program = join(folder, 'ZRN Pane')
  await makeFolder(program, { node: wineNode })
  const { env: own, home } = await startWindows(t, env ?? {})
  const browser = await windowsBrowser(t, own['DISPLAY'])
  const start = () => runInWine({ ...own, TEST_BROWSER: browser.port }, join(program, 'ZRNPane.exe'))
  const first = browser.nextPage()
  const running = start()
  const { page } = await first
  await createBusiness(page)

  const [data, local] = [join(home, 'AppData/Roaming/fernlight-desktop'), join(home, 'AppData/Local')] as const
  const places = [program, data, local].map(windowsPath)
  const { printed } = await runInWine(own, join(program, 'ZRNPane.exe'), '--keep-snapshot', ...places)
  const vaults = () => globSync('AppData/**/business.flvault', { cwd: home })
  assert.equal(vaults().length, 2, printed)

  await page.getByRole('button', { name: 'Privacy' }).click()
  await page.getByRole('button', { name: 'Review permanent deletion' }).click()
  await page.getByLabel('Your login password').fill('correct horse')
  await page.getByRole('checkbox').check()
  await page.getByRole('button', { name: 'Delete permanently' }).click()
  // All of Setup's copy is read twice, and wine is slow on a busy computer.
  await page.getByText('was deleted from this computer').waitFor({ timeout: 400_000 })
  assert.deepEqual(vaults(), [])
  page.evaluate(() => desktop.quitRequest()).catch(() => {})
  await running
})
