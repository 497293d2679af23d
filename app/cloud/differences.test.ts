import assert from 'node:assert/strict'
import { test } from 'node:test'
import { addReceipt, pdf } from '../main/receipts.fake.ts'
import { business, draft } from '../main/sample.ts'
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
  })
  const cloud = changed(records => {
    addReceipt(records, pdf())
    for (const client of records.clients) client.phone = '01632 960001'
  })
  const found = differences(here, cloud).map(({ kind, name, where }) => `${where}: ${kind} ${name}`)
  assert.deepEqual(found, ['here: document Acme Ltd', 'both: client Acme Ltd', 'both: tax ', 'cloud: expense Nails'])
  assert.deepEqual(differences(here, here), [])
})
