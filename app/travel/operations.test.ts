import assert from 'node:assert/strict'
import { copyFileSync, existsSync, globSync, mkdirSync, readdirSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { stepwise, unbroken } from '../main/faults.fake.ts'
import { createMainSide } from '../main/main-side.ts'
import { activeProfile, vault } from '../main/process.ts'
import { PASSWORD, type Program, program } from '../main/program.fake.ts'
import { addReceipt, pdf } from '../main/receipts.fake.ts'
import { carrierOf } from '../main/session/carrier.ts'
import { opening } from '../main/session/opening.ts'
import type { OperationName } from '../shared/operations/index.ts'
import type { BusinessRecords } from '../shared/records.ts'
import type { UsbProgress } from '../shared/travel.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { findDrive, open } from './drive.ts'
import { travelHandlers } from './operations.ts'

const DEVICE = 'd'.repeat(64)

/** An office with a business that has a receipt, an installed program of three small files, and a drive. */
async function office(t: TestContext, options: { keepsOriginals?: boolean } = {}) {
  const made = await program(t, options)
  Object.assign(made.state, { device: Promise.resolve(DEVICE) })
  await made.open()
  await made.save(records => {
    records.company.name = 'Hill Plumbing'
    addReceipt(records, pdf())
  })
  const installed = temporaryFolder(t)
  for (const part of ['1.0.78/program.mjs.unpacked', '1.0.77']) mkdirSync(join(installed, 'resources', part), { recursive: true })
  for (const file of [
    'ZRNPane.exe',
    'LICENSE.txt',
    'Uninstall.exe',
    'resources/1.0.78/program.mjs',
    'resources/1.0.78/program.mjs.unpacked/start.cjs',
    'resources/1.0.77/program.mjs',
  ]) {
    writeFileSync(join(installed, file), file.repeat(9))
  }
  const side = createMainSide(made.host, made.state)
  const carrier = carrierOf(made.state, side, opening(side.main, made.state, side))
  const handlers = travelHandlers(side.main, carrier, { program: installed, version: '1.0.78', userData: made.state.folder })
  const drive = temporaryFolder(t)
  const folderOf = () => join(drive, readdirSync(drive).find(name => name.startsWith('ZRN-Pane')) ?? '')
  return {
    ...made,
    carrier,
    drive,
    installed,
    folderOf,
    prepare(to = drive) {
      made.choose('open', to)
      return side.main.transaction(() => handlers['usb-prepare']())
    },
    look(folder = folderOf()) {
      made.choose('open', folder)
      return side.main.transaction(() => handlers['usb-return-open']())
    },
    merge: (token?: string) => side.main.transaction(() => handlers['usb-return-merge']({ token, confirm: true })),
    resume: () => side.main.transaction(() => handlers['usb-trip-cancel']({ confirm: true })),
    clear: () => handlers['usb-return-clear'](),
  }
}

/** Starts the program from the drive, somewhere else. */
async function away(t: TestContext, folder: string) {
  const drive = open(folder)!
  const usb = await program(t, { folder: drive.folder, drive })
  await usb.unlock()
  return {
    ...usb,
    async leave() {
      await usb.lock()
      drive.release()
    },
  }
}

const renamed = (name: string) => (records: BusinessRecords) => void (records.company.name = name)
const AWAY = /This business is on USB/

for (const keepsOriginals of [true, false]) {
  test(`a business goes along${keepsOriginals ? ' with its store of receipts' : ''}, and its work comes home`, async t => {
    const here = await office(t, { keepsOriginals })
    const result = await here.prepare()
    assert.equal(result?.destination, here.folderOf())
    assert.deepEqual(readdirSync(here.drive).length, 1)
    assert.deepEqual(
      readdirSync(here.folderOf()).toSorted(),
      ['LICENSE.txt', 'READ-ME-USB.txt', 'Workspace', 'ZRN-Portable.json', 'ZRNPane.exe', 'resources'].toSorted(),
    )
    assert.deepEqual(readdirSync(join(here.folderOf(), 'resources')), ['1.0.78'])
    const told = here.window.pushed.filter(([name]) => name === 'usb-progress').map(([, value]) => (value as UsbProgress).phase)
    assert.deepEqual([...new Set(told)], ['planning', 'copying', 'verifying', 'workspace', 'finalizing', 'finished'])
    await assert.rejects(here.save(renamed('Office')), AWAY)

    const there = await away(t, here.folderOf())
    await assert.rejects(here.look(), /already open/)
    await there.save(records => {
      renamed('Hill Plumbing and Heating')(records)
      addReceipt(records, pdf(2000))
    })
    await there.leave()

    const review = await here.look()
    assert.deepEqual(
      review?.changes.filter(({ added, updated }) => added + updated > 0).map(({ key }) => key),
      ['expenses', 'company'],
    )
    assert.equal((await here.merge(review?.token)).usbMarked, true)
    const { db } = here.state.session!
    assert.deepEqual([db.company.name, db.expenses.length], ['Hill Plumbing and Heating', 2])
    await here.save(renamed('Home again'))
    assert.ok(readdirSync(join(here.state.folder, 'business.flvault.backups')).some(name => name.startsWith('before-usb-return-')))
    await here.lock()
    assert.equal((await here.unlock()).data.expenses.length, 2)

    const old = await away(t, here.folderOf())
    await assert.rejects(old.save(renamed('Too late')), /trip is finished/)
  })
}

test('whatever stops a preparation leaves the office at work and nothing on the drive', async t => {
  const here = await office(t)
  const links = temporaryFolder(t)
  symlinkSync(here.installed, join(links, 'program'), 'junction')
  const inside = [here.installed, here.state.folder, join(here.state.folder, 'businesses'), join(links, 'program')]
  mkdirSync(join(here.state.folder, 'businesses'), { recursive: true })
  for (const folder of inside) await assert.rejects(here.prepare(folder), /Choose a separate USB drive/)
  const program = join(here.installed, 'ZRNPane.exe')
  renameSync(program, `${program}.away`)
  await assert.rejects(here.prepare(), /program files were not found/)
  assert.deepEqual(readdirSync(here.drive), [])
  renameSync(`${program}.away`, program)
  await here.save(renamed('Still here'))
  assert.equal(here.state.usbPreparing, false)
})

test('a business with which nobody could work on the drive stays here', async t => {
  const here = await office(t)
  const profile = activeProfile(here.state)
  profile.authMode = 'google'
  await assert.rejects(here.prepare(), /set an offline password/)
  delete profile.authMode
  await here.save(records => void (records.cloudPublish116 = { isSent: true }))
  await assert.rejects(here.prepare(), /on its way to the cloud/)
  await here.save(records => {
    delete records.cloudPublish116
    records.sync99 = { pending: { applyOnReceipt: true } }
  })
  await assert.rejects(here.prepare(), /awaiting server confirmation/)
  assert.ok(!here.window.pushed.some(([name]) => name === 'usb-progress'), 'nobody waits for a copy first')
})

test('a drive that is pulled out at the last moment leaves the office at work', async t => {
  const here = await office(t)
  const { pushed } = here.window
  pushed.push = (...sent) => {
    if ((sent[0]?.[1] as UsbProgress | undefined)?.phase === 'finalizing') renameSync(here.drive, `${here.drive}-gone`)
    return Array.prototype.push.apply(pushed, sent)
  }
  await assert.rejects(here.prepare())
  renameSync(`${here.drive}-gone`, here.drive)
  assert.equal(here.state.session?.db.travelState?.history[0]?.status, 'cancelled')
  await here.save(renamed('Still here'))
})

test('a drive that is pulled out when its folder has just got its name keeps the office waiting, and the work there comes home', async t => {
  const here = await office(t)
  let refusal: unknown
  await stepwise(
    () => (name, args, act) => {
      act()
      if (name === 'renameSync' && String(args[1]).startsWith(here.drive)) unbroken.renameSync(here.drive, `${here.drive}-gone`)
    },
    () =>
      here.prepare().catch(error => {
        refusal = error
      }),
  )
  assert.match(String(refusal), /remains read-only/)
  assert.ok(here.window.pushed.some(([name]) => name === 'state-changed'))
  renameSync(`${here.drive}-gone`, here.drive)
  const there = await away(t, here.folderOf())
  await there.save(renamed('Begun all the same'))
  await there.leave()
  await here.merge((await here.look())?.token)
  assert.equal(here.state.session?.db.company.name, 'Begun all the same')
})

test('a trip that never got its name, or is given up, never comes home', async t => {
  const here = await office(t)
  await here.prepare()
  // As if the power had gone between the office's save and the folder's name.
  const [folder, id] = [here.folderOf(), here.state.session!.db.travelState!.active!.payload.tripId]
  const hidden = join(here.drive, `.ZRN-travel-${id}.preparing`)
  renameSync(folder, hidden)
  assert.throws(() => findDrive(hidden), /finished or not ready/)
  await here.resume()
  assert.equal(existsSync(hidden), false)
  await here.save(records => {
    renamed('Goes on')(records)
    records.email.paused = false
  })

  await here.prepare()
  const second = await away(t, here.folderOf())
  await second.save(renamed('Lost'))
  await second.leave()
  await here.resume()
  await assert.rejects(here.look(), /Open the office business that prepared/)
  assert.equal(here.state.session?.db.company.name, 'Goes on')
  assert.equal(here.state.session?.db.email.paused, true)
})

test('what was looked at must still be there when it is confirmed', async t => {
  const here = await office(t)
  await here.prepare()
  const looked = await here.look()
  await assert.rejects(here.merge('other'), /preview expired/)
  const folder = here.folderOf()
  renameSync(folder, `${folder}-gone`)
  await assert.rejects(here.merge(looked?.token), /Reconnect the same drive/)
  renameSync(`${folder}-gone`, folder)
  const { backup } = here.carrier
  here.carrier.backup = async () => Promise.resolve(renameSync(folder, `${folder}-gone`))
  await assert.rejects(here.merge(looked?.token), /Reconnect the same drive/, 'nobody could mark there that the work has come home')
  here.carrier.backup = backup
  renameSync(`${folder}-gone`, folder)
  here.clear()
  await assert.rejects(here.merge(looked?.token), /preview expired/)

  // Somebody works on the drive once more after the look.
  const again = await here.look()
  rmSync(join(folder, 'Workspace/workspace.lock'))
  const there = await away(t, folder)
  await there.save(renamed('After the look'))
  await there.leave()
  await assert.rejects(here.merge(again?.token))
  await assert.rejects(here.save(renamed('Office')), AWAY)
  const last = await here.look()
  await here.merge(last?.token)
  assert.equal(here.state.session?.db.company.name, 'After the look')
})

test('a business that goes on from an older backup comes home, too', async t => {
  const here = await office(t)
  // Nothing was saved since: its next save goes on behind the numbers that were given after the backup.
  here.state.meta.maxInvoice = 50
  await here.prepare()
  const there = await away(t, here.folderOf())
  await there.save(renamed('Away'))
  await there.leave()
  await here.merge((await here.look())?.token)
  const { name, nextInvoice } = here.state.session!.db.company
  assert.deepEqual([name, nextInvoice], ['Away', 50])
})

test('an office that was damaged meanwhile, and is back from its own backup, takes the work home', async t => {
  const here = await office(t)
  await here.save(({ email }) => void (email.paused = false))
  await here.prepare()
  const there = await away(t, here.folderOf())
  await there.save(renamed('Away'))
  await there.leave()
  await here.lock()
  const file = vault(here.state)
  const [copy = ''] = globSync(`${file}.backups/*/daily-*.flvault`)
  writeFileSync(file, 'damaged')
  here.choose('open', copy)
  await here.ask('storage-recover', { password: PASSWORD, confirm: true })
  await here.merge((await here.look())?.token)
  assert.equal(here.state.session?.db.company.name, 'Away')
})

for (const isDamaged of [false, true]) {
  const what = isDamaged ? 'a backup of the office' : 'the office'
  test(`a recovery key gives ${what} a key of its own, and its user decides whether that may end the trip`, async t => {
    const here = await office(t)
    const token = here.state.session!.pendingRecovery
    await here.prepare()
    const there = await away(t, here.folderOf())
    await there.save(renamed('Away'))
    await there.leave()
    const file = vault(here.state)
    const [copy = ''] = globSync(`${file}.backups/*/daily-*.flvault`)
    async function leave() {
      await here.lock()
      if (isDamaged) writeFileSync(file, 'damaged')
    }
    const typed = { token, newPassword: 'another password', confirm: true, confirmResetUsers: true }
    function recover() {
      if (isDamaged) here.choose('open', copy)
      return here.ask(isDamaged ? 'storage-recover' : 'recovery-login-reset', typed)
    }
    const answer = (response: number) => here.host.next('showMessageBox', { response, checkboxChecked: false })
    await leave()
    answer(1)
    await assert.rejects(recover(), /Nothing was opened/)
    if (isDamaged) here.choose('open', copy)
    await (isDamaged ? here.ask('storage-recover', { password: PASSWORD, confirm: true }) : here.unlock())
    assert.ok((await here.look())?.token, 'the work can still come home')
    await leave()
    answer(0)
    await recover()
    await here.save(records => {
      assert.equal(records.email.paused, true)
      renamed('Office')(records)
    })
    assert.equal(here.state.session?.db.travelState?.history[0]?.status, 'cancelled')
  })
}

test('a company of an account takes the password on the drive, where nobody is signed in', async t => {
  const here = await office(t)
  const company = { accountId: 'account-1', company: 'company-1', userId: 'owner', offlineConfigured: true, environment: 'live' }
  await here.save(records => Object.assign(records, { cloud114: company }))
  await here.prepare()
  const there = await away(t, here.folderOf())
  const { authMode, sensitiveActionUsesGoogle, cloudSync } = await there.ask('public-state')
  assert.deepEqual([authMode, sensitiveActionUsesGoogle, cloudSync], ['local', false, false])
  await there.leave()
})

test('where the office is lost while the business is away, a copy from the drive goes on as the office on another computer', async t => {
  const here = await office(t)
  await here.prepare()
  const there = await away(t, here.folderOf())
  await there.save(renamed('Newest'))
  const copy = join(here.drive, 'copy.flvault')
  there.choose('save', copy)
  await there.ask('backup-save')
  await there.leave()

  const fresh = await program(t)
  fresh.choose('open', copy)
  const state = await fresh.ask('storage-recover', { password: PASSWORD, confirm: true })
  assert.deepEqual([state?.travel.mode, state?.travel.status], ['office', 'available'])
  await fresh.save(({ company }) => assert.equal(company.name, 'Newest'))
})

test('what can’t be done on the drive, in the office meanwhile, or after the trip is refused there, each with its reason', async t => {
  const typed = { password: PASSWORD, actorPassword: PASSWORD, confirm: true }
  type Refused = readonly [reason: RegExp, names: readonly OperationName[]]
  const refuses = async ({ ask }: Pick<Program, 'ask'>, cases: readonly Refused[]) => {
    for (const [reason, names] of cases) for (const name of names) await assert.rejects(ask(name, typed), reason, name)
  }
  const accounts = ['local-user-save', 'password-change', 'ownership-transfer', 'backup-restore', 'setup-apply'] as const
  const onDrive: readonly Refused[] = [
    [/on your office computer/, [...accounts, 'business-create', 'business-rename', 'recovery-login-reset', 'storage-recover']],
    [/on your office computer/, ['recovery-key-export', 'old-invoice-mark-unpaid', 'invoice-import-undo']],
    [/Open the office business that prepared/, ['usb-return-open']],
    [/No USB trip is active/, ['usb-trip-cancel']],
    [/in the installed office program/, ['business-status-set', 'local-deletion-confirm']],
    [/not copied to USB/, ['google-account-status']],
    [/installed Windows app/, ['gmail-connect']],
  ]
  const here = await office(t)
  await here.prepare()
  const there = await away(t, here.folderOf())
  await refuses(there, [...onDrive, [/from the installed office program/, ['usb-prepare']], [/office business/, ['object-vault-migrate']]])
  await there.leave()

  const changes = ['usb-prepare', 'object-vault-migrate', 'workspace-sync-set', 'cloud-publish-preview'] as const
  await refuses(here, [[AWAY, [...accounts, ...changes, 'old-invoice-mark-unpaid', 'invoice-import-undo']]])
  await here.merge((await here.look())?.token)
  const old = await away(t, here.folderOf())
  await refuses(old, [...onDrive, [/This USB trip is finished/, changes]])
  await old.leave()
})

test('where the office computer was replaced, the drive’s own file brings the work there: to an empty program, or over an older backup', async t => {
  const here = await office(t)
  const before = join(temporaryFolder(t), 'before.flvault')
  here.choose('save', before)
  await here.ask('backup-save')
  await here.prepare()
  const there = await away(t, here.folderOf())
  await there.save(renamed('Work on the drive'))
  await there.leave()
  const file = join(here.folderOf(), 'Workspace', 'business.flvault')
  for (const hasBackup of [false, true]) {
    const next = await program(t)
    next.choose('open', hasBackup ? before : file)
    await next.ask('storage-recover', { password: PASSWORD, confirm: true })
    await next.lock()
    await next.open()
    if (hasBackup) {
      next.choose('open', file)
      await next.ask('backup-restore', { actorPassword: PASSWORD, password: PASSWORD })
    }
    assert.match(JSON.stringify(next.host.calls), /Do not continue work in the old USB copy/)
    await next.lock()
    const { data, travel } = await next.unlock()
    assert.deepEqual([data.company.name, data.expenses.length, travel.status], ['Work on the drive', 1, 'available'])
    await next.save(renamed('At work again'))
  }
})

test('records from before a trip, however they come back, end it only where somebody agrees', async t => {
  const here = await office(t)
  const { state, host, ask, choose, lock, unlock } = here
  const before = join(temporaryFolder(t), 'before.flvault')
  choose('save', before)
  await ask('backup-save')
  await here.prepare()
  await lock()
  const NOTHING = /Nothing was opened, and nothing was changed/
  writeFileSync(vault(state), 'damaged')
  choose('open', before)
  await assert.rejects(ask('storage-recover', { password: PASSWORD, confirm: true }), NOTHING)

  // As a synchronised folder does.
  copyFileSync(before, vault(state))
  const answers = (...responses: number[]) => {
    for (const response of responses) host.next('showMessageBox', { response, checkboxChecked: false })
  }
  const olderRecords = 1
  for (const _ of ['once', 'and again']) {
    answers(olderRecords)
    await assert.rejects(unlock(), NOTHING)
  }
  answers(olderRecords, 0)
  await unlock()
  await here.save(renamed('At work in the office'))
})

test('a backup from before a trip ends it only where somebody agrees, and on another computer the drive itself brings its work home', async t => {
  const here = await office(t)
  const { state, ask, choose, lock, unlock } = here
  const backup = join(temporaryFolder(t), 'before.flvault')
  choose('save', backup)
  await ask('backup-save')
  await here.prepare()
  const there = await away(t, here.folderOf())
  await there.save(renamed('Work on the drive'))
  await there.leave()
  await lock()
  const recover = (file: string) => {
    state.attempts.waitUntil = 0
    choose('open', file)
    return ask('storage-recover', { password: PASSWORD, confirm: true })
  }
  await assert.rejects(recover(backup), /Nothing was opened, and nothing was changed/)

  await unlock()
  Object.assign(state, { device: Promise.resolve('e'.repeat(64)) })
  await assert.rejects(here.look(), /began on another computer.*Workspace.business\.flvault/)
  await lock()
  const boxes = () => here.host.calls.filter(([name]) => name === 'showMessageBox')
  const asked = boxes().length
  assert.equal((await recover(join(here.folderOf(), 'Workspace', 'business.flvault')))?.data.company.name, 'Work on the drive')
  const [told, ...more] = boxes().slice(asked)
  assert.match(JSON.stringify(told), /Do not continue work in the old USB copy/)
  assert.deepEqual(more, [])
  await here.save(renamed('Home'))
})
