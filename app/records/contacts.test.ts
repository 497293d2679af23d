import assert from 'node:assert/strict'
import { test } from 'node:test'
import { rules } from '../main/record-modules.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { apply } from './contacts.ts'

const records = (more: object): BusinessRecords => Object.assign(rules.migrate(rules.initial()), more)

test('a worker goes only when no record of money or time ever named them', () => {
  const remove = (more: object) => {
    const business = records({ workers: [{ id: 'w' }, { id: 'other' }], ...more })
    apply(business, 'contact-delete', { kind: 'workers', id: 'w', confirm: true })
    return business
  }
  for (const named of [
    { documents: [{ workerIds: ['w'] }] },
    { documents: [{ workerIds: [], revisions: [{ document: { staffWork: [{ workerId: 'w' }] } }] }] },
    { documents: [{ attributionAdjustments: [{ before: { w: 100 }, after: { other: 100 } }] }] },
    { timesheets: [{ workerId: 'w' }] },
    { workerPayments: [{ workerId: 'w' }] },
    { leave: [{ workerId: 'w' }] },
  ]) {
    assert.throws(() => remove(named), /^Error: This record has financial history\./, JSON.stringify(named))
  }
  const { workers, activity } = remove({ documents: [{ workerIds: ['other'], notes: 'w' }], leave: [{ workerId: 'other' }] })
  assert.deepEqual([workers.length, activity[0]?.action], [1, 'Deleted unused workers profile'])
})

test('a client is made inactive with a reason, which ends with the pause', () => {
  const business = records({
    clients: [
      { id: 'c', active: true },
      { id: 'gone', deletedAt: 'x' },
    ],
  })
  apply(business, 'client-inactive', { id: 'c', reason: ' Moved away ' })
  assert.deepEqual([business.clients[0]?.active, business.clients[0]?.inactiveReason], [false, 'Moved away'])
  apply(business, 'client-active', { id: 'c', reason: 'Back' })
  assert.deepEqual([business.clients[0]?.active, business.clients[0]?.inactiveReason], [true, ''])
  assert.throws(() => apply(business, 'client-inactive', { id: 'gone' }), /^Error: Client not found\.$/)
})

test('nothing is deleted unconfirmed, and clients not here at all', () => {
  const business = records({ services: [{ id: 's' }], workers: [{ id: 'w' }], clients: [{ id: 'c' }] })
  assert.throws(() => apply(business, 'service-delete', { id: 's', confirm: 'on' }), /^Error: Confirm service deletion\.$/)
  assert.throws(() => apply(business, 'contact-delete', { kind: 'workers', id: 'w' }), /^Error: Confirm the client or worker deletion\.$/)
  assert.throws(() => apply(business, 'contact-delete', { kind: 'clients', id: 'c', confirm: true }), /^Error: Use Clients > Delete/)
  assert.ok(apply(business, 'service-delete', { id: 's', confirm: true }))
  assert.deepEqual([business.services.length, business.workers.length, business.clients.length], [0, 1, 1])
})
