import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setImmediate, setTimeout } from 'node:timers/promises'
import { inspect } from 'node:util'
import { actor, context, run } from './request.ts'
import type { User } from './shared/records.ts'

const user = (id: string): User => ({ id, name: `User ${id}`, role: 'Owner', active: true, permissions: [] })

test('requests that run side by side each keep their own user through their waits', async () => {
  const seen: string[] = []
  const ask = (id: string, wait: number) =>
    run(user(id), 1, async () => {
      await setTimeout(wait)
      seen.push(`${id}: ${actor().userId}`)
      await run(user('inner'), 1, () => setImmediate())
      seen.push(`${id}: ${actor().userId}`)
    })
  await Promise.all([ask('a', 5), ask('b', 1)])
  assert.deepEqual(seen.toSorted(), ['a: a', 'a: a', 'b: b', 'b: b'])
  assert.equal(context(), undefined)
  assert.deepEqual(actor(), { userId: 'system', role: 'System' })
})

test('neither printing nor storing the context shows the arguments', () => {
  run(
    user('a'),
    7,
    () => {
      assert.deepEqual(context()?.request?.args, ['secret'])
      assert.doesNotMatch(inspect(context(), { depth: 9 }) + JSON.stringify(context()), /secret/)
    },
    { channel: 'session-unlock', args: ['secret'] },
  )
})
