import assert from 'node:assert/strict'
import { cpSync, existsSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { type TestContext, test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import { decode } from '../../records/attachments.ts'
import { LIMITS } from '../../shared/storage-limits.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { validateMeta } from '../../vault/metadata-file.ts'
import { isContainer } from '../../vault/originals/database.ts'
import { candidates } from '../../vault/storage-inspection.ts'
import { metaFile, vault } from '../process.ts'
import { PASSWORD, type Program, program } from '../program.fake.ts'
import { addReceipt, pdf } from '../receipts.fake.ts'
import { resolving } from '../saving/originals.ts'

/** A business with a receipt for each of these files. */
async function business(t: TestContext, files: readonly Buffer[], { keepsOriginals = true, folder = temporaryFolder(t) } = {}) {
  const made = await program(t, { keepsOriginals, folder })
  await made.open()
  for (const file of files) await made.save(records => addReceipt(records, file))
  return made
}

/** The receipts as somebody would see them. */
const receipts = ({ state }: Program): Buffer[] =>
  resolving(state, () => (state.session?.db.expenses ?? []).map(({ attachment }) => Buffer.from(decode(attachment?.data, LIMITS.receipt))))

const isKept = (program: Program, files: readonly Buffer[]) => {
  assert.equal(receipts(program).length, files.length)
  for (const [i, file] of files.entries()) assert.ok(receipts(program)[i]?.equals(file), `receipt ${i}`)
}

test('receipts of a new business lie in its store, and are the same after a lock and a restart', async t => {
  const files = [pdf(700_000), pdf()]
  const made = await business(t, files)
  const { state, lock, unlock } = made
  assert.ok(isContainer(vault(state)))
  assert.deepEqual(state.backupStatus?.errors, [])
  isKept(made, files)
  await lock()
  assert.equal(state.originals, undefined)
  await unlock()
  isKept(made, files)
  await lock()
  const again = await program(t, state)
  await again.unlock()
  isKept(again, files)
  assert.ok(JSON.stringify(again.state.session?.db).length < 200_000, 'the records only refer to them')
})

test('a business on a drive that knows no locks keeps its receipts in its records', async t => {
  const broken = t.mock.method(DatabaseSync.prototype, 'exec', () => {
    throw Object.assign(new Error('database is locked'), { errcode: 5 })
  })
  t.mock.method(console, 'error', () => {})
  const files = [pdf()]
  const made = await business(t, files)
  broken.mock.restore()
  assert.ok(!isContainer(vault(made.state)))
  isKept(made, files)
  assert.deepEqual(
    readdirSync(made.state.folder).filter(name => name.includes('.restore-')),
    [],
  )
})

test('a saved backup is complete: it brings everything back, also into a business without a store', async t => {
  const files = [pdf(300_000), pdf()]
  const made = await business(t, files)
  const { ask, choose, save, lock, unlock } = made
  const backup = join(temporaryFolder(t), 'backup.flvault')
  choose('save', backup)
  assert.equal(await ask('backup-save'), true)
  choose('save', backup)
  await assert.rejects(ask('backup-save'), /different filename/)

  await save(({ expenses }) => void expenses.splice(0))
  choose('open', backup)
  await ask('backup-restore', { actorPassword: PASSWORD, password: PASSWORD })
  isKept(made, files)
  await lock()
  await unlock()
  isKept(made, files)

  const other = await business(t, [pdf()], { keepsOriginals: false })
  other.choose('open', backup)
  await other.ask('backup-restore', { actorPassword: PASSWORD, password: PASSWORD })
  isKept(other, files)
  assert.ok(isContainer(vault(other.state)))
  const old = readdirSync(other.state.folder).find(name => name.includes('.legacy-before-objects-'))
  assert.ok(old && !isContainer(join(other.state.folder, old)))
})

test('a second place that lacks many receipts gets them beside the work, and its backups are complete then', async t => {
  const files = Array.from({ length: 4 }, () => pdf(9_000_000))
  const made = await business(t, files)
  const { state, ask, choose, save } = made
  const stick = temporaryFolder(t)
  choose('open', stick)
  await ask('backup-location-choose')
  assert.match(state.backupStatus?.errors[0]?.error ?? '', /still being copied/)
  await save(({ company }) => void (company.name = 'Saved meanwhile'))
  for (let wait = 0; state.backupStatus?.errors.length && wait < 300; wait++) await setTimeout(100)
  assert.deepEqual([state.backupStatus?.errors, state.backupStatus?.results?.length], [[], 2])

  await made.lock()
  for (const path of [vault(state), `${vault(state)}.backups`]) rmSync(path, { recursive: true })
  const [folder = ''] = readdirSync(stick)
  const copies = join(stick, folder, readdirSync(join(stick, folder))[0] ?? '')
  choose('open', join(copies, readdirSync(copies).find(name => name.startsWith('daily')) ?? ''))
  await ask('storage-recover', { password: PASSWORD, confirm: true })
  isKept(made, files)
})

test('a lost store comes back with every receipt, from the copies that each save leaves', async t => {
  const files = [pdf(300_000), pdf()]
  const { state, lock } = await business(t, files)
  await lock()
  rmSync(vault(state))
  const again = await program(t, { folder: state.folder })
  await assert.rejects(again.unlock(), /file is missing/)
  again.choose('open', candidates(vault(state))[0] ?? '')
  await again.ask('storage-recover', { password: PASSWORD, confirm: true })
  isKept(again, files)
  await again.save(({ company }) => void (company.name = 'Goes on'))
  await again.lock()
  await again.unlock()
  isKept(again, files)
})

test('receipts that are damaged in every copy keep nobody out of the records, stay listed, and their user is told', async t => {
  const files = [pdf(300_000), pdf()]
  const { state, lock } = await business(t, files)
  await lock()
  rmSync(vault(state))
  const [copy = ''] = candidates(vault(state))
  const aside = join(temporaryFolder(t), 'as it was')
  cpSync(dirname(copy), aside, { recursive: true })
  const db = new DatabaseSync(join(dirname(copy), 'originals.store'))
  db.exec('UPDATE vault_chunks SET payload = zeroblob(bytes) WHERE bytes > 100000')
  db.close()
  const again = await program(t, { folder: state.folder })
  again.choose('open', copy)
  await again.ask('storage-recover', { password: PASSWORD, confirm: true })
  const [first, second] = again.state.session!.db.expenses
  const read = (expense = first) => resolving(again.state, () => Buffer.from(decode(expense?.attachment?.data, LIMITS.receipt)))
  assert.throws(() => read(), { code: 'LOCAL_OBJECT_MISSING' })
  assert.ok(read(second).equals(files[1] ?? pdf()))
  const [, told] = again.host.calls.findLast(([name]) => name === 'showMessageBox') ?? []
  assert.match((told as { message: string }).message, /damaged there: receipt.pdf\./)

  await again.save(({ company }) => void (company.name = 'Goes on'))
  assert.deepEqual(again.state.backupStatus?.errors, [])
  again.choose('open', join(aside, basename(copy)))
  await again.ask('backup-restore', { actorPassword: PASSWORD, password: PASSWORD })
  isKept(again, files)
})

test('a damaged receipt is mended from its copy while somebody looks at it', async t => {
  const files = [pdf(300_000)]
  const made = await business(t, files)
  const { state, lock, unlock } = made
  await lock()
  const damage = () => {
    const db = new DatabaseSync(vault(state))
    db.exec('UPDATE vault_chunks SET payload = zeroblob(bytes) WHERE "offset" = 0')
    db.close()
  }
  damage()
  await unlock()
  isKept(made, files)
  renameSync(`${vault(state)}.backups`, `${vault(state)}.away`)
  isKept(made, files)
  await lock()
  damage()
  await unlock()
  assert.throws(() => receipts(made), { code: 'LOCAL_OBJECT_INTEGRITY' })
})

test('when every password is lost, the recovery key opens the receipts too', async t => {
  const files = [pdf()]
  const made = await business(t, files)
  const { state, ask, lock, unlock } = made
  const token = state.session?.pendingRecovery
  await lock()
  await ask('recovery-login-reset', { token, newPassword: 'new password', confirmResetUsers: true })
  isKept(made, files)
  await lock()
  await unlock('new password')
  isKept(made, files)
})

test('an older business moves its receipts into a store, and keeps its old file', async t => {
  const files = [pdf(300_000), pdf()]
  const folder = temporaryFolder(t)
  const older = await business(t, files, { keepsOriginals: false, folder })
  const move = { confirm: true, actorPassword: PASSWORD }
  await assert.rejects(older.ask('object-vault-migrate', move), /not enabled in this release/)
  await older.lock()

  const made = await program(t, { folder, keepsOriginals: true })
  await made.unlock()
  await assert.rejects(made.ask('object-vault-migrate', { ...move, confirm: false }), /Confirm/)
  const moved = await made.ask('object-vault-migrate', move)
  assert.equal('legacyRetained' in moved, true)
  isKept(made, files)
  assert.equal(validateMeta(readFileSync(metaFile(made.state))).blocksReader, true, 'no update goes back to a program that reads no store')
  assert.equal('alreadyMigrated' in (await made.ask('object-vault-migrate', move)), true)
  await made.save(records => addReceipt(records, files[0] ?? pdf()))
  await made.lock()
  await made.unlock()
  isKept(made, [...files, files[0] ?? pdf()])
  const [kept = ''] = readdirSync(folder).filter(name => name.includes('.legacy-before-objects-'))
  assert.ok(existsSync(join(folder, kept)) && !isContainer(join(folder, kept)))
})
