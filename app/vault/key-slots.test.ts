import assert from 'node:assert/strict'
import { test } from 'node:test'
import { validate } from '../records/users/users.ts'
import type { BusinessRecords, KeySlot } from '../shared/records.ts'
import type { VaultEnvelope } from './envelope.ts'
import { slot, unwrap } from './key-slots.ts'
import { accept, keyOf, owner, reauthenticate } from './login.ts'

const vaultKey = Buffer.from(Array.from({ length: 32 }, (_, i) => i))
const installationId = '3d6f0a52-8a7e-4d0c-9b1f-2c5e7a9b4d10'

// Made with Python's hashlib.scrypt and the AESGCM of its cryptography package.
const anna: KeySlot = {
  id: '7e0c1b8a-52f4-4f0e-8a53-0c9f3f6f2b11',
  name: 'Anna',
  salt: 'EBESExQVFhcYGRobHB0eHw==',
  kdf: 'scrypt-131072-8-1',
  iv: 'ZGVmZ2hpamtsbW5v',
  wrapped: 'rH3+0K1WEH1cXGMonVeIkjHa78XVconIwLn7vEY8skkkR7WhLMzFuqv9SvrSpyZP',
}
const password = 'Zażółć 7£'

test('a stored key slot opens with its password, and only for its own user and business', async () => {
  assert.deepEqual(await unwrap(anna, password, installationId), vaultKey)
  await assert.rejects(unwrap(anna, `${password} `, installationId))
  await assert.rejects(unwrap(anna, password, 'another business'))
  await assert.rejects(unwrap({ ...anna, id: 'max' }, password, installationId))
})

test('the key of a vault comes out of the chosen slot or the first one, and without any out of the password', async () => {
  const vault = { installationId, salt: anna.salt } as VaultEnvelope
  for (const userId of ['', anna.id]) {
    assert.deepEqual(await keyOf({ ...vault, userSlots: [anna] }, password, userId), { key: vaultKey, slot: anna })
  }
  const legacy = '61f2e5c3eb4cdb64abe019145a031a57a4e9d736faa75dbdad09c4665da27806'
  for (const [older, userId] of [
    [{ userSlots: [anna] }, 'max'],
    [{ userSlots: [] }, ''],
    [{}, ''],
  ] as const) {
    const { key, slot } = await keyOf({ ...vault, ...(older as Partial<VaultEnvelope>) }, password, userId)
    assert.deepEqual([key.toString('hex'), slot], [legacy, undefined])
  }
})

test('a damaged slot is refused before any password is tried', async () => {
  const damaged = [undefined, { kdf: 'scrypt-1' }, { id: 'a b' }, { salt: 'EBES' }, { iv: '' }, { wrapped: anna.wrapped.slice(4) }]
  for (const fault of damaged) {
    await assert.rejects(unwrap(fault && ({ ...anna, ...fault } as KeySlot), password, installationId), /Invalid user credentials/)
  }
})

test('passwords have 4 to 256 characters', async () => {
  for (const length of [3, 257]) await assert.rejects(slot('a', 'A', 'x'.repeat(length), vaultKey, installationId), /between 4 and 256/)
  for (const length of [4, 256]) {
    const made = await slot('a', 'A', 'x'.repeat(length), vaultKey, installationId)
    assert.deepEqual(Object.keys(made), ['id', 'name', 'salt', 'kdf', 'iv', 'wrapped'])
    assert.deepEqual(await unwrap(made, 'x'.repeat(length), installationId), vaultKey)
  }
})

test('a new business gets its first Owner under the typed password, who can then prove it again', async () => {
  const records = { installationId, preferences: {} } as BusinessRecords
  const first = await owner(records, password, vaultKey)
  assert.ok(first && validate(records))
  assert.equal(await owner(records, 'something else', vaultKey), first)

  assert.equal(await reauthenticate(records, first, password, vaultKey), true)
  await assert.rejects(reauthenticate(records, first, 'no', vaultKey), /verification failed/)
  await assert.rejects(reauthenticate(records, first, password, Buffer.alloc(32)), /verification failed/)
  await assert.rejects(reauthenticate(records, { ...first, active: false }, password, vaultKey), /Log in first/)

  const outside = structuredClone(first.slot!)
  assert.equal(accept(records, outside), first)
  assert.throws(() => accept(records, { ...outside, wrapped: anna.wrapped }), /credentials have changed/)
  first.active = false
  assert.throws(() => accept(records, outside), /User disabled/)
})
