import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type FakeMain, fakeMain, user } from '../main/fake.ts'
import { business, draft, setDay } from '../main/sample.fake.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { TrashAction } from '../shared/trash.ts'
import { join } from './join.ts'

function office() {
  const records = business()
  const { id } = draft(records)
  const main = fakeMain({ records })
  const handlers = join(main) as Handlers
  const act = async (action: TrashAction, password = main.password) => {
    const { fingerprint } = await main.call(handlers, 'document-delete-preview', { ids: [id], action })
    return main.call(handlers, 'document-delete-confirm', { ids: [id], action, fingerprint, confirm: true, password })
  }
  const setCleanup = async (enabled: boolean) => {
    const { fingerprint } = await main.call(handlers, 'trash-settings-preview', enabled)
    return main.call(handlers, 'trash-settings-save', { enabled, confirm: true, fingerprint })
  }
  return { main, act, setCleanup, handlers }
}
const actions = ({ records }: FakeMain) => records.activity.map(({ action }) => action)

test('deleting takes the password, and the log tells who deleted what', async () => {
  const { main, act } = office()
  await assert.rejects(act('trash', 'guess'), /^Error: Password verification failed/)
  assert.equal(main.saves, 0)
  assert.equal((await act('trash')).changed, 1)
  assert.deepEqual(actions(main), ['Deleted document', 'Documents trash'])
})

test('the program empties the trash itself only where it was asked to, and for somebody who may', async () => {
  const { main, act, setCleanup, handlers } = office()
  await act('trash')
  await setCleanup(true)
  const before = main.saves
  const left = async () => {
    await main.tick()
    return main.records.documents.length
  }
  assert.equal(await left(), 1)
  setDay('2026-12-01')
  main.writeRefusal = new Error('archived')
  assert.equal(await left(), 1)
  main.writeRefusal = undefined
  const { user: owner } = main
  main.login({ user: user('Staff') })
  assert.equal(await left(), 1)
  await assert.rejects(main.call(handlers, 'trash-settings-preview', false), { code: 'PERMISSION' })
  assert.equal(main.saves, before)

  main.login({ user: owner })
  assert.equal(await left(), 0)
  assert.deepEqual(actions(main).slice(0, 3).toSorted(), ['Automatic Trash cleanup', 'Deleted document', 'Documents purge'])
  await main.tick()
  assert.deepEqual([main.saves, main.calls.filter(([name]) => name === 'failed')], [before + 1, []])
})
