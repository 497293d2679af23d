import assert from 'node:assert/strict'
import { test } from 'node:test'
import { zstdCompressSync, zstdDecompressSync } from 'node:zlib'
import { run } from '../../request.ts'
import { user } from '../../main/fake.ts'
import { rules } from '../../main/record-modules.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { append } from './any-words.fake.ts'
import { clearView, importVerified, page, select, verify, view } from './audit.ts'
import { continueWith, entriesOf, packOlder, packsOf, prove } from './packed.ts'

const ENTRIES = 2700

/** The same log twice: as it was written, and with its older part packed. */
function logs(): [BusinessRecords, BusinessRecords] {
  const records = rules.migrate(rules.initial())
  const people = [user('Owner'), user('Admin'), { ...user('Owner'), name: 'Renamed' }]
  for (let i = 0; i < ENTRIES; i++) {
    run(people[Math.floor((i / ENTRIES) * 3)], 1, () =>
      append(records, `Entry ${i}`, { entityType: i % 7 ? 'client' : 'tax', reason: '"a" } ,\n{' }),
    )
  }
  const packed = { ...records, activity: [...records.activity] }
  // The link to the packed part hangs on an entry that both would share.
  const whole = structuredClone(records)
  packOlder(packed)
  return [whole, packed]
}

test('a packed log reads like any other, in whatever way it is asked', () => {
  const [whole, packed] = logs()
  assert.ok(packed.activity.length < 1500 && packsOf(packed.activity).length > 2)
  verify(packed)
  const markers = [
    clearView({ ...whole, activity: whole.activity.slice(600) }, user()),
    clearView({ ...whole, activity: whole.activity.slice(1900) }, user()),
  ]
  for (const marker of [undefined, ...markers]) {
    for (const filter of [
      {},
      { offset: 990, limit: 30 },
      { offset: 2690 },
      { kind: 'tax', offset: 300 },
      { query: 'entry 12', limit: 100 },
      { userId: 'admin' },
    ]) {
      const options = marker ? { visibleOnly: true, marker } : {}
      assert.deepEqual(page(packed, filter, options), page(whole, filter, options), JSON.stringify([filter, marker]))
    }
    const counts = ({ count, hiddenCount, retainedTotal }: ReturnType<typeof view>) => [count, hiddenCount, retainedTotal]
    assert.deepEqual(counts(view(packed, marker)), counts(view(whole, marker)))
  }
  assert.deepEqual(select(packed, { kind: 'tax' }), select(whole, { kind: 'tax' }))
  for (const action of ['Entry 7', 'Entry 2690', 'Entry']) {
    assert.deepEqual([...entriesOf(packed.activity, action)], [...entriesOf(whole.activity, action)], action)
  }
  assert.throws(() => view(packed, { version: 1, sequence: 3, hash: 'a'.repeat(64) }), { code: 'HISTORY_VIEW_INVALID' })
})

test('an older copy brings only the entries that the log lacks', () => {
  const [whole, packed] = logs()
  const older = { ...packed, activity: [...packed.activity] }
  append(older, 'Only in the copy')
  append(packed, 'Since then')
  importVerified(packed, older, null, 'backup')
  assert.deepEqual(
    packed.activity.slice(0, 3).map(({ action, source }) => [action, source]),
    [
      ['Only in the copy', 'backup'],
      ['Since then', 'desktop'],
      [whole.activity[0]?.action, 'desktop'],
    ],
  )
  assert.equal(page(packed).total, ENTRIES + 2)
})

test('a packed entry that was changed, left out or put elsewhere is found', () => {
  const [, { activity }] = logs()
  const packs = packsOf(activity)
  const [first, second] = packs
  assert.ok(first && second)
  const edited = (change: (text: string) => string) => {
    const text = change(zstdDecompressSync(second.packed).toString())
    return { ...second, packed: zstdCompressSync(Buffer.from(text)) }
  }
  const lines = (change: (lines: string[]) => string[]) => edited(text => `[${change(text.slice(1, -1).split(',\n')).join(',\n')}]`)
  for (const wrong of [
    [first, edited(text => text.replace('Entry 7', 'Entry 8')), ...packs.slice(2)],
    [first, lines(all => all.toSpliced(9, 1)), ...packs.slice(2)],
    [first, lines(all => all.slice(0, -1)), ...packs.slice(2)],
    [first, ...packs.slice(2)],
    packs.slice(1),
    [second, first, ...packs.slice(2)],
  ]) {
    continueWith(activity, wrong)
    assert.throws(() => {
      verify({ activity } as BusinessRecords)
      prove(activity)
    }, /Financial history verification failed/)
  }
  continueWith(activity, [first, edited(text => text), ...packs.slice(2)])
  prove(activity)
})
