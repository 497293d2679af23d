import assert from 'node:assert/strict'
import { test } from 'node:test'
import { buildHelpers } from '../../tools/helpers.ts'
import { testOnWindows, wineEnvironment } from '../../tools/wine.ts'
import { browserPort } from './browser.ts'

// The program itself, on Windows' own Node.js.

const env = wineEnvironment()
const options = { skip: !env && 'needs wine', timeout: 300_000 }

async function passes(given: NodeJS.ProcessEnv, ...files: string[]) {
  buildHelpers()
  const { status, printed } = await testOnWindows({ ...env, ...given }, ...files)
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

test('files, folders, settings and the start are as sound as elsewhere', options, () => passes({}, ...OWN_WAYS))

test('a person goes from an empty computer to the first invoice, and finds the business again', options, async t =>
  passes({ TEST_BROWSER: await browserPort(t) }, 'test/first-invoice.test.ts', 'test/business.test.ts'),
)
