import assert from 'node:assert/strict'
import { test, type TestContext } from 'node:test'
import type { Carrier } from '../carrier.ts'
import type { BoundAccount } from '../google/bound-account.ts'
import { failed } from '../google/diagnostics.ts'
import { strings } from '../google/strings.fake.ts'
import { fakeHost } from '../host/fake.ts'
import { fakeMain, user } from '../main/fake.ts'
import { rules } from '../main/record-modules.ts'
import { setClock } from '../shared/business-date.ts'
import type { CloudAccountStatus } from '../shared/cloud.ts'
import type { CloudLink } from '../shared/records.ts'
import type { Role } from '../shared/rights.ts'
import type { PublicState } from '../shared/state.ts'
import { ANN, backendSession, BOB, CLIENT, company, memoryStore, pretendedBrowser, pretendedService } from './account.fake.ts'
import type { Companies } from './account.ts'
import type { AccountService } from './entry.ts'
import { join } from './join.ts'

const LIVE: AccountService = { environment: 'live', cloudWorkspaces: true, host: 'account.example' }
const SHIPPED: AccountService = { ...LIVE, cloudWorkspaces: false }
const TEST: AccountService = { ...SHIPPED, environment: 'test' }

interface Office {
  /** Whose the open business is. */
  bound?: string
  service?: AccountService
  role?: Role
  link?: CloudLink
  workspace?: Partial<PublicState['workspace']>
}

/** The program with an account that is signed in, and an open business; `link` makes that a company. */
async function office(t: TestContext, { service = LIVE, role = 'Owner', link, workspace, bound }: Office = {}) {
  const records = rules.migrate(rules.initial())
  records.preferences.offline = false
  if (link) records.cloud114 = link
  const main = fakeMain({ records, user: user(role), ...(workspace && { workspace }) })
  const calls: string[] = []
  const carrier = {
    async lock() {
      calls.push('lock')
      main.lock()
      return Promise.resolve()
    },
  } as Partial<Carrier> as Carrier
  const companies: Companies = {
    isPublishing: () => false,
    fetchOriginals: async reply => Promise.resolve(reply),
    release() {},
    open: async ({ company }, _account, pulled) => Promise.resolve(void calls.push(`open ${company.id} ${pulled ? 'pulled' : 'cached'}`)),
    startSync: async (_account, { id }) => Promise.resolve(void calls.push(`sync ${id}`)),
    syncs: () => false,
  }
  const answers = pretendedService({
    capabilities: {},
    refresh: () => ({ session: backendSession(), companies: [company('c1'), company('c2')], canCreate: true, teamAccess: true }),
    context: () => ({ accountId: ANN, companies: [company('c1'), company('c2')], canCreate: true, teamAccess: true }),
    pull: ({ company }) => ({ company: company as string }),
    logout: {},
  })
  const isLive = service.environment === 'live'
  const store = memoryStore({ ...(isLive && { liveCloud: 1 }), cloud114: { session: backendSession(), profiles: [] } })
  const host = Object.assign(fakeHost({ platform: 'win32' }), { protectedStrings: strings() })
  const handed: Parameters<typeof join>[2] = {
    carrier,
    service: () => service,
    accountStore: store,
    boundAccount: { accountId: bound } as BoundAccount,
  }
  const handlers = join(main, host, handed, {
    store,
    joinCompanies: () => ({
      companies,
      handlers: {},
      isNewest: () => true,
      engineStatus: () => undefined,
      claimLetter: async () => Promise.resolve(true),
    }),
    createTransport: answers.createTransport,
    newFlow: pretendedBrowser().newFlow,
    ...CLIENT,
  })
  t.after(() => main.lock())
  await main.open()
  return { main, calls, ...answers, store, handed, handlers, state: () => main.publicState() }
}

test('the shipped release has no account, whatever is asked', async t => {
  const { main, handlers, state, asked } = await office(t, { service: SHIPPED })
  for (const name of ['google-start-status', 'google-start-sign-in', 'google-start-resume', 'google-start-sign-out'] as const)
    await assert.rejects(main.call(handlers, name), { code: 'ACCOUNT114_LIVE_CLOUD_UNAVAILABLE' })
  assert.deepEqual([state().cloudAccount, state().cloudSync, state().teamStatus, asked], [null, false, null, []])
})

test('who may connect the program, and with which company open', async t => {
  const cases: [office: Office, expected: object | undefined][] = [
    [{}, undefined],
    [{ service: TEST }, undefined],
    [{ role: 'Staff' }, /Only Owner\/Admin/],
    [{ workspace: { mode: 'usb' } }, /installed Windows app/],
    [{ link: { accountId: ANN, company: 'c1' } }, { code: 'ACCOUNT114_LIVE_CLOUD_UNAVAILABLE' }],
    [{ link: { accountId: ANN, company: 'c1', environment: 'live' } }, undefined],
  ]
  for (const [given, expected] of cases) {
    const { main, handlers } = await office(t, given)
    const asked = main.call(handlers, 'google-start-status')
    if (expected) await assert.rejects(asked, expected)
    else assert.equal((await asked).nextAction, 'workspace')
  }
})

test('whoever writes invoices here may bring the first old one into a company', async t => {
  for (const role of ['Owner', 'Manager'] as const) {
    const { handed, answers } = await office(t, { role, link: { accountId: ANN, company: 'c1', environment: 'live' } })
    const keeps = { accountId: ANN, companies: [company('c1')], canCreate: true, historicalReceivables: true }
    answers['context'] = () => keeps
    await handed.requireOldInvoices?.(() => {})
    keeps.historicalReceivables = false
    await assert.rejects(async () => handed.requireOldInvoices?.(() => {}), { code: 'HISTORICAL_SYNC_UPDATE_REQUIRED' })
  }
})

test('a store that can’t be used for a moment keeps nobody out until the next start', async t => {
  const { main, handlers, store } = await office(t)
  const { update } = store
  store.update = () => Promise.reject(new Error('The disk is full.'))
  await assert.rejects(main.call(handlers, 'google-start-status'), /disk is full/)
  store.update = update
  assert.equal((await main.call(handlers, 'google-start-status')).account?.id, ANN)
})

test('whoever goes offline during a sign-in sees that it has ended', async t => {
  const { main, handlers, answers } = await office(t)
  answers['challenge'] = () => new Promise(() => {})
  assert.equal((await main.call(handlers, 'google-start-sign-in')).busy, true)
  await main.setOffline(true)
  const [, last] = main.calls.findLast(([name, event]) => name === 'notify' && event === 'google-start-changed')?.slice(1) ?? []
  assert.equal((last as CloudAccountStatus | undefined)?.busy, false)
})

test('at the welcome only the journey can be chosen', async t => {
  const { main, handlers, asked } = await office(t)
  const wrong = [null, {}, [], 'personal', { intent: 'other' }, { intent: 'join', company: 'c1' }]
  for (const choice of wrong)
    await assert.rejects(main.call(handlers, 'google-start-sign-in', choice), { code: 'ACCOUNT114_REQUEST' }, JSON.stringify(choice))
  assert.deepEqual(asked, [])
})

test('another company opens only after its user has agreed, and signing out closes it', async t => {
  const link: CloudLink = { accountId: ANN, company: 'c1', environment: 'live' }
  const { main, handlers, calls } = await office(t, { link })
  await assert.rejects(main.call(handlers, 'cloud-company-choose', { company: 'c2' }), /Confirm switching company/)
  await assert.rejects(main.call(handlers, 'cloud-company-create', { name: 'New', requestId: 'r1' }), /Close the current workspace/)
  const { errorCode, selectedCompany } = await main.call(handlers, 'google-start-resume')
  assert.deepEqual([errorCode, selectedCompany, calls], [null, 'c1', ['sync c1']])
  assert.equal((await main.call(handlers, 'cloud-company-choose', { company: 'c2', confirmSwitch: true })).opened, true)
  assert.equal((await main.call(handlers, 'google-start-sign-out')).status, 'signed-out')
  assert.deepEqual(calls, ['sync c1', 'open c2 pulled', 'lock'])

  const local = await office(t)
  await local.main.call(local.handlers, 'google-start-sign-out')
  assert.deepEqual(local.calls, [])
})

test('a business that opens for one account closes when another one signs in', async t => {
  for (const [bound, expected] of [
    [BOB, ['lock']],
    [ANN, []],
  ] as const) {
    const { main, handlers, calls } = await office(t, { bound })
    await main.call(handlers, 'google-start-resume').catch(() => {})
    await main.transaction(() => {})
    assert.deepEqual(calls, expected)
  }
})

test('the company’s account stands in for the password, in the role that it has there', async t => {
  const link: CloudLink = { accountId: ANN, company: 'c1', environment: 'live' }
  const { main, answers } = await office(t, { link })
  await main.confirm({ password: '' })
  answers['context'] = { accountId: ANN, companies: [company('c1', { role: 'admin' })], canCreate: true }
  await assert.rejects(main.confirm({ password: main.password }), /Cloud access changed/)
  await main.setOffline(true)
  await assert.rejects(main.confirm({ password: '' }), /Password verification failed/)
})

test('an Admin of somebody else’s company works on it while the service agrees', async t => {
  const link: CloudLink = { accountId: ANN, company: 'c1', environment: 'live', teamOnlineRequired: true }
  const { main, handlers, answers, asked, store, state } = await office(t, { link, role: 'Admin' })
  const change = () => main.call({ 'record-change': () => 'saved' } as never, 'record-change', 'client', {})
  const read = () => main.call({ 'document-preview': () => 'shown' }, 'document-preview')
  const remove = () => main.call({ 'record-change': () => 'gone' } as never, 'record-change', 'client-delete', {})
  const grant = (more: object = {}) => ({
    company: 'c1',
    accountId: ANN,
    sessionInstallation: store.record.installationKey,
    role: 'admin',
    write: true,
    onlineOnly: true,
    expiresAt: new Date(Date.now() + 60_000).toISOString(),
    ...more,
  })
  await assert.rejects(change(), { code: 'TEAM_ONLINE_REQUIRED' }, 'nobody is connected yet')
  await main.call(handlers, 'google-start-resume')
  const seconds = (count: number) => new Date(Date.now() + count * 1000).toISOString()
  for (const more of [{ write: false }, { role: 'owner' }, { company: 'c2' }, { expiresAt: seconds(362) }, { expiresAt: seconds(-1) }]) {
    answers['team-access'] = grant(more)
    await assert.rejects(change(), { code: 'TEAM_ONLINE_REQUIRED' }, JSON.stringify(more))
  }
  answers['team-access'] = grant()
  const told = () => main.calls.filter(([, event]) => event === 'state-changed').length
  const before = told()
  asked.length = 0
  assert.deepEqual(await Promise.all([change(), change()]), ['saved', 'saved'])
  await change()
  assert.equal(asked.filter(route => route === 'team-access').length, 1)
  assert.equal(state().teamStatus?.allowed, true)
  assert.equal(told(), before + 1, 'the page hears of it once')
  // It runs out while nobody does anything, and the page has seen that.
  t.after(() => setClock())
  setClock(() => Date.now() + 61_000)
  assert.equal(state().teamStatus?.allowed, false)
  // A clock that is slow keeps nobody from his work.
  answers['team-access'] = grant({ expiresAt: seconds(180) })
  await change()
  assert.equal(told(), before + 2)
  setClock()
  await assert.rejects(main.call({ 'smtp-disconnect': () => 'done' } as never, 'smtp-disconnect'), /Its Owner looks after everything else/)

  main.lock()
  main.login()
  await main.open()
  answers['team-access'] = failed('ACCOUNT114_FORBIDDEN')
  await main.call(handlers, 'google-start-resume')
  await assert.rejects(change(), { code: 'TEAM_ACCESS_REVOKED' })
  assert.equal(state().teamStatus?.reason, 'revoked')
  assert.deepEqual([await read(), await remove()], ['shown', 'gone'])
})

test('a team is looked after by its Owner, and answers are checked', async t => {
  const link: CloudLink = { accountId: ANN, company: 'c1', environment: 'live' }
  const { main, handlers, answers } = await office(t, { link })
  const ask = (action: string, input?: object) => main.call(handlers, 'company-team', { action, ...(input && { input }) })
  await assert.rejects(ask('members'), { code: 'ACCOUNT114_TEAM_DISABLED' })
  await main.call(handlers, 'google-start-resume')
  answers['team-members'] = ({ company }) => ({
    members: [{ accountId: ANN, email: 'ann@gmail.example', role: 'owner', token: 'of the server' }],
    invitations: [],
    revision: company === 'c1' ? 4 : 0,
  })
  const members = [{ accountId: ANN, email: 'ann@gmail.example', role: 'owner' }]
  assert.deepEqual(await ask('members'), { members, invitations: [], revision: 4 })
  answers['team-request'] = { code: 'TEAM-2345-6789-ABCD-EFGH' }
  assert.deepEqual(await ask('request', { confirm: true }), answers['team-request'])
  answers['team-request'] = { code: 'TEAM-<b>' }
  await assert.rejects(ask('request', { confirm: true }), { code: 'ACCOUNT114_RESPONSE' })
  await assert.rejects(ask('access'), { code: 'ACCOUNT114_FORBIDDEN' })
  await assert.rejects(ask('elsewhere'), { code: 'ACCOUNT114_REQUEST' })
  answers['team-members'] = async () => {
    main.lock()
    return Promise.resolve({ members: [], invitations: [], revision: 1 })
  }
  await assert.rejects(ask('members'), { code: 'SYNC_CANCELLED' })
})
