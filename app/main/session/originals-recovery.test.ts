import assert from 'node:assert/strict'
import { closeSync, copyFileSync, openSync, readdirSync, rmSync, writeSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { type TestContext, test } from 'node:test'
import { setImmediate } from 'node:timers/promises'
import { decode } from '../../records/attachments.ts'
import { LIMITS } from '../../shared/storage-limits.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { candidates } from '../../vault/storage-inspection.ts'
import { vault } from '../process.ts'
import { PASSWORD, program } from '../program.fake.ts'
import { addReceipt, pdf } from '../receipts.fake.ts'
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
  const { attachment } = made.state.session?.db.expenses[1] ?? {}
  assert.ok(resolving(made.state, () => Buffer.from(decode(attachment?.data, LIMITS.receipt))).equals(newest))
})
