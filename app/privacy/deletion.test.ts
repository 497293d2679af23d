// Whoever deletes a business deletes all of it and nothing else, whatever comes in between.

import assert from 'node:assert/strict'
import fs, { cpSync, existsSync, lstatSync, mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { dirname, join, relative } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { afterEach, type TestContext, test } from 'node:test'
import { fakeHost } from '../host/fake.ts'
import { fakeCarrier } from '../main/carrier.fake.ts'
import { fakeMain } from '../main/fake.ts'
import { failing, type Step, stepwise } from '../main/faults.fake.ts'
import { createMainSide } from '../main/main-side.ts'
import { activeProfile, vault } from '../main/process.ts'
import { PASSWORD, type Program, program } from '../main/program.fake.ts'
import { addReceipt, pdf } from '../main/receipts.fake.ts'
import { business } from '../main/sample.fake.ts'
import { clientInput } from '../records/clients/client-input.ts'
import { now, setClock } from '../shared/business-date.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { openVault } from '../vault/seal.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { random } from '../vault/random.fake.ts'
import { read } from '../vault/vault-copy.ts'
import { rules } from '../main/record-modules.ts'
import { begin, execute, type Journal, pending, prepare } from './erasure.ts'
import { ERASURE_JOURNAL } from './installer-snapshots.ts'
import { deletionHandlers } from './operations.ts'

afterEach(() => setClock())

interface Made {
  /** Everything that this test has written. */
  all: string
  data: string
  journal: Journal
  key: Buffer
  /** Told in names only: the business that goes, and the one that stays. */
  goes: string
  stays: string
}

const files = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .map(entry => relative(folder, join(entry.parentPath, entry.name)))
    .toSorted()

/** The settings keep older copies of their own. */
const names = (folder: string) => files(folder).filter(name => !/activation\.json\./.test(name))

type Prepare = (made: Program, drive: string) => unknown
interface Way {
  first: boolean
  keepsOriginals: boolean
  prepare?: Prepare
}

async function moveTo({ ask, choose }: Program, drive: string) {
  choose('open', drive)
  const plan = await ask('storage-folder-choose')
  assert.ok(!plan.cancelled)
  await ask('storage-folder-move', { confirm: true, token: plan.token })
}

const WAYS: Readonly<Record<string, Way>> = {
  'the first business, in one file': { first: true, keepsOriginals: false },
  'the first business, with a store': { first: true, keepsOriginals: true },
  'a later business': { first: false, keepsOriginals: true },
  'a business on another drive': { first: false, keepsOriginals: true, prepare: moveTo },
  'the first business, moved twice and archived': {
    first: true,
    keepsOriginals: false,
    async prepare(made, drive) {
      await moveTo(made, drive)
      await moveTo(made, drive)
      await made.ask('business-status-set', { archived: true, confirm: true })
    },
  },
  'a business with a second place for its backups': {
    first: false,
    keepsOriginals: true,
    async prepare({ ask, choose, save }, drive) {
      choose('open', drive)
      await ask('backup-location-choose')
      await save(({ company }) => void (company.phone = '0113 496 0000'))
    },
  },
}

/** Two businesses, of which the last one that is opened goes. */
async function twoBusinesses(t: TestContext, { first, keepsOriginals, prepare: live }: Way): Promise<Made & { made: Program }> {
  const all = temporaryFolder(t)
  const [data, drive] = [join(all, 'data'), join(all, 'drive')]
  mkdirSync(drive)
  const made = await program(t, { folder: data, keepsOriginals })
  const fill = (name: string) =>
    made.save(records => {
      records.company.name = name
      addReceipt(records, pdf())
    })
  await made.open()
  const one = made.state.meta.activeBusinessId
  await fill('One Ltd')
  await made.ask('business-create', { label: 'Two Ltd', businessType: 'limited' })
  const two = made.state.meta.activeBusinessId
  await made.unlock()
  await fill('Two Ltd')
  if (first) {
    await made.ask('business-switch', one)
    await made.unlock()
  }
  await live?.(made, drive)
  const { db, key } = made.state.session!
  const journal = prepare({
    profileId: made.state.meta.activeBusinessId,
    installationId: db.installationId,
    userIds: db.access.users.map(({ id }) => id),
    locations: activeProfile(made.state).storageLocations ?? [],
  })
  const [goes, stays] = first ? [one, two] : [two, one]
  return { all, data, journal, key: Buffer.from(key), goes, stays, made }
}

const remove = async ({ ask }: Program) => {
  const { token } = await ask('local-deletion-preview')
  return ask('local-deletion-confirm', { token, password: PASSWORD, confirm: true })
}

/** No file opens with its key any more, and nothing tells its name or its id; second backups are the user's own. */
function assertGone({ all, data, key, goes, journal }: Made, name: string) {
  for (const way of files(all)) {
    const path = join(all, way)
    if (!lstatSync(path).isFile() || /^drive.ZRNPane-/.test(way)) continue
    assert.throws(() => openVault(read(path), key, rules), Error, way)
    const text = readFileSync(path, 'latin1')
    for (const word of [name, journal.installationId, ...(goes === 'legacy' ? [] : [goes])])
      assert.ok(!text.includes(word), `${way}: ${word}`)
  }
  assert.deepEqual(pending(data), [])
}

/** Steps at which the power goes, of some hundred: all of them with `STEPS=all`. */
const STEPS = process.env['STEPS'] === 'all' ? Number.POSITIVE_INFINITY : 8

for (const [what, way] of Object.entries(WAYS)) {
  test(`${what} is deleted, also when the power goes in the middle`, async t => {
    const { made, ...told } = await twoBusinesses(t, way)
    const { all, data, journal, stays } = told
    const name = way.first ? 'One Ltd' : 'Two Ltd'
    const before = temporaryFolder(t)
    cpSync(all, before, { recursive: true })

    const { boot, kept } = await remove(made)
    assert.deepEqual([boot.activeBusinessId, boot.sessionOpen, kept], [stays, false, []])
    assertGone(told, name)
    const left = names(all)
    assert.equal((await made.unlock()).data.expenses.length, 1, 'the other one opens as always')
    await made.lock()

    // What is decided is finished by the next start, and if that is cut off too, by the one after it.
    const next = random(t)
    const start = () => program(t, { folder: data, keepsOriginals: way.keepsOriginals })
    let steps = 0
    const cutOff = async (step: number) => {
      rmSync(all, { recursive: true })
      cpSync(before, all, { recursive: true })
      begin(data, journal)
      return failing(step, true, start)
    }
    while (await cutOff(steps)) steps += 16
    const moments = Array.from({ length: Math.min(STEPS, steps) }, (_, step) => (STEPS < steps ? Math.floor(next() * steps) : step))
    for (const moment of moments) {
      await cutOff(moment)
      const { host, state } = await start()
      assert.deepEqual([host.ended, state.meta.activeBusinessId], [false, stays], `step ${moment}`)
      assertGone(told, name)
      assert.deepEqual(names(all), left, `step ${moment}`)
    }
  })
}

test('before it is written down a deletion has not begun', async t => {
  const { made, ...told } = await twoBusinesses(t, { first: true, keepsOriginals: true })
  const { data, journal } = told
  let isBegun = false
  const tryOnce = () => {
    isBegun = false
    begin(data, journal)
    isBegun = true
  }
  for (let once = 0; await failing(once, false, tryOnce); once++) {
    assert.equal(pending(data).length, Number(isBegun), `whoever is told that it failed goes on working: ${once}`)
    rmSync(join(data, ERASURE_JOURNAL), { recursive: true, force: true })
  }
  rmSync(join(data, ERASURE_JOURNAL), { recursive: true })

  let step = 0
  while (await failing(step, true, () => begin(data, journal))) {
    step++
    if (pending(data).length) break
    assert.equal((await program(t, { folder: data })).state.meta.profiles.length, 2)
  }
  assert.ok(step > 3)
  await made.lock()
  assert.throws(() => execute(data, { ...journal, userIds: [] }), /journal changed/, 'only what was written down is deleted')
  writeFileSync(join(data, ERASURE_JOURNAL, `${journal.transactionId}.json`), '{')
  const { state, unlock } = await program(t, { folder: data })
  assert.equal(state.meta.profiles.length, 2, 'a damaged note takes nothing, and keeps nobody out')
  await unlock()
})

test('on a drive that can only be read nothing is decided', async t => {
  const { made, data, all } = await twoBusinesses(t, { first: false, keepsOriginals: true, prepare: moveTo })
  const readOnly: Step = (_, [path], act) => {
    if (String(path).startsWith(join(all, 'drive'))) throw Object.assign(new Error('EROFS'), { code: 'EROFS', syscall: 'open' })
    return act()
  }
  const refused: string[] = []
  const work = () => made.ask('local-deletion-preview').catch((error: Error) => void refused.push(error.message))
  await stepwise(() => readOnly, work)
  assert.match(refused.join(), /Nothing was deleted, because .* is read-only/)
  assert.deepEqual(pending(data), [])
  assert.equal((await remove(made)).localRecordsDeleted, true)
})

/** Does work while nothing whose path begins so can be removed, nor written where the drive is read-only. */
async function held<T>(start: string, code: string, work: () => Promise<T>): Promise<T> {
  const step: Step = (name, [path], act) => {
    const isStopped = name.startsWith('rm') || (code === 'EROFS' && name !== 'mkdirSync')
    if (isStopped && String(path).startsWith(start)) throw Object.assign(new Error(code), { code, syscall: name })
    return act()
  }
  const { promise, resolve, reject } = Promise.withResolvers<T>()
  await stepwise(
    () => step,
    () => work().then(resolve, reject),
  )
  return promise
}

const told = ({ host }: Program) =>
  host.calls.flatMap(([name, box]) => (name === 'showMessageBox' ? [(box as { detail: string }).detail] : [])).join()

const HINDRANCES: Readonly<Record<string, [Way, (made: Made) => string, code: string]>> = {
  'another program has backups of the first business open': [
    { first: true, keepsOriginals: false },
    ({ data }) => join(data, 'business.flvault.backups'),
    'EBUSY',
  ],
  'the records of a later business may not be changed': [
    { first: false, keepsOriginals: true },
    ({ data, goes }) => join(data, 'businesses', goes, 'business.flvault'),
    'EPERM',
  ],
  'all businesses can only be read since': [{ first: false, keepsOriginals: false }, ({ data }) => data, 'EROFS'],
  'its drive can only be read since': [{ first: true, keepsOriginals: true, prepare: moveTo }, ({ all }) => join(all, 'drive'), 'EROFS'],
}

for (const [what, [way, place, code]] of Object.entries(HINDRANCES)) {
  test(`a deletion that can’t finish keeps no other business closed, and its user hears what waits: ${what}`, async t => {
    const { made, ...given } = await twoBusinesses(t, way)
    const { data, journal, goes, stays } = given
    await made.lock()
    begin(data, journal)
    const start = async () => {
      const next = await program(t, { folder: data, keepsOriginals: way.keepsOriginals })
      assert.deepEqual([next.host.ended, next.state.meta.profiles.map(({ id }) => id)], [false, [stays]])
      assert.equal((await next.unlock()).data.expenses.length, 1)
      await next.lock()
      return told(next)
    }
    for (const _ of ['the first start', 'the next one']) assert.ok((await held(place(given), code, start)).includes(place(given)))
    assert.equal(await start(), '')
    assertGone(given, goes === 'legacy' ? 'One Ltd' : 'Two Ltd')
  })
}

test('settings that were damaged meanwhile keep nobody out: once somebody has looked at them, the deletion ends', async t => {
  const { made, ...given } = await twoBusinesses(t, { first: false, keepsOriginals: false })
  const { data, journal, stays } = given
  await made.lock()
  begin(data, journal)
  for (const name of readdirSync(data)) if (name.startsWith('activation.json')) writeFileSync(join(data, name), 'damaged')
  const next = await program(t, { folder: data })
  assert.deepEqual(
    next.state.meta.profiles.map(({ id }) => id),
    [stays],
  )
  for (const _ of ['what waits', 'the settings']) next.host.next('showMessageBox', { response: 0, checkboxChecked: false })
  await next.unlock()
  await next.lock()
  await program(t, { folder: data })
  assertGone(given, 'Two Ltd')
})

test('a note of a deletion that can’t be read keeps nobody out, and waits', async t => {
  const { made, ...given } = await twoBusinesses(t, { first: false, keepsOriginals: false })
  const { data, journal, stays } = given
  await made.lock()
  const note = begin(data, journal)
  const read = fs.readFileSync as (...given: unknown[]) => unknown
  t.mock.method(fs, 'readFileSync', (...given: unknown[]) => {
    if (given[0] === note) throw Object.assign(new Error('EIO'), { code: 'EIO', syscall: 'read' })
    return read(...given)
  })
  syncBuiltinESMExports()
  const next = await program(t, { folder: data, keepsOriginals: false })
  t.mock.restoreAll()
  syncBuiltinESMExports()
  await next.ask('business-switch', stays)
  assert.equal((await next.unlock()).data.expenses.length, 1)
  await next.lock()
  await program(t, { folder: data, keepsOriginals: false })
  assertGone(given, 'Two Ltd')
})

test('where the only business can’t be removed yet, a new one begins elsewhere, and stays', async t => {
  const made = await program(t, { keepsOriginals: false })
  await made.open()
  const { folder, session } = made.state
  const file = vault(made.state)
  const { installationId } = session!.db
  await made.lock()
  begin(folder, prepare({ profileId: 'legacy', installationId, userIds: [] }))
  const next = await held(file, 'EBUSY', () => program(t, { folder }))
  await next.unlock('another password')
  await next.save(({ company }) => void (company.name = 'Next Ltd'))
  await next.lock()
  const last = await program(t, { folder })
  assert.deepEqual([existsSync(file), pending(folder)], [false, []])
  assert.equal((await last.unlock('another password')).data.company.name, 'Next Ltd')
})

test('what a synchronised folder brings back of an ended deletion takes no other business in the same place, and not the same one again', async t => {
  const made = await program(t, { keepsOriginals: false })
  await made.open()
  const { folder, session } = made.state
  const { installationId } = session!.db
  const backup = join(temporaryFolder(t), 'backup.flvault')
  cpSync(vault(made.state), backup)
  const { transactionId } = await remove(made)
  const comesBack = () => begin(folder, { ...prepare({ profileId: 'legacy', installationId, userIds: [] }), transactionId })
  const opens = async (password?: string) => {
    await made.save(({ company }) => void (company.name = 'Next Ltd'))
    await made.lock()
    comesBack()
    const again = await program(t, { folder })
    assert.deepEqual(pending(folder), [])
    assert.equal((await again.unlock(password)).data.company.name, 'Next Ltd')
  }
  await made.unlock('another password')
  await opens('another password')
  for (const name of readdirSync(folder)) if (name.startsWith('business.flvault')) rmSync(join(folder, name), { recursive: true })
  made.choose('open', backup)
  await made.ask('storage-recover', { password: PASSWORD, confirm: true })
  await opens()
})

test('what somebody has put beside the records stays, and he hears of it', async t => {
  const { made, data, goes, all } = await twoBusinesses(t, { first: false, keepsOriginals: true, prepare: moveTo })
  const drive = dirname(vault(made.state))
  const own = join(data, 'businesses', goes)
  const photos = join(all, 'photos')
  mkdirSync(photos)
  const old = join(drive, 'business.flvault.old')
  mkdirSync(old)
  const strangers = [join(own, 'Invoice 12.pdf'), join(own, 'business.flvault.backups', 'my own copy.flvault'), join(drive, 'holiday.jpg')]
  writeFileSync(join(old, 'letters.txt'), 'mine')
  for (const file of [...strangers, join(photos, 'cat.jpg')]) writeFileSync(file, 'mine')
  symlinkSync(photos, join(own, 'business.flvault.photos'))
  const { stays } = await made.ask('local-deletion-preview')
  assert.deepEqual(new Set(stays), new Set([...strangers, photos, old]))
  const { kept } = await remove(made)
  assert.deepEqual(new Set(kept), new Set(stays))
  for (const file of [...strangers, join(photos, 'cat.jpg')]) assert.equal(readFileSync(file, 'utf8'), 'mine')
  assert.deepEqual(files(drive), ['business.flvault.old', join('business.flvault.old', 'letters.txt'), 'holiday.jpg'])
  // What has stayed doesn't bring the business back.
  assert.equal((await program(t, { folder: data })).state.meta.profiles.length, 1)
})

test('copies from before an update go with their business, half-written ones too, and one that can’t be told stops it in time', async t => {
  const { made, data, stays } = await twoBusinesses(t, { first: false, keepsOriginals: true })
  await made.save(({ clients }) => clients.push(...Array.from({ length: 60 }, (_, i) => clientInput({ name: `Client ${i}` }))))
  const updates = join(data, 'updates')
  mkdirSync(updates)
  const put = (name: string, from: string) => cpSync(from, join(updates, name))
  put('pre-update-1.flvault', vault(made.state))
  put('pre-update-2.flvault', join(data, 'business.flvault'))
  // Its records don't open any more, but whose they are can still be read.
  const damaged = new DatabaseSync(join(updates, 'pre-update-1.flvault'))
  assert.ok(damaged.prepare('UPDATE vault_blocks SET payload = zeroblob(length(payload))').run().changes)
  damaged.close()
  writeFileSync(join(updates, 'pre-update-3.flvault.tmp'), 'half')
  writeFileSync(join(updates, 'pre-update-4.flvault.publication'), 'half')
  writeFileSync(join(updates, 'packages.json'), '{}')
  const { token } = await made.ask('local-deletion-preview')
  writeFileSync(join(updates, 'pre-update-5.flvault'), 'damaged')
  await assert.rejects(made.ask('local-deletion-confirm', { token, password: PASSWORD, confirm: true }), /pre-update-5\.flvault/)
  await assert.rejects(made.ask('local-deletion-preview'), /pre-update-5\.flvault/)
  assert.deepEqual(pending(data), [])
  rmSync(join(updates, 'pre-update-5.flvault'))
  await remove(made)
  assert.deepEqual(readdirSync(updates), ['packages.json', 'pre-update-2.flvault'])
  assert.equal(made.state.meta.activeBusinessId, stays)
})

test('only what somebody has looked at is deleted, for five minutes and while nobody changes it', async t => {
  const made = await program(t, { keepsOriginals: false })
  const { ask, save, state } = made
  const drive = temporaryFolder(t)
  await made.open()
  await save(records => addReceipt(records, pdf()))
  const confirm = (token: string, more = {}) => ask('local-deletion-confirm', { token, password: PASSWORD, confirm: true, ...more })
  const look = async () => (await ask('local-deletion-preview')).token

  const first = await look()
  const second = await look()
  await assert.rejects(confirm(first), /records or Owner session changed/)
  await assert.rejects(confirm(second, { confirm: false }), /explicitly confirm/)
  await save(({ company }) => void (company.phone = '1'))
  await assert.rejects(confirm(second), /records or Owner session changed/)
  const elsewhere = await look()
  await moveTo(made, drive)
  await assert.rejects(confirm(elsewhere), /records or Owner session changed/)
  const late = await look()
  await assert.rejects(confirm(late, { password: 'wrong' }))
  const at = now().getTime()
  setClock(() => at + 300_001)
  await assert.rejects(confirm(late), /expired/)
  assert.ok(existsSync(vault(state)))

  const last = await look()
  await ask('connection-mode-set', { offline: !state.session!.db.preferences.offline })
  const { boot } = await confirm(last)
  // The only business is gone: the program stands there as on its first day.
  assert.deepEqual([boot.exists, state.meta.profiles, existsSync(vault(state))], [false, [{ id: 'legacy', label: 'Business 1' }], false])
  await made.unlock('another password')
})

test('a business that is away on a drive, or that the settings could not forget, can’t be deleted', async t => {
  const folder = temporaryFolder(t)
  const away = { travelState: { version: 1, active: { version: 1 }, history: [] } }
  for (const [given, settingsAreSound, refusal] of [
    [away, true, /Return USB work before deleting/],
    [{}, false, /Recover the activation\/settings metadata/],
  ] as const) {
    const main = fakeMain({ records: { ...business(), ...given } as BusinessRecords })
    const carrier = Object.assign(fakeCarrier(main), { settingsAreSound })
    const handlers = deletionHandlers(main, { folders: { ...fakeHost().folders, userData: folder } }, carrier)
    const { token } = await main.call(handlers, 'local-deletion-preview')
    await assert.rejects(main.call(handlers, 'local-deletion-confirm', { token, password: main.password, confirm: true }), refusal)
    assert.deepEqual(pending(folder), [])
  }
})

test('a data folder that is kept elsewhere, behind a link, starts and deletes as any other', async t => {
  const all = temporaryFolder(t)
  const [real, data] = [join(all, 'real'), join(all, 'data')]
  mkdirSync(real)
  symlinkSync(real, data, 'junction')
  // As the program names settings that turned out to be a folder.
  mkdirSync(join(real, 'activation.json.corrupt-1-abcdef'))
  const made = await program(t, { folder: data })
  assert.ok(!made.host.ended)
  await made.open()
  assert.equal((await remove(made)).localRecordsDeleted, true)
  assert.deepEqual([existsSync(join(real, 'business.flvault')), lstatSync(data).isSymbolicLink()], [false, true])
})

test('a subject that can’t forget the business keeps no other from it', async t => {
  const { host, state } = await program(t)
  const { main, forgetDeleted } = createMainSide(host, state)
  const forgotten: string[] = []
  main.onDeletion(() => Promise.reject(new Error('damaged')))
  main.onDeletion(({ profileId }) => void forgotten.push(profileId))
  await assert.rejects(forgetDeleted({ profileId: 'legacy', installationId: '', userIds: [] }), /damaged/)
  assert.deepEqual(forgotten, ['legacy'])
})

test('a deletion that can’t finish keeps everything closed until the next start has finished it', async t => {
  const { made, data, stays } = await twoBusinesses(t, { first: false, keepsOriginals: false })
  const { token } = await made.ask('local-deletion-preview')
  // A folder stands where an older copy of the settings would be removed.
  const { pushed } = made.window
  const seen = pushed.length
  mkdirSync(join(data, 'activation.json.previous.tmp'))
  await assert.rejects(made.ask('local-deletion-confirm', { token, password: PASSWORD, confirm: true }))
  assert.ok(
    pushed.slice(seen).some(([event]) => event === 'session-locked'),
    'the page goes to the locked screen',
  )
  await assert.rejects(made.unlock(), /must finish/)
  await assert.rejects(made.ask('boot-state'), /must finish/)
  rmSync(join(data, 'activation.json.previous.tmp'), { recursive: true })
  const again = await program(t, { folder: data })
  assert.deepEqual([again.state.meta.activeBusinessId, pending(data)], [stays, []])
  await again.unlock()
})
