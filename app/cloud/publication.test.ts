import assert from 'node:assert/strict'
import { randomUUID } from 'node:crypto'
import { test } from 'node:test'
import { failed } from '../google/diagnostics.ts'
import { fakeCarrier } from '../main/carrier.fake.ts'
import { fakeMain, user } from '../main/fake.ts'
import { apply } from '../records/documents/changes.ts'
import { draft, last } from '../main/sample.fake.ts'
import { withReceipts, pdf } from '../main/receipts.fake.ts'
import { rules } from '../main/record-modules.ts'
import type { BusinessRecords, Company } from '../shared/records.ts'
import type { CacheBinding, CloudAccount } from './account.ts'
import { type AccountService, accountService } from './account-service.fake.ts'
import { createPublication } from './publication.ts'
import { digestOf, positionIn, project } from './snapshot.ts'
import { createTransfers } from './transfers.ts'

function setUp() {
  const service = accountService()
  const records = withReceipts(pdf(), pdf())
  records.preferences.offline = false
  const main = fakeMain({ records })
  const carrier = fakeCarrier(main)
  const transfers = createTransfers({ userData: '/nowhere', isLive: () => false, carrier })
  const bindings: CacheBinding[] = []
  const started: string[] = []
  const copies: string[] = []
  let person = service.account('ann')

  const account = (): CloudAccount => {
    const { rpc } = service.connect(person, transfers)
    const id = person
    return {
      rpc,
      status: () => ({ account: { id }, needsRefresh: false, canCreate: true, companies: [...service.companies.values()] }),
      createCompanyOnly: async (name: string, requestId: string) => (await rpc('create-company', { name, requestId }))['company'],
      bindings: async () => Promise.resolve(bindings),
      remember: async (binding: CacheBinding) => void bindings.push(binding),
      forget: async ({ company }: CacheBinding) =>
        void bindings.splice(
          bindings.findIndex(other => other.company === company),
          1,
        ),
    } as unknown as CloudAccount
  }
  const publication = createPublication(main, carrier, {
    account: async () => Promise.resolve(account()),
    isLive: () => false,
    transfers,
    keepCopy: why => void copies.push(why),
    startSync: async (_, { id }) => void started.push(id),
  })
  const preview = () => main.call(publication, 'cloud-publish-preview')
  const publish = (reviewHash: string) => main.call(publication, 'cloud-publish', { confirm: true, reviewHash })
  const signIn = (name: string) => void (person = service.account(name))
  const rename = (name: string) =>
    main.transaction(() => {
      const copy = main.copy()
      copy.company.name = name
      main.commit(copy)
    })
  /** Issues an invoice here, and answers its number. */
  const invoice = () =>
    main.transaction(() => {
      const copy = main.copy()
      const { id } = draft(copy)
      apply(copy, 'issue', { id })
      main.commit(copy)
      return last(copy.documents).number
    })
  return { service, main, publication, bindings, started, copies, preview, publish, signIn, rename, invoice }
}

test('a business becomes a company with all that its Owner was shown, and goes on syncing', async () => {
  const { service, main, publication, bindings, started, copies, preview, publish } = setUp()
  const review = await preview()
  assert.deepEqual([review.name, review.embeddedFiles, review.embeddedBytes, review.retry], ['Hill Plumbing Ltd', 2, 2000, false])
  const asked = { route: 'push', accountId: service.account('ann'), profileId: undefined }
  const seen: boolean[] = []
  service.faults.delay = route => {
    const [company] = service.companies.keys()
    if (route === 'push') for (const id of [company, 'another']) seen.push(publication.isPublishing({ ...asked, company: id }))
    return 0
  }
  await publish(review.reviewHash)
  assert.deepEqual(seen, [true, false])

  const [company] = service.companies.values()
  assert.equal(company?.versions.at(-1)?.digest, digestOf(main.records))
  assert.deepEqual([positionIn(main.records)?.revision, main.records.cloudPublish116], [1, undefined])
  assert.deepEqual([bindings.map(({ ready }) => ready), started, copies], [[false, true], [company?.id], ['newer']])
  assert.deepEqual(
    bindings.map(({ key }) => key === Buffer.from(main.vault.key).toString('base64')),
    [false, true],
  )
  assert.equal(publication.isPublishing({ ...asked, company: company?.id }), false)
  await assert.rejects(preview(), { code: 'CLOUD116_OWNER_REQUIRED' })
})

test('an attempt that breaks off goes on later, and makes neither a second company nor a second version', async () => {
  for (const route of ['create-company', 'storage-complete', 'push', 'head']) {
    const { service, main, preview, publish, signIn, rename } = setUp()
    service.faults.drops = asked => asked === route
    await assert.rejects(publish((await preview()).reviewHash), { code: 'SYNC_NETWORK' })
    assert.equal(main.records.cloud114, undefined)
    service.faults.drops = () => false
    signIn('bob')
    await assert.rejects(preview(), { code: 'CLOUD116_OTHER_ACCOUNT' })
    signIn('ann')
    // Work goes on meanwhile, and is sent by the sync that follows.
    await rename('Later Ltd')
    const again = await preview()
    assert.equal(again.retry, true)
    await publish(again.reviewHash)
    const [company, ...more] = service.companies.values()
    assert.deepEqual([company?.name, company?.versions.length, more.length], ['Hill Plumbing Ltd', 1, 0], route)
    assert.notEqual(positionIn(main.records)?.digest, digestOf(main.records))
  }
})

test('while nobody knows whether the records have arrived, another computer may give the next number, and this one doesn’t', async () => {
  const { service, main, preview, publish } = setUp()
  const issue = () => main.transaction(() => apply(main.copy(), 'issue', { id: 'none' }))
  const { reviewHash } = await preview()
  for (const [route, refused] of [
    ['storage-complete', { message: /not found/ }],
    ['push', { message: /choose “Connect this business to Cloud” again/ }],
  ] as const) {
    service.faults.drops = asked => asked === route
    await assert.rejects(publish(main.records.cloudPublish116 ? (await preview()).reviewHash : reviewHash), { code: 'SYNC_NETWORK' })
    await assert.rejects(issue(), refused)
  }
})

test('an invoice that was issued while the receipts were on their way is known to the other computers, though the answer is lost', async () => {
  const { service, main, preview, publish, invoice } = setUp()
  let issued: Promise<string | null> | undefined
  service.faults.drops = route => {
    if (route === 'storage-complete') issued ??= invoice()
    return route === 'push'
  }
  await assert.rejects(publish((await preview()).reviewHash), { code: 'SYNC_NETWORK' })
  assert.equal(await issued, 'INV-00001')
  const [company] = service.companies.values()
  const { documents } = (last(company?.versions ?? []).snapshot as { fields: BusinessRecords }).fields
  assert.deepEqual(
    documents.map(({ number }) => number),
    ['INV-00001'],
  )
  service.faults.drops = () => false
  await publish((await preview()).reviewHash)
  assert.deepEqual([company?.versions.length, positionIn(main.records)?.digest], [1, digestOf(main.records)])
})

test('whoever ends a publication goes on issuing here, and no number is given that another computer could give', async () => {
  const cases = [
    { cut: 'storage-complete', later: 'none', mayHaveArrived: false, next: 'INV-00002' },
    { cut: 'push', later: 'none', mayHaveArrived: false, next: 'INV-00002' },
    { cut: 'push twice', later: 'none', mayHaveArrived: false, next: 'INV-00002' },
    { cut: 'push', later: 'all', mayHaveArrived: true, next: 'INV-10002' },
    { cut: 'answer', later: 'none', mayHaveArrived: true, next: 'INV-10002' },
  ]
  for (const { cut, later, mayHaveArrived, next } of cases) {
    const { service, main, publication, bindings, preview, publish, invoice } = setUp()
    await invoice()
    let pushes = 0
    if (cut === 'answer') service.faults.drops = route => route === 'push'
    // The second one only says that nothing has come before.
    else service.faults.cuts = route => cut.startsWith(route) && (pushes += 1) !== 2
    for (const _ of cut.split(' ')) await assert.rejects(publish((await preview()).reviewHash), { code: 'SYNC_NETWORK' })
    service.faults.cuts = () => later === 'all'
    // The program may have ended just before it was linked.
    if (cut === 'answer') bindings.push({ ...last(bindings), ready: true })
    const wasSent = main.records.cloudPublish116?.['isSent'] === true
    main.calls.length = 0
    const { token, ...told } = await main.call(publication, 'cloud-publish-end-preview')
    assert.equal(main.calls.length > 0, wasSent && !mayHaveArrived, 'the page says that invoices can be issued again')
    assert.deepEqual([told, last(bindings).ready], [{ mayHaveArrived, next }, false], cut)
    await assert.rejects(main.call(publication, 'cloud-publish-end', { token: 'another' }), { code: 'CLOUD116_REVIEW_CHANGED' })
    const { requestId: operationId, snapshot } = main.records.cloudPublish116 ?? {}
    await main.call(publication, 'cloud-publish-end', { token })
    if (cut === 'push' && !mayHaveArrived) {
      const change = { operationId, baseRevision: 0, baseDigest: null, snapshot }
      const { status } = await service.connect(service.account('ann')).rpc('push', { company: last(bindings).company, change })
      assert.equal(status, 'conflict', 'what was still under way comes too late')
    }
    assert.deepEqual([await invoice(), main.records.cloudPublish116, main.records.expenses.length], [next, undefined, 2])

    service.faults.drops = service.faults.cuts = () => false
    await publish((await preview()).reviewHash)
    const names = [...service.companies.values()].map(({ name }) => name)
    assert.deepEqual(names, ['Hill Plumbing Ltd', 'Hill Plumbing Ltd (2)'])
  }
})

test('a business for which the service has no room goes on issuing here', async () => {
  const { service, main, preview, publish } = setUp()
  const issue = () => main.transaction(() => apply(main.copy(), 'issue', { id: 'none' }))
  for (const full of ['push', 'storage-reserve']) {
    service.faults.cuts = route => route === 'push'
    await assert.rejects(publish((await preview()).reviewHash), { code: 'SYNC_NETWORK' })
    await assert.rejects(issue(), /on its way/)
    service.faults.cuts = route => {
      if (route === full) throw failed('ACCOUNT114_QUOTA', { httpStatus: 507 })
      return false
    }
    await assert.rejects(publish((await preview()).reviewHash), { code: 'SYNC_QUOTA' })
    await assert.rejects(issue(), /not found/)
  }
  service.faults.cuts = () => false
  await publish((await preview()).reviewHash)
  assert.equal(service.companies.size, 1)
})

/** Another computer with the same account saves the next version of the company that is just being made. */
function saveElsewhere(service: AccountService, change: (company: Company) => void) {
  const [company] = service.companies.values()
  const { revision = 0, digest = null } = company?.versions.at(-1) ?? {}
  const records = rules.migrate(rules.initial())
  change(Object.assign(records.company, { name: 'Hill Plumbing Ltd' }))
  const next = { operationId: randomUUID(), baseRevision: revision, baseDigest: digest, snapshot: project(records) }
  return service.connect(service.account('ann')).rpc('push', { company: company?.id, change: next })
}

test('what somebody has made of the company while its records were on their way is never replaced, and nobody has to give up', async () => {
  for (const hasEntered of [false, true]) {
    const { service, main, bindings, preview, publish } = setUp()
    service.faults.delay = route => {
      if (route === 'push') {
        service.faults.delay = () => 0
        void saveElsewhere(service, company => void (company.phone = hasEntered ? '01632 960001' : ''))
        return 50
      }
      return 0
    }
    const first = publish((await preview()).reviewHash)
    if (hasEntered) {
      await assert.rejects(first, { code: 'CLOUD116_REVIEW_CHANGED' })
      assert.deepEqual(bindings, [])
      await publish((await preview()).reviewHash)
    } else await first
    const versions = [...service.companies.values()].map(company => company.versions.length)
    assert.deepEqual([versions, positionIn(main.records)?.revision], hasEntered ? [[1, 1], 1] : [[2], 2])
  }
})

test('where the records have arrived in a company that others then go on in, no number of theirs is given here', async () => {
  const { service, preview, publish, invoice } = setUp()
  let pushes = 0
  service.faults.delay = route => {
    if (route !== 'push' || ++pushes > 1) return 0
    void saveElsewhere(service, () => {})
    return 50
  }
  // Theirs, the first one, and the one that takes the place of a mere name.
  service.faults.drops = route => route === 'push' && pushes === 3
  await assert.rejects(publish((await preview()).reviewHash), { code: 'SYNC_NETWORK' })
  await saveElsewhere(service, company => void (company.phone = '01632 960001'))
  await assert.rejects(publish((await preview()).reviewHash), { code: 'CLOUD116_REVIEW_CHANGED' })
  assert.equal(await invoice(), 'INV-10001')
})

test('a company that was opened here before its records could come keeps its copy, and they get another one', async () => {
  const { service, bindings, preview, publish } = setUp()
  service.faults.drops = route => route === 'create-company'
  await assert.rejects(publish((await preview()).reviewHash), { code: 'SYNC_NETWORK' })
  service.faults.drops = () => false
  const [company = ''] = service.companies.keys()
  const empty = { accountId: service.account('ann'), company, profileId: 'another' } as CacheBinding
  bindings.push(empty)
  await assert.rejects(publish((await preview()).reviewHash), { code: 'CLOUD116_REVIEW_CHANGED' })
  await publish((await preview()).reviewHash)
  assert.deepEqual([service.companies.size, bindings.filter(other => other.company === company)], [2, [empty]])
})

test('nothing leaves the computer that its Owner has not seen just so', async () => {
  const { service, main, publication, preview, publish, rename } = setUp()
  const { reviewHash } = await preview()
  await rename('Changed Ltd')
  service.asked.length = 0
  await assert.rejects(publish(reviewHash), { code: 'CLOUD116_REVIEW_CHANGED' })
  assert.deepEqual(service.asked, ['context'])
  await rename('x'.repeat(81))
  await assert.rejects(preview(), { code: 'CLOUD116_COMPANY_NAME' })
  await rename('Changed Ltd')
  Object.assign(main.workspace, { mode: 'usb' })
  await assert.rejects(preview(), /available in the installed Windows app/)
  Object.assign(main.workspace, { mode: 'installed' })
  service.faults.objectSnapshotVersion = 1
  await assert.rejects(preview(), { code: 'SYNC_OBJECT_UPGRADE_REQUIRED' })
  main.login({ user: user('Admin') })
  await assert.rejects(preview(), { code: 'CLOUD116_OWNER_REQUIRED' })
  await assert.rejects(main.call(publication, 'cloud-publish-end-preview'), { code: 'CLOUD116_OWNER_REQUIRED' })
  assert.equal(service.companies.size, 0)
})
