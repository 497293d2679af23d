import assert from 'node:assert/strict'
import { test } from 'node:test'
import { business } from '../main/sample.ts'
import type { Metadata } from '../shared/installation.ts'
import { requireReader } from './floors.ts'

test('an older version is refused as soon as something here is beyond it, and the next one isn’t', () => {
  const plain: Metadata = { profiles: [{ id: 'legacy', label: 'Example Ltd' }], activeBusinessId: 'legacy' }
  const moved = { ...plain, profiles: [{ id: 'legacy', label: 'Example Ltd', storageLocationId: 'drive' }] }
  const floors: [last: string, next: string, meta: Metadata, refusal: RegExp][] = [
    ['1.0.7', '1.0.40', moved, /chosen business storage folder/],
    ['1.0.39', '1.0.40', plain, /./],
    ['1.0.48', '1.0.49', { ...plain, historicalReceivablesReader: true }, /./],
    ['1.0.56', '1.0.57', { ...plain, historicalUnknownBalanceReader: true }, /1\.0\.57 or newer/],
    ['1.0.77', '1.0.78', { ...plain, blocksReader: true }, /1\.0\.78 or newer/],
  ]
  for (const [last, next, meta, refusal] of floors) {
    const check = (version: string) => requireReader(version, meta, business(), '/nowhere')
    assert.throws(() => check(last), refusal, last)
    check(next)
  }
})
