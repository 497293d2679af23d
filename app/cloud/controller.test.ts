import assert from 'node:assert/strict'
import { test, type TestContext } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import type { PersonalBinding } from '../google/bindings.ts'
import { failed } from '../google/diagnostics.ts'
import type { PersonalOpening } from '../google/signed-in.ts'
import { setClock } from '../shared/business-date.ts'
import type { CloudAccountStatus } from '../shared/cloud.ts'
import type { CacheBinding, CompanyOpening, DataRequest, Reply } from './account.ts'
import {
  ANN,
  backendSession,
  BOB,
  CLIENT,
  company,
  KEY,
  memoryStore,
  pretendedBrowser,
  pretendedService,
  signedIn,
} from './account.fake.ts'
import { type ControllerOptions, createController } from './controller.ts'
import type { SavedAccount } from './saved-account.ts'

const ID = '0e7e3b6e-7c1d-4a53-9a53-1f1b1f1b1f1b'
const personal = (more: Partial<PersonalBinding> = {}): PersonalBinding => ({
  version: 1,
  accountId: ANN,
  profileId: 'legacy',
  key: Buffer.alloc(32, 1).toString('base64'),
  ownerId: ID,
  installationId: ID,
  ready: true,
  ...more,
})
const cache = (more: Partial<CacheBinding> = {}): CacheBinding => ({
  accountId: ANN,
  company: 'c1',
  profileId: ID,
  key: Buffer.alloc(32, 2).toString('base64'),
  userId: ID,
  installationId: ID,
  ready: true,
  ...more,
})

function desk({ saved, isLive = false, ...options }: Partial<ControllerOptions> & { saved?: Partial<SavedAccount> } = {}) {
  const store = memoryStore({
    ...(isLive && { liveCloud: saved?.profiles?.length ? 2 : 1 }),
    ...(saved && { cloud114: { profiles: [], ...saved } }),
  })
  const service = pretendedService({
    challenge: {},
    capabilities: {},
    context: () => ({ accountId: ANN, companies: context.companies, canCreate: true, teamAccess: true }),
    pull: ({ company }) => ({ company: company as string, revision: 0, digest: null }),
    logout: {},
    head: {},
  })
  const context = { companies: [company('c1')] }
  const browser = pretendedBrowser()
  const seen: CloudAccountStatus[] = []
  const opened: (CompanyOpening | Pick<PersonalOpening, 'accountId' | 'existingOnly' | 'displayName'>)[] = []
  const world = { isOpen: false, offline: false }
  const controller = createController({
    store,
    isLive,
    createTransport: service.createTransport,
    mayTransfer: () => true,
    originals: { fetchOriginals: async reply => Promise.resolve(reply), release() {} },
    offline: () => world.offline,
    isWorkspaceOpen: () => world.isOpen,
    openBrowser() {},
    language: () => 'en',
    openCompany: async opening => Promise.resolve(void opened.push(opening)),
    openCachedCompany: async () => Promise.resolve(false),
    openPersonalWorkspace: async ({ accountId, existingOnly, displayName }) =>
      Promise.resolve(void opened.push({ accountId, existingOnly, displayName })),
    changed: status => void seen.push(status),
    newFlow: browser.newFlow,
    ...CLIENT,
    ...options,
  })
  return {
    controller,
    store,
    ...service,
    ...browser,
    seen,
    opened,
    world,
    context,
    get saved() {
      return store.record['cloud114'] as SavedAccount
    },
    /** Somebody signs in and it has ended. */
    async signIn(journey?: 'personal' | 'join') {
      await controller.begin(journey)
      while (controller.status().busy) await wait(1)
      return controller.status()
    },
  }
}

test('whoever signs in goes where his companies are', async () => {
  const cases: [companies: string[], more: object, next: string, opened: string[]][] = [
    [['c1'], {}, 'workspace', ['c1']],
    [['c1', 'c2'], {}, 'choose-company', []],
    [[], {}, 'create-company', []],
    [[], { enrolmentPending: true }, 'enrolment-pending', []],
  ]
  for (const [ids, more, next, opened] of cases) {
    const companies = ids.map(id => company(id))
    const it = desk()
    it.context.companies = companies
    it.answers['login'] = signedIn(companies, more)
    const status = await it.signIn()
    assert.equal(it.seen[0]?.nextAction, 'checking')
    assert.deepEqual([status.nextAction, status.errorCode, status.status], [next, null, 'signed-in'])
    assert.deepEqual(
      it.opened.map(opening => 'company' in opening && [opening.company.id, opening.automatic]),
      opened.map(id => [id, true]),
    )
    assert.deepEqual(it.outcomes, ['connected'])
    assert.equal(it.saved.session?.accountId, ANN)
    assert.deepEqual(it.saved.profile, { email: 'ann@gmail.example' })
  }
})

test('an answer that isn’t sound changes nothing', async () => {
  const many = Array.from({ length: 101 }, (_, i) => company(`c${i}`))
  const faulty: Reply[] = [
    signedIn(many),
    signedIn([company('c1'), company('c1')]),
    signedIn([company('c1', { name: '   ' })]),
    signedIn([], { canCreate: 'yes' }),
    signedIn([], { session: backendSession(ANN, { installationKey: 'cd'.repeat(32) }) }),
    signedIn([], { session: backendSession(ANN, { accessToken: 'short' }) }),
    signedIn([], { session: backendSession(ANN, { refreshExpires: '2020-01-01T00:00:00Z' }) }),
  ]
  for (const [i, reply] of faulty.entries()) {
    const it = desk()
    it.answers['login'] = reply
    const { nextAction, errorCode, errorDiagnostic } = await it.signIn()
    assert.deepEqual([nextAction, errorCode, errorDiagnostic?.stage], ['sign-in', 'ACCOUNT114_RESPONSE', 'google-sign-in'], `case ${i}`)
    assert.equal(it.saved.session, undefined)
    assert.deepEqual(it.outcomes, ['error'])
  }
})

test('a session is renewed in time, once, and only for the same account', async t => {
  const clock = { at: Date.parse('2026-10-15T10:00:00Z') }
  setClock(() => clock.at)
  t.after(() => setClock())
  const ends = (milliseconds: number) => ({ accessExpires: new Date(clock.at + milliseconds).toISOString() })
  const start = async (session: object) => {
    const it = desk({ saved: { session: session as never } })
    await it.controller.restore()
    return it
  }
  const enough = await start(backendSession(ANN, ends(60_000)))
  await enough.controller.rpc('head')
  assert.deepEqual(enough.asked, ['head'])

  const late = await start(backendSession(ANN, ends(59_999)))
  const old = late.saved.session?.refreshToken
  late.answers['refresh'] = ({ refreshToken }) => {
    assert.equal(refreshToken, old)
    return signedIn()
  }
  await Promise.all([late.controller.rpc('head'), late.controller.rpc('head')])
  assert.deepEqual(late.asked, ['refresh', 'head', 'head'])
  assert.notEqual(late.saved.session?.refreshToken, old)

  // The clock here is slow: by that of the service it has ended.
  const slow = await start(backendSession(ANN, ends(60_000)))
  const { head } = slow.answers
  slow.answers['head'] = failed('ACCOUNT114_SESSION_EXPIRED')
  slow.answers['refresh'] = () => {
    Object.assign(slow.answers, { head })
    return signedIn()
  }
  await slow.controller.rpc('head')
  assert.deepEqual(slow.asked, ['head', 'refresh', 'head'])

  const foreign = await start(backendSession(ANN, ends(0)))
  foreign.answers['refresh'] = signedIn([], { session: backendSession(BOB) })
  await assert.rejects(foreign.controller.rpc('head'), { code: 'ACCOUNT114_ACCOUNT_CHANGED' })
  assert.equal(foreign.saved.session?.accountId, ANN)

  // The service takes each token only once: a lock in the middle must not lose the new one.
  const locked = await start(backendSession(ANN, ends(0)))
  const before = locked.saved.session?.refreshToken
  locked.answers['refresh'] = async () => {
    locked.controller.pause()
    return Promise.resolve(signedIn())
  }
  await assert.rejects(locked.controller.rpc('head'), { code: 'GOOGLE_SESSION_CHANGED' })
  assert.notEqual(locked.saved.session?.refreshToken, before)
  await locked.controller.rpc('head')
})

test('a session that the service has ended goes, one that has only ended here stays', async () => {
  const cases: [failure: string, session: object, next: string, kept: boolean, code: string][] = [
    ['ACCOUNT114_REFRESH_REPLAY', {}, 'sign-in', false, 'ACCOUNT114_REFRESH_REPLAY'],
    ['SYNC_NETWORK', {}, 'service-unavailable', true, 'SYNC_NETWORK'],
    ['', { refreshExpires: '2020-01-01T00:00:00Z' }, 'sign-in', true, 'ACCOUNT114_SESSION_EXPIRED'],
  ]
  for (const [failure, more, next, isKept, code] of cases) {
    const it = desk({ saved: { session: backendSession(ANN, more) as never } })
    it.answers['refresh'] = failed(failure)
    await it.controller.restore()
    const { nextAction, errorCode, busy } = await it.controller.resume()
    assert.deepEqual([nextAction, errorCode, busy, Boolean(it.saved.session)], [next, code, false, isKept])
  }
})

test('a sign-in that is cancelled is over, whatever comes of it later', async () => {
  const it = desk()
  const asked = Promise.withResolvers<void>()
  const answer = Promise.withResolvers<Reply>()
  it.answers['login'] = () => {
    asked.resolve()
    return answer.promise
  }
  await it.controller.begin()
  await asked.promise
  await assert.rejects(it.controller.begin(), { code: 'GOOGLE_LOGIN_BUSY' })
  it.controller.pause()
  answer.resolve(signedIn())
  await wait(5)
  const { busy, errorCode, nextAction, account } = it.controller.status()
  assert.deepEqual([busy, errorCode, nextAction, account], [false, null, 'sign-in', null])
  assert.equal(it.saved.session, undefined)
})

test('whoever signs out is signed out here, and the service is told if it can be', async () => {
  const cases: [offline: boolean, answer: Reply | Error, asked: string[], code: string | null][] = [
    [false, {}, ['logout'], null],
    [false, failed('SYNC_NETWORK'), ['logout'], 'ACCOUNT114_REMOTE_SIGNOUT_UNCONFIRMED'],
    [true, {}, [], null],
  ]
  for (const [offline, answer, asked, code] of cases) {
    const it = desk({ saved: { session: backendSession() as never, profile: { email: 'ann@gmail.example' }, onboardingIntent: 'join' } })
    it.answers['logout'] = answer
    it.world.offline = offline
    await it.controller.restore()
    const { status, errorCode, nextAction } = await it.controller.signOut()
    assert.deepEqual([status, errorCode, nextAction, it.asked], ['signed-out', code, 'sign-in', asked])
    assert.deepEqual(it.saved, { session: null, profile: { email: 'ann@gmail.example' }, onboardingIntent: null, profiles: [] })
  }
})

test('whoever signs out while a session is renewed ends the new one', async () => {
  const session = backendSession(ANN, { accessExpires: '2020-01-01T00:00:00Z' })
  const renewed = backendSession()
  const memory = memoryStore({ cloud114: { profiles: [], session } })
  let last: Promise<unknown> = Promise.resolve()
  let isRenewing = false
  let leaving: Promise<unknown> | undefined
  const ended: unknown[] = []
  const { controller } = desk({
    store: {
      ...memory,
      update(change) {
        const turn = last.then(() => memory.update(change))
        last = turn
        if (isRenewing) leaving ??= controller.signOut()
        return turn
      },
    },
    createTransport: () => ({
      async post(route, _value, token) {
        if (route === 'logout') ended.push(token)
        isRenewing = route === 'refresh'
        return Promise.resolve(signedIn([], { session: renewed }))
      },
      capabilities: async () => Promise.resolve({}),
      close() {},
    }),
  })
  await controller.restore()
  await assert.rejects(controller.rpc('head'), { code: 'GOOGLE_SESSION_CHANGED' })
  await leaving
  assert.deepEqual(ended, [renewed.accessToken])
  assert.equal(controller.status().account, null)
})

test('records leave only for a company that may be the same everywhere', async () => {
  const asked: DataRequest[] = []
  const rules = { allow: true }
  const it = desk({
    saved: { session: backendSession() as never, profiles: [cache(), cache({ company: 'c2', ready: false })] },
    mayTransfer(request) {
      asked.push(request)
      return rules.allow
    },
  })
  await it.controller.restore()
  it.answers['head'] = () => {
    assert.ok(it.controller.dataTransferBusy())
    return { revision: 1 }
  }
  await it.controller.rpc('head', { company: 'c1' })
  assert.ok(!it.controller.dataTransferBusy())
  assert.deepEqual(asked[0], { route: 'head', accountId: ANN, company: 'c1', profileId: ID })
  await it.controller.rpc('head', { company: 'c2' })
  assert.equal(asked.at(-1)?.profileId, undefined, 'its business is still on its way')
  it.answers['head'] = () => {
    rules.allow = false
    return { revision: 1 }
  }
  await assert.rejects(it.controller.rpc('head', { company: 'c1' }), { code: 'SYNC_LOCAL_ONLY' }, 'the answer is dropped too')
  it.asked.length = 0
  await assert.rejects(it.controller.rpc('head', { company: 'c1' }), { code: 'SYNC_LOCAL_ONLY' })
  assert.deepEqual(it.asked, [])
})

test('a company is remembered once, and made only where that is allowed', async () => {
  const it = desk({ saved: { session: backendSession() as never } })
  it.answers['create-company'] = ({ name }) => ({ company: company('c2', { name: name as string }) })
  await it.controller.restore()
  await assert.rejects(it.controller.createCompanyOnly('New', 'r1'), { code: 'ACCOUNT114_CREATION_DISABLED' })
  await it.controller.refreshContext()
  await assert.rejects(it.controller.remember(cache({ company: 'c9' })), { code: 'ACCOUNT114_FORBIDDEN' })
  await it.controller.remember(cache({ ready: false }))
  await it.controller.forget(cache())
  assert.deepEqual(await it.controller.bindings(), [])
  await it.controller.remember(cache({ ready: false }))
  await it.controller.remember(cache())
  await it.controller.forget(cache())
  assert.deepEqual(await it.controller.bindings(), [cache()])
  it.context.companies = [company('c1'), company('c2')]
  const status = await it.controller.createCompany('New', 'r1')
  assert.deepEqual([status.selectedCompany, status.opened, status.companies.map(({ id }) => id)], ['c2', true, ['c1', 'c2']])
  await assert.rejects(it.controller.choose('c9'), { code: 'ACCOUNT114_FORBIDDEN' })
})

// ---- The live service

const live = (saved: Partial<SavedAccount> = {}, more: Partial<ControllerOptions> = {}) =>
  desk({ isLive: true, saved: { session: backendSession() as never, ...saved }, ...more })

test('calls to the live service that overlap don’t take each other’s proof', async () => {
  const it = live()
  let isProved = false
  const slow = Promise.withResolvers<Reply>()
  it.answers['capabilities'] = async () => {
    isProved = false
    await wait(2)
    isProved = true
    return {}
  }
  const needsProof = (answer: Reply | Promise<Reply>) => () => {
    if (!isProved) throw failed('ACCOUNT114_CLOUD_PROOF_REQUIRED')
    return answer
  }
  it.answers['push'] = needsProof(slow.promise)
  it.answers['head'] = needsProof({ revision: 1 })
  await it.controller.restore()
  const upload = it.controller.rpc('push', { company: 'c1' })
  // A long upload holds up nobody.
  await Promise.all(Array.from({ length: 5 }, () => it.controller.rpc('head', { company: 'c1' })))
  slow.resolve({ status: 'saved' })
  assert.deepEqual(await upload, { status: 'saved' })
  assert.equal(it.asked.filter(route => route === 'context').length, 1)
  assert.equal(it.store.record['liveCloud'], 2)
})

test('while the live service can’t show that it keeps companies, none is shown', async () => {
  const it = live()
  it.answers['refresh'] = signedIn([company('c1'), company('c2')])
  it.answers['capabilities'] = failed('ACCOUNT114_SERVICE_UNAVAILABLE')
  await it.controller.restore()
  const refused = await it.controller.resume('join')
  assert.deepEqual(
    [refused.nextAction, refused.errorCode, refused.companies, refused.cloudSync],
    ['cloud-unconfirmed', 'ACCOUNT114_SERVICE_UNAVAILABLE', [], false],
  )
  it.answers['capabilities'] = {}
  it.context.companies = [company('c1'), company('c2')]
  const { nextAction, companies, errorCode } = await it.controller.refreshContext()
  assert.deepEqual([nextAction, companies.length, errorCode], ['choose-company', 2, null])
  // A renewal takes nothing away meanwhile.
  it.answers['refresh'] = signedIn([company('c1'), company('c2')], {
    session: backendSession(ANN, { accessExpires: '2020-01-01T00:00:00Z' }),
  })
  await it.controller.confirmPersonalIdentity()
  assert.equal(it.controller.status().cloudSync, true)
  // What it has shown before doesn't help when it can't show it now.
  it.answers['capabilities'] = failed('ACCOUNT114_CLOUD_PROOF_REFUSED')
  const again = await it.controller.resume('join')
  assert.deepEqual([again.nextAction, again.companies, again.cloudSync], ['cloud-unconfirmed', [], false])
})

test('a store belongs to one service', async () => {
  const cases: [isLive: boolean, record: object][] = [
    [false, { liveCloud: 1 }],
    [true, { liveCloud: 3 }],
    [true, { cloud114: { profiles: [] } }],
    [true, { liveCloud: 1, cloud114: { profiles: [cache({ environment: 'live' })] } }],
    [true, { liveCloud: 2, cloud114: { profiles: [cache()] } }],
  ]
  for (const [isLive, record] of cases) {
    const store = memoryStore(record)
    const before = structuredClone(store.record)
    const { controller } = desk({ isLive, store })
    await assert.rejects(controller.restore(), { code: 'ACCOUNT114_LOCAL_STORAGE' })
    await assert.rejects(controller.begin(), { code: 'ACCOUNT114_LOCAL_STORAGE' })
    assert.deepEqual(store.record, before)
  }
})

test('records of one’s own open with the account, the second time without the service', async () => {
  const it = desk({ isLive: true })
  it.context.companies = []
  it.answers['login'] = signedIn([])
  const first = await it.signIn('personal')
  assert.deepEqual([first.nextAction, first.account?.displayName], ['workspace', 'Ann Example'])
  assert.equal(it.flows[0]?.requestProfile, true)
  await it.controller.rememberPersonal(personal())

  const again = live({
    onboardingIntent: 'personal',
    personalProfiles: [personal()],
    session: backendSession(ANN, { refreshExpires: '2020-01-01T00:00:00Z' }) as never,
  })
  assert.deepEqual([(await again.controller.restore()).nextAction, again.controller.status().localOnly], ['resume', true])
  const { opened, nextAction, status } = await again.controller.resume('personal')
  assert.deepEqual([opened, nextAction, status, again.asked], [true, 'workspace', 'local', []])
  assert.deepEqual(again.opened, [{ accountId: ANN, existingOnly: true, displayName: '' }])
  again.controller.pause()
  assert.equal(again.controller.status().nextAction, 'continue-personal')
})

test('whoever goes on means the business that is chosen, as long as it is his', async () => {
  const own = { accountId: ANN, existingOnly: true, displayName: '' }
  for (const [chosen, companies, opened] of [
    [ID, ['c1', 'c2'], { accountId: ANN, company: company('c1'), automatic: true }],
    ['legacy', ['c1', 'c2'], own],
    [ID, ['c2'], { ...own, existingOnly: false }],
  ] as const) {
    const it = live(
      { onboardingIntent: 'personal', personalProfiles: [personal()], profiles: [cache({ environment: 'live' })] },
      { chosenBusiness: () => chosen },
    )
    it.context.companies = companies.map(id => company(id))
    it.answers['refresh'] = signedIn(it.context.companies)
    await it.controller.restore()
    await it.controller.resume('personal')
    assert.deepEqual(it.opened, [opened])
  }
})

test('a business that was to become a company, and isn’t one yet, opens as the own one that it is', async () => {
  const published = cache({ environment: 'live', profileId: 'legacy', publishedLocal: true })
  const it = live(
    { onboardingIntent: 'personal', personalProfiles: [personal()], profiles: [published] },
    { openCompany: () => Promise.reject(failed('GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED')), chosenBusiness: () => 'legacy' },
  )
  it.answers['refresh'] = signedIn(it.context.companies)
  await it.controller.restore()
  assert.equal((await it.controller.resume('personal')).nextAction, 'workspace')
  assert.deepEqual(it.opened, [{ accountId: ANN, existingOnly: false, displayName: '' }])
})

test('a business on this computer that can’t be opened leaves the choice to its user', async () => {
  for (const [code, next] of [
    ['GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED', 'local-choice'],
    [undefined, 'sign-in'],
  ] as const) {
    const it = desk({
      isLive: true,
      async openPersonalWorkspace({ reportStage }) {
        reportStage('binding-check', 'key-mismatch')
        return Promise.reject(code ? failed(code) : new Error('/home/ann/secret'))
      },
    })
    it.answers['login'] = signedIn([])
    const { nextAction, errorCode, errorDiagnostic } = await it.signIn('personal')
    assert.deepEqual([nextAction, errorCode], [next, code ?? 'GOOGLE_LOCAL_PROFILE_OPEN_FAILED'])
    assert.deepEqual(errorDiagnostic, { stage: 'binding-check', bindingOutcome: 'key-mismatch' })
  }
})

async function ownBusiness(t: TestContext, personalProfiles: PersonalBinding[] = []) {
  const it = live({ onboardingIntent: 'personal', personalProfiles })
  it.answers['refresh'] = signedIn()
  await it.controller.restore()
  await it.controller.refreshContext()
  t.after(() => it.controller.close())
  return it
}

test('the key of a business changes hands in one way only', async t => {
  const reserved = personal({ ready: false, pendingRecovery: `FLR2${'-0123ABCD'.repeat(8)}` })
  const it = await ownBusiness(t)
  const { rememberPersonal, forgetPersonal, personalBindings } = it.controller
  await rememberPersonal(reserved)
  await rememberPersonal({ ...reserved, ready: true })
  await rememberPersonal(personal())
  const refused: [binding: PersonalBinding, code: string][] = [
    [personal({ ready: false }), 'GOOGLE_LOCAL_PROFILE_BINDING'],
    [personal({ key: Buffer.alloc(32, 9).toString('base64') }), 'GOOGLE_LOCAL_PROFILE_BINDING'],
    [personal({ profileId: ID }), 'GOOGLE_LOCAL_PROFILE_CHOICE_REQUIRED'],
    [personal({ accountId: BOB }), 'ACCOUNT114_FORBIDDEN'],
    [personal({ key: 'short' }), 'ACCOUNT114_ONBOARDING_REQUEST'],
  ]
  for (const [binding, code] of refused) await assert.rejects(rememberPersonal(binding), { code })
  assert.deepEqual(await personalBindings(), [personal()])
  await forgetPersonal(personal({ key: Buffer.alloc(32, 9).toString('base64') }))
  assert.deepEqual(await personalBindings(), [personal()])
  await forgetPersonal(personal({ ready: false }))
  assert.deepEqual(await personalBindings(), [])
})

test('a link that no longer fits is put aside with its key, once Google has been asked', async t => {
  const it = await ownBusiness(t, [personal()])
  const context = it.controller.personalContext()
  await assert.rejects(
    it.controller.retirePersonal(personal(), () => false),
    { code: 'GOOGLE_LOCAL_PROFILE_REVIEW_CHANGED' },
  )
  assert.throws(context.check, { code: 'GOOGLE_SESSION_CHANGED' })
  const { nextAction, errorCode } = await it.controller.retirePersonal(personal(), () => true)
  assert.deepEqual([nextAction, errorCode], ['local-choice', 'GOOGLE_LOCAL_RECORDS_EXISTING_UNLOCK_REQUIRED'])
  assert.deepEqual([it.saved.personalProfiles, it.saved.retiredPersonalProfiles], [[], [personal()]])
  assert.equal(it.asked.filter(route => route === 'refresh').length, 2)
  assert.equal(it.store.record.installationKey, KEY)
})
