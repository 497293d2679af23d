import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setImmediate } from 'node:timers/promises'
import { create } from './storage-queue.ts'

test('transactions run one by one, in the order of their requests, also after a failure', async () => {
  const queue = create()
  const seen: string[] = []
  const transaction = (name: string) => async () => {
    seen.push(`${name} starts, ${queue.pending} pending`)
    await setImmediate()
    seen.push(`${name} ends`)
    if (name === 'a') throw new Error('a failed')
    return name
  }
  const results = await Promise.allSettled([queue.run(transaction('a')), queue.run(transaction('b'))])
  assert.deepEqual(seen, ['a starts, 2 pending', 'a ends', 'b starts, 1 pending', 'b ends'])
  assert.deepEqual(
    results.map(result => (result.status === 'fulfilled' ? result.value : result.reason.message)),
    ['a failed', 'b'],
  )
  assert.equal(queue.pending, 0)
})

test('a transaction cannot wait for another one, only leave it behind', async () => {
  const queue = create()
  const seen: string[] = []
  let deferred: Promise<unknown> | undefined
  await queue.run(async () => {
    await assert.rejects(
      queue.run(() => seen.push('nested')),
      { message: /^Nested write queue request/ },
    )
    assert.equal(queue.pending, 1)
    deferred = queue.run(() => seen.push('deferred'), { defer: true })
    await setImmediate()
    seen.push('first ends')
  })
  await deferred
  assert.deepEqual(seen, ['first ends', 'deferred'])
})

test('what a transaction left running does not own the next one', async () => {
  const queue = create()
  const second = Promise.withResolvers<void>()
  let late: Promise<boolean> | undefined
  await queue.run(async () => {
    await setImmediate()
    assert.ok(queue.owns())
    late = second.promise.then(queue.owns)
  })
  await queue.run(async () => {
    second.resolve()
    assert.equal(await late, false)
    assert.ok(queue.owns())
  })
  assert.equal(queue.owns(), false)
})

test('only the running transaction pauses on a file dialog, until the dialog ends in whichever way', async () => {
  const queue = create()
  const message = 'A native file dialog must belong to the active write transaction.'
  await assert.rejects(
    queue.waitForUser(async () => 'file'),
    { message },
  )
  await queue.run(async () => {
    const dialog = queue.waitForUser(async () => {
      await setImmediate()
      throw new Error('closed')
    })
    assert.ok(queue.waitsForUser)
    await assert.rejects(dialog, { message: 'closed' })
    assert.equal(queue.waitsForUser, false)
    assert.equal(await queue.waitForUser(async () => 'file'), 'file')
  })
})

test('drain waits for what is queued, not for what comes later', async () => {
  const queue = create()
  const seen: string[] = []
  void queue.run(() => setImmediate().then(() => seen.push('a')))
  void queue.run(() => seen.push('b'))
  const drained = queue.drain()
  const later = queue.run(async () => {
    await setImmediate()
    seen.push('c')
  })
  await drained
  assert.deepEqual(seen, ['a', 'b'])
  await later
})
