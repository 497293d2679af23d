import assert from 'node:assert/strict'
import { hash } from 'node:crypto'
import { copyFileSync, existsSync, linkSync, mkdirSync, renameSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync, StatementSync } from 'node:sqlite'
import { describe, type TestContext, test } from 'node:test'
import { rules } from '../../main/record-modules.ts'
import { addReceipt, KEY, pdf, references, withReceipts } from '../../main/receipts.fake.ts'
import { last } from '../../main/sample.fake.ts'
import { append } from '../../records/activity/any-words.fake.ts'
import { allEntries, packOlder } from '../../records/activity/packed.ts'
import { envelope } from '../envelope.ts'
import { temporaryFolder } from '../folder.fake.ts'
import { type Container, open } from './container.ts'
import { isContainer, peek } from './database.ts'
import { CHUNK } from './sealed-originals.ts'

const place = (t: TestContext) => join(temporaryFolder(t), 'business.flvault')

/** Opens a container that is closed when the test ends. */
function opened(t: TestContext, file: string, options: Parameters<typeof open>[3] = {}, key = KEY): Container {
  const container = open(file, key, rules, options)
  t.after(() => container.close())
  return container
}
const create = (t: TestContext) => opened(t, place(t), { create: true })

/** Does something to the file behind the program's back. */
function tamper(file: string, sql: string) {
  const db = new DatabaseSync(file, { enableForeignKeyConstraints: false })
  db.exec(sql)
  db.close()
}
const count = (file: string, table: string) => {
  const db = new DatabaseSync(file, { readOnly: true })
  const { n } = db.prepare(`SELECT count(*) AS n FROM ${table}`).get() as { n: number }
  db.close()
  return n
}

test('originals of every size come back byte for byte, from another opening too, and are stored once', t => {
  const container = create(t)
  const first = pdf(CHUNK - 1)
  const files = [first, ...[CHUNK, CHUNK + 1, 10 * 1024 * 1024].map(pdf)]
  const saved = container.save(withReceipts(...files, first))
  assert.equal(count(container.file, 'vault_chunks'), 1 + 1 + 2 + 40)
  container.close()

  const again = opened(t, container.file)
  const found = references(again.database())
  assert.deepEqual(found, references(saved))
  assert.deepEqual(
    found.map(reference => hash('sha256', again.read(reference))),
    [...files, first].map(file => hash('sha256', file)),
  )
  assert.deepEqual(again.verifyAll(), { objects: 4, bytes: files.reduce((sum, { length }) => sum + length, 0) })
  assert.throws(() => again.ingest(pdf(10 * 1024 * 1024 + 1), 'application/pdf'), { code: 'LOCAL_OBJECT_INPUT' })
  assert.throws(() => again.ingest(first, 'image/png'), { code: 'LOCAL_OBJECT_INPUT' })
})

test('an older program that still has the store open finds there that somebody else has saved', t => {
  const container = create(t)
  const first = container.save(withReceipts())
  const db = new DatabaseSync(container.file)
  db.exec('DROP TABLE vault_blocks; PRAGMA user_version = 1')
  // All that it looks at.
  const seen = () => db.prepare('SELECT envelope FROM vault_records WHERE id = 1').get()?.['envelope']
  const before = seen()
  container.save(first)
  assert.deepEqual([seen(), seen() === before], [peek(container.file).whole.toString(), false])
  assert.equal(db.prepare('SELECT envelope FROM vault_records WHERE id = 2').get()?.['envelope'], before)
  db.close()
})

test('a save keeps the one before it, and a refused one changes nothing', t => {
  const container = create(t)
  const first = container.save(withReceipts(pdf()))
  assert.equal(count(container.file, 'vault_records'), 1)
  const before = peek(container.file)
  const next = structuredClone(first)
  addReceipt(next, pdf())
  next.company.name = 'Second'
  const second = container.save(next)
  const db = new DatabaseSync(container.file, { readOnly: true })
  const previous = db.prepare('SELECT envelope FROM vault_records WHERE id <> 2 - (SELECT user_version FROM pragma_user_version) % 2').get()
  assert.equal(previous?.['envelope'], before.whole.toString())
  db.close()

  const broken = structuredClone(second)
  addReceipt(broken, pdf())
  broken.documents = 'gone' as never
  assert.throws(() => container.save(broken))
  const elsewhere = structuredClone(second)
  Object.assign(elsewhere.company, { note: references(second)[0] })
  assert.throws(() => container.save(elsewhere), { code: 'LOCAL_OBJECT_REFERENCE' })
  assert.deepEqual([container.size, container.database().company.name], [2, 'Second'])
  assert.equal(count(container.file, 'vault_objects'), 2)
  assert.ok(container.isOwn())
})

test('the packed part of a long history is kept', t => {
  const records = withReceipts()
  for (let i = 0; i < 2000; i++) append(records, `Entry ${i}`)
  packOlder(records)
  const container = create(t)
  container.save(records)
  assert.equal([...allEntries(container.database().activity)].length, 2000)
})

test('a new vault key opens the same originals, and the old one nothing any more', t => {
  const container = create(t)
  const file = pdf()
  const saved = container.save(withReceipts(file))
  const key = Buffer.alloc(32, 8)
  container.save(saved, { key })
  assert.throws(() => open(container.file, KEY, rules), { code: 'LOCAL_OBJECT_KEY' })
  assert.ok(
    opened(t, container.file, { readOnly: true }, key)
      .read(last(references(saved)))
      .equals(file),
  )
})

describe('what was changed behind its back', () => {
  for (const [what, sql, code] of [
    ['a chunk moved', `UPDATE vault_chunks SET payload = (SELECT payload FROM vault_chunks WHERE "offset" = ${CHUNK}) WHERE "offset" = 0`],
    ['a chunk lost', `DELETE FROM vault_chunks WHERE "offset" = ${CHUNK}`],
    ['a wrong byte', `UPDATE vault_chunks SET tag = zeroblob(16) WHERE "offset" = 0`],
    ['another size', 'UPDATE vault_objects SET bytes = bytes + 1', 'LOCAL_OBJECT_MISSING'],
  ] as const) {
    test(`${what} is never read as the original`, t => {
      const container = create(t)
      const reference = last(references(container.save(withReceipts(pdf(2 * CHUNK)))))
      container.close()
      tamper(container.file, sql)
      const again = opened(t, container.file)
      assert.throws(() => again.read(reference), { code: code ?? 'LOCAL_OBJECT_INTEGRITY' })
    })
  }

  for (const [what, sql, code] of [
    ['a trigger', 'CREATE TRIGGER t AFTER INSERT ON vault_records BEGIN DELETE FROM vault_objects; END', 'LOCAL_OBJECT_SCHEMA'],
    ['another index', 'CREATE INDEX i ON vault_objects (mime)', 'LOCAL_OBJECT_SCHEMA'],
    ['another kind of database', 'PRAGMA application_id = 1', 'LOCAL_OBJECT_FORMAT'],
    ['no header', 'DELETE FROM vault_header', 'LOCAL_OBJECT_FORMAT'],
    ['a damaged key', `UPDATE vault_header SET wrapped = '{}'`, 'LOCAL_OBJECT_KEY'],
  ] as const) {
    test(`${what} is refused at the opening`, t => {
      const container = create(t)
      container.save(withReceipts())
      container.close()
      tamper(container.file, sql)
      assert.throws(() => open(container.file, KEY, rules), { code })
      if (code === 'LOCAL_OBJECT_KEY') assert.equal(envelope(peek(container.file)).format, 'fernlight-vault')
    })
  }

  test('another version of the records is noticed, also by what only adds a file', t => {
    const container = create(t)
    const saved = container.save(withReceipts())
    const other = opened(t, container.file)
    other.save({ ...saved, company: { ...saved.company, name: 'Elsewhere' } })
    assert.throws(() => container.ingest(pdf(), 'application/pdf'), { code: 'LOCAL_OBJECT_OTHER_VERSION' })
    assert.ok(!container.isOwn() && other.isOwn())
  })
})

test('a file that is exchanged while the store gives room back is not taken for its own', {
  skip: process.platform === 'win32' && 'nobody exchanges an open file there',
}, t => {
  const container = create(t)
  const saved = container.save(withReceipts(pdf(6 * 1024 * 1024)))
  const older = `${container.file}.older`
  copyFileSync(container.file, older)
  saved.company.name = 'Newer'
  container.save(saved)
  tamper(container.file, 'DELETE FROM vault_chunks')
  const { exec } = DatabaseSync.prototype
  t.mock.method(DatabaseSync.prototype, 'exec', function (this: DatabaseSync, sql: string) {
    exec.call(this, sql)
    if (sql === 'VACUUM') renameSync(older, container.file)
  })
  container.claim()
  assert.ok(!existsSync(older))
  assert.ok(!container.isOwn())
})

test('originals are taken from another store, and only whole ones', t => {
  const [from, to] = [create(t), create(t)]
  const file = pdf()
  const records = from.save(withReceipts(file))
  assert.throws(() => to.save(records), { code: 'LOCAL_OBJECT_REFERENCE' })
  const wanted = references(records)
  assert.deepEqual(to.adopt(wanted, { verify: () => true, read: () => pdf() }), wanted)
  assert.deepEqual([to.size, to.adopt(wanted, from)], [0, []])
  to.save(records)
  assert.ok(to.read(last(wanted)).equals(file))
})

test('an original that the drive doesn’t read for the moment doesn’t count as copied', t => {
  const [from, to] = [create(t), create(t)]
  from.save(withReceipts(pdf()))
  const reading = t.mock.method(StatementSync.prototype, 'iterate', () => {
    throw Object.assign(new Error('disk I/O error'), { errcode: 10 })
  })
  assert.throws(() => from.copyOriginals(to), { errcode: 10 })
  reading.mock.restore()
  from.copyOriginals(to)
  assert.deepEqual([to.size, from.isCopied(to.file)], [1, true])
})

test('a damaged original is whole again once somebody adds it again', t => {
  const container = create(t)
  const [file, other] = [pdf(CHUNK + 1), pdf()]
  const records = container.save(withReceipts(file, other))
  tamper(container.file, 'UPDATE vault_chunks SET payload = zeroblob(bytes) WHERE "offset" > 0')
  assert.throws(() => container.read(last(references(records).slice(0, 1))), { code: 'LOCAL_OBJECT_INTEGRITY' })
  addReceipt(records, file)
  assert.equal(container.save(records).expenses.length, 3)
  assert.deepEqual([container.verifyAll().objects, container.size], [2, 2])
})

test('only an ordinary file at an ordinary place is a container', t => {
  const folder = temporaryFolder(t)
  const file = join(folder, 'business.flvault')
  opened(t, file, { create: true }).close()
  assert.throws(() => open(file, KEY, rules, { create: true }), { code: 'LOCAL_OBJECT_EXISTS' })
  assert.throws(() => open(join(folder, 'none'), KEY, rules), { code: 'LOCAL_OBJECT_MISSING' })
  assert.throws(() => open('business.flvault', KEY, rules), { code: 'LOCAL_OBJECT_LOCATION' })
  const unfinished = { create: { namespace: 'none', objectKey: KEY } }
  assert.throws(() => open(join(folder, 'none'), KEY, rules, unfinished), { code: 'LOCAL_OBJECT_FORMAT' })

  if (process.platform !== 'win32') {
    symlinkSync(folder, join(folder, 'way'))
    assert.throws(() => open(join(folder, 'way', 'business.flvault'), KEY, rules), { code: 'LOCAL_OBJECT_LOCATION' })
  }
  linkSync(file, join(folder, 'second name'))
  assert.throws(() => open(file, KEY, rules), { code: 'LOCAL_OBJECT_LOCATION' })

  writeFileSync(join(folder, 'short'), 'SQLite')
  mkdirSync(join(folder, 'folder'))
  assert.deepEqual(
    ['business.flvault', 'short', 'folder', 'none'].map(name => isContainer(join(folder, name))),
    [true, false, false, false],
  )
})
