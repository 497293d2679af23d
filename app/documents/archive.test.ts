import assert from 'node:assert/strict'
import { hash, randomUUID } from 'node:crypto'
import { test } from 'node:test'
import { unzipSync } from 'fflate'
import { fakeHost } from '../host/fake.ts'
import { fakeMain, user } from '../main/fake.ts'
import { business, draft } from '../main/sample.fake.ts'
import { cancelInvoice, financialEdit } from '../records/documents/corrections.ts'
import { issue } from '../records/documents/issuing.ts'
import type { BusinessRecords, OldInvoice } from '../shared/records.ts'
import { documentHandlers } from './operations.ts'

const PDF = '%PDF-1.7 old'
const old = (number: string, name = 'invoice.pdf', content = PDF): OldInvoice => ({
  clientId: 'acme',
  number,
  issuedOn: '2026-09-10',
  startsOn: '',
  dueOn: '',
  originalPence: 100,
  openingPence: null,
  currency: 'GBP',
  id: randomUUID(),
  original: {
    name,
    type: 'application/pdf',
    data: Buffer.from(content).toString('base64'),
    size: PDF.length,
    sha256: hash('sha256', PDF),
  },
  payments: [],
})

function office(prepare: (records: BusinessRecords) => void = () => {}) {
  const records = business()
  const first = issue(records, draft(records).id)
  draft(records, { date: '2026-09-20' })
  draft(records, { kind: 'quote', date: '2026-09-20' })
  prepare(records)
  const host = fakeHost()
  const main = fakeMain({ records })
  const handlers = documentHandlers(main, host)
  const save = async (name: 'document-archive-export' | 'adjustment-pdf-save', input: object) => {
    const filePath = `/home/ann/${main.files.size}.zip`
    main.next('saveFile', { canceled: false, filePath })
    const answer = await main.call(handlers, name, input)
    const file = main.files.get(filePath) as Uint8Array | undefined
    const asked = main.calls.findLast(([call]) => call === 'saveFile')?.[1] as { defaultPath: string } | undefined
    return { answer, names: file && Object.keys(unzipSync(file)), proposed: asked?.defaultPath }
  }
  return { main, handlers, id: first.id, save }
}

test('a selection holds whatever was chosen, a period the invoices dated in it', async t => {
  t.mock.method(performance, 'now', () => 0)
  const { main, id, save } = office()
  const drafts = main.records.documents.slice(1).map(document => document.id)
  const chosen = await save('document-archive-export', { ids: [...drafts, id] })
  assert.equal(chosen.answer, 3)
  assert.deepEqual([chosen.names?.[0], chosen.names?.length, chosen.proposed], ['INV-00001.pdf', 3, 'Invoices-INV-00001-to-Draft.zip'])
  const [entry] = main.records.activity
  assert.deepEqual([entry?.['count'], entry?.['format'], Object.keys(entry?.['records'] ?? {}).length], [3, 'ZIP', 3])
  const progress = main.calls.filter(([, event]) => event === 'archive-progress').map(([, , value]) => value)
  assert.deepEqual(
    progress,
    [0, 3].map(done => ({ done, total: 3 })),
    'the page is told a few times a second',
  )

  const month = await save('document-archive-export', { preset: 'month' })
  assert.deepEqual([month.names?.length, /^Draft-Acme Ltd-2026-09-20-\w+\.zip$/.test(month.proposed ?? '')], [1, true])
  const period = await save('document-archive-export', { from: '2026-09-20', to: '2026-10-01' })
  assert.deepEqual([period.answer, period.proposed], [2, 'Invoices-INV-00001-to-Draft.zip'])
})

test('what can’t be exported is refused before anybody chooses a file', async () => {
  const { main, handlers } = office()
  const refused: [object, RegExp | object][] = [
    [{ ids: Array.from({ length: 501 }, (_, i) => String(i)) }, /at most 500 selected/],
    [{ ids: ['gone'] }, { code: 'PDF_BATCH_EMPTY' }],
    [{ from: '2026-10-02', to: '2026-10-01' }, /Choose valid dates/],
    [{ preset: 'day' }, /Unknown date preset/],
  ]
  for (const [input, message] of refused) await assert.rejects(main.call(handlers, 'document-archive-export', input), message)
  assert.deepEqual(main.calls, [])
})

test('stored originals of old invoices come along for those who may see clients, once each and unharmed', async () => {
  const { main, save } = office(records => {
    records.version = 2
    records.historicalReceivables = [old('A1'), old('A2', 'Invoice.PDF'), old('inv-00001')]
  })
  const month = async () => (await save('document-archive-export', { preset: 'month' })).names?.slice(1)
  assert.deepEqual(await month(), ['invoice.pdf', 'Invoice-2.pdf'], 'the one that was issued here too stands in the archive as that')
  main.login({ user: user('Custom', { permissions: ['invoices.view'] }) })
  assert.deepEqual(await month(), [])
  const damaged = old('A1', 'a.pdf', '%PDF-1.7 new')
  const { save: saveDamaged } = office(records => {
    records.historicalReceivables = [damaged]
  })
  await assert.rejects(saveDamaged('document-archive-export', { ids: [damaged.id] }), { code: 'HISTORICAL_RECEIVABLES_INVALID' })
})

test('a long export can be stopped, and leaves nothing behind', async () => {
  const { main, handlers, id } = office()
  main.next('saveFile', { canceled: false, filePath: '/home/ann/all.zip' })
  const running = main.call(handlers, 'document-archive-export', { ids: [id] })
  while (!main.calls.some(([, event]) => event === 'archive-progress')) await new Promise(setImmediate)
  assert.equal(await main.call(handlers, 'document-archive-cancel'), true)
  assert.equal(await running, false)
  assert.deepEqual([main.files.size, main.saves], [0, 0])
  assert.equal(await main.call(handlers, 'document-archive-cancel'), false)
})

test('a correction gives its two papers, a cancellation one, and each earlier version can be had again', async () => {
  const { main, handlers, id, save } = office(records => {
    const id = records.documents[0]?.id
    const lines = [{ description: 'Work', quantity: 1, price: 80, vat: 0 }]
    financialEdit(records, { id, lines, reason: 'Too much', confirm: true })
    cancelInvoice(records, { id, reason: 'Not ordered', confirm: true })
  })
  const correction = await save('adjustment-pdf-save', { id, index: 0 })
  assert.deepEqual([correction.names, correction.proposed], [['CN-INV-00001-ADJ-1.pdf', 'INV-00001-R1.pdf'], 'INV-00001-correction.zip'])
  assert.deepEqual((await save('adjustment-pdf-save', { id, index: 1 })).names, ['CN-INV-00001-2.pdf'])
  await assert.rejects(main.call(handlers, 'adjustment-pdf-save', { id, index: 2 }), /Adjustment not found/)

  main.next('saveFile', { canceled: false, filePath: '/home/ann/first.pdf' })
  assert.equal(await main.call(handlers, 'correction-pdf-save', { id, index: 0 }), true)
  assert.deepEqual(main.calls.at(-1), ['saveFile', { defaultPath: 'INV-00001-previous-1.pdf' }])
  assert.match(Buffer.from(main.files.get('/home/ann/first.pdf') ?? '').toString(), /£100\.00/)
  for (const index of [2, 0.5])
    await assert.rejects(main.call(handlers, 'correction-pdf-save', { id, index }), /Previous version not found/)
})
