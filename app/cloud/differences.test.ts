import assert from 'node:assert/strict'
import { test } from 'node:test'
import { addReceipt, pdf } from '../main/receipts.fake.ts'
import { business, changed as after, draft } from '../main/sample.fake.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { differences } from './differences.ts'
import { project } from './snapshot.ts'

test('whoever decides between two versions reads which records differ, those first that would give way', () => {
  const common = business()
  const changed = (change: (records: BusinessRecords) => void) => {
    const records = structuredClone(common)
    change(records)
    return project(records)
  }
  const here = changed(records => {
    draft(records)
    records.company.nextInvoice = 9
    records.tax.vatBasis = 'cash'
    const staffed = after(records, 'worker', { name: 'Sam', rate: 15 })
    Object.assign(records, after(staffed, 'timesheet', { workerId: staffed.workers[0]?.id, date: '2026-10-01', hours: 3 }))
  })
  const cloud = changed(records => {
    addReceipt(records, pdf())
    for (const client of records.clients) client.phone = '01632 960001'
  })
  const found = differences(here, cloud).map(({ kind, name, date = '', where }) => `${where}: ${kind} ${name} ${date}`.trim())
  assert.deepEqual(found, [
    'here: worker Sam',
    'here: document Acme Ltd',
    'here: worker-hours Sam 2026-10-01',
    'both: client Acme Ltd',
    'both: tax',
    'cloud: expense Nails',
  ])
  assert.deepEqual(differences(here, here), [])
})
