// Two computers work on one business in a synchronised folder. The laptop was away for a day: then its version and its backups come, and these
// are newer than the own ones. Whoever has today's password or the last recovery key gets in all the same, and nobody with an old one.

import assert from 'node:assert/strict'
import { copyFileSync, cpSync, mkdirSync, renameSync, rmSync, utimesSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, type TestContext, test } from 'node:test'
import { clientInput } from '../../records/clients/client-input.ts'
import { setClock } from '../../shared/business-date.ts'
import type { User } from '../../shared/records.ts'
import { copiesIn } from '../../vault/backup-list.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { vault } from '../process.ts'
import { PASSWORD, type Program, program, saveKey } from '../program.fake.ts'

afterEach(() => setClock())

const NEW = 'new password'

const add = ({ save }: Program, name: string) => save(({ clients }) => void clients.push(clientInput({ name })))

type Change = (made: Program, key: () => Promise<string>) => Promise<unknown>

/** What the other computer doesn't know of each. Answers the desk, locked, with the laptop's version beside its own. */
async function twoComputers(t: TestContext, here: Change, there: Change = async () => {}) {
  let now = Date.parse('2026-09-15T12:00:00Z')
  setClock(() => now)
  const desk = await program(t, { keepsOriginals: false })
  const { state, host, ask, open, lock } = desk
  const file = vault(state)
  let token = ''
  const key = async () => (token = await saveKey(desk, join(temporaryFolder(t), 'key.txt')))
  await open()
  await ask('local-user-save', { name: 'Ben', role: 'Admin', password: 'Ben’s own', actorPassword: PASSWORD })
  await key()
  await lock()
  const old = join(temporaryFolder(t), 'old')
  copyFileSync(file, old)
  const laptop = await program(t, { keepsOriginals: false })
  copyFileSync(file, vault(laptop.state))
  now = Date.parse('2026-10-15T12:00:00Z')
  await desk.unlock()
  await here(desk, key)
  await add(desk, 'Here')
  await lock()

  now += 86_400_000
  await laptop.unlock()
  await there(laptop, key)
  await add(laptop, 'On the laptop')
  await laptop.lock()
  const theirs = join(state.folder, 'business (laptop).flvault')
  copyFileSync(vault(laptop.state), theirs)
  cpSync(`${vault(laptop.state)}.backups`, `${file}.backups`, { recursive: true, preserveTimestamps: true })
  return {
    ...desk,
    file,
    old,
    token: () => token,
    /** The folder gives the laptop's version the name, and the own one another. */
    exchange() {
      renameSync(file, join(state.folder, 'business (desk).flvault'))
      renameSync(theirs, file)
    },
    /** Recovers the copy that is chosen already; answers the clients. */
    async recover(typed: object) {
      state.attempts.waitUntil = 0
      host.next('showOpenDialog', () => {
        const [, { defaultPath = '' }] = host.calls.findLast(([name]) => name === 'showOpenDialog') as [string, { defaultPath?: string }]
        return { canceled: false, filePaths: [defaultPath] }
      })
      const opened = await ask('storage-recover', { ...typed, confirm: true })
      return opened?.data.clients.map(({ name }) => name)
    },
    answer: (response: number) => host.next('showMessageBox', { response, checkboxChecked: false }),
    asked: () => host.calls.flatMap(([name, box]) => (name === 'showMessageBox' ? [JSON.stringify(box)] : [])),
  }
}

const newPassword = ({ ask }: Program) => ask('password-change', { oldPassword: PASSWORD, newPassword: NEW })

const reset: Change = async (desk, key) => {
  const token = await key()
  await desk.lock()
  await desk.ask('recovery-login-reset', { token, newPassword: NEW, confirmResetUsers: true })
  await key()
}

test('today’s password finds the own records, where the vault is lost or an older one lies there', async t => {
  const { file, old, answer, unlock, lock, recover } = await twoComputers(t, newPassword)
  copyFileSync(old, file)
  answer(0)
  assert.equal((await unlock(NEW)).data.clients[0]?.name, 'Here')
  await lock()
  rmSync(file)
  assert.deepEqual(await recover({ password: NEW }), ['Here'])
})

for (const [what, change] of Object.entries({ 'a new recovery key': (_, key) => key(), 'a reset': reset } satisfies Record<string, Change>))
  test(`the last recovery key opens the own records after ${what}, where the vault is lost or the laptop’s has taken its place`, async t => {
    for (const isLost of [true, false]) {
      const { file, token, exchange, recover } = await twoComputers(t, change)
      if (isLost) rmSync(file)
      else exchange()
      assert.deepEqual(await recover({ token: token(), newPassword: 'forgotten' }), ['Here'])
    }
  })

test('the password of a reset finds the own records, though the laptop’s have taken their place', async t => {
  const { exchange, answer, unlock } = await twoComputers(t, reset)
  exchange()
  answer(0)
  assert.equal((await unlock(NEW)).data.clients[0]?.name, 'Here')
})

test('after a reset no password from before opens the laptop’s copies in the place of today’s records', async t => {
  const { state, asked, unlock, recover } = await twoComputers(t, reset)
  const before = asked().length
  for (const password of [PASSWORD, 'Ben’s own']) {
    state.attempts.waitUntil = 0
    await assert.rejects(unlock(password), /Wrong password/)
    await assert.rejects(recover({ password }), /records on this computer are in order/)
  }
  assert.equal(asked().length, before)
  state.attempts.waitUntil = 0
  assert.equal((await unlock(NEW)).data.clients[0]?.name, 'Here')
})

for (const isForgotten of [false, true])
  test(`after a reset on the laptop, its new ${isForgotten ? 'recovery key' : 'password'} finds the newest records where only its backups have come yet`, async t => {
    let now = Date.parse('2026-09-15T12:00:00Z')
    setClock(() => now)
    const desk = await program(t, { keepsOriginals: false })
    const file = vault(desk.state)
    await desk.open()
    let token = await saveKey(desk, join(temporaryFolder(t), 'key.txt'))
    await desk.lock()
    const laptop = await program(t, { keepsOriginals: false })
    copyFileSync(file, vault(laptop.state))
    now += 86_400_000
    await laptop.ask('recovery-login-reset', { token, newPassword: NEW, confirmResetUsers: true })
    token = await saveKey(laptop, join(temporaryFolder(t), 'key.txt'))
    await add(laptop, 'On the laptop')
    await laptop.lock()
    cpSync(`${vault(laptop.state)}.backups`, `${file}.backups`, { recursive: true, preserveTimestamps: true })

    const [newest = ''] = copiesIn(`${file}.backups`)
    desk.choose('open', newest)
    desk.host.next('showMessageBox', { response: 0, checkboxChecked: false })
    if (isForgotten) await desk.ask('storage-recover', { token, newPassword: 'forgotten', confirm: true })
    else await desk.unlock(NEW)
    assert.equal(desk.state.session?.db.clients[0]?.name, 'On the laptop')
  })

test('who has reset his password on the laptop gets in with it where its version has come, though this computer was used since', async t => {
  const desk = await program(t, { keepsOriginals: false })
  await desk.open()
  const token = await saveKey(desk, join(temporaryFolder(t), 'key.txt'))
  await desk.lock()
  const laptop = await program(t, { keepsOriginals: false })
  copyFileSync(vault(desk.state), vault(laptop.state))
  await laptop.ask('recovery-login-reset', { token, newPassword: NEW, confirmResetUsers: true })
  await add(laptop, 'On the laptop')
  await laptop.lock()
  await desk.unlock()
  await add(desk, 'Here')
  await desk.lock()
  copyFileSync(vault(laptop.state), vault(desk.state))
  desk.host.next('showMessageBox', { response: 0, checkboxChecked: false })
  assert.equal((await desk.unlock(NEW)).data.clients[0]?.name, 'On the laptop')
})

test('after a reset no password from before opens the copies of that day, though the folder was put back with new times', async t => {
  const made = await program(t, { keepsOriginals: false })
  const { state, host, open, lock, unlock } = made
  const [file, backup, keys] = [vault(state), temporaryFolder(t), join(temporaryFolder(t), 'key.txt')]
  await open()
  await add(made, 'Before')
  const token = await saveKey(made, keys)
  await lock()
  const old = copiesIn(`${file}.backups`)
  await made.ask('recovery-login-reset', { token, newPassword: NEW, confirmResetUsers: true })
  await add(made, 'Since then')
  await lock()
  cpSync(file, join(backup, 'vault'))
  await unlock(NEW)
  await saveKey(made, keys)
  await lock()
  cpSync(join(backup, 'vault'), file)
  const later = Date.now() / 1000 + 60
  for (const copy of old) utimesSync(copy, later, later)
  host.dialogs.showMessageBox = async () => Promise.resolve({ response: 0, checkboxChecked: false })
  await assert.rejects(unlock(), /Wrong password/)
  state.attempts.waitUntil = 0
  assert.equal((await unlock(NEW)).data.clients.length, 2)
})

test('after a reset, and a day on which the clock was behind, no password from before goes on with an older vault', async t => {
  let now = Date.parse('2026-10-15T12:00:00Z')
  setClock(() => now)
  const made = await program(t, { keepsOriginals: false })
  const { state, host, open, lock, unlock } = made
  await open()
  const token = await saveKey(made, join(temporaryFolder(t), 'key.txt'))
  await lock()
  const old = join(temporaryFolder(t), 'old')
  copyFileSync(vault(state), old)
  now += 86_400_000
  await made.ask('recovery-login-reset', { token, newPassword: NEW, confirmResetUsers: true })
  await add(made, 'Since then')
  await lock()
  now = Date.parse('2024-01-01T12:00:00Z')
  await unlock(NEW)
  await add(made, 'In the wrong year')
  await lock()
  for (const copy of copiesIn(`${vault(state)}.backups`)) if (copy.includes('2024')) utimesSync(copy, now / 1000, now / 1000)
  now = Date.parse('2026-10-17T12:00:00Z')
  copyFileSync(old, vault(state))
  await assert.rejects(unlock(), /records on this computer are in order/)
  state.attempts.waitUntil = 0
  host.next('showMessageBox', { response: 0, checkboxChecked: false })
  assert.equal((await unlock(NEW)).data.clients.length, 2)
})

test('who opens the laptop’s version hears whose access differs in the own one', async t => {
  const { exchange, answer, asked, unlock } = await twoComputers(t, async ({ state, ask }) => {
    const [, id] = state.session!.db.access.users.map(({ id }) => id)
    await ask('local-user-save', { id, name: 'Ben', role: 'Admin', password: 'Ben’s new one', actorPassword: PASSWORD })
    await ask('local-user-save', { name: 'Eve', role: 'Staff', password: 'Eve’s own', actorPassword: PASSWORD })
  })
  exchange()
  answer(1)
  assert.equal((await unlock()).data.clients[0]?.name, 'On the laptop')
  assert.match(asked().at(-1) ?? '', /different access from the records that were here: Ben, Eve\./)
})

test('the own password finds the own version beside the laptop’s, though it opens older copies, too', async t => {
  const { file, old, exchange, answer, asked, unlock } = await twoComputers(t, async () => {}, newPassword)
  rmSync(`${file}.backups`, { recursive: true })
  mkdirSync(`${file}.backups`)
  copyFileSync(old, join(`${file}.backups`, 'before-restore-1791979200000.flvault'))
  exchange()
  answer(1)
  await assert.rejects(unlock(NEW), /Nothing was opened/)
  assert.doesNotMatch(asked().at(-1) ?? '', /Open this computer’s version/, 'which it doesn’t open')
  answer(0)
  assert.equal((await unlock()).data.clients[0]?.name, 'Here')
})

for (const [password, expected] of Object.entries({ [PASSWORD]: 'Here', [NEW]: 'On the laptop' }))
  test(`after the password was changed on the laptop, Enter opens the version that “${password}” fits`, async t => {
    const desk = await twoComputers(t, async () => {}, newPassword)
    await desk.unlock()
    await add(desk, 'Later than that on the laptop')
    await desk.lock()
    desk.exchange()
    const asked: string[] = []
    desk.host.dialogs.showMessageBox = async (_, { message, defaultId = 0 }) => {
      asked.push(message)
      return Promise.resolve({ response: defaultId, checkboxChecked: false })
    }
    assert.equal((await desk.unlock(password)).data.clients[0]?.name, expected)
    assert.deepEqual(asked, ['There are two versions of these records, and each has changes that the other lacks.'])
  })

for (const keepsOriginals of [true, false])
  test(`where the settings are synchronised, too, whoever logs in hears once of the version that was put aside, and no number is given out again, ${keepsOriginals ? 'in a store' : 'in a file'}`, async t => {
    const desk = await program(t, { keepsOriginals })
    const { folder } = desk.state
    await desk.open()
    await desk.ask('local-user-save', { name: 'Ben', role: 'Staff', password: 'Ben’s own', actorPassword: PASSWORD })
    const [, { id: userId }] = desk.state.session!.db.access.users as [User, User]
    const token = await saveKey(desk, join(temporaryFolder(t), 'key.txt'))
    await desk.lock()
    const laptop = await program(t, { keepsOriginals })
    copyFileSync(vault(desk.state), vault(laptop.state))
    await laptop.unlock()
    await laptop.save(({ company }) => void (company.nextInvoice = 7))
    await add(laptop, 'On the laptop')
    await laptop.lock()
    await desk.unlock()
    await add(desk, 'Here')
    await desk.lock()
    copyFileSync(vault(laptop.state), join(folder, 'business (conflicted copy).flvault'))

    const start = async (login: object, place = folder) => {
      const started = await program(t, { folder: place, keepsOriginals })
      if ('token' in login) await started.ask('recovery-login-reset', { newPassword: NEW, confirmResetUsers: true, ...login })
      else await started.ask('vault-unlock', { password: PASSWORD, ...login })
      const told = started.host.calls.filter(([name]) => name === 'showMessageBox').map(call => JSON.stringify(call))
      const next = started.saving.copy().company.nextInvoice
      await started.lock()
      return { told, next }
    }
    const forgotten = temporaryFolder(t)
    cpSync(folder, forgotten, { recursive: true })
    const reset = await start({ token }, forgotten)
    assert.deepEqual([reset.told.length, reset.next], [1, 7], 'no new key opens it')
    // Ben couldn't bring it back.
    assert.deepEqual(await start({ password: 'Ben’s own', userId }), { told: [], next: 7 })
    const { told, next } = await start({})
    assert.match(told.join(), /^[^]*each has changes that the other lacks.*business \(conflicted copy\)\.flvault[^]*$/)
    assert.deepEqual([told.length, next], [1, 7])
    assert.deepEqual(await start({}), { told: [], next: 7 })
  })
