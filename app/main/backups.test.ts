import assert from 'node:assert/strict'
import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { type TestContext, describe, test } from 'node:test'
import { setClock } from '../shared/business-date.ts'
import { type DiskMain, PASSWORD, startOn, temporaryFolder } from './disk.fake.ts'
import { vault } from './process.ts'

async function business(t: TestContext) {
  setClock(() => Date.parse('2026-10-15T12:00:00Z'))
  t.after(() => setClock())
  const folder = temporaryFolder(t)
  const main = startOn(folder)
  await main.unlock()
  return { folder, main, file: join(folder, 'elsewhere', 'copy.flvault') }
}

/** Saves a change that can be told from others. */
const rename = (main: DiskMain, name: string, nextInvoice = 1) =>
  main.state.writes.run(() => {
    const copy = main.copy()
    copy.company.name = name
    copy.company.nextInvoice = Math.max(copy.company.nextInvoice, nextInvoice)
    main.commit(copy)
  })

async function saveBackup(main: DiskMain, file: string) {
  main.next('saveFile', file)
  assert.equal(await main.call('backup-save'), true)
}

describe('an encrypted backup', () => {
  test('keeps what stood under its name, and is noted in the activity log', async t => {
    const { main, file } = await business(t)
    assert.equal(await main.call('backup-save'), false)
    const asked = main.calls.find(([name]) => name === 'saveFile')?.[1] as { defaultPath: string }
    assert.equal(asked.defaultPath, 'ZRN Pane-backup-2026-10-15.flvault')
    await saveBackup(main, file)
    const first = readFileSync(file)
    await saveBackup(main, file)
    assert.deepEqual(readFileSync(`${file}.previous`), first)
    const [{ action, destination, visibility } = {} as never] = main.records.activity
    assert.deepEqual([action, destination, visibility], ['Created encrypted backup', file, 'admins'])
    assert.ok(main.publicState().storageSafety.backup?.manualVerifiedAt)
    main.next('saveFile', vault(main.state))
    await assert.rejects(main.call('backup-save'), /different from your current storage/)
  })

  test('brings back the records, but not old users, passwords and numbers', async t => {
    const { main, file } = await business(t)
    await rename(main, 'Before', 12)
    await saveBackup(main, file)
    await rename(main, 'After', 40)
    await main.call('password-change', { oldPassword: PASSWORD, newPassword: 'new password' })
    const history = main.records.activity.length

    const restore = (more: object = {}) => {
      main.next('openFile', file)
      return main.call('backup-restore', { actorPassword: 'new password', password: PASSWORD, ...more })
    }
    await assert.rejects(restore({ actorPassword: PASSWORD }), /Password verification failed/)
    await assert.rejects(restore({ password: 'a guess' }), {
      message: 'Cannot restore: The password does not open this backup. Current records were not silently reset.',
    })
    assert.equal(main.records.company.name, 'After')

    await restore()
    assert.deepEqual([main.records.company.name, main.records.company.nextInvoice], ['Before', 40])
    assert.ok(main.records.activity.length > history)
    assert.equal(main.records.activity[0]?.action, 'Restored financial records; retained current business accounts and history')
    const kept = readdirSync(`${vault(main.state)}.backups`).filter(name => name.startsWith('before-restore-'))
    assert.equal(kept.length, 1)
    main.lock()
    assert.equal((await main.unlock('new password')).data.company.name, 'Before')
  })

  test('of the very file that is open is refused', async t => {
    const { main } = await business(t)
    main.next('openFile', vault(main.state))
    await assert.rejects(main.call('backup-restore', { actorPassword: PASSWORD, password: PASSWORD }), /not current storage/)
  })
})

test('a second place gets a copy of every save from then on', async t => {
  const { folder, main, file } = await business(t)
  const choose = (place: string) => {
    main.next('openFile', place)
    return main.call('backup-location-choose')
  }
  const inside = join(`${vault(main.state)}.backups`, 'inside')
  mkdirSync(inside)
  for (const wrong of [folder, inside]) await assert.rejects(choose(wrong), /separate folder or external drive/)
  await assert.rejects(choose(join(folder, 'missing')), /ENOENT/)
  assert.equal(main.records.preferences.backupLocation, undefined)

  mkdirSync(dirname(file))
  await choose(dirname(file))
  const [copies = ''] = readdirSync(dirname(file))
  assert.equal(copies, `ZRNPane-${main.records.installationId}`)
  const [generation = ''] = readdirSync(join(dirname(file), copies))
  assert.deepEqual(readFileSync(join(dirname(file), copies, generation, 'daily-2026-10-15.flvault')), readFileSync(vault(main.state)))
})

describe('damaged storage', () => {
  const recover = (main: DiskMain, source: string, more: object = {}) => {
    main.next('openFile', source)
    return main.call('storage-recover', { password: PASSWORD, confirm: true, ...more })
  }

  test('is recovered from a copy, which stays as it is', async t => {
    const { folder, main } = await business(t)
    await rename(main, 'Saved last but one')
    await rename(main, 'Saved last')
    await assert.rejects(recover(main, ''), /Lock the application/)
    const file = vault(main.state)
    const previous = readFileSync(`${file}.previous`)
    writeFileSync(file, 'damaged')

    const again = startOn(folder)
    await assert.rejects(recover(again, `${file}.previous`, { confirm: false }), /Confirm recovery before/)
    const named = () => readdirSync(`${file}.backups`).filter(name => name.startsWith('before-recovery-'))
    assert.deepEqual(named(), [])
    again.state.attempts.waitUntil = 0
    const state = await recover(again, `${file}.previous`)
    assert.deepEqual([state?.data.company.name, state?.recoveryPending], ['Saved last but one', true])
    assert.deepEqual(readFileSync(join(`${file}.backups`, named()[0] ?? '')), previous)
    assert.ok(
      readdirSync(folder).some(name => name.includes('.corrupt-')),
      'the damaged file is kept',
    )
    assert.equal(again.records.activity[0]?.action, 'Explicit recovery from encrypted backup')
    assert.equal((await startOn(folder).unlock()).data.company.name, 'Saved last but one')
  })

  test('takes no copy of another business, and no guessing', async t => {
    const { folder, main, file } = await business(t)
    const { main: other } = await business(t)
    mkdirSync(dirname(file))
    copyFileSync(vault(other.state), file)
    rmSync(vault(main.state))
    const again = startOn(folder)
    await assert.rejects(recover(again, file), /belongs to another business/)
    again.state.attempts.waitUntil = 0
    await assert.rejects(recover(again, `${vault(main.state)}.backups`), /Storage recovery failed/)
    again.state.attempts.waitUntil = 0
    await assert.rejects(recover(again, file, { password: 'a guess' }), /The password does not open this backup/)
    await assert.rejects(recover(again, file), /Wait before trying again/)
    assert.ok(!existsSync(vault(main.state)))
  })
})
