import assert from 'node:assert/strict'
import { test } from 'node:test'
import { actor } from '../request.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { fakeCarrier } from './carrier.fake.ts'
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

test('a subject that opens businesses finds other ones, keys and refusals as in the program', async () => {
  const main = fakeMain()
  const carrier = fakeCarrier(main)
  const { activeBusinessId: first } = main.metadata
  const key = Buffer.from(carrier.session.key)
  const enter = (with_: Buffer) => carrier.open({ key: () => ({ key: with_ }), signIn: () => user() })
  await assert.rejects(enter(key), /Lock before switching/)
  await main.transaction(() => {
    const copy = main.copy()
    copy.company.name = 'Hill Plumbing'
    return main.commit(copy)
  })
  await carrier.lock({ staysSignedIn: true })
  main.metadata.activeBusinessId = 'second'
  await carrier.begin({ signIn: () => user() })
  assert.equal(main.records.company.name, '')
  await carrier.lock()
  main.metadata.activeBusinessId = first
  await assert.rejects(enter(Buffer.alloc(32)), /unable to authenticate/)
  assert.equal((await enter(key)).data.company.name, 'Hill Plumbing')
})
