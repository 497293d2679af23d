import assert from 'node:assert/strict'
import { randomBytes } from 'node:crypto'
import { mkdirSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { type TestContext, test } from 'node:test'
import { rules } from '../../main/record-modules.ts'
import { KEY } from '../../main/receipts.fake.ts'
import { takeOver, workingCopy } from '../../records/copy.ts'
import { clientInput } from '../../records/clients/client-input.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { temporaryFolder } from '../folder.fake.ts'
import { openVault, sealRecords, useBlocks } from '../seal.ts'
import { read, readEnvelope } from '../vault-copy.ts'
import { type Container, open } from './container.ts'

const place = (t: TestContext) => join(temporaryFolder(t), 'business.flvault')
const MIB = 1024 * 1024

/** Clients whose texts hardly pack, in some eight blocks. */
function large(): BusinessRecords {
  const records = rules.migrate(rules.initial())
  for (let i = 0; i < 2000; i++) {
    records.clients.push({ ...clientInput({ name: `Client ${i}` }), notes: randomBytes(2000).toString('hex') })
  }
  return records
}

const SALT = randomBytes(16).toString('base64')
const key = Buffer.from(KEY)
useBlocks(key)

function opened(t: TestContext, file: string, create = false): Container {
  const container = open(file, key, rules, { create })
  t.after(() => container.close())
  return container
}

/** Saves as the program does: what didn't change, both versions of the records have in common. */
function save(container: Container, records: BusinessRecords, change: (copy: BusinessRecords) => void = () => {}): BusinessRecords {
  const copy = workingCopy(records)
  change(copy)
  takeOver(records, copy)
  container.write(sealRecords(copy, key, SALT), key)
  return copy
}

const blocksOf = (file: string) => {
  const db = new DatabaseSync(file, { readOnly: true })
  const found = db.prepare('SELECT name, length(payload) AS length FROM vault_blocks').all() as { name: string; length: number }[]
  db.close()
  return found
}

/** Puts other bytes in the place of a block, as a bad spot or an older file would. */
function spoil(file: string, change = 'payload = zeroblob(length(payload))') {
  const db = new DatabaseSync(file)
  db.exec(`UPDATE vault_blocks SET ${change} WHERE name = (SELECT name FROM vault_blocks ORDER BY length(payload) DESC LIMIT 1)`)
  db.close()
}

test('a save writes only what changed, keeps the one before it, and lets the file grow no further', t => {
  const container = opened(t, place(t), true)
  let records = save(container, large())
  const first = new Set(blocksOf(container.file).map(({ name }) => name))
  const sizes: number[] = []
  for (let i = 0; i < 6; i++) {
    records = save(container, records, ({ company, clients }) => {
      company.name = `Name ${i}`
      clients.slice(1000, 1001).forEach(client => (client.notes = `Changed ${i}`))
    })
    sizes.push(statSync(container.file).size)
    const fresh = blocksOf(container.file).filter(({ name }) => !first.has(name))
    assert.ok(fresh.reduce((sum, { length }) => sum + length, 0) < 2.5 * MIB, 'two saves at most have blocks of their own')
  }
  assert.equal(sizes[5], sizes[2])
  assert.equal(container.database().company.name, 'Name 5')
})

test('a store of today opens, is changed at its first save, and gives its room back', t => {
  const container = opened(t, place(t), true)
  const records = save(container, large())
  const text = read(container.file)
  container.close()
  const db = new DatabaseSync(container.file)
  db.exec('DROP TABLE vault_blocks; PRAGMA user_version = 4')
  for (const row of [1, 2]) db.prepare('INSERT OR REPLACE INTO vault_records VALUES (?, CAST(? AS TEXT))').run(row, text)
  db.close()
  const before = statSync(container.file).size
  const again = opened(t, container.file)
  assert.equal(again.database().clients.length, 2000)
  let next = records
  for (const name of ['One', 'Two', 'Three']) next = save(again, next, ({ company }) => void (company.name = name))
  assert.ok(statSync(container.file).size < before / 1.8)
  assert.deepEqual([again.database().company.name, again.database().clients.length], ['Three', 2000])
})

test('a block that is damaged or older comes out of a copy, or closes the records; while they are open the next save mends it', t => {
  const container = opened(t, place(t), true)
  const records = save(container, large())
  const opens = () => openVault(readEnvelope(container.file), KEY, rules).clients.length
  spoil(container.file)
  assert.throws(opens, { code: 'LOCAL_OBJECT_RECORDS' })
  save(container, records)
  assert.equal(opens(), 2000)

  // The file of an earlier save has the same blocks, and other ones.
  spoil(container.file, 'payload = (SELECT payload FROM vault_blocks ORDER BY length(payload) LIMIT 1)')
  assert.throws(opens, { code: 'LOCAL_OBJECT_RECORDS' })
  mkdirSync(`${container.file}.backups`)
  writeFileSync(join(`${container.file}.backups`, 'before-restore-1.flvault'), sealRecords(records, key, SALT).whole)
  assert.equal(opens(), 2000)
})
