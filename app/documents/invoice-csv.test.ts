import assert from 'node:assert/strict'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { fakeMain } from '../main/fake.ts'
import { PASSWORD, program } from '../main/program.fake.ts'
import { business, draft } from '../main/sample.fake.ts'
import { cancelInvoice } from '../records/documents/corrections.ts'
import { issue } from '../records/documents/issuing.ts'
import { csvRows, invoiceCsvHandlers } from './invoice-csv.ts'

test('every issued invoice stands in the file as it is today, and no name becomes a formula', () => {
  const records = business({ vatRegistered: true, vatNumber: '123456789' })
  const invoice = (name: string) => {
    Object.assign(records.clients[0] ?? {}, { name })
    return issue(records, draft(records).id)
  }
  const partlyPaid = invoice('Acme')
  invoice('=SUM(A1)')
  invoice(' -2+3')
  const cancelled = invoice('A "B" C')
  invoice('Gone').deletedAt = '2026-10-02T00:00:00.000Z'
  draft(records)
  partlyPaid.payments = [
    { id: 'a', amount: 5000, date: '2026-10-15', method: '', note: '' },
    { id: 'b', amount: 7000, date: '2026-10-16', method: '', note: '' },
  ]
  cancelInvoice(records, { id: cancelled.id, reason: 'r', confirm: true })
  const [headings, ...lines] = csvRows(records)
  assert.equal(headings?.split(',').length, 11)
  const amounts = '"100.00","20.00","120.00"'
  assert.deepEqual(lines, [
    `"INV-00001","invoice","Acme","2026-10-01","2026-10-31",${amounts},"50.00","70.00","partial"`,
    `"INV-00002","invoice","'=SUM(A1)","2026-10-01","2026-10-31",${amounts},"0.00","120.00","unpaid"`,
    `"INV-00003","invoice","' -2+3","2026-10-01","2026-10-31",${amounts},"0.00","120.00","unpaid"`,
    `"INV-00004","invoice","A ""B"" C","2026-10-01","2026-10-31",${amounts},"0.00","0.00","cancelled"`,
  ])
})

test('the file is complete or not there: nobody gets one that was overtaken by a save', async t => {
  const { host, state, ask, open, save } = await program(t)
  await open()
  const folder = join(state.folder, 'exports')
  const file = join(state.folder, 'invoices.csv')
  host.next('showSaveDialog', { canceled: false, filePath: file })
  assert.equal(await ask('invoice-csv-export', { password: PASSWORD }), true)
  assert.match(readFileSync(file, 'utf8'), /^\ufeff"Number","Type",.*"Status"$/)
  assert.equal(state.session?.db.activity[0]?.action, 'Exported invoices.csv')

  const other = join(state.folder, 'other.csv')
  host.next('showSaveDialog', { canceled: false, filePath: other })
  const { save: write } = state.readableExportTemps
  state.readableExportTemps.save = async (...given) => {
    await save(({ company }) => void (company.phone = '1'))
    return write(...given)
  }
  await assert.rejects(ask('invoice-csv-export', { password: PASSWORD }), /Records changed during CSV export/)
  assert.ok(!existsSync(other) && !existsSync(folder) && !readdirSync(state.folder).some(name => name.endsWith('.tmp')))
})

test('one export at a time, and a new session may have its own', async () => {
  const main = fakeMain({ records: business() })
  const handlers = invoiceCsvHandlers(main)
  const save = () => main.call(handlers, 'invoice-csv-export', { password: main.password })
  const { promise, resolve } = Promise.withResolvers<{ canceled: boolean }>()
  main.next('saveFile', () => promise)
  const first = save()
  await assert.rejects(save(), /already in progress/)
  main.lock()
  main.login()
  assert.equal(await save(), false)
  resolve({ canceled: true })
  await assert.rejects(first, /Session changed/)
})
