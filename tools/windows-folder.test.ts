import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import { enginePackages } from './ocr-runtime.ts'
import { licences } from './windows-folder.ts'

test('a release has the licence of all that it brings along', () => {
  const packages = join(import.meta.dirname, '../node_modules')
  const text = licences(packages)
  for (const name of enginePackages(packages)) assert.ok(text.includes(`${name}\n\n`), name)
  assert.match(text, /GNU LESSER GENERAL PUBLIC LICENSE[^]+GNU GENERAL PUBLIC LICENSE/)
})
