import assert from 'node:assert/strict'
import { test } from 'node:test'
import { rules } from '../../main/record-modules.ts'
import type { BusinessRecords } from '../../shared/records.ts'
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
  assert.deepEqual([workers.map(worker => worker.id), activity[0]?.action], [['other'], 'Deleted unused workers profile'])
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

test('a client keeps its number counter and notes, whatever the form says', () => {
  const business = records({ clients: [{ id: 'c', name: 'Old', notes: 'Rings twice', nextInvoice: 7 }] })
  apply(business, 'client', { id: 'c', name: 'New', type: 'business', series: 'new', nextInvoice: 1 })
  const [client] = business.clients
  assert.deepEqual([client?.name, client?.notes, client?.nextInvoice, business.clients.length], ['New', 'Rings twice', 7, 1])
  assert.throws(() => apply(business, 'client', { name: 'Other', type: 'business', series: 'NEW' }), /prefix is already used\.$/)
  assert.ok(apply(business, 'client', { name: 'Other', type: 'individual', series: 'NEW' }))
})

test('a saved service has an exact price and a VAT rate that exists', () => {
  const business = records({})
  const save = (more: object) => () => apply(business, 'service', { id: 's', description: 'Call-out', price: '85.005', vat: '20', ...more })
  for (const wrong of [{ vat: 17.5 }, { description: ' ' }]) assert.throws(save(wrong), /^Error: Check the service details\.$/)
  save({})()
  save({ vat: '' })()
  assert.deepEqual(business.services, [{ id: 's', description: 'Call-out', price: 85.01, pricePence: 8501, vat: 0 }])
})

test('the invoice prefix of a deleted client is free again, but not that of another one', () => {
  const client = { name: 'Acme', type: 'business', series: 'ACME' }
  const business = records({ clients: [{ ...client, id: 'gone', deletedAt: 'x' }] })
  apply(business, 'client', client)
  apply(business, 'client', { ...client, id: 'gone', address: '1 Road' })
  assert.throws(() => apply(business, 'client', client), /^Error: This business invoice prefix is already used\.$/)
})
