import assert from 'node:assert/strict'
import { test } from 'node:test'
import { program } from '../program.fake.ts'

test('a business goes online by a plain choice only: whatever else is sent leaves it offline', async t => {
  const { ask, open } = await program(t)
  assert.equal((await open()).data.preferences.offline, true)
  for (const input of [{ offline: 'false' }, { offline: 0 }, { offline: false, background: true }, {}, null]) {
    await assert.rejects(ask('connection-mode-set', input), /Choose Online or Offline/)
  }
  assert.equal((await ask('public-state')).data.preferences.offline, true)
  assert.equal((await ask('connection-mode-set', { offline: false })).data.preferences.offline, false)
})
