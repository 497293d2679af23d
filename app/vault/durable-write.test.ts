import assert from 'node:assert/strict'
import { hash } from 'node:crypto'
import fs from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { atomic, atomicCopy } from './durable-write.ts'
import { temporaryFolder } from './folder.fake.ts'
import { killed, KILLS } from './killed.fake.ts'

const { existsSync, readdirSync, readFileSync, writeFileSync } = fs

const whole = (bytes: Buffer) => {
  if (!bytes.toString().startsWith('whole')) throw new Error('damaged')
}

const contents = (of: string) => Object.fromEntries(readdirSync(of).map(name => [name, readFileSync(join(of, name), 'utf8')]))

test('each write keeps the one before it', t => {
  const file = join(temporaryFolder(t), 'new', 'folder', 'records')
  const written = atomic(file, 'whole £1')
  assert.deepEqual({ ...written, verifiedAt: '' }, { sha256: hash('sha256', 'whole £1'), size: 9, verifiedAt: '' })
  assert.deepEqual(contents(dirname(file)), { records: 'whole £1' })
  atomic(file, Buffer.from('whole 2'))
  atomic(file, 'whole 3', { validate: whole })
  assert.deepEqual(contents(dirname(file)), { records: 'whole 3', 'records.previous': 'whole 2' })
  // Windows knows no such rights.
  if (process.platform === 'win32') return
  for (const name of readdirSync(dirname(file))) assert.equal(fs.statSync(join(dirname(file), name)).mode & 0o777, 0o600)
})

test('a write that was interrupted after naming the previous copy does no harm', t => {
  const of = temporaryFolder(t)
  const file = join(of, 'records')
  atomic(file, 'whole 1')
  fs.linkSync(file, `${file}.previous`)
  atomic(file, 'whole 2')
  assert.deepEqual(contents(of), { records: 'whole 2', 'records.previous': 'whole 1' })
})

test('a refused content leaves no trace', t => {
  const of = temporaryFolder(t)
  const file = join(of, 'records')
  atomic(file, 'whole 1')
  assert.throws(() => atomic(file, 'no', { validate: whole }), { message: 'damaged' })
  assert.throws(() => atomic(file, 'whole, but long', { maxBytes: 14 }), { message: /^Storage limit exceeded: 0\.0 MiB/ })
  assert.deepEqual(contents(of), { records: 'whole 1' })
})

test('a damaged file goes into quarantine, and the last good copy stays', t => {
  for (const damaged of ['damaged', 'whole, but grown far too long']) {
    const of = temporaryFolder(t)
    const file = join(of, 'records')
    const options = { validate: whole, maxBytes: 20 }
    atomic(file, 'whole 1', options)
    atomic(file, 'whole 2', options)
    writeFileSync(file, damaged)
    atomic(file, 'whole 3', options)
    const { records, 'records.previous': previous, ...others } = contents(of)
    assert.deepEqual([records, previous, ...Object.values(others)], ['whole 3', 'whole 1', damaged])
    assert.match(Object.keys(others).join(), /^records\.corrupt-\d{13}-[0-9a-f]{6}$/)
  }
})

/** Puts another function in the place of one of the file system's. */
function replace<Name extends 'chmodSync' | 'copyFileSync' | 'linkSync' | 'openSync' | 'readSync' | 'renameSync' | 'writeFileSync'>(
  t: TestContext,
  name: Name,
  by: (typeof fs)[Name],
) {
  t.mock.method(fs, name, by)
  syncBuiltinESMExports()
  t.after(() => {
    t.mock.restoreAll()
    syncBuiltinESMExports()
  })
}

const failure = (code: string) => Object.assign(new Error(code), { code })

test('a damaged file that cannot even be copied is kept all the same', t => {
  const of = temporaryFolder(t)
  const file = join(of, 'records')
  writeFileSync(file, 'damaged')
  replace(t, 'copyFileSync', () => {
    throw failure('EIO')
  })
  atomic(file, 'whole', { validate: whole })
  assert.deepEqual(Object.values(contents(of)), ['whole', 'damaged'])
})

test('a full disk is not filled with what could not be written', t => {
  const of = temporaryFolder(t)
  const file = join(of, 'records')
  atomic(file, 'whole 1')
  replace(t, 'writeFileSync', (path, content) => {
    writeFileSync(path, String(content).slice(0, 3))
    throw failure('ENOSPC')
  })
  assert.throws(() => atomic(file, 'whole 2'), { code: 'ENOSPC' })
  assert.deepEqual(contents(of), { records: 'whole 1' })
})

test('a disk that gives back something else is noticed at each step', t => {
  const of = temporaryFolder(t)
  const file = join(of, 'records')
  atomic(file, 'whole 1')
  let wrong = ''
  const { openSync, readSync } = fs
  const opened = new Map<number, unknown>()
  replace(t, 'openSync', (path, ...more) => {
    const handle = openSync(path, ...more)
    opened.set(handle, path)
    return handle
  })
  replace(t, 'readSync', ((handle: number, bytes: Buffer, ...more: [number, number, number]) => {
    const read = readSync(handle, bytes, ...more)
    if (opened.get(handle) === wrong) bytes[0]!++
    return read
  }) as typeof readSync)
  const { linkSync } = fs
  replace(t, 'linkSync', (existing, name) => {
    // As on a memory stick, where the previous copy has to be written.
    if (name === wrong) throw failure('EPERM')
    linkSync(existing, name)
  })
  for (const [at, message, left] of [
    [`${file}.tmp`, 'Saved file verification failed; original data remains.', 'whole 1'],
    [`${file}.previous.tmp`, 'Previous-copy verification failed.', 'whole 1'],
    [file, 'Current file verification failed. Use verified previous storage.', 'whole 2'],
  ] as const) {
    wrong = at
    assert.throws(() => atomic(file, 'whole 2'), { message })
    assert.equal(readFileSync(file, 'utf8'), left)
  }
})

test('a drive that knows neither second names nor rights takes every save and every copy', t => {
  const of = temporaryFolder(t)
  for (const name of ['linkSync', 'chmodSync'] as const) {
    replace(t, name, () => {
      throw failure('EPERM')
    })
  }
  for (const content of ['whole 1', 'whole 2']) atomic(join(of, 'records'), content)
  atomicCopy(join(of, 'records'), join(of, 'copy'), () => true)
  assert.deepEqual(contents(of), { copy: 'whole 2', records: 'whole 2', 'records.previous': 'whole 1' })
})

test('a file that a virus scanner holds for a moment is replaced all the same, one that is held for good stays', t => {
  const of = temporaryFolder(t)
  const file = join(of, 'records')
  atomic(file, 'whole 1')
  const { renameSync } = fs
  let refusals = 3
  replace(t, 'renameSync', (from, to) => {
    if (refusals-- > 0) throw failure('EBUSY')
    renameSync(from, to)
  })
  atomic(file, 'whole 2')
  refusals = Infinity
  assert.throws(() => atomic(file, 'whole 3'), { code: 'EBUSY' })
  assert.equal(readFileSync(file, 'utf8'), 'whole 2')
})

test('a full memory stick keeps nothing of a save that it has no room for', t => {
  const of = temporaryFolder(t)
  const file = join(of, 'records')
  atomic(file, 'whole 1')
  replace(t, 'linkSync', () => {
    throw failure('EPERM')
  })
  replace(t, 'copyFileSync', () => {
    throw failure('ENOSPC')
  })
  assert.throws(() => atomic(file, 'whole 2'), { code: 'ENOSPC' })
  assert.deepEqual(contents(of), { records: 'whole 1' })

  assert.throws(() => atomic(file, 'whole 2', { isSound: () => false }), { code: 'EPERM' })
  assert.deepEqual(contents(of), { records: 'whole 1', 'records.tmp': 'whole 2' }, 'of damaged records it is all that is whole')
})

test('a file system that cannot flush folders is no obstacle, one that fails to is', t => {
  const of = temporaryFolder(t)
  const { openSync } = fs
  let code = 'EPERM'
  replace(t, 'openSync', (path, ...more) => {
    if (path === of) throw failure(code)
    return openSync(path, ...more)
  })
  assert.equal(atomic(join(of, 'records'), 'whole 1').size, 7)
  code = 'EIO'
  assert.throws(() => atomic(join(of, 'records'), 'whole 2'), { code })
})

const endlessWriter = `
  import { atomic } from ${JSON.stringify(import.meta.resolve('./durable-write.ts'))}
  import { hash, randomBytes } from 'node:crypto'
  import { writeSync } from 'node:fs'
  const [file, first] = process.argv.slice(1)
  for (let number = Number(first); ; number++) {
    const text = number + ' ' + randomBytes(100_000 * (1 + number % 5)).toString('hex')
    atomic(file, text + hash('sha256', text))
    writeSync(1, number + '\\n')
  }`

/** The number of the saved text, if the file is whole. */
function numberIn(file: string) {
  const text = readFileSync(file, 'utf8')
  assert.equal(text.slice(-64), hash('sha256', text.slice(0, -64)), `${file} is damaged`)
  return Number.parseInt(text, 10)
}

test('a program killed at any moment leaves a whole file, and loses nothing that it had saved', async t => {
  const of = temporaryFolder(t)
  /** So many kills have to meet a half-done write, however long that takes. */
  let missing = 4 * KILLS
  const killAgainAndAgain = async (writer: number) => {
    const file = join(of, `records-${writer}`)
    let saved = 0
    async function writing() {
      while (!existsSync(`${file}.tmp`)) await nextTurn()
    }
    while (missing > 0) {
      const reported = await killed(['--input-type=module', '-e', endlessWriter, file, String(saved + 1)], Math.random() * 5, writing)
      saved = numberIn(file)
      assert.ok(saved === reported || saved === reported + 1, `${saved} is in the file after ${reported} was saved`)
      if (existsSync(`${file}.previous`)) assert.ok(saved - numberIn(`${file}.previous`) <= 1)
      if (existsSync(`${file}.tmp`)) missing--
    }
  }
  await Promise.all([1, 2, 3, 4].map(killAgainAndAgain))
})
