import assert from 'node:assert/strict'
import { beforeEach, describe, test } from 'node:test'
import type { BusinessRecords, User } from '../shared/records.ts'
import type { Permission, Role } from '../shared/rights.ts'
import type { UserInput } from '../shared/state.ts'
import { saveUser, transfer } from './user-changes.ts'

const vaultKey = Buffer.alloc(32, 7)
const user = (id: string, role: Role, permissions: Permission[] = []): User => ({
  id,
  name: id.toUpperCase(),
  role,
  active: true,
  permissions,
  slot: { id, name: id.toUpperCase(), salt: '', kdf: 'scrypt-131072-8-1', iv: '', wrapped: '' },
})

let records: BusinessRecords
const find = (id: string) => records.access.users.find(user => user.id === id)!
const save = (acting: string, input: Partial<UserInput>) => {
  const stored = records.access.users.find(user => user.id === input.id)
  return saveUser(records, { name: stored?.name ?? 'New', role: stored?.role ?? 'Staff', ...input }, find(acting), vaultKey)
}

beforeEach(() => {
  const custom: Permission[] = ['users.manage', 'clients.manage']
  const users = [user('olga', 'Owner'), user('adam', 'Admin'), user('carl', 'Custom', custom), user('stan', 'Staff')]
  records = { installationId: 'business', preferences: {}, access: { version: 2, users } } as unknown as BusinessRecords
})

describe('saving a user', () => {
  const refusals: [string, string, Partial<UserInput>, RegExp][] = [
    ['by somebody without the right', 'stan', {}, /Permission denied: users.manage/],
    ['who is no longer there', 'olga', { id: 'gone' }, /no longer exists/],
    ['as Owner by an Admin', 'adam', { role: 'Owner', password: 'secret' }, /Only Owner may manage/],
    ['who is an Owner by an Admin', 'adam', { id: 'olga', role: 'Staff' }, /Only Owner may manage/],
    ['who would leave no Owner', 'olga', { id: 'olga', role: 'Admin' }, /Transfer ownership first/],
    ['who is the only active Owner, as disabled', 'olga', { id: 'olga', active: false }, /Transfer ownership first/],
    ['named like another, in small letters', 'olga', { name: ' adam ', password: 'secret' }, /unique name/],
    ['without a name', 'olga', { name: '  ', password: 'secret' }, /unique name/],
    ['with an unknown role', 'olga', { role: 'constructor', password: 'secret' }, /valid role/],
    ['with a role wrapped in a list', 'adam', { role: ['Owner'] as never, password: 'secret' }, /valid role/],
    ['who disables the own account', 'adam', { id: 'adam', active: false }, /another administrator/],
    ['with rights that the giver lacks', 'carl', { role: 'Custom', permissions: ['workers.view'] }, /beyond your own role/],
    ['with an unknown right, by no Owner', 'adam', { role: 'Custom', permissions: ['all'] }, /beyond your own role/],
    ['with a role above the own one', 'carl', { role: 'Manager' }, /beyond your own role/],
    ['under a new name without a new password', 'olga', { id: 'stan', name: 'Stanley' }, /requires a new password/],
    ['who is new, without a password', 'olga', {}, /password is required/],
    ['with a password of 3 characters', 'olga', { password: 'abc' }, /between 4 and 256/],
  ]
  for (const [who, acting, input, refusal] of refusals) {
    test(`refuses one ${who}`, async () => {
      const before = structuredClone(records.access)
      await assert.rejects(save(acting, input), refusal)
      assert.deepEqual(records.access, before)
    })
  }

  test('refuses a 17th, also while some are disabled', async () => {
    while (records.access.users.length < 16)
      records.access.users.push({ ...user(`u${records.access.users.length}`, 'Staff'), active: false })
    await assert.rejects(save('olga', { password: 'secret' }), /Maximum 16/)
  })

  test('a new one gets the known rights of the list, each once, and a key slot under the new name', async () => {
    const permissions = ['clients.edit', 'all', 'clients.import', 'clients.edit']
    const made = await save('olga', { name: ' Nina ', role: 'Custom', permissions, password: 'secret' })
    assert.deepEqual([made.name, made.slot?.name, made.slot?.id], ['Nina', 'Nina', made.id])
    assert.deepEqual(made.permissions, ['clients.edit', 'clients.import'])
    assert.equal(records.access.users.at(-1), made)
  })

  test('what a right brings with it may be passed on', async () => {
    const changed = await save('carl', { id: 'carl', permissions: ['users.manage', 'clients.edit'] })
    assert.deepEqual(changed.permissions, ['users.manage', 'clients.edit'])
    assert.deepEqual((await save('olga', { id: 'carl', role: 'Manager' })).permissions, [])
  })

  test('of two Owners each can be demoted, but not both', async () => {
    await save('olga', { id: 'adam', role: 'Owner' })
    await save('adam', { id: 'olga', role: 'Staff' })
    await assert.rejects(save('adam', { id: 'adam', role: 'Staff' }), /Transfer ownership first/)
  })
})

test('an Owner hands the business over to another active user, and only knowingly', () => {
  find('stan').active = false
  const give = (to: string, from = 'olga', confirmed: unknown = true) => transfer(records, to, find(from), confirmed)
  assert.throws(() => give('adam', 'olga', 'yes'), /explicitly confirm/)
  assert.throws(() => give('adam', 'adam'), /explicitly confirm/)
  for (const target of ['olga', 'stan', 'gone']) assert.throws(() => give(target), /different active user/)

  // Who is signed in is known from the saved records, not from the copy that is changed.
  transfer(records, 'adam', structuredClone(find('olga')), true)
  assert.deepEqual([find('adam').role, find('olga').role], ['Owner', 'Admin'])
})
