import assert from 'node:assert/strict'
import type { readFileSync } from 'node:fs'
import { test } from 'node:test'
import { wordsFor } from '../shared/system-errors.ts'
import { inThread } from './thread.ts'
import type * as work from './thread.fake.ts'

const module = new URL('./thread.fake.ts', import.meta.url)
const TOO_MUCH = { message: 'This file is too complicated to read. Export it again, as CSV if you can.' }

test('a thread answers, tells how far it is, and refuses in words that can be translated', async () => {
  const told: unknown[] = []
  const bytes = Uint8Array.of(1, 2)
  assert.deepEqual([...(await inThread<typeof work.double>(module, 'double', [bytes], { progress: value => told.push(value) }))], [2, 4])
  assert.deepEqual([told, [...bytes]], [['half way'], [1, 2]])
  await assert.rejects(inThread<typeof work.refuse>(module, 'refuse', []), {
    message: 'The file has a malformed quote on line 7.',
    template: 'The file has a malformed quote on line {line}.',
    values: { line: 7 },
  })
  const missing = inThread<typeof readFileSync>(new URL('node:fs'), 'readFileSync', [`${import.meta.filename}.gone`, {}])
  assert.equal(await missing.catch(wordsFor), 'A file or folder is missing. If it is on another drive, connect that drive and try again.')
})

test('work that never ends, takes all memory or is no longer wanted ends with its thread', async () => {
  await assert.rejects(inThread<typeof work.endless>(module, 'endless', [], { seconds: 1 }), TOO_MUCH)
  await assert.rejects(inThread<typeof work.greedy>(module, 'greedy', [], { memory: 64 }), TOO_MUCH)
  await assert.rejects(inThread<typeof work.unpacking>(module, 'unpacking', [], { memory: 200 }), TOO_MUCH)
  const stop = new AbortController()
  setTimeout(() => stop.abort(new Error('Locked.')), 300)
  await assert.rejects(inThread<typeof work.endless>(module, 'endless', [], { signal: stop.signal }), { message: 'Locked.' })
})
