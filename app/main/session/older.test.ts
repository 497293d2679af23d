import assert from 'node:assert/strict'
import { copyFileSync, cpSync, mkdirSync, readdirSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { clientInput } from '../../records/clients/client-input.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { copiesIn } from '../../vault/backup-list.ts'
import { vault } from '../process.ts'
import { program, saveKey } from '../program.fake.ts'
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
    await unlock()
    assert.equal(state.session?.db.clients.length, 3, 'who has decided is not asked again')
  })
}

for (const [keepsOriginals, way] of [
  [false, 'a lock'],
  [true, 'another business'],
] as const) {
  test(`what was saved last is kept on ${way}, where a synchronised folder has exchanged vault and backups under the open business`, async t => {
    const { host, state, open, unlock, lock, save, ask } = await program(t, { keepsOriginals })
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
    if (way === 'a lock') await lock()
    else {
      await ask('business-create', { label: 'Two Ltd', businessType: 'limited' })
      assert.deepEqual(readdirSync(dirname(vault(state))), [], 'the new one gets nothing of it')
      await ask('business-switch', 'legacy')
    }
    host.next('showMessageBox', { response: 0, checkboxChecked: false })
    assert.equal((await unlock()).data.clients.length, 2)
    const [, asked] = host.calls.findLast(([name]) => name === 'showMessageBox') ?? []
    assert.match(JSON.stringify(asked), /not-saved-.*\.flvault/)
  })
}

test('the newest copy comes back in one step', async t => {
  const { state, unlock, lock, answer } = await broughtBack(t, true)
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
