// The program as people get it: installed, brought up to date from within, taken back and removed.

import assert from 'node:assert/strict'
import { hash } from 'node:crypto'
import {
  cpSync,
  existsSync,
  globSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type { Desktop } from '../../app/ui/desktop.ts'
import { describe, marksOf, readRelease } from '../../tools/release.ts'
import { FILES, makeKeys } from '../../tools/release-keys.ts'
import { hasSigner } from '../../tools/signing.ts'
import { runInWine, windowsPath, wineEnvironment, wineNode } from '../../tools/wine.ts'
import { makeFolder, ownVersion } from '../../tools/windows-folder.ts'
import { hasSetupMaker, makeSetup, setupName } from '../../tools/windows-setup.ts'
import { createBusiness } from '../new-business.ts'
import { until } from '../screen.ts'
import { windowsBrowser } from './browser.ts'
import { testCertificate } from './certificates.ts'
import { choose, nextWindow } from './choose.ts'
import { startWindows } from './own-windows.ts'

declare const desktop: Desktop

const env = wineEnvironment()
const isReady = env && hasSigner() && hasSetupMaker()
const PASSWORD = 'correct horse'
const NEXT = '65535.0.0'

/** Signed releases of these versions, with what describes them beside them. */
async function publish(folder: string, ...versions: string[]) {
  makeKeys(folder)
  const { signing } = testCertificate(folder, 'certificate')
  const settings = join(folder, FILES.settings)
  writeFileSync(settings, JSON.stringify({ ...JSON.parse(readFileSync(settings, 'utf8')), sign: signing.words }))
  const release = readRelease(folder)
  await Promise.all(
    versions.map(async version => {
      const [program, setup] = [join(folder, version), join(folder, setupName(version))]
      await makeFolder(program, { version, node: wineNode, marks: marksOf(release, version) })
      await makeSetup(program, setup, { version, quick: true, signing })
    }),
  )
  for (const version of versions) {
    const setup = join(folder, setupName(version))
    writeFileSync(setup.replace(/exe$/, 'flmanifest'), describe(release, setup, version, `What is new in ${version}`))
  }
}

test('the program is installed, updated, taken back and removed, and no business anywhere notices', {
  skip: !isReady && 'needs wine, nsis and osslsigncode',
  timeout: 400_000,
}, async t => {
  const work = mkdtempSync(join(tmpdir(), 'zrn-setup-'))
  t.after(() => rmSync(work, { recursive: true }))
  const published = publish(work, ownVersion, NEXT)
  const { env: own, home, desktop: screen } = await startWindows(t, env ?? {})
  const [drive, programs, data] = [
    join(work, 'drive'),
    join(home, 'AppData/Local/Programs/ZRN Pane'),
    join(home, 'AppData/Roaming/fernlight-desktop'),
  ] as const
  mkdirSync(drive)
  symlinkSync(drive, join(own['WINEPREFIX'], 'dosdevices/d:'))
  const browser = await windowsBrowser(t, own['DISPLAY'])

  const run = async (program: string, ...words: string[]) =>
    (await runInWine({ ...own, TEST_BROWSER: browser.port }, program, ...words)).status
  const manifest = (version: string) => windowsPath(join(work, setupName(version).replace(/exe$/, 'flmanifest')))
  const installed = () => readdirSync(join(programs, 'resources'))
  /** Each vault with its content. */
  const vaults = () =>
    [drive, programs, data].flatMap(folder =>
      globSync('**/business.flvault', { cwd: folder }).map(file => `${file} ${hash('sha256', readFileSync(join(folder, file)))}`),
    )

  await published
  assert.equal(await run(join(work, setupName(ownVersion)), '/S'), 0)
  const first = browser.nextPage()
  const running = run(join(programs, 'ZRNPane.exe'))
  const { page: old } = await first
  await createBusiness(old)

  // The business moves to another drive. Copies of it lie where the program is, and among the program's own files.
  const folders = nextWindow(old)
  const chosen = old.evaluate(() => desktop.storageFolderChoose())
  await choose(await folders, 'Chosen folder', 'D:\\')
  const plan = await chosen
  assert.ok(plan.ok && !plan.value.cancelled, JSON.stringify(plan))
  const moved = await old.evaluate(({ token }) => desktop.storageFolderMove({ token, confirm: true }), plan.value)
  assert.ok(moved.ok, JSON.stringify(moved))
  const [business = ''] = readdirSync(drive)
  for (const place of [programs, join(programs, 'resources', ownVersion)]) {
    cpSync(join(drive, business), join(place, business), { recursive: true })
  }

  /** What the user does with a signed file, up to the button that is pressed. */
  async function updateFrom(page: Page, version: string, button: string) {
    const files = nextWindow(page)
    const answered = page.evaluate(() => desktop.updateFromFile())
    // The program may end before it has answered.
    answered.catch(() => {})
    const chooser = await files
    const question = nextWindow(page)
    await choose(chooser, 'File name', manifest(version))
    await (await question).getByRole('button', { name: button }).click()
    return answered
  }
  assert.deepEqual(await updateFrom(old, ownVersion, 'Save verified package'), { ok: true, value: true })
  const before = vaults()
  assert.equal(before.length, 4, before.join('\n'))

  const second = browser.nextPage()
  await Promise.race([updateFrom(old, NEXT, 'Back up and install').catch(() => {}), running])
  assert.equal(await running, 0)
  const { page: renewed, gone } = await second
  assert.deepEqual(vaults(), before)

  const unlock = async (page: Page, version: string) => {
    await page.getByText(version).first().waitFor()
    await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
    await page.keyboard.press('Enter')
    await page.getByRole('button', { name: 'Exit' }).waitFor()
  }
  await unlock(renewed, NEXT)
  assert.equal(await run(join(work, setupName(ownVersion)), '/S'), 12, 'an old download leaves the newer version alone')
  const third = browser.nextPage()
  const question = nextWindow(renewed)
  renewed.evaluate(() => desktop.updateRollback()).catch(() => {})
  await (await question).getByRole('button', { name: 'Back up and install' }).click()
  await gone
  const { page: back, gone: over } = await third
  await unlock(back, ownVersion)
  assert.deepEqual(installed(), [ownVersion])
  back
    .getByRole('button', { name: 'Exit' })
    .click()
    .catch(() => {})
  await over

  const left = vaults()
  await run(join(programs, 'Uninstall.exe'))
  const box = await until(() => screen('search', '--onlyvisible', '--name', '^ZRN Pane Uninstall'))
  screen('windowactivate', '--sync', box, 'key', 'Return')
  await until(() => !existsSync(join(programs, 'ZRNPane.exe')) && !existsSync(join(programs, 'resources', ownVersion, 'files.txt')))
  assert.deepEqual(vaults(), left)
  const files = globSync('**/*', { cwd: programs, withFileTypes: true }).filter(entry => entry.isFile())
  assert.deepEqual(
    files.filter(({ parentPath }) => !parentPath.includes(business)),
    [],
  )
  assert.deepEqual(globSync('{Local/ZRNPane-Installer-Backups,Roaming}/**/*.exe', { cwd: join(home, 'AppData') }), [])
  assert.equal(await run(join(work, setupName(ownVersion)), '/S'), 0, 'the finished window keeps nobody waiting')
})
