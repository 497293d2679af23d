import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business, draft, setDay } from '../../main/sample.fake.ts'
import { rules } from '../../main/record-modules.ts'
import type { NumberingMarks } from '../../shared/installation.ts'
import type { BusinessRecords, Client, OldInvoice, StaffWork } from '../../shared/records.ts'
import type { DocumentInput } from './drafts.ts'
import { issue } from './issuing.ts'
import { advanceMarks, raiseCounters } from './number-marks.ts'
import { leaveNumbers } from './numbering.ts'

const issued = (records: BusinessRecords, more?: DocumentInput) => issue(records, draft(records, more).id)
const old = (...numbers: string[]) => numbers.map(number => ({ number }) as OldInvoice)

test('each series counts for itself, behind every number that was ever used', () => {
  const records = business()
  assert.deepEqual(
    [issued(records).number, issued(records, { kind: 'quote' }).number, issued(records).number],
    ['INV-00001', 'Q-00001', 'INV-00002'],
  )
  assert.equal(records.company.nextInvoice, 3)
  records.company.nextInvoice = 1
  assert.equal(issued(records).number, 'INV-00003', 'a counter that went back is not believed')
  records.historicalReceivables = old('inv-0041', '57', 'B-acme-12', 'ＩＮＶ－60', '100000000', 'X-900')
  assert.equal(issued(records).number, 'INV-00061')

  const [client] = records.clients as [Client]
  Object.assign(client, { series: 'ACME' })
  assert.equal(issued(records, { separateSeries: true }).number, 'INV-00062', 'a private client has no series')
  client.type = 'business'
  assert.equal(issued(records, { separateSeries: true }).number, 'B-ACME-00013')
  assert.equal(issued(records).number, 'INV-00063')
  records.company.nextInvoice = 99_995_000
  leaveNumbers(records)
  assert.equal(issued(records).number, 'INV-99999999')
  assert.throws(() => issued(records), /^Error: This document series has reached its maximum number\.$/)
})

test('no number comes twice, whatever older copy is restored in between', () => {
  let seed = 11
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below
  const first = business()
  Object.assign(first.clients[0] ?? {}, { type: 'business', series: 'ACME' })
  const marks: NumberingMarks = { maxInvoice: 1, maxQuote: 1, seriesCounters: {} }
  const backups = [structuredClone(first)]
  const used = new Set<string>()
  let saved = first
  for (let step = 0; step < 400; step++) {
    if (random(4) === 0) saved = structuredClone(backups[random(backups.length)] ?? first)
    const copy = structuredClone(saved)
    raiseCounters(copy, marks)
    const { number } = issued(copy, { kind: random(3) ? 'invoice' : 'quote', separateSeries: random(2) === 1 })
    if (random(5) === 0) continue // the save failed: nobody has seen this number
    assert.ok(number && !used.has(number), `${number} came twice`)
    used.add(number)
    saved = copy
    advanceMarks(marks, copy)
    if (random(6) === 0) backups.push(saved)
  }
})

test('issuing takes over the current details, not prices, and seals what was issued', () => {
  const records = business({ vatRegistered: true, vatNumber: 'GB 123 4567 89' })
  const document = draft(records)
  records.company.name = 'Hill & Sons Ltd'
  Object.assign(records.clients[0] ?? {}, { address: 'New address', notes: 'private' })
  setDay('2026-10-15T09:30')
  issue(records, document.id)
  assert.deepEqual([document.company.name, document.client.address, document.client.notes], ['Hill & Sons Ltd', 'New address', ''])
  const added = Object.keys(document).slice(Object.keys(document).indexOf('created') + 1)
  assert.deepEqual(added, ['supplyCaptionVersion', 'printVatTotal', 'issuedAt', 'issuedSnapshot', 'issuedSnapshotHash'])
  assert.deepEqual([document.issuedSnapshot?.number, document.printVatTotal, document.showSupplyDate], ['INV-00001', true, false])
  assert.equal(records.activity[0]?.action, 'Issued INV-00001')

  const [reopened, changed] = [1, 2].map(() => JSON.parse(JSON.stringify(records)) as BusinessRecords)
  assert.ok(reopened && rules.validateDatabase(reopened) && rules.validate(reopened))
  assert.ok(changed?.documents[0]?.issuedSnapshot)
  changed.documents[0].issuedSnapshot.notes = 'changed'
  assert.throws(() => rules.validate(changed), /snapshot was modified/)
})

test('what must not be issued is refused before anything changes', () => {
  const records = business()
  const document = draft(records, { supply: '2026-09-30' })
  const refused = (message: RegExp) => {
    const before = JSON.stringify(records)
    assert.throws(() => issue(records, document.id), message)
    assert.equal(JSON.stringify(records), before)
  }
  assert.throws(() => issue(records, 'gone'), /^Error: Document not found\.$/)
  records.periodLocks = [{ id: 'q3', from: '2026-07-01', to: '2026-09-30', reason: 'VAT return', at: '' }]
  refused(/^Error: Invoice document, tax or posting period is closed\./)
  records.periodLocks = []
  records.company.address = ' '
  refused(/^Error: Complete the required invoice details: companyAddress\. Your draft is saved\.$/)
  records.company.address = '1 Hill Street'
  document.deletedAt = '2026-10-02T09:00:00.000Z'
  refused(/^Error: This document is deleted\./)
  delete document.deletedAt
  const other = draft(records)
  for (const invoice of [document, other]) invoice.staffWork = [{ workerId: 'ann', originId: 'timesheet|1' } as StaffWork]
  refused(/^Error: This recorded work is already reserved by draft Acme Ltd/)
  other.staffWork = []
  issue(records, document.id)
  refused(/^Error: This document has already been issued\.$/)
})
