import assert from 'node:assert/strict'
import { existsSync, linkSync, mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { type TestContext, test } from 'node:test'
import { lines } from '../../recognition/page.fake.ts'
import { reviewScannedDocument } from '../../recognition/review.ts'
import type { DocumentPreview } from '../../shared/document-preview.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { folderSetting } from './folder-setting.ts'
import { reviewCache } from './review-cache.ts'
import { kindOf } from '../../vault/own-names.ts'
import { openSidecar } from './sidecar.ts'

const isImport = (name: string) => kindOf([name]) === 'import'

const KEY = Buffer.alloc(32, 7)

function setting(t: TestContext, folder = temporaryFolder(t), key = KEY, user = 'u1') {
  const opened = folderSetting(join(folder, 'business.flvault'), key, user)
  t.after(() => opened.close())
  return { folder, sidecar: join(folder, `business.flvault.invoice-import-${Buffer.from(user).toString('hex')}`), ...opened }
}

test('the folder and its options are remembered for one user, and nobody reads them in the files', t => {
  const { folder, sidecar, read, options, write, archiveDirectory, rememberArchiveDirectory } = setting(t)
  assert.deepEqual([read(), options(), archiveDirectory()], [undefined, undefined, undefined])
  write('/home/jane/Invoices', { watch: false })
  write('/home/jane/Invoices', { watch: true })
  write('/home/jane/Old paper', { watch: false })
  rememberArchiveDirectory('/media/stick')
  assert.deepEqual(options(), { folder: '/home/jane/Old paper', watch: false, useOcr: false })
  assert.equal(archiveDirectory(), '/media/stick')

  assert.ok(readdirSync(folder).every(isImport), String(readdirSync(folder)))
  for (const name of readdirSync(folder)) assert.doesNotMatch(readFileSync(join(folder, name), 'latin1'), /jane|stick|paper/, name)
  assert.equal(setting(t, folder, KEY, 'u2').read(), undefined)
  const rekeyed = setting(t, folder, Buffer.alloc(32, 8))
  assert.deepEqual([rekeyed.read(), rekeyed.archiveDirectory()], [undefined, undefined])

  rmSync(`${sidecar}.sqlite`)
  assert.deepEqual(options(), { folder: '/home/jane/Old paper', watch: true, useOcr: false })
  writeFileSync(`${sidecar}.sqlite`, 'no database '.repeat(100))
  assert.deepEqual([options()?.folder, archiveDirectory()], ['/home/jane/Old paper', undefined])
  assert.throws(() => write('Invoices', { watch: true }), { message: 'Invalid import folder setting.' })
  writeFileSync(sidecar, Buffer.alloc(5000))
  assert.throws(read, { message: 'Invalid import folder setting.' })
})

test('a folder that could not be remembered leaves the old one with its own options', t => {
  const { sidecar, options, write } = setting(t)
  write('/old', { watch: true })
  mkdirSync(`${sidecar}.previous.tmp`)
  assert.throws(() => write('/new', { watch: false }))
  rmSync(`${sidecar}.previous.tmp`, { recursive: true })
  assert.deepEqual(options(), { folder: '/old', watch: true, useOcr: false })

  // The power went while its previous copy was kept.
  linkSync(sidecar, `${sidecar}.previous`)
  write('/new', { watch: false })
  assert.deepEqual(options(), { folder: '/new', watch: false, useOcr: false })
})

test('a link in the place of a file is refused before anything is written through it', t => {
  const { folder, sidecar, options, write, archiveDirectory, rememberArchiveDirectory } = setting(t)
  write('/old', { watch: true })
  const refused = { message: 'A linked import settings or cache file was refused.' }
  const all = [options, archiveDirectory, () => write('/new', { watch: true }), () => rememberArchiveDirectory('/x')]
  linkSync(`${sidecar}.sqlite`, join(folder, 'second name'))
  for (const work of all) assert.throws(work, refused)
  rmSync(join(folder, 'second name'))
  symlinkSync(join(folder, 'elsewhere'), `${sidecar}.sqlite-journal`)
  for (const work of all) assert.throws(work, refused)
  assert.equal(existsSync(join(folder, 'elsewhere')), false)
})

test('what an earlier version read is used where today’s reading would find the same', t => {
  const db = new DatabaseSync(':memory:')
  t.after(() => db.close())
  const sidecar = openSidecar('x', KEY, 'u1')
  const cache = reviewCache(db, sidecar)
  const preview = (...texts: string[]): DocumentPreview => {
    const review = reviewScannedDocument(lines(...texts))
    return { ...review, format: 'pdf', pages: 1, pagesWithoutText: [] }
  }
  const invoice = preview('Invoice', 'Invoice number: 5', 'Seller: Wren', 'Bill to: Jane Moor', 'Total £120.00')
  const receipt = preview('Receipt', 'Receipt number: 5', 'Total £120.00')
  const vat = preview('Receipt', 'Receipt number: 5', 'VAT £20.00', 'Total £120.00')
  const statement = preview('Statement of account')
  const cases: [version: number, DocumentPreview, isUsed: boolean][] = [
    [25, invoice, true],
    [24, invoice, false],
    [21, preview('Dear Jane'), false],
    [20, vat, true],
    [19, vat, false],
    [19, receipt, true],
    [17, statement, true],
    [16, statement, false],
    [13, receipt, true],
    [14, receipt, false],
  ]
  for (const [i, [version, preview, isUsed]] of cases.entries()) {
    const key = sidecar.name(`preview-v${version}`, 'text', String(i))
    db.prepare('INSERT INTO review_cache VALUES (?, ?)').run(key, sidecar.seal(JSON.stringify(preview), key))
    assert.deepEqual(cache.get(String(i)), isUsed ? preview : undefined, `${i}: version ${version}`)
  }

  const long = structuredClone(invoice)
  long.fields.reference.evidence = Array.from({ length: 9 }, () => ({ page: 1, text: 'x'.repeat(9000) }))
  cache.set('long', long)
  assert.deepEqual(
    cache.get('long')?.fields.reference.evidence,
    [long, long].map(() => ({ page: 1, text: 'x'.repeat(280) })),
  )
})
