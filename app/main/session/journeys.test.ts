// The day the computer dies: what an owner took away of a business, and what another computer makes of it.

import assert from 'node:assert/strict'
import { randomUUID } from 'node:crypto'
import { copyFileSync, cpSync, linkSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { after, afterEach, before, describe, type TestContext, test } from 'node:test'
import * as evidence from '../../evidence/evidence.ts'
import { decode } from '../../records/attachments.ts'
import { setClock } from '../../shared/business-date.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { LIMITS } from '../../shared/storage-limits.ts'
import { copiesIn } from '../../vault/backup-list.ts'
import { temporaryFolder } from '../../vault/folder.fake.ts'
import { isContainer } from '../../vault/originals/database.ts'
import { slots } from '../../vault/originals/slots.ts'
import { secondFolder } from '../../vault/rotated-backups.ts'
import { vault } from '../process.ts'
import { PASSWORD, type Program, program, saveKey } from '../program.fake.ts'
import { pdf } from '../receipts.fake.ts'
import { business as sample, draft } from '../sample.fake.ts'
import { resolving } from '../saving/originals.ts'

/** Somebody who is no test of his own cleans up when all have ended. */
const ends: (() => void)[] = []
const house = { after: (end: () => void) => void ends.push(end) }
after(() => ends.forEach(end => end()))

/** The first Owner has another password since the backup was saved. */
const NOW = 'changed since'

/** Adds what the program itself makes of a receipt: the document, and the expense that it proves. */
function addProven(records: BusinessRecords, number: number) {
  const file = { name: `till-${number}.pdf`, type: 'application/pdf', data: pdf(40_000 + number).toString('base64') }
  const owner = records.access.users[0]
  const { document } = evidence.add(records, { kind: 'receipt', date: '2026-10-01', notes: '' }, file, owner)
  records.expenses.push({
    id: `expense-${number}`,
    date: '2026-10-01',
    amount: 1299 * number,
    vat: 0,
    category: 'Other',
    description: `Nails ${number}`,
    attachment: file,
    sourceDocumentId: document.id,
  })
}

/** What belongs to a computer or to its people, and what a restore changes on purpose. */
const APART = ['activity', 'auditVersion', 'access', 'email', 'installationId', 'preferences', 'travelState', 'notebook']

/** The records with every original in its place, which must be readable; or all but the originals. */
function work({ state }: Program, { withoutOriginals = false } = {}): object {
  const copy = structuredClone({ ...state.session!.db, activity: [] }) as BusinessRecords
  const read = (data: unknown) => Buffer.from(decode(data, LIMITS.receipt)).toString('base64')
  resolving(state, () => {
    for (const { item, put } of slots(copy)) put({ data: withoutOriginals ? '' : read(item.data) })
  })
  return Object.fromEntries(Object.entries(copy).filter(([name]) => !APART.includes(name)))
}

/** What the owner has somewhere else when the computer dies. */
interface Taken {
  saved: string
  daily: string
  backups: string
  /** In the same folder: a copy that was set aside, since it had more than the vault. */
  aside: string
  second: string
  own: string
  /** A copy of the business, from a drive that has damaged the receipts in the vault. */
  dying: string
  recoveryKey: string
  /** The user data folder, as it was when the business was closed last. */
  home: string
  /** The records when the backup was saved, and at the end. */
  first: object
  last: object
  lastWithoutOriginals: object
}
let taken: Taken

before(async () => {
  const made = await program(house, { keepsOriginals: true })
  const { ask, choose, lock, open, save, state } = made
  await open()
  await save(records => {
    const { clients, company } = sample()
    Object.assign(records, { clients, company: { ...records.company, ...company } })
    draft(records)
    addProven(records, 1)
  })
  for (const [name, role] of Object.entries({ Ben: 'Owner', Anna: 'Admin', Sam: 'Staff' })) {
    await ask('local-user-save', { name, role, password: `${name}’s own`, actorPassword: PASSWORD })
  }
  const away = temporaryFolder(house)
  const recoveryKey = await saveKey(made, join(away, 'key.txt'))
  await ask('notebook-save', { kind: 'reminder', text: 'Call the roofer', due: '2026-10-14T09:00' })
  const drive = temporaryFolder(house)
  choose('open', drive)
  await ask('backup-location-choose')
  const saved = join(away, 'saved.flvault')
  choose('save', saved)
  await ask('backup-save')
  const first = work(made)

  await ask('password-change', { oldPassword: PASSWORD, newPassword: NOW })
  await save(records => addProven(records, 2))
  const last = work(made)
  const lastWithoutOriginals = work(made, { withoutOriginals: true })
  const { installationId } = state.session!.db
  await lock()

  const backups = join(temporaryFolder(house), 'copied by hand')
  cpSync(`${vault(state)}.backups`, backups, { recursive: true })
  const daily = join(temporaryFolder(house), 'daily.flvault')
  copyFileSync(dailyIn(backups), daily)
  const aside = join(backups, 'newer-1-abcd.flvault')
  copyFileSync(daily, aside)
  const [own, dying] = ['whole', 'dying'].map(name => {
    const folder = join(temporaryFolder(house), name)
    cpSync(state.folder, folder, { recursive: true })
    return join(folder, basename(vault(state)))
  }) as [string, string]
  const db = new DatabaseSync(dying)
  db.exec('UPDATE vault_chunks SET payload = zeroblob(bytes)')
  db.close()
  for (const folder of [backups, dirname(own)]) keepTwice(folder)
  // Another computer finds it under another name.
  const plugged = join(temporaryFolder(house), 'plugged in')
  renameSync(drive, plugged)
  taken = {
    saved,
    daily,
    backups: dailyIn(backups),
    aside,
    second: dailyIn(secondFolder(plugged, installationId)),
    own,
    dying,
    recoveryKey,
    home: state.folder,
    first,
    last,
    lastWithoutOriginals,
  }
})

/** As backup programs keep what hasn't changed since the last time: under a name for each time. */
function keepTwice(folder: string) {
  const earlier = temporaryFolder(house)
  for (const [i, entry] of readdirSync(folder, { recursive: true, withFileTypes: true }).entries()) {
    if (entry.isFile()) linkSync(join(entry.parentPath, entry.name), join(earlier, String(i)))
  }
}

function dailyIn(folder: string): string {
  const name = (readdirSync(folder, { recursive: true }) as string[]).find(name => /daily-[\d-]+\.flvault$/.test(name))
  assert.ok(name, folder)
  return join(folder, name)
}

const NEW = 'chosen just now'
const KEY = 'recovery key'
function openerOf(how: string) {
  const token = how === KEY ? taken.recoveryKey : how
  return token.startsWith('FLR2') ? { token, newPassword: NEW } : { password: how }
}

const recover = ({ ask, choose }: Program, copy: string, how: string) => {
  choose('open', copy)
  return ask('storage-recover', { ...openerOf(how), confirm: true })
}

/** Puts a copy in place of a business that was just begun. */
async function restore({ ask, choose, open }: Program, copy: string) {
  await open()
  choose('open', copy)
  await ask('backup-restore', { actorPassword: PASSWORD, password: NOW })
}

/** A folder on a drive where no database can be made. */
function withoutStores(t: TestContext, why: { errcode: number } | { code: string; syscall: string }): string {
  const folder = temporaryFolder(t)
  const { exec } = DatabaseSync.prototype
  t.mock.method(DatabaseSync.prototype, 'exec', function (this: DatabaseSync, sql: string) {
    if (this.location()?.startsWith(folder)) throw Object.assign(new Error('No database here.'), why)
    exec.call(this, sql)
  })
  t.mock.method(console, 'error', () => {})
  return folder
}

afterEach(() => setClock())

describe('on a new computer', () => {
  for (const [copy, how, expected] of [
    ['saved', PASSWORD, 'first'],
    ['saved', 'Anna’s own', 'first'],
    ['saved', KEY, 'first'],
    ['saved', NOW, /That password does not open this backup/],
    ['saved', `FLR2${'-0A1B2C3D'.repeat(8)}`, /Check the recovery key/],
    ['backups', NOW, 'last'],
    ['backups', 'Ben’s own', 'last'],
    ['backups', PASSWORD, /That password does not open this backup/],
    ['backups', 'Sam’s own', /Permission denied/],
    ['second', 'Anna’s own', 'last'],
    ['second', KEY, 'last'],
    ['aside', NOW, 'last'],
    ['own', NOW, 'last'],
    ['dying', NOW, 'last'],
  ] as const)
    test(`${copy}: ${how} brings back ${expected}`, async t => {
      const made = await program(t, { keepsOriginals: true })
      if (expected instanceof RegExp) {
        await assert.rejects(recover(made, taken[copy], how), expected)
        assert.equal(made.state.attempts.failed, 1)
        return
      }
      const back = await recover(made, taken[copy], how)
      assert.deepEqual(work(made), taken[expected])
      assert.equal(back?.business.label, 'Hill Plumbing Ltd')
      assert.deepEqual(made.state.backupStatus?.errors, [{ location: made.state.backupStatus?.errors[0]?.location, error: AWAY }])
      await made.lock()
      await made.ask('vault-unlock', { password: how === KEY ? NEW : how, userId: back?.currentUser.id })
      assert.deepEqual(work(made), taken[expected])
    })
  const AWAY = 'A file or folder is missing. If it is on another drive, connect that drive and try again.'

  for (const [how, bring, own] of [
    ['by the first screen', made => recover(made, taken.daily, NOW), NOW],
    ['into a business that was begun', made => restore(made, taken.daily), PASSWORD],
  ] satisfies [string, (made: Program) => Promise<unknown>, string][])
    test(`one daily copy alone, ${how}, says what its receipts take; with its folder they are back, and what was done since stays`, async t => {
      const made = await program(t, { keepsOriginals: true })
      await bring(made)
      assert.deepEqual(work(made, { withoutOriginals: true }), taken.lastWithoutOriginals)
      const [, told] = made.host.calls.findLast(([name]) => name === 'showMessageBox') ?? []
      assert.match((told as { message: string }).message, /till-1\.pdf, till-2\.pdf.*Bring that whole folder/)
      await made.ask('legal-accept', { ...(await made.ask('legal-texts')), confirm: true })
      await made.save(({ company }) => void (company.phone = '0113 496 0000'))
      made.choose('open', taken.backups)
      await made.ask('backup-restore', { actorPassword: own, password: NOW })
      assert.deepEqual(work(made), {
        ...taken.last,
        company: { ...(taken.last as BusinessRecords).company, phone: '0113 496 0000' },
      })
      assert.deepEqual(made.state.originals?.awaited, [])
      await made.lock()
      const copies = `${vault(made.state)}.backups`
      const store = join(dirname(dailyIn(copies)), 'originals.store')
      assert.equal(new DatabaseSync(store, { readOnly: true }).prepare('SELECT count(*) AS count FROM vault_objects').get()?.['count'], 2)
    })

  test('a business that was begun there already takes it over, with a draft, another legal type and reminders', async t => {
    const made = await program(t, { keepsOriginals: true })
    await made.ask('business-create', { label: 'Begun', businessType: 'sole' })
    await made.open()
    await made.save(records => {
      records.clients = sample().clients
      draft(records)
    })
    for (const [copy, typed, expected] of [
      ['saved', taken.recoveryKey, 'first'],
      ['backups', 'Anna’s own', 'last'],
    ] as const) {
      made.choose('open', taken[copy])
      await made.ask('backup-restore', { actorPassword: PASSWORD, password: typed })
      assert.deepEqual(work(made), taken[expected])
    }
    const { notebook } = made.state.session!.db
    assert.deepEqual(
      notebook.map(({ authorId }) => authorId),
      [made.state.session?.currentUserId],
    )
  })

  for (const [how, bring] of Object.entries({
    'by the first screen': made => recover(made, taken.backups, NOW),
    'into a business that was begun': made => restore(made, taken.backups),
  } satisfies Record<string, (made: Program) => Promise<unknown>>))
    test(`a drive that knows no locks takes the receipts into the records, ${how}`, async t => {
      const folder = withoutStores(t, { errcode: 5 })
      const made = await program(t, { keepsOriginals: true, folder })
      await bring(made)
      assert.ok(!isContainer(vault(made.state)))
      assert.deepEqual(work(made), taken.last)
    })

  for (const [how, bring, why] of [
    ['by the first screen', made => recover(made, taken.backups, NOW), { errcode: 13 }],
    ['into a business that was begun', made => restore(made, taken.backups), { code: 'ENOSPC', syscall: 'write' }],
  ] satisfies [string, (made: Program) => Promise<unknown>, Parameters<typeof withoutStores>[1]][])
    test(`a drive that is full is called that, and gets no business in another form, ${how}`, async t => {
      const made = await program(t, { keepsOriginals: true, folder: withoutStores(t, why) })
      await assert.rejects(bring(made), /The drive is full/)
      assert.deepEqual(made.state.session?.db.expenses ?? [], [])
    })
})

describe('where the business still stands', () => {
  /** The computer as it was, with what somebody has done to it. */
  async function standing(t: TestContext, change: (file: string) => void = () => {}) {
    const folder = join(temporaryFolder(t), 'home')
    cpSync(taken.home, folder, { recursive: true })
    const made = await program(t, { keepsOriginals: true, folder })
    change(vault(made.state))
    return made
  }
  const rename = (file: string) => renameSync(file, join(dirname(file), 'holiday photos'))
  const damageContent = (file: string) => {
    const db = new DatabaseSync(file)
    db.exec("UPDATE vault_records SET envelope = json_set(envelope, '$.tag', 'AAAAAAAAAAAAAAAAAAAAAA==')")
    db.close()
  }
  const exchangeForOlder = (file: string) => writeFileSync(file, readFileSync(taken.saved))

  for (const [what, change, copy, how, expected] of [
    ['as it was', undefined, 'saved', PASSWORD, /records on this computer are in order/],
    ['as it was', undefined, 'saved', KEY, /records on this computer are in order/],
    ['as it was', undefined, 'saved', NOW, 'first'],
    ['under another name', rename, 'saved', PASSWORD, /records on this computer are in order/],
    ['under another name', rename, 'saved', 'Anna’s own', 'first'],
    ['damaged inside', damageContent, 'backups', NOW, 'last'],
    ['damaged inside', damageContent, 'saved', PASSWORD, 'first'],
    ['exchanged for an older one', exchangeForOlder, 'backups', PASSWORD, /does not open|in order/],
    ['exchanged for an older one', exchangeForOlder, 'backups', NOW, 'last'],
  ] as const)
    test(`${what}, ${copy}: ${how} brings back ${expected}`, async t => {
      const made = await standing(t, change)
      if (expected instanceof RegExp) await assert.rejects(recover(made, taken[copy], how), expected)
      else {
        await recover(made, taken[copy], how)
        assert.deepEqual(work(made), taken[expected])
      }
      made.state.attempts.waitUntil = 0
      if (made.state.session) await made.lock()
      // Today’s Owner is never shut out.
      if (!change) await made.unlock(NOW)
    })

  test('damaged inside, with only the recovery key left: the key is not called wrong, and opens a copy', async t => {
    const made = await standing(t, damageContent)
    const reset = made.ask('recovery-login-reset', { token: taken.recoveryKey, newPassword: NEW, confirmResetUsers: true })
    await assert.rejects(reset, /This records file is damaged/)
    assert.equal(made.state.attempts.failed, 0)
    await recover(made, taken.backups, KEY)
    assert.deepEqual(work(made), taken.last)
  })

  for (const end of [`restore-${randomUUID()}`, 'tmp'])
    test(`what the power, or a full drive, has cut off of a recovery under a new key keeps nobody from the next one: ${end.slice(0, 7)}`, async t => {
      const gone = (file: string) => rmSync(file)
      const first = await standing(t, gone)
      await recover(first, taken.backups, KEY)
      await first.lock()
      const again = await standing(t, file => {
        copyFileSync(vault(first.state), `${file}.${end}`)
        gone(file)
      })
      await recover(again, taken.backups, KEY)
      assert.deepEqual(work(again), taken.last)
    })

  test('an older copy in its place lets nobody in whose password has changed, while today’s lies there under another name', async t => {
    const made = await standing(t, file => {
      rename(file)
      exchangeForOlder(file)
    })
    await assert.rejects(made.unlock(PASSWORD), /records on this computer are in order/)
    assert.equal(made.state.session, undefined)
  })

  test('a copy from before the second drive was changed doesn’t end the copies there', async t => {
    const made = await standing(t)
    await made.unlock(NOW)
    const drive = temporaryFolder(t)
    made.choose('open', drive)
    await made.ask('backup-location-choose')
    await made.lock()
    await recover(made, taken.saved, NOW)
    assert.deepEqual([made.state.session?.db.preferences.backupLocation, made.state.backupStatus?.errors], [drive, []])
  })

  test('after a reset to the password that a copy had, the copy comes back under today’s key', async t => {
    const made = await standing(t)
    await made.ask('recovery-login-reset', { token: taken.recoveryKey, newPassword: PASSWORD, confirmResetUsers: true })
    await made.lock()
    await recover(made, taken.saved, PASSWORD)
    assert.deepEqual(work(made), taken.first)
    await made.lock()
    await made.unlock()
    assert.deepEqual(work(made), taken.first)
  })

  test('after a reset with the recovery key, no password from before lets anybody in, and its copies come back from inside', async t => {
    const made = await standing(t)
    await made.ask('recovery-login-reset', { token: taken.recoveryKey, newPassword: NEW, confirmResetUsers: true })
    await made.lock()
    await assert.rejects(recover(made, taken.saved, PASSWORD), /records on this computer are in order/)
    made.state.attempts.waitUntil = 0
    await assert.rejects(recover(made, taken.saved, NEW), /before the passwords were reset/)
    made.state.attempts.waitUntil = 0
    await made.unlock(NEW)
    made.choose('open', taken.saved)
    await made.ask('backup-restore', { actorPassword: NEW, password: PASSWORD })
    assert.deepEqual(work(made), taken.first)
  })

  test('set back to before a reset, the computer takes the newest copy from the other drive, with the new password', async t => {
    const made = await standing(t)
    await made.unlock(NOW)
    const drive = temporaryFolder(t)
    made.choose('open', drive)
    await made.ask('backup-location-choose')
    const { installationId } = made.state.session!.db
    await made.lock()
    const image = join(temporaryFolder(t), 'image')
    cpSync(made.state.folder, image, { recursive: true })
    const tomorrow = Date.now() + 86_400_000
    setClock(() => tomorrow)
    await made.ask('recovery-login-reset', { token: taken.recoveryKey, newPassword: NEW, confirmResetUsers: true })
    await made.lock()

    const again = await program(t, { keepsOriginals: true, folder: image })
    await recover(again, copiesIn(secondFolder(drive, installationId))[0] ?? '', NEW)
    assert.deepEqual(work(again), taken.last)
  })

  for (const [what, damage] of [
    ['is damaged', file => writeFileSync(file, 'damaged')],
    ['was exchanged for one from before', exchangeForOlder],
  ] as const satisfies [string, (file: string) => void][])
    test(`after a reset, what lies there from before stands in nobody’s way when the vault ${what}`, async t => {
      const made = await standing(t)
      const file = vault(made.state)
      // As the program itself keeps it, for good where a business got its store later.
      copyFileSync(taken.own, `${file}.previous`)
      await made.ask('recovery-login-reset', { token: taken.recoveryKey, newPassword: NEW, confirmResetUsers: true })
      await made.lock()
      damage(file)
      await recover(made, copiesIn(`${file}.backups`)[0] ?? '', NEW)
      assert.deepEqual(work(made), taken.last)
    })
})
