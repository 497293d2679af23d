// Older copies still open with the passwords of their time. Whoever types one of these by habit hears that it is wrong.

import assert from 'node:assert/strict'
import { copyFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, test } from 'node:test'
import { clientInput } from '../../records/clients/client-input.ts'
import { setClock } from '../../shared/business-date.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { vault } from '../process.ts'
import { PASSWORD, program, saveKey } from '../program.fake.ts'

afterEach(() => setClock())

for (const isLost of [true, false])
  test(`a password from before the last one goes on with no older copy where ${isLost ? 'the vault is lost' : 'an older vault lies'}`, async t => {
    let now = Date.parse('2026-09-15T12:00:00Z')
    setClock(() => now)
    const made = await program(t)
    const { state, host, ask, open, lock, unlock, save } = made
    const add = (name: string) => save(({ clients }) => void clients.push(clientInput({ name })))
    await open()
    const old = join(temporaryFolder(t), 'old')
    copyFileSync(vault(state), old)
    await ask('password-change', { oldPassword: PASSWORD, newPassword: 'of last month' })
    await add('Last month')
    const token = await saveKey(made, join(temporaryFolder(t), 'key.txt'))
    now += 30 * 86_400_000
    if (isLost) {
      await lock()
      await ask('recovery-login-reset', { token, newPassword: 'of today', confirmResetUsers: true })
    } else await ask('password-change', { oldPassword: 'of last month', newPassword: 'of today' })
    await add('Today')
    await lock()

    if (isLost) rmSync(vault(state))
    else copyFileSync(old, vault(state))
    host.dialogs.showOpenDialog = async (_, { defaultPath = '' }) => Promise.resolve({ canceled: false, filePaths: [defaultPath] })
    const enter = (password: string) => {
      state.attempts.waitUntil = 0
      host.next('showMessageBox', { response: 0, checkboxChecked: false })
      return isLost ? ask('storage-recover', { password, confirm: true }) : unlock(password)
    }
    await assert.rejects(enter('of last month'), /does not open this backup|Wrong password/)
    assert.equal((await enter('of today'))?.data.clients.length, 2)
  })
