import assert from 'node:assert/strict'
import { copyFileSync, rmSync, statSync, truncateSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { afterEach, type TestContext, test } from 'node:test'
import { setClock } from '../../shared/business-date.ts'
import { isContainer, peek } from '../../vault/originals/database.ts'
import { copiesIn } from '../../vault/backup-list.ts'
import { vault } from '../process.ts'
import { PASSWORD, program } from '../program.fake.ts'
import { manyClients } from '../saver.fake.ts'
import { recordsIn } from './vault-file.ts'

afterEach(() => setClock())

/** An open business whose records are too large to be copied as a whole with each save. */
async function large(t: TestContext) {
  const desk = await program(t, { keepsOriginals: true })
  const { state, open, save } = desk
  await open()
  await save(({ clients }) => void clients.push(...manyClients('random')))
  const key = Buffer.from(state.session!.key)
  const backups = `${vault(state)}.backups`
  const names = () => copiesIn(backups).flatMap(copy => recordsIn(copy, key)?.company.name ?? [])
  const rename = (name: string) => save(({ company }) => void (company.name = name))
  return { ...desk, key, backups, names, rename, copies: () => copiesIn(backups).filter(copy => !copy.endsWith('.previous')) }
}

test('copies of a large business are whole by themselves, and each save gives them only what is new', async t => {
  const { state, copies, names, rename, lock, ask, choose } = await large(t)
  await rename('First')
  const sizes = () => copies().map(copy => statSync(copy).size)
  const before = sizes()
  assert.equal(before.length, 3)
  assert.ok(copies().every(isContainer))
  for (const name of ['Second', 'Third', 'Fourth']) await rename(name)
  assert.deepEqual(sizes(), before)
  assert.deepEqual(names().slice(0, 3), ['Fourth', 'Fourth', 'Fourth'])

  await lock()
  rmSync(vault(state))
  const [copy = ''] = copies()
  choose('open', copy)
  const recovered = await ask('storage-recover', { password: PASSWORD, confirm: true })
  assert.equal(recovered?.data.company.name, 'Fourth')
})

test('a copy that is damaged, or of an earlier form, is made anew; that of another day is a new file', async t => {
  const { copies, names, rename, lock, unlock, backups } = await large(t)
  await rename('First')
  const [one = '', other = ''] = copies()
  truncateSync(one, 100_000)
  copyFileSync(join(backups, '..', 'activation.json'), other)
  await rename('Second')
  assert.deepEqual(names().slice(0, 3), ['Second', 'Second', 'Second'])
  await lock()
  setClock(() => Date.now() + 86_400_000 * 40)
  await unlock()
  assert.equal(copies().length, 6)
})

test('a bad spot in the records: they open with what a copy has of them, and the next save puts it in order', async t => {
  const { state, rename, lock, unlock } = await large(t)
  await rename('First')
  await lock()
  const db = new DatabaseSync(vault(state))
  const [worst] = db.prepare('SELECT name FROM vault_blocks ORDER BY length(payload) DESC').all()
  db.prepare('UPDATE vault_blocks SET payload = zeroblob(length(payload)) WHERE name = ?').run(String(worst?.['name']))
  db.close()
  const isWhole = () => spareless(vault(state))
  assert.ok(!isWhole())
  const { storageSafety, data } = await unlock()
  assert.deepEqual([data.company.name, storageSafety.backup?.errors], ['First', []])
  await rename('Second')
  assert.ok(isWhole())
})

test('where a drive knows no locks, the copies are plain files', async t => {
  const { copies, names, rename } = await large(t)
  await rename('First')
  for (const copy of copies()) rmSync(copy)
  const begin = DatabaseSync.prototype.exec
  t.mock.method(DatabaseSync.prototype, 'exec', function (this: DatabaseSync, sql: string) {
    if (this.location()?.includes('.flvault.tmp')) throw Object.assign(new Error('locking protocol'), { errcode: 15 })
    begin.call(this, sql)
  })
  await rename('Second')
  assert.deepEqual([names().slice(0, 3), copies().some(isContainer)], [['Second', 'Second', 'Second'], false])
})

/** Whether a store has all blocks of its records itself. */
function spareless(file: string): boolean {
  try {
    return peek(file).blocks.length > 0
  } catch {
    return false
  }
}
