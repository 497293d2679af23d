import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type FakeHost, fakeHost } from '../host/fake.ts'
import { fakeMain, user } from '../main/fake.ts'
import { business } from '../main/sample.fake.ts'
import { unzipSync } from 'fflate'
import { add } from './evidence.ts'
import { exportPack } from './export-pack.ts'
import { exportHandlers } from './exports.ts'

const PNG = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 1])

/** Three originals: a photo of 1 September, a PDF without a date that came on 15 October, and one of last year. */
function desk(host: FakeHost = fakeHost()) {
  const records = business()
  const store = (name: string, date: string, bytes: Buffer, type: string) =>
    add(records, { kind: 'receipt', date, notes: '=1+1' }, { name, type, data: bytes.toString('base64') }, user()).document.id
  const photo = store('<b>till</b>.png', '2026-09-01', PNG, 'image/png')
  const paper = store('paper.pdf', '', Buffer.from('%PDF-1'), 'application/pdf')
  store('old.pdf', '2025-09-01', Buffer.from('%PDF-2'), 'application/pdf')
  const main = fakeMain({ records })
  const handlers = exportHandlers(main, host)
  const request = { from: '2026-09-01', to: '2026-10-15', confirm: true, password: main.password }
  const choose = (filePath: string) => main.next('saveFile', { canceled: false, filePath })
  return { main, handlers, request, choose, photo, paper }
}

test('the originals of a period leave with their register', async () => {
  const { main, handlers, request, choose, photo, paper } = desk()
  choose('/out/all.zip')
  assert.deepEqual(await main.call(handlers, 'source-pack-export', request), { count: 2, unfilled: 2 })
  const files = unzipSync(main.files.get('/out/all.zip') as Uint8Array)
  assert.deepEqual(Object.keys(files), [`originals/${photo}.png`, `originals/${paper}.pdf`, 'documents.csv', 'READ-ME.txt'])
  assert.deepEqual(Buffer.from(files[`originals/${photo}.png`] ?? []), PNG)
  const [, first = '', second = ''] = Buffer.from(files['documents.csv'] ?? [])
    .toString()
    .split('\r\n')
  assert.match(first, /"Unfilled","","","","","","'=1\+1","originals/)
  assert.match(second, /"paper\.pdf","","2026-10-15T[^"]+","2026-10-15"/)

  const refused: [more: object, message: RegExp][] = [
    [{ confirm: false }, /^Error: Confirm the readable document export\.$/],
    [{ password: 'guess' }, /^Error: Password verification failed/],
    [{ from: '2024-01-01', to: '2024-12-31' }, /^Error: No documents in this selection and period\.$/],
    [{ ids: ['gone'] }, /^Error: Document not found\.$/],
  ]
  for (const [more, message] of refused) await assert.rejects(main.call(handlers, 'source-pack-export', { ...request, ...more }), message)
  main.next('saveFile', () => {
    main.lock()
    main.login()
    return { canceled: false, filePath: '/out/late.zip' }
  })
  await assert.rejects(main.call(handlers, 'source-pack-export', request), /Session changed/)
  assert.equal(main.files.size, 1)
})

test('more originals than an archive can hold are refused before any of them is read', async () => {
  const { main, request } = desk()
  const sourceDocuments = (main.records.sourceDocuments ?? []).map(document => ({ ...document, size: 1_500_000_000, data: '' }))
  assert.throws(
    () => exportPack({ ...main.records, sourceDocuments }, request, user()),
    /^Error: These documents are too large for one archive/,
  )
})

test('pictures become one PDF, a page each, without anything that could run', async () => {
  const host = fakeHost()
  const { main, handlers, request, choose, photo } = desk(host)
  await assert.rejects(main.call(handlers, 'source-images-pdf', request), /^Error: PDF originals remain separate/)
  choose('/out/pictures.pdf')
  const printing = main.call(handlers, 'source-images-pdf', { ...request, ids: [photo] })
  assert.deepEqual(await printing, { count: 1 })
  const [window] = host.windows
  const { html } = (window?.page ?? {}) as { html: string }
  assert.match(html, /default-src &#39;none&#39;|default-src 'none'/)
  assert.match(html, /&lt;b&gt;till&lt;\/b&gt;\.png · 2026-09-01/)
  assert.ok(main.files.has('/out/pictures.pdf'))
  assert.equal(window?.alive, false)

  const open = host.window
  host.window = options => Object.assign(open(options), { evaluated: () => 0 })
  choose('/out/damaged.pdf')
  await assert.rejects(main.call(handlers, 'source-images-pdf', { ...request, ids: [photo] }), /^Error: “<b>till<\/b>\.png” is damaged/)
  assert.equal(main.files.has('/out/damaged.pdf'), false)
})
