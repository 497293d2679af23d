import assert from 'node:assert/strict'
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, describe, test } from 'node:test'
import { envelope } from '../vault/envelope.ts'
import { unwrapRecovery } from '../vault/recovery-key.ts'
import { type DiskMain, PASSWORD, startOn, temporaryFolder } from './disk.fake.ts'
import { vault } from './process.ts'

async function business(t: TestContext) {
  const folder = temporaryFolder(t)
  const main = startOn(folder)
  await main.unlock()
  return { folder, main, file: join(folder, 'key.txt') }
}

async function save(main: DiskMain, file: string) {
  main.next('saveFile', file)
  assert.equal(await main.call('recovery-key-export'), true)
  return tokenIn(file)
}

const tokenIn = (file: string) => /^Recovery key: (.+)$/m.exec(readFileSync(file, 'utf8'))?.[1] ?? ''
const opens = (main: DiskMain, token: string) => {
  try {
    return unwrapRecovery(envelope(readFileSync(vault(main.state))).recovery, token).equals(main.state.session!.key)
  } catch {
    return false
  }
}

describe('saving the recovery key', () => {
  test('gives the pending key first, then a new one that takes the place of the last', async t => {
    const { folder, main, file } = await business(t)
    assert.equal(await main.call('recovery-key-export'), false, 'cancelled')
    const { pendingRecovery } = main.state.session!
    writeFileSync(file, 'notes', { mode: 0o666 })
    const first = await save(main, file)
    assert.equal(first, pendingRecovery)
    assert.equal(statSync(file).mode & 0o777, 0o600)
    assert.match(
      readFileSync(file, 'utf8'),
      /^FERNLIGHT PRIVATE RECOVERY KEY\nInstallation serial: .{36}\nRecovery key: FLR2-.{71}\n\nKeep .+\n$/,
    )
    assert.equal(main.publicState().recoveryPending, false)
    assert.equal((await startOn(folder).unlock()).recoveryPending, false)

    const second = await save(main, file)
    assert.deepEqual([opens(main, first), opens(main, second)], [false, true])
    assert.deepEqual(
      readdirSync(folder).filter(name => name.includes('key')),
      ['key.txt'],
    )
  })

  test('leaves the old key in force, and its file alone, when the vault can’t be written', async t => {
    const { main, file } = await business(t)
    const old = await save(main, file)
    mkdirSync(`${vault(main.state)}.tmp`)
    main.next('saveFile', file)
    await assert.rejects(main.call('recovery-key-export'), /EISDIR/)
    assert.deepEqual([tokenIn(file), opens(main, old)], [old, true])
    assert.deepEqual(
      readdirSync(join(file, '..')).filter(name => name.includes('key')),
      ['key.txt'],
    )
    assert.equal(main.publicState().recoveryPending, false)
  })

  test('tells where the new key is when its file can’t get the chosen name', async t => {
    const { folder, main, file } = await business(t)
    mkdirSync(join(file, 'folder'), { recursive: true })
    main.next('saveFile', file)
    const failure = await main.call('recovery-key-export').catch((error: Error) => error.message)
    const [, name = ''] = /in the file “(.+)”/.exec(String(failure)) ?? []
    assert.ok(opens(main, tokenIn(join(folder, name))))
    assert.equal(main.publicState().recoveryPending, true)
    rmSync(file, { recursive: true })
    assert.equal(await save(main, file), tokenIn(join(folder, name)), 'the same key once more')
  })
})

describe('a recovery key', () => {
  const recover = (main: DiskMain, token: string, more: object = {}) =>
    main.call('recovery-login-reset', { token, newPassword: 'new password', confirmResetUsers: true, ...more })

  test('opens the business when every password is lost, and shuts everybody else out', async t => {
    const { folder, main, file } = await business(t)
    const anna = { name: 'Anna', role: 'Admin', password: 'anna’s own', actorPassword: PASSWORD }
    await main.call('local-user-save', anna)
    const old = await save(main, file)
    const before = envelope(readFileSync(vault(main.state)))
    await assert.rejects(recover(main, old), /Lock the application/)
    main.lock()
    await assert.rejects(recover(main, old, { confirmResetUsers: false }), /Confirm that recovery resets/)

    const state = await recover(main, ` ${old.toLowerCase().replace('flr2', 'FLR2')}\n`)
    assert.deepEqual([state.currentUser.name, state.recoveryPending], ['Owner', true])
    assert.deepEqual(
      main.records.access.users.map(({ name, active, slot }) => [name, active, slot !== undefined]),
      [
        ['Owner', true, true],
        ['Anna', false, false],
      ],
    )
    const after = envelope(readFileSync(vault(main.state)))
    assert.notEqual(after.salt, before.salt, 'backups of the new key lie apart')
    assert.deepEqual([opens(main, old), opens(main, main.state.session?.pendingRecovery ?? '')], [false, true])
    main.lock()
    await assert.rejects(main.unlock(), /Wrong password/)
    assert.equal((await startOn(folder).unlock('new password')).recoveryPending, true)
  })

  test('that is wrong changes nothing and counts as an attempt', async t => {
    const { main } = await business(t)
    main.lock()
    const whole = readFileSync(vault(main.state))
    await assert.rejects(recover(main, `FLR2${'-00000000'.repeat(8)}`), /Recovery failed.* Current records were kept/)
    await assert.rejects(recover(main, ''), /Wait before trying again/)
    await assert.rejects(main.unlock(), /Too many attempts/)
    assert.deepEqual(readFileSync(vault(main.state)), whole)
  })

  test('whose new vault can’t be written leaves the old one as it is', async t => {
    const { main, file } = await business(t)
    const token = await save(main, file)
    main.lock()
    mkdirSync(`${vault(main.state)}.tmp`)
    await assert.rejects(recover(main, token), { code: 'RECOVERY_WRITE_UNCONFIRMED' })
    assert.equal(main.state.session, undefined)
    rmSync(`${vault(main.state)}.tmp`, { recursive: true })
    await startOn(join(file, '..')).unlock()
  })
})
