import assert from 'node:assert/strict'
import { randomBytes, randomUUID } from 'node:crypto'
import { once } from 'node:events'
import {
  closeSync,
  copyFileSync,
  linkSync,
  openSync,
  readdirSync,
  readFileSync,
  rmSync,
  truncateSync,
  writeFileSync,
  writeSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { type TestContext, test } from 'node:test'
import { setImmediate } from 'node:timers/promises'
import { Worker } from 'node:worker_threads'
import { decode } from '../../records/attachments.ts'
import { clientInput } from '../../records/clients/client-input.ts'
import { LIMITS } from '../../shared/storage-limits.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { open } from '../../vault/originals/container.ts'
import { isContainer } from '../../vault/originals/database.ts'
import { candidates } from '../../vault/storage-inspection.ts'
import { readEnvelope } from '../../vault/vault-copy.ts'
import { vault } from '../process.ts'
import { PASSWORD, type Program, program, saveKey } from '../program.fake.ts'
import { addReceipt, pdf } from '../receipts.fake.ts'
import { rules } from '../record-modules.ts'
import { resolving } from '../saving/originals.ts'

/** A business with a receipt in its store, closed again. */
async function locked(t: TestContext) {
  const made = await program(t, { keepsOriginals: true, folder: temporaryFolder(t) })
  await made.open()
  await made.save(records => addReceipt(records, pdf(300_000)))
  await made.lock()
  const kept = readdirSync(`${vault(made.state)}.backups`)
  assert.equal(kept.length, 1, `nothing was left unsaved: ${kept.join()}`)
  return made
}

const receipt = ({ state }: Program, i: number) =>
  resolving(state, () => Buffer.from(decode(state.session?.db.expenses[i]?.attachment?.data, LIMITS.receipt)))

test('a recovered business gets backups again', async t => {
  const { state } = await locked(t)
  rmSync(vault(state))
  const again = await program(t, { folder: state.folder })
  again.choose('open', candidates(vault(state))[0] ?? '')
  await again.ask('storage-recover', { password: PASSWORD, confirm: true })
  assert.deepEqual(again.state.backupStatus?.errors, [])
  await again.save(records => addReceipt(records, pdf()))
  assert.deepEqual(again.state.backupStatus?.errors, [])
})

for (const harm of ['damaged', 'gone'])
  test(`what a crash has left beside a store that is ${harm} never gets into the recovered one`, async t => {
    const { state } = await locked(t)
    const file = vault(state)
    const db = new DatabaseSync(file)
    // So much is written that some of it is in the file before its end.
    db.exec(
      'PRAGMA cache_size = 1; BEGIN; UPDATE vault_chunks SET payload = randomblob(bytes); UPDATE vault_records SET envelope = envelope || envelope',
    )
    copyFileSync(`${file}-journal`, `${file}.left`)
    db.exec('ROLLBACK')
    db.close()
    copyFileSync(`${file}.left`, `${file}-journal`)
    rmSync(`${file}.left`)
    if (harm === 'gone') rmSync(file)
    else {
      const handle = openSync(file, 'r+')
      writeSync(handle, Buffer.alloc(4096), 0, 4096, 0)
      closeSync(handle)
    }
    const again = await program(t, { folder: state.folder })
    again.choose('open', candidates(file).find(name => name.includes('daily')) ?? '')
    await again.ask('storage-recover', { password: PASSWORD, confirm: true })
    await again.save(({ company }) => void (company.name = 'Goes on'))
    await again.lock()
    await again.unlock()
    assert.equal(again.state.session?.db.company.name, 'Goes on')
    again.state.originals?.verifyAll()
    if (harm === 'damaged') assert.ok(readdirSync(`${file}.backups`).some(name => name.endsWith('-store.flvault')))
  })

test('what another program saves while a password is checked is not undone by the next save', async t => {
  const { state } = await locked(t)
  const [one, two] = [await program(t, { folder: state.folder }), await program(t, { folder: state.folder })]
  await one.unlock()
  const opening = two.unlock()
  await setImmediate()
  await one.save(({ company }) => void (company.name = 'Saved meanwhile'))
  await opening
  assert.equal(two.state.session?.db.company.name, 'Saved meanwhile')
})

test('records that are damaged while a password is checked count as one failed attempt, explained once', async t => {
  const { state, unlock } = await locked(t)
  const opening = unlock()
  await setImmediate()
  const db = new DatabaseSync(vault(state))
  db.exec("UPDATE vault_records SET envelope = json_set(envelope, '$.iv', 'AAAAAAAAAAAAAAAA')")
  db.close()
  await assert.rejects(opening, ({ message }: Error) => message.split('Wrong password').length === 2)
  assert.equal(state.attempts.failed, 1)
})

/** Another computer, which is in the middle of a save and needs a moment to end it. */
const OTHER = `
  const { workerData: { file, iv }, parentPort } = require('node:worker_threads')
  const db = new (require('node:sqlite').DatabaseSync)(file)
  db.exec('BEGIN IMMEDIATE')
  parentPort.postMessage('saving')
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 300)
  const { envelope } = db.prepare('SELECT envelope FROM vault_records WHERE id = 2 - (SELECT user_version FROM pragma_user_version) % 2').get()
  db.prepare('UPDATE vault_records SET envelope = ?').run(JSON.stringify({ ...JSON.parse(envelope), iv }))
  db.exec('COMMIT')`

test('a recovery key that is saved while another computer saves waits for that, and takes nothing back', async t => {
  const { state, open, ask, choose } = await program(t, { keepsOriginals: true })
  await open()
  const file = vault(state)
  const iv = randomBytes(12).toString('base64')
  const other = new Worker(OTHER, { eval: true, workerData: { file, iv } })
  await once(other, 'message')
  choose('save', join(state.folder, 'key.txt'))
  await assert.rejects(ask('recovery-key-export'), /Another computer or program changed these records/)
  assert.equal(readEnvelope(file).iv, iv)
})

test('whoever recovers an older copy by mistake gets the newest receipts back, also those that no backup had yet', async t => {
  const { state } = await locked(t)
  const file = vault(state)
  const aside = join(temporaryFolder(t), 'older.flvault')
  const made = await program(t, { folder: state.folder })
  copyFileSync(candidates(file).find(name => name.includes('daily')) ?? '', aside)
  const newest = pdf(200_000)
  await made.unlock()
  await made.save(records => addReceipt(records, newest))
  await made.lock()
  // As if they had been too many to copy before the business was closed.
  for (const name of readdirSync(`${file}.backups`)) rmSync(join(`${file}.backups`, name, 'originals.store'))
  const recover = async (copy: string) => {
    made.choose('open', copy)
    await made.ask('storage-recover', { password: PASSWORD, confirm: true })
  }
  await recover(aside)
  assert.equal(made.state.session?.db.expenses.length, 1)
  await made.lock()
  const kept = readdirSync(`${file}.backups`)
    .filter(name => /^before-recovery-\d+\.flvault$/.test(name))
    .toSorted()
  await recover(join(`${file}.backups`, kept.at(-1) ?? ''))
  assert.ok(receipt(made, 1).equals(newest))
})

test('where another version takes the place of an open store, the one that is kept has its new receipt too', async t => {
  const made = await locked(t)
  const file = vault(made.state)
  await made.unlock()
  const older = readFileSync(file)
  await made.save(({ company }) => void (company.name = 'Saved later'))
  writeFileSync(file, older)
  const newest = pdf(200_000)
  await assert.rejects(
    made.save(records => addReceipt(records, newest)),
    /Another computer or program/,
  )
  await made.lock()
  const kept = readdirSync(`${file}.backups`).find(name => name.startsWith('not-saved-')) ?? ''
  made.choose('open', join(`${file}.backups`, kept))
  await made.ask('storage-recover', { password: PASSWORD, confirm: true })
  assert.equal(made.state.session?.db.company.name, 'Saved later')
  assert.ok(receipt(made, 1).equals(newest))
})

test('a copy of the receipts that is damaged, or was interrupted at its very beginning, is made anew', async t => {
  const made = await locked(t)
  const backups = `${vault(made.state)}.backups`
  const store = join(backups, readdirSync(backups)[0] ?? '', 'originals.store')
  await made.unlock()
  for (const harm of [() => truncateSync(store, 0), () => writeFileSync(store, randomBytes(5000))]) {
    harm()
    await made.save(records => addReceipt(records, pdf()))
    assert.deepEqual(made.state.backupStatus?.errors, [])
    assert.ok(isContainer(store))
  }
})

/** Puts zeros in the place of the first receipt. */
function damage(store: string) {
  const db = new DatabaseSync(store)
  db.exec('UPDATE vault_chunks SET payload = zeroblob(bytes) WHERE sha = (SELECT sha FROM vault_objects ORDER BY bytes LIMIT 1)')
  db.close()
}

const LOST = 'lost everywhere'
for (const where of ['damaged', LOST])
  test(`a business with a receipt that is ${where} still gets its backups, and away from a failing drive`, async t => {
    const made = await locked(t)
    const { state, ask, choose, save, unlock } = made
    await unlock()
    const files = [pdf(1000), pdf(2000)] as const
    await save(records => files.forEach(file => addReceipt(records, file)))
    const file = vault(state)
    const stores = readdirSync(`${file}.backups`).map(name => join(`${file}.backups`, name, 'originals.store'))
    for (const store of where === LOST ? [file, ...stores] : [file]) damage(store)
    const [second, copy] = [temporaryFolder(t), join(temporaryFolder(t), 'copy.flvault')]
    choose('open', second)
    await ask('backup-location-choose')
    assert.deepEqual(state.backupStatus?.errors, [])
    choose('save', copy)
    await ask('backup-save')
    choose('open', temporaryFolder(t))
    const { token } = (await ask('storage-folder-choose')) as { token: string }
    await ask('storage-folder-move', { confirm: true, token })
    const told = () => JSON.stringify(made.host.calls).split('damaged in every copy').length - 1
    assert.equal(told(), where === LOST ? 2 : 0)

    await save(({ company }) => void (company.name = 'Goes on'))
    if (where === LOST) assert.throws(() => receipt(made, 1))
    else assert.ok(receipt(made, 1).equals(files[0]))
    assert.ok(receipt(made, 2).equals(files[1]))
    const beside = (readdirSync(second, { recursive: true }) as string[]).find(name => name.endsWith('originals.store')) ?? ''
    for (const place of [copy, join(second, beside)]) {
      const container = open(place, state.session!.key, rules, { readOnly: true })
      t.after(() => container.close())
      const here = [...container.references()].filter(container.has)
      assert.equal(here.filter(reference => container.read(reference)).length, where === LOST ? 2 : 3, 'all that are there are whole')
    }
  })

function damageReceipts(file: string) {
  const db = new DatabaseSync(file)
  db.exec('UPDATE vault_chunks SET payload = zeroblob(length(payload))')
  db.close()
}

const PAGE = 16_384
/** As a bad spot on the drive does. */
function spoilReceipts(file: string) {
  const db = new DatabaseSync(file)
  const { rootpage } = db.prepare("SELECT rootpage FROM sqlite_schema WHERE name = 'vault_chunks'").get() as { rootpage: number }
  db.close()
  const handle = openSync(file, 'r+')
  writeSync(handle, randomBytes(PAGE), 0, PAGE, (rootpage - 1) * PAGE)
  closeSync(handle)
}

test('where the place for receipts is damaged, the user hears what to do, and it helps; the next receipt is taken', async t => {
  const made = await locked(t)
  const { state, ask, choose, save, unlock } = made
  spoilReceipts(vault(state))
  await unlock()
  await assert.rejects(
    save(records => addReceipt(records, pdf())),
    /problem with this drive. Save a backup to another drive now/,
  )
  const copy = join(temporaryFolder(t), 'copy.flvault')
  choose('save', copy)
  await ask('backup-save')
  const container = open(copy, state.session!.key, rules, { readOnly: true })
  t.after(() => container.close())
  assert.equal(container.verifyAll().objects, 1)
  const before = receipt(made, 0)
  await save(records => addReceipt(records, pdf()))
  assert.ok(receipt(made, 0).equals(before))
})

for (const first of ['a change', 'the recovery key'])
  test(`a bad spot among the records keeps nobody from saving ${first}: they move into a new store, with their receipts`, async t => {
    const made = await locked(t)
    const file = vault(made.state)
    await made.unlock()
    await made.save(({ clients }) => {
      for (let i = 0; i < 60; i++) clients.push({ ...clientInput({ name: `Client ${i}` }), notes: randomBytes(2000).toString('hex') })
    })
    const before = receipt(made, 0)
    await made.lock()
    const db = new DatabaseSync(file)
    const { payload } = db.prepare('SELECT payload FROM vault_blocks ORDER BY length(payload) DESC').get() as { payload: Uint8Array }
    db.close()
    // One of the two places may lie across the end of a page.
    const content = readFileSync(file)
    const at = Math.max(...[3, 3.5].map(pages => content.indexOf(payload.subarray(pages * PAGE, pages * PAGE + 32))))
    const handle = openSync(file, 'r+')
    writeSync(handle, Buffer.alloc(PAGE), 0, PAGE, at - (at % PAGE))
    closeSync(handle)

    assert.equal((await made.unlock()).data.clients.length, 60, 'they come out of a copy')
    const add = () => made.ask('record-change', 'client', { name: 'New' })
    made.choose('save', join(temporaryFolder(t), 'key.txt'))
    await assert.rejects(first === 'a change' ? add() : made.ask('recovery-key-export'), /problem with this drive/)
    await add()
    await add()
    assert.ok(receipt(made, 0).equals(before))
    await made.lock()
    assert.equal((await made.unlock()).data.clients.length, 62)
    assert.ok(receipt(made, 0).equals(before))
  })

test('what another computer saves while records leave a bad spot is not written over', async t => {
  const made = await locked(t)
  const file = vault(made.state)
  const laptop = await program(t, { folder: temporaryFolder(t) })
  copyFileSync(file, vault(laptop.state))
  await laptop.unlock()
  await laptop.save(({ company }) => void (company.name = 'From the laptop'))
  await laptop.lock()
  spoilReceipts(file)
  await made.unlock()
  const { exec } = DatabaseSync.prototype
  const mocked = t.mock.method(DatabaseSync.prototype, 'exec', function (this: DatabaseSync, sql: string) {
    exec.call(this, sql)
    if (sql === 'COMMIT' && this.location()?.includes('.restore-')) copyFileSync(vault(laptop.state), file)
  })
  const save = () => made.save(records => addReceipt(records, pdf()))
  await assert.rejects(save)
  assert.ok(mocked.mock.callCount())
  mocked.mock.restore()
  await assert.rejects(save, /Another computer or program changed these records/)
  await made.lock()
  // The receipt that couldn't be saved is offered, too.
  made.host.next('showMessageBox', { response: 1, checkboxChecked: false })
  await made.unlock()
  assert.equal(made.state.session?.db.company.name, 'From the laptop')
})

test('a newer program’s copy of the receipts stays, and the backups say why they lack them', async t => {
  const made = await locked(t)
  const backups = `${vault(made.state)}.backups`
  const folder = join(backups, readdirSync(backups)[0] ?? '')
  const db = new DatabaseSync(join(folder, 'originals.store'))
  db.exec('PRAGMA user_version = 9')
  db.close()
  await made.unlock()
  await made.save(records => addReceipt(records, pdf()))
  assert.match(made.state.backupStatus?.errors[0]?.error ?? '', /needs a newer ZRN Pane version/)
  assert.deepEqual(
    readdirSync(folder).filter(name => name.startsWith('originals')),
    ['originals.store'],
  )
})

test('a move into a store that a crash has interrupted, when the old file had got its second name, can be made again', async t => {
  const folder = temporaryFolder(t)
  const made = await program(t, { folder, keepsOriginals: false })
  await made.open()
  await made.save(records => addReceipt(records, pdf()))
  await made.lock()
  const file = vault(made.state)
  linkSync(file, `${file}.legacy-before-objects-${randomUUID()}.flvault`)
  const again = await program(t, { folder, keepsOriginals: true })
  await again.unlock()
  await again.ask('object-vault-migrate', { confirm: true, actorPassword: PASSWORD })
  assert.ok(isContainer(file))
  assert.equal(readdirSync(folder).filter(name => name.includes('.legacy-before-objects-')).length, 1)
})

test('a store of a newer program is neither opened nor recovered over', async t => {
  const { state, ask, unlock } = await locked(t)
  const db = new DatabaseSync(vault(state))
  db.exec('PRAGMA user_version = 7')
  db.close()
  assert.equal((await ask('boot-state')).recoveryRequired, false)
  await assert.rejects(unlock(), /needs a newer ZRN Pane version/)
})

for (const harm of ['damaged', 'gone'])
  test(`receipts whose copies on this computer are ${harm} come back from the second place`, async t => {
    const made = await program(t, { keepsOriginals: true, folder: temporaryFolder(t) })
    await made.open()
    made.choose('open', temporaryFolder(t))
    await made.ask('backup-location-choose')
    const file = pdf(300_000)
    await made.save(records => addReceipt(records, file))
    await made.lock()
    rmSync(vault(made.state))
    const [copy = ''] = candidates(vault(made.state))
    const store = join(dirname(copy), 'originals.store')
    if (harm === 'gone') rmSync(store)
    else {
      const db = new DatabaseSync(store)
      db.exec('UPDATE vault_chunks SET payload = zeroblob(bytes)')
      db.close()
    }
    made.choose('open', copy)
    await made.ask('storage-recover', { password: PASSWORD, confirm: true })
    assert.ok(receipt(made, 0).equals(file))
  })

for (const harm of ['damaged', 'at a bad spot'])
  test(`a receipt that is ${harm}, and whole in a copy, is there after a reset of the passwords`, async t => {
    const made = await locked(t)
    const { state, ask, lock, unlock } = made
    const file = vault(state)
    await unlock()
    const before = receipt(made, 0)
    const token = await saveKey(made, join(temporaryFolder(t), 'key.txt'))
    await lock()
    if (harm === 'damaged') damageReceipts(file)
    else spoilReceipts(file)
    await ask('recovery-login-reset', { token, newPassword: 'another', confirmResetUsers: true })
    assert.ok(receipt(made, 0).equals(before))
    assert.deepEqual(state.backupStatus?.errors, [])
    await lock()
    await unlock('another')
    assert.ok(receipt(made, 0).equals(before))
  })

for (const harm of ['damaged', 'at a bad spot'])
  test(`a receipt that is ${harm} here, and whole only in a backup from elsewhere, comes back with it`, async t => {
    const made = await locked(t)
    const { state, ask, choose, lock, unlock } = made
    await unlock()
    const before = receipt(made, 0)
    const backup = join(temporaryFolder(t), 'backup.flvault')
    choose('save', backup)
    await ask('backup-save')
    await lock()
    rmSync(`${vault(state)}.backups`, { recursive: true })
    if (harm === 'damaged') damageReceipts(vault(state))
    else spoilReceipts(vault(state))
    await unlock()
    assert.throws(() => receipt(made, 0), /missing or damaged|malformed/)
    const restore = () => {
      choose('open', backup)
      return ask('backup-restore', { actorPassword: PASSWORD, password: PASSWORD })
    }
    if (harm !== 'damaged') await assert.rejects(restore, /problem with this drive/)
    await restore()
    assert.ok(receipt(made, 0).equals(before))
  })
