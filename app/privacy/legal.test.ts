import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Metadata } from '../shared/installation.ts'
import type { User } from '../shared/records.ts'
import { accept, accepted, bundle, VERSION } from './legal.ts'

test('exactly the texts that were read are accepted', () => {
  const metadata: Metadata = { profiles: [], activeBusinessId: 'legacy' }
  const owner: User = { id: 'owner', name: 'Owner', role: 'Owner', active: true, permissions: [] }
  const { version, hash, documents } = bundle()
  for (const { file, text } of documents) {
    assert.ok(text.includes(VERSION), `${file} names another version`)
  }
  for (const input of [
    { version, hash },
    { version, hash, confirm: 'true' },
    { version, hash: hash.replace(/^./, 'x'), confirm: true },
  ]) {
    assert.throws(() => accept(metadata, input, owner), /Read the current terms/)
  }
  assert.equal(accepted(metadata), false)
  const { userId, role } = accept(metadata, { version, hash, confirm: true }, owner)
  assert.deepEqual([accepted(metadata), userId, role], [true, 'owner', 'Owner'])
  // As after a change of the texts.
  assert.equal(accepted({ legalAcceptance: { ...metadata.legalAcceptance!, hash: 'older' } }), false)
})
