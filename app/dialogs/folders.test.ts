import assert from 'node:assert/strict'
import { spawnSync } from 'node:child_process'
import { chmodSync, mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { find, makeFolder, read } from './folders.ts'
import { trail, volumes } from './places.ts'

const root = mkdtempSync(join(tmpdir(), 'zrn-folders-'))
after(() => rmSync(root, { recursive: true }))
mkdirSync(join(root, 'Invoices'))
for (const name of ['a.pdf', 'b.csv', '.hidden', 'Invoices/1.pdf']) writeFileSync(join(root, name), 'text')
// Windows makes links for few people.
const hasLinks = process.platform !== 'win32'
symlinkSync(join(root, 'Invoices'), join(root, 'Latest'))
symlinkSync(join(root, 'gone'), join(root, 'broken.pdf'))

test('a folder shows files, folders and where links lead; hidden files and dead links are left out', { skip: !hasLinks }, async () => {
  const { entries } = await read(root)
  assert.deepEqual(entries.map(({ name, folder, size }) => `${name} ${folder ? 'folder' : size}`).toSorted(), [
    'Invoices folder',
    'Latest folder',
    'a.pdf 4',
    'b.csv 4',
  ])
  assert.equal((await read(join(root, 'gone'))).problem, 'This folder is no longer there.')
  assert.equal((await read(join(root, 'a.pdf'))).problem, 'This folder cannot be read.')
})

test('what is typed means a folder, a file, or a new file with its ending', async () => {
  const folder = root
  const before = readdirSync(root)
  for (const [what, typed, expected] of [
    ['open', 'a.pdf', { folder, name: 'a.pdf' }],
    ['open', ' a ', { folder, name: 'a.pdf' }],
    ['open', './Invoices/', { folder: join(root, 'Invoices') }],
    ['open', join(root, 'Latest/1.pdf'), { folder: join(root, 'Latest'), name: '1.pdf' }],
    ['open', 'c', { problem: 'There is no file or folder “{name}”.', name: 'c' }],
    ['folder', 'Invoices', { folder: join(root, 'Invoices') }],
    ['folder', 'a.pdf', { problem: 'There is no folder “{name}”.', name: 'a.pdf' }],
    ['save', 'new', { folder, name: 'new.pdf', exists: false }],
    ['save', 'new.', { folder, name: 'new.pdf', exists: false }],
    ['save', 'v1.2', { folder, name: 'v1.2.pdf', exists: false }],
    ['save', 'NEW.CSV', { folder, name: 'NEW.CSV', exists: false }],
    ['save', 'a', { folder, name: 'a.pdf', exists: true }],
    ['save', 'broken', { folder, name: 'broken.pdf', exists: true }],
    ['save', 'Invoices', { folder: join(root, 'Invoices') }],
    ['save', 'gone/new.pdf', { problem: 'There is no folder “{name}”.', name: join(root, 'gone') }],
    ['save', 'gone/', { problem: 'There is no folder “{name}”.', name: join(root, 'gone') }],
    ['save', 'x'.repeat(300), { problem: 'This name is too long.' }],
    ['save', 'a\0b', { problem: 'This name has characters that you cannot use in a file name.' }],
  ] as const) {
    if (!hasLinks && /Latest|broken/.test(typed)) continue
    assert.deepEqual(await find(what, root, typed, ['pdf', 'csv']), expected, `${what} "${typed}"`)
  }
  assert.deepEqual(readdirSync(root), before, 'nothing was written')
})

test('a new folder gets one name, in this folder', async () => {
  assert.deepEqual(await makeFolder(root, ' 2026 '), { folder: join(root, '2026') })
  assert.deepEqual(await makeFolder(root, '2026'), { problem: 'There is already a file or folder “{name}” here.', name: '2026' })
  assert.deepEqual(await makeFolder(root, 'x'.repeat(300)), { problem: 'This name is too long.' })
  for (const name of ['a/b', '..', '/tmp/x'])
    assert.deepEqual(await makeFolder(root, name), { problem: 'This name has characters that you cannot use in a file name.' }, name)
})

test('folders that belong to somebody else are named as such', { skip: process.platform === 'win32' && 'has other rights' }, () => {
  const folder = join(root, 'Invoices')
  const script = `const { find, read } = await import('${import.meta.resolve('./folders.ts')}')
    const folder = ${JSON.stringify(folder)}
    console.log(JSON.stringify([await read(folder), await find('save', folder, 'new', [])].map(({ problem }) => problem)))`
  // Root opens every folder, unless it gives that right away.
  const asUser = process.getuid?.() === 0 ? ['setpriv', '--bounding-set=-dac_override,-dac_read_search'] : []
  const [program = '', ...words] = [...asUser, process.execPath, '--input-type=module', '--eval', script]
  chmodSync(folder, 0)
  const { stdout, stderr } = spawnSync(program, words, { encoding: 'utf8' })
  chmodSync(folder, 0o700)
  assert.ok(stdout, stderr)
  assert.deepEqual(JSON.parse(stdout), [
    'You do not have permission to open this folder.',
    'You do not have permission to save in this folder.',
  ])
})

test('the way to a folder begins at its drive, or at the home folder', () => {
  const mounts = ['/', '/proc', '/media/eva/MY\\040STICK', '/mnt', '/run/media/eva/Photos', '/run/user/1000'].map(
    path => `36 35 98:0 / ${path} rw - ext4 /dev/sdb1 rw`,
  )
  const drives = volumes(mounts.join('\n'))
  assert.deepEqual(
    drives.map(({ name }) => name),
    ['MY STICK', 'mnt', 'Photos'],
  )
  const places = [
    { kind: 'home', name: 'eva', path: '/home/eva' },
    { kind: 'documents', name: 'Dokumente', path: '/home/eva/Dokumente' },
    { kind: 'computer', name: '/', path: '/' },
    ...drives,
  ] as const
  const way = (path: string) => trail(path, places).map(({ kind, name }) => (kind === 'folder' ? name : kind))
  assert.deepEqual(way('/home/eva/Dokumente/2026'), ['home', 'documents', '2026'])
  assert.deepEqual(way('/home/evan'), ['computer', 'home', 'evan'])
  assert.deepEqual(way('/media/eva/MY STICK/Travel'), ['drive', 'Travel'])
  assert.deepEqual(way('/'), ['computer'])
})
