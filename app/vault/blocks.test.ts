import assert from 'node:assert/strict'
import { randomBytes } from 'node:crypto'
import { before, describe, test } from 'node:test'
import { zstdCompressSync } from 'node:zlib'
import { rules } from '../main/record-modules.ts'
import { append } from '../records/activity/any-words.fake.ts'
import { page } from '../records/activity/audit.ts'
import { packsOf } from '../records/activity/packed.ts'
import { clientInput } from '../records/clients/client-input.ts'
import { takeOver, workingCopy } from '../records/copy.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { encrypt } from './aes.ts'
import { LARGE } from './blocks.ts'
import { envelope, type VaultEnvelope } from './envelope.ts'
import { openVault, sealVault } from './seal.ts'

const key = randomBytes(32)
const salt = randomBytes(16).toString('base64')
const CLIENTS = 4500

/** Records of some 20 MB, with a picture that stands in all of them. */
function large(): BusinessRecords {
  const records = rules.migrate(rules.initial())
  records.company.logo = `data:image/png;base64,${randomBytes(6000).toString('base64')}`
  for (let i = 0; i < CLIENTS; i++) {
    const client = clientInput({ name: `Client ${i}` })
    records.clients.push({ ...client, notes: `${i} `.repeat(700), photo: records.company.logo } as typeof client)
  }
  for (let i = 0; i < 3200; i++) append(records, `Entry ${i}`, { before: null, after: { name: `Client ${i}`, text: 'é'.repeat(100) } })
  return records
}

let records: BusinessRecords
let vault: VaultEnvelope
/** As they stand in a vault file. */
const blocksIn = ({ blocks = [] }: VaultEnvelope) => blocks.map(String)
before(() => {
  records = large()
  vault = envelope(sealVault(records, key, salt))
})

test('large records come back as they were, with a log that stays packed', () => {
  assert.equal(vault.version, 4)
  assert.ok(JSON.stringify(vault).length < LARGE / 10)
  const opened = openVault(vault, key, rules)
  assert.deepEqual(JSON.stringify(opened), JSON.stringify(records))
  assert.deepEqual(Object.keys(opened), Object.keys(records))
  assert.ok(packsOf(opened.activity).length > 3)
  const all = page(opened, { limit: 1, offset: 3199 })
  assert.deepEqual([all.total, all.rows[0]?.action], [3200, 'Entry 0'])
})

test('a save writes only what changed, and takes over the rest byte for byte', () => {
  const blocksAfter = (from: BusinessRecords, change: (copy: BusinessRecords) => void) => {
    const copy = workingCopy(from)
    change(copy)
    takeOver(from, copy)
    return { copy, blocks: blocksIn(envelope(sealVault(copy, key, salt))) }
  }
  const before = new Set(blocksIn(vault))
  const fresh = (blocks: string[]) => blocks.filter(block => !before.has(block)).length
  const unchanged = blocksAfter(records, ({ company }) => void (company.phone = '1'))
  assert.equal(fresh(unchanged.blocks), 0)
  const edited = blocksAfter(records, ({ clients }) => clients.slice(2000, 2001).forEach(client => (client.name = 'Other')))
  assert.ok(fresh(edited.blocks) <= 2)
  const added = blocksAfter(edited.copy, copy => {
    copy.clients.unshift(clientInput({ name: 'New' }))
    append(copy, 'Created client')
  })
  assert.ok(fresh(added.blocks) <= 5 && added.blocks.length <= before.size + 4)
  const opened = openVault({ ...vault, ...envelope(sealVault(added.copy, key, salt)) }, key, rules)
  assert.deepEqual([opened.clients.length, opened.clients[0]?.name, opened.clients[2001]?.name], [CLIENTS + 1, 'New', 'Other'])
})

test('what waits to be sent to other computers lies in the same blocks as the records that it holds', () => {
  const copy = workingCopy(records)
  takeOver(records, copy)
  copy.sync99 = { revision: 1, pending: { snapshot: { fields: { company: copy.company, clients: copy.clients, jobs: [] }, version: 1 } } }
  const sealed = envelope(sealVault(copy, key, salt))
  assert.equal(new Set(blocksIn(sealed)).size, blocksIn(vault).length)
  assert.ok(blocksIn(sealed).length > blocksIn(vault).length)
  assert.deepEqual(JSON.stringify(openVault(sealed, key, rules)), JSON.stringify(copy))
})

test('the first save after opening takes over the blocks as they came, whose records nobody can change in place', () => {
  const opened = openVault(vault, key, rules, { keeps: true })
  const copy = workingCopy(opened)
  copy.company.phone = '2'
  takeOver(opened, copy)
  const before = new Set(blocksIn(vault))
  assert.deepEqual(
    blocksIn(envelope(sealVault(copy, key, salt))).filter(block => !before.has(block)),
    [],
  )
  assert.throws(() => opened.clients.forEach(client => (client.name = 'Lost')), TypeError)
})

test('records that get a new key are sealed anew as a whole, also what was packed', () => {
  const next = randomBytes(32)
  const opened = openVault(vault, key, rules)
  const renewed = envelope(sealVault(opened, next, salt))
  assert.equal(JSON.stringify(openVault(renewed, next, rules)), JSON.stringify(records))
  const old = new Set(blocksIn(vault))
  assert.ok(blocksIn(renewed).every(block => !old.has(block)))
  assert.throws(() => openVault(renewed, key, rules))
})

describe('blocks are refused when they are', () => {
  const blocks = () => blocksIn(vault)
  const older = () => blocksIn(envelope(sealVault({ ...records, clients: records.clients.slice(1) }, key, salt)))
  const faults: Record<string, () => string[]> = {
    'left out': () => blocks().slice(1),
    moved: () => [...blocks().slice(1), ...blocks().slice(0, 1)],
    'of an older vault': () => [...older().slice(0, 1), ...blocks().slice(1)],
    damaged: () => blocks().map((block, i) => (i === 2 ? `AAAA${block.slice(4)}` : block)),
    'under another key': () => blocksIn(envelope(sealVault(structuredClone(records), randomBytes(32), salt))),
  }
  for (const [name, fault] of Object.entries(faults)) {
    test(name, () => assert.throws(() => openVault({ ...vault, blocks: fault() }, key, rules)))
  }

  test('larger than anything that the program has written', () => {
    const seal = (text: Buffer) => {
      const { iv, tag, data } = encrypt(key, zstdCompressSync(text))
      return { iv: iv.toString('base64'), tag: tag.toString('base64'), data: data.toString('base64') }
    }
    const { data, ...bomb } = seal(Buffer.alloc(300 * 1024 * 1024))
    const head = seal(Buffer.from(JSON.stringify({ recordEncoding: 'ZRN-BLOCKS-1', blocks: [{ of: 'clients', ...bomb }], records: {} })))
    assert.throws(() => openVault({ ...vault, ...head, blocks: [data] }, key, rules), RangeError)
  })
})
