import assert from 'node:assert/strict'
import { randomUUID } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import { join as path } from 'node:path'
import { test } from 'node:test'
import { pdf, typed } from '../pdf/pdf.fake.ts'
import { fakeHost } from '../host/fake.ts'
import { fakeMain, user } from '../main/fake.ts'
import { business, changed, draft, last, setDay } from '../main/sample.fake.ts'
import { save as saveOldInvoice } from '../old-invoices/register.ts'
import { issue } from '../records/documents/issuing.ts'
import { payment as recordPayment } from '../records/payments/payments.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { list } from './evidence.ts'
import { join } from './join.ts'
import type { Handlers } from '../shared/operations/index.ts'

const STATEMENT = pdf([
  typed(`
Date        Description                 Paid out    Paid in    Balance
01 Oct      Balance brought forward                             1,000.00
02 Oct      ACME LTD INV-00001                       120.00     1,120.00
05 Oct      TIMBER YARD                  20.00                  1,100.00
06 Oct      ACME LTD A-17                             50.00     1,150.00`),
])
const RECEIPT = Buffer.from('%PDF-1.7 a till receipt')
const expense = { kind: 'expense', date: '2026-10-01', amount: '12', vat: '2', supplier: 'Timber', confirm: true, taxPaid: true }

/** A business with an invoice over £120 and an old one, of which £50 is owed; both are Acme's. */
function desk(t: Parameters<typeof temporaryFolder>[0]) {
  const records = business()
  const invoice = issue(records, draft(records, { lines: [{ description: 'Work', quantity: 1, price: 120, vat: 0 }] }).id)
  const entry = { clientId: 'acme', number: 'A-17', issuedOn: '2026-08-03', startsOn: '2026-09-01', dueOn: '', originalAmount: '80' }
  const old = saveOldInvoice(records, { ...entry, openingAmount: '50' }, null).invoiceId
  const main = fakeMain({ records })
  const receipts = {}
  const handlers = join(main, fakeHost(), receipts) as Handlers
  const folder = temporaryFolder(t)
  const file = (name: string, content: Uint8Array) => {
    writeFileSync(path(folder, name), content)
    return path(folder, name)
  }
  const upload = async (kind: string, content: Uint8Array, name = `${kind}.pdf`) => {
    main.next('openFile', { canceled: false, filePaths: [file(name, content)] })
    const saved = await main.call(handlers, 'source-upload', { kind })
    assert.ok(saved)
    return saved
  }
  /** Reviews what a form says and confirms it. */
  const record = async (input: object) => {
    const sent = { requestId: randomUUID(), confirm: true, ...input }
    const { token, ...review } = await main.call(handlers, 'source-operation-review', sent)
    const { state: _, ...result } = await main.call(handlers, 'source-operation-confirm', { ...sent, reviewToken: token })
    return { sent, token, review, result }
  }
  const read = (id: string, input: object = {}) =>
    main.call(handlers, 'statement-payment-rows', { id, year: '2026', sterling: true, ...input })
  return { main, handlers, file, upload, record, read, invoice, old }
}

test('a receipt becomes one expense, however often it is sent', async t => {
  const { main, handlers, upload, record } = desk(t)
  const { id, alreadySaved } = await upload('receipt', RECEIPT)
  assert.equal(alreadySaved, false)
  assert.equal((await upload('receipt', RECEIPT, 'again.pdf')).id, id)
  assert.notEqual((await upload('statement', RECEIPT)).id, id, 'the same paper may prove another thing')

  const { sent, token, review, result } = await record({ ...expense, sourceDocumentId: id })
  assert.deepEqual([review.amount, review.net, review.category, review.balanceAfter], [1200, 1000, 'Other', null])
  const saved = last(main.records.expenses)
  assert.deepEqual([result.id, saved.sourceDocumentId, saved.attachment?.name], [saved.id, id, 'receipt.pdf'])
  const again = await main.call(handlers, 'source-operation-confirm', { ...sent, reviewToken: token })
  assert.deepEqual([again.replayed, main.records.expenses.length], [true, 1])
  await assert.rejects(main.call(handlers, 'source-operation-review', { ...sent, amount: '13' }), /^Error: This save was already used/)
  await assert.rejects(record({ ...expense, date: '2026-10-02', sourceDocumentId: id }), /^Error: An expense already uses this receipt\.$/)
})

test('a receipt that was chosen for an expense can be kept without one', async t => {
  const { main, handlers, file } = desk(t)
  const save = () => main.call(handlers, 'source-receipt-save', { date: '2026-10-01', notes: ' Fuel ' })
  await assert.rejects(save(), /^Error: Attach a document first\.$/)
  main.next('openFile', { canceled: false, filePaths: [file('till.pdf', RECEIPT)] })
  await main.call(handlers, 'receipt-choose')
  const { id } = await save()
  const document = last(main.records.sourceDocuments ?? [])
  assert.deepEqual([document.id, document.kind, document.date, document.notes], [id, 'receipt', '2026-10-01', 'Fuel'])
  assert.equal(main.records.expenses.length, 0)
  await assert.rejects(main.call(handlers, 'receipt-content', null), /^Error: No receipt attached\.$/)
})

test('only what was reviewed is recorded, and only while nothing it rests on has changed', async t => {
  const { main, handlers, upload, invoice } = desk(t)
  const { id } = await upload('receipt', RECEIPT)
  const payment = { kind: 'payment', clientId: 'acme', documentId: invoice.id, date: '2026-10-02', amount: '20', confirm: true }
  const form = { ...payment, sourceDocumentId: id, requestId: randomUUID() }
  const review = async () => (await main.call(handlers, 'source-operation-review', form)).token
  const confirm = (reviewToken: string, more: object = {}) =>
    main.call(handlers, 'source-operation-confirm', { ...form, ...more, reviewToken })

  await assert.rejects(confirm(await review(), { amount: '21' }), /^Error: Values changed after review/)
  const early = await review()
  setDay('2026-10-15T12:10:01Z')
  await assert.rejects(confirm(early), /^Error: Review expired/)
  const before = await review()
  await main.transaction(() =>
    main.commit(Object.assign(main.copy(), { clients: changed(main.records, 'client', { name: 'New' }).clients })),
  )
  await assert.rejects(confirm(before), /^Error: Records changed after review/)
  const locked = await review()
  main.lock()
  main.login()
  await assert.rejects(confirm(locked), /^Error: Review expired/)

  const { id: paid } = await confirm(await review())
  assert.equal(main.records.documents[0]?.payments.find(({ id }) => id === paid)?.sourceDocumentId, id)
  const twice = { ...form, requestId: randomUUID() }
  await assert.rejects(main.call(handlers, 'source-operation-review', twice), /^Error: Possible duplicate payment/)
  await main.call(handlers, 'source-operation-review', { ...twice, confirmDuplicate: true })
  const periodLocks = [{ id: 'a', from: '2026-10-01', to: '2026-10-05', reason: 'VAT return', at: '' }]
  await main.transaction(() => main.commit(Object.assign(main.copy(), { periodLocks })))
  await assert.rejects(main.call(handlers, 'source-operation-review', { ...twice, date: '2026-10-03' }), /^Error: Payment period is closed/)
})

test('payments on a statement find their invoices, old ones too, and are recorded once', async t => {
  const { main, upload, record, read, invoice, old } = desk(t)
  const { id } = await upload('statement', STATEMENT)
  const { rows, ...about } = await read(id)
  assert.deepEqual(about, { rejected: 0, unread: [], warnings: 0, nonSterling: false })
  const told = rows.map(({ date, amount, suggestions: [first] }) => [date, amount, first?.id, first?.strong])
  assert.deepEqual(told, [
    ['2026-10-02', 12_000, invoice.id, true],
    ['2026-10-06', 5000, old, true],
  ])

  const [one, two] = rows as [(typeof rows)[0], (typeof rows)[0]]
  const line = (row: typeof one, more: object = {}) => ({
    kind: 'payment',
    statementPayment: true,
    separatePayment: false,
    sourceDocumentId: id,
    statementEntryId: row.key,
    clientId: 'acme',
    documentId: row.suggestions[0]?.id,
    date: row.date,
    amount: (row.amount / 100).toFixed(2),
    note: '',
    ...more,
  })
  await assert.rejects(record(line(one, { amount: '100' })), /^Error: The date or amount differs/)
  const paid = await record(line(one))
  assert.deepEqual([paid.review.balanceBefore, paid.review.balanceAfter, paid.review.payer], [12_000, 0, 'ACME LTD INV-00001'])
  await record(line(two))
  assert.equal(main.records.historicalReceivables?.[0]?.payments[0]?.amountPence, 5000)
  assert.equal((await record(line(one))).result.replayed, true)
  await assert.rejects(record(line(one, { documentId: old })), /^Error: This statement row is already linked to a payment\.$/)
  assert.deepEqual(
    (await read(id)).rows.map(({ linked }) => linked),
    [true, true],
  )

  const [shown] = list(main.records as never, user('Owner'))
  assert.deepEqual(
    shown?.links?.map(({ label, historical }) => [label, historical]),
    [
      [invoice.number, false],
      ['A-17', true],
    ],
  )

  const fresh = line(one, { documentId: old })
  main.lock()
  main.login()
  await assert.rejects(record(fresh), /^Error: Review the bank statement again before saving\.$/)
})

test('a line can be recorded though an earlier version of the program, which read fewer lines, gave its number to another', async t => {
  const { main, upload, record, read, invoice } = desk(t)
  const { id } = await upload('statement', STATEMENT)
  const [row] = (await read(id)).rows
  assert.ok(row)
  const records = structuredClone(main.records)
  const earlier = { statementKey: row.key, date: '2026-10-06', amount: 5000, payer: '', statementReference: '', sourcePage: 1 }
  const result = { kind: 'payment' as const, id: 'p', documentId: invoice.id, historical: false, existing: false, ...earlier }
  last(records.sourceDocuments ?? []).requests.push({ id: randomUUID(), signature: 'a'.repeat(64), result, at: '2026-10-07T09:00:00.000Z' })
  main.login({ records })

  const { key, date, linked } = (await read(id)).rows[0] ?? row
  assert.equal(linked, false)
  const line = { kind: 'payment', statementPayment: true, sourceDocumentId: id, statementEntryId: key, clientId: 'acme' }
  const paid = await record({ ...line, documentId: invoice.id, date, amount: '120', note: '' })
  assert.equal(paid.review.balanceAfter, 0)
})

test('a payment stays linked to its line, whose number a later version of the program counts otherwise', async t => {
  const { main, upload, record, read, invoice } = desk(t)
  const { id } = await upload('statement', STATEMENT)
  const [row] = (await read(id)).rows
  assert.ok(row)
  const line = { kind: 'payment', statementPayment: true, sourceDocumentId: id, statementEntryId: row.key, clientId: 'acme' }
  const payment = { ...line, documentId: invoice.id, date: row.date, amount: '120', note: '' }
  await record(payment)
  const records = structuredClone(main.records)
  const { result } = last(last(records.sourceDocuments ?? []).requests)
  Object.assign(result, { statementKey: 'b'.repeat(64) })
  main.login({ records })

  assert.deepEqual(
    (await read(id)).rows.map(({ linked }) => linked),
    [true, false],
  )
  assert.equal((await record(payment)).result.replayed, true)
  assert.equal(main.records.documents[0]?.payments.length, 1)
})

test('a payment that is on the invoice already is proven by its line, not recorded again', async t => {
  const { main, upload, record, invoice } = desk(t)
  const { id } = await upload('statement', STATEMENT)
  const typedIn = { kind: 'payment', statementPayment: true, sourceDocumentId: id, clientId: 'acme', documentId: invoice.id }
  const line = { ...typedIn, date: '2026-10-02', amount: '30', payer: 'Acme', note: '', separatePayment: false }
  const first = await record(line)
  // Typed by hand, two equal payments look the same. The second must not pass for recorded.
  await assert.rejects(record({ ...line, separatePayment: true }), /^Error: This statement row is already linked to a payment\.$/)
  await record({ ...line, separatePayment: true, note: 'second' })

  const other = await upload('statement', pdf([typed('Another account')]), 'other.pdf')
  const proof = { ...line, sourceDocumentId: other.id }
  await assert.rejects(record(proof), /^Error: Choose the matching existing payment or confirm a separate bank payment\.$/)
  const { result, review } = await record({ ...proof, existingPaymentId: first.result.id })
  assert.deepEqual([result.id, review.existing, review.balanceAfter], [first.result.id, true, 6000])
  assert.equal(main.records.documents[0]?.payments.length, 2)
})

test('a payment that was typed with the day it was seen on is not recorded again from the statement', async t => {
  const { main, upload, record, invoice } = desk(t)
  const { id } = await upload('statement', STATEMENT)
  const records = structuredClone(main.records)
  const seen = recordPayment(records, invoice.id, { amount: '60', date: '2026-10-06', method: 'Bank transfer', note: '' }).id
  main.login({ records })

  const typedIn = { kind: 'payment', statementPayment: true, sourceDocumentId: id, clientId: 'acme', documentId: invoice.id }
  const line = { ...typedIn, date: '2026-10-02', amount: '60', payer: 'Acme', note: '' }
  await assert.rejects(record(line), /^Error: Choose the matching existing payment or confirm a separate bank payment\.$/)
  const { result, review } = await record({ ...line, existingPaymentId: seen })
  assert.deepEqual([result.id, review.existing, review.balanceAfter], [seen, true, 6000])
  assert.equal((await record({ ...line, existingPaymentId: seen })).result.replayed, true)
  // The next equal part came in two days later. The first has its line.
  assert.equal((await record({ ...line, date: '2026-10-04' })).review.balanceAfter, 0)
})

test('what was recorded by its receipt or as a wage is not recorded again from the statement', async t => {
  const { main, upload, record } = desk(t)
  const { id } = await upload('statement', STATEMENT)
  let records = changed(main.records, 'expense-save', { ...expense, date: '2026-10-03', amount: '20' })
  records = changed(records, 'worker', { name: 'Sam', rate: '14', start: '2025-04-01', active: true })
  const { id: workerId } = last(records.workers)
  records = changed(records, 'worker-payment', { workerId, date: '2026-10-02', amount: '1700', companyCost: '2300' })
  main.login({ records })

  const line = { kind: 'expense', sourceDocumentId: id, date: '2026-10-05', taxPaid: true }
  for (const amount of ['20', '1700'])
    await assert.rejects(record({ ...line, amount }), /^Error: Possible duplicate: an expense or wage of/)
  await record({ ...line, amount: '20', confirmDuplicate: true })
  // What was bought after that day, elsewhere or with cash is another cost.
  const others = [
    { date: '2026-10-08', supplier: '' },
    { date: '2026-10-05', supplier: 'Rowan Hire' },
    { date: '2026-10-05', paymentMethod: 'Cash' },
  ]
  for (const [i, more] of others.entries()) {
    const amount = String(30 + i)
    main.login({ records: changed(main.records, 'expense-save', { ...expense, amount, ...more }) })
    await record({ ...line, amount, date: '2026-10-06', supplier: 'Timber' })
  }
  const { length } = main.records.expenses
  // Two lines of a statement are two costs.
  await record({ ...line, amount: '7' })
  await record({ ...line, amount: '7', date: '2026-10-06' })
  assert.equal(main.records.expenses.length, length + 2)
  // Nor is a wage that was taken for an expense there, or the receipt that turns up after its line.
  const wage = { workerId, date: '2026-10-05', amount: '7', companyCost: '9' }
  assert.throws(() => changed(main.records, 'worker-payment', wage), /^Error: Possible duplicate: the expense of 2026-10-05/)
  assert.equal(changed(main.records, 'worker-payment', { ...wage, confirmDuplicate: true }).workerPayments.length, 2)
  assert.throws(() => changed(main.records, 'expense-save', { ...expense, date: '2026-10-04', amount: '7' }), /an expense or wage of/)
})

test('the invoice on which a payment was typed a few days off is suggested for its line, and not only the next one that is open', async t => {
  const { main, upload, read, invoice } = desk(t)
  const { id } = await upload('statement', STATEMENT)
  const records = structuredClone(main.records)
  const next = issue(records, draft(records, { date: '2026-10-01', lines: [{ description: 'Work', quantity: 1, price: 120, vat: 0 }] }).id)
  recordPayment(records, invoice.id, { amount: '120', date: '2026-10-06', method: 'Bank transfer', note: '' })
  main.login({ records })
  assert.deepEqual(
    (await read(id)).rows[0]?.suggestions.map(({ id, existing }) => [id, existing]),
    [
      [invoice.id, 1],
      [next.id, 0],
    ],
  )
})

test('a line that was recorded on the wrong invoice can be recorded on the right one, once that payment is reversed', async t => {
  const { main, upload, record, read, invoice } = desk(t)
  const records = structuredClone(main.records)
  const right = issue(records, draft(records, { lines: [{ description: 'Roof', quantity: 1, price: 200, vat: 0 }] }).id)
  main.login({ records })
  const { id } = await upload('statement', STATEMENT)
  const [row] = (await read(id)).rows
  assert.ok(row)
  const line = { kind: 'payment', statementPayment: true, sourceDocumentId: id, statementEntryId: row.key, clientId: 'acme' }
  const on = (documentId: string) => record({ ...line, documentId, date: row.date, amount: '120', note: '' })
  const { result } = await on(invoice.id)
  const mistake = { id: invoice.id, paymentId: result.id, kind: 'reversal', reason: 'Wrong invoice', confirm: true } as const
  main.login({ records: changed(main.records, 'payment-adjust', { ...mistake, adjustmentRequestId: randomUUID() }) })

  const proven = () =>
    list(main.records as never, user('Owner'))[0]?.links?.map(({ label, statementKey }) => [label, Boolean(statementKey)])
  assert.deepEqual([(await read(id)).rows[0]?.linked, proven()], [false, [[invoice.number, false]]])
  assert.equal((await on(right.id)).review.balanceAfter, 8000)
  assert.deepEqual(proven()?.at(-1), [right.number, true])
  await assert.rejects(on(invoice.id), /^Error: This statement row is already linked to a payment\.$/)
})

test('a statement whose bytes are out of reach for a while is read once they are back', async t => {
  const { main, upload, read } = desk(t)
  const { id } = await upload('statement', STATEMENT)
  const sound = main.records
  const records = structuredClone(sound)
  const stored = last(records.sourceDocuments ?? [])
  stored.data = { format: 'ZRN-LOCAL-OBJECT-1', sha: stored.sha256, bytes: stored.size, mime: 'application/pdf' }
  main.login({ records })
  await assert.rejects(read(id), /LOCAL_OBJECT_UNAVAILABLE/)
  main.login({ records: sound })
  assert.equal((await read(id)).rows.length, 2)
})

test('a statement is read by those who may record its payments, and only in pounds of a likely year', async t => {
  const { main, upload, read } = desk(t)
  const { id } = await upload('statement', STATEMENT)
  const receipt = await upload('receipt', RECEIPT)
  for (const year of ['1899', '2027', '26', 2026]) await assert.rejects(read(id, { year }), /^Error: Enter the year/)
  await assert.rejects(read(id, { sterling: 'on' }), /^Error: Confirm that the statement is in GBP/)
  await assert.rejects(read(receipt.id), /^Error: Choose a bank statement/)
  const scan = await upload('statement', pdf([[], []]), 'scan.pdf')
  assert.deepEqual(await read(scan.id), { rejected: 0, unread: [], warnings: 2, nonSterling: false, rows: [] })
  const smudged = await upload(
    'statement',
    pdf([typed('Date        Description     Paid in\n0? Oct      ACME LTD          50.00')]),
    'smudged.pdf',
  )
  assert.deepEqual((await read(smudged.id)).unread, [{ text: '0? Oct ACME LTD', amount: 5000 }])
  main.login({ user: user('Custom', { permissions: ['bank.import', 'payments.record', 'invoices.view'] }) })
  await assert.rejects(read(id), /^Error: Permission denied: clients\.view$/)
})
