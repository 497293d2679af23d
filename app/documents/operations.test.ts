import assert from 'node:assert/strict'
import { readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import type { SaveDialog } from '../contract.ts'
import { fakeHost } from '../host/fake.ts'
import { fakeMain } from '../main/fake.ts'
import { program } from '../main/program.fake.ts'
import { business, draft } from '../main/sample.fake.ts'
import { issue } from '../records/documents/issuing.ts'
import type { AuditEntry, Company } from '../shared/records.ts'
import { invoiceHTML } from './customer-document.ts'
import { documentHandlers } from './operations.ts'
import { pdfBuffer } from './pdf.ts'

function desk(company?: Partial<Company>) {
  const records = business(company)
  const document = issue(records, draft(records).id)
  const host = fakeHost()
  const main = fakeMain({ records })
  return { host, main, id: document.id, handlers: documentHandlers(main, host) }
}
const last = ({ activity: [entry] }: { activity: AuditEntry[] }) => {
  const { action, destination, entityType, entityId, format } = entry as unknown as Record<string, unknown>
  return [action, destination, entityType, entityId, format]
}

test('a saved PDF has the document’s name and leaves a line in the activity log; a cancelled one leaves nothing', async () => {
  const { host, main, id, handlers } = desk()
  assert.equal(await main.call(handlers, 'document-pdf-save', id), false)
  assert.deepEqual([main.files.size, main.saves], [0, 0])

  main.next('saveFile', { canceled: false, filePath: '/home/ann/Invoice' })
  assert.equal(await main.call(handlers, 'document-pdf-save', id), true)
  const [, asked] = main.calls.at(-1) as [string, SaveDialog]
  asked.shown?.()
  assert.equal(host.windows.length, 1, 'it is drawn once, and not for whoever cancels at once')
  assert.partialDeepStrictEqual(asked, { defaultPath: 'INV-00001.pdf', filters: [{ name: 'PDF', extensions: ['pdf'] }] })
  assert.match(Buffer.from(main.files.get('/home/ann/Invoice') ?? '').toString(), /^%PDF-/)
  assert.deepEqual(last(main.records).with(3, 0), ['Exported Invoice', '/home/ann/Invoice', 'export', 0, 'PDF'])
  assert.ok(host.windows.every(window => !window.alive))

  await assert.rejects(main.call(handlers, 'document-pdf-save', 'other'), /^Error: Document not found\.$/)
})

test('a window that can’t load its page goes too', async () => {
  const { host, main, id } = desk()
  const make = host.window
  host.window = options => Object.assign(make(options), { load: () => Promise.reject(new Error('Locked')) })
  await assert.rejects(pdfBuffer(main, host, id), /^Error: Locked$/)
  assert.equal(host.windows[0]?.alive, false)
})

test('a copy taken earlier is what is printed, even when nobody is logged in any more', async () => {
  const { host, main, id } = desk()
  const copy = structuredClone(main.records.documents[0])
  assert.ok(copy)
  copy.notes = 'As it was'
  main.lock()
  await pdfBuffer(main, host, id, copy)
  assert.deepEqual(host.windows[0]?.page, { html: invoiceHTML(copy) })
})

test('printing is noted once the printer has the pages, and a lost note is told', async () => {
  const { host, main, id, handlers } = desk()
  assert.equal(await main.call(handlers, 'document-print', id), true)
  assert.deepEqual(last(main.records), ['Printed document', 'Windows print dialog', 'document', id, 'Print'])

  const make = host.window
  const printing = (print: () => Promise<{ accepted: true } | { accepted: false; reason: string }>) => {
    host.window = options => Object.assign(make(options), { print })
    return main.call(handlers, 'document-print', id)
  }
  await assert.rejects(
    printing(async () => ({ accepted: false, reason: '' })),
    /^Error: Printing cancelled\.$/,
  )
  await assert.rejects(
    printing(async () => ({ accepted: false, reason: 'Out of paper' })),
    /^Error: Out of paper$/,
  )
  assert.equal(main.saves, 1)
  const locked = printing(async () => {
    main.lock()
    return { accepted: true }
  })
  await assert.rejects(locked, { code: 'PRINT_AUDIT_UNCONFIRMED' })
  assert.ok(host.windows.every(window => !window.alive))
})

test('the appearance can be tried on an example, with the VAT of the business and without saving', async () => {
  for (const vatRegistered of [true, false]) {
    const { main, handlers } = desk({ vatRegistered, vatNumber: '123456789' })
    const preview = (input: object) => main.call(handlers, 'document-style-preview', input)
    const page = await preview({
      documentStyle: 'bold',
      logoWidth: '200',
      vatRegistered: !vatRegistered,
      documentLanguage: 'en',
      logoPreset: 'custom',
    })
    assert.match(page, /data-template="bold"[^]*Example customer[^]*Example service/)
    assert.match(page, vatRegistered ? /NOT A VALID VAT INVOICE[^]*>£60\.00</ : />£50\.00</)
    await assert.rejects(preview({ logoWidth: 20 }), /^Error: Choose a logo width from 60 to 320 pixels\.$/)
    assert.equal(main.saves, 0)
  }
})

test('official guidance opens in the browser, unless the business works offline', async () => {
  const { host, main, handlers } = desk()
  const open = (topic: unknown) => main.call(handlers, 'invoice-guidance-open', topic)
  await assert.rejects(open('toString'), /^Error: Choose a known invoice guide\.$/)
  await assert.rejects(open('vat'), /^Error: Turn off Offline mode/)
  main.login({ records: { ...main.records, preferences: { ...main.records.preferences, offline: false } } })
  assert.equal(await open('vat'), true)
  assert.match(String(host.calls.at(-1)?.[1]), /^https:\/\/www\.gov\.uk\//)
})

test('in the whole program a document is shown at its address, and saved for its owner alone', async t => {
  const { host, state, ask, open } = await program(t)
  await open()
  const { clients } = (await ask('record-change', 'client', { name: 'Acme' })).data
  const lines = [{ description: 'Work', quantity: 1, price: 100, vat: 0 }]
  const input = { clientId: clients[0]?.id, date: '2026-10-15', due: '2026-10-15', supply: '2026-10-15', lines }
  const { documents } = (await ask('record-change', 'document', input)).data
  const id = documents[0]?.id ?? ''
  const shown = async () => (await host.fetch(`fernlight://document/${id}`)).status
  assert.equal(await shown(), 200)

  const filePath = join(state.folder, 'Invoice.pdf')
  host.next('showSaveDialog', { canceled: false, filePath })
  assert.equal(await ask('document-pdf-save', id), true)
  assert.equal(statSync(filePath).mode & 0o777, 0o600)
  assert.ok(readFileSync(filePath, 'utf8').includes(`fernlight://document/${id}`))

  await ask('session-lock')
  assert.equal(await shown(), 403)
})
