import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeMain, user } from '../main/fake.ts'
import { business } from '../main/sample.fake.ts'
import { append } from '../records/activity/any-words.fake.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { fakeHost } from '../host/fake.ts'
import { join } from './join.ts'

function office(entries = 3) {
  const records = business()
  for (let i = 1; i <= entries; i++) append(records, `Entry ${i}`, { entityType: i % 2 ? 'client' : 'document' })
  const main = fakeMain({ records })
  const handlers = join(main, fakeHost()) as Handlers
  const page = (input: object = {}) => main.call(handlers, 'history-page', { limit: 50, ...input })
  const clear = (input: object = {}) => main.call(handlers, 'history-clear-view', { confirm: true, password: main.password, ...input })
  return { main, handlers, page, clear }
}

test('a cleared list shows only what comes after; everything is still there', async () => {
  const { main, page, clear } = office()
  assert.deepEqual([(await page()).total, (await page()).hiddenCount], [3, 0])
  assert.equal((await clear()).clearedCount, 3)
  assert.deepEqual([(await page()).total, (await page({ includeRetained: true })).total], [0, 3])
  assert.equal(main.saves, 0)
  main.login({ records: business() })
  const { includeRetained, viewNeedsReview, total } = await page()
  assert.deepEqual([includeRetained, viewNeedsReview, total], [true, true, 0], 'of another history, everything is shown')
})

test('the history finds what somebody reads there, in any language, and its export too', async () => {
  for (const [language, seen] of [
    ['en', 'Settings · changed'],
    ['de', 'geändert'],
  ] as const) {
    const records = business()
    append(records, 'Saved client')
    append(records, 'Updated background and lock preferences')
    const main = fakeMain({ records, language })
    const handlers = join(main, fakeHost()) as Handlers
    const { rows } = await main.call(handlers, 'history-page', { query: seen })
    assert.deepEqual(
      rows.map(({ action }) => action),
      ['Updated background and lock preferences'],
    )
    main.next('saveFile', { canceled: false, filePath: '/home/ann/history.json' })
    assert.equal(await main.call(handlers, 'history-export', { query: seen, password: main.password }), 1)
  }
})

test('only the Owner clears the list, and says so', async () => {
  const { main, page, clear } = office()
  await assert.rejects(page({ includeRetained: 'true' }), /^Error: Choose a valid history view\.$/)
  for (const input of [{ confirm: 'yes' }, { more: 1 }]) {
    await assert.rejects(clear(input), { code: 'HISTORY_VIEW_CONFIRMATION' })
  }
  await assert.rejects(clear({ password: 5 }), /Password verification failed/)
  main.login({ user: user('Admin') })
  await assert.rejects(clear(), { code: 'HISTORY_VIEW_OWNER_REQUIRED' })
  assert.equal(main.profile.historyView, undefined)
})

test('an export holds every entry that was searched for, also those no longer shown', async () => {
  const { main, handlers, clear } = office(2000)
  await clear()
  const save = (input: object) => main.call(handlers, 'history-export', { password: main.password, ...input })
  assert.equal(await save({}), false)
  assert.equal(main.files.size, 0)
  main.next('saveFile', { canceled: false, filePath: '/home/ann/history.json' })
  assert.equal(await save({ query: 'entry 1', offset: 50, limit: 1 }), 1111)
  const text = String(main.files.get('/home/ann/history.json'))
  const { events, ...about } = JSON.parse(text) as Record<string, unknown> & { events: object[] }
  assert.equal(text, JSON.stringify({ ...about, events }, null, 2))
  assert.deepEqual([events.length, about['business'], about['chainVerified']], [1111, 'Hill Plumbing Ltd', true])
  assert.equal(main.records.activity[0]?.action, 'Exported history.json')
})
