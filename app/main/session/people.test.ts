import assert from 'node:assert/strict'
import { test } from 'node:test'
import { validate } from '../../records/users/users.ts'
import type { BusinessRecords, User } from '../../shared/records.ts'
import { business } from '../sample.fake.ts'
import { peopleOf } from './people.ts'

const person = (id: string, name: string, role: User['role']): User => ({
  id,
  name,
  role,
  active: true,
  permissions: [],
  slot: { id, name, salt: '', kdf: 'scrypt-131072-8-1', iv: '', wrapped: id },
})

/** Records with these people, whose log has these entries. */
function records(log: string, ...users: User[]): BusinessRecords {
  const activity = log
    .split('')
    .map((hash, i) => ({ sequence: i + 1, hash }))
    .toReversed()
  return { ...business(), access: { version: 2, users }, activity: activity as BusinessRecords['activity'] }
}

const owner = person('1', 'Owner', 'Owner')
const ben = person('2', 'Ben', 'Admin')

for (const [what, older, newer, me] of [
  [
    'his old name is somebody else’s by now',
    records('a', owner, ben),
    records('ab', owner, person('2', 'Ben Hill', 'Admin'), person('3', 'Ben', 'Staff')),
    ben,
  ],
  [
    'somebody else is the Owner in the other one',
    records('ab', owner, ben),
    records('ac', person('1', 'Owner', 'Admin'), person('2', 'Ben', 'Owner')),
    ben,
  ],
] as const)
  test(`a business opens again after somebody went on with other records, although ${what}`, () => {
    const access = peopleOf(older, newer, me, true)
    assert.ok(validate({ ...older, access }))
    assert.ok(access.users.find(({ id }) => id === me.id)?.active)
  })
