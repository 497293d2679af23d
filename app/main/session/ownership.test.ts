import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeMain, user } from '../fake.ts'
import { ownershipHandlers } from './ownership.ts'
import { business } from '../sample.fake.ts'

test('the Owner hands the business over with the password, and the log says so', async () => {
  const records = business()
  const withSlot = (role: 'Owner' | 'Staff') => {
    const { id, name, ...rest } = user(role)
    return { id, name, ...rest, slot: { id, name, salt: '', kdf: 'scrypt-131072-8-1', iv: '', wrapped: '' } as const }
  }
  records.access.users = [withSlot('Owner'), withSlot('Staff')]
  const main = fakeMain({ records })
  const handlers = ownershipHandlers(main)
  const input = { id: 'staff', confirm: true, actorPassword: main.password }

  await assert.rejects(main.call(handlers, 'ownership-transfer', { ...input, actorPassword: 'guess' }), /Password verification failed/)
  await assert.rejects(main.call(handlers, 'ownership-transfer', { ...input, confirm: false }), /must explicitly confirm/)
  assert.equal(main.saves, 0)

  await main.call(handlers, 'ownership-transfer', input)
  const { access, activity } = main.records
  assert.deepEqual(
    access.users.map(({ role }) => role),
    ['Admin', 'Owner'],
  )
  const entry = activity.find(({ action }) => action === 'Transferred business ownership')
  assert.deepEqual([entry?.entityType, entry?.entityId], ['user', 'staff'])
})
