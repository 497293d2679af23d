import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { closeSync, openSync, readFileSync, readSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { temporaryFolder } from '../../vault/folder.fake.ts'

const AT_ONCE = 2 ** 24

/** How often a text stands in the memory that a program writes to. */
function countIn(id: number | undefined, text: string): number {
  const memory = openSync(`/proc/${id}/mem`, 'r')
  const part = Buffer.alloc(AT_ONCE)
  let count = 0
  for (const line of readFileSync(`/proc/${id}/maps`, 'utf8').split('\n')) {
    const [from = 0, to = 0] = (/^([\da-f]+)-([\da-f]+) rw/.exec(line) ?? []).slice(1).map(place => Number.parseInt(place, 16))
    // What is only reserved is never read.
    const parts = to - from < 2 ** 32 ? Math.ceil((to - from) / AT_ONCE) : 0
    for (let n = 0; n < parts; n++) {
      part.fill(0)
      try {
        readSync(memory, part, 0, Math.min(AT_ONCE, to - from - n * AT_ONCE), from + n * AT_ONCE)
      } catch {
        // The system's own.
      }
      for (let i = part.indexOf(text); i >= 0; i = part.indexOf(text, i + 1)) count++
    }
  }
  closeSync(memory)
  return count
}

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
