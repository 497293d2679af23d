import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { setClock } from '../shared/business-date.ts'
import { PASSWORD, program } from './program.fake.ts'

afterEach(() => setClock())

test('what was being written when the business locked by itself comes back to its writer only', async t => {
  t.mock.timers.enable({ apis: ['setInterval'] })
  const { state, window, ask, open } = await program(t)
  await open()
  await ask('local-user-save', { name: 'Anna', role: 'Staff', password: 'anna’s own', actorPassword: PASSWORD })
  const owner = state.session?.currentUserId
  const anna = state.session?.db.access.users.find(({ name }) => name === 'Anna')?.id

  const typed = '{"notes":"Priya’s \\"gate\\""}'
  const given: string[] = []
  window.evaluated = script => {
    if (script.includes('writing')) return typed
    if (script.includes('goOn')) given.push(script)
    return undefined
  }
  const tomorrow = Date.now() + 86_400_000
  setClock(() => tomorrow)
  t.mock.timers.tick(15_000)
  while (state.session) await nextTurn()

  await ask('vault-unlock', { password: 'anna’s own', userId: anna })
  await ask('session-lock')
  assert.deepEqual(given, [])
  for (const _ of [1, 2]) {
    await ask('vault-unlock', { password: PASSWORD, userId: owner })
    await ask('session-lock')
  }
  assert.deepEqual(given, [`globalThis.ZRNExit?.goOn?.(${JSON.stringify(typed)})`])
})
