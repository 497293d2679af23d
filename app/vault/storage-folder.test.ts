import assert from 'node:assert/strict'
import fs, { existsSync, linkSync, mkdirSync, readFileSync, renameSync, symlinkSync, writeFileSync } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { join } from 'node:path'
import { type TestContext, describe, test } from 'node:test'
import { temporaryFolder } from './folder.fake.ts'
import { MARKER, VAULT } from './own-names.ts'
import { checked, create, createPlan, dropEmpty, erase, file, marker, present, validate } from './storage-folder.ts'
import { volumeOf } from './volume.ts'

const INSTALLATION = '0a1b2c3d-4e5f-4a6b-8c7d-9e0f1a2b3c4d'

function plan(t: TestContext, more: Partial<Parameters<typeof createPlan>[0]> = {}) {
  const home = join(temporaryFolder(t), 'home')
  mkdirSync(home)
  const source = join(home, VAULT)
  writeFileSync(source, 'records')
  const parent = temporaryFolder(t)
  const chosen = { parent, source, profileId: 'legacy', installationId: INSTALLATION, forbidden: [], ...more }
  return { home, source, parent, location: createPlan(chosen) }
}

describe('a new folder for a business', () => {
  test('lies in the chosen one, and nothing is made before it is confirmed', t => {
    const { location, parent } = plan(t)
    assert.match(location.folder, /[/\\]ZRNPane-[\da-f-]{36}$/)
    assert.deepEqual([location.folder.startsWith(parent), existsSync(location.folder)], [true, false])
    assert.deepEqual(Object.keys(location), ['v', 'id', 'profileId', 'installationId', 'folder', 'volume'])
  })

  test('never lies on a network, where the business or the program is, or behind a link', t => {
    const { home, source } = plan(t)
    const inside = join(home, 'inside')
    mkdirSync(inside)
    const link = join(temporaryFolder(t), 'link')
    symlinkSync(inside, link)
    for (const [parent, reason] of [
      ['//server/share', /Network folders/],
      ['\\\\server\\share', /Network folders/],
      ['here', /Network folders/],
      [home, /outside the active business/],
      [inside, /outside the active business/],
      [link, process.platform === 'win32' ? /./ : /linked, shared or existing/],
      [join(home, 'none'), /unavailable/],
    ] as const) {
      assert.throws(() => plan(t, { parent, source }), { message: reason, code: 'WORKSPACE_LOCATION_REFUSED' }, parent)
    }
    const program = temporaryFolder(t)
    assert.throws(() => plan(t, { parent: program, forbidden: [program] }), /outside the active business/)
    assert.ok(plan(t, { parent: join(home, '..'), source }).location, 'a folder above it is fine')
  })
})

test('a folder is known by its marker, and a drive that is away is no empty folder', t => {
  const { location } = plan(t)
  assert.throws(() => marker(location), /unavailable/)
  create(location)
  assert.deepEqual([marker(location), file(location)], [location, join(location.folder, VAULT)])
  assert.equal(present(location), true)
  assert.throws(() => present({ ...location, volume: '1' }), /unavailable or has changed/)

  const { v, id, ...others } = location
  const path = join(location.folder, MARKER)
  for (const [text, reason] of [
    [JSON.stringify({ id, v, ...others }), /ownership changed/],
    [JSON.stringify({ ...location, profileId: INSTALLATION }), /ownership changed/],
    ['{', /unreadable/],
    [' '.repeat(9000), /marker is invalid/],
  ] as const) {
    writeFileSync(path, text)
    assert.throws(() => marker(location), reason)
  }
  for (const wrong of [null, { ...location, more: 1 }, { ...location, folder: '/elsewhere' }, { ...location, volume: 'C' }]) {
    assert.throws(() => validate(wrong), /location is invalid/)
  }
  assert.throws(() => validate(location, { profileId: INSTALLATION }), /location is invalid/)
  assert.throws(() => checked('relative'), /absolute/)
})

test('two drives are told apart, also where the system lists no number for them', { skip: process.platform !== 'linux' }, t => {
  const { lstatSync } = fs
  // As btrfs does it, which is what many computers have.
  t.mock.method(fs, 'lstatSync', (path: string) => Object.assign(lstatSync(path, { bigint: true }), { dev: 0xfffffn }))
  syncBuiltinESMExports()
  t.after(() => {
    t.mock.restoreAll()
    syncBuiltinESMExports()
  })
  assert.equal(new Set(['/', '/proc', '/sys'].map(volumeOf)).size, 3)
  assert.equal(volumeOf('/proc/self'), volumeOf('/proc'))
})

describe('deleting a folder', () => {
  function filled(t: TestContext) {
    const { location } = plan(t)
    create(location)
    const put = (name: string) => {
      const path = join(location.folder, name)
      mkdirSync(join(path, '..'), { recursive: true })
      writeFileSync(path, name)
      return path
    }
    for (const name of [
      '',
      '.previous',
      '.identity.json',
      '.identity.json.previous',
      '.publication',
      `.legacy-before-objects-${INSTALLATION}.flvault`,
    ])
      put(VAULT + name)
    for (const name of ['daily-2026-10-15.flvault', 'monthly-2026-10.flvault.previous', 'originals.store'])
      put(`${VAULT}.backups/0123456789ab/${name}`)
    put(`${VAULT}.backups/before-restore-1790000000000.flvault`)
    return { location, put }
  }

  test('takes all that the program has put there', t => {
    const { location } = filled(t)
    erase(location)
    assert.equal(existsSync(location.folder), false)
    erase(location)
  })

  for (const [what, harm, reason] of [
    ['somebody’s own file', (put: (name: string) => string) => put('holiday.jpg'), /unrelated file/],
    ['a copy that somebody has saved there', put => put(`${VAULT}.backups/my copy.flvault`), /unrelated file/],
    ['somebody’s own folder', put => put('photos/holiday.jpg'), /unexpected folder/],
    [
      'a second name',
      put => linkSync(put(`${VAULT}.tmp`), `${put('x').slice(0, -1)}${VAULT}.previous.tmp`),
      /linked storage member|unrelated/,
    ],
  ] as [string, (put: (name: string) => string) => unknown, RegExp][]) {
    test(`deletes nothing where there is ${what}`, t => {
      const { location, put } = filled(t)
      harm(put)
      assert.throws(() => erase(location), reason)
      assert.equal(readFileSync(file(location), 'utf8'), VAULT)
    })
  }

  test('that never got anything succeeds; one whose drive is away is not forgotten', t => {
    const { location, parent } = plan(t)
    assert.equal(dropEmpty(location), true)
    create(location)
    assert.equal(dropEmpty(location), true)
    renameSync(parent, `${parent}-away`)
    assert.equal(dropEmpty({ ...location, volume: '1' }), false)
    renameSync(`${parent}-away`, parent)
  })
})
