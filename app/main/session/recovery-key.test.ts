import assert from 'node:assert/strict'
import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, describe, test } from 'node:test'
import { copiesIn } from '../../vault/backup-list.ts'
import { setClock } from '../../shared/business-date.ts'
import { envelope } from '../../vault/envelope.ts'
import { unwrapRecovery } from '../../vault/recovery-key.ts'
import { read } from '../../vault/vault-copy.ts'
import { metaFile, type ProcessState, vault } from '../process.ts'
import { PASSWORD, type Program, program, saveKey, tokenIn } from '../program.fake.ts'

async function business(t: TestContext, options: Parameters<typeof program>[1] = {}) {
  const made = await program(t, options)
  await made.open()
  return { ...made, file: join(made.state.folder, 'key.txt') }
}

const keyFiles = ({ folder }: ProcessState) => readdirSync(folder).filter(name => name.includes('key'))

/** Whether a recovery key gives the vault key. */
function opens(state: ProcessState, token = '') {
  try {
    return unwrapRecovery(envelope(read(vault(state))).recovery, token).equals(state.session!.key)
  } catch {
    return false
  }
}

describe('saving the recovery key', () => {
  test('gives the pending key first, then a new one that takes the place of the last', async t => {
    const made = await business(t)
    const { state, file, ask } = made
    assert.equal(await ask('recovery-key-export'), false, 'cancelled')
    const pending = state.session?.pendingRecovery
    writeFileSync(file, 'notes', { mode: 0o666 })
    const first = await saveKey(made, file)
    assert.equal(first, pending)
    if (process.platform !== 'win32') assert.equal(statSync(file).mode & 0o777, 0o600)
    const form = /^FERNLIGHT PRIVATE RECOVERY KEY\nBusiness: Business 1\nInstallation serial: .{36}\nRecovery key: FLR2-.{71}\n\nKeep .+\n$/
    assert.match(readFileSync(file, 'utf8'), form)
    assert.equal((await ask('public-state')).recoveryPending, false)
    assert.equal((await (await program(t, state)).unlock()).recoveryPending, false)

    const second = await saveKey(made, file)
    assert.deepEqual([opens(state, first), opens(state, second), keyFiles(state)], [false, true, ['key.txt']])
  })

  test('proposes a name for each day, so that the key of older backups stays beside them', async t => {
    t.after(() => setClock())
    const { host, ask } = await business(t)
    for (const day of ['2026-10-15', '2027-01-12']) {
      setClock(() => Date.parse(`${day}T12:00:00Z`))
      await ask('recovery-key-export')
    }
    const names = host.calls
      .filter(([name]) => name === 'showSaveDialog')
      .map(([, asked]) => (asked as { defaultPath: string }).defaultPath)
    assert.equal(new Set(names).size, 2, names.join())
  })

  test('leaves the old key in force, and its file alone, when the vault can’t be written', async t => {
    const made = await business(t, { keepsOriginals: false })
    const { state, file, ask, choose } = made
    const old = await saveKey(made, file)
    mkdirSync(`${vault(state)}.tmp`)
    choose('save', file)
    await assert.rejects(ask('recovery-key-export'), /a folder with the same name/)
    assert.deepEqual([tokenIn(file), opens(state, old), keyFiles(state)], [old, true, ['key.txt']])
    assert.equal((await ask('public-state')).recoveryPending, false)
  })

  test('tells where the new key is when its file can’t get the chosen name', async t => {
    const made = await business(t)
    const { state, file, ask, choose } = made
    mkdirSync(join(file, 'folder'), { recursive: true })
    choose('save', file)
    const failure = await ask('recovery-key-export').catch((error: Error) => error.message)
    const [, name = ''] = /in the file “(.+)”/.exec(String(failure)) ?? []
    const token = tokenIn(join(state.folder, name))
    assert.ok(opens(state, token))
    assert.equal((await ask('public-state')).recoveryPending, true)
    rmSync(file, { recursive: true })
    assert.equal(await saveKey(made, file), token, 'the same key once more')
  })
})

test('after damaged settings only businesses whose key may never have been saved ask for it', async t => {
  const made = await business(t)
  const { state, file, ask } = made
  await saveKey(made, file)
  await ask('locale-set', 'de')
  writeFileSync(metaFile(state), 'damaged')
  assert.equal((await (await program(t, state)).unlock()).recoveryPending, false, 'a saved copy of the settings knows')
  rmSync(`${metaFile(state)}.previous`)
  assert.equal((await (await program(t, state)).unlock()).recoveryPending, true, 'nothing is left that knows')
})

describe('a recovery key', () => {
  const recover = ({ ask }: Program, token: string, more: object = {}) =>
    ask('recovery-login-reset', { token, newPassword: 'new password', confirmResetUsers: true, ...more })

  test('opens the business when every password is lost, and shuts everybody else out', async t => {
    const made = await business(t)
    const { state, file, ask, lock, unlock } = made
    await ask('local-user-save', { name: 'Anna', role: 'Admin', password: 'anna’s own', actorPassword: PASSWORD })
    const old = await saveKey(made, file)
    const { salt } = envelope(read(vault(state)))
    await assert.rejects(recover(made, old), /Lock the application/)
    await lock()
    await assert.rejects(recover(made, old, { confirmResetUsers: false }), /Confirm that recovery resets/)

    const { currentUser, recoveryPending } = await recover(made, ` ${old.toLowerCase().replaceAll('-', ' ')}\n`)
    assert.deepEqual([currentUser.name, recoveryPending], ['Owner', true])
    assert.deepEqual(
      state.session?.db.access.users.map(({ name, active, slot }) => [name, active, slot !== undefined]),
      [
        ['Owner', true, true],
        ['Anna', false, false],
      ],
    )
    assert.notEqual(envelope(read(vault(state))).salt, salt, 'backups of the new key lie apart')
    assert.deepEqual([opens(state, old), opens(state, state.session?.pendingRecovery)], [false, true])
    await lock()
    await assert.rejects(recover(made, old), /Recovery failed. Check the recovery key/)
    state.attempts.waitUntil = 0
    await assert.rejects(unlock(), /Wrong password/)
    assert.equal((await (await program(t, state)).unlock('new password')).recoveryPending, true)
  })

  test('that is wrong changes nothing and counts as an attempt', async t => {
    const made = await business(t)
    await made.lock()
    const whole = readFileSync(vault(made.state))
    await assert.rejects(recover(made, `FLR2${'-00000000'.repeat(8)}`), /Recovery failed.* Current records were kept/)
    await assert.rejects(recover(made, ''), /Wait before trying again/)
    await assert.rejects(made.unlock(), /Too many attempts/)
    assert.deepEqual(readFileSync(vault(made.state)), whole)
  })

  test('leaves the vault as it is when the new one, or the reminder to save its key, can’t be written', async t => {
    const made = await business(t, { keepsOriginals: false })
    const { state, file, lock } = made
    const token = await saveKey(made, file)
    await lock()
    for (const [blocked, message] of [
      [metaFile(state), /^Error: (?!Recovery failed)/],
      [vault(state), /Recovery could not be confirmed/],
    ] as const) {
      mkdirSync(`${blocked}.tmp`)
      await assert.rejects(recover(made, token), message)
      assert.equal(state.session, undefined)
      rmSync(`${blocked}.tmp`, { recursive: true })
      assert.equal(state.attempts.failed, 0, 'the key was right')
    }
    await (await program(t, state)).unlock()
  })
})

test('who has reset the passwords, never saved the new key and forgets his password again gets back what the old key opens', async t => {
  const made = await business(t)
  const { state, file, ask, lock } = made
  const token = await saveKey(made, file)
  await ask('record-change', 'client', { name: 'Before the reset' })
  await lock()
  await ask('recovery-login-reset', { token, newPassword: 'forgotten too', confirmResetUsers: true })
  await ask('record-change', 'client', { name: 'Since then' })
  await lock()
  const again = { token, newPassword: 'third' }
  await assert.rejects(
    ask('recovery-login-reset', { ...again, confirmResetUsers: true }),
    /still opens the backups from its time on another computer/,
  )
  const old = copiesIn(`${vault(state)}.backups`).find(copy => envelope(read(copy)).salt !== envelope(read(vault(state))).salt) ?? ''
  const anotherComputer = await program(t)
  rmSync(vault(state))
  // The same where only copies are left here.
  for (const { state, ask, choose } of [anotherComputer, made]) {
    state.attempts.waitUntil = 0
    choose('open', old)
    assert.deepEqual(
      (await ask('storage-recover', { ...again, confirm: true }))?.data.clients.map(({ name }) => name),
      ['Before the reset'],
    )
  }
})

test('a recovery key names those that it has taken the place of, and the vaults from before a reset', async t => {
  const made = await business(t)
  const { state, file, ask, lock } = made
  const sealed = () => envelope(read(vault(state)))
  const first = sealed()
  await saveKey(made, file)
  const second = sealed()
  const token = await saveKey(made, file)
  const third = sealed()
  await lock()
  await ask('recovery-login-reset', { token, newPassword: 'new password', confirmResetUsers: true })
  const ivs = [first, second, third].map(({ recovery }) => recovery?.iv)
  assert.deepEqual([third.recovery?.replaces, sealed().recovery?.replaces], [ivs.slice(0, 2), [...ivs, third.salt]])
})

test('an older copy that doesn’t know the last saved key asks for one', async t => {
  const made = await business(t, { keepsOriginals: false })
  const { state, file, lock, unlock } = made
  await saveKey(made, file)
  const older = readFileSync(vault(state))
  const last = await saveKey(made, file)
  await lock()
  writeFileSync(vault(state), older)
  assert.equal((await unlock()).recoveryPending, true)
  assert.equal(opens(state, last), false)
  await saveKey(made, file)
  await lock()
  assert.equal((await unlock()).recoveryPending, false)
})

for (const [what, harm] of Object.entries({
  'is lost': file => rmSync(file),
  'was exchanged for the one of the save before': file => copyFileSync(`${file}.previous`, file),
} satisfies Record<string, (file: string) => void>))
  test(`the last saved key brings the newest copy back where the vault ${what}`, async t => {
    const made = await business(t, { keepsOriginals: false })
    const { state, file, lock, ask, choose } = made
    await saveKey(made, file)
    const token = await saveKey(made, file)
    await lock()
    harm(vault(state))
    // The page takes this for the word that a copy is to be chosen.
    if (existsSync(vault(state))) {
      await assert.rejects(ask('recovery-login-reset', { token, newPassword: 'new password', confirmResetUsers: true }), /file is damaged/)
    }
    choose('open', copiesIn(`${vault(state)}.backups`)[0] ?? '')
    const { currentUser } = (await ask('storage-recover', { token, newPassword: 'new password', confirm: true })) ?? {}
    assert.equal(currentUser?.role, 'Owner')
    await lock()
    const again = ask('recovery-login-reset', { token, newPassword: 'another one', confirmResetUsers: true })
    await assert.rejects(again, /Recovery failed/, 'the records aren’t called damaged')
  })

test('who was shut out by a reset and recovers an old copy where the vault is damaged is out again with the Owner’s next login', async t => {
  const made = await business(t)
  const { state, file, ask, lock, unlock, choose, host } = made
  await ask('local-user-save', { name: 'Anna', role: 'Admin', password: 'Anna’s own', actorPassword: PASSWORD })
  const anna = { password: 'Anna’s own', userId: state.session?.db.access.users[1]?.id }
  const token = await saveKey(made, file)
  await ask('record-change', 'client', { name: 'Before' })
  await lock()
  const [old = ''] = copiesIn(`${vault(state)}.backups`)
  await ask('recovery-login-reset', { token, newPassword: 'new password', confirmResetUsers: true })
  await ask('record-change', 'client', { name: 'Since then' })
  await lock()
  writeFileSync(vault(state), 'damaged')
  choose('open', old)
  const opened = await ask('storage-recover', { password: anna.password, confirm: true })
  assert.equal(opened?.data.clients.length, 1)
  await ask('record-change', 'client', { name: 'Anna’s' })
  await lock()
  host.next('showMessageBox', { response: 0, checkboxChecked: false })
  assert.deepEqual(
    (await unlock('new password')).data.clients.map(({ name }) => name),
    ['Before', 'Since then'],
  )
  await lock()
  state.attempts.waitUntil = 0
  await assert.rejects(ask('vault-unlock', anna), /Wrong password/)
})
