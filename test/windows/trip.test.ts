// The packaged program takes a business along on a drive, runs from there on another computer, leaves nothing on it, and comes home.

import assert from 'node:assert/strict'
import { existsSync, globSync, mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import type { Desktop } from '../../app/ui/desktop.ts'
import { runInWine, wineEnvironment, wineNode } from '../../tools/wine.ts'
import { makeFolder } from '../../tools/windows-folder.ts'
import { createBusiness } from '../new-business.ts'
import { windowsBrowser } from './browser.ts'
import { choose, nextWindow } from './choose.ts'
import { startWindows } from './own-windows.ts'

declare const desktop: Desktop

const env = wineEnvironment()
const password = 'correct horse'

test('a business travels on a drive, and the other computer has nothing of it afterwards', {
  skip: !env && 'needs wine',
  timeout: 400_000,
}, async t => {
  const work = mkdtempSync(join(tmpdir(), 'zrn-trip-'))
  t.after(() => rmSync(work, { recursive: true }))
  const drive = join(work, 'drive')
  mkdirSync(drive)

  /** A computer with the drive in it, and the program started there. */
  async function computer(program: string) {
    const { env: own, home } = await startWindows(t, env ?? {})
    symlinkSync(drive, join(own['WINEPREFIX'], 'dosdevices/d:'))
    const browser = await windowsBrowser(t, own['DISPLAY'])
    const before = globSync('**/*', { cwd: home }).length
    const next = browser.nextPage()
    const ended = runInWine({ ...own, TEST_BROWSER: browser.port }, program)
    const { page } = await next
    const leave = async () => {
      page
        .getByRole('button', { name: 'Exit' })
        .click()
        .catch(() => {})
      await ended
    }
    return { page, home, leave, changed: () => globSync('**/*', { cwd: home }).length - before }
  }

  const installed = join(work, 'installed')
  await makeFolder(installed, { node: wineNode })
  const office = await computer(join(installed, 'ZRNPane.exe'))
  await createBusiness(office.page)

  const folders = nextWindow(office.page)
  const prepared = office.page.evaluate(password => desktop.usbPrepare({ password }), password)
  await choose(await folders, 'Chosen folder', 'D:\\')
  const trip = await prepared
  assert.ok(trip.ok && trip.value, JSON.stringify(trip).slice(0, 500))
  const [folder = ''] = readdirSync(drive)
  assert.match(trip.value.destination, new RegExp(`^D:.*${folder}$`, 'i'))

  const other = await computer(join(drive, folder, 'ZRNPane.exe'))
  await other.page.getByLabel('Password', { exact: true }).fill(password)
  await other.page.keyboard.press('Enter')
  await other.page.getByText('Working from USB').waitFor()
  const saved = await other.page.evaluate(() => desktop.recordChange('client', { name: 'Borough Café', address: '5 High Street, York' }))
  assert.ok(saved.ok, JSON.stringify(saved).slice(0, 500))
  await other.leave()
  assert.equal(other.changed(), 0)
  assert.equal(existsSync(join(drive, folder, 'Workspace/workspace.lock')), false)

  const again = nextWindow(office.page)
  const review = office.page.evaluate(() => desktop.usbReturnOpen())
  await choose(await again, 'Chosen folder', `D:\\${folder}`)
  const found = await review
  assert.ok(found.ok && found.value, JSON.stringify(found).slice(0, 500))
  assert.equal(found.value.changes.find(({ key }) => key === 'clients')?.added, 1)
  const { token } = found.value
  const home = await office.page.evaluate(input => desktop.usbReturnMerge({ ...input, confirm: true }), { token, password })
  assert.ok(home.ok && home.value.usbMarked, JSON.stringify(home).slice(0, 500))
  await office.leave()
})
