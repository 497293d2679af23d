import assert from 'node:assert/strict'
import { hash, randomUUID } from 'node:crypto'
import { test } from 'node:test'
import { business, changed, draft, last } from '../main/sample.fake.ts'
import { rules } from '../main/record-modules.ts'
import { append } from '../records/activity/chain.ts'
import { packOlder } from '../records/activity/packed.ts'
import { issue } from '../records/documents/issuing.ts'
import { overview } from '../records/figures/overview.ts'
import type { BusinessRecords, OldInvoice } from '../shared/records.ts'
import { pence, review } from './entry.ts'
import { mergePayments, preserve } from './copies.ts'
import { markUnpaid, recordPayment, save } from './register.ts'
import { remaining, validate } from './stored.ts'
import { screenRows } from './view.ts'

// The day is 15 October 2026.
const entry = {
  clientId: 'acme',
  number: 'A-17',
  issuedOn: '2026-08-03',
  startsOn: '2026-09-01',
  dueOn: '2026-09-02',
  originalAmount: '1200',
  openingAmount: '900',
}

const file = Buffer.from('%PDF-1.7 as it was sent')
const original = {
  name: 'A-17.PDF',
  type: 'application/pdf' as const,
  data: file.toString('base64'),
  size: file.length,
  sha256: hash('sha256', file),
}

function register(more: Partial<typeof entry> = {}, records: BusinessRecords = business()) {
  save(records, { ...entry, ...more }, null)
  const invoice = last(records.historicalReceivables ?? [])
  const pay = (amount: string, input: object = {}) =>
    recordPayment(records, {
      invoiceId: invoice.id,
      operationId: randomUUID(),
      expectedRemainingPence: remaining(invoice),
      date: '2026-09-10',
      method: 'Cash',
      reference: '',
      amount,
      ...input,
    })
  return { records, invoice, pay }
}

test('amounts are read as they stand on paper, and not at all where they could mean two things', () => {
  const read = { '12': 1200, ' 12,5 ': 1250, '1234.56': 123_456, '1.234,56': null, '1,234.56': null, '10.005': null, '-1': null, '': null }
  for (const [text, amount] of Object.entries(read)) assert.equal(pence(text), amount, text)
  assert.equal(pence('9999999999'), null, 'more than any amount may be')
})

test('each wrong field of an entry is named', () => {
  const { clients } = business()
  const cases: [more: Partial<typeof entry>, issues: string[]][] = [
    [{}, []],
    [{ openingAmount: '0', startsOn: '' }, []],
    [{ clientId: 'gone', number: ' ', issuedOn: '2026-02-30' }, ['clientId', 'number', 'issuedOn']],
    [{ issuedOn: '2026-10-15', startsOn: '', dueOn: '' }, ['startsOn']],
    [{ issuedOn: '2026-10-15', startsOn: '', dueOn: '', openingAmount: ' ' }, []],
    [{ dueOn: '2026-08-02', originalAmount: '0' }, ['dueOn', 'originalAmount']],
    [{ openingAmount: '1200.01' }, ['openingAmount']],
    [{ number: 'A\u200b17' }, ['number']],
  ]
  for (const [more, issues] of cases) assert.deepEqual(review(clients, { ...entry, ...more }).issues, issues, JSON.stringify(more))
  for (const odd of [{ ...entry, more: '' }, { ...entry, number: 'x'.repeat(101) }, null])
    assert.throws(() => review(clients, odd), /^Error: Use the old invoice review fields\.$/)
})

test('an old invoice is saved once, counts in the figures and gives way to the same one issued here', () => {
  const { records, invoice } = register()
  rules.validateDatabase(records)
  assert.equal(overview(records).all.historicalOutstandingPence, 90_000)
  const entries = records.activity.length
  assert.deepEqual(save(records, entry, null), { invoiceId: invoice.id, duplicate: true })
  assert.equal(records.activity.length, entries)
  const conflict = { code: 'HISTORICAL_RECEIVABLES_CONFLICT' }
  assert.throws(
    () => save(records, { ...entry, number: 'ａ-17', originalAmount: '1300' }, null),
    conflict,
    'the same number, typed otherwise',
  )
  assert.throws(() => save(records, entry, original), conflict)

  const issued = issue(records, draft(records).id)
  assert.throws(() => save(records, { ...entry, number: issued.number ?? '' }, null), conflict)
  issued.number = 'a-17'
  assert.equal(overview(records).all.historicalOutstandingPence, 0)
  assert.throws(() => register({}, records).pay('1'), { code: 'HISTORICAL_PAYMENT_OVERLAP' })
})

test('when it was saved, and that its VAT wasn’t stated, is shown for as long as an old invoice is there', () => {
  const records = business()
  save(records, entry, original, { vatNotStated: true })
  const [before] = screenRows(records)
  for (let i = 0; i < 1500; i++) append(records, 'Saved client')
  packOlder(records)
  assert.ok(before?.savedAt && before.vatNotStated)
  assert.deepEqual(screenRows(records), [before])
})

test('a payment is recorded once, and never more than is owed', () => {
  const { records, invoice, pay } = register()
  const operationId = randomUUID()
  const first = pay('300', { operationId })
  const refused: [amount: string, input: object, code: string][] = [
    ['300', {}, 'HISTORICAL_PAYMENT_DUPLICATE'],
    ['600.01', {}, 'HISTORICAL_PAYMENT_AMOUNT'],
    ['1', { expectedRemainingPence: 90_000 }, 'HISTORICAL_PAYMENT_REVIEW'],
    ['1', { date: '2026-08-31' }, 'HISTORICAL_PAYMENT_INPUT'],
    ['1', { date: '2026-10-16' }, 'HISTORICAL_PAYMENT_INPUT'],
    ['1', { method: 'Cheque' }, 'HISTORICAL_PAYMENT_INPUT'],
    ['301', { operationId }, 'HISTORICAL_PAYMENT_REVIEW'],
  ]
  for (const [amount, input, code] of refused) assert.throws(() => pay(amount, input), { code }, JSON.stringify([amount, input]))
  pay('600', { date: '2026-09-01' })
  assert.equal(remaining(invoice), 0)
  assert.deepEqual(pay('300', { operationId, expectedRemainingPence: 90_000 }), { ...first, duplicate: true })
  validate(records)
  assert.throws(() => register({ number: 'B', openingAmount: '' }).pay('1'), { code: 'HISTORICAL_PAYMENT_BALANCE_UNKNOWN' })
})

test('what is closed stays closed', () => {
  const { records, pay } = register({ startsOn: '2026-08-10' })
  const closed = changed(records, 'period-lock', { from: '2026-09-01', to: '2026-09-30', reason: 'VAT' })
  records.periodLocks = closed.periodLocks
  assert.throws(() => pay('1'), { code: 'HISTORICAL_PAYMENT_PERIOD_CLOSED' })
  const late = { code: 'HISTORICAL_BALANCE_CLOSED' }
  assert.throws(() => register({ number: 'B', startsOn: '2026-09-15', openingAmount: '0.01' }, records), late)
  register({ number: 'B', startsOn: '2026-09-15', openingAmount: '0' }, records)
  register({ number: 'C', startsOn: '2026-10-01' }, records)
})

test('an invoice whose balance nobody knew becomes due in full from today', () => {
  const { records, invoice, pay } = register({ openingAmount: '' })
  const mark = (expectedOpeningPence: number | null) => markUnpaid(records, { invoiceId: invoice.id, expectedOpeningPence })
  assert.throws(() => mark(5), /^Error: The balance changed\. Reopen the old invoice and review it\.$/)
  assert.equal(mark(null).duplicate, false)
  assert.deepEqual([invoice.openingPence, invoice.startsOn], [120_000, '2026-10-15'])
  assert.equal(mark(null).duplicate, true)
  pay('1', { date: '2026-10-15' })
  assert.throws(() => mark(120_000), /recorded payments/)
})

test('every save refuses a register that says what it can’t', () => {
  const { records, pay } = register()
  pay('300')
  const wrong: [change: (invoice: OldInvoice, records: BusinessRecords) => unknown, message: RegExp][] = [
    [(_, records) => (records.version = 1), /Unsupported/],
    [(_, records) => (records.historicalReceivables = []), /Unsupported/],
    [invoice => Object.assign(invoice, { paid: true }), /Invalid old invoice record/],
    [invoice => (invoice.clientId = 'gone'), /Invalid old invoice record/],
    [invoice => (invoice.startsOn = invoice.issuedOn), /Invalid old invoice record/],
    [(invoice, { historicalReceivables }) => historicalReceivables?.push({ ...invoice, id: randomUUID(), number: 'a-17' }), /Repeated old/],
    [invoice => (last(invoice.payments).amountPence = 0), /Invalid old invoice payment/],
    [invoice => invoice.payments.push({ ...last(invoice.payments), id: randomUUID() }), /Repeated payment/],
    [invoice => (last(invoice.payments).amountPence = 90_001), /exceed the opening balance/],
    [invoice => (invoice.original = { ...original, name: 'A:17.pdf' }), /must be a PDF/],
    [invoice => (invoice.original = { ...original, data: Buffer.from('%PDF-1.7 as it was sunk').toString('base64') }), /integrity/],
  ]
  for (const [change, message] of wrong) {
    const copy = structuredClone(records)
    change(last(copy.historicalReceivables ?? []), copy)
    assert.throws(() => validate(copy), message)
  }
})

test('copies on two computers keep each other’s payments', () => {
  const { records, invoice, pay } = register()
  pay('100')
  const before = structuredClone(records.historicalReceivables)
  pay('200', { reference: 'here' })
  const here = structuredClone(records.historicalReceivables) ?? []
  invoice.payments.pop()
  pay('300', { reference: 'there' })
  const there = structuredClone(records.historicalReceivables) ?? []

  preserve(before, here)
  const conflict = { code: 'HISTORICAL_RECEIVABLES_CONFLICT' }
  assert.throws(() => preserve(here, there), conflict)
  assert.throws(() => preserve(here, []), conflict)

  const merged = mergePayments(here, there, records)
  assert.deepEqual(
    merged?.[0]?.payments.map(({ amountPence }) => amountPence),
    [10_000, 30_000, 20_000],
  )
  preserve(there, merged ?? [])
  const twice = structuredClone(there)
  for (const reference of ['here', 'in other words']) {
    Object.assign(last(last(twice).payments), { amountPence: 20_000, reference })
    assert.equal(mergePayments(here, twice, records), null, 'one payment, entered on both')
  }
  const closed = [{ id: 'q', from: '2026-09-01', to: '2026-09-30', reason: 'VAT', at: '' }]
  assert.equal(mergePayments(here, there, { ...records, periodLocks: closed }), null)
})
