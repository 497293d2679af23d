import assert from 'node:assert/strict'
import { test } from 'node:test'
import { rules } from '../../main/record-modules.ts'
import { business, draft, setDay } from '../../main/sample.fake.ts'
import { totals } from '../../shared/finance.ts'
import type { BusinessRecords, Payment, Revision, StaffWork, Worker } from '../../shared/records.ts'
import { events } from '../figures/ledger.ts'
import { summary } from '../figures/metrics.ts'
import { adjustPayment } from '../payments/adjustments.ts'
import { payment } from '../payments/payments.ts'
import { adjustmentDocuments, cancelInvoice, correction, financialEdit } from './corrections.ts'
import { issue } from './issuing.ts'

const VAT = { vatRegistered: true, vatNumber: '123456789' }
const line = (price: number, vat = 20) => ({ description: 'Work', quantity: 1, price, vat, unit: 'service' })

function issued(company = {}) {
  const records = business(company)
  const { id } = issue(records, draft(records).id)
  const invoice = () => records.documents.find(document => document.id === id)!
  return { records, id, invoice }
}

const saved = (records: BusinessRecords) => {
  rules.migrate(records)
  rules.validateDatabase(records)
  rules.validate(records)
}

test('new wording keeps the version it replaces, and no money or client card moves', () => {
  const { records, id, invoice } = issued()
  const before = structuredClone(invoice())
  payment(records, id, { amount: '100', date: '2026-10-10' })
  Object.assign(invoice(), { sentAt: '2026-10-03T09:00:00.000Z' })
  records.periodLocks = [{ id: 'l', from: '2026-10-01', to: '2026-12-31', reason: 'r' } as BusinessRecords['periodLocks'][number]]

  const input = { id, reason: ' Wrong name ', name: 'Acme Limited', email: '', notes: 'Thanks', descriptions: ['Boiler'] }
  correction(records, input)
  const now = invoice()
  assert.deepEqual(
    [now.client.name, now.client.address, now.lines[0]?.description, now.notes],
    ['Acme Limited', before.client.address, 'Boiler', 'Thanks'],
  )
  assert.deepEqual([now.total, now.number, now.payments.length, now.revision], [10_000, 'INV-00001', 1, 1])
  assert.deepEqual([now.sentAt, now.lastSentAt], [null, '2026-10-03T09:00:00.000Z'])
  assert.equal(now.revisions?.[0]?.document.client.name, 'Acme Ltd')
  assert.equal(now.issuedSnapshot?.client.name, 'Acme Ltd')
  assert.equal(records.clients[0]?.name, 'Acme Ltd')
  saved(records)

  const refused: [object, RegExp | object][] = [
    [{ reason: '' }, /^Error: Explain the correction/],
    [{ descriptions: [] }, /^Error: Row count cannot change here/],
    [{ descriptions: [' '] }, /^Error: Add an item description/],
    [{ email: 'a@b, c@d' }, /^Error: Enter one valid plain email/],
    [{ name: ' ' }, /^Error: Add the client name/],
    [{ address: '' }, { code: 'INVOICE_DETAILS_REQUIRED' }],
  ]
  const unchanged = JSON.stringify(records)
  for (const [more, message] of refused) assert.throws(() => correction(records, { ...input, ...more }), message, JSON.stringify(more))
  assert.equal(JSON.stringify(records), unchanged, 'a refusal leaves nothing half done')
})

test('a wrong price is posted as a difference of today, and both papers say what the customer owes', () => {
  const { records, id, invoice } = issued(VAT)
  setDay('2026-11-20')
  correction(records, { id, reason: 'Spelling', notes: 'First' })
  financialEdit(records, { id, lines: [line(80)], reason: 'Too much', confirm: true })
  financialEdit(records, { id, lines: [line(80), line(10, 0)], reason: 'Forgot the parts', confirm: true })

  const now = invoice()
  const adjustments = now.financialAdjustments?.map(({ date, number, revision, net, vat, total }) => [
    date,
    number,
    revision,
    net,
    vat,
    total,
  ])
  assert.deepEqual(adjustments, [
    ['2026-11-20', 'INV-00001-ADJ-2', 2, -2000, -400, -2400],
    ['2026-11-20', 'INV-00001-ADJ-3', 3, 1000, 0, 1000],
  ])
  assert.deepEqual(
    [now.date, now.total, now.issuedSnapshot?.total, now.created, now.issued],
    ['2026-10-01', 10_600, 12_000, now.issuedSnapshot?.created, true],
  )
  const income = events(records).map(({ date, total }) => [date, total])
  assert.deepEqual(income, [
    ['2026-10-01', 12_000],
    ['2026-11-20', -2400],
    ['2026-11-20', 1000],
  ])
  assert.equal(totals(records.documents).balance, 10_600)
  saved(records)

  const papers = adjustmentDocuments(now, 1)
  assert.deepEqual(
    papers.map(({ number, date, total, creditNote, reference }) => [number, date, total, creditNote, reference]),
    [
      ['CN-INV-00001-ADJ-3', '2026-11-20', 9600, true, 'Original invoice INV-00001 · Forgot the parts'],
      ['INV-00001-R2', '2026-11-20', 10_600, undefined, 'Corrected replacement for INV-00001'],
    ],
  )
  assert.equal(papers[1]?.printVatTotal, true)
  const payments = [{ id: 'kept', date: '2026-11-20', amount: 10_600 }] as Payment[]
  const kept = [0, 1].map(index => adjustmentDocuments({ ...now, payments }, index).map(({ payments }) => payments.length))
  assert.deepEqual(
    kept,
    [
      [0, 0],
      [0, 1],
    ],
    'what was paid stands on the invoice that counts now',
  )
  assert.throws(() => adjustmentDocuments(now, 2), /^Error: Adjustment not found\.$/)
})

test('other terms leave the money alone; other hours move it between workers only', () => {
  const { records, id, invoice } = issued()
  records.workers = [
    { id: 'ann', rate: 1500 },
    { id: 'bob', rate: 1500 },
  ] as Worker[]
  const hours = (workerId: string) => [{ workerId, date: '2026-10-01', hours: 5, lineIndex: 0 } as StaffWork]
  const edit = (more: object) => financialEdit(records, { id, reason: 'Agreed', confirm: true, ...more })
  edit({ due: '2026-12-01' })
  assert.deepEqual([invoice().due, invoice().revision, invoice().financialAdjustments], ['2026-12-01', 1, undefined])
  edit({ workerIds: ['ann', 'bob'], staffWork: hours('ann') })
  edit({ staffWork: hours('bob') })
  const [first, second] = invoice().attributionAdjustments ?? []
  assert.deepEqual([first?.before, first?.after], [{ __unassigned__: 10_000 }, { ann: 10_000 }])
  assert.deepEqual([second?.revision, second?.before, second?.after], [3, { ann: 10_000 }, { bob: 10_000 }])
})

test('a photo that comes with a correction stays as private as one at issue', () => {
  const { records, id, invoice } = issued()
  const workPhoto = `data:image/jpeg;base64,${Buffer.from('ffd8ffc0000b080001000101011100ffd9', 'hex').toString('base64')}`
  const edit = (more: object) => financialEdit(records, { id, reason: 'Photo', confirm: true, ...more })
  edit({ workPhoto })
  assert.deepEqual([invoice().workPhoto, invoice().printWorkPhoto], [workPhoto, false])
  edit({ workPhoto: null })
  assert.equal(invoice().workPhoto, undefined)
})

test('money that has moved is settled before amounts change; a refunded invoice can still be cancelled', () => {
  const { records, id, invoice } = issued()
  const edit = (more: object = {}) => financialEdit(records, { id, lines: [line(50)], reason: 'r', confirm: true, ...more })
  const cancel = (more: object = {}) => cancelInvoice(records, { id, reason: 'Not ordered', confirm: true, ...more })
  assert.throws(() => edit({ date: '2026-10-02' }), /^Error: Issued invoice and VAT tax point dates are fixed/)
  assert.throws(() => edit({ kind: 'quote' }), /^Error: Issued invoice type and number are fixed/)
  assert.throws(() => edit({ confirm: false }), /^Error: Confirm the warning/)

  const { id: paymentId } = payment(records, id, { amount: '100', date: '2026-10-10' })
  assert.throws(edit, /^Error: This invoice has recorded payments/)
  assert.throws(cancel, /^Error: Resolve recorded payments/)
  adjustPayment(records, id, { paymentId, kind: 'refund', amount: '100', date: '2026-10-12', reason: 'Returned', confirm: true })
  assert.throws(edit, /^Error: This invoice has actual refund history/)

  correction(records, { id, reason: 'Spelling' })
  cancel()
  const { financialAdjustments, archived, total, cancelReason, revision } = invoice()
  assert.deepEqual([archived, total, cancelReason, revision], [true, 10_000, 'Not ordered', 1])
  const [credit] = financialAdjustments ?? []
  assert.deepEqual([credit?.number, credit?.net, credit?.vat, credit?.total], ['CN-INV-00001-2', -10_000, 0, -10_000])
  assert.deepEqual(
    adjustmentDocuments(invoice(), 0).map(({ number, archived }) => [number, archived]),
    [['CN-INV-00001-2', undefined]],
  )
  assert.deepEqual(totals(records.documents), { net: 0, vat: 0, total: 0, paid: 0, balance: 0 })
  saved(records)
  assert.throws(cancel, /^Error: Already cancelled/)
  assert.throws(edit, /^Error: Choose an active issued invoice/)
})

test('what was overdue at the end of a month stays so, whatever becomes of the invoice later', () => {
  const { records, id } = issued()
  const november = () => summary(records, { from: '2026-11-01', to: '2026-11-30' })
  setDay('2026-12-05')
  const before = november()
  assert.equal(before.overdue, 10_000)
  correction(records, { id, reason: 'Spelling' })
  assert.deepEqual(november(), before)
  cancelInvoice(records, { id, reason: 'Not ordered', confirm: true })
  assert.deepEqual(november(), before)
})

test('closed periods, e-mails on their way and a full history stand in the way', () => {
  const { records, id, invoice } = issued()
  const edit = () => financialEdit(records, { id, reason: 'r', confirm: true, due: '2026-12-01' })
  const cancel = () => cancelInvoice(records, { id, reason: 'r', confirm: true })
  records.periodLocks = [{ id: 'l', from: '2026-10-15', to: '2026-10-15', reason: 'r' } as BusinessRecords['periodLocks'][number]]
  for (const change of [edit, cancel]) assert.throws(change, /^Error: Invoice document, tax or posting period is closed/)
  records.periodLocks = []
  invoice().emailSchedule = { when: '2026-11-01T09:00:00.000Z', status: 'pending' }
  for (const change of [edit, cancel]) assert.throws(change, /^Error: Cancel scheduled sending first/)
  assert.throws(() => correction(records, { id, reason: 'Name', name: 'Acme' }), /^Error: Cancel scheduled sending before correcting/)
  invoice().emailSchedule = null
  invoice().payments = [
    { id: 'a', amount: 100, date: '2026-10-16', method: '', note: '' },
    { id: 'b', amount: -100, date: '2026-10-16' } as Payment,
  ]
  assert.throws(cancel, /^Error: Resolve future-dated payments/)
  invoice().payments = []
  invoice().revisions = Array.from({ length: 99 }, () => ({ at: '', reason: '', document: {} }) as Revision)
  edit()
  for (const change of [edit, cancel]) assert.throws(change, /^Error: Maximum 100 revisions/)
})

test('an invoice keeps its bank details when it is corrected after they were removed', () => {
  const bank = {
    id: 'bank',
    label: 'Bank',
    type: 'bank',
    text: '',
    accountName: 'Hill',
    accountNumber: '',
    sortCode: '',
    bankName: '',
  } as const
  const { records, id, invoice } = issued({ paymentMethods: [bank], defaultPaymentMethodId: 'bank' })
  rules.apply(records, 'payment-method-delete', { id: 'bank', confirm: true })
  const { lines, paymentMethodId, due } = invoice()
  financialEdit(records, { id, lines, paymentMethodId, due, notes: 'Second floor', reason: 'Note', confirm: true })
  assert.deepEqual([invoice().notes, invoice().paymentInstructions], ['Second floor', bank])
  saved(records)
})
