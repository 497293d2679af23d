import assert from 'node:assert/strict'
import fs, { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { basename, dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { rules } from '../../main/record-modules.ts'
import { addReceipt, KEY, pdf, references, withReceipts } from '../../main/receipts.fake.ts'
import type { LocalObjectReference } from '../../shared/records.ts'
import { sealVault } from '../seal.ts'
import { temporaryFolder } from '../folder.fake.ts'
import { type Container, open } from './container.ts'
import { isContainer } from './database.ts'
import { backup, migrateLegacy, restoreRecords } from './copies.ts'

function create(t: TestContext, ...files: Buffer[]) {
  const container = open(join(temporaryFolder(t), 'business.flvault'), KEY, rules, { create: true })
  t.after(() => container.close())
  return { container, records: container.save(withReceipts(...files)) }
}

/** What a container holds, read anew. */
function contents(file: string, key = KEY) {
  const container = open(file, key, rules, { readOnly: true })
  try {
    return { name: container.database().company.name, ...container.verifyAll() }
  } finally {
    container.close()
  }
}

const beside = (file: string) => readdirSync(dirname(file)).filter(name => name !== basename(file) && name.startsWith(basename(file)))

test('a backup is a complete business, made while its own goes on being read, and never replaces a file', async t => {
  const { container } = create(t, pdf(3_000_000), pdf())
  const copy = join(temporaryFolder(t), 'new folder', 'backup.flvault')
  const running = backup(container, copy, rules)
  assert.equal(container.database().expenses.length, 2)
  const proof = await running
  assert.deepEqual(contents(copy), { name: 'Hill Plumbing Ltd', objects: 2, bytes: 3_001_000 })
  assert.ok(proof.pages > 3_000_000 / 16_384 && proof.bytes === 3_001_000)
  assert.deepEqual([beside(copy), fs.statSync(copy).mode & 0o777], [[], process.platform === 'win32' ? 0o666 : 0o600])

  const before = readFileSync(copy)
  await assert.rejects(backup(container, copy, rules), { code: 'LOCAL_OBJECT_EXISTS' })
  await assert.rejects(backup(container, container.file, rules), { code: 'LOCAL_OBJECT_LOCATION' })
  assert.deepEqual([readFileSync(copy).equals(before), beside(copy)], [true, []])
})

const crash = (at: string) => (step: string) => {
  if (step === at) throw new Error('crashed')
}
const STEPS = ['publication-prepared', 'publication-intent-linked', 'publication-linked', 'publication-unlinked']

for (const step of STEPS) {
  test(`a backup that crashed at "${step}" is finished by the next one, unless the records changed`, async t => {
    const { container, records } = create(t, pdf())
    const copy = join(temporaryFolder(t), 'backup.flvault')
    await assert.rejects(backup(container, copy, rules, { afterStep: crash(step) }), /crashed/)
    const left = beside(copy)
    assert.ok(left.some(name => name.includes('.publication')))
    const proof = await backup(container, copy, rules)
    assert.deepEqual([contents(copy).objects, proof.objects, beside(copy)], [1, 1, []])

    const second = `${copy}.second`
    await assert.rejects(backup(container, second, rules, { afterStep: crash(step) }), /crashed/)
    const kept = beside(second)
    container.save(records)
    await assert.rejects(backup(container, second, rules), { code: 'LOCAL_OBJECT_PUBLICATION_RECOVERY_REQUIRED' })
    assert.deepEqual(beside(second), kept)
  })
}

test('a crash before anything counts leaves nothing that stands in the way', async t => {
  const { container } = create(t)
  const copy = join(temporaryFolder(t), 'backup.flvault')
  writeFileSync(`${copy}.publication.prepare`, '{"v":1,"iv":"')
  writeFileSync(`${copy}.pending-2d1ba7a1-7dfe-4c55-8a3e-5a3c47c2b6c1`, 'half of it')
  writeFileSync(`${copy}.pending-invoices.txt`, 'somebody’s own file')
  await backup(container, copy, rules)
  assert.deepEqual([contents(copy).objects, beside(copy)], [0, ['backup.flvault.pending-invoices.txt']])
})

test('files that were changed or exchanged meanwhile are refused, and stay', async t => {
  const { container } = create(t, pdf())
  for (const harm of [
    (copy: string) => fs.appendFileSync(join(dirname(copy), beside(copy).find(name => name.includes('pending')) ?? ''), 'more'),
    (copy: string) => writeFileSync(copy, 'somebody’s own file'),
    (copy: string) => fs.appendFileSync(`${copy}.publication.prepare`, ' }'),
  ]) {
    const copy = join(temporaryFolder(t), 'backup.flvault')
    await assert.rejects(backup(container, copy, rules, { afterStep: crash('publication-prepared') }), /crashed/)
    harm(copy)
    const kept = beside(copy)
    await assert.rejects(backup(container, copy, rules), { code: 'LOCAL_OBJECT_PUBLICATION_RECOVERY_REQUIRED' })
    assert.deepEqual(beside(copy), kept)
  }
})

test('a memory stick, which knows no second names, gets its backup too, also when it was pulled out at the very end', async t => {
  const { container } = create(t, pdf())
  t.mock.method(fs, 'linkSync', () => {
    throw Object.assign(new Error('EPERM'), { code: 'EPERM' })
  })
  syncBuiltinESMExports()
  t.after(() => {
    t.mock.restoreAll()
    syncBuiltinESMExports()
  })
  const copy = join(temporaryFolder(t), 'backup.flvault')
  await assert.rejects(backup(container, copy, rules, { afterStep: crash('publication-intent-linked') }), /crashed/)
  // Connected again, it has other numbers for the same files.
  for (const name of readdirSync(dirname(copy))) {
    const file = join(dirname(copy), name)
    fs.copyFileSync(file, `${file}~`)
    fs.renameSync(`${file}~`, file)
  }
  await backup(container, copy, rules)
  assert.deepEqual([contents(copy).objects, beside(copy)], [1, []])
})

test('a backup that has no room says so and leaves nothing', async t => {
  const { container } = create(t)
  t.mock.method(fs, 'statfsSync', () => ({ bavail: 1n, bsize: 4096n }))
  syncBuiltinESMExports()
  t.after(() => {
    t.mock.restoreAll()
    syncBuiltinESMExports()
  })
  const copy = join(temporaryFolder(t), 'backup.flvault')
  await assert.rejects(backup(container, copy, rules), { code: 'LOCAL_OBJECT_BACKUP_SPACE' })
  assert.deepEqual(readdirSync(dirname(copy)), [])
})

function vaultFile(t: TestContext, ...files: Buffer[]) {
  const file = join(temporaryFolder(t), 'business.flvault')
  writeFileSync(file, sealVault(withReceipts(...files), KEY, Buffer.alloc(16, 1).toString('base64')))
  return file
}

test('a vault file becomes a container and stays as it was', async t => {
  const receipt = pdf(500_000)
  const source = vaultFile(t, receipt, receipt, pdf())
  const before = readFileSync(source)
  const destination = `${source}.new`
  await assert.rejects(migrateLegacy({ source, destination, key: KEY, afterStep: crash('publication-linked') }, rules), /crashed/)
  await migrateLegacy({ source, destination, key: KEY }, rules)
  assert.deepEqual(contents(destination), { name: 'Hill Plumbing Ltd', objects: 2, bytes: 501_000 })
  assert.deepEqual([readFileSync(source).equals(before), beside(source)], [true, [basename(destination)]])

  const changed = () => writeFileSync(source, sealVault(withReceipts(), KEY, Buffer.alloc(16, 1).toString('base64')))
  const late = {
    source,
    destination: `${source}.late`,
    key: KEY,
    afterStep(step: string) {
      if (step === 'publication-linked') changed()
    },
  }
  await assert.rejects(migrateLegacy(late, rules), { code: 'LOCAL_OBJECT_SOURCE_CHANGED' })
})

test('a container is rebuilt from records and the originals of another one; what is missing is said, keeps nobody out, and may still come', t => {
  const { container, records } = create(t, pdf(), pdf())
  const destination = vaultFile(t)
  addReceipt(records, pdf())
  const key = Buffer.alloc(32, 9)
  const rebuild = (source: Pick<Container, 'verify' | 'read'>) =>
    restoreRecords({ destination, key, records, credentials: {}, source }, rules)
  assert.deepEqual(rebuild(container).lost, [])
  assert.ok(isContainer(destination) && !existsSync(`${destination}-journal`))
  assert.equal(contents(destination, key).objects, 3)

  const [first] = references(records)
  const lacking = {
    verify: container.verify.bind(container),
    read: (reference: LocalObjectReference) => (reference.sha === first?.sha ? pdf() : container.read(reference)),
  }
  // A file that two records refer to, as an expense and its document do, is named once.
  const { expenses } = records
  records.expenses = [...expenses, ...expenses.slice(0, 1).map(expense => ({ ...expense, id: 'expense-again' }))]
  assert.deepEqual(rebuild(lacking).lost, ['receipt.pdf'])
  records.expenses = expenses
  const { saved, lost } = rebuild(lacking)
  assert.deepEqual([lost, contents(destination, key).objects], [['receipt.pdf'], 3])
  const rebuilt = open(destination, key, rules)
  t.after(() => rebuilt.close())
  const [awaited, ...others] = references(saved) as [LocalObjectReference, ...LocalObjectReference[]]
  assert.deepEqual([rebuilt.verify(awaited), rebuilt.has(awaited), others.every(rebuilt.has)], [true, false, true])
  assert.throws(() => rebuilt.read(awaited), { code: 'LOCAL_OBJECT_MISSING' })
  // Whatever store has it: from then on it is here.
  assert.deepEqual(rebuilt.adopt([awaited], container), [])
  assert.ok(rebuilt.read(awaited).equals(container.read(awaited)))
  rebuilt.close()

  const before = readFileSync(destination)
  writeFileSync(`${destination}.restore-2d1ba7a1-7dfe-4c55-8a3e-5a3c47c2b6c1`, 'what a crash has left')
  records.documents = 'gone' as never
  assert.throws(() => rebuild(container))
  assert.deepEqual([readFileSync(destination).equals(before), beside(destination)], [true, []])
})

test('a damaged store that could not be replaced lies there as before, with what a crash has left beside it', t => {
  const destination = vaultFile(t)
  const kept = join(temporaryFolder(t), 'kept')
  writeFileSync(`${destination}-journal`, 'half written')
  const before = readFileSync(destination)
  const { renameSync } = fs
  t.mock.method(fs, 'renameSync', (from: string, to: string) => {
    if (from.includes('.restore-')) throw Object.assign(new Error('EIO'), { code: 'EIO' })
    renameSync(from, to)
  })
  syncBuiltinESMExports()
  t.after(() => {
    t.mock.restoreAll()
    syncBuiltinESMExports()
  })
  const keep = () => {
    renameSync(destination, kept)
    return kept
  }
  assert.throws(() => restoreRecords({ destination, key: KEY, records: withReceipts(), credentials: {}, keep }, rules), { code: 'EIO' })
  assert.ok(readFileSync(destination).equals(before))
  assert.equal(readFileSync(`${destination}-journal`, 'utf8'), 'half written')
})
