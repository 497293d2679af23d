import assert from 'node:assert/strict'
import { spawnSync } from 'node:child_process'
import { join } from 'node:path'
import { test } from 'node:test'

test('where the tests of the Windows program can’t run, CI fails', {
  skip: process.platform === 'win32' && 'they are of no use there',
}, () => {
  const run = (env: NodeJS.ProcessEnv) => {
    const { NODE_TEST_CONTEXT: _, CI: __, ...around } = process.env
    // Nothing is found there, and nothing installed.
    return spawnSync(process.execPath, [join(import.meta.dirname, 'test.ts'), 'windows'], {
      env: { ...around, PATH: '', ...env },
      encoding: 'utf8',
    })
  }
  const [byHand, inCI] = [run({}), run({ CI: 'true' })]
  assert.deepEqual([byHand.status, inCI.status], [0, 1])
  assert.match(inCI.stderr, /left out: wine is missing\. On Debian: sudo apt-get install/)
})
