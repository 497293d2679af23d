import assert from 'node:assert/strict'
import fs, { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { join } from 'node:path'
import { afterEach, describe, test } from 'node:test'
import { sampleBusiness } from '../../../tools/sample-business.ts'
import { setClock } from '../../shared/business-date.ts'
import type { PublicState } from '../../shared/state.ts'
import { envelope } from '../../vault/envelope.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { slot } from '../../vault/key-slots.ts'
import { keyFor, openVault, seal, sealVault, useBlocks } from '../../vault/seal.ts'
import { read } from '../../vault/vault-copy.ts'
import { changeOnlyMeta } from '../saving/metadata.ts'
import { activeProfile, vault } from '../process.ts'
import { PASSWORD, program } from '../program.fake.ts'
import { rules } from '../record-modules.ts'

afterEach(() => setClock())

describe('the first start', () => {
  test('makes a business with its Owner, and a recovery key to save through locks and restarts', async t => {
    const { state, unlock, lock } = await program(t)
    await assert.rejects(unlock('abc'), /between 4 and 256/)
    assert.ok(!existsSync(vault(state)))
    const { currentUser, recoveryPending } = await unlock()
    assert.deepEqual([currentUser.name, currentUser.role, recoveryPending], ['Owner', 'Owner', true])
    await assert.rejects(unlock(), /Lock before switching/)
    await lock()

    const again = await program(t, { folder: state.folder })
    assert.equal((await again.unlock()).recoveryPending, true)
    assert.equal(again.state.session?.pendingRecovery, undefined)
  })

  test('can be made again after the computer died in the middle of it', async t => {
    const { state, unlock } = await program(t)
    writeFileSync(`${vault(state)}.tmp`, '{"format":"fernl')
    assert.equal((await unlock()).recoveryPending, true)
  })

  test('of a sole trader begins with a sole trader’s settings', async t => {
    const { state, unlock } = await program(t)
    activeProfile(state).businessType = 'sole'
    const { data } = await unlock()
    assert.deepEqual([data.tax.businessType, data.company.businessType], ['sole', 'sole'])
  })
})

test('a vault that another program has open for a moment isn’t damaged, and opens afterwards', async t => {
  const made = await program(t)
  await made.unlock()
  await made.lock()
  const { state, ask, unlock } = await program(t, { folder: made.state.folder })
  const file = vault(state)
  utimesSync(file, 1, 1)
  for (const name of ['openSync', 'readFileSync'] as const) {
    const read = fs[name] as (...given: unknown[]) => unknown
    t.mock.method(fs, name, (...given: unknown[]) => {
      if (given[0] === file) throw Object.assign(new Error('EBUSY'), { code: 'EBUSY', syscall: 'open' })
      return read(...given)
    })
  }
  syncBuiltinESMExports()
  assert.equal((await ask('boot-state')).recoveryRequired, false)
  await assert.rejects(unlock(), /Close any other program that has it open/)
  t.mock.restoreAll()
  syncBuiltinESMExports()
  assert.deepEqual([state.attempts.failed, (await ask('boot-state')).loginUsers.length], [0, 1])
  await unlock()
})

test('wrong passwords make everybody wait longer and longer, until somebody gets in', async t => {
  const { state, ask, unlock, lock } = await program(t)
  let now = Date.parse('2026-10-15')
  setClock(() => now)
  await unlock()
  await lock()
  for (const wait of [1500, 3000, 4500]) {
    await assert.rejects(unlock('wrong horse'), { message: 'Wrong password.' })
    now += wait - 1
    await assert.rejects(unlock(), /Too many attempts/)
    now += 1
  }
  await assert.rejects(ask('vault-unlock', {}), /Enter a password/)
  now -= 3_600_000
  await assert.rejects(unlock('wrong horse'), /Wrong password/, 'the clock was set back')
  now += 30_000
  state.attempts.failed = 40
  await assert.rejects(ask('vault-unlock', { password: PASSWORD, userId: 'nobody' }), /Wrong password/)
  assert.equal(state.attempts.waitUntil - now, 30_000)
  now += 30_000
  await unlock()
  assert.equal(state.attempts.failed, 0)
})

test('missing or damaged records are never replaced by empty ones', async t => {
  const { state, unlock, lock } = await program(t)
  await unlock()
  await lock()
  const file = vault(state)
  const restart = async () => (await program(t, state)).unlock()
  const whole = readFileSync(file)
  writeFileSync(file, whole.subarray(0, -100))
  await assert.rejects(restart(), /damaged, or it belongs to another business.* Use Recover damaged/)
  rmSync(file)
  await assert.rejects(restart(), /file is missing.* Use Recover damaged/)
  rmSync(`${file}.backups`, { recursive: true })
  rmSync(`${file}.identity.json`)
  await assert.rejects(restart(), /file is missing/, 'the list of businesses remembers it too')
  assert.ok(!existsSync(file))
  writeFileSync(file, whole)
  await restart()
})

test('records of another business are not opened in the place of the own ones, but named', async t => {
  const [own, other] = [await program(t), await program(t)]
  for (const { open, lock } of [own, other]) {
    await open()
    await other.save(({ company }) => void (company.name = 'Shop Ltd')).catch(() => {})
    await lock()
  }
  copyFileSync(vault(other.state), vault(own.state))
  await assert.rejects(own.unlock(), /another business, “Shop Ltd”/)
  assert.equal(own.state.attempts.failed, 0)
})

test('records of a newer program are neither opened nor recovered over', async t => {
  const { state, ask, unlock, lock } = await program(t)
  await unlock()
  const token = state.session?.pendingRecovery
  await lock()
  const file = vault(state)
  const own = envelope(read(file))
  const message = 'This vault needs a newer ZRN Pane version. No data was changed.'
  for (const newer of [{ version: 9 }, { schemaRevision: 10 }]) {
    writeFileSync(file, JSON.stringify({ ...own, ...newer }))
    assert.equal((await ask('boot-state')).recoveryRequired, false)
    await assert.rejects(unlock(), { message })
    await assert.rejects(ask('recovery-login-reset', { token, newPassword: 'another', confirmResetUsers: true }), { message })
  }
})

test('records that only a newer program can read are not damaged, and no older copy takes their place', async t => {
  const { state, host, ask, unlock, lock } = await program(t)
  await unlock()
  const { db, salt, recovery } = state.session!
  const key = Buffer.from(state.session!.key)
  await lock()
  const file = vault(state)
  const copy = join(`${file}.backups`, 'older.flvault')
  copyFileSync(file, copy)
  const unknown = { ...db, preferences: { ...db.preferences, headerPinned: 'auto' as never } }
  const sealed = { ...envelope(sealVault(unknown, key, salt, recovery)), savedBy: '65535.0.0' }
  writeFileSync(file, JSON.stringify(sealed))
  const reason = 'These records were saved by version 65535.0.0. Install it or a newer one.'
  await assert.rejects(unlock(), { message: reason })
  host.next('showOpenDialog', { canceled: false, filePaths: [copy] })
  await assert.rejects(ask('storage-recover', { password: PASSWORD, confirm: true }), {
    message: `Storage recovery failed: ${reason} Current records were not reset.`,
  })

  writeFileSync(file, JSON.stringify({ ...sealed, data: `AAAA${sealed.data.slice(4)}` }))
  state.attempts.waitUntil = 0
  host.next('showOpenDialog', { canceled: false, filePaths: [copy] })
  assert.ok(await ask('storage-recover', { password: PASSWORD, confirm: true }), 'damaged ones are recovered all the same')
})

describe('records of an older program', () => {
  const salt = 'EBESExQVFhcYGRobHB0eHw=='

  /** A folder with records as a program of that revision left them. */
  async function older(t: Parameters<typeof temporaryFolder>[0], revision: number) {
    const folder = temporaryFolder(t)
    const records = { ...rules.initial(), schemaRevision: revision, installationId: 'old-business' }
    const key = await keyFor(PASSWORD, salt)
    writeFileSync(join(folder, 'business.flvault'), seal(records, key, salt))
    const { ask, state } = await program(t, { folder })
    return { key, ask, state, file: vault(state) }
  }

  test('are upgraded only after the user has agreed, with a copy of the original', async t => {
    const { key, ask, state, file } = await older(t, 5)
    const original = readFileSync(file)
    const reply = await ask('vault-unlock', { password: PASSWORD })
    assert.ok('migrationRequired' in reply)
    assert.deepEqual([reply.fromSchema, reply.toSchema, state.session, state.attempts.failed], [5, 9, undefined, 0])
    assert.deepEqual(readFileSync(file), original)

    const upgraded = (await ask('vault-unlock', { password: PASSWORD, confirmMigration: true })) as PublicState
    assert.deepEqual([upgraded.currentUser.role, upgraded.recoveryPending], ['Owner', true])
    const kept = readdirSync(`${file}.backups`).find(name => name.startsWith('pre-migration-')) ?? ''
    assert.deepEqual(readFileSync(join(`${file}.backups`, kept)), original)
    const saved = envelope(read(file))
    assert.equal(openVault(saved, key, rules).activity[0]?.entityId, 'schema-5-to-9')
    assert.deepEqual([saved.schemaRevision, saved.userSlots?.length, saved.salt], [9, 1, salt])
    // From now on the password opens the new Owner's slot.
    await (await program(t, state)).unlock()
  })

  test('that should have users but lack their key slots stay closed', async t => {
    const { ask } = await older(t, 7)
    await assert.rejects(ask('vault-unlock', { password: PASSWORD, confirmMigration: true }), /Local user credentials required/)
  })
})

test('large records that lack what this program fills are read so that it can', async t => {
  const { state, unlock, lock } = await program(t)
  await unlock()
  const { db, salt, recovery } = state.session!
  const key = Buffer.from(state.session!.key)
  await lock()
  const { workers, timesheets } = sampleBusiness({ invoices: 20 })
  const [entry] = timesheets
  assert.ok(entry)
  const { approvalState: _, workEntryId: __, originId: ___, ...older } = { ...entry, notes: 'Painted the fence and the gate. '.repeat(9) }
  const many = Array.from({ length: 1500 }, (_, i) => ({ ...older, id: `entry-${i}` }))
  useBlocks(key)
  writeFileSync(vault(state), sealVault({ ...db, workers, timesheets: many }, key, salt, recovery))
  await unlock()
  assert.ok(state.session?.db.timesheets.every(({ approvalState }) => approvalState === 'approved'))
})

test('a key slot from an older file lets nobody in any more', async t => {
  const { state, unlock, lock } = await program(t)
  await unlock()
  const { key, db } = state.session!
  const left = await slot(db.access.users[0]?.id ?? '', 'Owner', 'old password', key, db.installationId)
  await lock()
  const sealed = envelope(read(vault(state)))
  writeFileSync(vault(state), JSON.stringify({ ...sealed, userSlots: [left] }))
  await assert.rejects(unlock('old password'), /User disabled or credentials have changed/)
})

test('a business that opens but cannot be shown is locked again, so that nobody is kept out', async t => {
  const { state, unlock } = await program(t)
  const broken = t.mock.method(state.stateReadMetrics, 'begin', () => {
    throw new Error('a summary failed')
  })
  await assert.rejects(unlock(), /a summary failed/)
  assert.equal(state.session, undefined)
  broken.mock.restore()
  await unlock()
})

test('recovered settings are saved once an Owner has said that they are right', async t => {
  const first = await program(t)
  await first.unlock()
  const settings = join(first.state.folder, 'activation.json')
  writeFileSync(settings, '{')
  rmSync(`${settings}.previous`)
  const { host, state, window, unlock, lock } = await program(t, first.state)
  assert.equal(state.metadataStatus, 'needs-review')
  assert.throws(() => changeOnlyMeta(state, () => {}), /settings are damaged/)

  assert.equal((await unlock()).recoveryPending, true, 'nobody knows any more whether the recovery key was saved')
  await state.writes.drain()
  assert.equal(state.metadataStatus, 'needs-review', 'the question was put off')
  assert.equal(readFileSync(settings, 'utf8'), '{')

  async function accept() {
    await lock()
    host.next('showMessageBox', { response: 0, checkboxChecked: false })
    await unlock()
    await new Promise(setImmediate)
    await state.writes.drain()
  }
  mkdirSync(`${settings}.tmp`)
  await accept()
  const [, told] = host.calls.findLast(([name]) => name === 'showMessageBox') ?? []
  assert.deepEqual([state.metadataStatus, (told as { type?: string }).type], ['needs-review', 'error'], 'nobody thinks that it went well')
  rmSync(`${settings}.tmp`, { recursive: true })
  await accept()
  assert.deepEqual([state.metadataStatus, state.metadataFault, window.pushed.at(-1)], ['valid', undefined, ['state-changed']])
  assert.equal((await program(t, state)).state.metadataStatus, 'valid')
})
