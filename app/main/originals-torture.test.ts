// Receipts must be kept for years, and nobody looks at them until they are needed. Whatever happens to the drive, every receipt that
// was saved is still there byte for byte: in the store, or in the copies that each save leaves.

import assert from 'node:assert/strict'
import { spawnSync } from 'node:child_process'
import { copyFileSync, cpSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { after, before, type TestContext, test } from 'node:test'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { killed, KILLS } from '../vault/killed.fake.ts'
import { random } from '../vault/random.fake.ts'
import { isContainer } from '../vault/originals/database.ts'
import { copiesIn } from '../vault/backup-list.ts'
import { candidates, knownInstallation, markKnown } from '../vault/storage-inspection.ts'
import { strangers } from '../vault/strangers.fake.ts'
import { failing, LEAP } from './faults.fake.ts'
import { left } from './originals-left.fake.ts'
import { receiptSaver } from './originals-torture.fake.ts'
import { PASSWORD, program } from './program.fake.ts'
import { recordsIn } from './saving/vault-file.ts'

let faults = 0
let lost = 0
after(() => console.log(`${faults} faults tried, ${lost} originals lost`))

const RECEIPTS = 5
/** A business with a store of originals, and an older one with its receipts in the records. */
const templates = { store: '', records: '' }
const keys = { store: Buffer.alloc(0), records: Buffer.alloc(0) }
const KINDS = ['store', 'records'] as const

before(async t => {
  for (const kind of KINDS) {
    const { state, open } = await program(t as TestContext, { keepsOriginals: kind === 'store' })
    await open()
    keys[kind] = Buffer.from(state.session!.key)
    templates[kind] = state.folder
    const { add } = receiptSaver(state.folder, keys[kind])
    while ((await add()) < RECEIPTS);
  }
  const copies = copiesIn(join(templates.store, 'business.flvault.backups'))
  assert.ok(copies.some(isContainer), 'the copies are as those of a large business')
})

function business(t: TestContext, kind: (typeof KINDS)[number] = 'store') {
  const folder = temporaryFolder(t)
  cpSync(templates[kind], folder, { recursive: true, preserveTimestamps: true })
  return { folder, key: keys[kind], file: join(folder, 'business.flvault') }
}

function check({ folder, key }: { folder: string; key: Buffer }, saved: number, what: string) {
  faults++
  const found = left(folder, key)
  lost += Math.max(0, saved - found.receipts)
  assert.ok(found.receipts >= saved, `${what}: ${found.receipts} of ${saved} receipts are left`)
  assert.deepEqual(strangers(folder), [], `${what}: a deletion of the business would stop at these`)
  return found
}

const WORKER = join(import.meta.dirname, 'originals-torture.fake.ts')

const saver = (work: string, { folder, key }: { folder: string; key: Buffer }) => [WORKER, work, folder, key.toString('hex')]

test('saves with receipts killed at random moments', { timeout: 600_000 }, async t => {
  const chance = random(t)
  await Promise.all(
    Array.from({ length: 4 }, async () => {
      const own = business(t)
      let saved = RECEIPTS
      for (let kill = 0; kill < KILLS; kill++) {
        saved = Math.max(saved, await killed(saver('add', own), chance() * 150))
        const found = check(own, saved, 'killed')
        assert.ok(found.inPlace && found.receipts <= saved + 1)
        saved = found.receipts
      }
    }),
  )
})

test('the move of an older business killed at random moments: it opens, with every receipt, and can be moved then', {
  timeout: 600_000,
}, async t => {
  const chance = random(t)
  await Promise.all(
    Array.from({ length: 4 }, async () => {
      for (let kill = 0; kill < KILLS; kill++) {
        const own = business(t, 'records')
        await killed(saver('move', own), chance() * 1200)
        assert.ok(check(own, RECEIPTS, 'killed while moving').inPlace)
        const { state, add, move } = receiptSaver(own.folder, own.key)
        if (!state.originals) await move()
        const saved = await add()
        assert.ok(isContainer(own.file))
        check(own, saved, 'moved after that')
      }
    }),
  )
})

for (const [name, dies] of [
  ['the computer dies', true],
  ['the disk is full', false],
] as const) {
  test(`${name} at steps of the exchange and of the copies`, { timeout: 600_000 }, async t => {
    const chance = random(t)
    for (const kind of KINDS) {
      for (let step = Math.floor(chance() * LEAP), reached = true; reached; step += LEAP) {
        const own = business(t, kind)
        const { add, move } = receiptSaver(own.folder, own.key)
        let answered = RECEIPTS
        reached = await failing(step, dies, async () => {
          if (kind === 'records') await move()
          else answered = await add()
        })
        assert.ok(check(own, answered, `${name} at step ${step}`).inPlace)
        const next = await receiptSaver(own.folder, own.key).add()
        check(own, next, 'the next save')
      }
    }
  })
}

test('a drive that is full refuses receipts, keeps those it has, and goes on when there is room', t => {
  const own = business(t)
  const drive = temporaryFolder(t)
  const script = 'mount -t tmpfs -o size=12m tmpfs "$0" && exec "$@"'
  const node = [process.execPath, WORKER, 'fill', own.folder, own.key.toString('hex'), drive]
  const { stdout, status, stderr } = spawnSync('unshare', ['-rm', 'sh', '-c', script, drive, ...node], { encoding: 'utf8' })
  if (status !== 0 && /unshare|mount/.test(stderr ?? 'unshare')) {
    t.skip('No small drive can be made here.')
    return
  }
  const { saved, refusals, left: found } = JSON.parse(stdout) as { saved: number; refusals: string[]; left: ReturnType<typeof left> }
  faults += refusals.length
  lost += Math.max(0, saved - found.receipts)
  assert.ok(saved > RECEIPTS && refusals.length >= 3)
  assert.deepEqual(found, { receipts: saved, inPlace: true })
})

test('a file that is cut off or has wrong bytes loses no receipt, and recovery brings all back', async t => {
  const chance = random(t)
  const own = business(t)
  const { folder, file } = own
  const whole = readFileSync(file)
  for (let fault = 0; fault < 150; fault++) {
    writeFileSync(file, whole)
    const at = Math.floor(chance() * whole.length)
    if (fault % 3 === 0) truncateSync(file, at)
    else writeFileSync(file, whole.with(at, whole[at]! ^ (1 << (fault % 8))))
    check(own, RECEIPTS, `byte ${at}`)
  }

  truncateSync(file, Math.floor(whole.length / 2))
  const { ask, choose } = await program(t, { folder, keepsOriginals: true })
  const copies = join(`${file}.backups`, readdirSync(`${file}.backups`).find(name => /^[0-9a-f]{12}$/.test(name)) ?? '')
  choose('open', join(copies, readdirSync(copies).find(name => /^daily.*flvault$/.test(name)) ?? ''))
  await ask('storage-recover', { password: PASSWORD, confirm: true })
  assert.ok(check(own, RECEIPTS, 'recovered').inPlace && isContainer(file))
})

test('a drive that goes away while somebody works, and comes back', async t => {
  const own = business(t)
  const { add } = receiptSaver(own.folder, own.key)
  const away = `${own.folder}-away`
  for (let time = 0; time < 3; time++) {
    const saved = await add()
    renameSync(own.folder, away)
    // As a drive leaves the empty folder on which it was mounted.
    if (time % 2) mkdirSync(own.folder)
    await assert.rejects(add(), /missing/)
    renameSync(away, own.folder)
    check(own, saved, 'away')
    assert.equal(await add(), saved + 1)
  }
})

/** What lies beside a store in the middle of a write, as a synchronised folder may bring it when that write has long ended. */
function journalOf(file: string): Buffer {
  const copy = `${file}.elsewhere`
  copyFileSync(file, copy)
  const db = new DatabaseSync(copy)
  db.exec("PRAGMA cache_size = 1; BEGIN; UPDATE vault_records SET envelope = envelope || ' '")
  db.exec('UPDATE vault_chunks SET payload = randomblob(length(payload))')
  const journal = readFileSync(`${copy}-journal`)
  db.exec('ROLLBACK')
  db.close()
  rmSync(copy)
  return journal
}

test('a synchronised folder brings the journal of an earlier write: nothing is turned back', async t => {
  for (const isOpen of [true, false]) {
    for (const saves of [1, 2, 3]) {
      const own = business(t)
      const { add } = receiptSaver(own.folder, own.key)
      const journal = journalOf(own.file)
      let saved = 0
      for (let save = 0; save < saves; save++) saved = await add()
      writeFileSync(`${own.file}-journal`, journal)
      assert.equal(await (isOpen ? add : receiptSaver(own.folder, own.key).add)(), saved + 1)
      assert.ok(check(own, saved + 1, `${saves} saves after the journal`).inPlace)
    }
  }
})

test('the power goes in the middle of a save, before the store has its new times: that save is taken back', t => {
  const own = business(t)
  const db = new DatabaseSync(own.file)
  const version = Number(db.prepare('PRAGMA user_version').get()?.['user_version'])
  // So the file is written before the end, with a journal in one piece.
  db.exec(`PRAGMA synchronous = OFF; PRAGMA cache_size = 1; BEGIN; PRAGMA user_version = ${version}`)
  db.exec("UPDATE vault_records SET envelope = 'half'; UPDATE vault_chunks SET payload = randomblob(length(payload))")
  const half = ['', '-journal'].map(end => [own.file + end, readFileSync(own.file + end)] as const)
  db.exec('ROLLBACK')
  db.close()
  for (const [file, bytes] of half) writeFileSync(file, bytes)
  // The note beside it knows these times.
  markKnown(own.file, knownInstallation(own.file) ?? '', 0)
  assert.ok(check(own, RECEIPTS, 'half written').inPlace)
})

test('another computer that has saved equally often: its records, copied over the open ones, are not overwritten', async t => {
  const [own, laptop] = [business(t), business(t)]
  const rename = ({ folder, key }: typeof own, name: string) => {
    const { save } = receiptSaver(folder, key)
    return () => save(({ company }) => void (company.name = name))
  }
  const [here, there] = [rename(own, 'Changed here'), rename(laptop, 'On the laptop')]
  await here()
  await there()
  writeFileSync(own.file, readFileSync(laptop.file))
  await assert.rejects(here(), /Another computer or program changed these records/)
  const names = [own.file, ...candidates(own.file)].map(path => recordsIn(path, own.key)?.company.name)
  const missing = ['On the laptop', 'Changed here'].filter(name => !names.includes(name))
  faults++
  lost += missing.length
  assert.deepEqual([names[0], missing], ['On the laptop', []])
})
