import assert from 'node:assert/strict'
import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { afterEach, type TestContext, describe, test } from 'node:test'
import { verify } from '../../records/activity/audit.ts'
import { setClock } from '../../shared/business-date.ts'
import { envelope } from '../../vault/envelope.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import * as profiles from '../../vault/profiles.ts'
import { candidates } from '../../vault/storage-inspection.ts'
import { save as saveOldInvoice } from '../../old-invoices/register.ts'
import { vault } from '../process.ts'
import { PASSWORD, type Program, program, saveKey } from '../program.fake.ts'
import { addReceipt, pdf } from '../receipts.fake.ts'
import { business as sample } from '../sample.fake.ts'
import { manyClients } from '../saver.fake.ts'

afterEach(() => setClock())

async function business(t: TestContext) {
  setClock(() => Date.parse('2026-10-15T12:00:00Z'))
  const made = await program(t, { keepsOriginals: false })
  await made.open()
  return { ...made, file: join(made.state.folder, 'elsewhere', 'copy.flvault') }
}

/** The user takes the file that is chosen already. */
const takeProposed = (host: Program['host']) =>
  host.next('showOpenDialog', () => {
    const [, { defaultPath = '' }] = host.calls.findLast(([name]) => name === 'showOpenDialog') as [string, { defaultPath?: string }]
    return { canceled: false, filePaths: [defaultPath] }
  })

/** Saves a change that can be told from others. */
const rename = ({ save }: Program, name: string, nextInvoice = 1) =>
  save(({ company }) => Object.assign(company, { name, nextInvoice: Math.max(company.nextInvoice, nextInvoice) }))

async function saveBackup({ choose, ask }: Program, file: string) {
  choose('save', file)
  assert.equal(await ask('backup-save'), true)
}

describe('an encrypted backup', () => {
  test('keeps what stood under its name, and is noted in the activity log', async t => {
    const made = await business(t)
    const { host, state, window, file, ask, choose } = made
    assert.equal(await ask('backup-save'), false)
    const asked = host.calls.find(([name]) => name === 'showSaveDialog')?.[1] as { defaultPath: string }
    assert.equal(asked.defaultPath, 'ZRN Pane-backup-Business 1-2026-10-15.flvault')
    await saveBackup(made, file)
    const first = readFileSync(file)
    await saveBackup(made, file)
    assert.deepEqual(readFileSync(`${file}.previous`), first)
    const entry = state.session?.db.activity[0]
    assert.deepEqual([entry?.action, entry?.['destination'], entry?.['visibility']], ['Created encrypted backup', file, 'admins'])
    assert.deepEqual(window.pushed.at(-1), ['state-changed'], 'the page shows the entry')
    assert.ok((await ask('public-state')).storageSafety.backup?.manualVerifiedAt)
    const other = { id: '0a1b2c3d-4e5f-4a6b-8c7d-9e0f1a2b3c4d', label: 'Shop' }
    state.meta.profiles.push(other)
    for (const storage of [vault(state), profiles.file(state.meta, state.folder, other.id)]) {
      choose('save', storage)
      await assert.rejects(ask('backup-save'), /keeps its own files there/)
    }
  })

  test('brings back the records, but not old users, passwords and numbers', async t => {
    const made = await business(t)
    const { state, file, ask, choose, lock, unlock } = made
    await rename(made, 'Before', 12)
    await saveBackup(made, file)
    await rename(made, 'After', 40)
    const onItsWay = { version: 1, isSent: true }
    await made.save(records => void (records.cloudPublish116 = onItsWay))
    await ask('password-change', { oldPassword: PASSWORD, newPassword: 'new password' })
    const history = state.session?.db.activity.length ?? 0
    const second = temporaryFolder(t)
    choose('open', second)
    await ask('backup-location-choose')
    await lock()
    state.meta.maxInvoice = 1 // as after the settings were lost
    await unlock('new password')

    const restore = (more: object = {}) => {
      choose('open', file)
      return ask('backup-restore', { actorPassword: 'new password', password: PASSWORD, ...more })
    }
    await assert.rejects(restore({ password: 'a guess' }), {
      message:
        'Cannot restore: That password does not open this backup. Use the password you had when you saved it. Current records were not silently reset.',
    })
    const whole = readFileSync(file)
    writeFileSync(file, whole.subarray(0, -99))
    await assert.rejects(restore(), /^Error: Cannot restore: Invalid encrypted file\./)
    writeFileSync(file, whole)
    assert.equal(state.session?.db.company.name, 'After')

    await restore()
    const { company, activity, preferences, cloudPublish116 } = state.session.db
    assert.deepEqual([company.name, company.nextInvoice, preferences.backupLocation], ['Before', 40, second])
    assert.deepEqual(cloudPublish116, onItsWay, 'others may give its next number')
    assert.ok(activity.length > history)
    assert.equal(activity[0]?.action, 'Restored financial records; retained current business accounts and history')
    const kept = readdirSync(`${vault(state)}.backups`).filter(name => name.startsWith('before-restore-'))
    assert.equal(kept.length, 1)
    await assert.rejects(restore({ actorPassword: PASSWORD }), /Password verification failed/)
    await lock()
    assert.equal((await unlock('new password')).data.company.name, 'Before')
  })

  test('of another business on this computer takes the place of the open one only where that is meant', async t => {
    const made = await business(t)
    const { state, file, host, ask, choose } = made
    await rename(made, 'First')
    await saveBackup(made, file)
    await ask('business-create', 'A/B Shop')
    await made.open()
    await rename(made, 'Second')
    assert.equal(await ask('backup-save'), false)
    assert.match(JSON.stringify(host.calls.at(-1)), /ZRN Pane-backup-A_B Shop-2026-10-15\.flvault/)

    const restore = async (answer: number) => {
      choose('open', file)
      host.next('showMessageBox', { response: answer, checkboxChecked: false })
      const restored = await ask('backup-restore', { actorPassword: PASSWORD, password: PASSWORD })
      return [Boolean(restored), state.session?.db.company.name]
    }
    assert.deepEqual(await restore(1), [false, 'Second'])
    assert.match(JSON.stringify(host.calls), /This is a backup of “Business 1”\. It would replace all records of “A\/B Shop”\./)
    assert.deepEqual(await restore(0), [true, 'First'])
  })

  test('is saved under the proposed name, however long the business’s own is', async t => {
    const made = await program(t)
    await made.open()
    await made.save(records => addReceipt(records, pdf()))
    await made.ask('business-rename', 'Я'.repeat(80))
    assert.equal(await made.ask('backup-save'), false)
    const [, { defaultPath }] = made.host.calls.at(-1) as [string, { defaultPath: string }]
    await saveBackup(made, join(temporaryFolder(t), defaultPath))
  })

  test('tells which invoices were issued since, and which file has them, also after a move to a new computer', async t => {
    const made = await business(t)
    const { file, ask } = made
    const day = '2026-10-15'
    const issue = async ({ state, ask }: Program) => {
      const clientId = state.session?.db.clients[0]?.id
      const lines = [{ description: 'Hedge', quantity: 1, price: 60, vat: 0 }]
      await ask('record-change', 'document', { clientId, kind: 'invoice', date: day, due: day, supply: day, lines })
      await ask('record-change', 'issue', { id: state.session?.db.documents.at(-1)?.id ?? '' })
    }
    const restore = async ({ host, ask, choose }: Program, file: string) => {
      choose('open', file)
      host.calls.length = 0
      await ask('backup-restore', { actorPassword: PASSWORD, password: PASSWORD })
      return JSON.stringify(host.calls.filter(([name]) => name === 'showMessageBox'))
    }
    await ask('record-change', 'company', { name: 'Rowan Garden Care', address: '14 Orchard Lane, York' })
    await ask('record-change', 'client', { name: 'Acme', address: '2 Quay, Whitby' })
    await issue(made)
    await saveBackup(made, file)
    for (const computer of [made, await business(t)]) {
      assert.doesNotMatch(await restore(computer, file), /INV/)
      await issue(computer)
      const [, before = ''] = /records: INV-00002\. .* this file: ([^"]+)"/.exec(await restore(computer, file)) ?? []
      await restore(computer, before)
      assert.equal(computer.state.session?.db.documents.length, 2)
    }
  })

  test('tells on a new computer that invoices may have gone out since, whose numbers would come again', async t => {
    const made = await business(t)
    await made.ask('record-change', 'numbering', { series: 'invoice', next: 40 })
    await saveBackup(made, made.file)
    const restore = async ({ host, ask, choose }: Program) => {
      choose('open', made.file)
      await ask('backup-restore', { actorPassword: PASSWORD, password: PASSWORD })
      return JSON.stringify(host.calls.filter(([name]) => name === 'showMessageBox'))
    }
    assert.doesNotMatch(await restore(made), /go up to/)
    const told = /These records go up to 15.Oct.2026, 13:00\. If you have sent invoices since then/
    assert.match(await restore(await business(t)), told)
    const { host, ask, choose } = await program(t)
    choose('open', made.file)
    await ask('storage-recover', { password: PASSWORD, confirm: true })
    assert.match(JSON.stringify(host.calls.filter(([name]) => name === 'showMessageBox')), told)
  })

  test('lets in nobody again whom it knows to be shut out, though the records that it replaces are older, but always the Owner', async t => {
    const made = await business(t)
    const { state, file, host, ask, choose, lock } = made
    for (const name of ['Anna', 'Ben'])
      await ask('local-user-save', { name, role: 'Admin', password: `${name}’s own`, actorPassword: PASSWORD })
    const older = readFileSync(vault(state))
    const [anna, ben] = state.session!.db.access.users.slice(1).map(({ id }) => id)
    await ask('local-user-save', { id: anna, name: 'Anna', role: 'Admin', active: false, actorPassword: PASSWORD })
    await ask('password-change', { oldPassword: PASSWORD, newPassword: 'new password' })
    await saveBackup(made, file)
    await lock()
    writeFileSync(vault(state), older)
    for (const copies of ['backups', 'previous']) rmSync(`${vault(state)}.${copies}`, { recursive: true })
    host.next('showMessageBox', { response: 0, checkboxChecked: false })
    await ask('vault-unlock', { userId: ben, password: 'Ben’s own' })
    await ask('record-change', 'client', { name: 'Another way' })
    choose('open', file)
    await ask('backup-restore', { actorPassword: 'Ben’s own', password: 'Ben’s own' })
    const active = state.session?.db.access.users.map(({ active }) => active)
    assert.deepEqual(active, [true, false, true])
    const [, told] = host.calls.findLast(([name]) => name === 'showMessageBox') ?? []
    assert.match(JSON.stringify(told), /different access from the records that were here: Anna\./)
  })

  for (const keepsOriginals of [true, false])
    test(`is never made of another version that has come, nor put in its place, with originals ${keepsOriginals ? 'beside' : 'in'} the records`, async t => {
      const made = await program(t, { keepsOriginals })
      const { state, ask, choose, lock, unlock } = made
      await made.open()
      const folder = temporaryFolder(t)
      const file = join(folder, 'copy.flvault')
      await saveBackup(made, file)
      await lock()
      const other = readFileSync(vault(state))
      await unlock()
      await rename(made, 'Mine')
      // As synchronised folders do, in the same file.
      writeFileSync(vault(state), other)
      choose('save', join(folder, 'next.flvault'))
      await assert.rejects(ask('backup-save'), /Another computer or program changed these records/)
      choose('open', file)
      await assert.rejects(ask('backup-restore', { actorPassword: PASSWORD, password: PASSWORD }), /Another computer or program/)
      assert.deepEqual([readdirSync(folder), readFileSync(vault(state)).equals(other)], [['copy.flvault'], true])
      await lock()
      const [kept = ''] = readdirSync(`${vault(state)}.backups`).filter(name => name.startsWith('not-saved-'))
      const next = await program(t)
      next.choose('open', join(`${vault(state)}.backups`, kept))
      assert.equal((await next.ask('storage-recover', { password: PASSWORD, confirm: true }))?.data.company.name, 'Mine')
    })

  test('is none when it is the very file that is open', async t => {
    const { state, ask, choose } = await business(t)
    choose('open', vault(state))
    await assert.rejects(ask('backup-restore', { actorPassword: PASSWORD, password: PASSWORD }), /not current storage/)
  })
})

test('a business that outgrows the old form is backed up, restored and recovered as before, and the old form is kept once', async t => {
  const made = await business(t)
  const { state, file, ask, choose, lock, unlock } = made
  const current = vault(state)
  const versionOf = (path: string) => envelope(readFileSync(path)).version
  await rename(made, 'Small')
  const many = manyClients()
  await made.save(({ clients }) => void clients.push(...many))
  assert.equal(versionOf(current), 4)
  const [old = '', ...others] = readdirSync(`${current}.backups`).filter(name => name.startsWith('pre-migration-'))
  assert.deepEqual([versionOf(join(`${current}.backups`, old)), others, state.meta.blocksReader], [3, [], true])

  await saveBackup(made, file)
  await made.save(({ clients }) => void clients.splice(10))
  choose('open', file)
  await ask('backup-restore', { actorPassword: PASSWORD, password: PASSWORD })
  await lock()
  assert.equal((await unlock()).data.clients.length, many.length)
  assert.ok(state.session)
  verify(state.session.db)
  await lock()

  writeFileSync(current, readFileSync(current).subarray(0, -99))
  const again = await program(t, state)
  again.choose('open', candidates(current).find(path => path.includes('daily')) ?? '')
  assert.equal((await again.ask('storage-recover', { password: PASSWORD, confirm: true }))?.data.clients.length, many.length)
  assert.equal(readdirSync(`${current}.backups`).filter(name => name.startsWith('pre-migration-')).length, 1)
})

test('a second place gets a copy of every save from then on', async t => {
  const { state, file, ask, choose } = await business(t)
  const select = (place: string) => {
    choose('open', place)
    return ask('backup-location-choose')
  }
  const inside = join(`${vault(state)}.backups`, 'inside')
  mkdirSync(inside)
  for (const wrong of [state.folder, inside]) await assert.rejects(select(wrong), /separate folder or external drive/)
  await assert.rejects(select(join(state.folder, 'missing')), /connect that drive/)
  assert.equal(state.session?.db.preferences.backupLocation, undefined)

  mkdirSync(dirname(file))
  await select(dirname(file))
  const [copies = ''] = readdirSync(dirname(file))
  assert.equal(copies, `ZRNPane-${state.session?.db.installationId}`)
  const [generation = ''] = readdirSync(join(dirname(file), copies))
  assert.deepEqual(readFileSync(join(dirname(file), copies, generation, 'daily-2026-10-15.flvault')), readFileSync(vault(state)))
})

test('a second place on the drive of the records is taken, but its user hears what it can’t help against', async t => {
  const { state, host, ask, choose } = await business(t)
  for (const [name, told] of [
    ['OneDrive - Rowan', false],
    ['iCloudDrive', false],
    ['Documents', true],
  ] as const) {
    const place = join(temporaryFolder(t), name)
    mkdirSync(place)
    choose('open', place)
    await ask('backup-location-choose')
    assert.equal(state.session?.db.preferences.backupLocation, place)
    const boxes = host.calls.filter(([name]) => name === 'showMessageBox')
    assert.equal(/on the same drive as your records/.test(JSON.stringify(boxes)), told, name)
  }
})

describe('damaged storage', () => {
  const recover = ({ ask, choose }: Program, source: string, more: object = {}) => {
    choose('open', source)
    return ask('storage-recover', { password: PASSWORD, confirm: true, ...more })
  }

  test('is recovered from a copy, which stays as it is', async t => {
    const made = await business(t)
    await rename(made, 'Saved last but one')
    await rename(made, 'Saved last')
    await assert.rejects(recover(made, ''), /Lock the application/)
    const file = vault(made.state)
    const previous = readFileSync(`${file}.previous`)
    writeFileSync(file, 'damaged')

    writeFileSync(`${file}.identity.json`, 'damaged too')

    const again = await program(t, made.state)
    await assert.rejects(recover(again, `${file}.previous`, { confirm: false }), /Confirm recovery before/)
    const named = () => readdirSync(`${file}.backups`).filter(name => name.startsWith('before-recovery-'))
    assert.deepEqual(named(), [])
    again.state.attempts.waitUntil = 0
    const recovered = await recover(again, `${file}.previous`)
    assert.deepEqual([recovered?.data.company.name, recovered?.recoveryPending], ['Saved last but one', true])
    assert.deepEqual(readFileSync(join(`${file}.backups`, named()[0] ?? '')), previous)
    assert.ok(
      readdirSync(made.state.folder).some(name => name.includes('.corrupt-')),
      'the damaged file is kept',
    )
    assert.equal(again.state.session?.db.activity[0]?.action, 'Explicit recovery from encrypted backup')
    assert.equal((await (await program(t, made.state)).unlock()).data.company.name, 'Saved last but one')
  })

  test('is recovered although the settings are lost too, also with old invoices, which a save would refuse then', async t => {
    const made = await business(t)
    const bill = {
      clientId: 'acme',
      number: '17',
      issuedOn: '2026-08-03',
      startsOn: '',
      dueOn: '',
      originalAmount: '12',
      openingAmount: '',
    }
    await made.save(records => {
      records.clients = sample().clients
      saveOldInvoice(records, bill, null)
    })
    const { folder } = made.state
    for (const name of readdirSync(folder)) if (name.startsWith('activation.json')) writeFileSync(join(folder, name), 'damaged')
    rmSync(vault(made.state))
    const again = await program(t, { folder })
    const recovered = await recover(again, candidates(vault(again.state))[0] ?? '')
    assert.equal(recovered?.data.historicalReceivables?.length, 1)
  })

  test('that was none is not taken for older than its copies either, where copying has made the times of files anew', async t => {
    const made = await business(t)
    const { state, file, ask, lock } = made
    await ask('local-user-save', { name: 'Anna', role: 'Admin', password: 'Anna’s own', actorPassword: PASSWORD })
    await saveBackup(made, file)
    const token = await saveKey(made, join(state.folder, 'key.txt'))
    await lock()
    setClock(() => Date.parse('2026-10-16T12:00:00Z'))
    await ask('recovery-login-reset', { token, newPassword: 'new password', confirmResetUsers: true })
    await lock()
    for (const [i, copy] of candidates(vault(state)).entries()) utimesSync(copy, i, i)
    await assert.rejects(recover(made, file, { password: 'Anna’s own' }), /records on this computer are in order/)
  })

  const PUT_ASIDE = `not-saved-${Date.parse('2026-10-17T11:00:00Z')}-abcd`
  for (const newest of ['the last backup', PUT_ASIDE, 'ZRN Pane-backup-2026-10-17T11-00-00.000Z'])
    test(`finds the newest copy chosen already, whatever copying has made of the times of files, and a wrong clock of their names: ${newest}`, async t => {
      const { state, host, ask, lock } = await business(t)
      // On the second day the clock was a year ahead.
      for (const day of ['2026-10-15', '2027-10-16', '2026-10-17']) {
        setClock(() => Date.parse(`${day}T12:00:00Z`))
        await ask('record-change', 'client', { name: day })
      }
      await lock()
      const copyOf = (day: string) => candidates(vault(state)).find(copy => copy.endsWith(`daily-${day}.flvault`))!
      const [last, before] = [copyOf('2026-10-17'), copyOf('2027-10-16')]
      const isLast = newest === 'the last backup'
      copyFileSync(isLast ? before : last, join(`${vault(state)}.backups`, `${isLast ? PUT_ASIDE : newest}.flvault`))
      if (!isLast) copyFileSync(before, last)
      for (const [i, copy] of candidates(vault(state)).entries()) utimesSync(copy, i, i)
      writeFileSync(vault(state), 'damaged')
      takeProposed(host)
      assert.equal((await ask('storage-recover', { password: PASSWORD, confirm: true }))?.data.clients.length, 3)
    })

  for (const [clock, day] of Object.entries({ 'a day ahead': '2026-10-16', 'a year behind': '2025-10-15' }))
    test(`finds the newest copy chosen also on the day on which the clock was ${clock}`, async t => {
      const { state, host, ask, lock } = await business(t)
      const days = ['2026-10-15', day]
      for (const day of clock.endsWith('ahead') ? days.toReversed() : days) {
        setClock(() => Date.parse(`${day}T12:00:00Z`))
        await ask('record-change', 'client', { name: day })
      }
      await lock()
      setClock(() => Date.parse('2026-10-15T13:00:00Z'))
      rmSync(vault(state))
      takeProposed(host)
      assert.equal((await ask('storage-recover', { password: PASSWORD, confirm: true }))?.data.clients.length, 2)
    })

  test('goes on with the records that were last in use, though the clock was ahead in those that somebody has left', async t => {
    const made = await business(t)
    const { state, host, file, ask, lock } = made
    await saveBackup(made, file)
    setClock(() => Date.parse('2027-10-15T12:00:00Z'))
    await ask('record-change', 'client', { name: 'Left' })
    setClock(() => Date.parse('2026-10-15T13:00:00Z'))
    await lock()
    await recover(made, file)
    await ask('record-change', 'client', { name: 'Goes on' })
    await lock()
    writeFileSync(vault(state), 'damaged')
    takeProposed(host)
    const recovered = await ask('storage-recover', { password: PASSWORD, confirm: true })
    assert.equal(recovered?.data.clients[0]?.name, 'Goes on')
  })

  test('that was none, with an older copy chosen by mistake, costs no records', async t => {
    const made = await business(t)
    const { state, file, host } = made
    await made.ask('record-change', 'client', { name: 'Ann' })
    await saveBackup(made, file)
    await rename(made, 'A day of work')
    await made.ask('record-change', 'client', { name: 'Ben' })
    await made.lock()
    await recover(made, file)
    const [, told] = host.calls.findLast(([name]) => name === 'showMessageBox') ?? []
    assert.match(JSON.stringify(told), /older than those last used.*the other one is kept among the backups.*before-recovery-/)
    for (const phone of ['1', '2']) await made.save(({ company }) => void (company.phone = phone))
    await made.lock()
    const folder = `${vault(state)}.backups`
    const [, newest = ''] = readdirSync(folder).filter(name => name.startsWith('before-recovery-'))
    assert.equal((await recover(made, join(folder, newest)))?.data.company.name, 'A day of work')
  })

  for (const keepsOriginals of [true, false])
    test(`costs no records either, with originals ${keepsOriginals ? 'beside' : 'in'} them, where an older copy was chosen`, async t => {
      const made = await program(t, { keepsOriginals })
      await made.open()
      const older = join(temporaryFolder(t), 'older.flvault')
      await saveBackup(made, older)
      await made.save(records => {
        records.company.name = 'A day of work'
        addReceipt(records, pdf())
      })
      await made.lock()
      writeFileSync(vault(made.state), 'damaged')
      await recover(made, older)
      for (const phone of ['1', '2', '3']) await made.save(({ company }) => void (company.phone = phone))
      await made.lock()
      const folder = `${vault(made.state)}.backups`
      const [, newest = ''] = readdirSync(folder).filter(name => name.startsWith('before-recovery-') && !name.includes('store'))
      assert.equal((await recover(made, join(folder, newest)))?.data.company.name, 'A day of work')
    })

  test('that was none lets in nobody who was shut out since, and makes nobody more than he is today', async t => {
    const made = await business(t)
    const { state, file, ask, lock, unlock } = made
    const people = { Anna: 'Admin', Ben: 'Owner' } as const
    for (const [name, role] of Object.entries(people))
      await ask('local-user-save', { name, role, password: `${name}’s own`, actorPassword: PASSWORD })
    await saveBackup(made, file)
    const [anna, ben] = (state.session?.db.access.users ?? []).slice(1).map(({ id }) => id)
    await ask('local-user-save', { id: anna, name: 'Anna', role: 'Admin', active: false, actorPassword: PASSWORD })
    await ask('local-user-save', { id: ben, name: 'Ben', role: 'Admin', actorPassword: PASSWORD })
    await rename(made, 'A day of work')
    await lock()
    await assert.rejects(recover(made, file, { password: 'Anna’s own' }), /records on this computer are in order/)
    state.attempts.waitUntil = 0
    const recovered = await recover(made, file, { password: 'Ben’s own' })
    assert.deepEqual([recovered?.currentUser.role, recovered?.data.company.name], ['Admin', ''])
    await lock()
    await assert.rejects(ask('vault-unlock', { userId: anna, password: 'Anna’s own' }), /Wrong password/)
    state.attempts.waitUntil = 0
    await unlock()
  })

  test('that was none opens a newer copy to nobody whom that has shut out, though an older vault was put in its place', async t => {
    const made = await business(t)
    const { state, file, host, ask, lock, unlock } = made
    const anna = { name: 'Anna', role: 'Admin' } as const
    await ask('local-user-save', { ...anna, password: 'Anna’s own', actorPassword: PASSWORD })
    const id = state.session?.db.access.users.at(-1)?.id
    const older = readFileSync(vault(state))
    await ask('local-user-save', { ...anna, id, active: false, actorPassword: PASSWORD })
    await rename(made, 'A day of work')
    await saveBackup(made, file)
    await lock()

    writeFileSync(vault(state), older)
    rmSync(`${vault(state)}.previous`)
    const login = { userId: id, password: 'Anna’s own' }
    await assert.rejects(ask('vault-unlock', login), /credentials have changed/, 'a newer copy knows of it')
    rmSync(`${vault(state)}.backups`, { recursive: true })
    host.next('showMessageBox', { response: 0, checkboxChecked: false })
    await ask('vault-unlock', login)
    await ask('record-change', 'client', { name: 'Another way' })
    await lock()
    await assert.rejects(recover(made, file, { password: 'Anna’s own' }), /This copy has different passwords/)
    state.attempts.waitUntil = 0
    const { data, currentUser } = (await recover(made, file))!
    assert.deepEqual([data.company.name, currentUser.name], ['A day of work', 'Owner'])
    assert.deepEqual(
      state.session?.db.access.users.map(({ active }) => active),
      [true, false],
    )
    await lock()
    await unlock()
  })

  test('takes no copy of another business, and no guessing', async t => {
    const { state, file } = await business(t)
    const other = await business(t)
    mkdirSync(dirname(file))
    copyFileSync(vault(other.state), file)
    const again = await program(t, state)
    const identity = `${vault(state)}.identity.json`
    renameSync(identity, `${identity}.away`)
    await assert.rejects(recover(again, file), /belongs to another business/, 'the vault alone tells whose it is')
    renameSync(`${identity}.away`, identity)
    rmSync(vault(state))
    again.state.attempts.waitUntil = 0
    await assert.rejects(recover(again, file), /belongs to another business/)
    again.state.attempts.waitUntil = 0
    await assert.rejects(recover(again, file, { password: 'a guess' }), /That password does not open this backup/)
    await assert.rejects(recover(again, file), /Wait before trying again/)
    assert.ok(!existsSync(vault(state)))
  })
})
