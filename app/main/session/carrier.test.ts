import assert from 'node:assert/strict'
import { randomBytes } from 'node:crypto'
import { existsSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { clientInput } from '../../records/clients/client-input.ts'
import { activeOwners } from '../../records/users/users.ts'
import type { BusinessRecords, User } from '../../shared/records.ts'
import { owner } from '../../vault/login.ts'
import * as profiles from '../../vault/profiles.ts'
import { createMainSide } from '../main-side.ts'
import { vault } from '../process.ts'
import { program } from '../program.fake.ts'
import { addReceipt, pdf } from '../receipts.fake.ts'
import { carrierOf } from './carrier.ts'
import { opening } from './opening.ts'

/** A business with a receipt, and what those get who carry it. */
async function carried(t: TestContext) {
  const made = await program(t)
  await made.open()
  await made.save(records => {
    records.company.name = 'Hill Plumbing'
    addReceipt(records, pdf())
  })
  const side = createMainSide(made.host, made.state)
  return { ...made, main: side.main, carrier: carrierOf(made.state, side, opening(side.main, made.state, side)) }
}

function first(records: BusinessRecords): User {
  for (const found of activeOwners(records)) return found
  throw new Error('There is no Owner.')
}

test('a business opens with its key alone, after another one; a wrong key leaves all closed, and the password still works', async t => {
  const { state, main, carrier, unlock, window } = await carried(t)
  const key = Buffer.from(carrier.session.key)
  const before = state.meta.activeBusinessId

  // As for somebody who has signed in to an account: a new business with a key and an Owner of its own.
  const own = randomBytes(32)
  const next = await main.transaction(async () => {
    await carrier.lock({ staysSignedIn: true })
    main.changeMetadata(meta => void (meta.activeBusinessId = profiles.add(meta, state.folder, 'Second business').id))
    return carrier.begin({ key: Buffer.from(own), signIn: (records, key) => owner(records, randomBytes(24).toString('hex'), key) })
  })
  assert.deepEqual([next.business.label, next.data.expenses.length, carrier.session.key.equals(own)], ['Second business', 0, true])

  const open = (with_: Buffer) =>
    main.transaction(async () => {
      await carrier.lock({ staysSignedIn: true })
      main.changeMetadata(meta => void (meta.activeBusinessId = before))
      return carrier.open({ key: () => ({ key: Buffer.from(with_) }), signIn: first })
    })
  await assert.rejects(open(own))
  assert.deepEqual([state.session, state.originals], [undefined, undefined])
  const { data } = await open(key)
  assert.deepEqual([data.company.name, data.expenses.length], ['Hill Plumbing', 1])
  assert.ok(!window.pushed.flat().includes('session-locked'))

  await carrier.lock()
  assert.equal((await unlock()).data.company.name, 'Hill Plumbing')
})

test('whoever has another business open locks first', async t => {
  const { main, carrier } = await carried(t)
  const { key } = carrier.session
  await assert.rejects(
    main.transaction(() => carrier.open({ key: () => ({ key }), signIn: first })),
    /Lock before switching/,
  )
  assert.equal(main.records.company.name, 'Hill Plumbing')
})

test('a proven copy is written of the open business, with its receipts', async t => {
  const { state, main, carrier } = await carried(t)
  const file = join(state.folder, 'copy.flvault')
  await main.transaction(() => carrier.backup(file))
  assert.ok(existsSync(file))
  assert.equal(carrier.settingsAreSound, true)
})

test('an account that opens an older vault by itself is asked whether to go on with the newest copy', async t => {
  const { state, host, main, carrier, save } = await carried(t)
  const { key } = carrier.session
  const held = Buffer.from(key)
  const older = join(state.folder, 'older.flvault')
  await main.transaction(() => carrier.backup(older))
  await save(({ clients }) => void clients.push(clientInput({ name: 'Acme' })))
  await carrier.lock()
  renameSync(older, vault(state))
  host.next('showMessageBox', { response: 0, checkboxChecked: false })
  const { data } = await main.transaction(() => carrier.open({ key: () => ({ key: Buffer.from(held) }), signIn: first }))
  assert.deepEqual([data.clients.map(({ name }) => name), data.expenses.length], [['Acme'], 1])
})

test('a full disk is no reason to go on with an older copy of a damaged business', async t => {
  const { state, host, main, carrier, save } = await carried(t)
  const held = Buffer.from(carrier.session.key)
  await save(({ clients }) => void clients.push(clientInput({ name: 'Acme' })))
  await carrier.lock()
  writeFileSync(vault(state), 'damaged')
  let room = 0
  const recover = () =>
    main.transaction(() =>
      carrier.recover({
        key: () => ({ key: Buffer.from(held) }),
        signIn: first,
        settle(session) {
          if (room++ === 0) throw Object.assign(new Error('no space left'), { code: 'ENOSPC' })
          return session
        },
      }),
    )
  await assert.rejects(recover(), { code: 'ENOSPC' })
  assert.deepEqual([room, state.session], [1, undefined])
  host.next('showMessageBox', { response: 0, checkboxChecked: false })
  assert.equal((await recover())?.data.company.name, 'Hill Plumbing')
})
