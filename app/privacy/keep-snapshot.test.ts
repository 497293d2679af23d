import assert from 'node:assert/strict'
import { hash } from 'node:crypto'
import { globSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { test } from 'node:test'
import { STORES } from '../google/store.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { COMPLETE, COMPLETE_TEXT, ERASURE_JOURNAL, MANIFEST, type Manifest, SNAPSHOTS, snapshotName } from './installer-snapshots.ts'
import { dropPrograms, keepSnapshot } from './keep-snapshot.ts'

const INSTALLED = ['ZRNPane.exe', 'LICENSE.txt', 'resources/1.0.78/program.mjs']
const DATA = ['activation.json', 'business.flvault', 'businesses/one/business.flvault', 'businesses/one/business.flvault.previous']
const NOT_COPIED = [
  'program/ZRNPane-of-mine/business.flvault',
  'profile/business.flvault.backups/daily-2026-01-01.flvault',
  'profile/businesses/one/business.flvault.corrupt-1767225600000-0a1b2c',
  'profile/businesses/one/business.flvault.tmp',
  'profile/updates/pre-update-1.flvault',
  `profile/${STORES.gmail}/desktop106.protected`,
  'profile/page-storage.json',
]

function begin(t: { after(work: () => void): void }) {
  const localData = temporaryFolder(t)
  const [program, profile] = [join(localData, 'program'), join(localData, 'profile')]
  const files = [...INSTALLED.map(file => `program/${file}`), ...DATA.map(file => `profile/${file}`), ...NOT_COPIED]
  for (const file of files) {
    mkdirSync(dirname(join(localData, file)), { recursive: true })
    writeFileSync(join(localData, file), file)
  }
  const root = join(localData, SNAPSHOTS)
  return { localData, program, profile, root, keep: () => keepSnapshot({ program, profile, localData }) }
}

test('a copy holds what Setup has installed and the user’s data, and says what it holds', t => {
  const { localData, profile, root, keep } = begin(t)
  if (process.platform !== 'win32') symlinkSync('/', join(profile, 'elsewhere'))
  const name = keep() ?? assert.fail()
  assert.ok(snapshotName(name))
  const copy = join(root, name)
  const { records, ...kind } = JSON.parse(readFileSync(join(copy, MANIFEST), 'utf8')) as Manifest
  assert.deepEqual(kind, { schema: 2, complete: true })
  const found = globSync('{Program,Profile}/**/*', { cwd: copy }).map(file => {
    const path = file.replaceAll('/', '\\')
    const place = join(copy, file)
    return statSync(place).isDirectory() ? { path, directory: true } : { path, sha256: hash('sha256', readFileSync(place)) }
  })
  const byPath = (a: { path: string }, b: { path: string }) => (a.path < b.path ? -1 : 1)
  assert.deepEqual(records.toSorted(byPath), found.toSorted(byPath))
  const expected = [...INSTALLED.map(file => `Program/${file}`), ...DATA.map(file => `Profile/${file}`)]
  const listed = records.filter(record => 'sha256' in record).map(({ path }) => path.replaceAll('\\', '/'))
  assert.deepEqual(listed.toSorted(), expected.toSorted())
  assert.equal(readFileSync(join(copy, COMPLETE), 'utf8'), COMPLETE_TEXT)
  assert.deepEqual(readdirSync(copy).toSorted(), [COMPLETE, 'Profile', 'Program', MANIFEST].toSorted())
  assert.deepEqual(readdirSync(localData).toSorted(), [SNAPSHOTS, 'profile', 'program'])
})

test('when the program is removed, copies of records stay, and no program does', t => {
  const { localData, profile, root, keep } = begin(t)
  const name = keep() ?? assert.fail()
  const setup = join(profile, 'updates/staging-a1B2c3')
  mkdirSync(setup)
  writeFileSync(join(profile, 'updates/pending-install.json'), '{}')
  dropPrograms({ profile, localData })
  assert.deepEqual(readdirSync(join(root, name)).toSorted(), [COMPLETE, 'Profile', MANIFEST].toSorted())
  assert.deepEqual(readdirSync(localData).toSorted(), [SNAPSHOTS, 'profile', 'program'])
  assert.deepEqual(readdirSync(join(profile, 'updates')), ['pre-update-1.flvault'])
})

test('the newest two copies stay, and none comes or goes while a deletion is unfinished', t => {
  const { localData, profile, root, keep } = begin(t)
  const names = [1, 2, 3].map((day): string => {
    const name = keep() ?? assert.fail()
    utimesSync(join(root, name, MANIFEST), day, day)
    return name
  })
  assert.deepEqual(readdirSync(root).toSorted(), names.slice(1).toSorted())

  const journal = join(profile, ERASURE_JOURNAL)
  mkdirSync(journal)
  const notes = [join(journal, 'one.json'), join(root, '.installer-erasure-0a.json')]
  for (const note of notes) {
    writeFileSync(note, '')
    // What a power cut has left of a copy is no copy, and goes all the same.
    mkdirSync(join(localData, `${SNAPSHOTS}.new`, '{half}'), { recursive: true })
    assert.equal(keep(), undefined)
    rmSync(note)
    assert.deepEqual(readdirSync(root).toSorted(), names.slice(1).toSorted())
    assert.deepEqual(readdirSync(localData).toSorted(), [SNAPSHOTS, 'profile', 'program'])
  }
  assert.ok(keep())
})
