import assert from 'node:assert/strict'
import { describe, test } from 'node:test'
import type { BusinessRecords, User } from '../../shared/records.ts'
import { PERMISSIONS, type Permission, type Role } from '../../shared/rights.ts'
import { can, initialize, permissions, validate } from './users.ts'

const user = (name: string, role: Role, more: Partial<User> = {}): User => ({
  id: `id-${name}`,
  name,
  role,
  active: true,
  permissions: [],
  slot: { id: `id-${name}`, name, salt: '', kdf: 'scrypt-131072-8-1', iv: '', wrapped: '' },
  ...more,
})
const records = (users: User[], more: object = {}) =>
  ({ preferences: {}, access: { version: 2, users }, notebook: [], ...more }) as unknown as BusinessRecords

const olga = user('Olga', 'Owner')

describe('the users of a business', () => {
  test('records from before there were users get an empty list; version 1 only gets its new number', () => {
    const old = { preferences: { background: true, startWithWindows: 'yes' } } as unknown as BusinessRecords
    assert.equal(validate(old), true)
    assert.deepEqual(old, {
      preferences: { background: true, startWithWindows: false, closeAction: 'tray', notificationSounds: false, autoLock: true },
      access: { version: 2, users: [] },
      notebook: [],
    })
    assert.deepEqual(initialize(records([olga], { access: { version: 1, users: [olga] } })).access, { version: 2, users: [olga] })
    assert.throws(() => initialize(records([], { access: { version: 3, users: [] } })), /newer ZRN Pane version/)
  })

  const faults: [string, User[], RegExp][] = [
    ['17 users, one of them disabled', Array.from({ length: 17 }, (_, i) => user(`u${i}`, 'Owner', { active: i > 0 })), /local users/],
    ['two of one id', [olga, user('Anna', 'Staff', { id: olga.id })], /local account/],
    ['Anna beside anna', [olga, user('Anna', 'Staff'), user('anna', 'Staff')], /local account/],
    ['a name of blanks', [olga, user('  ', 'Staff')], /local account/],
    ['an unknown role', [olga, user('Anna', 'staff' as Role)], /local account/],
    ['a role that only an object has', [olga, user('Anna', 'toString' as Role)], /local account/],
    ['an unknown right', [olga, user('Anna', 'Custom', { permissions: ['all' as Permission] })], /local account/],
    ['somebody else’s key slot', [olga, user('Anna', 'Staff', { slot: olga.slot! })], /credential slot/],
    ['no Owner', [user('Anna', 'Admin')], /active Owner/],
    ['only a disabled Owner', [user('Olga', 'Owner', { active: false }), user('Anna', 'Admin')], /active Owner/],
  ]
  for (const [name, users, fault] of faults) test(`refuses ${name}`, () => assert.throws(() => validate(records(users)), fault))

  test('the local copy of a cloud company does without an Owner while its one Admin is alone', () => {
    const admin = user('Anna', 'Admin')
    const cloud114 = { accountId: `google_${'0a'.repeat(32)}`, userId: admin.id }
    assert.ok(validate(records([admin, user('Max', 'Staff', { active: false })], { cloud114 })))
    assert.throws(() => validate(records([admin, user('Max', 'Staff')], { cloud114 })), /active Owner/)
    assert.throws(() => validate(records([admin], { cloud114: { ...cloud114, userId: 'other' } })), /active Owner/)
  })

  test('refuses a notebook entry without text, with an unknown priority or an unreadable time', () => {
    const entry = { id: 'n', kind: 'task', text: 'Call', priority: 'low', due: '' }
    assert.ok(validate(records([olga], { notebook: [entry, { ...entry, due: '2026-10-15T09:00:00.000Z' }] })))
    for (const fault of [{ text: ' ' }, { text: 'x'.repeat(4001) }, { priority: 'urgent' }, { due: 'soon' }, { kind: 'plan' }])
      assert.throws(() => validate(records([olga], { notebook: [{ ...entry, ...fault }] })), /notebook item/)
  })
})

test('a role brings its rights, a Custom user has the own list, and two rights bring narrower ones with them', () => {
  const held = (role: Role) => permissions(user('x', role)).length
  assert.deepEqual(
    ['Owner', 'Admin', 'Manager', 'Staff', 'Accountant'].map(role => held(role as Role)),
    [29, 29, 16, 3, 13],
  )

  const custom = user('x', 'Custom', { permissions: ['clients.manage'] })
  assert.deepEqual(
    PERMISSIONS.filter(right => can(custom, right)),
    ['clients.manage', 'clients.edit', 'clients.import'],
  )
  assert.equal(can({ ...custom, active: false }, 'clients.manage'), false)
  assert.equal(can(undefined, 'clients.manage'), false)
  // A list left over from the time as a Custom user doesn't count.
  assert.equal(can({ ...custom, role: 'Staff' }, 'clients.edit'), false)
})
