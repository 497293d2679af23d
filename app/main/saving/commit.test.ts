import assert from 'node:assert/strict'
import { mkdirSync, readdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { isSaved } from '../../contract.ts'
import { save as saveOldInvoice } from '../../old-invoices/register.ts'
import { clientInput } from '../../records/clients/client-input.ts'
import { run } from '../../request.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { LIMITS } from '../../vault/limits.ts'
import { createCommit } from './commit.ts'
import { metaFile, vault } from '../process.ts'
import { PASSWORD, program } from '../program.fake.ts'
import { storageSafety } from './vault-file.ts'

test('a copy is saved by the running transaction only, and never over a later save', async t => {
  const { state, saving, save, open } = await program(t)
  await open()
  const before = readFileSync(vault(state))
  assert.throws(() => saving.commit(saving.copy()), /outside the active storage transaction/)
  const early = saving.copy()
  await save(({ company }) => void (company.name = 'Later'))
  await assert.rejects(
    state.writes.run(() => saving.commit(early)),
    /would undo that/,
  )
  assert.equal(state.session?.db.company.name, 'Later')
  assert.notDeepEqual(readFileSync(vault(state)), before)
})

test('records that no later start would open are never written', async t => {
  const { state, save, open } = await program(t)
  await open()
  const [before, { db }] = [readFileSync(vault(state)), state.session!]
  const log = [...db.activity]
  const faults: [change: (records: BusinessRecords) => unknown, refusal: RegExp][] = [
    [records => (records.lockMinutes = records.clients.push(clientInput({ name: 'Refused' })) - 1), /^Error: Invalid settings data\.$/],
    [({ preferences }) => (preferences.fontSize = 'huge' as never), /^Error: Invalid extended settings\.$/],
  ]
  for (const [change, refusal] of faults) await assert.rejects(save(change), refusal)
  assert.deepEqual(readFileSync(vault(state)), before)
  assert.equal(state.session?.db, db)
  assert.deepEqual(db.activity, log, 'the log tells of nothing that was refused')
})

test('what was saved before is no longer kept in memory', async t => {
  const { state, save, open } = await program(t)
  await open()
  const saved: WeakRef<object>[] = []
  for (const name of ['One', 'Two', 'Three', 'Four']) {
    await save(({ company }) => void (company.name = name))
    saved.push(new WeakRef(state.session!.db))
  }
  setFlagsFromString('--expose-gc')
  await new Promise(setImmediate)
  runInNewContext('gc')()
  assert.deepEqual(saved.map(records => records.deref() === undefined).slice(0, 3), [true, true, true])
})

test('in an archived business the program changes nothing by itself either', async t => {
  const { state, saving, save, open } = await program(t)
  await open()
  await save(records => void (records.businessLifecycle = { v: 1, status: 'archived' }))
  const job = () => state.writes.run(() => saving.commit(saving.copy()))
  await assert.rejects(run(undefined, state.sessionEpoch, job), { code: 'BUSINESS_ARCHIVED' })
})

test('settings and backups that can’t be written don’t make a save fail, but are shown', async t => {
  const { state, ask, save, open } = await program(t)
  await open()
  rmSync(`${vault(state)}.backups`, { recursive: true })
  writeFileSync(`${vault(state)}.backups`, '')
  mkdirSync(`${metaFile(state)}.tmp`)
  await save(({ company }) => void (company.nextInvoice = 7))
  const { data, storageSafety } = await ask('public-state')
  assert.equal(data.company.nextInvoice, 7)
  assert.equal(storageSafety.metadataStatus, 'needs-review')
  assert.match(
    storageSafety.metadataError ?? '',
    /^Records were saved, but activation\/settings could not be saved: .*a folder with the same name/,
  )
  assert.deepEqual([storageSafety.backup?.verifiedAt, storageSafety.backup?.errors.length], [null, 1])
})

test('a save that went well but can’t be shown says so, and has the page read again', async t => {
  const { state, open } = await program(t)
  await open()
  let told = 0
  const { copy, commit } = createCommit(state, {
    syncBackground: () => {},
    networkChanged() {},
    stateChanged: () => told++,
    publicState: () => {
      throw new Error('a summary failed')
    },
  })
  await assert.rejects(
    state.writes.run(() => commit(copy())),
    (error: Error) => isSaved(error) && error.message.startsWith('Your change was saved, but this screen cannot show it yet.'),
  )
  assert.equal(told, 1)
})

test('before old invoices are saved, the settings say which programs may open them', async t => {
  const { state, save, open } = await program(t)
  await open()
  const client = clientInput({ name: 'Acme Ltd' })
  await save(({ clients }) => void clients.push(client))
  const before = readFileSync(vault(state))
  const entry = { clientId: client.id, number: 'A-17', issuedOn: '2026-08-03', startsOn: '2026-09-01', dueOn: '2026-09-02' }
  const add = () => save(records => void saveOldInvoice(records, { ...entry, originalAmount: '1200', openingAmount: '' }, null))
  mkdirSync(`${metaFile(state)}.tmp`)
  await assert.rejects(add(), { code: 'EISDIR' })
  assert.deepEqual(readFileSync(vault(state)), before)
  assert.ok(!('historicalReceivablesReader' in state.meta))
  rmSync(`${metaFile(state)}.tmp`, { recursive: true })
  await add()
  assert.deepEqual([state.meta.historicalReceivablesReader, state.meta.historicalUnknownBalanceReader], [true, true])
})

test('a business that fills its file is warned from 70% on', async t => {
  const { state, open } = await program(t, { keepsOriginals: false })
  await open()
  const fill = (part: number) => {
    truncateSync(vault(state), Math.ceil(LIMITS.file * part))
    return storageSafety(state).size?.warning
  }
  assert.deepEqual([fill(0.69), fill(0.7)], [false, true])
})

test('passwords and keys stand nowhere in the clear', async t => {
  const { state, ask, choose, open } = await program(t)
  await open()
  await ask('local-user-save', { name: 'Anna', role: 'Staff', password: 'anna’s own', actorPassword: PASSWORD })
  await ask('password-change', { oldPassword: PASSWORD, newPassword: 'new password' })
  const { pendingRecovery = '', key, db } = state.session!
  choose('save', join(state.folder, 'exported'))
  await ask('recovery-key-export')
  rmSync(join(state.folder, 'exported'))

  const secrets = [PASSWORD, 'anna’s own', 'new password', pendingRecovery, key.toString('hex'), key.toString('base64')]
  const files = readdirSync(state.folder, { recursive: true, withFileTypes: true }).filter(entry => entry.isFile())
  const places = files.map(({ parentPath, name }) => readFileSync(join(parentPath, name), 'utf8'))
  assert.ok(places.length > 5)
  for (const secret of secrets) assert.ok(![...places, JSON.stringify(db)].some(text => text.includes(secret)), secret)
})
