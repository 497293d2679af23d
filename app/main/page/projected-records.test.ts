import assert from 'node:assert/strict'
import { test } from 'node:test'
import { append } from '../../records/activity/any-words.fake.ts'
import { clearView } from '../../records/activity/view.ts'
import type { Attachment, BusinessRecords, Client, Expense, OldInvoice, SourceDocument, Worker } from '../../shared/records.ts'
import { user } from '../fake.ts'
import { projectRecords } from './projected-records.ts'
import { business, draft } from '../sample.fake.ts'

const original: Attachment = { name: 'a.pdf', type: 'application/pdf', data: 'SECRETBYTES' }

/** Records that hold one of everything which must not reach a screen, or would only slow it down. */
function full(): BusinessRecords {
  const records = business()
  records.smtp.password = 'SECRETPASSWORD'
  records.sync99 = { pending: 'SECRETPOSITION' }
  records.cloudPublish116 = { snapshot: 'SECRETPOSITION' }
  records.expenses = [{ id: 'e', attachment: original } as Expense, { id: 'f' } as Expense]
  records.workers = [{ id: 'w', photo: original, documents: [original] } as Worker]
  records.sourceDocuments = [
    { id: 's', kind: 'receipt', ...original, requests: [{ signature: 'SECRETREQUEST' }] } as unknown as SourceDocument,
  ]
  const old = { clientId: 'acme', payments: [] as OldInvoice['payments'] }
  records.historicalReceivables = [
    { ...old, number: 'INV-00041', original } as OldInvoice,
    { ...old, number: 'b-acme-7', original: null } as OldInvoice,
  ]
  records.clients.push({ id: 'b', type: 'business', series: 'ACME' } as Client, { id: 'gone', deletedAt: 'x' } as Client)
  draft(records).purgedAt = 'x'
  const { company } = draft(records)
  company.logo = 'SECRETLOGO'
  return records
}

test('no secret, no bytes of originals and nothing that is gone reaches a screen', () => {
  const records = full()
  const before = structuredClone(records)
  const shown = projectRecords(records, {}, {})
  assert.doesNotMatch(JSON.stringify(shown), /SECRET/)
  assert.ok(shown.smtp.hasPassword)
  assert.deepEqual(shown.workers[0]?.documents, [{ name: 'a.pdf', type: 'application/pdf' }])
  assert.deepEqual([shown.documents.length, shown.clients.map(({ id }) => id).join()], [1, 'acme,b'])
  assert.deepEqual(records, before)
})

test('a screen shows the number that the next invoice will get', () => {
  const { company, clients } = projectRecords(full(), {}, {})
  assert.deepEqual([company.nextInvoice, clients[1]?.nextInvoice], [42, 8])
})

test('the view mode and look of this computer stand in for those of the records', () => {
  const records = business()
  delete records.preferences.visualStyle
  const { mode, preferences } = projectRecords(records, { workspaceMode: 'full' }, { visualStyle: 'modern' })
  assert.deepEqual([mode, preferences.uiMode, preferences.features?.jobs, preferences.visualStyle], ['advanced', 'full', true, 'modern'])
  assert.equal(records.preferences.uiMode, 'simple')
})

test('cleared history stays hidden, until its marker fits another history no more', () => {
  const records = business()
  append(records, 'Before')
  const historyView = clearView(records, user())
  append(records, 'After')
  const actions = (marker: typeof historyView) => projectRecords(records, { historyView: marker }, {}).activity.map(({ action }) => action)
  assert.deepEqual(actions(historyView), ['After'])
  assert.deepEqual(actions({ ...historyView, hash: '0'.repeat(64) }), ['After', 'Before'])
})
