// A cloud company on real files: the copy on this computer, its sync, and what stays when something goes wrong.

import assert from 'node:assert/strict'
import { randomUUID } from 'node:crypto'
import { copyFileSync, existsSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import type { CacheBinding, CloudAccount } from '../cloud/account.ts'
import { type AccountService, accountService } from '../cloud/account-service.fake.ts'
import { createCompanies } from '../cloud/companies.ts'
import { digestOf, positionIn } from '../cloud/snapshot.ts'
import { failed } from '../google/diagnostics.ts'
import type { CloudAccountStatus, CloudCompany } from '../shared/cloud.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { save } from '../old-invoices/register.ts'
import { prepare } from '../travel/trip.ts'
import { createMainSide } from './main-side.ts'
import { vault } from './process.ts'
import { PASSWORD, program } from './program.fake.ts'
import { business, draft } from './sample.fake.ts'
import { manyClients } from './saver.fake.ts'
import { addReceipt, pdf } from './receipts.fake.ts'
import { carrierOf } from './session/carrier.ts'
import { opening } from './session/opening.ts'

const COMPANY = { id: 'c1', name: 'Rowan Garden Care', role: 'owner' } as const satisfies CloudCompany

/** A computer on which somebody is signed in. */
async function computer(t: TestContext, service: AccountService, { isLive = true, keepsOriginals = true } = {}) {
  // Before its folder goes.
  let close = async () => {}
  t.after(() => close())
  const made = await program(t, { keepsOriginals })
  const { state } = made
  const side = createMainSide(made.host, state)
  const { main } = side
  const carrier = carrierOf(state, side, opening(main, state, side))
  const accountId = service.account('ann')
  const bindings: CacheBinding[] = []
  const cloud = { isConfirmed: true }
  const account = {
    status: () =>
      ({
        account: { id: accountId },
        companies: cloud.isConfirmed ? [COMPANY] : [],
        canCreate: true,
        cloudSync: cloud.isConfirmed,
        teamAccess: false,
      }) as unknown as CloudAccountStatus,
    async createCompanyOnly() {
      if (!service.companies.has(COMPANY.id)) service.addCompany(COMPANY.id, COMPANY.name, accountId)
      return Promise.resolve(COMPANY)
    },
    async refreshContext() {
      cloud.isConfirmed = true
      return Promise.resolve(account.status())
    },
    bindings: async () => Promise.resolve(structuredClone(bindings)),
    async remember(binding) {
      const place = bindings.findIndex(other => other.company === binding.company)
      bindings.splice(place < 0 ? bindings.length : place, 1, structuredClone(binding))
      return Promise.resolve()
    },
    dataTransferBusy: () => false,
  } as Partial<CloudAccount> as CloudAccount
  const { companies, handlers, claimLetter } = createCompanies({
    main,
    carrier,
    userData: state.folder,
    isLive: () => isLive,
    requireOffered() {},
    account: async () => Promise.resolve(account),
    team: { isRequired: () => false, refresh: async () => Promise.resolve() },
  })
  account.rpc = service.connect(accountId, companies).rpc
  const open = async () => {
    const pulled = await account.rpc('pull', { company: COMPANY.id })
    try {
      await main.transaction(() => companies.open({ accountId, company: COMPANY, automatic: false }, account, pulled))
    } finally {
      companies.release(pulled)
    }
    const { version, hash } = await made.ask('legal-texts')
    await made.ask('legal-accept', { version, hash, confirm: true })
  }
  const change = (work: (records: BusinessRecords) => void) =>
    main.transaction(() => {
      const copy = main.copy()
      work(copy)
      main.commit(copy)
    })
  const sync = async () => {
    const { status, error } = (await handlers['cloud-sync-now']?.()) ?? { status: 'none', error: null }
    return error ? `${status} ${error}` : status
  }
  close = async () => {
    await side.lock()
  }
  return {
    ...made,
    openLocally: made.open,
    main,
    account,
    carrier,
    cloud,
    bindings,
    handlers,
    companies,
    claimLetter,
    open,
    change,
    sync,
    close,
  }
}

function company(): AccountService {
  const service = accountService()
  service.addCompany(COMPANY.id, COMPANY.name, service.account('ann'))
  return service
}

/** Two computers on which the company is open. */
async function pair(t: TestContext) {
  const service = company()
  const [office, home] = [await computer(t, service), await computer(t, service)]
  await office.open()
  await office.sync()
  await home.open()
  /** The work at the office goes on while the company is closed at home. */
  async function reopen() {
    await home.close()
    await office.change(records => void (records.company.phone = 'office'))
    await office.sync()
    await home.open()
  }
  return { home, reopen }
}

test('what is entered on one computer is there on the other, with its receipt, and opens again without a password', async t => {
  const service = company()
  const office = await computer(t, service)
  await office.open()
  assert.equal(office.main.records.company.name, COMPANY.name)
  assert.equal(office.main.publicState().recoveryPending, false)
  await office.change(records => addReceipt(records, pdf()))
  assert.equal(await office.sync(), 'synced')

  const home = await computer(t, service)
  await home.open()
  const [expense] = home.main.records.expenses
  assert.ok(expense)
  assert.equal(digestOf(home.main.records), digestOf(office.main.records))
  assert.equal(await home.sync(), 'synced')
  assert.equal(service.companies.get(COMPANY.id)?.versions.length, positionIn(home.main.records)?.revision, 'nothing was sent back')

  // Somebody else has gone on while it was closed.
  await home.close()
  await office.change(records => void (records.company.phone = '01632 960001'))
  assert.equal(await office.sync(), 'synced')
  const { main } = home
  await home.open()
  assert.equal(main.records.company.phone, '01632 960001')
  assert.equal(readdirSync(`${main.vault.file}.backups`).filter(name => name.startsWith('pre-sync-')).length, 1)
  // What waits to be sent since yesterday is one line, and not all that is there.
  await home.change(records => void (records.company.phone = '01632 960003'))
  await home.close()
  await home.open()
  assert.equal(await home.sync(), 'synced')
  const travelled = service.asked.filter(route => ['storage-reserve', 'storage-download'].includes(route))
  assert.deepEqual(travelled, ['storage-reserve', 'storage-download'], 'a receipt goes out once and comes once')

  // Whoever is without internet then sees since when, also the next day.
  const { lastSync } = main.publicState().cloudStatus ?? {}
  await home.close()
  const { meta } = (await program(t, { folder: home.state.folder })).state
  assert.ok(lastSync && meta.profiles.some(profile => profile.lastSync === lastSync))
  await home.open()
  await home.change(({ preferences }) => void (preferences.offline = true))
  const { cloudStatus } = main.publicState()
  assert.deepEqual([cloudStatus?.status, (cloudStatus?.lastSync ?? '') >= lastSync], ['offline', true])

  // The account is somebody else's: what he saves here waits for her.
  await home.change(({ preferences, cloud114 }) => {
    preferences.offline = false
    Object.assign(cloud114!, { userId: randomUUID() })
  })
  assert.equal(main.publicState().cloudStatus?.status, 'pending')
})

test('a company whose older copy something has brought back goes on with its newest one', async t => {
  const { main, host, state, open, change, close } = await computer(t, company())
  await open()
  await change(records => addReceipt(records, pdf()))
  const older = join(state.folder, 'older')
  copyFileSync(vault(state), older)
  await change(records => addReceipt(records, pdf()))
  await close()
  renameSync(older, vault(state))
  host.next('showMessageBox', { response: 0, checkboxChecked: false })
  await open()
  assert.equal(main.records.expenses.length, 2)
})

test('a sign-in that was broken off while a company is open doesn’t end its sync', async t => {
  const service = company()
  const office = await computer(t, service)
  await office.open()
  assert.equal(await office.sync(), 'synced')
  office.cloud.isConfirmed = false
  await office.change(records => void (records.company.phone = '01632 960002'))
  assert.equal(await office.sync(), 'synced')
  assert.equal(service.companies.get(COMPANY.id)?.versions.length, positionIn(office.main.records)?.revision)
})

test('whoever got his access back goes on without opening the company anew', async t => {
  const service = company()
  const { account, companies, main, open, sync } = await computer(t, service)
  await open()
  assert.deepEqual([await sync(), companies.syncs()], ['synced', true])
  const { members } = service.companies.get(COMPANY.id)!
  const kept = [...members]
  members.clear()
  assert.deepEqual([await sync(), companies.syncs()], ['paused SYNC_FORBIDDEN', false])
  for (const [id, role] of kept) members.set(id, role)
  await main.transaction(() => companies.startSync(account, COMPANY))
  assert.deepEqual([await sync(), companies.syncs()], ['synced', true])
})

test('what was not sent yet is never replaced at the opening', async t => {
  const { home, reopen } = await pair(t)
  const hasUnsent = async () => (await home.ask('local-deletion-preview')).hasUnsent
  assert.equal(await hasUnsent(), false)
  await home.change(records => void (records.company.phone = 'home'))
  assert.equal(await hasUnsent(), true)
  await reopen()
  assert.equal(home.main.records.company.phone, 'home')
  assert.equal(await home.sync(), 'conflict SYNC_CONFLICT')

  const review = await home.handlers['cloud-conflict-preview']?.()
  assert.ok(review)
  const { localDigest, revision, digest, differences } = review
  assert.deepEqual(differences, [{ kind: 'business', name: COMPANY.name, where: 'both' }])
  await home.handlers['cloud-conflict-resolve']?.({ confirm: true, review: { localDigest, revision, digest } })
  assert.equal(home.main.records.company.phone, 'office')
  assert.ok(readdirSync(`${home.main.vault.file}.backups`).some(name => name.startsWith('pre-cloud-')))
})

test('a new company that opens on two computers at once is no conflict', async t => {
  const service = company()
  const [office, home] = [await computer(t, service), await computer(t, service)]
  service.faults.cuts = route => route === 'push'
  await office.open()
  await home.open()
  await office.change(records => void (records.company.phone = 'office'))
  service.faults.cuts = () => false
  await office.sync()
  assert.deepEqual([await office.sync(), await home.sync()], ['synced', 'synced'])
  assert.equal(home.main.records.company.phone, 'office')
})

test('a copy that was never filled takes what the service has, whatever a new business begins with', async t => {
  const service = company()
  const [office, home] = [await computer(t, service), await computer(t, service)]
  await office.open()
  await office.change(records => void (records.company.phone = 'office'))
  await office.sync()
  // Another version of the program began it, and the opening broke off.
  const { newRecords } = home.carrier
  home.carrier.newRecords = () => {
    const records = newRecords()
    records.company.terms = 'Thank you.'
    return records
  }
  await home.open()
  assert.equal(home.main.records.company.phone, 'office')
  assert.equal(await home.sync(), 'synced')
  assert.equal(service.companies.get(COMPANY.id)?.versions.length, 2)
})

test('records that have grown too large to be sent still open, and say so', async t => {
  const { home, reopen } = await pair(t)
  await home.sync()
  const { length } = manyClients('alike')
  await home.change(({ clients }) => void clients.push(...manyClients('alike').map(client => ({ ...client, notes: 'x'.repeat(15_000) }))))
  assert.equal(home.main.publicState().cloudStatus?.status, 'pending')
  assert.equal(await home.sync(), 'paused SYNC_BUSINESS_TOO_LARGE')
  await reopen()
  assert.equal(home.main.records.clients.length, length)
})

test('a company that is away on a USB drive opens as it was, so that the work there can come home', async t => {
  const { home, reopen } = await pair(t)
  await home.sync()
  const { main } = home
  await main.transaction(() => {
    const [originDevice, workspaceCode] = ['a'.repeat(64), 'b'.repeat(64)]
    const trip = prepare(main.records, main.vault.key, { originDevice, workspaceCode, workspaceId: randomUUID(), destination: '/usb' })
    main.commit(trip.office, { trip: true })
  })
  const before = digestOf(main.records)
  await reopen()
  const copies = () => readdirSync(`${main.vault.file}.backups`).length
  const kept = copies()
  assert.equal(await home.sync(), 'paused SYNC_READ_ONLY')
  assert.deepEqual([digestOf(main.records), copies()], [before, kept])
})

test('a copy that is missing is not begun anew, and an older service replaces nothing', async t => {
  const service = company()
  const office = await computer(t, service)
  await office.open()
  await office.sync()
  const file = vault(office.state)
  const { versions } = service.companies.get(COMPANY.id)!
  await office.change(records => void (records.company.phone = 'second'))
  await office.sync()
  await office.close()
  const newest = versions.pop()
  await assert.rejects(office.open(), { code: 'ACCOUNT114_SERVER_ROLLBACK' })
  assert.equal(office.state.session, undefined)
  versions.push(newest!)
  await office.open()
  await office.close()

  rmSync(`${file}.backups`, { recursive: true })
  for (const name of readdirSync(dirname(file))) if (/\.(previous|tmp)$/.test(name)) rmSync(join(dirname(file), name))
  rmSync(file)
  await assert.rejects(office.open(), { code: 'ACCOUNT114_CACHE_MISSING_RECOVERY_REQUIRED' })
  assert.ok(!existsSync(file))
  assert.equal(basename(dirname(dirname(file))), 'businesses')
  assert.ok(existsSync(join(office.state.folder, 'businesses')))
})

test('a copy that is damaged or gone comes back from its backups with the key of the account, and the rest from the service', async t => {
  const service = company()
  const office = await computer(t, service)
  await office.open()
  await office.change(records => addReceipt(records, pdf()))
  assert.equal(await office.sync(), 'synced')
  const digest = digestOf(office.main.records)
  const file = vault(office.state)
  const damage = [() => rmSync(file), () => writeFileSync(file, readFileSync(file).fill(7, 0, 5000))]
  for (const strike of damage) {
    await office.close()
    strike()
    // The records in the newest backup are older than those last used here.
    office.host.next('showMessageBox', { response: 0, checkboxChecked: false })
    await office.open()
    assert.deepEqual([await office.sync(), digestOf(office.main.records)], ['synced', digest])
    const [receipt] = office.main.records.expenses
    assert.ok(office.carrier.originals?.has(receipt?.attachment?.data as never))
  }
})

test('a company that came back from a copy without receipts takes those of its other computers, and opens again', async t => {
  const service = company()
  const [office, home, drive] = [
    await computer(t, service),
    await computer(t, service),
    await computer(t, service, { keepsOriginals: false }),
  ]
  for (const at of [office, home, drive]) await at.open()
  await home.close()
  rmSync(vault(home.state))
  await home.open()
  await office.change(records => addReceipt(records, pdf()))
  await office.sync()
  assert.equal(await home.sync(), 'synced')
  // Some network drives can have no store of receipts.
  assert.equal(await drive.sync(), 'paused SYNC_OBJECT_INTEGRITY')
  await drive.change(records => void (records.company.phone = 'drive'))
  await home.close()
  await home.open()
  const [receipt] = home.main.records.expenses
  assert.ok(home.carrier.originals?.has(receipt?.attachment?.data as never))
})

test('without sync on this computer nothing leaves it, and the copy opens alone', async t => {
  const service = company()
  const office = await computer(t, service)
  await office.open()
  await office.change(records => addReceipt(records, pdf()))
  await office.sync()
  // Letters go out with the others' knowledge, or where nobody is to be asked.
  service.faults.cuts = () => true
  assert.equal(await office.claimLetter('m1'), false)
  const { mode } = office.state.workspace
  Object.assign(office.state.workspace, { mode: 'usb' })
  assert.equal(await office.claimLetter('m1'), true)
  Object.assign(office.state.workspace, { mode })
  service.faults.cuts = () => false
  await office.handlers['workspace-sync-set']?.({ confirm: true, mode: 'local' })
  assert.equal(await office.claimLetter('m1'), true)
  assert.equal(office.companies.syncs(), false)
  assert.equal(office.main.publicState().cloudStatus?.status, 'local-only')
  await assert.rejects(office.sync(), /Cloud sync is off/)
  await assert.rejects(async () => office.handlers['cloud-invoice-issue']?.({ id: 'd1', reviewHash: '' }), /Cloud sync is off/)

  await office.change(records => {
    records.clients.push(...structuredClone(business().clients))
    const dates = { issuedOn: '2026-08-03', startsOn: '2026-09-01', dueOn: '2026-09-02' }
    save(records, { ...dates, clientId: 'acme', number: 'A-17', originalAmount: '1200', openingAmount: '900' }, null)
  })
  service.faults.spoils = (route, result) => (route === 'context' ? { ...result, historicalReceivables: false } : result)
  await assert.rejects(async () => office.handlers['workspace-sync-set']?.({ confirm: true, mode: 'cloud' }), {
    code: 'HISTORICAL_SYNC_UPDATE_REQUIRED',
  })
  service.faults.spoils = (_, result) => result
  await office.handlers['workspace-sync-set']?.({ confirm: true, mode: 'cloud' })
  while (office.main.publicState().cloudStatus?.status !== 'synced') await wait(25)
  assert.equal(service.asked.filter(route => route === 'storage-reserve').length, 1, 'what was sent before isn’t offered again')
})

test('two computers never give the same number: whoever comes second gets the next one', async t => {
  const service = company()
  const [office, home] = [await computer(t, service), await computer(t, service)]
  await office.open()
  const { company: details, clients } = business()
  const ids: string[] = []
  await office.change(records => {
    Object.assign(records.company, { name: details.name, address: details.address })
    records.clients.push(...structuredClone(clients))
    ids.push(draft(records).id, draft(records).id)
    addReceipt(records, pdf())
  })
  await office.sync()
  await home.open()
  const issue = async (at: typeof office, id = '') => {
    const { reviewHash } = await at.ask('document-readiness', { id })
    // A letter goes out meanwhile.
    await Promise.all([at.handlers['cloud-invoice-issue']?.({ id, reviewHash }), at.claimLetter('m1')])
    return at.main.records.documents.find(document => document.id === id)?.number
  }
  assert.equal(await issue(office, ids[0]), 'INV-00001')
  // Somebody saves between the look at the service and the invoice.
  const { rpc } = home.account
  home.account.rpc = async (route, ...given) => {
    if (route === 'push') {
      home.account.rpc = rpc
      await office.change(({ clients }) => clients.forEach(client => void (client.notes = 'Rings twice.')))
      await office.sync()
    }
    return rpc(route, ...given)
  }
  assert.equal(await issue(home, ids[1]), 'INV-00002')
  assert.equal(home.main.records.clients[0]?.notes, 'Rings twice.')
  // A letter of the other's has left, and the draft isn't sent yet, nor a receipt.
  await office.sync()
  await office.change(({ documents }) => void (documents.find(({ id }) => id === ids[0])!.sentAt = '2027-01-04T10:00:00.000Z'))
  await office.sync()
  await home.change(records => {
    ids.push(draft(records).id)
    addReceipt(records, pdf(2000))
  })
  assert.equal(await issue(home, ids[2]), 'INV-00003')
  service.faults.cuts = route => route === 'push'
  await home.change(records => void ids.push(draft(records).id))
  await assert.rejects(issue(home, ids[3]))
  assert.equal(home.main.records.documents.find(({ id }) => id === ids[3])?.number, null)
})

test('the Owner clears out what the service lets go, after a copy of the records', async t => {
  const service = company()
  const office = await computer(t, service, { isLive: false })
  await office.open()
  await office.change(records => addReceipt(records, pdf()))
  await office.sync()
  for (const name of ['1', '2', '3', '4']) {
    await office.change(records => void (records.company.phone = name))
    await office.sync()
  }
  const { handlers, main } = office
  const { companies } = (await handlers['cloud-storage-status']?.()) ?? {}
  assert.ok((companies?.[0]?.bytes ?? 0) > 0)
  const page = await handlers['cloud-cleanup-review']?.({ after: '', kind: 'version' })
  const item = page?.items.find(({ canTrash }) => canTrash)
  assert.ok(item)
  const { kind, id, review } = item
  const result = await handlers['cloud-cleanup-run']?.({ action: 'trash', confirm: true, kind, id, review })
  assert.deepEqual([result?.releasedBytes, result?.recoveryAvailable], [0, true])
  assert.equal(readdirSync(`${main.vault.file}.backups`).filter(name => name.startsWith('pre-cloud-')).length, 1)
  await assert.rejects(async () => handlers['cloud-cleanup-review']?.({ after: 'x'.repeat(65), kind: 'version' }), /without account fields/)
})

test('a business of years becomes a company where it lies, and opens on another computer with all its receipts', async t => {
  const service = accountService()
  const office = await computer(t, service, { keepsOriginals: false })
  await made(office)
  const key = Buffer.from(office.main.vault.key)
  const publish = async () => {
    const review = await office.handlers['cloud-publish-preview']?.()
    return office.handlers['cloud-publish']?.({ confirm: true, reviewHash: review?.reviewHash ?? '' })
  }
  const { remember } = office.account
  for (const cut of ['answer', 'link']) {
    service.faults.drops = route => cut === 'answer' && route === 'push'
    office.account.remember = async binding => {
      await remember(binding)
      if (binding.ready) throw failed('SYNC_NETWORK')
    }
    await assert.rejects(publish(), { code: 'SYNC_NETWORK' })
    await office.lock()
    service.faults.drops = () => false
    office.account.remember = remember
    // Whoever goes on with Google the next day is led to his records, and not into an empty company.
    await assert.rejects(office.open(), { code: 'GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED' })
    await office.unlock()
    assert.equal((await office.ask('local-deletion-preview')).cloudCopiesMayRemain, true)
  }
  // Its receipts may take hours, in which nobody touches the program.
  service.faults.delay = () => (office.state.lastActivity = 0)
  await publish()
  assert.ok(office.state.lastActivity > 0)
  service.faults.delay = () => 0
  assert.ok(office.carrier.originals && key.equals(office.main.vault.key))
  assert.equal(await office.sync(), 'synced')
  assert.equal(service.companies.get(COMPANY.id)?.versions.length, 1, 'neither the second attempt nor the first sync sends anything anew')

  assert.equal(office.main.publicState().storageSafety.size?.warning, false)
  await office.change(({ clients }) => void clients.push(...manyClients('alike').map(client => ({ ...client, notes: 'x'.repeat(5000) }))))
  const fuller = office.main.publicState().storageSafety.size
  assert.deepEqual([fuller?.isCloud, fuller?.warning], [true, true])
  await office.change(({ clients }) => void clients.splice(0))

  const home = await computer(t, service)
  await home.open()
  const [receipt] = home.main.records.expenses
  assert.ok(home.carrier.originals?.has(receipt?.attachment?.data as never))
})

test('a company with which somebody has gone on before its business was linked is linked all the same', async t => {
  const service = accountService()
  const [office, home] = [await computer(t, service), await computer(t, service)]
  await made(office)
  const publish = async () => {
    const review = await office.handlers['cloud-publish-preview']?.()
    return office.handlers['cloud-publish']?.({ confirm: true, reviewHash: review?.reviewHash ?? '' })
  }
  service.faults.drops = route => route === 'push'
  await assert.rejects(publish(), { code: 'SYNC_NETWORK' })
  service.faults.drops = () => false
  await home.open()
  await home.change(records => void (records.company.phone = 'home'))
  assert.equal(await home.sync(), 'synced')
  await publish()
  assert.equal(await office.sync(), 'synced')
  assert.equal(office.main.records.company.phone, 'home')
})

test('whoever writes invoices with a password of his own goes on doing so once the Owner has put the business online', async t => {
  const service = accountService()
  const office = await computer(t, service)
  await made(office)
  await office.ask('local-user-save', { name: 'Mia', role: 'Manager', password: 'mias own password', actorPassword: PASSWORD })
  const { company: details, clients } = business()
  let id = ''
  await office.change(records => {
    Object.assign(records.company, { address: details.address })
    records.clients.push(...structuredClone(clients))
    id = draft(records).id
  })
  const review = await office.handlers['cloud-publish-preview']?.()
  await office.handlers['cloud-publish']?.({ confirm: true, reviewHash: review?.reviewHash ?? '' })
  const held = Buffer.from(office.main.vault.key)
  await office.close()
  const signIn = ({ access }: BusinessRecords) => access.users.find(({ name }) => name === 'Mia')!
  await office.main.transaction(() => office.carrier.open({ key: () => ({ key: Buffer.from(held) }), signIn }))
  // At once: the account isn't found yet.
  const { length } = service.asked
  assert.ok((await office.claimLetter('m1')) && service.asked.length > length, 'the others are told of a letter')
  await office.close()
  await office.main.transaction(() => office.carrier.open({ key: () => ({ key: Buffer.from(held) }), signIn }))
  const { reviewHash } = await office.ask('document-readiness', { id })
  await office.handlers['cloud-invoice-issue']?.({ id, reviewHash })
  assert.equal(office.main.records.documents.find(document => document.id === id)?.number, 'INV-00001')
})

/** A business of this computer alone, with a receipt among its records. */
async function made(at: Awaited<ReturnType<typeof computer>>) {
  await at.openLocally()
  await at.change(records => {
    Object.assign(records.company, { name: COMPANY.name })
    addReceipt(records, pdf())
    records.preferences.offline = false
  })
}
