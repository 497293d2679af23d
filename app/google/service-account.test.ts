import assert from 'node:assert/strict'
import { linkSync, readFileSync, writeFileSync } from 'node:fs'
import { get, type ServerResponse } from 'node:http'
import { dirname, join } from 'node:path'
import { test, type TestContext } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { serve } from '../https/server.fake.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { createFlow, type Proof } from './flow.ts'
import { CLIENT, identityServer } from './identity-server.fake.ts'
import { idTokenVerifier } from './id-token.ts'
import { createProof } from './proof.ts'
import { osProtection } from './protection.ts'
import { createServiceAccount } from './service-account.ts'
import { createServiceCalls } from './service-calls.ts'
import { type AccountSession, createSessionFile } from './session-file.ts'
import { strings } from './strings.fake.ts'

const HOST = 'account.example'
const BINDING = 'cd'.repeat(32)
const ID = '0e7e3b6e-7c1d-4a53-9a53-1f1b1f1b1f1b'
const session = (installationKey: string, more: Partial<AccountSession> = {}): AccountSession => ({
  accountId: 'ann',
  organisationId: 'o1',
  sessionId: ID,
  installationKey,
  refreshToken: `${ID}.${'ab'.repeat(32)}`,
  expiresAt: new Date(Date.now() + 86_400_000).toISOString(),
  ...more,
})

type Answer = [status: number, body: unknown, headers?: object]

/** A service that checks proofs, and answers the rest as told. */
async function office(t: TestContext, user = 'ann', home = temporaryFolder(t)) {
  const google = identityServer()
  const tokens = await serve(t, 'oauth2.googleapis.com', google.answer)
  const keys = await serve(t, 'www.googleapis.com', google.answer)
  const proof = createProof(CLIENT.clientId, idTokenVerifier({ signal: new AbortController().signal, request: keys }))
  t.after(proof.close)
  const asked: string[] = []
  const told: Record<string, Answer | (() => void)> = {}
  const answerTo = async (way: string, input: Record<string, unknown>): Promise<Answer> => {
    const answer = told[way]
    if (Array.isArray(answer)) return answer
    answer?.()
    if (way === 'auth/google/challenge') return [200, { result: proof.challenge(input as never) }]
    if (way === 'account/login') {
      await proof.verify(input['proof'] as Proof)
      return [200, { result: { session: session(input['installationKey'] as string) } }]
    }
    return [200, { result: { revoked: true } }]
  }
  const send = (reply: ServerResponse, [status, body, headers = {}]: Answer) =>
    reply.writeHead(status, { 'content-type': 'application/json', ...headers }).end(JSON.stringify(body))
  const request = await serve(t, HOST, ({ url = '' }, reply, body) => {
    const way = url.replace('/v1/', '')
    asked.push(way)
    answerTo(way, JSON.parse(body.toString()) as Record<string, unknown>).then(
      answer => send(reply, answer),
      () => send(reply, [403, { error: 'NO' }]),
    )
  })
  const world = { offline: false }
  const protection = osProtection(strings(user), 'win32')
  const file = createSessionFile({ directory: join(home, BINDING), protection, binding: BINDING })
  const connect = (installationKey: string) => createServiceCalls({ host: HOST, installationKey, offline: () => world.offline, request })
  const account = createServiceAccount({
    file,
    offline: () => world.offline,
    connect,
    openBrowser: address => void get(google.authorize(address), { agent: false }, reply => reply.resume()),
    notify() {},
    language: () => 'en',
    onReturnToApp() {},
    getClient: () => CLIENT,
    newFlow: options => createFlow({ ...options, request: tokens }),
  })
  t.after(() => account.close())
  const settled = async () => {
    while (account.status().busy) await wait(5)
    return account.status()
  }
  return { account, file, asked, told, world, connect, settled, home }
}

test('a session lasts from the sign-in until the service or its user ends it', async t => {
  const { account, file, asked, told, world, settled } = await office(t)
  assert.equal(account.restore().status, 'signed-out')
  assert.equal(account.begin().status, 'signing-in')
  assert.throws(account.begin, { code: 'GOOGLE_LOGIN_BUSY' })
  const { status, accountId, errorCode } = await settled()
  assert.deepEqual([status, accountId, errorCode], ['signed-in', 'ann', null])
  assert.ok(!readFileSync(file.file, 'utf8').includes(ID))
  assert.equal(account.restore().status, 'saved')
  assert.throws(account.begin, { code: 'GOOGLE_SIGNOUT_REQUIRED' })

  const { installationKey } = file.ensure()
  const { accountId: id, organisationId, sessionId } = session(installationKey)
  told['account/context'] = [200, { result: { accountId: id, organisationId, sessionId, installationKey, role: 'owner' } }]
  assert.equal((await account.check()).status, 'signed-in')
  told['account/context'] = [401, { error: 'ENDED' }]
  const ended = await account.check()
  assert.deepEqual([ended.status, ended.accountId, ended.errorCode], ['signed-out', null, 'ACCOUNT_CLIENT_SIGN_IN_REQUIRED'])
  assert.equal(file.load()?.session, null)

  file.save(session(installationKey))
  assert.equal((await account.signOut()).messageCode, 'signed-out')
  assert.equal(asked.at(-1), 'account/logout')
  file.save(session(installationKey))
  world.offline = true
  assert.equal((await account.signOut()).messageCode, 'signed-out-local')
  assert.equal(file.load()?.session, null)
})

test('a sign-in that is overtaken leaves no session behind', async t => {
  for (const overtake of ['cancel', 'offline'] as const) {
    const { account, file, told, world, settled } = await office(t)
    told['account/login'] = () => (overtake === 'cancel' ? account.cancel() : (world.offline = true))
    account.begin()
    const { status, errorCode } = await settled()
    assert.equal(status, 'signed-out')
    assert.ok(errorCode)
    assert.equal(file.load()?.session, null)
  }
})

test('a file that nobody can read is in nobody’s way', async t => {
  const ann = await office(t)
  const { installationKey } = ann.file.ensure()
  ann.file.save(session(installationKey))
  assert.throws(() => ann.file.save(session(installationKey, { refreshToken: `${ID.replace('0e', '1e')}.${'ab'.repeat(32)}` })), {
    code: 'GOOGLE_SESSION_CORRUPT',
  })
  const bob = await office(t, 'bob', ann.home)
  const before = readFileSync(ann.file.file)
  for (const work of [bob.file.load, bob.file.ensure]) assert.throws(work, { code: 'GOOGLE_SESSION_CORRUPT' })
  assert.deepEqual(readFileSync(ann.file.file), before)
  bob.file.clear()
  assert.equal(readFileSync(ann.file.file, 'utf8'), '{"v":1,"format":"zrn-google-signed-out"}')
  assert.equal(bob.file.load(), undefined)
  assert.notEqual(bob.file.ensure().installationKey, installationKey)

  linkSync(ann.file.file, join(dirname(ann.file.file), 'other'))
  assert.throws(ann.file.clear, { code: 'GOOGLE_SESSION_PATH' })
  writeFileSync(join(dirname(ann.file.file), 'other'), '')
  assert.throws(ann.file.load, { code: 'GOOGLE_SESSION_PATH' })
})

test('an answer of the service is believed only as a whole', async t => {
  const { told, connect } = await office(t)
  const key = 'ab'.repeat(32)
  const calls = connect(key)
  const own = session(key)
  const review = {
    token: key,
    expiresAt: new Date(Date.now() + 300_000).toISOString(),
    accountId: 'ann',
    scope: 'account-identity-and-sessions',
    localRecordsDeleted: false,
    businessCloudDataDeleted: false,
  }
  const wrong = 'ACCOUNT_CLIENT_RESPONSE'
  const cases: [answer: Answer, code: string | undefined][] = [
    [[200, { result: review }], undefined],
    [[200, { result: review }, { 'content-type': 'application/json; charset=UTF-8', 'cache-control': ['a', 'b'] }], undefined],
    [[200, { result: review }, { 'content-type': 'application/json; charset=latin1' }], wrong],
    [[200, { result: review }, { 'x-more': ['a', 'b'] }], wrong],
    [[200, { result: review }, { 'set-cookie': 'a=b' }], wrong],
    [[302, { result: review }, { location: '/' }], wrong],
    [[200, { result: review, more: 1 }], wrong],
    [[200, { result: { ...review, localRecordsDeleted: true } }], wrong],
    [[200, { result: { ...review, accountId: 'bob' } }], wrong],
    [[200, { result: { ...review, expiresAt: new Date(Date.now() + 335_000).toISOString() } }], wrong],
    [[409, { error: 'ACCOUNT_ERASURE_REVIEW_REQUIRED' }], 'ACCOUNT_CLIENT_DELETE_REVIEW'],
    [[409, { error: 'constructor' }], 'ACCOUNT_CLIENT_STATE_CHANGED'],
    [[404, {}], 'ACCOUNT_CLIENT_DELETE_UNAVAILABLE'],
    [[500, {}], 'ACCOUNT_CLIENT_UNAVAILABLE'],
  ]
  for (const [i, [answer, code]] of cases.entries()) {
    told['account/delete/preview'] = answer
    const asked = calls.deletionPreview(own)
    if (code) await assert.rejects(asked, { code }, `case ${i}`)
    else assert.deepEqual(await asked, review)
  }
  await assert.rejects(calls.deleteAccount(own, { token: key.toUpperCase(), confirm: true }), { code: 'ACCOUNT_CLIENT_REQUEST' })
  await assert.rejects(calls.context(session('cd'.repeat(32))), { code: 'ACCOUNT_CLIENT_SESSION' })
  calls.close()
  await assert.rejects(calls.context(own), { code: 'ACCOUNT_CLIENT_CLOSED' })
})
