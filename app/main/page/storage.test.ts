import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { pageStorage } from './storage.ts'

test('what the page remembers comes back, and damage to it never stops a start', t => {
  const folder = temporaryFolder(t)
  const file = join(folder, 'page-storage.json')
  for (const [damaged, left] of Object.entries({ '{"theme":': {}, null: {}, '{"theme":null,"unit":"hours"}': { unit: 'hours' } })) {
    writeFileSync(file, damaged)
    assert.deepEqual(pageStorage(folder).values(), left, damaged)
  }
  const storage = pageStorage(folder)
  storage.changed('theme', 'dark')
  storage.changed('unit', undefined)
  assert.deepEqual(pageStorage(folder).values(), { theme: 'dark' })
})
