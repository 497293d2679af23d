import assert from 'node:assert/strict'
import { setTimeout as wait } from 'node:timers/promises'
import { test } from 'node:test'
import { fakeHost } from '../../host/fake.ts'
import { waiting } from './waiting.ts'

test('what takes long before the window comes is said, what is quick is not', async () => {
  const host = fakeHost()
  waiting(host, 'Soon done.', 20)()
  await wait(40)
  assert.equal(host.windows.length, 0)
  const end = waiting(host, 'Not < soon.', 1)
  await wait(20)
  const [window] = host.windows
  assert.ok(window?.visible)
  assert.match(JSON.stringify(window.page), /Not &lt; soon\./)
  end()
  assert.equal(window.alive, false)
})
