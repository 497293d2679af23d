// Which version of a business opens, and to whom, after bad days of its files.

import assert from 'node:assert/strict'
import { copyFileSync, cpSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, type TestContext, test } from 'node:test'
import { append } from '../../records/activity/audit.ts'
import { clientInput } from '../../records/clients/client-input.ts'
import { setClock } from '../../shared/business-date.ts'
import { copiesIn } from '../../vault/backup-list.ts'
import { envelope } from '../../vault/envelope.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { metaFile, vault } from '../process.ts'
import { PASSWORD, type Program, program, saveKey } from '../program.fake.ts'

afterEach(() => setClock())

const add = ({ save }: Program, name: string) => save(({ clients }) => void clients.push(clientInput({ name })))
const clientsOf = ({ state }: Program) => state.session?.db.clients.map(({ name }) => name)

/** A business in one file, used on several days. Whatever is asked, its user takes the first answer. */
async function business(t: TestContext) {
  let now = Date.parse('2026-09-15T12:00:00Z')
  setClock(() => now)
  const made = await program(t, { keepsOriginals: false })
  const { state, host, ask } = made
  await made.open()
  host.dialogs.showMessageBox = async () => Promise.resolve({ response: 0, checkboxChecked: false })
  return {
    ...made,
    nextDay: () => void (now += 86_400_000),
    login(password: string, more = {}) {
      state.attempts.waitUntil = 0
      return ask('vault-unlock', { password, ...more })
    },
    /** Takes the copy that is chosen already. */
    recover(typed: object) {
      state.attempts.waitUntil = 0
      host.dialogs.showOpenDialog = async (_, { defaultPath = '' }) => Promise.resolve({ canceled: false, filePaths: [defaultPath] })
      return ask('storage-recover', { newPassword: 'chosen now', confirm: true, ...typed })
    },
  }
}

test('where the old recovery key has brought a copy back in the place of a damaged vault, the password since the reset still finds its records', async t => {
  const made = await business(t)
  const { state, ask, lock, nextDay, login, recover } = made
  const token = await saveKey(made, join(temporaryFolder(t), 'key.txt'))
  await lock()
  nextDay()
  await ask('recovery-login-reset', { token, newPassword: 'since the reset', confirmResetUsers: true })
  await add(made, 'Since then')
  await lock()
  writeFileSync(vault(state), 'damaged')
  // Nobody may have saved the new key.
  await recover({ token })
  assert.deepEqual(clientsOf(made), [])
  await saveKey(made, join(temporaryFolder(t), 'key.txt'))
  await lock()
  nextDay()
  await login('since the reset')
  assert.deepEqual(clientsOf(made), ['Since then'])
})

test('a conflicted copy opens with its own password also after more work on this computer than the copies tell of', async t => {
  const made = await business(t)
  const { state, lock, login } = made
  await lock()
  const laptop = await program(t, { keepsOriginals: false })
  copyFileSync(vault(state), vault(laptop.state))
  await laptop.unlock()
  await laptop.ask('password-change', { oldPassword: PASSWORD, newPassword: 'on the laptop' })
  await add(laptop, 'On the laptop')
  await laptop.lock()
  await made.unlock()
  await made.save(records => {
    for (let i = 0; i < 3000; i++) append(records, 'Created encrypted backup')
  })
  await lock()
  copyFileSync(vault(laptop.state), join(state.folder, 'business (conflicted copy).flvault'))
  await login('on the laptop')
  assert.deepEqual(clientsOf(made), ['On the laptop'])
})

test('after a reset no password from before opens an older vault that was put back, also with years of work in it', async t => {
  const made = await business(t)
  const { state, ask, save, lock, login } = made
  const token = await saveKey(made, join(temporaryFolder(t), 'key.txt'))
  await save(records => {
    for (let i = 0; i < 4000; i++) append(records, 'Created encrypted backup')
  })
  await lock()
  const old = readFileSync(vault(state))
  await ask('recovery-login-reset', { token, newPassword: 'since the reset', confirmResetUsers: true })
  await add(made, 'Since then')
  await lock()
  writeFileSync(vault(state), old)
  await assert.rejects(login(PASSWORD), /Type today’s password/)
  await login('since the reset')
  assert.deepEqual(clientsOf(made), ['Since then'])
})

test('whoever cancels the question about an older vault does not read that his password is wrong', async t => {
  const { state, host, ask, lock, login } = await business(t)
  await lock()
  const old = readFileSync(vault(state))
  await login(PASSWORD)
  await ask('password-change', { oldPassword: PASSWORD, newPassword: 'of today' })
  await lock()
  writeFileSync(vault(state), old)
  host.dialogs.showMessageBox = async (_, { cancelId = 0 }) => Promise.resolve({ response: cancelId, checkboxChecked: false })
  await assert.rejects(login('of today'), /Nothing was opened/)
})

test('whoever recovers a copy from an older folder that was put back hears that it is older', async t => {
  const made = await business(t)
  const { state, host, lock, nextDay, unlock, recover } = made
  await add(made, 'First')
  await lock()
  const old = temporaryFolder(t)
  cpSync(state.folder, old, { recursive: true })
  nextDay()
  await unlock()
  await add(made, 'Since then')
  await lock()
  rmSync(`${vault(state)}.previous`)
  rmSync(`${vault(state)}.backups`, { recursive: true })
  for (const name of ['business.flvault', 'business.flvault.backups'])
    cpSync(join(old, name), join(state.folder, name), { recursive: true })
  const asked: string[] = []
  host.dialogs.showMessageBox = async (_, { message }) => {
    asked.push(message)
    return Promise.resolve({ response: 0, checkboxChecked: false })
  }
  await recover({ password: PASSWORD })
  assert.match(asked.join(), /older than those last used/)
})

/** As programs from before have saved them. */
function forgetLogs({ state }: Program, ...others: string[]) {
  for (const file of [...others, vault(state), `${vault(state)}.previous`, ...copiesIn(`${vault(state)}.backups`)]) {
    const { recovery, log: _, ...sealed } = envelope(readFileSync(file))
    const { replaces: __, ...key } = recovery!
    writeFileSync(file, JSON.stringify({ ...sealed, recovery: key }))
  }
}

for (const isLost of [true, false])
  test(`files from before an update come back the newest first where ${isLost ? 'the vault is lost' : 'an older vault lies'}`, async t => {
    const made = await business(t)
    const { state, ask, lock, nextDay, unlock, login, recover } = made
    const old = join(temporaryFolder(t), 'old')
    await add(made, 'First')
    await lock()
    copyFileSync(vault(state), old)
    await unlock()
    await ask('password-change', { oldPassword: PASSWORD, newPassword: 'of today' })
    await add(made, 'Second')
    nextDay()
    await add(made, 'Third')
    await lock()
    forgetLogs(made, old)
    const again = await program(t, { folder: state.folder, keepsOriginals: false })
    await again.unlock('of today')
    await again.lock()
    forgetLogs(made, old)
    if (isLost) rmSync(vault(state))
    else copyFileSync(old, vault(state))
    if (isLost) await recover({ password: 'of today' })
    else await login('of today')
    assert.deepEqual(clientsOf(made), ['First', 'Second', 'Third'])
    await add(made, 'Fourth')
    await lock()
    await login('of today')
    assert.equal(clientsOf(made)?.length, 4)
  })

test('what opened a business before its passwords were reset opens nothing after an update either', async t => {
  const made = await business(t)
  const { state, ask, lock, nextDay } = made
  const file = vault(state)
  const token = await saveKey(made, join(temporaryFolder(t), 'key.txt'))
  await lock()
  const old = join(temporaryFolder(t), 'old')
  copyFileSync(file, old)
  nextDay()
  await ask('recovery-login-reset', { token, newPassword: 'since the reset', confirmResetUsers: true })
  await add(made, 'Since then')
  await lock()
  forgetLogs(made, old)
  const updated = await program(t, { folder: state.folder, keepsOriginals: false })
  // He only presses Enter.
  updated.host.dialogs.showMessageBox = async (_, { defaultId = 0 }) => Promise.resolve({ response: defaultId, checkboxChecked: false })
  updated.host.dialogs.showOpenDialog = async (_, { defaultPath = '' }) => Promise.resolve({ canceled: false, filePaths: [defaultPath] })
  const refuses = async (attempt: () => Promise<unknown>, reason: RegExp) => {
    updated.state.attempts.waitUntil = 0
    await assert.rejects(attempt(), reason)
  }
  await refuses(() => updated.unlock(), /^Error: Wrong password\.$/)
  await refuses(() => updated.ask('storage-recover', { password: PASSWORD, confirm: true }), /Type today’s password/)
  await refuses(
    () => updated.ask('recovery-login-reset', { token, newPassword: 'chosen now', confirmResetUsers: true }),
    /This is an earlier key/,
  )
  copyFileSync(old, file)
  await refuses(() => updated.unlock(), /Nothing was opened/)
  updated.state.attempts.waitUntil = 0
  await updated.unlock('since the reset')
  assert.deepEqual(clientsOf(updated), ['Since then'])
})

for (const log of [
  { length: 9999, at: '2030-01-01T00:00:00.000Z', digests: 'abcdef' },
  { length: Number.MAX_VALUE, at: 'never', digests: null },
])
  test(`what a file beside the vault claims keeps its owner out of nothing: ${JSON.stringify(log)}`, async t => {
    const made = await business(t)
    const { state, lock, login } = made
    await add(made, 'First')
    await lock()
    const sealed = envelope(readFileSync(vault(state)))
    const claims = { ...sealed, log, data: `AAAA${sealed.data.slice(4)}` }
    const folders = [state.folder, `${vault(state)}.backups`]
    for (const [i, folder] of folders.entries()) {
      const other = { ...claims, salt: i ? sealed.salt : Buffer.alloc(16, 1).toString('base64') }
      const recovery = { ...sealed.recovery, replaces: [sealed.salt, sealed.recovery?.iv] }
      writeFileSync(join(folder, 'newer.flvault'), JSON.stringify({ ...other, recovery }))
    }
    await login(PASSWORD)
    assert.deepEqual(clientsOf(made), ['First'])
    await lock()
    const copy = temporaryFolder(t)
    cpSync(state.folder, copy, { recursive: true })
    const again = await program(t, { folder: copy, keepsOriginals: false })
    again.host.dialogs.showMessageBox = async () => Promise.resolve({ response: 0, checkboxChecked: false })
    await again.unlock()
    assert.deepEqual(clientsOf(again), ['First'])
  })

test('where another computer’s version has come and the settings are lost, nobody goes on with it without a word', async t => {
  const made = await business(t)
  const { state, lock } = made
  await lock()
  const laptop = await program(t, { keepsOriginals: false })
  copyFileSync(vault(state), vault(laptop.state))
  await laptop.unlock()
  await add(laptop, 'On the laptop')
  await laptop.lock()
  await made.unlock()
  await add(made, 'Here')
  await lock()
  copyFileSync(vault(laptop.state), vault(state))
  for (const end of ['', '.previous']) rmSync(metaFile(state) + end, { force: true })
  const again = await program(t, { folder: state.folder, keepsOriginals: false })
  const asked: string[] = []
  again.host.dialogs.showMessageBox = async (_, { message }) => {
    if (/two versions/.test(message)) asked.push(message)
    return Promise.resolve({ response: 0, checkboxChecked: false })
  }
  await again.unlock()
  assert.deepEqual([clientsOf(again), asked.length], [['Here'], 1])
  await again.lock()
  await again.unlock()
  assert.equal(asked.length, 1)
})

test('where somebody has renamed the vault, a copy is chosen that the window for files shows', async t => {
  const made = await business(t)
  const { state, lock, host, ask } = made
  await add(made, 'First')
  await lock()
  renameSync(vault(state), `${vault(state)}.gone`)
  let chosen = ''
  host.dialogs.showOpenDialog = async (_, { defaultPath = '' }) => {
    chosen = defaultPath
    return Promise.resolve({ canceled: false, filePaths: [defaultPath] })
  }
  await ask('storage-recover', { password: PASSWORD, confirm: true })
  assert.match(chosen, /\.flvault$/)
  assert.deepEqual(clientsOf(made), ['First'])
})
