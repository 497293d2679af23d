import assert from 'node:assert/strict'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { type TestContext, describe, test } from 'node:test'
import { temporaryFolder } from './folder.fake.ts'
import { rotate } from './rotated-backups.ts'
import { candidates, inspect, knownInstallation, markKnown } from './storage-inspection.ts'

const place = (t: TestContext) => join(temporaryFolder(t), 'business.flvault')

/** An envelope of no records; `note` tells one save from the next. */
const sealed = (note: string, salt = 'EBESExQVFhcYGRobHB0eHw==') =>
  JSON.stringify({ format: 'fernlight-vault', version: 3, salt, iv: 'ZGVmZ2hpamtsbW5v', tag: salt, data: '', note })

function save(file: string, note: string, day: string, options: Parameters<typeof rotate>[1] = {}) {
  writeFileSync(file, sealed(note))
  return rotate(file, { now: new Date(`${day}T23:30:00Z`), ...options })
}

/** The note of each copy, by its name. */
function copies(folder: string): Record<string, string> {
  return Object.fromEntries(readdirSync(folder).map(name => [name, JSON.parse(readFileSync(join(folder, name), 'utf8')).note]))
}
const generation = (file: string) => join(`${file}.backups`, '066310d04253')

describe('rotated backups', () => {
  test('hold the last save of each day, week and month, and the one before it', t => {
    const file = place(t)
    const status = save(file, 'Sunday morning', '2026-10-11')
    save(file, 'Sunday', '2026-10-11')
    save(file, 'Monday', '2026-10-12')
    assert.deepEqual(copies(generation(file)), {
      'daily-2026-10-11.flvault': 'Sunday',
      'daily-2026-10-11.flvault.previous': 'Sunday morning',
      'daily-2026-10-12.flvault': 'Monday',
      'monthly-2026-10.flvault': 'Monday',
      'monthly-2026-10.flvault.previous': 'Sunday',
      'weekly-2026-10-05.flvault': 'Sunday',
      'weekly-2026-10-05.flvault.previous': 'Sunday morning',
      'weekly-2026-10-12.flvault': 'Monday',
    })
    assert.deepEqual([status.results?.[0]?.location, status.errors], [generation(file), []])
    assert.ok(status.verifiedAt)
  })

  test('keep 7 days, 5 weeks and 12 months, and the newest copy whatever the clock says', t => {
    const file = place(t)
    for (let month = 1; month <= 14; month++) {
      const start = Date.UTC(2025, month, 1)
      for (let day = 0; day < 3; day++) save(file, '', new Date(start + day * 7 * 86_400_000).toISOString().slice(0, 10))
    }
    const names = () => readdirSync(generation(file)).filter(name => name.endsWith('.flvault'))
    const count = (kind: string) => names().filter(name => name.startsWith(kind)).length
    assert.deepEqual(['daily', 'weekly', 'monthly'].map(count), [7, 5, 12])
    assert.ok(!readdirSync(generation(file)).some(name => name.startsWith('monthly-2025-02')), 'companions go as well')
    save(file, 'clock reset', '2000-01-01')
    assert.equal(copies(generation(file))['daily-2000-01-01.flvault'], 'clock reset')
  })

  test('of another key lie apart, and a second location gets its own', t => {
    const file = place(t)
    const other = temporaryFolder(t)
    mkdirSync(join(other, 'ZRNPane-example'))
    save(file, 'old key', '2026-10-12')
    writeFileSync(file, sealed('new key', 'AAAAAAAAAAAAAAAAAAAAAA=='))
    const status = rotate(file, { secondLocation: other, installationId: 'example' })
    const [, second = ''] = status.results?.map(({ location }) => location) ?? []
    assert.equal(dirname(second), join(other, 'ZRNPane-example'))
    assert.match(basename(second), /^[0-9a-f]{12}$/)
    assert.equal(copies(second)[readdirSync(second)[0] ?? ''], 'new key')
    assert.equal(readdirSync(`${file}.backups`).length, 2)
    assert.equal(copies(generation(file))['daily-2026-10-12.flvault'], 'old key')
  })

  test('in one place don’t suffer from trouble in the other; a drive that is gone is missed, not replaced', t => {
    const file = place(t)
    const blocked = join(file, '..', 'no folder')
    writeFileSync(blocked, '')
    const gone = join(file, '..', 'gone')
    // Where a drive was connected that is away now.
    const left = temporaryFolder(t)
    for (const secondLocation of [blocked, gone, left]) {
      const status = save(file, 'saved', '2026-10-12', { secondLocation })
      assert.deepEqual([status.results?.length, status.errors.length], [1, 1])
      assert.ok(status.errors[0]?.location?.startsWith(secondLocation))
    }
    assert.deepEqual([existsSync(gone), readdirSync(left)], [false, []])
  })
})

describe('storage', () => {
  const MISSING = 'Current encrypted file is missing. Recover from a verified backup; do not create empty storage.'
  const nothing = {
    exists: false,
    currentExists: false,
    currentStructurallyValid: false,
    recoveryRequired: false,
    error: null,
    candidateCount: 0,
  }

  test('that was never there is told from storage that has gone', t => {
    const file = place(t)
    assert.deepEqual(inspect(file), nothing)
    const gone = { ...nothing, exists: true, recoveryRequired: true, error: MISSING }
    assert.deepEqual(inspect(file, true), gone)
    assert.equal(knownInstallation(file), undefined)
    markKnown(file, 'example', 9)
    assert.deepEqual([inspect(file), knownInstallation(file)], [gone, 'example'])
    assert.throws(() => markKnown(file, '', 9), /Invalid storage identity/)
    rmSync(`${file}.identity.json`)
    writeFileSync(`${file}.previous`, sealed(''))
    assert.deepEqual(inspect(file), { ...gone, candidateCount: 1 })
  })

  test('that is damaged asks for recovery in words', t => {
    const file = place(t)
    writeFileSync(file, sealed(''))
    const sound = { ...nothing, exists: true, currentExists: true, currentStructurallyValid: true }
    assert.deepEqual(inspect(file), sound)
    const error = 'Invalid encrypted file. Recovery is required; records were not reset.'
    for (const damaged of [sealed('').slice(0, -9), sealed('').replace('vault', 'fault'), '']) {
      writeFileSync(file, damaged)
      assert.deepEqual(inspect(file), { ...sound, currentStructurallyValid: false, recoveryRequired: true, error })
    }
  })

  test('is recovered from the newest copy first, wherever it lies', t => {
    const file = place(t)
    save(file, 'one', '2026-10-12')
    save(file, 'two', '2026-10-12')
    const backups = `${file}.backups`
    const named = join(backups, 'before-restore-1.flvault')
    const all = [file, `${file}.previous`, named, ...readdirSync(generation(file)).map(name => join(generation(file), name))]
    all.forEach((path, age) => {
      writeFileSync(path, '')
      utimesSync(path, 0, 2e9 - age)
    })
    mkdirSync(join(backups, 'folder.flvault'))
    for (const other of [
      join(backups, 'notes.txt'),
      join(generation(file), 'daily-x.flvault'),
      join(generation(file), 'daily-1.flvault.tmp'),
    ]) {
      writeFileSync(other, '')
    }
    assert.deepEqual(
      candidates(file).map(path => basename(path)),
      all.map(path => basename(path)),
    )
    assert.equal(inspect(file).candidateCount, all.length - 1)
  })
})
