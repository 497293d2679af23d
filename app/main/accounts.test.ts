import assert from 'node:assert/strict'
import { test } from 'node:test'
import { PASSWORD, startOn, temporaryFolder } from './disk.fake.ts'

test('a user’s new password opens the business at once, and older copies keep the old one', async t => {
  const folder = temporaryFolder(t)
  const main = startOn(folder)
  await main.unlock()
  await assert.rejects(main.call('password-change', { oldPassword: 'wrong one', newPassword: 'new password' }), /^Error: Wrong password/)
  await assert.rejects(main.call('password-change', { oldPassword: PASSWORD, newPassword: 'abc' }), /between 4 and 256/)
  const key = Buffer.from(main.state.session!.key)
  assert.deepEqual(await main.call('password-change', { oldPassword: PASSWORD, newPassword: 'new password' }), { recoveryPending: false })
  assert.deepEqual([main.records.activity[0]?.action, main.state.session?.key], ['Changed local user credential', key])
  main.lock()
  await assert.rejects(main.unlock(), /Wrong password/)
  await startOn(folder).unlock('new password')
})

test('a new user gets in with a password, and out again when access is taken', async t => {
  const folder = temporaryFolder(t)
  const main = startOn(folder)
  await main.unlock()
  const anna = { name: 'Anna', role: 'Staff', password: 'anna’s own', actorPassword: PASSWORD }
  await assert.rejects(main.call('local-user-save', { ...anna, actorPassword: 'a guess' }), /Password verification failed/)
  assert.equal(main.records.access.users.length, 1)
  await main.call('local-user-save', anna)
  const id = main.records.access.users[1]?.id
  const login = { userId: id, password: anna.password }
  const other = startOn(folder)
  await other.call('vault-unlock', login)
  assert.equal(other.user.name, 'Anna')
  await assert.rejects(other.call('local-user-save', anna), /Permission denied/)

  await main.call('local-user-save', { ...anna, id, password: '', active: false })
  await assert.rejects(startOn(folder).call('vault-unlock', login), /Wrong password/)
})
