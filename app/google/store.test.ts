import assert from 'node:assert/strict'
import { linkSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { test, type TestContext } from 'node:test'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { osProtection } from './protection.ts'
import { createStore, type StoreRecord } from './store.ts'
import { strings } from './strings.fake.ts'

const CORRUPT = { code: 'GOOGLE_SESSION_CORRUPT' }
const UNPROTECTED = { code: 'ACCOUNT_OS_PROTECTION_UNAVAILABLE' }

function place(t: TestContext, user = 'ann', home = temporaryFolder(t)) {
  const directory = join(home, 'Account106')
  return { home, directory, store: createStore({ directory, protection: osProtection(strings(user), 'win32') }) }
}
const grant = (key: string, value: unknown) => (record: StoreRecord) => ({ ...record, gmail: { ...record.gmail, [key]: value } })

test('what is kept comes back for the same user of the computer, and for nobody else', async t => {
  const { home, directory, store } = place(t)
  assert.equal(await store.load(), undefined)
  const { installationKey } = await store.update(grant('a', { token: 'secret' }))
  await store.update(grant('b', 2))
  const { store: again } = place(t, 'ann', home)
  assert.deepEqual(await again.load(), {
    version: 1,
    installationKey,
    identity: null,
    bindings: [],
    gmail: { a: { token: 'secret' }, b: 2 },
  })
  assert.deepEqual(readdirSync(directory), ['desktop106.protected'])
  assert.ok(!readFileSync(store.file, 'utf8').includes('secret'))

  const { store: bobs } = place(t, 'bob', home)
  const before = readFileSync(store.file)
  await assert.rejects(bobs.load(), CORRUPT)
  await assert.rejects(bobs.update(grant('c', 3)), CORRUPT)
  assert.deepEqual(readFileSync(store.file), before, 'what can’t be read is not replaced')
})

test('changes wait for each other, and one that fails changes nothing', async t => {
  const { store } = place(t)
  const counted = () =>
    store.update(async record => {
      const count = Number(record['count'] ?? 0)
      await new Promise(setImmediate)
      return { ...record, count: count + 1 }
    })
  await Promise.all([
    counted(),
    counted(),
    assert.rejects(
      store.update(() => Promise.reject(new Error('no'))),
      /no/,
    ),
    counted(),
  ])
  assert.equal((await store.load())?.['count'], 3)
  const many = Object.fromEntries(Array.from({ length: 100 }, (_, i) => [i, i]))
  await store.update(record => ({ ...record, gmail: many }))
  await store.update(grant('7', 'changed'))
  await assert.rejects(store.update(grant('one more', 1)), CORRUPT)
  assert.equal((await store.load())?.gmail['7'], 'changed')
})

test('no link leads out of the store, but all data may lie on another drive', async t => {
  const { home, directory, store } = place(t)
  await store.update(record => record)
  const other = temporaryFolder(t)
  const moved = join(other, 'moved')
  symlinkSync(home, moved)
  assert.ok(await place(t, 'ann', moved).store.load())

  linkSync(store.file, join(home, 'second name'))
  await assert.rejects(store.load(), CORRUPT)
  rmSync(join(home, 'second name'))
  renameSync(directory, join(other, 'elsewhere'))
  symlinkSync(join(other, 'elsewhere'), directory)
  await assert.rejects(store.load(), CORRUPT)
  rmSync(directory)
  mkdirSync(dirname(store.file))
  for (const damaged of ['', '{"version":1,"data":"YQ"}', 'x'.repeat(1_048_577)]) {
    writeFileSync(store.file, damaged)
    await assert.rejects(store.load(), CORRUPT)
  }
})

test('without protected strings of Windows nothing is kept', async t => {
  const broken = { ...strings('ann'), available: () => assert.fail('The library is gone.') }
  for (const protection of [osProtection(strings('ann'), 'linux'), osProtection(broken, 'win32')]) {
    assert.equal(protection.available(), false)
    assert.throws(() => protection.protect('secret'), UNPROTECTED)
    const store = createStore({ directory: join(temporaryFolder(t), 'Account106'), protection })
    assert.equal(await store.load(), undefined)
    await assert.rejects(
      store.update(record => record),
      UNPROTECTED,
    )
  }
})
