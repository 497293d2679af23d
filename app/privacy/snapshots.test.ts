// Setup's copies lose a deleted business, and nothing else of them changes.

import assert from 'node:assert/strict'
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { before, type TestContext, test } from 'node:test'
import { strings as protectedStrings } from '../google/strings.fake.ts'
import { program } from '../main/program.fake.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { SNAPSHOTS } from './installer-snapshots.ts'
import { dropPrograms, keepSnapshot } from './keep-snapshot.ts'
import { create, type Spec, type Stage } from './snapshots.ts'
import type { Strings } from './snapshots/seal.ts'

const { encrypt, decrypt } = protectedStrings()
const strings: Strings = { encode: encrypt, decode: bytes => decrypt(Buffer.from(bytes)) }

let template = ''
let first: Omit<Spec, 'backupRoot' | 'isDecided'>
let later: typeof first

/** A program with two businesses, of which Setup has kept two copies. */
before(async context => {
  const t = context as TestContext
  const { state, open, ask, unlock } = await program(t)
  const told = () => {
    const { installationId, access } = state.session!.db
    return { profileId: state.meta.activeBusinessId, installationId, userIds: access.users.map(({ id }) => id) }
  }
  await open()
  first = told()
  await ask('business-create', { label: 'Two Ltd', businessType: 'limited' })
  await unlock()
  later = told()
  await ask('session-lock')
  template = temporaryFolder(t)
  const app = join(template, 'program')
  mkdirSync(join(app, 'resources'), { recursive: true })
  writeFileSync(join(app, 'ZRNPane.exe'), 'MZ')
  for (let i = 0; i < 2; i++) assert.ok(keepSnapshot({ program: app, profile: state.folder, localData: template }))
})

function copies(t: TestContext) {
  const backupRoot = join(temporaryFolder(t), SNAPSHOTS)
  cpSync(join(template, SNAPSHOTS), backupRoot, { recursive: true, preserveTimestamps: true })
  const names = readdirSync(backupRoot)
  return { backupRoot, names, profile: (name = names[0] ?? '') => join(backupRoot, name, 'Profile') }
}

const redaction = (backupRoot: string, business: typeof first, isDecided = false) => create({ ...business, backupRoot, isDecided }, strings)

test('each business leaves the copies in its turn, and every copy stays provable', t => {
  const { backupRoot, names, profile } = copies(t)
  const planned = redaction(backupRoot, later).plan()
  assert.deepEqual([planned.pending, planned.snapshots.length], [false, 2])
  assert.ok(existsSync(join(profile(), 'businesses', later.profileId)), 'a plan changes nothing')
  redaction(backupRoot, later).execute()
  for (const name of names) {
    assert.deepEqual(readdirSync(join(profile(name), 'businesses')), [])
    assert.ok(existsSync(join(profile(name), 'business.flvault')))
    assert.doesNotMatch(readFileSync(join(profile(name), 'activation.json'), 'utf8'), /Two Ltd/)
  }
  assert.deepEqual(redaction(backupRoot, later).execute().snapshots, [], 'once more there is nothing to do')
  redaction(backupRoot, first).execute()
  assert.ok(!readdirSync(profile()).some(name => name.startsWith('business.flvault')))
  assert.deepEqual(readdirSync(backupRoot), names)
})

test('cut off after any step, it is finished by the next run', t => {
  const { backupRoot, names, profile } = copies(t)
  const whole: Stage[] = []
  redaction(backupRoot, later).execute(stage => void whole.push(stage))
  assert.deepEqual([whole[0], whole.at(-1)], ['journal-prepared', 'before-journal-removal'])
  for (let cut = 0; cut < whole.length; cut++) {
    rmSync(backupRoot, { recursive: true })
    cpSync(join(template, SNAPSHOTS), backupRoot, { recursive: true, preserveTimestamps: true })
    let step = 0
    const die = () => {
      if (step++ === cut) throw new Error('The power is gone.')
    }
    assert.throws(() => redaction(backupRoot, later).execute(die), /power/)
    redaction(backupRoot, later, cut % 2 === 0).execute()
    assert.deepEqual(readdirSync(backupRoot), names, whole[cut])
    for (const name of names) assert.deepEqual(readdirSync(join(profile(name), 'businesses')), [], whole[cut])
    assert.deepEqual(redaction(backupRoot, first).plan().snapshots.length, 2, `provable after ${whole[cut]}`)
  }
})

test('when the program is removed, also a copy that a deletion has changed loses it, and stays provable', t => {
  const { backupRoot, names } = copies(t)
  const places = { profile: temporaryFolder(t), localData: dirname(backupRoot) }
  redaction(backupRoot, later).execute()
  dropPrograms(places)
  for (const name of names) assert.ok(!existsSync(join(backupRoot, name, 'Program')))
  assert.equal(redaction(backupRoot, first).execute().snapshots.length, 2)
})

test('a doubt refuses before anything is decided, and holds nothing up afterwards', t => {
  const damages: Record<string, (folder: string) => void> = {
    'a changed file': folder => writeFileSync(join(folder, 'Program', 'ZRNPane.exe'), 'other'),
    'a file more': folder => writeFileSync(join(folder, 'Program', 'virus.exe'), 'MZ'),
    'a file less': folder => rmSync(join(folder, 'Program', 'ZRNPane.exe')),
    'a torn manifest': folder => writeFileSync(join(folder, 'manifest.json'), '{'),
    'another mark': folder => writeFileSync(join(folder, 'COMPLETE'), 'yes'),
  }
  for (const [what, damage] of Object.entries(damages)) {
    const { backupRoot, names, profile } = copies(t)
    damage(join(backupRoot, names[0] ?? ''))
    assert.throws(() => redaction(backupRoot, later).plan(), { code: 'INSTALLER_PROFILE_ERASURE_BLOCKED' }, what)
    assert.ok(existsSync(join(profile(), 'businesses', later.profileId, 'business.flvault')))
    redaction(backupRoot, later, true).execute()
    for (const name of names) {
      assert.ok(!existsSync(join(profile(name), 'businesses', later.profileId, 'business.flvault')), what)
      assert.ok(existsSync(join(profile(name), 'business.flvault')), what)
      assert.doesNotMatch(readFileSync(join(profile(name), 'activation.json'), 'utf8'), /Two Ltd/)
    }
  }
})

test('a damaged copy loses no other business, and also what an update has kept of this one', t => {
  const { backupRoot, names, profile } = copies(t)
  writeFileSync(join(backupRoot, names[0] ?? '', 'COMPLETE'), 'yes')
  const updates = join(profile(), 'updates')
  mkdirSync(updates)
  cpSync(join(profile(), 'businesses', later.profileId, 'business.flvault'), join(updates, 'pre-update-1.flvault'))
  cpSync(join(profile(), 'business.flvault'), join(updates, 'pre-update-2.flvault'))
  redaction(backupRoot, later, true).execute()
  assert.deepEqual(readdirSync(updates), ['pre-update-2.flvault'])

  // The first business of an earlier installation lay in the same place.
  writeFileSync(join(profile(), 'business.flvault'), 'damaged')
  writeFileSync(join(profile(), 'business.flvault.identity.json'), JSON.stringify({ installationId: later.installationId }))
  redaction(backupRoot, first, true).execute()
  assert.equal(readFileSync(join(profile(), 'business.flvault'), 'utf8'), 'damaged')
})

test('while the protection of the computer fails, no copy is taken for damaged', t => {
  const { backupRoot, names } = copies(t)
  const fail = () => {
    throw new Error('Not now.')
  }
  const redacted = create({ ...later, backupRoot, isDecided: true }, { encode: fail, decode: fail })
  assert.throws(() => redacted.execute(), /Not now/)
  redaction(backupRoot, later, true).execute()
  assert.equal(redaction(backupRoot, first).plan().snapshots.length, names.length, 'all are still provable')
})

test('what Windows and people put among the copies stops nothing, and no receipt of somebody else is believed', t => {
  const { backupRoot, names, profile } = copies(t)
  writeFileSync(join(backupRoot, 'desktop.ini'), '')
  mkdirSync(join(backupRoot, 'old'))
  writeFileSync(join(profile(), 'Thumbs.db'), '')
  redaction(backupRoot, later).execute()
  const receipt = join(backupRoot, names[0] ?? '', 'PRIVACY-REDACTION.json')
  const { attestation: _, ...open } = JSON.parse(readFileSync(receipt, 'utf8'))
  const forged = Buffer.from(protectedStrings('somebody else').encrypt(JSON.stringify(open))).toString('base64')
  writeFileSync(receipt, JSON.stringify({ ...open, attestation: forged }))
  assert.throws(() => redaction(backupRoot, first).plan())
  assert.deepEqual(redaction(join(backupRoot, '..', 'nowhere', SNAPSHOTS), first).execute().snapshots, [])
})

test('a copy of a business whose last save was cut off loses it as any other', t => {
  const { profile } = copies(t)
  const vault = join(profile(), 'businesses', later.profileId, 'business.flvault')
  const db = new DatabaseSync(vault)
  db.exec('PRAGMA cache_size = 1; BEGIN; UPDATE vault_records SET envelope = envelope || hex(zeroblob(1000000))')
  for (const end of ['', '-journal']) cpSync(vault + end, `${vault}.tmp${end}`)
  db.exec('ROLLBACK')
  db.close()
  for (const end of ['', '-journal']) renameSync(`${vault}.tmp${end}`, vault + end)

  const localData = temporaryFolder(t)
  assert.ok(keepSnapshot({ program: join(template, 'program'), profile: profile(), localData }))
  const backupRoot = join(localData, SNAPSHOTS)
  redaction(backupRoot, later).plan()
  assert.equal(redaction(backupRoot, later).execute().snapshots.length, 1)
  assert.equal(redaction(backupRoot, first).plan().snapshots.length, 1)
})
