import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import type { PendingReceipt, ReceiptTray } from '../../evidence/pending-receipt.ts'
import { review } from '../../records/documents/readiness.ts'
import { setClock } from '../../shared/business-date.ts'
import type { Expense, Worker } from '../../shared/records.ts'
import { type FakeMain, fakeMain, user } from '../fake.ts'
import { recordChangeHandlers } from './record-change.ts'
import { rules } from '../record-modules.ts'
import { business, draft } from '../sample.fake.ts'

afterEach(() => setClock())

/** The page of a signed-in user, who changes records. */
function page(given: Parameters<typeof fakeMain>[0] = {}, receipts?: ReceiptTray) {
  const main = fakeMain({ records: business(), ...given })
  const handlers = recordChangeHandlers(main, receipts)
  return { main, change: (action: string, input?: object) => main.call(handlers, 'record-change', action, input) }
}

const metadataSaves = (main: FakeMain) => main.calls.filter(([name]) => name === 'changeMetadata').length

test('a change is saved whole or not at all', async () => {
  const { main, change } = page()
  const state = await change('client', { name: 'Dale Ltd', type: 'business', series: 'dale' })
  assert.deepEqual(state.data.clients.map(({ name }) => name).join(), 'Acme Ltd,Dale Ltd')
  const before = main.records
  await assert.rejects(change('client', { name: 'Other Dale', type: 'business', series: 'DALE' }), /prefix is already used/)
  await assert.rejects(change('client-delete', {}), /^Error: Unknown action\.$/)
  await assert.rejects(change('payment-method-else', {}), /^Error: Unknown action\.$/)
  assert.equal(main.records, before)
  assert.equal(main.saves, 1)
})

test('where records may not be written, their look can still be changed', async () => {
  const { main, change } = page()
  main.writeRefusal = new Error('Read only.')
  await assert.rejects(change('company-fy', { from: '2026-04-01' }), /^Error: Read only\.$/)
  await change('preferences', { language: 'pl' })
  assert.deepEqual([main.records.language, main.metadata.locale], ['pl', 'pl'])
})

test('the view mode of this computer goes into the records with the next change', async () => {
  const { main, change } = page()
  await assert.rejects(change('workspace-mode', { mode: 'easy' }), /^Error: Choose a presentation mode\.$/)
  await change('workspace-mode', { mode: 'full' })
  await change('workspace-mode', { mode: 'full' })
  assert.deepEqual([main.profile.workspaceMode, main.records.preferences.uiMode, main.saves, metadataSaves(main)], ['full', 'simple', 0, 1])
  await change('company-fy', { from: '2026-04-01' })
  assert.deepEqual([main.records.preferences.uiMode, main.records.mode], ['full', 'advanced'])

  await assert.rejects(change('presentation', { mode: 'none' }), /^Error: Choose a presentation mode\.$/)
  assert.equal(main.profile.workspaceMode, 'full')
  await change('presentation', { mode: 'custom', bank: 'on' })
  assert.equal(main.profile.workspaceMode, undefined)
  const { moduleVisibility } = main.records.preferences
  assert.deepEqual([moduleVisibility?.bank, moduleVisibility?.jobs, moduleVisibility?.sole], [true, false, true])
})

test('what this computer remembers goes back when the save fails', async () => {
  const { main, change } = page({ metadata: { locale: 'en' } })
  main.profile.workspaceMode = 'full'
  const full = () => {
    throw new Error('Disk full')
  }
  Object.assign(main, { commit: full, changeMetadata: full })
  await assert.rejects(change('preferences', { mode: 'easy', language: 'de' }), /^Error: Disk full$/)
  await assert.rejects(change('workspace-mode', { mode: 'simple' }), /^Error: Disk full$/)
  assert.deepEqual([main.profile.workspaceMode, main.metadata.locale], ['full', 'en'])
})

test('who may not see worker hours edits around them', async () => {
  const records = business()
  const worker = { id: 'w', name: 'Wren', rate: 1500, start: '2026-04-01', leaveYear: '2026-04-01', weeklyHours: 40, daysPerWeek: 5 }
  records.workers.push(worker as Worker)
  const lines = [1, 2].map(quantity => ({ description: `Day ${quantity}`, quantity, price: 100, vat: 0 }))
  const hours = { workerIds: ['w'], staffWork: [{ workerId: 'w', date: '2026-10-01', hours: 8, lineIndex: 0 }], workLocation: 'Yard' }
  const { id, clientId, date, due, supply } = draft(records, { lines, ...hours })
  const form = { id, clientId, date, due, supply, lines }

  const { main, change } = page({ records, user: user('Manager') })
  await change('document', { ...form, notes: 'Thank you', workerIds: [], workLocation: 'Elsewhere' })
  const [saved] = main.records.documents
  assert.deepEqual([saved?.notes, saved?.workerIds, saved?.workLocation, saved?.staffWork[0]?.hours], ['Thank you', ['w'], 'Yard', 8])
  await assert.rejects(change('document', { ...form, lines: lines.toReversed() }), /^Error: Permission denied: workers\.manage/)

  main.login({ user: user() })
  await change('document', { ...form, lines: lines.toReversed() })
  assert.deepEqual(main.records.documents[0]?.staffWork, [])
})

test('an invoice is issued as it was reviewed, and a payment sent twice is one payment', async () => {
  const records = business()
  const { id } = draft(records)
  const { main, change } = page({ records })
  const { reviewHash } = review(records, id, 'owner')
  await assert.rejects(change('issue', { id, reviewHash: 'older' }), { code: 'INVOICE_REVIEW_CHANGED' })
  await assert.rejects(change('issue', { id, suppressOptional: true, acknowledgeOptional: true }), /^Error: Confirm the optional warning/)
  assert.equal(main.records.documents[0]?.issued, false)
  await change('issue', { id, reviewHash, suppressOptional: true, acknowledgeOptional: true })
  assert.equal(main.records.documents[0]?.number, 'INV-00001')
  assert.deepEqual(main.records.preferences.invoiceWarnings115?.users, { owner: true })

  const { saves } = main
  const payment = { id, amount: '40', date: '2026-10-15', method: '', note: '', paymentRequestId: 'f3b0c6de-4d3a-4c54-9d8e-0d2f5a1b7c11' }
  await change('payment', payment)
  const state = await change('payment', payment)
  assert.deepEqual([state.data.documents[0]?.payments.length, main.saves - saves], [1, 1])
  await assert.rejects(change('payment', { ...payment, amount: '41' }), { code: 'PAYMENT_REQUEST_CONFLICT' })
})

test('an invoice of a cloud company gets its number from the server', async () => {
  const records = business()
  records.cloud114 = {}
  const { id } = draft(records)
  await assert.rejects(page({ records }).change('issue', { id }), { code: 'SYNC_ISSUE_REVIEW' })
})

test('a receipt waits for its expense, through every refusal', async t => {
  const told: unknown[] = []
  const receipt: PendingReceipt = {
    attachment: { name: 'till.pdf', type: 'application/pdf', data: 'JVBERi0=' },
    check: (_, { vat }) => assert.notEqual(vat, '', 'Check the VAT'),
    keep: (_, expense) => void (expense.supplier = 'Till Ltd'),
    saved: () => void told.push('saved'),
  }
  const receipts: ReceiptTray = { pending: receipt }
  const { main, change } = page({}, receipts)
  const expense = { id: 'e', date: '2026-10-01', amount: 100, vat: 0, category: 'Tools', description: 'Saw' } as Expense
  t.mock.method(rules, 'apply', (...[records, , input]: Parameters<typeof rules.apply>) => {
    if (input['amount'] === 0) throw new Error('No amount')
    told.push(input['attachment'])
    return records.expenses.push({ ...expense })
  })
  await assert.rejects(change('expense', { vat: '' }), /Check the VAT/)
  await assert.rejects(change('expense', { vat: '0', amount: 0 }), /No amount/)
  assert.equal(receipts.pending, receipt)
  await change('expense', { vat: '0' })
  assert.deepEqual(told, [receipt.attachment, 'saved'])
  assert.deepEqual([main.records.expenses[0]?.supplier, receipts.pending], ['Till Ltd', undefined])

  receipts.pending = receipt
  const { commit } = main
  main.commit = copy => {
    commit(copy)
    throw Object.assign(new Error('Saved, but it cannot be shown'), { code: 'SAVED_BUT_NOT_SHOWN' })
  }
  await assert.rejects(change('expense', { vat: '0' }), /cannot be shown/)
  assert.equal(receipts.pending, undefined, 'the next expense would get it too')
})
