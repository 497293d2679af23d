import assert from 'node:assert/strict'
import { once } from 'node:events'
import { get, type IncomingMessage, type RequestOptions } from 'node:http'
import { text } from 'node:stream/consumers'
import { test, type TestContext } from 'node:test'
import { serve } from '../https/server.fake.ts'
import { setClock } from '../shared/business-date.ts'
import { createFlow, type FlowOptions } from './flow.ts'
import { CLIENT, type Faults, identityServer } from './identity-server.fake.ts'
import { idTokenVerifier } from './id-token.ts'
import { createProof } from './proof.ts'

/** What the browser is told. Its page ends only with the sign-in. */
async function visit(address: string, options: RequestOptions = {}) {
  const [reply] = (await once(get(address, { agent: false, ...options }), 'response')) as [IncomingMessage]
  return { status: reply.statusCode, page: text(reply) }
}

async function desk(t: TestContext, faults: Faults = {}, more: Partial<FlowOptions<string>> = {}) {
  const google = identityServer(faults)
  const request = await serve(t, 'oauth2.googleapis.com', google.answer)
  const keys = await serve(t, 'www.googleapis.com', google.answer)
  const proof = createProof(CLIENT.clientId, idTokenVerifier({ signal: new AbortController().signal, request: keys }))
  const stages: string[] = []
  let address = ''
  const flow = createFlow({
    ...CLIENT,
    installationKey: 'ab'.repeat(32),
    offline: () => false,
    issueChallenge: proof.challenge,
    submitProof: async given => (await proof.verify(given)).accountId,
    openBrowser: given => (address = given),
    onStage: stage => stages.push(stage),
    request,
    ...more,
  })
  t.after(flow.close)
  return { google, flow, stages, back: () => google.authorize(address) }
}

test('somebody agrees in the browser, and its page tells how it ended', async t => {
  const { google, flow, stages, back } = await desk(t)
  const { completion, completeBrowser } = await flow.start()
  assert.equal(completeBrowser('connected'), false, 'nothing is proved yet')
  await assert.rejects(flow.start(), { code: 'GOOGLE_LOGIN_BUSY' })
  const address = back()
  const { status, page } = await visit(address)
  assert.equal(status, 200)
  assert.match(await completion, /^google_[0-9a-f]{64}$/)
  assert.equal(completeBrowser('connected'), true)
  const shown = await page
  assert.match(shown, /Finishing sign-in…[^]*__zrnComplete\("connected"\)/)
  for (const secret of google.secrets) assert.ok(!shown.includes(secret))
  assert.deepEqual(stages.slice(2), ['browser', 'callback-waiting', 'token-exchange', 'account-verification'])
  await assert.rejects(visit(address), { code: 'ECONNREFUSED' })
  assert.deepEqual(google.asked, ['/token', '/oauth2/v3/certs'])
})

test('only the one true answer counts, whoever else knocks', async t => {
  const { google, flow, back } = await desk(t)
  const { completion, redirectUri } = await flow.start()
  const good = back()
  google.faults.wrongState = true
  const { port } = new URL(redirectUri)
  const wrong: [address: string, options?: RequestOptions][] = [
    [back()],
    [`${good}&state=again`],
    [`${good}&error=access_denied`],
    [`${good}&more=1`],
    [good.replace('accounts.google.com', 'accounts.example')],
    [good.replace('/oauth/callback', '/favicon.ico')],
    [good, { headers: { host: `localhost:${port}` } }],
    [good, { headers: { origin: 'https://evil.example' } }],
    [good, { method: 'POST' }],
  ]
  for (const [address, options] of wrong) assert.equal((await visit(address, options)).status, 400, address)
  const { page } = await visit(good)
  await completion
  flow.close()
  assert.match(await page, /__zrnComplete\("review"\)/)
})

test('an attempt ends with a reason, and its page says so', async t => {
  const cases: [faults: Faults, more: Partial<FlowOptions<string>>, outcome: object, page: string][] = [
    [{ denied: true }, {}, { code: 'GOOGLE_LOGIN_CANCELLED' }, 'cancelled'],
    [{ claims: { nonce: 'another' } }, {}, { code: 'GOOGLE_LOGIN_FAILED', stage: 'account-verification' }, 'error'],
    [{ claims: { aud: 'another' } }, {}, { code: 'GOOGLE_LOGIN_FAILED', stage: 'account-verification' }, 'error'],
    [
      { answers: { '/token': { status: 400, body: { error: 'invalid_grant', error_description: 'Code was already redeemed.' } } } },
      {},
      { code: 'GOOGLE_OAUTH_RETRY', httpStatus: 400, providerDescription: 'Code was already redeemed.' },
      'error',
    ],
    [
      { answers: { '/token': { status: 302, headers: { location: 'https://evil.example/' } } } },
      {},
      { code: 'GOOGLE_LOGIN_FAILED' },
      'error',
    ],
    [{}, { getTokens: async () => ({ id_token: 'a.b' }) }, { code: 'GOOGLE_LOGIN_FAILED', stage: 'token-exchange' }, 'error'],
  ]
  for (const [faults, more, outcome, shown] of cases) {
    const { flow, back } = await desk(t, faults, more)
    const { completion } = await flow.start()
    const { page } = await visit(back())
    await assert.rejects(completion, outcome)
    assert.match(await page, new RegExp(`__zrnComplete\\("${shown}"\\)`))
  }
})

test('without a browser, time or internet nobody waits', async t => {
  const until = (minutes: number): Partial<FlowOptions<string>> => ({
    issueChallenge: () => ({ challenge: 'a.b', nonce: 'A'.repeat(43), expiresAt: new Date(Date.now() + minutes * 60_000).toISOString() }),
  })
  const failing: [Partial<FlowOptions<string>>, string][] = [
    [until(11), 'GOOGLE_LOGIN_FAILED'],
    [until(-6), 'GOOGLE_LOGIN_FAILED'],
    [{ offline: () => true }, 'GOOGLE_LOGIN_OFFLINE'],
    [{ openBrowser: () => Promise.reject(new Error('none')) }, 'GOOGLE_BROWSER_UNAVAILABLE'],
    [{ issueChallenge: () => ({ challenge: 'a.b', nonce: 'short', expiresAt: '' }) }, 'GOOGLE_LOGIN_FAILED'],
    [{ openBrowser: () => new Promise(() => {}), timeoutMs: 100 }, 'GOOGLE_LOGIN_TIMEOUT'],
  ]
  for (const [more, code] of failing) {
    const { flow } = await desk(t, {}, more)
    await assert.rejects(flow.start(), { code })
  }
  // The clock here may be some minutes from that of the service.
  for (const minutes of [9, -4]) {
    const { flow } = await desk(t, {}, until(minutes))
    const { completion, cancel } = await flow.start()
    cancel()
    await assert.rejects(completion, { code: 'GOOGLE_LOGIN_CANCELLED' })
  }
  const { flow, back } = await desk(t)
  const stop = new AbortController()
  const { completion, redirectUri } = await flow.start(stop)
  for (let count = 0; count < 32; count++) await visit(redirectUri)
  assert.equal((await visit(back())).status, 429)
  await assert.rejects(completion, { code: 'GOOGLE_LOGIN_FAILED' })

  const second = await flow.start(stop)
  stop.abort()
  await assert.rejects(second.completion, { code: 'GOOGLE_LOGIN_CANCELLED' })
  flow.close()
  await assert.rejects(flow.start(), { code: 'GOOGLE_LOGIN_DISABLED' })
})

test('a challenge holds five minutes, for the installation that asked', async t => {
  const google = identityServer()
  const proof = createProof(CLIENT.clientId, async ({ idToken }) =>
    JSON.parse(Buffer.from(idToken.split('.')[1] ?? '', 'base64url').toString()),
  )
  t.after(() => setClock())
  const start = Date.now()
  const installationKey = 'ab'.repeat(32)
  const random = 'A'.repeat(43)
  /** A good token for a challenge of `start`, shown some time later. */
  const verify = (later: number, { claims = {}, key = installationKey, of = proof } = {}) => {
    setClock(() => start)
    const { challenge, nonce } = proof.challenge({ installationKey, state: random, codeChallenge: random })
    setClock(() => start + later)
    google.faults.claims = { nonce, ...claims }
    return of.verify({ challenge, installationKey: key, idToken: google.idToken(nonce) })
  }
  const iat = Math.floor(start / 1000)
  const short = await verify(0, { claims: { exp: iat + 20 } })
  assert.equal(short.expiresAt, new Date((iat + 20) * 1000).toISOString())
  assert.equal((await verify(299_999)).expiresAt, new Date(start + 300_000).toISOString())
  const other = createProof(CLIENT.clientId, async () => ({}))
  const refused = [
    () => verify(300_000),
    () => verify(-1),
    () => verify(0, { key: 'cd'.repeat(32) }),
    () => verify(0, { of: other }),
    () => verify(0, { claims: { iat: iat - 302, exp: iat + 60 } }),
    () => verify(0, { claims: { iat: iat + 32, exp: iat + 60 } }),
    () => verify(0, { claims: { aud: [CLIENT.clientId] } }),
    () => verify(0, { claims: { azp: 'another' } }),
    () => verify(0, { claims: { iss: 'https://evil.example' } }),
  ]
  for (const attempt of refused) await assert.rejects(attempt(), { code: 'GOOGLE_IDENTITY_REJECTED' })
  proof.close()
  assert.throws(() => proof.challenge({ installationKey, state: random, codeChallenge: random }), /GOOGLE_IDENTITY_REJECTED/)
})
