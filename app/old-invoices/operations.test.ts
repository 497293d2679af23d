import assert from 'node:assert/strict'
import { randomUUID } from 'node:crypto'
import { symlinkSync, writeFileSync } from 'node:fs'
import { join as path } from 'node:path'
import { test } from 'node:test'
import { pdf, typed } from '../pdf/pdf.fake.ts'
import { fakeHost } from '../host/fake.ts'
import { fakeMain } from '../main/fake.ts'
import { business } from '../main/sample.fake.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { codedRefusal } from '../shared/refusal.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { join } from './join.ts'
import { originalName } from './original.ts'

const invoice = {
  clientId: 'acme',
  number: 'A-17',
  issuedOn: '2021-05-12',
  startsOn: '2026-10-01',
  dueOn: '',
  originalAmount: '120',
  openingAmount: '120.00',
}
const businessId = 'legacy'

const paper = (totals: string) =>
  pdf([
    typed(`
Hill Plumbing Ltd
1 Hill Street, Leeds LS1 4AP

INVOICE
Invoice number: A-17
Invoice date: 12/05/2021

Bill to: Acme Ltd

${totals}`),
  ])

function desk(t: Parameters<typeof temporaryFolder>[0], synced?: Parameters<typeof join>[2]) {
  const main = fakeMain({ records: business() })
  const handlers = join(main, fakeHost(), synced) as Handlers
  const folder = temporaryFolder(t)
  const choose = (name: string, content: Uint8Array) => {
    writeFileSync(path(folder, name), content)
    main.next('openFile', { canceled: false, filePaths: [path(folder, name)] })
    return main.call(handlers, 'old-invoice-original-choose', { businessId })
  }
  const save = (input: object = {}, more: object = {}) =>
    main.call(handlers, 'old-invoice-save', { businessId, originalId: '', confirm: true, invoice: { ...invoice, ...input }, ...more })
  return { main, handlers, folder, choose, save }
}

test('an old invoice is saved once with its original, which belongs to no other one', async t => {
  const { main, handlers, choose, save } = desk(t)
  const file = paper('Subtotal: £100.00\nVAT: £20.00\nTotal: £120.00')
  const original = await choose('A:17.pdf', file)
  assert.deepEqual([original?.name, original?.requiresUnspecifiedVAT], ['A_17.pdf', undefined])
  const originalId = original?.id

  const { invoiceId } = await save({}, { originalId })
  assert.equal((await save({}, { originalId })).duplicate, true)
  assert.equal((await choose('copy.pdf', file))?.id, originalId, 'the same file is the same original')
  await assert.rejects(save({ number: 'A-18' }, { originalId }), { code: 'HISTORICAL_PDF_ALREADY_USED' })
  assert.equal(main.records.historicalReceivables?.length, 1)

  const asked = { businessId, invoiceId }
  assert.equal((await main.call(handlers, 'old-invoice-original-summary', asked))?.vatPence, 2000)
  main.next('saveFile', { canceled: false, filePath: '/out.pdf' })
  assert.equal(await main.call(handlers, 'old-invoice-original-export', asked), true)

  main.lock()
  main.login()
  await assert.rejects(save({ number: 'A-19' }, { originalId }), /^Error: Choose the original PDF again in the current company\.$/)
})

test('the first old invoice of a company waits for the word of the service, and the next ones don’t', async t => {
  let keeps = false
  const asked: boolean[] = []
  const { main, save } = desk(t, {
    async requireOldInvoices() {
      asked.push(keeps)
      return keeps ? Promise.resolve() : Promise.reject(codedRefusal('HISTORICAL_SYNC_UPDATE_REQUIRED'))
    },
  })
  const inCloud = (offline: boolean) => {
    const { records } = main
    main.login({ records: { ...records, cloud114: { company: 'c1' }, preferences: { ...records.preferences, offline } } })
  }
  inCloud(true)
  await assert.rejects(save(), { code: 'HISTORICAL_SYNC_CHECK_REQUIRED' })
  inCloud(false)
  await assert.rejects(save(), { code: 'HISTORICAL_SYNC_UPDATE_REQUIRED' })
  assert.equal(main.records.version, 1)
  keeps = true
  await save()
  await save({ number: 'A-18' })
  assert.deepEqual([asked, main.records.historicalReceivables?.length], [[false, true], 2])
})

test('a printed total without its VAT is taken to the penny, and only if somebody accepts it', async t => {
  const { main, choose, save } = desk(t)
  const original = await choose('old.pdf', paper('Subtotal: £100.00\nTotal: £120.00'))
  assert.deepEqual([original?.requiresUnspecifiedVAT, original?.printedTotalPence], [true, 12000])
  const originalId = original?.id
  const refused = /^Error: Confirm the exact printed total/
  await assert.rejects(save({}, { originalId }), refused)
  await assert.rejects(save({ originalAmount: '120.01' }, { originalId, acceptUnspecifiedVAT: true }), refused)
  await save({}, { originalId, acceptUnspecifiedVAT: true })
  assert.equal(main.records.historicalReceivables?.length, 1)
})

test('what is no PDF of a few pages is no original', async t => {
  const { main, handlers, folder, choose } = desk(t)
  const refused = /^Error: Choose one readable PDF up to 2 MB\.$/
  await assert.rejects(choose('picture.pdf', Buffer.from('PNG')), refused)
  await assert.rejects(choose('large.pdf', Buffer.concat([Buffer.from('%PDF-1.7'), Buffer.alloc(2_000_000)])), refused)
  writeFileSync(path(folder, 'real.pdf'), paper(''))
  symlinkSync(path(folder, 'real.pdf'), path(folder, 'link.pdf'))
  main.next('openFile', { canceled: false, filePaths: [path(folder, 'link.pdf')] })
  await assert.rejects(main.call(handlers, 'old-invoice-original-choose', { businessId }), refused)
  assert.equal(await main.call(handlers, 'old-invoice-original-choose', { businessId }), null)
})

test('a payment that is sent twice counts once, and nothing reaches another business', async t => {
  const { main, handlers, save } = desk(t)
  const { invoiceId } = await save()
  const payment = {
    businessId,
    invoiceId,
    confirm: true,
    operationId: randomUUID(),
    expectedRemainingPence: 12000,
    date: '2026-10-08',
    amount: '50',
    method: 'Cash',
    reference: '',
  }
  const pay = (more: object = {}) => main.call(handlers, 'old-invoice-payment', { ...payment, ...more })
  await assert.rejects(pay({ businessId: 'second' }), /^Error: Reopen the old invoice/)
  await assert.rejects(pay({ confirm: false }), { code: 'HISTORICAL_PAYMENT_CONFIRM_REQUIRED' })
  await pay()
  assert.equal((await pay()).duplicate, true)
  assert.equal(main.records.historicalReceivables?.[0]?.payments.length, 1)
})

test('an invoice is made due only where nobody else has a copy of the business', async t => {
  const { main, handlers, save } = desk(t)
  const { invoiceId } = await save({ openingAmount: '', startsOn: '' })
  const mark = () => main.call(handlers, 'old-invoice-mark-unpaid', { businessId, invoiceId, expectedOpeningPence: null, confirm: true })
  const { records } = main
  main.login({ records: { ...records, sync99: { companyId: 'x' } } })
  await assert.rejects(mark(), /not been linked to cloud sync/)
  await assert.rejects(save({ number: 'B-1', openingAmount: '' }), /^Error: Choose a local company/)
  main.login({ records })
  await mark()
  assert.equal(main.records.historicalReceivables?.[0]?.openingPence, 12000)
})

test('one PDF is read for what it is: an invoice of this business, a scan, or nothing of ours', async t => {
  const { main, handlers, folder } = desk(t)
  const open = (name: string, content: Uint8Array) => {
    writeFileSync(path(folder, name), content)
    main.next('openFile', { canceled: false, filePaths: [path(folder, name)] })
    return main.call(handlers, 'old-invoice-list-preview')
  }
  const own = await open('own.pdf', paper('Subtotal: £100.00\nVAT: £20.00\nTotal: £120.00'))
  assert.ok(own && 'scannedOriginal' in own)
  assert.deepEqual([own.scannedOriginal?.name, own.fields.totalPence.value, own.clientMatch?.status], ['own.pdf', 12000, 'review'])
  assert.partialDeepStrictEqual(await open('scan.pdf', pdf([[]])), { manualInvoiceScan: true })
  const foreign = Buffer.from(
    paper('Subtotal: £100.00\nTotal: £120.00').toString('latin1').replaceAll('Hill Plumbing Ltd', 'Dale Plumbing Ltd'),
    'latin1',
  )
  assert.partialDeepStrictEqual(await open('foreign.pdf', foreign), { blockHistoricalDraft: true })
  // Saved as a sale, a supplier's invoice would be money that somebody owes.
  const supplier = Buffer.from(
    paper('Total: £120.00')
      .toString('latin1')
      .replaceAll('Hill Plumbing Ltd', 'Dale Plumbing Ltd')
      .replaceAll('Acme Ltd', 'Hill Plumbing Ltd'),
    'latin1',
  )
  assert.partialDeepStrictEqual(await open('supplier.pdf', supplier), { isPurchase: true })
  assert.deepEqual(await open('broken.pdf', Buffer.from('%PDF-1.7')), { error: 'UNREADABLE' })
  assert.deepEqual(await open('empty.csv', Buffer.from('Number')), { error: 'EMPTY_TABLE' })
  assert.deepEqual(await open('notes.txt', Buffer.from('Number')), { error: 'UNREADABLE' })

  // Whoever may not see clients reads the file, but isn't told who they could be, and can't save it.
  main.login({ user: { ...main.user, role: 'Custom', permissions: ['invoices.create', 'invoices.view'] } })
  const read = await open('own.pdf', paper('Subtotal: £100.00\nVAT: £20.00\nTotal: £120.00'))
  assert.ok(read && 'fields' in read)
  assert.deepEqual([read.fields.customer.value, read.clientMatch, read.scannedOriginal], ['Acme Ltd', undefined, undefined])
})

test('the name of an original is one that every system takes', () => {
  const names = [
    ['Paper/May: "paid".PDF', 'May_ _paid_.PDF'],
    ['Paper\\.pdf', '_.pdf'],
    ['Con.pdf', '_Con.pdf'],
    ['Contract.pdf', 'Contract.pdf'],
    [`${'x'.repeat(250)}.pdf`, `${'x'.repeat(196)}.pdf`],
  ] as const
  for (const [path, name] of names) assert.equal(originalName(path), name)
})
