import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { type FakeMain, fakeMain } from '../main/fake.ts'
import { business, draft } from '../main/sample.fake.ts'
import type { ClientImportOptions, Duplicates } from '../shared/client-import.ts'
import type { BusinessRecords, Client } from '../shared/records.ts'
import { bulkChanges } from './bulk.ts'
import { clientExport } from './export.ts'
import { importHistory } from './history.ts'
import { clientImport } from './import.ts'
import { readList } from './list-file.ts'
import { planClients } from './plan.ts'
import { setupTransfer } from './setup-transfer.ts'

/** A business with Acme Ltd, and a way to import a list into it. */
function opened(t: TestContext, main = fakeMain({ records: business() })) {
  const folder = mkdtempSync(join(tmpdir(), 'zrn-clients-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const handlers = { ...clientImport(main), ...importHistory(main), ...bulkChanges(main) }

  async function open(text: string | Uint8Array, name = 'clients.csv', batchId?: string) {
    const file = join(folder, name)
    writeFileSync(file, text)
    main.next('openFile', { canceled: false, filePaths: [file] })
    return main.call(handlers, 'client-file-open', batchId ? { batchId } : {})
  }
  async function look(text: string | Uint8Array, duplicates: Duplicates = 'skip', corrections = {}) {
    const file = await open(text)
    assert.ok(file)
    const choice: ClientImportOptions = { columns: file.columns, options: { duplicates }, corrections }
    return { choice, file, preview: await main.call(handlers, 'client-import-preview', choice) }
  }
  async function take(text: string, duplicates?: Duplicates, more = {}) {
    const { choice, preview } = await look(text, duplicates)
    const input = {
      ...choice,
      fingerprint: preview.fingerprint,
      validOnly: false,
      confirmUpdates: true,
      confirmAdditions: true,
      remember: false,
      ...more,
    }
    return main.call(handlers, 'client-import-confirm', input)
  }
  return { main, handlers, open, look, take }
}

function first({ clients: [client] }: BusinessRecords): Client {
  assert.ok(client)
  return client
}
const names = ({ records }: FakeMain) => records.clients.map(({ name }) => name)
const client = ({ records }: FakeMain, name: string) => records.clients.find(client => client.name === name) as Client

test('an import adds what is new, knows what is there, and says what it leaves out', async t => {
  const { main, take, look } = opened(t)
  const list = `Name,Address,Email,Phone,Balance
Wren,"1 Mill Lane, York YO1 1AA",wren@example.com,01904 960100
ACME Limited,"2 Dale Road, York",,
Wren,"1 Mill Lane, York, YO1 1AA",wren@example.com,
,9 Nowhere,,
Flint,,flint@,
,,only@example.com,
Total Plumbing,,,
Name,Address,Email,Phone,Balance
Total,,,,120.00`
  const { preview } = await look(list)
  assert.deepEqual(preview.counts, { total: 9, add: 2, update: 0, skip: 2, invalid: 2, none: 3 })
  assert.deepEqual(
    preview.rows.map(({ row, status }) => [row, status]),
    [
      [5, 'invalid'],
      [6, 'invalid'],
      [2, 'add'],
      [3, 'skip'],
      [4, 'skip'],
      [8, 'add'],
    ],
  )
  await assert.rejects(take(list), { message: 'Correct the marked rows or import valid rows only.' })
  const { state: _, batchId: __, ...result } = await take(list, 'skip', { validOnly: true })
  assert.deepEqual(result, { added: 2, updated: 0, skipped: 2, notImported: 5 })
  assert.deepEqual(names(main), ['Acme Ltd', 'Wren', 'Total Plumbing'])
  await assert.rejects(take(list.split('\n').slice(0, 4).join('\n')), { message: 'All clients in this file are already present.' })
})

test('what a spreadsheet calculates does no harm beside the columns that are imported', () => {
  const status = (...formulas: number[]) => {
    const rowErrors = ['This row has a formula. Save the values first.' as const]
    const table = {
      headers: ['Name', 'Owed'],
      rows: [['Wren', '12']],
      recordNumbers: [2],
      rowNumbers: [2],
      rowErrors,
      formulas: [formulas],
    }
    return planClients([], table, { columns: ['name', ''], options: { duplicates: 'skip' }, corrections: {} }).rows[0]?.status
  }
  assert.deepEqual([status(1), status(0, 1)], ['add', 'invalid'])
})

test('a typed address mends a row; a preview that is out of date saves nothing', async t => {
  const { main, handlers, look } = opened(t)
  const { choice, preview } = await look('Name,Email\nFlint,flint@', 'skip', { 2: 'flint@example.com' })
  assert.equal(preview.counts.add, 1)
  await main.transaction(() => {
    const copy = main.copy()
    copy.clients.push({ ...first(copy), id: 'f', name: 'Flint', email: 'flint@example.com' })
    main.commit(copy)
  })
  const { fingerprint } = preview
  await assert.rejects(main.call(handlers, 'client-import-confirm', { ...choice, fingerprint }), {
    message: 'The file or clients changed. Review the preview again.',
  })
  main.lock()
  main.login()
  await assert.rejects(main.call(handlers, 'client-import-preview', choice), { message: 'Choose a client file first.' })
})

test('a client who stands in a list twice is updated once, and a blank type is no other type', async t => {
  const records = business()
  first(records).type = 'business'
  const { main, take } = opened(t, fakeMain({ records }))
  const list = 'Name,Email,Phone,Type\nAcme Ltd,office@acme.example,,\nAcme Ltd,,0113 496 0000,\nWren,,,Individual'
  const { updated, skipped, added } = await take(list, 'update')
  assert.deepEqual([updated, skipped, added], [1, 1, 1])
  const { email, phone, type } = client(main, 'Acme Ltd')
  assert.deepEqual([email, phone, type], ['office@acme.example', '', 'business'])
})

test('an update writes only what the list gives, and can be taken back until somebody changes the client', async t => {
  const { main, handlers, take } = opened(t)
  const before = structuredClone(client(main, 'Acme Ltd'))
  const { batchId } = await take(
    'Name,Address,Email,Phone\nAcme Ltd,"2 Dale Road, York",office@acme.example,\nWren,,wren@example.com,\nLark,,lark@example.com,',
    'update',
  )
  assert.deepEqual([client(main, 'Acme Ltd').email, client(main, 'Acme Ltd').address], ['office@acme.example', before.address])

  const edit = (change: (client: Client) => void, name: string) =>
    main.transaction(() => {
      const copy = main.copy()
      change(copy.clients.find(client => client.name === name)!)
      main.commit(copy)
    })
  await edit(client => (client.phone = '01904 960100'), 'Lark')
  const plan = await main.call(handlers, 'client-import-undo-preview', { id: batchId })
  assert.deepEqual(
    plan.items.map(({ name, eligible, reason }) => [name, reason ?? eligible]),
    [
      ['Wren', true],
      ['Lark', 'Changed after import'],
      ['Acme Ltd', true],
    ],
  )
  const undo = { id: batchId, fingerprint: plan.fingerprint, confirm: true }
  await assert.rejects(main.call(handlers, 'client-import-undo', { ...undo, password: 'wrong' }), /Password/)
  const { state: _, ...result } = await main.call(handlers, 'client-import-undo', { ...undo, password: main.password })
  assert.deepEqual(result, { removed: 1, restored: 1, kept: 1 })
  assert.deepEqual(client(main, 'Acme Ltd'), before)
  assert.deepEqual(names(main), ['Acme Ltd', 'Lark'])
  // Nothing of the one who is gone is left.
  assert.ok(!JSON.stringify(main.records.clientImportBatches).includes('wren@example.com'))
  assert.deepEqual(
    ((await main.call(handlers, 'client-import-history', {})) as { status: string }[]).map(({ status }) => status),
    ['partial'],
  )
})

test('who belongs together is told by more than a name, or a telephone or mailbox that they share', async t => {
  const records = business()
  const add = (name: string, more: Partial<Client>) => records.clients.push({ ...first(records), id: name, name, ...more })
  add('Ann Wren', { address: '1 Mill Lane, York YO1 1AA', phone: '01904 960100', email: '' })
  add('Flint Ltd', {
    address: '3 Quay, Hull HU1 1AA',
    email: 'office@flint.example',
    contacts: [{ id: 'c', name: 'Jo', role: '', email: 'jo@flint.example', phone: '' }],
  })
  const { look } = opened(t, fakeMain({ records }))
  const { preview } = await look(`Name,Address,Email,Phone
Ben Wren,"8 Hill Road, York",,+44 1904 960100
Ann Wren,"9 Other Street, Leeds",,
ann  wren,"1 Mill Lane York, YO11AA",,
Flint Limited,"3 Quay, Hull HU1 1AA",sales@flint.example,
Jo,,jo@flint.example,
Quay Café,"5 Quay, Hull",office@flint.example,
Flint Ltd,"6 Quay, Hull",office@flint.example,`)
  assert.deepEqual(
    preview.rows.map(({ status, notes }) => [status, ...notes]),
    [
      ['add'],
      ['add'],
      ['skip'],
      [
        'skip',
        'Company name differs only by Ltd or Limited. The full address is the same.',
        'The matching company has other contact details.',
      ],
      ['add', 'These details match another client’s additional contact.'],
      ['add'],
      ['skip'],
    ],
  )
})

/** What becomes of each row of a list, beside clients who are there already. */
function planned(list: string, ...clients: Partial<Client>[]) {
  const { file, table } = readList(Buffer.from(list), {})
  const saved = clients.map(client => ({ ...first(business()), address: '', email: '', phone: '', ...client }))
  const options: ClientImportOptions = { columns: file.columns, options: { duplicates: 'skip' }, corrections: {} }
  return planClients(saved, table, options).rows.map(({ status, name, address, notes }) => [status, name, address, ...notes].join(' | '))
}

test('a list doubles nobody whom it, or the records, know with less', () => {
  const jane = { name: 'Jane Moor', address: '1 High Street, Leeds LS1 1AA', email: 'jane@example.com' }
  const cases: [row: string, saved: Partial<Client>, status: string][] = [
    ['Jane Moor,"1 High Street, Leeds",', { ...jane, email: '' }, 'skip'],
    ['Jane Moor,"1 High Street, Leeds, LS1 1AA",', { ...jane, address: '1 High Street\nLeeds' }, 'skip'],
    ['Jane Moor,"1 HIGH STREET, LEEDS, LS1 1AA",', jane, 'skip'],
    ['J Moor,,Jane@Example.com', jane, 'skip'],
    ['Jane Moor,"1 High Street, Leeds",', { ...jane, address: '' }, 'skip'],
    ['Jane Moor,"1 High Street, Leeds, LS2 9ZZ",', { ...jane, email: '' }, 'add'],
    ['Jane Moor,"2 Low Street, Hull",', { ...jane, email: '' }, 'add'],
  ]
  for (const [row, saved, status] of cases)
    assert.match(planned(`Name,Address,Email\n${row}`, saved)[0] ?? '', new RegExp(`^${status}`), row)

  const colleague = planned('Name,Company,Address\nTom Hill,Wren Ltd,"1 High Street, Leeds"', {
    ...jane,
    companyName: 'Wren Ltd',
    address: '',
  })
  assert.deepEqual(colleague, ['add | Tom Hill | 1 High Street, Leeds'])

  const both = 'Name,Address\nJohn Hall,"1 High Street, Leeds"\nJohn Hall,"2 Low Street, Hull"'
  assert.deepEqual(planned(both, { name: 'John Hall' }), [
    'skip | John Hall | 1 High Street, Leeds | The list has details that are not saved yet. To add them, choose “Update existing clients”.',
    'add | John Hall | 2 Low Street, Hull',
  ])
})

test('an address goes on below, and what else stands between clients is none', () => {
  const list = `Name,Address,Phone,Status
A,,,
MONDAY,,,
Wren,1 Mill Lane,01904 960100,Open
,Acomb,,
,York YO1 1AA,,
,9 Nowhere,,
Lark,2 Hill Road,,Closed
Flint,3 Quay,,Supplier
Total:,,3,
Total: 3 clients,,,
Please ask Sue before you ring them.,,,
Report exported 12/05/2025 10:12,,,
Fridays,,,
Created 4 You,,,
The Old Mill Hotel and Spa Ltd.,,,`
  assert.deepEqual(planned(list), [
    'none | A | ',
    'none | MONDAY | ',
    'add | Wren | 1 Mill Lane, Acomb, York YO1 1AA',
    'invalid |  | 9 Nowhere',
    'add | Lark | 2 Hill Road | The list calls this client closed or inactive.',
    'add | Flint | 3 Quay | The list calls this a supplier.',
    'none | Total: | ',
    'none | Total: 3 clients | ',
    'invalid | Please ask Sue before you ring them. | ',
    'invalid | Report exported 12/05/2025 10:12 | ',
    'invalid | Fridays | ',
    'add | Created 4 You | ',
    'add | The Old Mill Hotel and Spa Ltd. | ',
  ])
  assert.deepEqual(planned('Name,Customer,Supplier\nWren,Yes,Yes\nLark,No,Yes'), [
    'add | Wren | ',
    'add | Lark |  | The list calls this a supplier.',
  ])
})

test('chosen columns hold for the next list with the same headings', async t => {
  const { main, handlers, open, look, take } = opened(t)
  const list = (name: string) => `Who,Where\n${name},York`
  const { file } = await look('Name,Where\nWren,York')
  assert.deepEqual(file.unrecognised, ['Where'])
  const odd = await open(list('Wren'))
  assert.deepEqual(odd?.columns, ['', ''])
  await assert.rejects(take(list('Wren')), { message: 'Choose the column with client names.' })
  const choice = { columns: ['name', 'address'], options: { duplicates: 'skip' }, corrections: {} }
  const { fingerprint } = await main.call(handlers, 'client-import-preview', choice)
  await main.call(handlers, 'client-import-confirm', { ...choice, fingerprint, remember: true })
  const next = await open(list('Lark'))
  assert.deepEqual([next?.columns, next?.remembered], [['name', 'address'], true])
})

test('an earlier list that is opened again is read as it was then, and only then', async t => {
  const { main, handlers, open } = opened(t)
  // Nothing tells by itself which line has the headings, nor what they mean.
  const list = (name: string) => `Round,North\nWho,Where\n${name},York`
  await open(list('Wren'))
  await main.call(handlers, 'client-file-layout', { headerRow: 2 })
  const choice = { columns: ['name', 'address'], options: { duplicates: 'skip' }, corrections: {} }
  const { fingerprint } = await main.call(handlers, 'client-import-preview', choice)
  const { batchId } = await main.call(handlers, 'client-import-confirm', { ...choice, fingerprint, remember: false })
  const read = async (...given: Parameters<typeof open>) => {
    const file = await open(...given)
    return [file?.headerRow, file?.columns, file?.remembered]
  }
  assert.deepEqual(await read(list('Lark'), 'next.csv', batchId), [2, ['name', 'address'], 'once'])
  assert.deepEqual(await read(list('Lark'), 'next.csv'), [1, ['', ''], false])
  assert.deepEqual((await read('Name,Email\nJay,jay@example.com', 'other.csv', batchId))[1], ['name', 'email'])
})

test('ten thousand clients are looked at and saved in seconds', async t => {
  const { main, take } = opened(t)
  const rows = Array.from({ length: 10_000 }, (_, i) => `Client ${i},"${i} High Street, Leeds",c${i}@example.com`)
  const { user } = process.cpuUsage()
  await take(`Name,Address,Email\n${rows.join('\n')}`)
  assert.equal(main.records.clients.length, 10_001)
  assert.ok(process.cpuUsage().user - user < 20_000_000)
})

test('our own example is read without a question, and its made-up client stays out', async t => {
  const { main, handlers, open } = opened(t)
  main.next('saveFile', { canceled: false, filePath: 'example.xlsx' })
  assert.equal(await main.call(handlers, 'client-example-save'), true)
  const file = await open(main.files.get('example.xlsx') as Uint8Array, 'example.xlsx')
  assert.deepEqual(file?.unrecognised, [])
  const choice = { columns: file?.columns, options: {}, corrections: {} }
  const { counts, fingerprint } = await main.call(handlers, 'client-import-preview', choice)
  assert.deepEqual(counts, { total: 1, add: 0, update: 0, skip: 0, invalid: 0, none: 1 })
  await assert.rejects(main.call(handlers, 'client-import-confirm', { ...choice, fingerprint }), {
    message: 'No row of this file can be imported.',
  })
})

test('deleting many erases only clients that nothing refers to; the others are hidden', async () => {
  const records = business()
  draft(records)
  records.clients.push({ ...first(records), id: 'free', name: 'Free' })
  const main = fakeMain({ records })
  const handlers = bulkChanges(main)
  await assert.rejects(main.call(handlers, 'client-bulk-preview', ['free', 'free']), { message: 'Select 1–10,000 unique clients.' })
  const plan = await main.call(handlers, 'client-bulk-preview', ['acme', 'free'])
  assert.deepEqual(plan.items, [
    { id: 'acme', name: 'Acme Ltd', invoiceCount: 1, references: ['Invoices / quotes'] },
    { id: 'free', name: 'Free', invoiceCount: 0, references: [] },
  ])
  const input = { ids: ['acme', 'free'], action: 'delete', fingerprint: plan.fingerprint, confirm: true, password: main.password }
  await assert.rejects(main.call(handlers, 'client-bulk-commit', { ...input, password: '' }), /Password/)
  await main.call(handlers, 'client-bulk-commit', input)
  assert.deepEqual(names(main), ['Acme Ltd'])
  assert.ok(client(main, 'Acme Ltd').deletedAt)
})

test('a landlord’s list, where thousands are called the same, takes no longer than any other', async t => {
  const { look } = opened(t)
  const took = async (name: (i: number) => string) => {
    const start = process.cpuUsage()
    const rows = Array.from({ length: 4000 }, (_, i) => `${name(i)},"${i + 1} High Street, Leeds, LS1 1AA"`)
    const { preview } = await look(['Name,Address', ...rows].join('\n'))
    assert.equal(preview.counts.add, 4000)
    return process.cpuUsage(start).user
  }
  const usual = await took(i => `Client ${i}`)
  assert.ok((await took(() => 'The Occupier')) < usual * 10)
})

test('exported clients: who was chosen, no notes unless asked for, and nothing that a spreadsheet would run', async () => {
  const records = business()
  Object.assign(first(records), { notes: 'secret', phone: '+44 1904 960100', active: true, type: 'business' })
  records.clients.push({ ...first(records), id: 'gone', name: 'Gone', deletedAt: '2026-01-01T00:00:00.000Z' })
  const main = fakeMain({ records })
  const handlers = clientExport(main)
  const input = { confirm: true, notes: false, password: main.password }
  await assert.rejects(main.call(handlers, 'clients-export', { ...input, confirm: false }), { message: 'Confirm client export.' })
  main.next('saveFile', { canceled: false, filePath: 'clients.csv' })
  assert.equal(await main.call(handlers, 'clients-export', input), 1)
  assert.equal(
    main.files.get('clients.csv'),
    '\uFEFF"Name","Address","Email","Phone","Status","Type","VAT number","Company number"\r\n"Acme Ltd","2 Dale Road, York","","\'+44 1904 960100","Active","business","",""',
  )
})

test('a set-up goes from one business to another and changes nothing when it comes back', async t => {
  const folder = mkdtempSync(join(tmpdir(), 'zrn-setup-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const file = join(folder, 'x.zrnprofile')
  const records = business({ terms: 'Thank you' })
  records.services.push({ id: 's', description: 'Hedge', price: 45.5, pricePence: 4550, vat: 20 })
  const main = fakeMain({ records })
  const handlers = setupTransfer(main)
  main.next('saveFile', { canceled: false, filePath: file })
  assert.equal(await main.call(handlers, 'setup-export', { confirm: true, clients: true, password: main.password }), true)
  const written = main.files.get(file) as string
  assert.ok(!written.includes('"acme"'))

  const apply = async (to: FakeMain, source: string, categories = ['company', 'preferences', 'services', 'clients']) => {
    writeFileSync(file, source)
    const handlers = setupTransfer(to)
    to.next('openFile', { canceled: false, filePaths: [file] })
    const summary = await to.call(handlers, 'setup-open')
    const { state: _, ...result } = await to.call(handlers, 'setup-apply', {
      categories,
      duplicates: 'skip',
      confirm: true,
      password: to.password,
    })
    return { summary, result }
  }
  const same = await apply(main, written)
  assert.deepEqual([same.summary?.conflicts, same.result], [1, { clients: 0, services: 0 }])
  assert.deepEqual([same.summary?.businessType, same.summary?.vatRegistered], ['limited', false])

  const other = fakeMain({ records: { ...business(), clients: [] } })
  assert.deepEqual((await apply(other, written)).result, { clients: 1, services: 1 })
  assert.deepEqual([other.records.company.terms, other.records.clients[0]?.name], ['Thank you', 'Acme Ltd'])
  const setup = JSON.parse(written)
  const free = { ...setup, services: [{ description: 'Lawn', pricePence: 2000, vat: 0 }] }
  for (const [vatRegistered, vat] of [
    [false, 20],
    [true, 0],
  ]) {
    const registered = fakeMain({ records: business({ vatRegistered: true }) })
    await apply(registered, JSON.stringify({ ...free, company: { ...setup.company, vatRegistered } }), ['services'])
    assert.equal(registered.records.services.at(-1)?.vat, vat, 'the rate of a service means nothing where nobody charges VAT')
  }

  for (const [change, message] of [
    [{ version: 2 }, 'Unsupported business setup.'],
    [{ company: { ...main.records.company, logo: 'javascript:x' } }, 'Invalid company logo.'],
    [{ services: [{ description: 'x', pricePence: -1, vat: 20 }] }, 'Invalid service.'],
    [{ clients: [{ name: 'x', hourlyRate: 'much' }] }, 'Invalid saved client hourly rate.'],
    [{ preferences: { uiMode: 'strange' } }, 'Invalid profile appearance.'],
  ] as const) {
    await assert.rejects(apply(other, JSON.stringify({ ...JSON.parse(written), ...change })), { message })
  }
})

test('a set-up brings its clients up to date by their e-mail addresses, each under its newest name', async t => {
  const folder = mkdtempSync(join(tmpdir(), 'zrn-setup-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const file = join(folder, 'x.zrnprofile')
  const main = fakeMain({ records: business() })
  const handlers = setupTransfer(main)
  const { name, address } = first(main.records)
  const take = async (...clients: Partial<Client>[]) => {
    main.next('saveFile', { canceled: false, filePath: file })
    await main.call(handlers, 'setup-export', { confirm: true, clients: false, password: main.password })
    writeFileSync(file, JSON.stringify({ ...JSON.parse(main.files.get(file) as string), clients }))
    main.next('openFile', { canceled: false, filePaths: [file] })
    await main.call(handlers, 'setup-open')
    const choice = { categories: ['clients'], duplicates: 'update', confirm: true, confirmUpdates: true, password: main.password }
    return (await main.call(handlers, 'setup-apply', choice)).clients
  }
  assert.equal(await take({ name, address, email: 'office@acme.example' }), 1)
  // Renamed by the first row, Acme is no longer who the second one means.
  assert.equal(await take({ name: 'Acme Gardens', address, email: 'Office@acme.example' }, { name, address, email: '' }), 2)
  assert.deepEqual(
    main.records.clients.map(client => client.name),
    ['Acme Gardens', name],
  )
  // Two people may share a name, and neither has told where they live.
  const namesake = (email: string) => ({ name: 'Jo Reed', address: '', email })
  assert.equal(await take(namesake('jo@reed.example'), namesake('jo@moor.example')), 2)
  const unclear = { message: 'Client setup has invalid or ambiguous rows. Review the source profile.' }
  await assert.rejects(take(namesake('')), unclear)
})
