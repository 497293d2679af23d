import assert from 'node:assert/strict'
import { test } from 'node:test'
import { context } from '../request.ts'
import { createMaintenance } from './maintenance.ts'
import { program } from './program.fake.ts'

test('work in the background waits until nothing else is going on, and one failure doesn’t keep the rest from it', async t => {
  const errors = t.mock.method(console, 'error', () => {})
  const { state, open } = await program(t)
  await open()
  const done: unknown[] = []
  const { every, tick, tickWhenFree } = createMaintenance(state)
  every(() => {
    throw new Error('The server is gone.')
  }, 'Background maintenance paused.')
  every(() => done.push(context()?.user?.name), '')

  const { promise: busy, resolve: end } = Promise.withResolvers<void>()
  const saving = state.writes.run(() => busy)
  await tick()
  assert.deepEqual(done, [])
  const later = tickWhenFree()
  end()
  await Promise.all([saving, later])
  assert.deepEqual(done, ['Owner'])
  assert.deepEqual(
    errors.mock.calls.map(call => call.arguments),
    [['Background maintenance paused.']],
  )
})

test('after a lock the rest is left out, and work that hangs keeps only its own session from its rounds', async t => {
  const { state, open, lock } = await program(t)
  await open()
  const done: string[] = []
  let { promise: server, resolve: answer } = Promise.withResolvers<void>()
  const { every, tick } = createMaintenance(state)
  every(() => server, '')
  every(() => done.push('second'), '')
  const hanging = tick()
  await tick()
  await lock()
  await open()
  server = Promise.resolve()
  await tick()
  assert.deepEqual(done, ['second'])
  answer()
  await hanging
  assert.deepEqual(done, ['second'])
})
