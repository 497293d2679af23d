import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeMain, user } from '../main/fake.ts'
import { business, last, setDay } from '../main/sample.fake.ts'
import { join } from './join.ts'
import * as notebook from './notebook.ts'

const host = {} as Parameters<typeof join>[1]
const staff = user('Staff')
const reminder = { kind: 'reminder', text: 'Call the roofer', due: '2026-10-15T09:00' }

function notes() {
  const records = business()
  return { records, save: (input: object, who = staff) => notebook.save(records, input, who) }
}

test('a reminder is missed from its London time until somebody deals with it', () => {
  const { records, save } = notes()
  const { id, due } = save(reminder)
  assert.equal(due, '2026-10-15T08:00:00.000Z')
  const act = (action: string, more: object = {}) => notebook.action(records, { id, action, ...more }, staff)
  const isMissed = () => notebook.missed(records, staff).length > 0
  assert.ok(isMissed())
  assert.equal(notebook.missed(records, user()).length, 0, 'others are not reminded')
  act('dismiss')
  save({ ...reminder, id, text: 'Call the roofer again' })
  assert.ok(!isMissed(), 'it stays put away')
  save({ ...reminder, id, due: '2026-10-15T10:00' })
  assert.ok(isMissed(), 'at another time it is due again')
  assert.throws(() => act('snooze', { minutes: 30 }), /Choose 10 minutes/)
  act('snooze', { minutes: 60 })
  assert.ok(!isMissed())
  setDay('2026-10-16')
  assert.ok(isMissed())
  act('complete')
  assert.ok(!isMissed())
})

test('a note belongs to its writer, and links only to what they may see', () => {
  const { save, records } = notes()
  const { id } = save({ kind: 'note', text: ' x '.repeat(2000), shared: 'on' })
  assert.equal(last(records.notebook).text.length, 4000)
  assert.throws(() => save({ kind: 'note', text: 'mine now', id }, user('Manager')), /Only the author/)
  assert.equal(save({ kind: 'task', text: 'Order slates', id }, user()).authorId, 'staff')
  for (const link of [
    { linkType: 'invoice', linkId: 'any' },
    { linkType: 'general', linkId: 'acme' },
    { linkType: 'client', linkId: 'gone' },
  ]) {
    assert.throws(() => save({ kind: 'note', text: 'x', ...link }), /accessible linked record/)
  }
  assert.equal(save({ kind: 'note', text: 'x', linkType: 'client', linkId: 'acme' }).linkId, 'acme')
  assert.throws(() => save({ kind: 'note', text: ' ' }), /Check note type/)
  assert.throws(() => notebook.action(records, { id, action: 'delete' }, user()), /Confirm note deletion/)
})

test('each missed reminder is told of once a session, without its text', async () => {
  const main = fakeMain({ records: business(), user: staff })
  const handlers = join(main, host) as Required<ReturnType<typeof join>>
  await main.call(handlers, 'notebook-save', reminder)
  const notices = () => main.calls.filter(([name]) => name === 'notice')
  for (let i = 0; i < 2; i++) await main.tick()
  assert.equal(notices().length, 1)
  assert.doesNotMatch(JSON.stringify(notices()), /roofer/)
  main.lock()
  main.login()
  await main.tick()
  assert.equal(notices().length, 2)
  const { profile } = main
  main.lock()
  main.login({ profile: { ...profile, status: 'archived' } })
  await main.tick()
  assert.equal(notices().length, 2, 'an archived business shows no notebook')
})
