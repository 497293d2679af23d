import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import fs, {
  copyFileSync,
  existsSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  utimesSync,
} from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { openVault } from '../../vault/seal.ts'
import { candidates } from '../../vault/storage-inspection.ts'
import { read } from '../../vault/vault-copy.ts'
import { vault } from '../process.ts'
import { PASSWORD, program } from '../program.fake.ts'
import { rules } from '../record-modules.ts'
import { saver } from '../saver.fake.ts'

async function business(t: TestContext, options: Parameters<typeof program>[1] = {}) {
  const made = await program(t, options)
  await made.open()
  return { ...made, file: vault(made.state), key: Buffer.from(made.state.session!.key) }
}

const rename = (name: string) => (records: { company: { name: string } }) => void (records.company.name = name)

test('a newer version from another computer is not written over, and the change that was to be saved is kept', async t => {
  const { state, file, key, save } = await business(t, { keepsOriginals: false })
  const nameIn = (path: string) => openVault(read(path), key, rules).company.name
  await save(rename('Office'))
  await saver(state.folder, key).save(rename('Laptop'))
  const refused = await save(rename('Office again')).then(
    () => undefined,
    (error: Error) => error.message,
  )
  const [, theirs = '', yours = ''] = /“(.+?)”, and yours, with your last change, is in “(.+?)”/.exec(refused ?? '') ?? []
  assert.deepEqual([nameIn(theirs), nameIn(yours), state.session?.db.company.name], ['Laptop', 'Office again', 'Office'])
  await assert.rejects(save(rename('Once more')), /Nothing was replaced/)
  assert.equal(nameIn(file), 'Laptop')

  // What is only touched, or put back, is still the same.
  copyFileSync(`${file}.previous`, file)
  await save(rename('Office'))
  utimesSync(file, 1, 1)
  await save(rename('Office again'))
  assert.equal(nameIn(file), 'Office again')
})

test('a vault that is a link into another folder is saved there', { skip: process.platform === 'win32' && 'needs links' }, async t => {
  const { file, save, lock, unlock, choose, ask } = await business(t, { keepsOriginals: false })
  const there = join(temporaryFolder(t), 'shared.flvault')
  await lock()
  renameSync(file, there)
  symlinkSync(there, file)
  await unlock()
  const before = readFileSync(there)
  await save(rename('Shared'))
  assert.ok(lstatSync(file).isSymbolicLink() && !readFileSync(there).equals(before))
  assert.ok(readFileSync(`${there}.previous`).equals(before))

  await lock()
  rmSync(there)
  choose('open', candidates(file)[0] ?? '')
  const recovered = await ask('storage-recover', { password: PASSWORD, confirm: true })
  assert.equal(recovered?.data.company.name, 'Shared', 'gone there, it comes back here')
})

test('a virus scanner or a synchronised folder that touches the saved file leaves no copies of it behind', async t => {
  const { file, save } = await business(t)
  const { readdirSync: list } = fs
  t.mock.method(fs, 'readdirSync', (...given: Parameters<typeof list>) => {
    utimesSync(file, 1, 1)
    return list(...given)
  })
  syncBuiltinESMExports()
  await save(rename('Touched'))
  t.mock.restoreAll()
  syncBuiltinESMExports()
  assert.deepEqual(
    readdirSync(`${file}.backups`).filter(name => name.startsWith('not-saved')),
    [],
  )
})

test('a save and its backups wait for a virus scanner that has the vault for a moment', async t => {
  const { state, file, save } = await business(t, { keepsOriginals: false })
  utimesSync(file, 1, 1)
  for (const name of ['openSync', 'copyFileSync'] as const) {
    const work = fs[name] as (...given: unknown[]) => never
    let free = Infinity
    t.mock.method(fs, name, (...given: unknown[]) => {
      free = Math.min(free, Date.now() + 50)
      if (given[0] === file && Date.now() < free) throw Object.assign(new Error('EBUSY'), { code: 'EBUSY' })
      return work(...given)
    })
  }
  syncBuiltinESMExports()
  t.after(() => {
    t.mock.restoreAll()
    syncBuiltinESMExports()
  })
  await save(rename('Waited'))
  assert.ok(existsSync(`${file}.previous`))
  assert.deepEqual(state.backupStatus?.errors, [])
})

test('a folder that goes away while its business is open is missed, and nothing is saved in its place', async t => {
  const { state, ask, save } = await business(t)
  const { folder } = state
  renameSync(folder, `${folder}-away`)
  t.after(() => rmSync(`${folder}-away`, { recursive: true, force: true }))
  await assert.rejects(save(rename('Lost')), /is missing, so nothing was saved/)
  await assert.rejects(ask('locale-set', 'de'), /missing/)
  assert.ok(!existsSync(folder))
  // As a drive leaves the empty folder on which it was mounted.
  mkdirSync(folder)
  await assert.rejects(save(rename('Lost')), /is missing, so nothing was saved/)
  assert.deepEqual(readdirSync(folder), [])
  rmSync(folder, { recursive: true })
  renameSync(`${folder}-away`, folder)
  await save(rename('Kept'))
})

test('nothing that a user saves takes the place of the program’s own files, or goes into a pipe', async t => {
  const { state, file, ask, choose } = await business(t)
  mkdirSync(join(state.folder, 'documents'))
  const own = [
    file,
    `${file}.backups/daily.flvault`,
    join(state.folder, 'activation.json'),
    join(state.folder, 'documents', '..', 'business.flvault'),
    join(temporaryFolder(t), `ZRNPane-${state.session?.db.installationId}`, 'originals.store'),
  ]
  const before = readFileSync(file)
  for (const path of own) {
    choose('save', path)
    await assert.rejects(ask('recovery-key-export'), /keeps its own files there/, path)
  }
  assert.deepEqual(readFileSync(file), before)
  // Windows has none among its files.
  if (process.platform === 'win32') return
  const pipe = join(state.folder, 'documents', 'logo.png')
  execFileSync('mkfifo', [pipe])
  for (const path of [pipe, '/dev/zero']) {
    choose('save', path)
    await assert.rejects(ask('backup-save'), /not an ordinary file/)
    choose('open', path)
    await assert.rejects(ask('company-logo-choose'), /not an ordinary file/)
  }
})
