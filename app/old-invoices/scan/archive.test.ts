import assert from 'node:assert/strict'
import { symlinkSync, truncateSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { type Zippable, zipSync } from 'fflate'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { openArchive } from './archive.ts'
import { installedArchiver } from './rar.ts'

const bytes = (text: string) => new Uint8Array(Buffer.from(text))

function archive(t: TestContext, content: Uint8Array, name = 'old.zip') {
  const file = join(temporaryFolder(t), name)
  writeFileSync(file, content)
  return file
}

/** Changes what the directory of an archive says of its entries. */
function claim(zip: Uint8Array, change: (entry: Buffer) => void) {
  const view = Buffer.from(zip)
  for (let at = view.indexOf('PK\x01\x02'); at >= 0; at = view.indexOf('PK\x01\x02', at + 1)) change(view.subarray(at))
  return view
}

test('documents are listed in their order and read whole, but for names that lead elsewhere or mean something to a program', async t => {
  const passedOver = ['../x.pdf', '/x.pdf', 'a/../x.pdf', 'a//x.pdf', 'notes.txt', `${'x'.repeat(500)}.pdf`]
  const refused = ['C:/x.pdf', '-x.pdf', '@x.pdf', 'x\n.pdf', 'invoice[1].pdf']
  const file = archive(
    t,
    zipSync({
      '2019\\b.PDF': bytes('second'),
      ...Object.fromEntries([...passedOver, ...refused].map(name => [name, bytes('no')])),
      'a.pdf': [bytes('first'), { level: 0 }],
      'photo.heic': bytes('a photo'),
      'empty.pdf': bytes(''),
      'long.pdf': new Uint8Array(20_000_001),
    }),
  )
  const { items, read, close } = await openArchive(file)
  assert.deepEqual(items, [
    { relative: '2019/b.PDF' },
    ...refused.map(relative => ({ relative, status: 'ARCHIVE_NAME' })),
    { relative: 'a.pdf' },
    { relative: 'photo.heic', status: 'CONVERT_HEIC' },
    { relative: 'empty.pdf', status: 'FILE_SIZE' },
    { relative: 'long.pdf', status: 'FILE_SIZE' },
  ])
  const first = await read('2019/b.PDF')
  assert.equal(Buffer.from(first).toString(), 'second')
  first.fill(0)
  assert.equal(Buffer.from(await read('2019/b.PDF')).toString(), 'second')
  assert.equal(Buffer.from(await read('a.pdf')).toString(), 'first')
  for (const name of ['photo.heic', 'invoice[1].pdf']) await assert.rejects(read(name), { message: 'ARCHIVE_UNREADABLE' })
  close()
  await assert.rejects(read('a.pdf'), { message: 'ARCHIVE_UNREADABLE' })
})

test('names that Windows wrote in its old characters are read as they were', async t => {
  const zip = Buffer.from(zipSync({ 'a_500.pdf': bytes('owed') }))
  for (let at = zip.indexOf('_500'); at >= 0; at = zip.indexOf('_500')) zip[at] = 0x9c
  const { items, close } = await openArchive(archive(t, zip))
  assert.deepEqual(items, [{ relative: 'a£500.pdf' }])
  close()
})

const pdfs = (count: number): Zippable => Object.fromEntries(Array.from({ length: count }, (_, i) => [`${i}.pdf`, bytes('a')]))

const many = (count: number): Zippable => ({
  ...Object.fromEntries(Array.from({ length: count - 1 }, (_, i) => [`${i}.txt`, bytes('')])),
  'a.pdf': bytes('a'),
})

test('an archive that is damaged, hostile or too large is refused as a whole', async t => {
  const bomb = zipSync({ 'a.pdf': new Uint8Array(50_000_000) })
  const sound = zipSync({ 'a.pdf': bytes('an invoice of some length') })
  const cases: [name: string, content: Uint8Array, code: string][] = [
    ['two names that Windows takes for one', zipSync({ 'Old/A.pdf': bytes('1'), 'old/a.pdf': bytes('2') }), 'ARCHIVE_UNREADABLE'],
    ['says that it is small, and is not', claim(bomb, entry => entry.writeUInt32LE(100, 24)), 'ARCHIVE_UNREADABLE'],
    ['shorter than it says', claim(sound, entry => entry.writeUInt32LE(100, 24)), 'ARCHIVE_UNREADABLE'],
    ['encrypted', claim(sound, entry => entry.writeUInt16LE(1, 8)), 'ARCHIVE_UNREADABLE'],
    ['another compression', claim(sound, entry => entry.writeUInt16LE(12, 10)), 'ARCHIVE_UNREADABLE'],
    ['stored in two sizes', claim(sound, entry => entry.writeUInt16LE(0, 10)), 'ARCHIVE_UNREADABLE'],
    ['changed content', claim(sound, entry => entry.writeUInt32LE(1, 16)), 'ARCHIVE_UNREADABLE'],
    ['cut off', sound.subarray(0, -10), 'ARCHIVE_UNREADABLE'],
    ['no archive', bytes('an invoice, renamed'), 'ARCHIVE_UNREADABLE'],
    ['no documents', zipSync({ 'notes.txt': bytes('none'), '../a.pdf': bytes('out') }), 'ARCHIVE_EMPTY'],
    ['too much together', claim(zipSync(pdfs(13)), entry => entry.writeUInt32LE(20_000_000, 24)), 'ARCHIVE_LIMIT'],
    ['one entry too many', zipSync(many(5001)), 'ARCHIVE_LIMIT'],
    ['too little', bytes('PK'), 'ARCHIVE_LIMIT'],
  ]
  for (const [name, content, code] of cases) await assert.rejects(openArchive(archive(t, content)), { message: code }, name)
  ;(await openArchive(archive(t, zipSync(many(5000))))).close()

  const file = archive(t, sound)
  symlinkSync(file, `${file}.link.zip`)
  await assert.rejects(openArchive(`${file}.link.zip`), { message: 'ARCHIVE_LIMIT' })
  truncateSync(file, 128_000_001)
  await assert.rejects(openArchive(file), { message: 'ARCHIVE_LIMIT' })
  await assert.rejects(openArchive(archive(t, sound), AbortSignal.abort()), { message: 'ARCHIVE_UNREADABLE' })
})

test('an archive that changes while it is open gives nothing more', async t => {
  const file = archive(t, zipSync({ 'a.pdf': bytes('a') }))
  const { read, close } = await openArchive(file)
  utimesSync(file, 1, 1)
  await assert.rejects(read('a.pdf'), { message: 'The archive changed. Open the archive again.' })
  close()
})

// ---- RAR

const RAR5 = Buffer.from('526172211a0701000000', 'hex')

const entry = (path: string, facts: Record<string, string | number> = {}) => {
  const all = {
    Path: path,
    Folder: '-',
    Size: 7,
    Attributes: 'A',
    'Alternate Stream': '-',
    Encrypted: '-',
    'Split Before': '-',
    'Split After': '-',
    ...facts,
  }
  return Object.entries(all)
    .map(([name, value]) => `${name} = ${value}`)
    .join('\r\n')
}

/** A program that answers as the archiver does, and takes only what it should be asked. */
function archiver(t: TestContext, ...entries: string[]) {
  const file = join(temporaryFolder(t), 'archiver')
  const program = `#!${process.execPath}
const [command, ...given] = process.argv.slice(2)
const end = given.indexOf('--')
for (const needed of ['-tRar5', '-p-', '-spd', '-sccUTF-8']) if (!given.slice(0, end).includes(needed)) process.exit(7)
if (command === 'l') process.stdout.write(${JSON.stringify(`${entries.join('\r\n\r\n')}\r\n\r\n`)})
else if (given[end + 2] === 'Old\\\\a.pdf') process.stdout.write('invoice')
else if (given[end + 2] === 'short.pdf') process.stdout.write('inv')
else process.exit(2)
`
  writeFileSync(file, program, { mode: 0o755 })
  return file
}

test('RAR archives are read through the archiver', async t => {
  const program = archiver(
    t,
    entry('Old', { Folder: '+' }),
    entry('Old\\a.pdf'),
    entry('secret.txt', { Encrypted: '+' }),
    entry('link.pdf', { 'Symbolic Link': '/etc/passwd' }),
    entry('mode.pdf', { Mode: 'lrwxrwxrwx' }),
    entry('short.pdf'),
    entry('none.pdf', { Size: 0 }),
  )
  const { items, read, close } = await openArchive(archive(t, RAR5, 'old.RAR'), undefined, program)
  assert.deepEqual(items, [{ relative: 'Old/a.pdf' }, { relative: 'short.pdf' }, { relative: 'none.pdf', status: 'FILE_SIZE' }])
  assert.equal(Buffer.from(await read('Old/a.pdf')).toString(), 'invoice')
  await assert.rejects(read('short.pdf'), { message: 'ARCHIVE_UNREADABLE' })
  close()
})

test('a RAR archive that nobody can read here is told from one that is damaged', async t => {
  const rar = archive(t, RAR5, 'old.rar')
  await assert.rejects(openArchive(rar), { message: 'ARCHIVE_READER_REQUIRED' })
  await assert.rejects(openArchive(archive(t, bytes('a text, renamed'), 'old.rar')), { message: 'ARCHIVE_UNREADABLE' })
  const refused = [
    entry('a.pdf', { Encrypted: '+' }),
    entry('a.pdf', { 'Split After': '+' }),
    entry('a.pdf', { Size: '' }),
    'Path = a.pdf\r\nnonsense',
  ]
  for (const listed of refused) {
    await assert.rejects(openArchive(rar, undefined, archiver(t, listed)), { message: 'ARCHIVE_UNREADABLE' }, listed)
  }
  assert.equal(installedArchiver('linux', { ProgramFiles: 'C:\\Program Files' }), undefined)
  assert.equal(installedArchiver('win32', { ProgramFiles: 'Programs' }), undefined)
})
