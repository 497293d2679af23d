import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { test } from 'node:test'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { countIn } from './memory.fake.ts'

for (const [kind, when] of Object.entries({
  store: 'after a lock, with a store of receipts',
  file: 'after a lock, with one file',
  refused: 'after a recovery that was refused',
  cancelled: 'after somebody has chosen no copy to recover',
})) {
  test(`no record can be read in the program’s memory ${when}`, {
    skip: process.platform !== 'linux',
  }, async t => {
    const folder = join(temporaryFolder(t), 'data')
    // As people start it, whatever the tests have set.
    const { MALLOC_TRIM_THRESHOLD_: _, GLIBC_TUNABLES: __, ...env } = process.env
    const words = [join(import.meta.dirname, '../../../tools/run.js'), 'app/main/session/locked.fake.ts', folder, kind]
    const start = () => spawn(process.execPath, words, { env, stdio: ['ignore', 'pipe', 'inherit'] })
    assert.deepEqual(await once(start(), 'exit'), [0, null])
    const program = start()
    t.after(() => program.kill())
    await once(program.stdout, 'data')
    assert.equal(countIn(program.pid, '"name":"Zq7Canary '), 0)
  })
}
