import assert from 'node:assert/strict'
import { hash } from 'node:crypto'
import { test } from 'node:test'
import type { Carrier } from '../carrier.ts'
import type { BusinessProfile } from '../shared/installation.ts'
import { fakeMain, user } from '../main/fake.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { binding, bindings, displayName, type PersonalBinding, retire, retiredBindings, verifiedName } from './bindings.ts'
import { createBoundAccount } from './bound-account.ts'
import { personalIdentity } from './personal-identity.ts'
import { osProtection } from './protection.ts'
import type { SignedIn } from './signed-in.ts'
import { createStore } from './store.ts'
import { strings } from './strings.fake.ts'

const ANN = `google_${hash('sha256', 'ann')}`
const ID = '0e7e3b6e-7c1d-4a53-9a53-1f1b1f1b1f1b'
const KEY = Buffer.alloc(32, 1)
const own: PersonalBinding = {
  version: 1,
  accountId: ANN,
  profileId: 'legacy',
  installationId: ID,
  ownerId: ID,
  key: KEY.toString('base64'),
  ready: true,
}
const INVALID = { code: 'ACCOUNT114_ONBOARDING_REQUEST' }

test('a binding that isn’t sound is never used', () => {
  const recovery = `FLR2${'-0123ABCD'.repeat(8)}`
  assert.deepEqual(binding({ ...own, pendingRecovery: recovery }), { ...own, pendingRecovery: recovery })
  const faulty = [
    null,
    { ...own, more: 1 },
    { ...own, ready: undefined },
    { ...own, version: 2 },
    { ...own, key: Buffer.alloc(31).toString('base64') },
    { ...own, key: own.key.slice(0, -1) },
    { ...own, profileId: '../legacy' },
    { ...own, pendingRecovery: recovery.toLowerCase() },
    { ...own, pendingRecovery: undefined },
  ]
  for (const value of faulty) assert.throws(() => binding(value), INVALID, JSON.stringify(value))
  const one = (i: number) => ({ ...own, profileId: ID.replace(/^.{8}/, String(i).padStart(8, '0')) })
  const hundred = Array.from({ length: 100 }, (_, i) => one(i))
  assert.equal(bindings(hundred).length, 100)
  for (const list of [[...hundred, one(100)], [own, { ...own, ready: false }], {}]) assert.throws(() => bindings(list), INVALID)
  assert.equal(retiredBindings([own, { ...own, key: Buffer.alloc(32, 2).toString('base64') }]).length, 2)

  const { active, retired } = retire([own], [], own)
  assert.deepEqual([active, retired], [[], [own]])
  assert.deepEqual(retire(active, retired, own), { active, retired })
  const changed = { code: 'GOOGLE_LOCAL_PROFILE_REVIEW_CHANGED' }
  assert.throws(() => retire([{ ...own, ready: false }], [], own), changed)
  assert.throws(() => retire([], [], own), changed)
})

test('a name is taken only from the token of that account, and can be shown anywhere', () => {
  const names: [given: unknown, name: string][] = [
    [' Ann \u00a0\u00a0Example ', 'Ann Example'],
    ['a'.repeat(80), 'a'.repeat(80)],
    ['a'.repeat(81), ''],
    ['Ann \u202eelpmaxE', ''],
    ['Ann\u0000', ''],
    [{}, ''],
  ]
  for (const [given, name] of names) assert.equal(displayName(given), name)
  const token = (claims: object) => `x.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.y`
  assert.equal(verifiedName(token({ sub: 'ann', name: 'Ann' }), ANN), 'Ann')
  assert.equal(verifiedName(token({ sub: 'bob', name: 'Bob' }), ANN), '')
  assert.equal(verifiedName('no token', ANN), '')
})

test('an account stands in for the Owner only where its key is the one that the business was opened with', async t => {
  const profile: BusinessProfile = { id: 'legacy', label: 'Example Ltd', authMode: 'google', googleLocal: true }
  const owner = user('Owner', { id: ID })
  const session = { key: KEY }
  const carrier = { session } as unknown as Carrier
  const main = fakeMain({ profile, user: owner })
  await main.transaction(() => {
    const copy = main.copy()
    copy.installationId = ID
    copy.access.users = [{ ...owner, slot: { id: ID, name: owner.name } as never }]
    main.commit(copy)
  })
  const store = createStore({ directory: temporaryFolder(t), protection: osProtection(strings(), 'win32') })
  const keep = (...personalProfiles: object[]) => store.update(record => ({ ...record, cloud114: { personalProfiles } }))
  const bound = createBoundAccount(main, carrier, store)
  const cases: [kept: object[], outcome: string][] = [
    [[], 'no-match'],
    [[{ ...own, ready: false }], 'no-match'],
    [[{ ...own, ownerId: ID.replace('0e', '1e') }], 'no-match'],
    [[{ ...own, key: Buffer.alloc(32, 2).toString('base64') }], 'key-mismatch'],
    [[{ ...own, key: 'short' }], 'read-refused'],
    [[own], 'accepted'],
  ]
  for (const [kept, outcome] of cases) {
    await keep(...kept)
    const account = await bound.confirm()
    assert.deepEqual([bound.outcome, account], [outcome, outcome === 'accepted' ? ANN : undefined])
  }
  assert.deepEqual([bound.accountId, bound.ownerId], [ANN, ID])

  const links = { account: ANN, errorCode: null as string | null }
  const account = {
    confirmPersonalIdentity: async () => Promise.resolve(),
    status: () => ({ account: { id: links.account }, needsRefresh: false, errorCode: links.errorCode }),
    personalBindings: async () => Promise.resolve([own]),
  } as unknown as SignedIn
  const release = { isOffered: true }
  const identity = personalIdentity(main, {
    carrier,
    boundAccount: bound,
    accountStore: store,
    isOffered: () => release.isOffered,
    signedIn: async () => Promise.resolve(account),
  })
  assert.equal(identity.owns(), true)
  await identity.confirm()
  links.account = `google_${hash('sha256', 'bob')}`
  await assert.rejects(identity.confirm(), /Sign in again with the Google account/)
  links.account = ANN
  release.isOffered = false
  assert.equal(identity.owns(), false, 'then the Owner’s password counts')

  // A recovery gives the business another key.
  session.key = Buffer.alloc(32, 3)
  assert.equal(bound.accountId, undefined)
  session.key = KEY
  const other = { ...own, profileId: ID }
  await keep(own, other)
  await identity.rekeyed?.(KEY)
  assert.deepEqual((await store.load())?.['cloud114'], { personalProfiles: [other] })
  assert.deepEqual(main.metadata.profiles[0], { id: 'legacy', label: 'Example Ltd', authMode: 'local' })
  main.lock()
  assert.equal(bound.accountId, undefined)
})
