import assert from 'node:assert/strict'
import { test } from 'node:test'
import { program } from '../main/program.fake.ts'
import { business } from '../main/sample.fake.ts'
import { setClock } from '../shared/business-date.ts'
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

test('nobody goes back to a version that can’t read a reversed wage, whichever business is open', async t => {
  setClock(() => Date.parse('2026-10-15T12:00:00Z'))
  t.after(() => setClock())
  const { state, ask, open } = await program(t, { keepsOriginals: false })
  await open()
  const back = (version: string) => requireReader(version, state.meta, business(), state.folder)
  const { data } = await ask('record-change', 'worker', { name: 'Will', rate: '20' })
  const paid = { workerId: data.workers[0]?.id, amount: 400, date: '2026-10-10', method: 'bank', note: '' }
  const { workerPayments } = (await ask('record-change', 'worker-payment', paid)).data
  back('1.0.77')
  await ask('record-change', 'worker-payment-reverse', { id: workerPayments[0]?.id, reason: 'Mistyped', confirm: true })
  assert.throws(() => back('1.0.77'), /1\.0\.78 or newer/)
  back('1.0.78')
})
