import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import type { PublicState } from '../../shared/state.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { PASSWORD, program } from '../program.fake.ts'

test('a new password opens the business at once, and its key stays the same', async t => {
  const { state, ask, unlock, lock } = await program(t)
  await unlock()
  const change = (oldPassword: string, newPassword = 'new password') => ask('password-change', { oldPassword, newPassword })
  await assert.rejects(change('wrong one'), /^Error: Wrong password/)
  await assert.rejects(change(PASSWORD, 'abc'), /between 4 and 256/)
  const key = Buffer.from(state.session!.key)
  assert.deepEqual(await change(PASSWORD), { recoveryPending: false })
  assert.deepEqual([state.session?.db.activity[0]?.action, state.session?.key], ['Changed local user credential', key])
  await lock()
  await assert.rejects(unlock(), /Wrong password/)
  await (await program(t, state)).unlock('new password')
})

test('a new user gets in with a password, and no longer when access is taken', async t => {
  const { state, ask, open } = await program(t)
  await open()
  const anna = { name: 'Anna', role: 'Staff', password: 'anna’s own', actorPassword: PASSWORD }
  const { localUsers } = (await ask('local-user-save', anna)) as PublicState
  const id = localUsers[1]?.id
  const other = await program(t, state)
  const login = { userId: id, password: anna.password }
  await other.ask('vault-unlock', login)
  assert.equal((await other.ask('public-state')).currentUser.name, 'Anna')
  await assert.rejects(other.ask('local-user-save', anna), /do not have permission|Permission denied/)

  await ask('local-user-save', { ...anna, id, password: '', active: false })
  await assert.rejects((await program(t, state)).ask('vault-unlock', login), /Wrong password/)
  await assert.rejects(ask('local-user-save', { ...anna, actorPassword: 'a guess' }), /Password verification failed/)
})

test('whoever may have saved a recovery key is shut out with a new one', async t => {
  const { host, ask, open, choose } = await program(t)
  await open()
  const anna = { name: 'Anna', role: 'Admin', actorPassword: PASSWORD }
  const { localUsers } = (await ask('local-user-save', { ...anna, password: 'anna’s own' })) as PublicState
  const changes = {
    'the same': {},
    'another password': { password: 'a new one' },
    removed: { active: false },
    'back again': {},
    demoted: { role: 'Staff' },
  }
  const reminded = []
  for (const [name, change] of Object.entries(changes)) {
    choose('save', join(temporaryFolder(t), 'key.txt'))
    await ask('recovery-key-export')
    await ask('local-user-save', { ...anna, id: localUsers[1]?.id, ...change })
    if ((await ask('public-state')).recoveryPending) reminded.push(name)
  }
  assert.deepEqual(reminded, ['another password', 'removed', 'demoted'])
  const told = host.calls.filter(([name]) => name === 'showMessageBox')
  assert.deepEqual(
    [told.length, /Anna may have saved.*can read new records, too, until.*Backups made until now still open/.test(JSON.stringify(told))],
    [3, true],
  )

  choose('save', join(temporaryFolder(t), 'key.txt'))
  await ask('recovery-key-export')
  const own = { id: localUsers[0]?.id, name: 'Owner', role: 'Owner', password: 'a new one of mine', actorPassword: PASSWORD }
  await ask('local-user-save', own)
  assert.equal((await ask('public-state')).recoveryPending, false, 'his own new password shuts nobody out')
})
