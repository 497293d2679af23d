import assert from 'node:assert/strict'
import { test } from 'node:test'
import * as evidence from '../evidence/evidence.ts'
import { fakeHost } from '../host/fake.ts'
import { fakeMain, user } from '../main/fake.ts'
import { business, changed, draft } from '../main/sample.fake.ts'
import { append } from '../records/activity/chain.ts'
import { packOlder } from '../records/activity/packed.ts'
import { yearOf } from '../records/figures/tax-rules.ts'
import type { BusinessRecords, Expense } from '../shared/records.ts'
import { ALL_FIGURES, type Permission } from '../shared/rights.ts'
import { KNOWN } from '../shared/tax-year.ts'
import { openZip } from '../tables/zip.ts'
import { parseCSV } from '../tables/csv.ts'
import { pack, type PackInput } from './accountant-pack.ts'
import { join } from './join.ts'

const PNG = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')
const may: PackInput = { from: '2026-05-01', to: '2026-05-31', includePrivate: false, rawAudit: false, receipts: false }

const cost = (id: string, more: Partial<Expense> = {}): Expense => ({
  id,
  date: '2026-05-10',
  amount: 12_000,
  vat: 2000,
  category: 'Other',
  description: id,
  vatEligible: true,
  taxPaid: true,
  paidDate: '2026-05-10',
  ...more,
})

/** The rows of a file below its headings. */
const rows = (records: BusinessRecords, name: string, input: Partial<PackInput> = {}) => {
  const file = pack(records, { ...may, ...input }, user())[name]
  return parseCSV(String(file).slice(1)).rows
}

test('an empty period still has every table, and the balance of what is open', () => {
  const records = business()
  const open = draft(records, { date: '2026-04-01' })
  Object.assign(open, { issued: true, number: 'INV-00001' })
  const files = pack(records, may, user())
  assert.deepEqual(Object.keys(files), [
    'invoices.csv',
    'invoice-lines.csv',
    'payments.csv',
    'expenses.csv',
    'worker-hours.csv',
    'worker-hours-totals.csv',
    'bank-income.csv',
    'bank-reconciliation.json',
    'audit-events.json',
    'ACCOUNTANT-SUMMARY.txt',
    'worker-hours-review.csv',
    'worker-payments.csv',
    'invoice-adjustments.csv',
    'FINANCIAL-CONTROLS.json',
    'RULES-AND-SOURCES.json',
    'VAT-working-paper.csv',
    'READ-ME-ACCOUNTANT.txt',
  ])
  assert.ok(String(files['invoices.csv']).startsWith('\uFEFF"Number","Client"') && !String(files['invoices.csv']).includes('\r\n'))
  const summary = String(files['ACCOUNTANT-SUMMARY.txt'])
  assert.ok(summary.includes('Invoice count: 0\n') && summary.includes('Outstanding gross at period end GBP: 100.00\n'))
  assert.throws(() => pack(records, { ...may, to: '2026-04-30' }), { message: 'Choose a valid export period.' })
  assert.throws(() => pack(records, { ...may, basis: 'cash' }), { message: 'Choose invoiced or received export basis.' })
})

test('a corrected invoice shows what was issued first, what it says now, and the difference', () => {
  const records = business({ vatRegistered: true })
  const invoice = draft(records, { date: '2026-05-02' })
  Object.assign(invoice, { issued: true, number: 'INV-00001' })
  const first = structuredClone(invoice)
  Object.assign(invoice, {
    issuedSnapshot: first,
    net: 8750,
    vat: 1750,
    total: 10_500,
    revision: 1,
    financialAdjustments: [
      { id: 'a', date: '2026-05-20', number: 'INV-00001-ADJ-1', revision: 1, net: -1250, vat: -250, total: -1500, reason: '- less work' },
    ],
  })
  const [row = []] = rows(records, 'invoices.csv')
  assert.deepEqual(
    [row.slice(5, 8), row.slice(14)],
    [
      ['100.00', '20.00', '120.00'],
      ['1', '87.50', '17.50', '105.00'],
    ],
  )
  assert.deepEqual(rows(records, 'invoice-adjustments.csv')[0]?.slice(3), ["'- less work", '-12.50', '-2.50', '-15.00'])
})

test('which costs belong to a period, and which to box 7', () => {
  const records = business({ vatRegistered: true })
  records.expenses.push(
    cost('in'),
    cost('unpaid', { taxPaid: false, paidDate: '', vatEligible: false }),
    cost('before', { date: '2026-04-20', paidDate: '2026-05-05' }),
  )
  const found = (changes: Partial<BusinessRecords['tax']>) => {
    Object.assign(records.tax, changes)
    return [
      rows(records, 'expenses.csv')
        .map(([, description]) => description)
        .join(),
      rows(records, 'VAT-working-paper.csv')[6]?.[2],
    ]
  }
  assert.deepEqual(found({}), ['in,unpaid', '200.00'])
  assert.deepEqual(found({ vatBasis: 'cash' }), ['in,before', '200.00'])
  // The sole trader's own VAT paper has no figure in that box.
  assert.deepEqual(found({ vatBasis: 'standard', businessType: 'sole' }), ['in,unpaid,before', ''])
})

test('a sole trader’s pack holds each touched tax year whole, and the miles before the period use up the higher rate', () => {
  let records = changed(business(), 'sole-settings', { basis: 'cash', region: 'England', utr: '1234567890' })
  const journey = { kind: 'mileage', vehicle: 'CAR', note: 'Site', eligible: 'on' }
  records = changed(records, 'sole-entry', { ...journey, date: '2026-04-10', miles: '9999' })
  records = changed(records, 'sole-entry', { ...journey, date: '2026-05-10', miles: '2' })
  assert.deepEqual(
    rows(records, 'sole-mileage.csv').map(row => row.slice(0, 5)),
    [['2026-05-10', 'CAR', 'car', '2', '0.80']],
  )
  const spring = { from: '2026-03-01', to: '2026-05-31' }
  const files = pack(records, { ...may, ...spring })
  const papers = Object.keys(files).filter(name => name.startsWith('SOLE-working'))
  assert.deepEqual(papers, ['SOLE-working-paper-2025-2026.csv', 'SOLE-working-paper-2026-2027.csv'])
  // The controls know no miles: their profit says where the one for the tax is.
  assert.match(String(files['ACCOUNTANT-SUMMARY.txt']), /The profit for Income Tax is in SOLE-SELECTED-PERIOD\.csv/)
  const utr = (includePrivate: boolean) => rows(records, papers[1] ?? '', { includePrivate })[2]
  assert.deepEqual([utr(false)?.[1], utr(true)?.[1]], ['Omitted', '1234567890'])
  assert.throws(() => pack(records, { ...may, from: '2025-04-01' }), { message: 'Sole-trader figures begin on 2025-04-06.' })
})

test('the pack is saved as an archive, with its receipts, once somebody has proved who they are', async () => {
  const records = business()
  const attachment = { name: 'till.png', type: 'image/png', data: PNG.toString('base64') }
  records.expenses.push(cost('11111111-2222-4333-8444-555555555555', { attachment }))
  const main = fakeMain({ records })
  const handlers = join(main, fakeHost())
  const wanted = { from: may.from, to: may.to, receipts: true, password: main.password }
  const save = (input: object) => main.call(handlers as never, 'accountant-pack-export', input)

  await assert.rejects(save({ ...wanted, password: 'guess' }), { message: /^Password verification failed/ })
  assert.equal(await save(wanted), false)
  main.next('saveFile', { canceled: false, filePath: '/tmp/pack.zip' })
  assert.equal(await save(wanted), true)
  const archive = openZip(main.files.get('/tmp/pack.zip') as Uint8Array)
  assert.deepEqual(Buffer.from(archive.read('receipts/11111111-2222-4333-8444-555555555555.png') ?? []), PNG)
  assert.ok(archive.read('expenses.csv')?.includes('till.png'))
  assert.equal(main.records.activity[0]?.action, 'Exported pack.zip')

  const abroad = fakeMain({ records: { ...records, tax: { ...records.tax, country: 'IE' } } })
  await assert.rejects(abroad.call(join(abroad, fakeHost()) as never, 'accountant-pack-export', wanted), { message: /UK records only/ })
})

test('a bank statement goes to the accountant only with somebody who may read it, also as the receipt of an expense', () => {
  const records = business()
  const attachment = { name: 'june.png', type: 'image/png', data: PNG.toString('base64') }
  const { document } = evidence.add(records, { kind: 'statement', date: may.from }, attachment, user())
  records.expenses.push(cost('fee', { attachment, sourceDocumentId: document.id }), cost('till', { attachment }))
  const originals = (permissions: readonly Permission[]) =>
    Object.keys(pack(records, { ...may, receipts: true }, user('Custom', { permissions: [...permissions] }))).filter(name =>
      name.endsWith('.png'),
    )
  assert.deepEqual(originals(ALL_FIGURES), ['receipts/till.png'])
  assert.deepEqual(originals([...ALL_FIGURES, 'bank.import']).length, 3)
})

test('papers are refused where they would say something wrong', async () => {
  const records = changed(business(), 'sole-settings', { basis: 'cash', region: 'England' })
  const main = fakeMain({ records })
  const host = fakeHost()
  const handlers = join(main, host) as never
  const confirmed = { year: 2026, confirm: true, password: main.password }
  await assert.rejects(main.call(handlers, 'sole-accountant-export', { ...confirmed, confirm: 'on' }), { message: /confirm the readable/ })
  await assert.rejects(main.call(handlers, 'sole-accountant-export', { ...confirmed, year: 2024 }), { message: /supported tax year/ })
  await assert.rejects(main.call(handlers, 'sole-report-export', { year: yearOf(KNOWN.to) + 1 }), { message: /verified tax years/ })
  await assert.rejects(main.call(handlers, 'sole-guide-export', 'taxes'), { message: 'Unknown guide.' })

  // A chart's type is part of the file's name, and pages can send anything.
  const chart = { from: '2026-05-01', to: '2026-05-31', layout: 'columns' }
  await main.call(handlers, 'chart-export', { ...chart, type: '../../vat' })
  await main.call(handlers, 'chart-export', { ...chart, type: 'vat' })
  const asked = main.calls.filter(([name]) => name === 'saveFile').map(([, options]) => (options as { defaultPath: string }).defaultPath)
  assert.deepEqual(asked, ['ZRNPane-profit-report.pdf', 'ZRNPane-vat-report.pdf'])
})

test('the accountant gets the whole history, however long it is', () => {
  const records = business()
  for (let i = 0; i < 1600; i++) append(records, 'Saved client')
  const [oldest] = records.activity.slice(-1)
  packOlder(records)
  const files = pack(records, { ...may, rawAudit: true }, user())
  for (const name of ['audit-events.json', 'RAW-FORENSIC-AUDIT-SENSITIVE.json']) {
    const { events } = JSON.parse(String(files[name])) as { events: { id: string }[] }
    assert.deepEqual([events.length, events.at(-1)?.id], [1600, oldest?.id], name)
  }
})
