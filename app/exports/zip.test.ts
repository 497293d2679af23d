import assert from 'node:assert/strict'
import { test } from 'node:test'
import { strFromU8, unzipSync } from 'fflate'
import { pack } from './zip.ts'

const file = (text: string) => new Uint8Array(Buffer.from(text))

test('an archive holds the files in their order, and the memory of neighbours stays', async () => {
  const pooled = Buffer.from('from the pool')
  const neighbour = Buffer.from('neighbour')
  const archive = await pack({ 'INV-00002.pdf': file('second'), 'receipts/Überweisung.txt': pooled, 'a.txt': file('first') }, { level: 6 })
  const entries = Object.entries(unzipSync(archive)).map(([name, bytes]) => [name, strFromU8(bytes)])
  assert.deepEqual(entries, [
    ['INV-00002.pdf', 'second'],
    ['receipts/Überweisung.txt', 'from the pool'],
    ['a.txt', 'first'],
  ])
  assert.equal(neighbour.toString(), 'neighbour')
})

test('limits hold to the byte, before any work', async () => {
  const files = () => ({ a: file('12'), b: file('34') })
  await pack(files(), { maxInputBytes: 4, maxEntries: 2 })
  await assert.rejects(pack(files(), { maxInputBytes: 3 }), /^Error: Archive exceeds the export size limit\.$/)
  await assert.rejects(pack(files(), { maxEntries: 1 }), /^Error: Archive has too many files\.$/)
})

test('one archive at a time; a cancelled one leaves the way free', async () => {
  const stop = new AbortController()
  const running = pack({ a: new Uint8Array(30_000_000) }, { signal: stop.signal })
  await assert.rejects(pack({ b: file('b') }), /^Error: Another archive export is running\./)
  stop.abort()
  await assert.rejects(running, { message: 'Archive export cancelled.', code: 'ABORT_ERR' })
  await assert.rejects(pack({ b: file('b') }, { signal: stop.signal }), { code: 'ABORT_ERR' })
  await pack({ b: file('b') })
})
