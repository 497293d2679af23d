import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { context } from '../request.ts'
import { tick } from './maintenance.ts'
import { program } from './program.fake.ts'

test('work in the background waits until nothing else is going on, and one failure doesn’t keep the rest from it', async t => {
  const errors = t.mock.method(console, 'error', () => {})
  const { state, open } = await program(t)
  await open()
  const done: unknown[] = []
  const jobs = [
    {
      work() {
        throw new Error('The server is gone.')
      },
      failure: 'Background maintenance paused.',
    },
    { work: () => done.push(context()?.user?.name), failure: '' },
  ]
  const { promise: busy, resolve: end } = Promise.withResolvers<void>()
  const saving = state.writes.run(() => busy)
  tick(state, jobs)
  end()
  await saving
  assert.deepEqual(done, [])
  tick(state, jobs)
  await nextTurn()
  assert.deepEqual(done, ['Owner'])
  assert.deepEqual(
    errors.mock.calls.map(call => call.arguments),
    [['Background maintenance paused.']],
  )
})
