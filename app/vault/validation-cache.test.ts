import assert from 'node:assert/strict'
import { test } from 'node:test'
import { create } from './validation-cache.ts'

test('bytes are checked once for each key, until 24 others were or everything is forgotten', () => {
  const cache = create()
  let checks = 0
  const verify = (bytes: string, key = 'key') => {
    const before = checks
    cache.verify(Buffer.from(bytes), Buffer.from(key), () => checks++)
    return checks > before
  }
  assert.deepEqual([verify('0'), verify('0'), verify('0', 'other'), verify('0', 'other')], [true, false, true, false])
  for (let i = 1; i < 24; i++) verify(String(i))
  // Having been asked for in between doesn't keep the oldest.
  assert.deepEqual([verify('0', 'other'), verify('0')], [false, true])
  cache.clear()
  assert.equal(verify('23'), true)
})

test('what failed its check is checked again', () => {
  const cache = create()
  const fail = () => {
    throw new Error('unsound')
  }
  for (let i = 0; i < 2; i++) assert.throws(() => cache.verify(Buffer.alloc(1), Buffer.alloc(1), fail), /unsound/)
})
