import assert from 'node:assert/strict'
import { test } from 'node:test'
import { actor } from '../request.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { type FakeMain, fakeMain, user } from './fake.ts'

type Change = Pick<Handlers, 'record-change'>

/** Names the business after whoever asks, as soon as they have chosen a file. */
const handlers = (main: FakeMain): Change => ({
  async 'record-change'() {
    const copy = main.copy()
    await main.openFile({})
    copy.company.name = String(actor().name)
    return main.commit(copy)
  },
})

test('a handler runs as the signed-in user, in the queue, and saves its copy', async () => {
  const main = fakeMain({ user: user('Manager', { name: 'Ann' }) })
  assert.equal((await main.call(handlers(main), 'record-change', 'company')).data.company.name, 'Ann')
  assert.equal(main.records.company.name, 'Ann')
  assert.equal(main.saves, 1)
})

test('work that would be lost or land in another session is refused', async () => {
  const main = fakeMain()
  const before = main.records
  main.next('openFile', () => {
    main.lock()
    main.login()
    return { canceled: false, filePaths: ['photo.jpg'] }
  })
  await assert.rejects(main.call(handlers(main), 'record-change', 'company'), /^Error: Session changed while choosing a file/)

  const early = main.copy()
  await main.transaction(() => main.commit(main.copy()))
  await assert.rejects(
    main.transaction(() => main.commit(early)),
    /saved meanwhile/,
  )
  assert.deepEqual(main.records, before)
  assert.throws(() => (main.records.company.name = 'Changed in place'), TypeError)
})
