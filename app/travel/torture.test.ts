// `SEED=… SECONDS=600 npm test -- app/travel/torture.test.ts` runs it longer, and prints what users were told.

import assert from 'node:assert/strict'
import { spawnSync } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { program } from '../main/program.fake.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'

const SECONDS = process.env['SECONDS'] ?? '3'

const mount = (folder: string) => `mount -t tmpfs -o size=80m tmpfs "$0/${folder}"`
const MOUNTED = `${mount('office')} && ${mount('drives')} && exec "$@"`

for (const [name, keepsOriginals] of [
  ['with its store of receipts', true],
  ['in one file', false],
] as const) {
  test(`a business ${name} travels while drives and computers fail: no receipt is lost, and the way home stays open`, {
    timeout: 1000 * Number(SECONDS) + 100_000,
  }, async t => {
    const { state, open } = await program(t, { keepsOriginals })
    await open()
    const [place, installed] = [temporaryFolder(t), temporaryFolder(t)]
    for (const folder of ['office', 'drives']) mkdirSync(join(place, folder))
    mkdirSync(join(installed, 'resources/1.0.0'), { recursive: true })
    for (const file of ['ZRNPane.exe', 'resources/1.0.0/program.mjs']) writeFileSync(join(installed, file), file)

    const [threads, worker] = ['../threads/here.fake.ts', '../main/trips-torture.fake.ts'].map(file => join(import.meta.dirname, file))
    const run = (mounted: string) =>
      ['--import', threads!, worker!, place, mounted, state.folder, installed, state.session!.key.toString('hex'), SECONDS] as const
    const options = { encoding: 'utf8' } as const
    let { status, stdout, stderr } = spawnSync('unshare', ['-rm', 'sh', '-c', MOUNTED, place, process.execPath, ...run('mounted')], options)
    // Where no drives can be made, folders are pulled out, and nothing fills up.
    if (status !== 0 && /^(unshare|mount|sh):/m.test(stderr ?? 'unshare:'))
      ({ status, stdout, stderr } = spawnSync(process.execPath, run(''), options))
    console.log(stdout.trim())
    assert.equal(status, 0, stderr)
  })
}
