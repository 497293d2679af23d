import assert from 'node:assert/strict'
import { after, test } from 'node:test'
import { setClock } from '../../../shared/business-date.ts'
import type { Client, StaffWork } from '../../../shared/records.ts'
import { emptyRecords, sampleClient, sampleDocument } from '../../sample.fake.ts'
import { invoiceClientChoices } from './client-choice.ts'
import { endsEmpty, filled, removeLine } from './editor.ts'
import { lastClientInvoice, repeated } from './repeat.ts'

after(() => setClock())

const acme = sampleClient('Acme Ltd')

test('clients of one name are told apart by address, and by id where that is the same too', () => {
  const labels = (...clients: Partial<Client>[]) =>
    invoiceClientChoices(clients.map((client, i) => ({ ...acme, id: `${i + 1}`, ...client }))).map(({ label }) => label)
  assert.deepEqual(labels({ address: '1  High\nSt' }, { name: 'acme ltd', address: '2 Low Rd' }, { name: 'Other' }), [
    'Acme Ltd · 1 High St',
    'acme ltd · 2 Low Rd',
    'Other',
  ])
  assert.deepEqual(labels({ address: '' }, { address: '' }), ['Acme Ltd · 1', 'Acme Ltd · 2'])
  assert.deepEqual(labels({ address: '1 High St' }, { address: '1 High St' }), ['Acme Ltd · 1 High St · 1', 'Acme Ltd · 1 High St · 2'])
})

test('a line from before prices were kept in pence and lines had units can still be edited', () => {
  const { lines, ...document } = sampleDocument(null, acme, '2026-10-01', 1260)
  const older = lines.map(({ pricePence: _price, unit: _unit, ...line }) => line)
  const [line] = filled({ ...document, lines: older as typeof lines }).lines
  assert.deepEqual([line?.price, line?.unit], ['10.50', 'service'])
})

test('private hours go with their line, or move up with it', () => {
  const document = sampleDocument(null, acme, '2026-10-01', 1000)
  const [line] = document.lines
  const editor = filled({
    ...document,
    lines: line ? [line, line, line] : [],
    staffWork: [1, 2].map(lineIndex => ({ lineIndex }) as StaffWork),
  })
  removeLine(editor, 1)
  assert.deepEqual([editor.lines.length, editor.staffWork], [2, [{ lineIndex: 1 }]])
})

test('an empty last line is left out, but never with the hours that somebody worked', () => {
  const { lines } = filled(sampleDocument(null, acme, '2026-10-01', 1000))
  const empty = lines.map(line => ({ ...line, description: '', workDate: '', quantity: '1', price: '0.00' }))
  const withHours = (hours: string, lineIndex = 1) =>
    endsEmpty({ lines: [...lines, ...empty], staffWork: [{ workerId: 'sam', lineIndex, date: '2026-10-01', hours, rateGBP: '14.00' }] })
  assert.deepEqual([withHours('0'), withHours('8', 0), withHours('7.5')], [true, true, false])
})

test('a repeat moves to today with its work, and takes neither private hours nor a payment option that is gone', () => {
  setClock(() => Date.parse('2024-05-10T12:00:00Z'))
  const document = sampleDocument('INV-1', acme, '2024-03-01', 1000, { paymentMethodId: 'gone', jobId: 'job', workerIds: ['sam'] })
  const lines = ['2024-02-27', '2024-03-01', ''].flatMap(workDate => document.lines.map(line => ({ ...line, workDate })))
  const { company, clients } = emptyRecords()
  const copy = repeated({ ...document, lines }, { company: { ...company, defaultPaymentMethodId: 'bank' }, clients })
  assert.deepEqual(
    copy.lines.map(({ workDate }) => workDate),
    ['2024-05-07', '2024-05-10', ''],
  )
  const { id, date, supply, due, paymentMethodId, jobId, workerIds } = copy
  assert.deepEqual(
    [id, date, supply, due, paymentMethodId, jobId, workerIds],
    [null, '2024-05-10', '2024-05-10', '2024-05-24', 'bank', '', []],
  )
})

test('the last invoice is the latest one that was issued and still counts', () => {
  const invoice = (number: string | null, date: string, more = {}) => sampleDocument(number, acme, date, 1000, more)
  const documents = [
    invoice('INV-2', '2026-02-01', { issuedAt: '2026-02-01T10:00:00Z' }),
    invoice('INV-3', '2026-02-01', { issuedAt: '2026-02-01T11:00:00Z' }),
    invoice('INV-1', '2026-01-01'),
    invoice('INV-4', '2026-03-01', { archived: true }),
    invoice('INV-5', '2026-03-01', { deletedAt: '2026-03-02T00:00:00Z' }),
    invoice('Q-1', '2026-03-01', { kind: 'quote' }),
    invoice(null, '2026-03-01'),
    invoice('INV-6', '2026-03-01', { clientId: 'other' }),
  ]
  assert.equal(lastClientInvoice(documents, acme.id)?.number, 'INV-3')
})
