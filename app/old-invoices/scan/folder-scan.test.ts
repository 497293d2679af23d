import assert from 'node:assert/strict'
import {
  mkdirSync,
  readdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  symlinkSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import { zipSync } from 'fflate'
import { pdf } from '../../pdf/pdf.fake.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { hash } from './files.ts'
import { type FolderScanOptions, start } from './folder-scan.ts'
import { invoice } from './invoice.fake.ts'
import { type TextReader, textReader } from './text-reader.ts'

/** A folder with files in it, beside a business, and how often a document's text was read. */
function paper(t: TestContext, files: Record<string, Uint8Array> = {}) {
  const top = realpathSync(temporaryFolder(t))
  const folder = join(top, 'Paper')
  const put = (name: string, bytes: Uint8Array) => {
    mkdirSync(dirname(join(folder, name)), { recursive: true })
    writeFileSync(join(folder, name), bytes)
  }
  mkdirSync(folder)
  for (const [name, bytes] of Object.entries(files)) put(name, bytes)
  const reader = textReader()
  t.after(() => reader.close())
  const texts = { read: 0 }
  const parseText: TextReader['read'] = (bytes, isCurrent) => {
    texts.read++
    return reader.read(bytes, isCurrent)
  }
  const begin = (options: Partial<FolderScanOptions> = {}, of = folder) => {
    const given = {
      check: () => undefined,
      vault: join(top, 'business.flvault'),
      vaultKey: Buffer.alloc(32, 7),
      actor: 'u1',
      saved: new Set<string>(),
    }
    const scan = start(of, { ...given, parseText, ...options })
    t.after(() => scan.close())
    return scan
  }
  const scanned = async (options?: Partial<FolderScanOptions>, of?: string) => {
    const scan = begin(options, of)
    await scan.finished
    return scan
  }
  return { top, folder, put, texts, begin, scanned }
}

type Scan = ReturnType<typeof start>

/** How each file stands. */
const statuses = (scan: Scan) =>
  Object.fromEntries(scan.page(0).rows.map(({ name, status, reviewReason }) => [name, reviewReason ? `${status} ${reviewReason}` : status]))

test('a folder with all that may lie in one: each file is told how it stands', async t => {
  const plain = invoice()
  const { folder, scanned, texts } = paper(t, {
    'a.pdf': plain,
    'old/vat.PDF': invoice({ 'Invoice number': '8', Net: '£100.00' }),
    'unclear.pdf': invoice({ 'Invoice number': '9', 'Invoice date': '' }),
    'scan.pdf': pdf([[]]),
    'letter.pdf': pdf([[[40, 60, 'Dear Jane, thank you for the cake.']]]),
    'long.pdf': pdf(Array.from({ length: 13 }, () => [[40, 60, 'Page']])),
    'photo.pdf': Buffer.from([0xff, 0xd8, 0xff, 0]),
    'damaged.pdf': Buffer.from('%PDF-1.4 and no more'),
    'empty.pdf': Buffer.alloc(0),
    'large.pdf': Buffer.concat([plain, Buffer.alloc(2_000_000)]),
    'notes.txt': Buffer.from('none of an importer’s business'),
    'post.zip': zipSync({ 'in/10.pdf': invoice({ 'Invoice number': '10' }), 'photo.jpg': plain }),
    'broken.zip': Buffer.from('PK, but no archive'),
  })
  writeFileSync(join(folder, 'huge.pdf'), '%PDF-')
  truncateSync(join(folder, 'huge.pdf'), 20_000_001)
  symlinkSync('/', join(folder, 'computer'))
  symlinkSync(join(folder, 'a.pdf'), join(folder, 'link.pdf'))

  const scan = await scanned()
  assert.deepEqual(statuses(scan), {
    'a.pdf': 'READ',
    'old/vat.PDF': 'REVIEW vatMissingFromTotals',
    'unclear.pdf': 'REVIEW',
    'scan.pdf': 'REVIEW scanNeedsManualReview',
    'letter.pdf': 'NOT_INVOICE',
    'long.pdf': 'PDF_PAGE_LIMIT',
    'photo.pdf': 'UNREADABLE',
    'damaged.pdf': 'UNREADABLE',
    'empty.pdf': 'FILE_SIZE',
    'large.pdf': 'OCR_DISABLED',
    'huge.pdf': 'FILE_SIZE',
    'post.zip/in/10.pdf': 'READ',
    'broken.zip': 'ARCHIVE_UNREADABLE',
    computer: 'UNREADABLE',
    'link.pdf': 'UNREADABLE',
  })
  const page = scan.page(7)
  const { status, scanTotal, sourcesScanned, hasInvoicesToReview, rows } = page
  assert.deepEqual([page.page, page.pages, status, scanTotal, sourcesScanned, hasInvoicesToReview], [0, 1, 'complete', 15, 15, true])
  assert.deepEqual(
    rows.slice(0, 3).map(row => row.status),
    ['REVIEW', 'REVIEW', 'REVIEW'],
  )
  assert.deepEqual(rows.filter(({ open }) => open).length, 5)
  await scan.close()

  texts.read = 0
  const again = await scanned({ background: true })
  assert.deepEqual([texts.read, again.page(0).cachedCount], [1, 5]) // only the one that was too long
  assert.deepEqual(statuses(again)['a.pdf'], 'READ')
})

test('repeated files, repeated numbers and what is saved already are told apart', async t => {
  const one = invoice()
  const known = invoice({ 'Invoice number': '5' })
  const { scanned } = paper(t, {
    'a.pdf': one,
    'copy/a.pdf': one,
    'known.pdf': known,
    'known again.pdf': known,
    ...Object.fromEntries(['inv-7', 'INV-7', 'Inv-7'].map(number => [`${number} x.pdf`, invoice({ 'Invoice number': number })])),
  })
  const scan = await scanned({ saved: new Set([hash(known)]) })
  const { READ, DUPLICATE, ALREADY_SAVED, NUMBER_CONFLICT } = scan.page(0).counts
  assert.deepEqual([READ, DUPLICATE, ALREADY_SAVED, NUMBER_CONFLICT], [1, 1, 2, 3])
  assert.equal([...scan.invoiceCandidates()].length, 4)

  const row = scan.page(0).rows.find(({ status }) => status === 'READ')
  const item = scan.item(row?.id ?? '')
  assert.equal(item?.preview.fields.totalPence.value, 12_000)
  const digest = item?.digest ?? ''
  scan.markSaved([{ id: item?.id ?? '', digest }])
  const status = () => scan.page(0).rows.find(({ id }) => id === item?.id)?.status
  assert.deepEqual([status(), scan.reviewedDigest(item?.id ?? '')], ['ALREADY_SAVED', digest])
  assert.equal(scan.markUndone([digest]), false)
  assert.equal(status(), 'READ')
  assert.equal(scan.markUndone([hash(known)]), true) // nobody knows yet what it would be
  assert.equal(scan.page(0).counts.RESCAN_REQUIRED, 2)
})

test('a document that took too long is read again when somebody asks', async t => {
  const { scanned } = paper(t, { 'a.pdf': invoice() })
  const slow = await scanned({ parseText: () => Promise.resolve({ error: 'TIME_LIMIT' }) })
  assert.deepEqual(statuses(slow), { 'a.pdf': 'TIME_LIMIT' })
  await slow.close()
  assert.deepEqual(statuses(await scanned()), { 'a.pdf': 'READ' })
})

test('a thread that doesn’t come to an end is ended, and the next document is read', async () => {
  const hasty = textReader(0)
  assert.deepEqual(await hasty.read(new Uint8Array(invoice()), () => true), { error: 'TIME_LIMIT' })
  const reader = textReader()
  assert.deepEqual(await reader.read(new Uint8Array(5), () => true), { error: 'UNREADABLE' })
  const { result } = await reader.read(new Uint8Array(invoice()), () => true)
  assert.equal(result?.documentType, 'invoice')
  reader.close()
})

test('a scan ends with the session, with its folder, and when it is told to; what it found stays readable', async t => {
  const files = Object.fromEntries(Array.from({ length: 40 }, (_, i) => [`${i}.pdf`, invoice({ 'Invoice number': `${i}` })]))
  const { folder, begin } = paper(t, files)
  let isOpen = true
  const close = (scan: Scan) => scan.close()
  const cases: [status: string, stop: (scan: Scan) => unknown][] = [
    ['stopped', close],
    ['stopped', scan => scan.stop()],
    ['unavailable', () => (isOpen = false)],
    [
      'unavailable',
      () => {
        renameSync(folder, `${folder} 2`)
        mkdirSync(folder)
      },
    ],
  ]
  for (const [status, stop] of cases) {
    isOpen = true
    let files = 0
    const scan: Scan = begin({
      check: () => {
        if (!isOpen) throw new Error('Locked.')
      },
      parseText: async () => {
        if (++files === 24) stop(scan)
        return { error: 'PDF_TEXT_LIMIT' }
      },
    })
    await scan.finished
    assert.equal(scan.monitor().status, status)
    assert.ok(files < 40)
    if (stop !== close) assert.equal(scan.page(0).scanned, 16)
    await scan.close()
  }
  const whole = begin({}, '/')
  await whole.finished
  assert.deepEqual([whole.monitor().status, whole.page(0).scanned], ['unavailable', 0])
})

test('an archive by itself is scanned without being unpacked; one that changes gives nothing more', async t => {
  const { top, scanned } = paper(t)
  const file = join(top, 'old.zip')
  writeFileSync(file, zipSync({ 'a.pdf': invoice(), 'b.pdf': invoice({ 'Invoice number': '8' }), 'c.png': invoice() }))
  const scan = await scanned({ source: 'archive' }, file)
  assert.deepEqual([statuses(scan), scan.page(0).scanTotal], [{ 'a.pdf': 'READ', 'b.pdf': 'READ' }, 2])
  assert.equal(hash(await scan.read('a.pdf')), hash(invoice()))
  await scan.close()

  const changing = await scanned({ source: 'archive' }, file)
  utimesSync(file, 1, 1)
  await assert.rejects(changing.read('a.pdf'))
  await changing.close()
  rmSync(file)
  assert.equal((await scanned({ source: 'archive' }, file)).monitor().status, 'unavailable')
  writeFileSync(file, 'no archive at all')
  assert.equal((await scanned({ source: 'archive' }, file)).monitor().status, 'ARCHIVE_UNREADABLE')
})

test('a document in an archive of the folder is read out of the very archive that was scanned', async t => {
  const { put, scanned } = paper(t, { 'old.zip': zipSync({ 'a.pdf': invoice() }) })
  const scan = await scanned()
  const item = scan.item(scan.page(0).rows[0]?.id ?? '')
  const read = () => scan.read(item?.relative ?? '', item?.member)
  assert.equal(hash(await read()), item?.digest)
  put('old.zip', zipSync({ 'a.pdf': invoice({ Total: '£9.00' }) }))
  await assert.rejects(read(), { code: 'FOLDER_FILE_CHANGED' })
  await assert.rejects(scan.read('../business.flvault'), { code: 'UNREADABLE' })
})

test('new files in a watched folder are noticed, and only they are read', { timeout: 20_000 }, async t => {
  const { put, scanned, texts } = paper(t, { 'a.pdf': invoice() })
  const changed = Promise.withResolvers<void>()
  const scan = await scanned({ watch: true, onChange: changed.resolve })
  await setTimeout(100)
  put('b.pdf', invoice({ 'Invoice number': '8' }))
  await changed.promise
  const { watching, changedOnDisk } = scan.monitor()
  assert.deepEqual([watching, changedOnDisk, [...(scan.changedFiles() ?? [])]], [true, true, ['b.pdf']])
  await scan.close()
  texts.read = 0
  const next = await scanned({ background: true, changedFiles: scan.changedFiles() })
  assert.deepEqual([texts.read, statuses(next)], [1, { 'a.pdf': 'READ', 'b.pdf': 'READ' }])
})

test('nothing of the documents or their names is readable beside the vault, and a damaged database begins anew', async t => {
  const { top, scanned } = paper(t, { 'Jane Moor.pdf': invoice() })
  const scan = await scanned()
  await scan.close()
  const files = readdirSync(top).filter(name => name.startsWith('business'))
  assert.equal(files.length, 1)
  const file = join(top, files[0] ?? '')
  assert.doesNotMatch(readFileSync(file, 'latin1'), /Moor|Leeds|Paper/)
  const onePageLost = readFileSync(file).fill(0, 8192, 12_288)
  for (const damaged of [onePageLost, Buffer.alloc(9000, 'x')]) {
    writeFileSync(file, damaged)
    const next = await scanned()
    assert.deepEqual(statuses(next), { 'Jane Moor.pdf': 'READ' })
    await next.close()
  }
})
