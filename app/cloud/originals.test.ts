import assert from 'node:assert/strict'
import { hash } from 'node:crypto'
import { linkSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test, type TestContext } from 'node:test'
import { failed } from '../google/diagnostics.ts'
import { rules } from '../main/record-modules.ts'
import { addReceipt, pdf, withReceipts } from '../main/receipts.fake.ts'
import { draft } from '../main/sample.fake.ts'
import type { BusinessRecords, LocalObjectReference } from '../shared/records.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { accountService } from './account-service.fake.ts'
import { COMPANY, computer, type Computer } from '../main/synced-computer.fake.ts'
import { OWNER, ownerNote, removeTransfers, TRANSFERS } from './leftovers.ts'
import { inspect, pack, unpack } from './objects.ts'
import { createSnapshots, digestOf, measure, project } from './snapshot.ts'

const MIB = 1024 * 1024
const PNG = Buffer.from('89504e470d0a1a0a0000000d4948445200000001000000010806000000', 'hex')
const LOGO = `data:image/png;base64,${PNG.toString('base64')}`

function setUp(t: TestContext) {
  const folder = temporaryFolder(t)
  const service = accountService()
  service.addCompany(COMPANY, 'Example Ltd', service.account('ann'))
  const at = (name: string, records?: BusinessRecords) => {
    const one = computer(service, records, { folder, name })
    t.after(() => one.store?.close())
    return one
  }
  return { service, at }
}

const receipts = ({ main }: Computer) => main.records.expenses.map(({ attachment }) => attachment?.data as unknown as LocalObjectReference)

test('receipts travel apart from the records, each once, and lie in the store of the other computer', async t => {
  const { service, at } = setUp(t)
  const [large, small] = [pdf(2.5 * MIB), pdf(2000)]
  const records = withReceipts(large, small, large)
  records.company.logo = LOGO
  draft(records)
  const office = at('office', rules.migrate(records))
  assert.equal(await office.sync(), 'synced')
  const count = (route: string) => service.asked.filter(asked => asked === route).length
  assert.deepEqual([count('storage-reserve'), count('storage-chunk')], [3, 3 + 1 + 1], 'two receipts and the logo')

  const home = at('home')
  assert.equal(await home.sync(), 'synced')
  assert.equal(digestOf(home.main.records), digestOf(office.main.records))
  assert.deepEqual(
    receipts(home).map(reference => hash('sha256', home.store!.read(reference))),
    [large, small, large].map(file => hash('sha256', file)),
  )
  assert.deepEqual(readdirSync(join(home.folder, TRANSFERS.test)), [], 'nothing is left of the transfer')

  service.asked.length = 0
  await office.rename('Office Ltd')
  await office.sync()
  await home.sync()
  assert.equal(home.main.records.company.name, 'Office Ltd')
  assert.deepEqual([count('storage-chunk'), count('storage-download')], [0, 1], 'of all that is known, only the logo lies in the records')
})

test('originals that the service has are not offered with each version, unless it says that it lacks one', async t => {
  const { service, at } = setUp(t)
  const office = at('office', withReceipts(pdf(), pdf(), pdf()))
  await office.sync()
  office.restart()
  await office.sync()
  service.asked.length = 0
  await office.rename('Two Ltd')
  assert.equal(await office.sync(), 'synced')
  assert.ok(!service.asked.includes('storage-reserve'))
  service.companies.get(COMPANY)?.originals.clear()
  await office.rename('Three Ltd')
  assert.equal(await office.sync(), 'paused SYNC_STORAGE_MISSING')
  assert.equal(await office.sync(), 'synced')
})

test('an upload that breaks off goes on with the originals that the service lacks', async t => {
  const { service, at } = setUp(t)
  const office = at('office', withReceipts(pdf(3000), pdf(1.5 * MIB)))
  let pieces = 0
  service.faults.cuts = route => route === 'storage-chunk' && ++pieces === 3
  assert.equal(await office.sync(), 'paused SYNC_NETWORK')
  assert.equal(service.companies.get(COMPANY)?.versions.length, 0)
  service.asked.length = 0
  assert.equal(await office.sync(), 'synced')
  assert.equal(service.asked.filter(route => route === 'storage-chunk').length, 2)
})

test('an original that the store doesn’t confirm is looked for when its Owner asks, one in each sync', async t => {
  const { service, at } = setUp(t)
  const office = at('office', withReceipts(pdf(3000), pdf(2000)))
  service.faults.storeIsSilent = true
  const count = () => service.asked.filter(route => route === 'storage-recover-upload').length
  const unconfirmed = 'paused SYNC_STORAGE_PROVIDER_REVIEW'
  assert.deepEqual([await office.sync(), await office.sync({ background: true, mayReview: true }), count()], [unconfirmed, unconfirmed, 0])
  assert.deepEqual([await office.sync({ mayReview: true }), count()], [unconfirmed, 1])
  service.faults.spoils = (route, result) => (route === 'storage-recover-upload' ? { ...result, providerWrites: 1 } : result)
  assert.equal(await office.sync({ mayReview: true }), 'paused SYNC_RESPONSE')
  delete service.faults.spoils
  assert.equal(await office.sync({ mayReview: true }), 'synced')
})

test('a receipt that can’t get to the service holds up the sync until it is gone, and no longer', async t => {
  const { service, at } = setUp(t)
  const office = at('office')
  await office.rename('Office Ltd')
  assert.equal(await office.sync(), 'synced')
  const refusals = { 'storage-reserve': 'ACCOUNT114_QUOTA', 'storage-complete': 'ACCOUNT114_STORAGE_QUARANTINED' } as const
  for (const [refusing, code] of Object.entries(refusals)) {
    service.faults.cuts = route => {
      if (route === refusing) throw failed(code, { httpStatus: 422 })
      return false
    }
    await office.change(copy => addReceipt(copy, pdf()))
    const paused = `paused ${code.replace('ACCOUNT114', 'SYNC')}`
    assert.deepEqual([await office.sync(), await office.sync()], [paused, paused])
    await office.change(copy => void copy.expenses.pop())
    assert.equal(await office.sync(), 'synced')
  }

  // One that is missing on this computer can't leave it.
  const data: LocalObjectReference = { format: 'ZRN-LOCAL-OBJECT-1', sha: 'ab'.repeat(32), bytes: 1000, mime: 'application/pdf' }
  office.store?.expect([data])
  await office.change(copy => {
    addReceipt(copy, pdf())
    Object.assign(copy.expenses.at(-1)?.attachment ?? {}, { data })
  })
  assert.equal(await office.sync(), 'paused LOCAL_OBJECT_INTEGRITY')
  await office.change(copy => void copy.expenses.pop())
  assert.equal(await office.sync(), 'synced')
})

test('a service that takes no originals apart gets none, and none of a store', async t => {
  const { service, at } = setUp(t)
  service.faults.objectSnapshotVersion = 0
  assert.equal(await at('office', withReceipts(pdf())).sync(), 'paused SYNC_OBJECT_UPGRADE_REQUIRED')
  const inline = computer(service, withReceipts(pdf()))
  assert.equal(await inline.sync(), 'synced')
  assert.ok(!service.asked.some(route => route.startsWith('storage-')))
})

test('a damaged or exchanged original never comes into the records', async t => {
  const { service, at } = setUp(t)
  await at('office', withReceipts(pdf(3000))).sync()
  const other = pdf(3000).toString('base64')
  for (const [change, code] of [
    [{ data: other }, 'SYNC_OBJECT_INTEGRITY'],
    [{ data: other.slice(0, -4) }, 'SYNC_RESPONSE'],
    [{ total: 2999 }, 'SYNC_RESPONSE'],
    [{ mime: 'image/png' }, 'SYNC_RESPONSE'],
  ] as const) {
    const home = at(`home ${JSON.stringify(Object.keys(change))} ${code}`)
    service.faults.spoils = (route, result) => (route === 'storage-download' ? { ...result, ...change } : result)
    assert.equal(await home.sync(), `paused ${code}`)
    assert.deepEqual([home.main.saves, readdirSync(join(home.folder, TRANSFERS.test))], [0, []])
  }
})

test('records come in only with all their originals', async t => {
  const { at } = setUp(t)
  await at('office', withReceipts(pdf())).sync()
  const home = at('home')
  home.carrier.fetchOriginals = () => Promise.resolve(['receipt.pdf'])
  assert.deepEqual([await home.sync(), home.main.saves], ['paused SYNC_OBJECT_INTEGRITY', 0])
})

test('a snapshot is refused before anything of it is fetched, unless all its originals are named where they belong', () => {
  const records = withReceipts(pdf(), pdf())
  records.company.logo = LOGO
  const snapshot = createSnapshots(rules).validate(project(rules.migrate(records)))
  const { snapshot: packed, objects } = pack(snapshot)
  assert.equal(packed.expandedBytes, measure(snapshot).bytes)
  const bytes = new Map(objects.map(({ sha, read }) => [sha, read()]))
  const source = { read: ({ sha }: { sha: string }) => bytes.get(sha)!, has: () => false, validate: createSnapshots(rules).validate }
  assert.deepEqual(measure(unpack(inspect(structuredClone(packed)), source)), measure(snapshot))

  type Expense = { attachment: { data: Record<string, unknown> }; notes?: unknown }
  type Fields = { expenses: [Expense, Expense]; company: Record<string, unknown> }
  const changes: ((fields: Fields, whole: Record<string, unknown>) => void)[] = [
    (_, whole) => (whole['expandedBytes'] = packed.expandedBytes! + 1),
    (_, whole) => (whole['more'] = 1),
    ({ expenses }) => (expenses[0].notes = expenses[1].attachment.data),
    ({ expenses }) => (expenses[0].attachment.data['bytes'] = 10 * MIB + 1),
    ({ expenses }) => (expenses[0].attachment.data['category'] = 'staff'),
    ({ expenses }) => (expenses[0].attachment.data['sha'] = 'A'.repeat(64)),
    ({ company }) => (company['logo'] = LOGO),
  ]
  for (const [i, change] of changes.entries()) {
    const whole = structuredClone(packed) as unknown as Record<string, unknown>
    change(whole['fields'] as Fields, whole)
    assert.throws(() => inspect(whole), { code: 'SYNC_OBJECT_MANIFEST' }, `change ${i}`)
  }
})

test('a start removes what transfers have left, and nothing else', t => {
  const folder = temporaryFolder(t)
  const name = (n: number) => `transfer-00000000-0000-4000-8000-00000000000${n}.flvault`
  for (const place of Object.values(TRANSFERS)) {
    const at = (file: string) => join(folder, place, file)
    mkdirSync(join(folder, place))
    const note = (n: number, text = ownerNote(name(n))) => writeFileSync(at(name(n) + OWNER), text)
    for (const n of [1, 2, 3, 4]) writeFileSync(at(name(n)), 'sealed')
    note(1)
    writeFileSync(at(`${name(1)}-journal`), '')
    note(2, ownerNote(name(1)))
    note(3, ownerNote(name(3)) + ' '.repeat(512))
    note(4)
    linkSync(at(name(4)), at('second name'))
    writeFileSync(at('somebody.txt'), '')
  }
  removeTransfers(folder)
  for (const place of Object.values(TRANSFERS)) {
    const left = [2, 3, 4].flatMap(n => [name(n), name(n) + OWNER])
    assert.deepEqual(readdirSync(join(folder, place)).toSorted(), ['second name', 'somebody.txt', ...left])
  }
})
