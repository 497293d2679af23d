import assert from 'node:assert/strict'
import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test, type TestContext } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { bundled } from '../google/client.ts'
import { CLIENT } from '../google/identity-server.fake.ts'
import { strings } from '../google/strings.fake.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { invoice, queued, sender } from './mail-sample.fake.ts'
import { type Program, program } from './program.fake.ts'
import { release } from './release.ts'

/** A release as its maker would build it, on a computer that keeps strings safe. */
function built(t: TestContext, settings: Partial<typeof release>) {
  const [before, file] = [{ ...release }, bundled.file]
  Object.assign(release, settings)
  bundled.file = join(temporaryFolder(t), 'client.json')
  writeFileSync(bundled.file, JSON.stringify({ version: 1, ...CLIENT }))
  t.after(() => Object.assign(release, before) && (bundled.file = file))
  return { platform: 'win32', protectedStrings: strings() }
}

test('the shipped release starts at the local login and knows of no account', async t => {
  const { ask, open, state } = await program(t, built(t, {}))
  assert.equal((await ask('boot-state')).googleWelcome, false)
  await assert.rejects(ask('google-start-status'), /not available in this release/)
  const { cloudAccount, cloudSync, authMode, googleWelcome } = await open()
  assert.deepEqual([cloudAccount, cloudSync, authMode, googleWelcome], [null, false, 'local', false])
  assert.ok(!existsSync(join(state.folder, 'Account-Live')))
})

test('with cloud companies the program starts at the welcome of Google, where this computer can keep an account', async t => {
  for (const [settings, folder] of [
    [{ cloudWorkspaces: true }, 'Account-Live'],
    [{ environment: 'test' }, 'Account114'],
  ] as const) {
    const computer = built(t, { environment: 'live', cloudWorkspaces: false, ...settings })
    const { ask, state } = await program(t, computer)
    assert.equal((await ask('boot-state')).googleWelcome, true)
    const { nextAction, status, errorCode } = await ask('google-start-status')
    assert.deepEqual([nextAction, status, errorCode], ['sign-in', 'signed-out', null])
    assert.ok(existsSync(join(state.folder, folder, 'desktop106.protected')))
    const without = await program(t, {})
    assert.equal((await without.ask('boot-state')).googleWelcome, false)
  }
})

test('a letter of a company leaves only while others can be told, unless this computer works alone', async t => {
  const computer = built(t, { cloudWorkspaces: true })
  const alone: ((at: Program) => unknown)[] = [
    ({ state }) => state.meta.profiles.forEach(profile => (profile.syncMode = 'local')),
    // The account is somebody else's.
    ({ save }) => save(({ cloud114 }) => void (cloud114!.userId = 'ann')),
    () => (release.cloudWorkspaces = false),
  ]
  for (const goesAlone of alone) {
    const at = await program(t, computer)
    const { ask, open, save } = at
    const { currentUser } = await open()
    await save(records => {
      const { company, clients, smtp } = sender()
      const cloud114 = { company: 'c1', accountId: '1', userId: currentUser.id, environment: 'live' }
      // Nobody answers there.
      Object.assign(records, { clients, smtp: { ...smtp, host: 'localhost' }, cloud114 })
      Object.assign(records.company, { name: company.name, address: company.address })
      records.preferences.offline = false
      queued(records, { ids: [invoice(records).id] })
    })
    const next = async () => (await ask('email-queue-action', { action: 'resume' })).data.email?.messages[0]
    for (let times = 0; times < 3; times++) {
      assert.equal((await next())?.status, 'queued')
      await wait(20)
    }
    await goesAlone(at)
    await next()
    while ((await ask('email-queue-state')).messages[0]?.status !== 'failed') await wait(20)
  }
})
