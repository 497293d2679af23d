import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import { zstdCompressSync, zstdDecompressSync } from 'node:zlib'
import { append } from '../../records/activity/any-words.fake.ts'
import { continueWith, packOlder, packsOf } from '../../records/activity/packed.ts'
import { sealVault } from '../../vault/seal.ts'
import { createMainSide } from '../main-side.ts'
import { vault } from '../process.ts'
import { program } from '../program.fake.ts'
import { opening } from './opening.ts'

/** A program whose business a subject joins, before somebody opens it. */
async function joined(t: Parameters<typeof program>[0]) {
  const { host, state, open } = await program(t)
  await open()
  const side = createMainSide(host, state)
  const session = { ...state.session!, key: Buffer.from(state.session!.key) }
  const enter = () => state.writes.run(() => opening(side.main, state, side)(session))
  return { ...side, host, state, enter }
}

test('what a subject does when a business opens is done by the program, and stands in the first state', async t => {
  const errors = t.mock.method(console, 'error', () => {})
  const { main, enter } = await joined(t)
  main.onOpen(() => {
    throw new Error('The drive is gone.')
  })
  main.onOpen(() => {
    const copy = main.copy()
    append(copy, 'Messages need a look')
    main.commit(copy)
  })
  const { data } = await enter()
  const entry = data.activity.findLast(({ action }) => action === 'Messages need a look')
  assert.equal(entry?.actor?.role, 'System')
  assert.equal(errors.mock.callCount(), 1)
})

test('a business that is locked while it opens is shown to nobody', async t => {
  const { main, lock, state, enter } = await joined(t)
  main.onOpen(() => lock())
  await assert.rejects(enter(), /Session changed/)
  assert.equal(state.session, undefined)
})

test('a history that was tampered with closes the business again, and lets nobody change anything meanwhile', async t => {
  const { state, open } = await program(t)
  await open()
  assert.ok(state.session)
  const { db, salt, recovery } = state.session
  const key = Buffer.from(state.session.key)
  const records = { ...db, activity: [...db.activity] }
  for (let i = 0; i < 1600; i++) append(records, `Entry ${i}`)
  packOlder(records)
  const [first, ...packs] = packsOf(records.activity)
  assert.ok(first)
  const text = zstdDecompressSync(first.packed).toString().replace('Entry 7', 'Entry 8')
  continueWith(records.activity, [{ ...first, packed: zstdCompressSync(text) }, ...packs])
  writeFileSync(vault(state), sealVault(records, key, salt, recovery))

  const { host, state: next, unlock, save } = await program(t, state)
  await unlock()
  await assert.rejects(
    save(({ company }) => void (company.name = 'Changed')),
    /history verification failed/,
  )
  while (!host.calls.some(([name]) => name === 'showMessageBox')) await setTimeout(10)
  assert.equal(next.session, undefined)
})

test('services hear of Offline after it is saved, and one that fails leaves its part of the state empty', async t => {
  const errors = t.mock.method(console, 'error', () => {})
  const { main, enter } = await joined(t)
  await enter()
  const heard: [string, boolean][] = []
  main.onNetwork(() => {
    throw new Error('No answer.')
  })
  main.onNetwork(now => void heard.push([now, main.records.preferences.offline]))
  main.share('cloudStatus', () => {
    throw new Error('No answer.')
  })
  const set = (offline: boolean) =>
    main.transaction(() => {
      const copy = main.copy()
      copy.preferences.offline = offline
      return main.commit(copy)
    })
  const { cloudStatus } = await set(false)
  await set(false)
  await set(true)
  assert.equal(cloudStatus, null)
  assert.deepEqual(heard, [
    ['online', false],
    ['offline', true],
  ])
  assert.equal(errors.mock.callCount(), 2)
})
