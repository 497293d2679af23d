import assert from 'node:assert/strict'
import { test } from 'node:test'
import { today } from '../../shared/business-date.ts'
import { type SentState, unpack } from '../../shared/state-changes.ts'
import { program } from '../program.fake.ts'
import { last } from '../sample.fake.ts'
import { addReceipt, pdf } from '../receipts.fake.ts'

test('after the login the page gets what the home page names, then the rest', async t => {
  const { open, save, lock, ask } = await program(t)
  await open()
  await save(records => {
    const receipt = pdf()
    for (let i = 0; i < 250; i++) addReceipt(records, receipt)
    const { attachment: _, ...without } = last(records.expenses)
    records.expenses[240] = { ...without, id: 'without', date: today() }
  })
  await lock()

  const first = unpack((await ask('vault-unlock', { password: 'correct horse' })) as unknown as SentState, null)
  assert.ok(first.lists.unfinished)
  const shown = new Set(first.state.data.expenses.map(({ id }) => id))
  const named = first.state.data.actionCentre?.groups.receipts ?? []
  assert.deepEqual([named.length, named.every(id => shown.has(id)), shown.size], [1, true, 201])

  const rest = unpack((await ask('public-state', { pageState: first.lists.number })) as unknown as SentState, first.lists)
  assert.equal(rest.lists.unfinished, undefined)
  const whole = await ask('public-state')
  assert.deepEqual(JSON.parse(JSON.stringify(rest.state.data)), JSON.parse(JSON.stringify(whole.data)))
})
