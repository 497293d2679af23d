import assert from 'node:assert/strict'
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, test } from 'node:test'
import { setClock } from '../shared/business-date.ts'
import type { PublicState } from '../shared/state.ts'
import { envelope } from '../vault/envelope.ts'
import { slot } from '../vault/key-slots.ts'
import { keyFor, openVault, seal } from '../vault/seal.ts'
import { type DiskMain, PASSWORD, startOn, temporaryFolder } from './disk.fake.ts'
import { rules } from './record-modules.ts'

const unlock = (main: DiskMain, input: object = { password: PASSWORD }) => main.call('vault-unlock', input)

const vaultIn = (folder: string) => join(folder, 'business.flvault')

describe('the first start', () => {
  test('makes a business with its Owner, and a recovery key to save through locks and restarts', async t => {
    const folder = temporaryFolder(t)
    const main = startOn(folder)
    await assert.rejects(unlock(main, { password: 'abc' }), /between 4 and 256/)
    assert.ok(!existsSync(vaultIn(folder)))
    const state = (await unlock(main)) as PublicState
    assert.deepEqual([state.currentUser.name, state.currentUser.role, state.recoveryPending], ['Owner', 'Owner', true])
    assert.ok(main.calls.some(([name]) => name === 'opened'))
    const { key } = main.state.session!
    main.lock()
    assert.ok(key.every(byte => byte === 0))

    const again = startOn(folder)
    assert.equal(((await unlock(again)) as PublicState).recoveryPending, true)
    assert.equal(again.state.session?.pendingRecovery, undefined)
    await assert.rejects(unlock(again), /Lock before switching/)
  })

  test('of a sole trader begins with a sole trader’s settings', async t => {
    const main = startOn(temporaryFolder(t))
    main.profile.businessType = 'sole'
    await unlock(main)
    assert.deepEqual([main.records.tax.businessType, main.records.company.businessType], ['sole', 'sole'])
  })
})

test('wrong passwords make everybody wait longer and longer, until somebody gets in', async t => {
  const main = startOn(temporaryFolder(t))
  t.after(() => setClock())
  let now = Date.parse('2026-10-15')
  setClock(() => now)
  await unlock(main)
  main.lock()
  for (const wait of [1500, 3000, 4500]) {
    await assert.rejects(unlock(main, { password: 'wrong horse' }), {
      message: 'Wrong password or damaged / incompatible file. Use storage recovery if needed. No empty records were created.',
    })
    now += wait - 1
    await assert.rejects(unlock(main), /Too many attempts/)
    now += 1
  }
  await assert.rejects(unlock(main, {}), /Enter a password/)
  main.state.attempts.failed = 40
  await assert.rejects(unlock(main, { password: PASSWORD, userId: 'nobody' }), /Wrong password/)
  assert.equal(main.state.attempts.waitUntil - now, 30_000)
  now += 30_000
  await unlock(main)
  assert.equal(main.state.attempts.failed, 0)
})

test('missing or damaged records are never replaced by empty ones', async t => {
  const folder = temporaryFolder(t)
  const main = startOn(folder)
  await unlock(main)
  main.lock()
  const file = vaultIn(folder)
  const whole = readFileSync(file)
  writeFileSync(file, whole.subarray(0, -100))
  await assert.rejects(unlock(startOn(folder)), /Recovery is required; records were not reset. Use Recover damaged/)
  rmSync(file)
  await assert.rejects(unlock(startOn(folder)), /file is missing.* Use Recover damaged/)
  rmSync(`${file}.backups`, { recursive: true })
  rmSync(`${file}.identity.json`)
  await assert.rejects(unlock(startOn(folder)), /file is missing/, 'the list of businesses remembers it too')
  assert.ok(!existsSync(file))
  writeFileSync(file, whole)
  await unlock(startOn(folder))
})

describe('records of an older program', () => {
  const salt = 'EBESExQVFhcYGRobHB0eHw=='

  /** The records as a program of that revision left them. */
  async function older(folder: string, revision: number, more: object = {}) {
    const records = { ...rules.initial(), schemaRevision: revision, installationId: 'old-business' }
    const key = await keyFor(PASSWORD, salt)
    writeFileSync(vaultIn(folder), JSON.stringify({ ...JSON.parse(seal(records, key, salt)), ...more }))
    return key
  }

  test('are upgraded only after the user has agreed, with a copy of the original', async t => {
    const folder = temporaryFolder(t)
    const key = await older(folder, 5)
    const original = readFileSync(vaultIn(folder))
    const main = startOn(folder)
    const reply = await unlock(main)
    assert.ok('migrationRequired' in reply)
    assert.deepEqual([reply.fromSchema, reply.toSchema, main.state.session, main.state.attempts.failed], [5, 9, undefined, 0])
    assert.deepEqual(readFileSync(vaultIn(folder)), original)

    const state = (await unlock(main, { password: PASSWORD, confirmMigration: true })) as PublicState
    assert.deepEqual([state.currentUser.role, state.recoveryPending], ['Owner', true])
    const backups = `${vaultIn(folder)}.backups`
    const kept = readdirSync(backups).find(name => name.startsWith('pre-migration-')) as string
    assert.deepEqual(readFileSync(join(backups, kept)), original)
    const saved = envelope(readFileSync(vaultIn(folder)))
    assert.equal(openVault(saved, key, rules).activity[0]?.entityId, 'schema-5-to-9')
    assert.deepEqual([saved.schemaRevision, saved.userSlots?.length, saved.salt], [9, 1, salt])
    // From now on the password opens the new Owner's slot.
    await unlock(startOn(folder))
  })

  test('that should have users but lack their key slots stay closed', async t => {
    const folder = temporaryFolder(t)
    await older(folder, 7)
    await assert.rejects(unlock(startOn(folder), { password: PASSWORD, confirmMigration: true }), /Local user credentials required/)
  })

  test('don’t let a disabled user in with a key slot from an older file', async t => {
    const folder = temporaryFolder(t)
    const main = startOn(folder)
    await unlock(main)
    const { key, db } = main.state.session!
    const [owner] = db.access.users
    const left = await slot(owner?.id ?? '', 'Owner', 'old password', key, db.installationId)
    main.lock()
    const file = vaultIn(folder)
    const sealed = envelope(readFileSync(file))
    writeFileSync(file, JSON.stringify({ ...sealed, userSlots: [left] }))
    await assert.rejects(unlock(startOn(folder), { password: 'old password' }), /User disabled or credentials have changed/)
  })
})

describe('settings that were recovered', () => {
  test('are saved once an Owner has said that they are right', async t => {
    const folder = temporaryFolder(t)
    await unlock(startOn(folder))
    const settings = join(folder, 'activation.json')
    writeFileSync(settings, '{')
    const main = startOn(folder)
    assert.equal(main.state.metadataStatus, 'needs-review')
    assert.throws(() => main.saveMetadata(), /recovered from a saved copy/)

    await unlock(main)
    await main.state.writes.drain()
    assert.equal(main.state.metadataStatus, 'needs-review', 'the question was put off')
    assert.equal(readFileSync(settings, 'utf8'), '{')

    main.lock()
    main.next('ask', 0)
    await unlock(main)
    await new Promise(setImmediate)
    await main.state.writes.drain()
    assert.deepEqual([main.state.metadataStatus, main.state.metadataFault], ['valid', undefined])
    assert.equal(main.calls.at(-1)?.[0], 'state-changed')
    assert.equal(startOn(folder).state.metadataStatus, 'valid')
  })
})
