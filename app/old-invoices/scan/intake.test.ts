import assert from 'node:assert/strict'
import { mkdirSync, realpathSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setImmediate, setTimeout } from 'node:timers/promises'
import { zipSync } from 'fflate'
import { fakeMain, user } from '../../main/fake.ts'
import { business, last } from '../../main/sample.fake.ts'
import type { FolderResults, ReadyRow } from '../../shared/folder-import.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { chosenOriginal } from '../chosen.ts'
import { invoiceHandlers } from '../operations.ts'
import { folderIntake } from './intake.ts'
import { invoice } from './invoice.fake.ts'

const ours = (number: string, more = {}) => invoice({ Seller: 'Hill Plumbing Ltd', 'Invoice number': number, ...more })

/** What the page sends to save an invoice that is ready. */
const reviewed = ({ id, digest, values }: ReadyRow) => ({ id, digest, kind: 'invoice', values: { ...values, openingAmount: '' } })

/** A business, a folder of old invoices, and somebody who imports them. */
function importing(t: TestContext, files: Record<string, Uint8Array>, records = business()) {
  const top = realpathSync(temporaryFolder(t))
  const folder = join(top, 'Paper')
  mkdirSync(folder)
  for (const [name, bytes] of Object.entries(files)) writeFileSync(join(folder, name), bytes)
  const main = fakeMain({ records, vaultFile: join(top, 'business.flvault') })
  const chosen = chosenOriginal(main)
  const intake = folderIntake(main, chosen)
  t.after(() => intake.clear())
  const { handlers } = intake
  const ask = <N extends keyof typeof handlers>(name: N, input: object = {}) => {
    const handler = handlers[name] as (sent: unknown) => unknown
    return main.transaction(() => handler({ businessId: 'legacy', ...input })) as Promise<Awaited<ReturnType<(typeof handlers)[N]>>>
  }
  const scanned = async (input: object = { choose: true }, path = folder) => {
    main.next('openFile', { canceled: false, filePaths: [path] })
    await ask('folder-scan-start', input)
    await intake.current()?.finished
    return (await ask('folder-results-page', { page: 0 })) as FolderResults
  }
  return { main, folder, intake, ask, scanned, ...invoiceHandlers(main, chosen) }
}

test('from a folder to saved invoices: what is ready is saved, and nothing twice', async t => {
  const files = {
    'a.pdf': ours('1'),
    'b.pdf': ours('2'),
    'bill.pdf': invoice({ 'Invoice number': '3', Customer: 'Hill Plumbing Ltd' }),
    'self-billed.pdf': invoice({ 'Invoice number': '6', Seller: '', Customer: 'Hill Plumbing Ltd', Status: 'Self-billed' }),
    'letterhead.pdf': invoice({ 'Invoice number': '5', Seller: '' }),
    'vat.pdf': ours('4', { Net: '£100.00' }),
  }
  const { main, ask, scanned } = importing(t, files)
  const found = await scanned()
  const { status, localSave, salesReadyCount, unspecifiedVatCount, salesReadyTotalPence, watchId } = found
  assert.deepEqual([status, localSave, salesReadyCount, unspecifiedVatCount, salesReadyTotalPence], ['complete', true, 2, 1, 24_000])

  const open = (file: string) => ask('folder-item', { id: found.rows.find(({ name }) => name === file)?.id })
  for (const [file, customer] of Object.entries({ 'a.pdf': 'Jane Moor', 'self-billed.pdf': undefined })) {
    const item = await open(file)
    assert.deepEqual([item?.preview.invoiceDirection, item?.preview.newCustomer?.name, item?.original?.name], ['sales', customer, file])
  }
  assert.equal((await open('bill.pdf'))?.original, undefined)
  assert.equal((await open('letterhead.pdf'))?.original?.name, 'letterhead.pdf')

  const { rows } = await ask('folder-batch', { watchId })
  const items = rows.map(reviewed)
  const { saved, batchId } = await ask('folder-save', { confirm: true, items, watchId })
  assert.deepEqual([saved.invoices, saved.clients, main.records.historicalReceivables?.length], [2, 1, 2])
  assert.ok(batchId)
  const after = await ask('folder-batch', { watchId })
  assert.deepEqual([after.rows, after.readyCount, after.unspecifiedVatCount], [[], 0, 1])

  const again = await ask('folder-save', { confirm: true, items, watchId })
  assert.deepEqual([again.saved.duplicates, main.saves], [2, 1])
  assert.equal((await scanned({ choose: 'folder' })).counts.ALREADY_SAVED, 2)
})

test('a check that somebody stops shows what it has found, and the next one goes on from there', async t => {
  const files = Object.fromEntries(Array.from({ length: 60 }, (_, i) => [`${i}.pdf`, ours(`${i}`)]))
  const { ask, scanned, intake } = importing(t, files)
  const scanning = scanned()
  while ((intake.current()?.page(0).scanned ?? 0) < 20) await setImmediate()
  const found = await ask('folder-scan-stop')
  assert.equal(found?.status, 'stopped')
  const [row] = found?.rows ?? []
  assert.equal((await ask('folder-item', { id: row?.id }))?.original?.name, row?.name)
  await scanning
  const { status, cachedCount, salesReadyCount } = await scanned({ choose: 'folder' })
  assert.deepEqual([status, salesReadyCount], ['complete', 60])
  assert.ok(cachedCount >= 20, String(cachedCount))
})

test('an invoice that is typed in beside its file can be taken back like those saved in a group', async t => {
  const { ask, scanned, 'old-invoice-save': save } = importing(t, { 'a.pdf': ours('1', { 'Invoice date': '' }) })
  const { rows } = await scanned()
  const { original } = (await ask('folder-item', { id: rows[0]?.id })) ?? {}
  const invoice = {
    clientId: 'acme',
    number: '1',
    issuedOn: '2024-03-01',
    startsOn: '',
    dueOn: '',
    originalAmount: '120',
    openingAmount: '',
  }
  const input = { businessId: 'legacy', originalId: original?.id, confirm: true, invoice }
  const { batchId, duplicate } = await save(input)
  assert.deepEqual([typeof batchId, duplicate], ['string', false])
  assert.deepEqual(((await ask('folder-results-page', { page: 0 })) as FolderResults).counts, { ALREADY_SAVED: 1 })
  assert.equal((await save(input)).batchId, undefined)
})

test('a file that turns out to be in the records is not offered again', async t => {
  const { main, ask, scanned } = importing(t, { 'a.pdf': ours('1') })
  await scanned()
  const [ready] = (await ask('folder-batch')).rows
  assert.ok(ready)
  // Somebody has meanwhile saved the same file as a receipt.
  const receipt = { id: 'receipt', kind: 'receipt', sha256: ready.digest }
  const expense = { id: 'expense', sourceDocumentId: 'receipt' }
  main.login({ records: { ...main.records, sourceDocuments: [receipt], expenses: [expense] } as unknown as typeof main.records })
  const items = [reviewed(ready)]
  assert.equal((await ask('folder-batch')).readyCount, 1)
  assert.equal((await ask('folder-save', { confirm: true, items })).saved.duplicates, 1)
  assert.equal((await ask('folder-batch')).readyCount, 0)
})

test('what an undo has taken back can be saved again', async t => {
  const { main, ask, scanned, intake } = importing(t, { 'a.pdf': ours('1') })
  await scanned()
  const save = async () => {
    const { rows } = await ask('folder-batch')
    const items = rows.map(reviewed)
    return (await ask('folder-save', { confirm: true, items })).saved.invoices
  }
  const counts = async () => ((await ask('folder-results-page', { page: 0 })) as FolderResults).counts
  const digests = () => main.records.historicalReceivables?.flatMap(({ original }) => original?.sha256 ?? []) ?? []
  assert.equal(await save(), 1)
  await intake.released(digests())
  assert.deepEqual(await counts(), { READ: 1 })

  // A scan that met it as saved never found out how it stands.
  await scanned({ choose: 'folder' })
  assert.deepEqual(await counts(), { ALREADY_SAVED: 1 })
  const { watchId } = intake.current() ?? {}
  await intake.released(digests())
  await intake.current()?.finished
  assert.notEqual(intake.current()?.watchId, watchId)
})

test('files that change after the scan stop the save before anything is written', async t => {
  const { main, folder, ask, scanned, intake } = importing(t, { 'a.pdf': ours('1'), 'b.pdf': ours('2') })
  await scanned()
  const { rows } = await ask('folder-batch')
  const items = rows.map(reviewed)
  writeFileSync(join(folder, 'b.pdf'), ours('2', { Total: '£9.00' }))
  await assert.rejects(ask('folder-save', { confirm: true, items }), {
    code: 'FOLDER_FILE_CHANGED',
    folderItemId: items.find((_, i) => rows[i]?.name === 'b.pdf')?.id,
  })
  assert.deepEqual([main.saves, main.records.clients.length], [0, 1])
  await assert.rejects(ask('folder-save', { confirm: true, items, watchId: 'another' }), { message: 'Check the import source again.' })
  await assert.rejects(ask('folder-batch', { businessId: 'other' }), { message: 'Reopen the old invoice in the selected company.' })

  const scan = intake.current()
  main.lock()
  await scan?.finished
  main.login({ user: user('Admin') })
  assert.equal(await ask('folder-results-page', { page: 0 }), null)
})

test('a folder is remembered, a drive is never taken whole, and an archive is checked again as itself', async t => {
  const { main, folder, ask, scanned, intake } = importing(t, { 'a.pdf': ours('1') })
  assert.equal(await ask('folder-scan-start', { choose: false }), null)
  main.next('openFile', { canceled: false, filePaths: ['/'] })
  assert.deepEqual(await ask('folder-scan-start', { choose: true }), { status: 'chooseSubfolder' })
  const { watchId } = await scanned({ choose: true, watch: false })
  assert.equal(((await ask('folder-scan-start', { choose: false })) as FolderResults).watchId, watchId)
  assert.equal(await ask('folder-scan-start', { choose: false, background: true }), null) // nobody wants to hear of new files

  const archive = join(folder, '..', 'old.zip')
  writeFileSync(archive, zipSync({ 'b.pdf': ours('2') }))
  const found = await scanned({ choose: 'archive' }, archive)
  assert.deepEqual([found.source, found.salesReadyCount], ['archive', 1])
  await ask('folder-scan-start', { choose: false, watch: true })
  assert.equal(intake.current()?.source, 'archive')
  await ask('folder-scan-start', { choose: 'folder' })
  assert.equal(intake.current()?.folder, folder)
  await assert.rejects(ask('folder-scan-start', { choose: '/etc' }), { message: 'An import source is already opening.' })
})

test('a business whose records others have too shows what was found, and saves none of it', async t => {
  const records = business()
  const { main, ask, scanned } = importing(t, { 'a.pdf': ours('1') }, records)
  main.login({ records: { ...records, sync99: {} } as unknown as typeof records })
  const { localSave, salesReadyCount, counts } = await scanned()
  assert.deepEqual([localSave, salesReadyCount, counts.READ], [false, 0, 1])
  const refused = { message: 'Choose a local company to save documents from an import folder.' }
  await assert.rejects(ask('folder-batch'), refused)
  await assert.rejects(ask('folder-save', { confirm: true, items: [] }), refused)
})

test('a customer is confirmed for all invoices of their group, also those to come', { timeout: 20_000 }, async t => {
  const records = business()
  records.clients.push({ ...last(records.clients), id: 'jane', name: 'Jane Moor', address: '' })
  const { ask, folder, intake, scanned } = importing(t, { 'a.pdf': ours('1'), 'b.pdf': ours('2') }, records)
  const { watchId, salesCustomerGroups, salesReadyCount } = await scanned()
  assert.deepEqual([salesReadyCount, salesCustomerGroups.map(({ count }) => count)], [0, [2]])
  const choose = (clientId: string) =>
    ask('folder-customer-choices', { watchId, choices: [{ groupId: salesCustomerGroups[0]?.id, clientId }] })
  await assert.rejects(choose('acme'), { message: 'Review the latest customer choices.' })
  assert.equal((await choose('jane')).salesReadyCount, 2)

  // A new file in the watched folder is found by itself, and its customer is known by then.
  writeFileSync(join(folder, 'c.pdf'), ours('3'))
  const { signal } = t
  while (((await ask('folder-results-page', { page: 0 })) as FolderResults).salesReadyCount < 3) await setTimeout(50, undefined, { signal })
  assert.notEqual(intake.current()?.watchId, watchId)
})
