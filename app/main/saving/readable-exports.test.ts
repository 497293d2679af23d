import assert from 'node:assert/strict'
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, type TestContext, test } from 'node:test'
import { SAVED } from '../../contract.ts'
import { setClock } from '../../shared/business-date.ts'
import { PASSWORD, program } from '../program.fake.ts'
import { readableExports } from './readable-exports.ts'

afterEach(() => setClock())

async function exporter(t: TestContext) {
  const { state, saving, lock, unlock } = await program(t)
  await unlock()
  const folder = join(state.folder, 'exports')
  mkdirSync(folder)
  return { state, lock, folder, saving, ...readableExports(state, saving) }
}

test('an export takes the place of an older file only when it is complete, and leaves a line in the activity log', async t => {
  const { state, folder, auditedExport } = await exporter(t)
  const file = join(folder, 'clients.csv')
  writeFileSync(file, 'the older one')
  await assert.rejects(auditedExport(file, { toString: () => 'no bytes' } as never))
  assert.deepEqual([readFileSync(file, 'utf8'), readdirSync(folder)], ['the older one', ['clients.csv']])

  await auditedExport(file, 'the new one', { entityType: 'clients', count: 3 })
  assert.equal(readFileSync(file, 'utf8'), 'the new one')
  const entry = state.session?.db.activity[0]
  assert.deepEqual([entry?.action, entry?.entityType], ['Exported clients.csv', 'clients'])
})

test('nothing is exported for somebody who has left', async t => {
  const { lock, folder, auditedExport } = await exporter(t)
  const file = join(folder, 'clients.csv')
  const exporting = auditedExport(file, 'clients')
  await lock()
  await assert.rejects(exporting, /Session changed during export/)
  assert.equal(existsSync(file), false)
})

test('an export that is there but could not be noted says both', async t => {
  const { state, folder, auditedExport } = await exporter(t)
  const file = join(folder, 'clients.csv')
  state.quitting = true
  await assert.rejects(auditedExport(file, 'clients'), { code: 'EXPORT_AUDIT_UNCONFIRMED' })
  assert.ok(existsSync(file))
})

test('an export that was noted is a good one, also where the page cannot be shown the records', async t => {
  const { state, folder, saving } = await exporter(t)
  const commit: typeof saving.commit = records => {
    saving.commit(records)
    throw Object.assign(new Error('The screen cannot be drawn.'), { code: SAVED })
  }
  await readableExports(state, { ...saving, commit }).auditedExport(join(folder, 'clients.csv'), 'clients')
  assert.equal(state.session?.db.activity[0]?.action, 'Exported clients.csv')
})

test('who guesses the password waits longer each time, until it is right', async t => {
  const { reauthenticateExport } = await exporter(t)
  let now = Date.now()
  setClock(() => now)
  const attempt = (password: string) => reauthenticateExport({ password })
  for (const wait of [1_500, 3_000, 4_500]) {
    await assert.rejects(attempt('guess'), /Password verification failed or session changed/)
    now += wait - 1
    await assert.rejects(attempt(PASSWORD), /Wait before retrying password verification/)
    now += 1
  }
  await attempt(PASSWORD)
  await assert.rejects(attempt(''), /Password verification failed/)
  now += 1_500
  await attempt(PASSWORD)
})

test('a business that belongs to an account asks that one while it is online, and otherwise the password', async t => {
  const { state, saving, save, ask, unlock } = await program(t)
  await unlock()
  const { reauthenticateExport } = readableExports(state, saving)
  const usesAccount = async () => (await ask('public-state')).sensitiveActionUsesGoogle
  let confirmed = 0
  let isThere = true
  state.identities.push(
    { owns: () => false, confirm: () => Promise.reject(new Error('Of another business.')) },
    {
      owns: () => true,
      async confirm() {
        if (!isThere) throw new Error('Sign in again.')
        confirmed++
      },
    },
  )
  await save(({ preferences }) => void (preferences.offline = false))
  assert.equal(await usesAccount(), true)
  await reauthenticateExport({})
  isThere = false
  await assert.rejects(reauthenticateExport({ password: PASSWORD }), /^Error: Sign in again/)
  await save(({ preferences }) => void (preferences.offline = true))
  assert.equal(await usesAccount(), false)
  await reauthenticateExport({ password: PASSWORD })
  await assert.rejects(reauthenticateExport({}), /Password verification failed/)
  assert.equal(confirmed, 1)
})
