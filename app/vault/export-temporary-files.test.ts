import assert from 'node:assert/strict'
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { create } from './export-temporary-files.ts'
import { temporaryFolder } from './folder.fake.ts'

function place(t: TestContext) {
  const root = temporaryFolder(t)
  const folder = join(root, 'exports')
  mkdirSync(folder)
  const file = join(folder, 'invoices.csv')
  writeFileSync(file, 'old')
  return { root, folder, file, temporary: () => join(folder, readdirSync(folder).find(name => name.endsWith('.tmp')) ?? 'none') }
}

const cleanupRequired = { code: 'EXPORT_TEMP_CLEANUP_REQUIRED' }

test('an export takes its place when it is complete, for its owner only', async t => {
  const { folder, file, temporary } = place(t)
  const exports = create()
  const result = await exports.save(file, async handle => {
    await handle.write('new')
    assert.match(temporary(), /[/\\]\.invoices\.csv\.[0-9a-f]{24}\.tmp$/)
    assert.equal(readFileSync(file, 'utf8'), 'old')
    assert.equal(exports.pending, 1)
    return 42
  })
  const owners = process.platform === 'win32' ? 0o666 : 0o600
  assert.deepEqual([result, readFileSync(file, 'utf8'), statSync(file).mode & 0o777, exports.pending], [42, 'new', owners, 0])
  assert.deepEqual(readdirSync(folder), ['invoices.csv'])
})

test('whichever check stops an export, the old file stays and nothing else does', async t => {
  const { folder, file } = place(t)
  const exports = create()
  let steps = 0
  for (let allowed = 0; ; allowed++) {
    steps = 0
    const check = () => {
      if (steps++ === allowed) throw new Error('logged out')
    }
    const done = await exports
      .save(file, handle => handle.write('new'), { check, publish: rename => rename() })
      .catch((error: Error) => error.message)
    if (done !== 'logged out') break
    assert.deepEqual([readdirSync(folder), readFileSync(file, 'utf8'), exports.pending], [['invoices.csv'], 'old', 0])
  }
  assert.equal(steps, 4)
  await assert.rejects(
    exports.save(file, () => {}, { publish: () => {} }),
    { message: 'The export file was not published.' },
  )
  assert.deepEqual([readdirSync(folder), readFileSync(file, 'utf8')], [['invoices.csv'], 'new'])
})

test('a file that took the place of the temporary one is never deleted', async t => {
  const { root, file, temporary } = place(t)
  const exports = create()
  const moved = join(root, 'moved')
  let path = ''
  const write = () => {
    path = temporary()
    renameSync(path, moved)
    writeFileSync(path, 'precious')
  }
  await assert.rejects(exports.save(file, write), cleanupRequired)
  assert.throws(() => exports.retry(), cleanupRequired)
  assert.deepEqual([readFileSync(path, 'utf8'), readFileSync(file, 'utf8'), exports.pending], ['precious', 'old', 1])
  renameSync(moved, path)
  exports.retry()
  assert.equal(exports.pending, 0)
})

test('a memory stick that was pulled out doesn’t keep the program open for ever', async t => {
  const { root, folder, file } = place(t)
  const exports = create()
  await assert.rejects(
    exports.save(file, () => renameSync(folder, join(root, 'pulled out'))),
    cleanupRequired,
  )
  assert.equal(exports.pending, 1)
  exports.retry()
  assert.equal(exports.pending, 0)
})

test('a folder that became a link to another one gets no export', { skip: process.platform === 'win32' && 'needs links' }, async t => {
  const { root, folder, file } = place(t)
  const exports = create()
  const moved = join(root, 'moved')
  const write = () => {
    renameSync(folder, moved)
    mkdirSync(join(root, 'other'))
    symlinkSync(join(root, 'other'), folder)
  }
  await assert.rejects(exports.save(file, write), cleanupRequired)
  assert.deepEqual(readdirSync(join(root, 'other')), [])
  rmSync(folder)
  renameSync(moved, folder)
  exports.retry()
  assert.deepEqual(readdirSync(folder), ['invoices.csv'])
})
