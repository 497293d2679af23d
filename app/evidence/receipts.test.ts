import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join as path } from 'node:path'
import { test } from 'node:test'
import { fakeHost } from '../host/fake.ts'
import { fakeMain, user } from '../main/fake.ts'
import { business, changed, last } from '../main/sample.fake.ts'
import { recordChangeHandlers } from '../main/saving/record-change.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { validate } from './evidence.ts'
import type { ReceiptTray } from './pending-receipt.ts'
import { fileName, receiptHandlers } from './receipts.ts'

const PDF = Buffer.from('%PDF-1.7 a till receipt')
const expense = { date: '2026-10-01', amount: '12', vat: '2', supplier: 'Timber' }

function desk(t: Parameters<typeof temporaryFolder>[0]) {
  const main = fakeMain({ records: business() })
  const receipts: ReceiptTray = {}
  const handlers = { ...receiptHandlers(main, fakeHost(), receipts), ...recordChangeHandlers(main, receipts) }
  const folder = temporaryFolder(t)
  /** Chooses a file in the expense form. */
  const choose = (name: string, content: Uint8Array) => {
    writeFileSync(path(folder, name), content)
    main.next('openFile', { canceled: false, filePaths: [path(folder, name)] })
    return main.call(handlers, 'receipt-choose')
  }
  const save = (more: object = {}) => main.call(handlers, 'record-change', 'expense-save', { ...expense, ...more })
  return { main, receipts, handlers, choose, save }
}

test('a chosen receipt is kept with its expense, and proves only that one', async t => {
  const { main, receipts, handlers, choose, save } = desk(t)
  assert.deepEqual(await choose('till.pdf', PDF), { attachmentName: 'till.pdf', preview: null })
  assert.equal((await main.call(handlers, 'receipt-content', null)).name, 'till.pdf')
  await assert.rejects(save({ amount: '' }), /Check expense date/)
  await save()
  const saved = last(main.records.expenses)
  const document = last(main.records.sourceDocuments ?? [])
  assert.deepEqual(
    [saved.attachment?.name, saved.sourceDocumentId, document.date, receipts.pending],
    ['till.pdf', document.id, expense.date, undefined],
  )
  validate(main.records)

  await choose('again.pdf', PDF)
  await assert.rejects(save({ date: '2026-10-02' }), /^Error: An expense already uses this receipt\.$/)
  assert.ok(receipts.pending, 'it waits for another try')
  await main.call(handlers, 'receipt-pending-clear')
  await save({ date: '2026-10-02' })
  assert.equal(last(main.records.expenses).attachment, undefined)

  main.login({ user: user('Staff') })
  await assert.rejects(main.call(handlers, 'receipt-content', saved.id), /Permission denied: expenses\.view/)
})

test('what is no receipt is refused before it is kept', async t => {
  const { receipts, choose } = desk(t)
  await assert.rejects(choose('picture.gif', Buffer.from('GIF89a')), /^Error: Use a PDF, PNG, JPEG or WebP receipt\.$/)
  await assert.rejects(choose('film.pdf', Buffer.alloc(10 * 1024 * 1024 + 1)), /^Error: Receipt must be under 10 MB\.$/)
  assert.equal(receipts.pending, undefined)
})

test('a changed original stops every save', async t => {
  const { main, choose, save } = desk(t)
  await choose('till.pdf', PDF)
  await save()
  const records = structuredClone(main.records)
  last(records.sourceDocuments ?? []).data = Buffer.from('%PDF-1.7 another receipt').toString('base64')
  assert.throws(() => changed(records, 'expense-save', { ...expense, date: '2026-10-03' }), /^Error: Source document checksum mismatch\.$/)
})

test('an original leaves under a name that every system takes', () => {
  assert.equal(fileName({ name: 'Till: 12/10.JPEG', type: 'image/jpeg' }), 'Till_ 12_10.jpg')
  assert.equal(fileName({ name: '.pdf', type: 'application/pdf' }), 'document.pdf')
})
