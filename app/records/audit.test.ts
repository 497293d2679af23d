import assert from 'node:assert/strict'
import { test } from 'node:test'
import { run } from '../request.ts'
import type { BusinessRecords, User } from '../shared/records.ts'
import { append } from './audit.ts'
import { digest } from './digest.ts'

test('an entry names who acted and seals the entry before it', () => {
  const records = { installationId: 'i' } as BusinessRecords
  const first = append(records, 'Saved client')
  const user: User = { id: 'u', name: 'Ann', role: 'Owner', active: true, permissions: [] }
  const second = run(user, 1, () => append(records, 'x'.repeat(3000), { before: null, reason: 'Typing error', entityType: 'client' }))

  assert.deepEqual(records.activity, [second, first])
  assert.equal(second.action.length, 2000)
  assert.deepEqual([first.actor.userId, second.actor.userId], ['system', 'u'])
  assert.deepEqual([second.entityType, second.entityId, second.reason, second.source], ['client', 'i', 'Typing error', 'desktop'])
  assert.deepEqual([first.previousHash, second.previousHash, second.sequence], [null, first.hash, 2])
  const { hash, ...sealed } = second
  assert.equal(hash, digest(JSON.parse(JSON.stringify(sealed))))
  assert.equal(
    Object.keys(second).join(),
    'id,at,action,actor,entityType,entityId,reason,source,before,sequence,previousHash,hash',
    'the order belongs to the hash',
  )
})
