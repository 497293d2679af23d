import assert from 'node:assert/strict'
import { copyFileSync, cpSync, mkdirSync, readdirSync, renameSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { clientInput } from '../../records/clients/client-input.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { copiesIn } from '../../vault/backup-list.ts'
import { type Step, stepwise } from '../faults.fake.ts'
import { vault } from '../process.ts'
import { PASSWORD, program, saveKey } from '../program.fake.ts'
import { recordsIn } from '../saving/vault-file.ts'

/** A business whose vault of yesterday was brought back after the lock, with two clients less; and its backups on another drive. */
async function broughtBack(t: TestContext, keepsOriginals: boolean) {
  const desk = await program(t, { keepsOriginals })
  const { state, host, open, save, lock, choose, ask } = desk
  await open()
  const drive = temporaryFolder(t)
  mkdirSync(join(drive, 'copies'))
  choose('open', join(drive, 'copies'))
  await ask('backup-location-choose')
  const token = await saveKey(desk, join(drive, 'key.txt'))
  const add = (name: string) => save(({ clients }) => void clients.push(clientInput({ name })))
  await add('First')
  const key = Buffer.from(state.session!.key)
  const old = join(temporaryFolder(t), 'old')
  copyFileSync(vault(state), old)
  await add('Second')
  await add('Third')
  await lock()
  copyFileSync(old, vault(state))
  const [second = ''] = readdirSync(join(drive, 'copies'))
  const answer = (response: number) => host.next('showMessageBox', { response, checkboxChecked: false })
  const most = (folder: string) => Math.max(...copiesIn(folder).map(copy => recordsIn(copy, key)?.clients.length ?? 0))
  const places = [`${vault(state)}.backups`, join(drive, 'copies', second)]
  return { ...desk, answer, add, token, newestCopies: () => places.map(most) }
}

for (const keepsOriginals of [false, true]) {
  test(`an older vault, brought back while locked, is noticed, and ends no newer backup${keepsOriginals ? ', in a store' : ''}`, async t => {
    const { host, state, unlock, lock, add, answer, newestCopies } = await broughtBack(t, keepsOriginals)
    host.next('showMessageBox', () => Promise.reject(new Error('No window.')))
    await assert.rejects(unlock(), /No window/)
    assert.equal(state.originals, undefined)
    await assert.rejects(unlock(), /Nothing was opened/)
    const [, asked] = host.calls.findLast(([name]) => name === 'showMessageBox') ?? []
    assert.match(JSON.stringify(asked), /older than those last used on this computer.*everything up to \d+\s\w+\s20\d\d, \d\d:/)

    answer(1)
    await unlock()
    await lock()
    const restarted = await program(t, { folder: state.folder, keepsOriginals })
    await restarted.unlock()
    await restarted.lock()
    await unlock()
    await add('Another')
    await add('And another')
    assert.deepEqual(newestCopies(), [3, 3], 'the newest records are still in both places')
    await lock()
    // Copying the folder to another computer may give the copies times in any order.
    for (const copy of copiesIn(`${vault(state)}.backups`)) if (copy.includes('newer-')) utimesSync(copy, 2e9, 2e9)
    await unlock()
    assert.equal(state.session?.db.clients.length, 3, 'who has decided is not asked again')
  })
}

/** A synchronised folder has exchanged the open business and its backups for those from before its second client. */
async function exchanged(t: TestContext, keepsOriginals: boolean) {
  const desk = await program(t, { keepsOriginals })
  const { host, state, open, unlock, lock, save } = desk
  const add = (name: string) => save(({ clients }) => void clients.push(clientInput({ name })))
  await open()
  await add('First')
  await lock()
  const before = temporaryFolder(t)
  cpSync(state.folder, before, { recursive: true })
  await unlock()
  await add('Second')
  for (const name of readdirSync(state.folder).filter(name => name.startsWith('business.flvault'))) {
    rmSync(join(state.folder, name), { recursive: true })
    cpSync(join(before, name), join(state.folder, name), { recursive: true })
  }
  const answer = (response: number) => host.next('showMessageBox', { response, checkboxChecked: false })
  const asked = () => host.calls.filter(([name]) => name === 'showMessageBox').map(([, box]) => JSON.stringify(box))
  return { ...desk, add, answer, asked }
}

for (const [keepsOriginals, way] of [
  [false, 'a lock'],
  [true, 'another business'],
] as const) {
  test(`what was saved last is kept on ${way}, where a synchronised folder has exchanged vault and backups under the open business`, async t => {
    const { state, unlock, lock, ask, answer, asked } = await exchanged(t, keepsOriginals)
    if (way === 'a lock') await lock()
    else {
      await ask('business-create', { label: 'Two Ltd', businessType: 'limited' })
      assert.deepEqual(readdirSync(dirname(vault(state))), [], 'the new one gets nothing of it')
      await ask('business-switch', 'legacy')
    }
    answer(0)
    assert.equal((await unlock()).data.clients.length, 2)
    assert.match(asked().at(-1) ?? '', /not-saved-.*\.flvault/)
  })
}

for (const keepsOriginals of [false, true])
  test(`the change that could not be saved over another version is in the copy that the next login offers${keepsOriginals ? ', from a store' : ''}`, async t => {
    const { state, add, unlock, lock, answer } = await exchanged(t, keepsOriginals)
    await assert.rejects(add('Third'), /with your last change/)
    // The other computer has made a backup since.
    const [later = ''] = copiesIn(`${vault(state)}.backups`).filter(copy => !copy.includes('not-saved-'))
    utimesSync(later, Date.now() / 1000 + 1, Date.now() / 1000 + 1)
    await lock()
    answer(0)
    assert.equal((await unlock()).data.clients.length, 3)
  })

test('who has opened the older records is not asked again, although nothing was saved since', async t => {
  const { unlock, lock, answer, asked } = await exchanged(t, false)
  await lock()
  answer(1)
  for (const _ of ['asked', 'not asked']) {
    await unlock()
    await lock()
  }
  assert.equal(asked().length, 1)
})

test('the older records open also where the disk is full', async t => {
  const { unlock, lock, answer } = await exchanged(t, false)
  await lock()
  answer(1)
  const full: Step = (name, _, act) => {
    if (name === 'writeFileSync') throw Object.assign(new Error('ENOSPC'), { code: 'ENOSPC', syscall: 'write' })
    return act()
  }
  let clients = -1
  await stepwise(
    () => full,
    async () => (clients = (await unlock()).data.clients.length),
  )
  assert.equal(clients, 1)
})

test('of two versions in a synchronised folder, the own one is found under its new name, and the other one is not taken for newer', async t => {
  const { state, unlock, lock, add, answer, asked } = await exchanged(t, false)
  const file = vault(state)
  await lock()
  const [mine = ''] = copiesIn(`${file}.backups`)
  renameSync(mine, join(state.folder, 'business (conflicted copy of the desk).flvault'))
  answer(0)
  assert.equal((await unlock()).data.clients.length, 2)
  await lock()

  const laptop = await program(t, { folder: temporaryFolder(t), keepsOriginals: false })
  cpSync(file, vault(laptop.state))
  await laptop.unlock()
  await laptop.save(({ clients }) => void clients.pop())
  await laptop.lock()
  await unlock()
  await add('Third')
  await lock()
  copyFileSync(vault(laptop.state), join(`${file}.backups`, `not-saved-${Date.now() + 1000}-abcd.flvault`))
  assert.equal((await unlock()).data.clients.length, 3)
  assert.equal(asked().length, 1)
})

test('another computer’s version, which a synchronised folder keeps beside the vault, keeps nobody out who has a new password since', async t => {
  const desk = await program(t, { keepsOriginals: false })
  const { state, ask, open, lock, unlock, choose } = desk
  await open()
  await lock()
  const laptop = await program(t, { keepsOriginals: false })
  cpSync(vault(state), vault(laptop.state))
  await laptop.unlock()
  await laptop.save(({ clients }) => void clients.push(clientInput({ name: 'On the laptop' })))
  await laptop.lock()
  cpSync(vault(laptop.state), join(state.folder, 'business (1).flvault'))
  await unlock()
  await ask('password-change', { oldPassword: PASSWORD, newPassword: 'new password' })
  await lock()
  rmSync(vault(state))
  choose('open', copiesIn(`${vault(state)}.backups`)[0] ?? '')
  assert.equal((await ask('storage-recover', { password: 'new password', confirm: true }))?.data.clients.length, 0)
})

test('who has changed his password on the laptop gets in with it where its version has come, though the own one lies beside it', async t => {
  const desk = await program(t, { keepsOriginals: false })
  const { state, host, open, lock, unlock, save } = desk
  const add = (name: string) => (records: BusinessRecords) => void records.clients.push(clientInput({ name }))
  await open()
  await lock()
  const laptop = await program(t, { keepsOriginals: false })
  cpSync(vault(state), vault(laptop.state))
  await laptop.unlock()
  await laptop.ask('password-change', { oldPassword: PASSWORD, newPassword: 'new password' })
  await laptop.save(add('On the laptop'))
  await laptop.lock()
  await unlock()
  await save(add('Here'))
  await lock()
  renameSync(vault(state), join(state.folder, 'business (1).flvault'))
  cpSync(vault(laptop.state), vault(state))
  host.next('showMessageBox', { response: 0, checkboxChecked: false })
  assert.equal((await unlock('new password')).data.clients[0]?.name, 'On the laptop')
})

for (const settings of ['know more', 'went back too'])
  test(`the newest copy comes back in one step where the settings ${settings}`, async t => {
    const { state, unlock, lock, answer } = await broughtBack(t, true)
    if (settings !== 'know more') delete state.meta.newest
    answer(0)
    const { data } = await unlock()
    assert.deepEqual(
      data.clients.map(({ name }) => name),
      ['First', 'Second', 'Third'],
    )
    await lock()
    await unlock()
    assert.equal(state.session?.db.clients.length, 3)
  })

for (const keepsOriginals of [false, true]) {
  test(`who comes with the recovery key is asked before the older vault gets a new key${keepsOriginals ? ', in a store' : ''}`, async t => {
    const { state, ask, unlock, lock, answer, token } = await broughtBack(t, keepsOriginals)
    answer(0)
    await ask('recovery-login-reset', { token, newPassword: 'quite another', confirmResetUsers: true })
    assert.equal(state.session?.db.clients.length, 3)
    await lock()
    await unlock('quite another')
    assert.equal(state.session?.db.clients.length, 3)
  })
}

/** Since the vault was copied that is put back here, Anna was shut out, and the Owner has another password. */
async function peopleChanged(t: TestContext) {
  const desk = await program(t)
  const { state, host, ask, open, lock } = desk
  await open()
  for (const name of ['Anna', 'Ben'])
    await ask('local-user-save', { name, role: 'Admin', password: `${name}’s own`, actorPassword: PASSWORD })
  const [owner, anna, ben] = state.session!.db.access.users.map(({ id }) => id)
  const oldToken = await saveKey(desk, join(temporaryFolder(t), 'key.txt'))
  const [first, old] = ['first', 'old'].map(name => join(temporaryFolder(t), `${name}.flvault`)) as [string, string]
  copyFileSync(vault(state), first)
  await ask('record-change', 'client', { name: 'Acme' })
  copyFileSync(vault(state), old)
  await ask('local-user-save', { id: anna, name: 'Anna', role: 'Admin', active: false, actorPassword: PASSWORD })
  // He has typed the same one again.
  await ask('local-user-save', { id: ben, name: 'Ben', role: 'Admin', password: 'Ben’s own', actorPassword: PASSWORD })
  await ask('password-change', { oldPassword: PASSWORD, newPassword: 'new password' })
  const token = await saveKey(desk, join(temporaryFolder(t), 'key.txt'))
  await lock()
  const answer = (response: number) => host.next('showMessageBox', { response, checkboxChecked: false })
  const login = (userId: string | undefined, password: string) => {
    state.attempts.waitUntil = 0
    return ask('vault-unlock', { userId, password })
  }
  return { ...desk, owner, anna, ben, first, old, oldToken, token, answer, login }
}

for (const [way, bring] of Object.entries({
  'goes on with an older vault': async ({ state, old, ben, answer, login }) => {
    copyFileSync(old, vault(state))
    answer(1)
    await login(ben, 'Ben’s own')
  },
  'recovers an older copy': async ({ state, old, ask, choose }) => {
    writeFileSync(vault(state), 'damaged')
    choose('open', old)
    await assert.rejects(ask('storage-recover', { password: 'Anna’s own', confirm: true }), /credentials have changed/)
    state.attempts.waitUntil = 0
    choose('open', old)
    await ask('storage-recover', { password: 'Ben’s own', confirm: true })
  },
  'recovers an older copy where an older vault lies': async ({ state, first, old, ask, choose }) => {
    copyFileSync(old, vault(state))
    choose('open', first)
    await ask('storage-recover', { password: 'Ben’s own', confirm: true })
  },
} satisfies Record<string, (desk: Awaited<ReturnType<typeof peopleChanged>>) => Promise<void>>))
  test(`who ${way} lets nobody in again whom newer records shut out, and the Owner keeps today’s password and recovery key`, async t => {
    const desk = await peopleChanged(t)
    const { state, owner, anna, token, ask, lock, login } = desk
    await bring(desk)
    await lock()
    await assert.rejects(login(anna, 'Anna’s own'), /Wrong password/)
    await login(owner, 'new password')
    assert.deepEqual(
      state.session?.db.access.users.map(({ active }) => active),
      [true, false, true],
    )
    await lock()
    await ask('recovery-login-reset', { token, newPassword: 'forgotten the other', confirmResetUsers: true })
  })

for (const place of ['among the backups', 'beside it, under the name that a synchronised folder has given it'])
  test(`who types today’s password at an older vault, which doesn’t know it, gets the newest copy: ${place}`, async t => {
    const { state, host, old, owner, answer, login } = await peopleChanged(t)
    const file = vault(state)
    if (place !== 'among the backups') {
      renameSync(file, join(state.folder, 'business (conflicted copy).flvault'))
      rmSync(`${file}.backups`, { recursive: true })
    }
    copyFileSync(old, file)
    await assert.rejects(login(owner, 'a guess'), /Wrong password/)
    assert.doesNotMatch(JSON.stringify(host.calls), /older than those last used/, 'who guesses hears nothing of copies')
    answer(0)
    await login(owner, 'new password')
    assert.equal(state.session?.db.access.users[1]?.active, false)
  })

test('of several copies that today’s password opens, the one with all that was saved here is offered', async t => {
  const { state, old, owner, save, lock, answer, login } = await peopleChanged(t)
  const file = vault(state)
  const before = join(`${file}.backups`, `before-recovery-${Date.now() + 1000}.flvault`)
  copyFileSync(file, before)
  await login(owner, 'new password')
  await save(({ clients }) => void clients.push(clientInput({ name: 'Last' })))
  await lock()
  utimesSync(before, new Date(), new Date())
  copyFileSync(old, file)
  answer(0)
  await login(owner, 'new password')
  assert.equal(state.session?.db.clients.at(-1)?.name, 'Last')
})

test('a recovery key that was replaced opens neither an older vault in today’s place nor an older copy of a damaged one; the new one does', async t => {
  const { state, old, oldToken, token, ask, choose } = await peopleChanged(t)
  const typed = (token: string) => ({ token, newPassword: 'forgotten', confirm: true, confirmResetUsers: true })
  copyFileSync(old, vault(state))
  await assert.rejects(ask('recovery-login-reset', typed(oldToken)), /Check the recovery key/)
  writeFileSync(vault(state), 'damaged')
  state.attempts.waitUntil = 0
  choose('open', old)
  await assert.rejects(ask('storage-recover', typed(oldToken)), /Check the recovery key/)
  state.attempts.waitUntil = 0
  const [newest = ''] = copiesIn(`${vault(state)}.backups`)
  choose('open', newest)
  assert.equal((await ask('storage-recover', typed(token)))?.data.clients.length, 1)
})

for (const keepsOriginals of [false, true])
  test(`who has changed his password here gets in with it, and to his records, after another computer has put its own version here${keepsOriginals ? ', in a store' : ''}`, async t => {
    const { state, host, ask, open, unlock, lock } = await program(t, { keepsOriginals })
    await open()
    await lock()
    const folder = temporaryFolder(t)
    cpSync(state.folder, folder, { recursive: true })
    const other = await program(t, { folder, keepsOriginals })
    await other.unlock()
    await other.ask('record-change', 'client', { name: 'There' })
    await other.lock()

    await unlock()
    await ask('password-change', { oldPassword: PASSWORD, newPassword: 'new password' })
    await ask('local-user-save', { name: 'Eve', role: 'Owner', password: 'Eve’s own', actorPassword: 'new password' })
    for (const name of ['Here', 'Here too']) await ask('record-change', 'client', { name })
    await lock()
    copyFileSync(vault(other.state), vault(state))
    host.next('showMessageBox', { response: 0, checkboxChecked: false })
    assert.equal((await unlock('Eve’s own')).currentUser.name, 'Eve', 'nor is an Owner shut out whom the other version doesn’t know')
    await lock()
    state.attempts.waitUntil = 0
    copyFileSync(vault(other.state), vault(state))
    host.next('showMessageBox', { response: 0, checkboxChecked: false })
    assert.equal((await unlock('new password')).data.clients.length, 2)
    await lock()
    state.attempts.waitUntil = 0
    assert.equal((await unlock('new password')).data.clients.length, 2)
  })

test('on a new computer, a vault from before the passwords were reset says whose password is wanted, and then takes it', async t => {
  const old = await program(t, { keepsOriginals: false })
  await old.open()
  const token = await saveKey(old, join(temporaryFolder(t), 'key.txt'))
  const before = join(temporaryFolder(t), 'before.flvault')
  copyFileSync(vault(old.state), before)
  await old.lock()
  await old.ask('recovery-login-reset', { token, newPassword: 'since the reset', confirmResetUsers: true })
  await old.ask('record-change', 'client', { name: 'Acme' })
  await old.lock()

  const { state, host, choose, ask, save, lock, unlock } = await program(t, { keepsOriginals: false })
  const [newest = ''] = copiesIn(`${vault(old.state)}.backups`)
  choose('open', newest)
  await ask('storage-recover', { password: 'since the reset', confirm: true })
  await save(({ company }) => void (company.phone = '0113 496 0000'))
  await lock()
  copyFileSync(before, vault(state))
  await assert.rejects(unlock(), /Type today’s password/)
  state.attempts.waitUntil = 0
  host.next('showMessageBox', { response: 0, checkboxChecked: false })
  assert.equal((await unlock('since the reset')).data.clients.length, 1)
})

test('where the laptop went on with a copy from before the last day here, nobody is told that its work is older, and both stay', async t => {
  const desk = await program(t)
  const { state, host, open, lock, unlock } = desk
  const add = (made: typeof desk, name: string) => made.save(({ clients }) => void clients.push(clientInput({ name })))
  await open()
  await lock()
  const laptop = await program(t)
  copyFileSync(vault(state), vault(laptop.state))
  await unlock()
  await add(desk, 'Friday')
  const key = Buffer.from(state.session!.key)
  await lock()
  await laptop.unlock()
  await add(laptop, 'Saturday')
  await laptop.lock()
  copyFileSync(vault(laptop.state), vault(state))
  host.dialogs.showMessageBox = async (_, { message, defaultId = 0 }) => {
    assert.match(message, /two versions/)
    return Promise.resolve({ response: defaultId, checkboxChecked: false })
  }
  assert.equal((await unlock()).data.clients[0]?.name, 'Saturday')
  await add(desk, 'Monday')
  await lock()
  assert.ok(copiesIn(`${vault(state)}.backups`).some(copy => recordsIn(copy, key)?.clients[0]?.name === 'Friday'))
})

for (const isNew of [false, true])
  test(`a computer that was set back as a whole is offered what the other drive has, once${isNew ? ', also with the password that only this knows' : ''}`, async t => {
    const { state, ask, choose, open, unlock, lock, save } = await program(t)
    await open()
    choose('open', temporaryFolder(t))
    await ask('backup-location-choose')
    await lock()
    const image = temporaryFolder(t)
    cpSync(state.folder, image, { recursive: true })
    await unlock()
    if (isNew) await ask('password-change', { oldPassword: PASSWORD, newPassword: 'new password' })
    await save(({ clients }) => void clients.push(clientInput({ name: 'Since then' })))
    await lock()
    const back = await program(t, { folder: image })
    if (isNew) {
      await assert.rejects(back.unlock(), /Nothing was opened/)
      const [, asked] = back.host.calls.findLast(([name]) => name === 'showMessageBox') ?? []
      assert.match(JSON.stringify(asked), /type its own password.*"buttons":\["Open the older records","Cancel"\],"defaultId":1/)
    }
    back.host.next('showMessageBox', { response: 0, checkboxChecked: false })
    for (const _ of ['asked', 'not asked']) {
      back.state.attempts.waitUntil = 0
      assert.equal((await back.unlock(isNew ? 'new password' : PASSWORD)).data.clients.length, 1)
      await back.lock()
    }
  })
