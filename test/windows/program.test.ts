import assert from 'node:assert/strict'
import { delimiter } from 'node:path'
import { describe, type TestContext, test } from 'node:test'
import { buildHelpers } from '../../tools/helpers.ts'
import { testOnWindows, windowsPath, wineEnvironment } from '../../tools/wine.ts'
import { homeFolder } from '../home.ts'
import { recordOpened } from '../opened.ts'
import { browserPort } from './browser.ts'
import { startWindows } from './own-windows.ts'

// The program itself, on Windows' own Node.js.

const env = wineEnvironment()
const options = { skip: !env && 'needs wine', timeout: 300_000 }

async function passes(t: TestContext, given: NodeJS.ProcessEnv, ...files: string[]) {
  buildHelpers()
  const { env: own } = await startWindows(t, env ?? {})
  // Without a screen each of its programs starts in half the time.
  const { status, printed } = await testOnWindows({ ...own, DISPLAY: '', ...given }, ...files)
  assert.equal(status, 0, printed.slice(printed.lastIndexOf('ℹ tests ')))
}

/** What Windows does in its own way: names, rights, links, open files, its protection, its folders. */
const OWN_WAYS = [
  'app/dialogs/{folders,places}.test.ts',
  'app/host/**/*.test.ts',
  'app/main/{earlier-folder,quit,start-up}.test.ts',
  'app/main/saving/{readable-exports,vault-file}.test.ts',
  'app/vault/{durable-write,export-temporary-files,metadata-file,published,rotated-backups,storage-folder,windows-device}.test.ts',
  'app/vault/originals/*.test.ts',
  'tools/build-page.test.ts',
]

// The first takes as long as all others together.
describe('on Windows', { concurrency: 2 }, () => {
  test('files, folders, settings and the start are as sound as elsewhere', options, t => passes(t, {}, ...OWN_WAYS))

  test('a person goes from an empty computer to the first invoice, and finds the business again', options, async t =>
    passes(t, { TEST_BROWSER: await browserPort(t) }, 'test/first-invoice.test.ts', 'test/business.test.ts'),
  )

  for (const [name, file] of [
    ['somebody connects Gmail, whose tokens lie in Windows’ own protected strings', 'gmail-sending'],
    ['somebody signs in with Google and links his records, whose key lies there too', 'google-sign-in'],
  ] as const) {
    test(name, options, async t => {
      const home = homeFolder()
      const opened = windowsPath(recordOpened(home))
      const PATH = `${home}${delimiter}${process.env['PATH']}`
      await passes(t, { PATH, TEST_OPENED: opened, TEST_BROWSER: await browserPort(t) }, `test/${file}.test.ts`)
    })
  }
})
