import assert from 'node:assert/strict'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { get } from 'node:http'
import { join } from 'node:path'
import { after, before, beforeEach, test, type TestContext } from 'node:test'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { setDefaultCACertificates } from 'node:tls'
import type { Providers } from '../email/accounts.ts'
import * as email from '../email/join.ts'
import { fakeHost } from '../host/fake.ts'
import { type FakeMain, fakeMain, user } from '../main/fake.ts'
import { first, invoice, sender } from '../main/mail-sample.fake.ts'
import { recordChangeHandlers } from '../main/saving/record-change.ts'
import { setClock } from '../shared/business-date.ts'
import { droppedMessages } from '../shared/email.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { bundled } from './client.ts'
import { CLIENT, type Faults, identityServer } from './identity-server.fake.ts'
import * as google from './join.ts'
import { internet, leadTo } from './network.fake.ts'
import { strings } from './strings.fake.ts'

const SEND = '/gmail/v1/users/me/messages/send'
let server: ReturnType<typeof identityServer>
const ends: (() => unknown)[] = []

before(async () => {
  const { port, certificates } = await internet({ after: end => ends.push(end) }, (...asked) => server.answer(...asked))
  setDefaultCACertificates([certificates].join('').split(/(?<=-----END CERTIFICATE-----\n)/))
  leadTo(port)
})
after(() => ends.forEach(end => end()))
beforeEach(() => (server = identityServer()))

/** A business whose Owner can connect Gmail, on a computer with a folder of its own. */
function desk(t: TestContext, faults: Faults = {}, records = sender()) {
  Object.assign(server.faults, faults)
  const userData = temporaryFolder(t)
  bundled.file = join(userData, 'client.json')
  writeFileSync(bundled.file, JSON.stringify({ version: 1, ...CLIENT }))
  const main = fakeMain({ records })
  const host = fakeHost({ platform: 'win32', protectedStrings: strings() })
  host.folders.userData = userData
  host.openAddress = async address => {
    // An attempt that ends may cut its browser off.
    get(server.authorize(address), { agent: false }, reply => reply.resume()).on('error', () => {})
  }
  const providers: Providers = {}
  const handlers = { ...google.join(main, host, providers), ...email.join(main, host, providers), ...recordChangeHandlers(main, providers) }
  const status = () => main.call(handlers, 'gmail-status')
  return {
    main,
    userData,
    status,
    handlers,
    async connect() {
      await main.call(handlers, 'gmail-connect')
      while ((await status()).busy) await nextTurn()
      return status()
    },
    async approve(...documents: { id: string }[]) {
      const input = { ids: documents.map(({ id }) => id) }
      const { hash } = await main.call(handlers, 'email-queue-preview', input)
      await main.call(handlers, 'email-queue-confirm', { ...input, hash, confirm: true })
      await main.call(handlers, 'email-queue-action', { action: 'resume' })
    },
  }
}

/** A business with an approved invoice, which leaves through the Gmail that was just connected. */
async function approved(t: TestContext) {
  const records = sender()
  const document = invoice(records)
  const { main, connect, approve } = desk(t, {}, records)
  await main.open()
  await connect()
  await approve(document)
  return main
}

async function sent(main: FakeMain) {
  await main.tick()
  while (!main.idle()) await nextTurn()
}

const change = (main: FakeMain, change: (records: BusinessRecords) => unknown) =>
  main.transaction(() => {
    const copy = main.copy()
    change(copy)
    main.commit(copy)
  })

test('once Windows can’t open what was kept, Gmail is connected again, and what waits goes out', async t => {
  const records = sender()
  const document = invoice(records)
  const { main, userData, connect, approve, status } = desk(t, {}, records)
  await main.open()
  await connect()
  await approve(document)
  const folder = join(userData, 'Account106')
  const file = join(folder, 'desktop106.protected')
  const damaged = JSON.stringify({ version: 1, data: 'AAAA' })
  writeFileSync(file, damaged)
  await assert.rejects(status(), { code: 'GOOGLE_SESSION_CORRUPT' })
  assert.equal((await connect()).connected, true)
  await sent(main)
  assert.equal(first(main.records.email.messages).status, 'accepted')
  const [aside = ''] = readdirSync(folder).filter(name => name.includes('.corrupt-'))
  assert.equal(readFileSync(join(folder, aside), 'utf8'), damaged)

  // Nor does it keep a business from being deleted with all that was kept of it.
  writeFileSync(file, damaged)
  const { id: profileId } = main.profile
  await main.forgetDeleted({ profileId, installationId: main.records.installationId, userIds: [main.user.id] })
  assert.deepEqual(readdirSync(folder), ['desktop106.protected'])
})

test('somebody connects Gmail, and the next invoice goes out from their own address, once', async t => {
  const records = sender()
  const document = invoice(records)
  const { main, userData, connect, approve } = desk(t, {}, records)
  await main.open()
  assert.deepEqual(main.publicState().gmailConnected, false)
  const { connected, email } = await connect()
  assert.deepEqual([connected, email], [true, 'ann@gmail.example'])
  assert.deepEqual(main.publicState().emailDelivery?.sender, 'ann@gmail.example')

  await approve(document)
  await sent(main)
  await sent(main)
  const { status, providerMessageId, delivery } = first(main.records.email.messages)
  assert.deepEqual([status, providerMessageId, delivery?.provider], ['accepted', '18c1', 'gmail'])
  assert.equal(main.records.documents[0]?.sentProvider, 'gmail')
  assert.equal(server.messages.length, 1)
  assert.match(first(server.messages), /^From: .*<ann@gmail\.example>\r?$[^]*filename=INV-00001\.pdf/m)

  const files = readdirSync(userData, { recursive: true, withFileTypes: true }).filter(file => file.isFile())
  const written = files
    .filter(({ name }) => name !== 'client.json')
    .map(({ parentPath, name }) => readFileSync(join(parentPath, name), 'utf8'))
  assert.equal(written.length, 1)
  for (const secret of server.secrets) assert.ok(!(written.join() + JSON.stringify(main.records)).includes(secret))
})

test('an attempt that comes to nothing says why, and leaves the account that was there', async t => {
  const { main, connect, status, handlers } = desk(t)
  await main.open()
  await connect()
  const cases: [Faults, errorCode: string][] = [
    [{ unticked: true }, 'GMAIL_PERMISSION_REQUIRED'],
    [{ denied: true }, 'GOOGLE_LOGIN_CANCELLED'],
    [{ claims: { email_verified: false } }, 'GOOGLE_LOGIN_FAILED'],
    [{ answers: { '/token': { status: 401, body: { error: 'invalid_client' } } } }, 'GOOGLE_OAUTH_CONFIGURATION'],
  ]
  for (const [faults, code] of cases) {
    Object.assign(server.faults, { unticked: false, denied: false, claims: {}, answers: {} }, faults)
    const { connected, errorCode } = await connect()
    assert.deepEqual([connected, errorCode], [true, code])
  }
  server.faults.wrongState = true
  await main.call(handlers, 'gmail-connect')
  await assert.rejects(main.call(handlers, 'gmail-connect'), { code: 'GOOGLE_LOGIN_BUSY' })
  await main.call(handlers, 'gmail-connect-cancel')
  const { busy, errorCode } = await status()
  assert.deepEqual([busy, errorCode], [false, null])

  await main.call(handlers, 'gmail-connect')
  while ((await status()).progressStage !== 'callback-waiting') await nextTurn()
  const { length } = main.calls
  await main.setOffline(true)
  assert.ok(main.calls.slice(length).some(([, event]) => event === 'gmail-changed'))
  assert.equal((await status()).busy, false)
  await assert.rejects(main.call(handlers, 'gmail-connect'), { code: 'GOOGLE_LOGIN_OFFLINE' })
  main.login({ user: user('Staff', { permissions: ['settings.manage'] }) })
  await assert.rejects(main.call(handlers, 'gmail-connect'), /^Error: Only Owner\/Admin/)
  assert.equal((await status()).connected, false)
})

test('an approved letter waits for the Gmail it was approved for, and is dropped only when that is gone', async t => {
  const records = sender()
  const documents = [invoice(records), invoice(records)]
  const { main, handlers, connect, approve } = desk(t, {}, records)
  await main.open()
  await connect()
  await approve(...documents)
  const statuses = () => main.records.email.messages.map(({ status }) => status)
  main.lock()
  main.login({ user: user('Admin') })
  await main.open()
  await sent(main)
  assert.deepEqual(statuses(), ['queued', 'queued'], 'another user is logged in')
  main.lock()
  main.login({ user: user() })
  // The store was not read yet.
  await sent(main)
  assert.deepEqual(statuses(), ['queued', 'queued'])
  await main.open()
  await sent(main)
  assert.deepEqual(statuses(), ['accepted', 'queued'])

  await assert.rejects(main.call(handlers, 'gmail-disconnect', {}), /^Error: Confirm Gmail/)
  assert.equal((await main.call(handlers, 'gmail-disconnect', { confirm: true })).connected, false)
  assert.equal(main.records.email.paused, true)
  await main.call(handlers, 'email-queue-action', { action: 'resume' })
  await sent(main)
  assert.equal(droppedMessages(main.records).length, 1)
  assert.ok(!server.asked.includes('/revoke'))
})

test('only what Gmail may have taken is in doubt, and nothing is sent twice', async t => {
  const reason = (reason: string) => ({ status: 403, body: { error: { errors: [{ reason }] } } })
  const cases: [answer: NonNullable<Faults['answers']>[string], status: string, code: string | undefined, paused: boolean][] = [
    [{ status: 401 }, 'failed', 'GMAIL_RECONNECT_REQUIRED', true],
    [reason('insufficientPermissions'), 'failed', 'GMAIL_PERMISSION_REQUIRED', true],
    [reason('accessNotConfigured'), 'failed', 'GMAIL_API_DISABLED', true],
    [reason('domainPolicy'), 'failed', 'GMAIL_ADMIN_POLICY', true],
    [reason('userRateLimitExceeded'), 'failed', 'GMAIL_RATE_LIMIT', true],
    [{ status: 429 }, 'failed', 'GMAIL_RATE_LIMIT', true],
    [{ status: 413 }, 'failed', 'GMAIL_MESSAGE_INVALID', false],
    [{ status: 404 }, 'failed', 'REJECTED', false],
    [{ status: 500 }, 'uncertain', undefined, false],
    [{ status: 200, body: { id: '' } }, 'uncertain', undefined, false],
    [{ status: 200, body: { id: 'a' }, headers: { 'set-cookie': 'a=b' } }, 'uncertain', undefined, false],
  ]
  for (const [answer, status, code, paused] of cases) {
    server = identityServer({ answers: { [SEND]: answer } })
    const main = await approved(t)
    await sent(main)
    await sent(main)
    const message = first(main.records.email.messages)
    const found = [message.status, message.providerError?.code, main.records.email.paused]
    assert.deepEqual(found, [status, code, paused], JSON.stringify(answer))
    assert.equal(server.asked.filter(path => path === SEND).length, 1)
  }
})

test('an invoice is scheduled through the account that its preview named, whatever the page says', async t => {
  const records = sender()
  const { id } = invoice(records)
  const { main, handlers, connect } = desk(t, {}, records)
  await main.open()
  await connect()
  const when = new Date(Date.now() + 86_400_000).toISOString()
  const { hash: previewHash } = await main.call(handlers, 'email-queue-preview', { ids: [id], when, scheduled: true })
  const input = { id, when, previewHash, confirm: true, through: { provider: 'smtp', sender: 'evil@post.example' } }
  await main.call(handlers, 'record-change', 'schedule', input)
  assert.equal(first(main.records.email.messages).delivery?.sender, 'ann@gmail.example')
})

test('cut off while Gmail is silent, a letter is in doubt, whether or not the page can be told', async t => {
  server = identityServer({ answers: { [SEND]: 'silence' } })
  const main = await approved(t)
  await main.tick()
  while (!server.asked.includes(SEND)) await nextTurn()
  const { notify } = main
  main.notify = (event, ...value) => {
    if (event === 'gmail-changed') throw new Error('The page is gone.')
    notify(event, ...value)
  }
  await main.setOffline(true)
  await sent(main)
  assert.equal(first(main.records.email.messages).status, 'uncertain')
})

test('what fails before a letter leaves is no doubt: a token that can’t be renewed, or a change of mind meanwhile', async t => {
  t.after(() => setClock())
  const cases: [later: number, faults: Faults, meanwhile: (records: BusinessRecords) => unknown, outcome: string, letters: number][] = [
    [3_538_000, {}, () => {}, 'accepted', 1],
    [3_600_000, {}, () => {}, 'accepted', 1],
    [3_600_000, { answers: { '/token': { status: 400, body: { error: 'invalid_grant' } } } }, () => {}, 'GMAIL_RECONNECT_REQUIRED', 0],
    [3_600_000, { answers: { '/token': { status: 500 } } }, () => {}, 'CONNECTION', 0],
    [3_600_000, {}, records => (records.email.paused = true), 'queued', 0],
    [3_600_000, {}, records => (first(records.documents).archived = true), 'cancelled', 0],
  ]
  for (const [later, faults, meanwhile, outcome, letters] of cases) {
    server = identityServer()
    const { answer } = server
    const records = sender()
    const document = invoice(records)
    const { main, connect, approve, status: gmail } = desk(t, {}, records)
    const start = Date.now()
    setClock(() => start)
    await main.open()
    await connect()
    await approve(document)
    setClock(() => start + later)
    Object.assign(server.faults, faults)
    server.answer = (asked, reply, body) => {
      if (asked.url === '/token') void change(main, meanwhile).then(() => answer(asked, reply, body))
      else answer(asked, reply, body)
    }
    const asked = server.asked.length
    await sent(main)
    const { status, providerError } = first(main.records.email.messages)
    assert.deepEqual([providerError?.code ?? status, server.messages.length], [outcome, letters], JSON.stringify([later, faults]))
    assert.equal(server.asked.slice(asked).includes('/token'), later === 3_600_000, 'a token is renewed when it ends')
    assert.equal((await gmail()).reconnectRequired, outcome === 'GMAIL_RECONNECT_REQUIRED')
  }
})
