import assert from 'node:assert/strict'
import { describe, test } from 'node:test'
import type { BusinessRecords, KeySlot, User } from '../shared/records.ts'
import type { Role } from '../shared/rights.ts'
import { decrypt } from './aes.ts'
import { envelope, type VaultEnvelope } from './envelope.ts'
import { LIMITS } from './limits.ts'
import { recoveryToken, wrapRecovery } from './recovery-key.ts'
import { keyFor, openVault, seal, sealVault } from './seal.ts'

const key = Buffer.from(Array.from({ length: 32 }, (_, i) => i))
const salt = 'EBESExQVFhcYGRobHB0eHw=='
const iv = 'ZGVmZ2hpamtsbW5v'
const sound = { validateDatabase: () => true as const }
const bytes = (text: string) => Buffer.from(text, 'base64')

// Made with Python's hashlib and json and the AESGCM of its cryptography package.
const company = { name: 'Café 🌿' }
const stored: { version: 1 | 2 | 3; records: object; text: string; tag: string; data: string }[] = [
  {
    version: 1,
    records: { company },
    text: '{"company":{"name":"Café 🌿"}}',
    tag: 'WfDe3S+zxtxlzxRuJ1WPTA==',
    data: 'Mzm9CRSZN/BHQGWT+AsLkCfgPCjIDZWxDvFc13cchzXp',
  },
  {
    version: 2,
    records: { schemaRevision: 5, company },
    text: '{"schemaRevision":5,"company":{"name":"Café 🌿"}}',
    tag: '+agH4sSWBZ6xAaaDBmgKSA==',
    data: 'MzmtBRGMO/9sBymBqQwFk2D4MyapD5wf17DCMdmZ3mr6iC2lbii5R5yVu5bdslVDpHnlmg==',
  },
  {
    version: 3,
    records: { schemaRevision: 9, company },
    text: '{"recordEncoding":"ZRN-ASSET-TABLE-1","assets":{},"records":{"schemaRevision":9,"company":{"name":"Café 🌿"}}}',
    tag: 'Fepr/nUtrwjvBev8mKEsNQ==',
    data: 'MzmsAxqGJPp7DDyHvgwEmmD4JFDZIt4z9ILpHNb35ArYrG3xbj65ZY6AHUuOYPC0Zne6lUUpLlqego7slKPW6WDptm+ELk1s+AaCLTOwCMpGG3BZ16Tjv/3LTeYVciM0rEuwPQore9eTCkFJHS/FlV8=',
  },
]

for (const { version, records, text, tag, data } of stored) {
  test(`version ${version}: a stored vault opens, and is sealed again in the same form`, () => {
    const vault: VaultEnvelope = { format: 'fernlight-vault', version, salt, iv, tag, data }
    assert.deepEqual(openVault(JSON.stringify(vault), key, sound), records)
    assert.throws(() => openVault(vault, Buffer.alloc(32), sound))
    assert.throws(() => openVault({ ...vault, data: `A${data.slice(1)}` }, key, sound))

    const sealed = JSON.parse(seal(records as BusinessRecords, key, salt)) as VaultEnvelope
    assert.deepEqual(Object.keys(sealed), Object.keys(vault))
    assert.deepEqual([sealed.format, sealed.version, sealed.salt], [vault.format, version, salt])
    assert.notEqual(sealed.iv, iv)
    assert.equal(decrypt(key, { iv: bytes(sealed.iv), tag: bytes(sealed.tag), data: bytes(sealed.data) }).toString(), text)
  })
}

test('records that fail their check are not handed out', () => {
  const refuse = () => {
    throw new Error('Invalid data file.')
  }
  assert.throws(() => openVault(seal({} as BusinessRecords, key, salt), key, { validateDatabase: refuse }), /Invalid data file/)
})

test('a vault from before there were users opens with the key of its password', async () => {
  const made = '61f2e5c3eb4cdb64abe019145a031a57a4e9d736faa75dbdad09c4665da27806'
  assert.equal((await keyFor('Zażółć 7£', salt)).toString('hex'), made)
  await assert.rejects(keyFor('abc', salt), /between 4 and 256/)
})

const slot = (id: string): KeySlot => ({ id, name: id, salt, kdf: 'scrypt-131072-8-1', iv, wrapped: 'A'.repeat(64) })
const user = (id: string, role: Role, active = true): User => ({ id, name: id, role, active, permissions: [], slot: slot(id) })

test('a vault file lists the active users, Owners first, and carries the recovery envelope', () => {
  const users = [user('adam', 'Admin'), user('olga', 'Owner'), user('stan', 'Staff', false), user('bert', 'Staff'), user('otto', 'Owner')]
  const records = { schemaRevision: 9, installationId: 'business', access: { version: 2, users } } as BusinessRecords
  const recovery = wrapRecovery(key, recoveryToken(), 'business')
  const vault = envelope(sealVault(records, key, salt, recovery))
  assert.deepEqual(Object.keys(vault).slice(6), ['schemaRevision', 'installationId', 'userSlots', 'recovery', 'savedBy'])
  assert.deepEqual(
    vault.userSlots?.map(({ id }) => id),
    ['olga', 'otto', 'adam', 'bert'],
  )
  assert.deepEqual([vault.schemaRevision, vault.installationId, vault.recovery], [9, 'business', recovery])
  assert.deepEqual(openVault(vault, key, sound), records)
  assert.ok(!('recovery' in envelope(sealVault(records, key, salt))))
})

describe('the form of an envelope', () => {
  const vault = { format: 'fernlight-vault', version: 1, salt, iv, tag: salt, data: 'AAA=' }
  const withSlots = { ...vault, installationId: 'business', userSlots: [slot('a'), slot('b')] }
  const slots = (...userSlots: unknown[]) => ({ ...withSlots, userSlots })

  test('is accepted with and without users', () => {
    for (const sound of [vault, withSlots, slots(), { ...vault, data: '' }]) assert.equal(envelope(sound), sound)
    assert.deepEqual(envelope(Buffer.from(JSON.stringify(withSlots))), withSlots)
  })

  const file = /^Invalid encrypted file/
  const directory = /^Invalid local credential directory/
  const credential = /^Invalid local credential slot/
  const faults: [string, unknown, RegExp][] = [
    ['no object', null, file],
    ['another format', { ...vault, format: 'vault' }, file],
    ['a later version', { ...vault, version: 5 }, /needs a newer ZRN Pane/],
    ['no version', { ...vault, version: 0 }, file],
    ['a length that Base64 never has', { ...vault, data: 'AAAAA' }, file],
    ['padding before the end', { ...vault, data: 'A=AAAAAA' }, file],
    ['letters of another alphabet', { ...vault, data: 'AA-_' }, file],
    ['a short iv', { ...vault, iv: 'ZGVm' }, file],
    ['no tag', { ...vault, tag: undefined }, file],
    ['no salt', { ...vault, salt: undefined }, file],
    ['17 users', slots(...Array.from({ length: 17 }, (_, i) => slot(`u${i}`))), directory],
    ['a user twice', slots(slot('a'), slot('a')), directory],
    ['users of no business', { ...withSlots, installationId: undefined }, directory],
    ['users that are no list', { ...withSlots, userSlots: null }, directory],
    ['an unknown key derivation', slots({ ...slot('a'), kdf: 'scrypt-1-8-1' }), credential],
    ['an id with a blank', slots(slot('a b')), credential],
    ['a user without a name', slots({ ...slot('a'), name: '' }), credential],
    ['no user', slots(null), credential],
  ]
  for (const [name, fault, message] of faults)
    test(`is refused with ${name}`, () => assert.throws(() => envelope(fault as object), { message }))

  test('and its size have limits, which are kept before anything is sealed or parsed', () => {
    const long = { text: 'a'.repeat(LIMITS.plaintext - '{"text":""}'.length) }
    assert.equal(envelope(seal(long as never, key, salt)).data.length, LIMITS.data)
    const message = /^Storage limit exceeded: 75.0 MiB; limit 75.0 MiB/
    assert.throws(() => seal({ ...long, a: 1 } as never, key, salt), { message })
    assert.throws(() => envelope(Buffer.alloc(LIMITS.file + 1)), { message: /^Storage limit exceeded: 100.0 MiB/ })
    assert.throws(() => envelope({ ...vault, note: 'a'.repeat(LIMITS.file) }), { message: /^Storage limit exceeded/ })
  })
})
