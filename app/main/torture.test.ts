// A business's whole livelihood lies in its files. Whatever happens to them, the newest state that was saved must open, or
// stand among the copies that it can be recovered from; and nothing may take the place of records that don't open.

import assert from 'node:assert/strict'
import fs from 'node:fs'
import { join } from 'node:path'
import { after, before, type TestContext, test } from 'node:test'
import { isDeepStrictEqual } from 'node:util'
import type { BusinessRecords, User } from '../shared/records.ts'
import { envelope } from '../vault/envelope.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { killed, KILLS } from '../vault/killed.fake.ts'
import { random } from '../vault/random.fake.ts'
import { slot, unwrap } from '../vault/key-slots.ts'
import { accept } from '../vault/login.ts'
import { unwrapRecovery } from '../vault/recovery-key.ts'
import { openVault } from '../vault/seal.ts'
import { candidates, inspect } from '../vault/storage-inspection.ts'
import { strangers } from '../vault/strangers.fake.ts'
import { failing, LEAP, type Step, stepwise, unbroken } from './faults.fake.ts'
import { PASSWORD, program } from './program.fake.ts'
import { saveRecoveryKey } from './session/recovery-key.ts'
import { rules } from './record-modules.ts'
import { manyClients, saver } from './saver.fake.ts'

const { cpSync, readFileSync, rmSync, truncateSync, writeFileSync } = fs

let faults = 0
let lost = 0
after(() => console.log(`${faults} faults tried, ${lost} records lost`))

/** A business with some clients, to be copied and broken; and the same once it was large, so that it is sealed in blocks. */
let template = ''
let grown = ''
let key = Buffer.alloc(0)
const CLIENTS = 5

before(async t => {
  const { state, open } = await program(t as TestContext, { keepsOriginals: false })
  await open()
  key = Buffer.from(state.session!.key)
  const { addClient } = saver(state.folder, key)
  while ((await addClient()) < CLIENTS);
  template = state.folder

  grown = temporaryFolder(t as TestContext)
  cpSync(template, grown, { recursive: true })
  const { save } = saver(grown, key)
  await save(({ clients }) => void clients.push(...manyClients()))
  await save(records => void (records.clients = records.clients.slice(0, CLIENTS)))
  assert.deepEqual(
    [template, grown].map(folder => envelope(readFileSync(join(folder, 'business.flvault'))).version),
    [3, 4],
  )
})

const ownerOf = (records: BusinessRecords): User => {
  const [owner] = records.access.users
  assert.ok(owner)
  return owner
}

function business(t: TestContext, from = template) {
  const folder = temporaryFolder(t)
  cpSync(from, folder, { recursive: true, preserveTimestamps: true })
  return { folder, file: join(folder, 'business.flvault') }
}

const recordsIn = (file: string) => {
  try {
    return openVault(readFileSync(file), key, rules)
  } catch {
    return undefined
  }
}
const clientsIn = (file: string) => recordsIn(file)?.clients.length ?? -1

/** Counts what is missing of so many clients: in the vault, or where it doesn't open in the best copy that is offered. */
function check(file: string, saved: number, what: string) {
  faults++
  const found = clientsIn(file) >= 0 ? clientsIn(file) : Math.max(...candidates(file).map(clientsIn))
  lost += Math.max(0, saved - found)
  assert.ok(found >= saved, `${what}: ${found} of ${saved} clients are left`)
  assert.deepEqual(strangers(join(file, '..')), [], `${what}: a deletion of the business would stop at these`)
  return found
}

test('saves killed at random moments', { timeout: 600_000 }, async t => {
  const chance = random(t)
  await Promise.all(
    Array.from({ length: 4 }, async (_, i) => {
      const { folder, file } = business(t, i % 2 ? grown : template)
      let saved = CLIENTS
      for (let kill = 0; kill < KILLS; kill++) {
        saved = await killed([join(import.meta.dirname, 'saver.fake.ts'), folder, key.toString('hex')], chance() * 40)
        const found = check(file, saved, 'killed')
        assert.ok(clientsIn(file) >= 0 && found <= saved + 1)
      }
    }),
  )
})

for (const [name, dies, isGrown] of [
  ['the computer dies', true, false],
  ['the disk is full', false, false],
  ['the computer dies, with large records,', true, true],
] as const) {
  test(`${name} at steps of a save`, async t => {
    const leap = isGrown ? LEAP : 1
    for (let step = Math.floor(random(t)() * leap), reached = true; reached; step += leap) {
      const { folder, file } = business(t, isGrown ? grown : template)
      const { addClient } = saver(folder, key)
      let answered = CLIENTS
      reached = await failing(step, dies, async () => (answered = await addClient()))
      const found = check(file, answered, `${name} at step ${step}`)
      assert.ok(clientsIn(file) >= CLIENTS, 'the vault itself is whole')
      // The user goes on, after a restart or in the same session.
      const next = dies ? saver(folder, key) : { addClient }
      assert.equal(await next.addClient(), (dies ? found : answered) + 1)
      check(file, CLIENTS + 1, 'the next save')
    }
  })
}

test('a synchronising program brings another version at each step of a save: both are still there', async t => {
  const laptop = business(t)
  await saver(laptop.folder, key).save(({ company }) => void (company.name = 'Changed on the laptop'))
  for (let moment = 0, steps = 1; moment <= steps; moment++) {
    const { folder, file } = business(t)
    const { save } = saver(folder, key)
    const versions = ['Changed here']
    const step =
      (number: number): Step =>
      (_, [from, to], act) => {
        // Between the last look and the replacement there is no step: a rename gives back nothing of what it replaces.
        if (number !== moment || (from === `${file}.tmp` && to === file)) return act()
        unbroken.copyFileSync(laptop.file, join(folder, '.sync'))
        unbroken.renameSync(join(folder, '.sync'), file)
        versions.push('Changed on the laptop')
        return act()
      }
    steps = await stepwise(step, () => save(({ company }) => void (company.name = 'Changed here')))
    const names = new Set([file, ...candidates(file)].map(path => recordsIn(path)?.company.name))
    const missing = versions.filter(name => !names.has(name))
    faults++
    lost += missing.length
    assert.deepEqual(missing, [], `at step ${moment} of ${steps}`)
  }
})

test('the computer dies at each step of a password change: the old one opens, or the new one', async t => {
  const { db } = saver(business(t).folder, key).state.session!
  const { id, name, slot: old } = ownerOf(db)
  const changed = await slot(id, name, 'new password', key, db.installationId)
  assert.deepEqual(await unwrap(changed, 'new password', db.installationId), key)
  for (let step = 0, reached = true; reached; step++) {
    const { folder, file } = business(t)
    const { save } = saver(folder, key)
    reached = await failing(step, true, () => save(records => void (ownerOf(records).slot = changed)))
    check(file, CLIENTS, 'password change')
    const { userSlots } = envelope(readFileSync(file))
    const found = [old, changed].find(known => isDeepStrictEqual([known], userSlots))
    assert.ok(found)
    accept(openVault(readFileSync(file), key, rules), found)
  }
})

test('the computer dies at each step of saving a recovery key: one of the saved keys opens the business', async t => {
  for (let step = 0, reached = true; reached; step++) {
    const { folder, file } = business(t)
    const { state } = saver(folder, key)
    const saveKey = () => state.writes.run(() => saveRecoveryKey(state, state.session!, join(folder, 'key.txt')))
    await saveKey()
    reached = await failing(step, true, saveKey)
    check(file, CLIENTS, 'recovery key')
    const { recovery } = envelope(readFileSync(file))
    const opens = fs.readdirSync(folder).some(name => {
      const [, token] = /^Recovery key: (.+)$/m.exec(name.includes('key') ? readFileSync(join(folder, name), 'utf8') : '') ?? []
      try {
        return unwrapRecovery(recovery, token).equals(key)
      } catch {
        return false
      }
    })
    assert.ok(opens, `no key opens the business after step ${step}`)
  }
})

for (const large of [false, true]) {
  test(`a file that is cut off or has a wrong byte never passes for a good one${large ? ', with large records' : ''}`, t =>
    damage(t, large ? grown : template))
}

async function damage(t: TestContext, from: string) {
  const chance = random(t)
  const { folder, file } = business(t, from)
  const whole = readFileSync(file)
  for (let fault = 0; fault < (from === grown ? 60 : 300); fault++) {
    const at = Math.floor(chance() * whole.length)
    writeFileSync(file, whole)
    if (fault % 3 === 0) truncateSync(file, at)
    else writeFileSync(file, whole.with(at, whole[at]! ^ (1 << (fault % 8))))
    // Names and numbers outside of the sealed records may differ; the records never do.
    assert.ok([-1, CLIENTS].includes(clientsIn(file)))
    check(file, CLIENTS, `byte ${at}`)
  }

  // Damaged behind the program's back, it is set aside by the next save, and never kept as the previous copy.
  writeFileSync(file, whole)
  const { addClient } = saver(folder, key)
  await addClient()
  writeFileSync(file, readFileSync(file).subarray(0, -99))
  assert.equal(await addClient(), CLIENTS + 2)
  check(file, CLIENTS + 2, 'damaged while open')
  assert.equal(clientsIn(`${file}.previous`), CLIENTS)
}

test('a vault that is gone is recovered from its backups, and nothing else takes its place', async t => {
  const { folder, file } = business(t)
  rmSync(file)
  rmSync(`${file}.previous`)
  check(file, CLIENTS, 'missing')
  const { ask, choose, unlock } = await program(t, { folder, keepsOriginals: false })
  await assert.rejects(unlock(), /file is missing/)
  assert.ok(!fs.existsSync(file) && inspect(file).recoveryRequired)
  choose('open', candidates(file)[0] ?? '')
  const recovered = await ask('storage-recover', { password: PASSWORD, confirm: true })
  assert.equal(recovered?.data.clients.length, CLIENTS)
  check(file, CLIENTS, 'recovered')
})
