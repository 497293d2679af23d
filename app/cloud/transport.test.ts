import assert from 'node:assert/strict'
import type { IncomingHttpHeaders, ServerResponse } from 'node:http'
import { test, type TestContext } from 'node:test'
import { serve } from '../https/server.fake.ts'
import { setClock } from '../shared/business-date.ts'
import { CAPABILITIES } from './account-service.fake.ts'
import { createTransport, type TransportOptions } from './transport.ts'

const HOST = 'account.example'
const TOKEN = 'a'.repeat(43)
const installationKey = 'ab'.repeat(32)

type Answer = (reply: ServerResponse) => void
const json =
  (body: unknown, status = 200, headers = {}): Answer =>
  reply =>
    reply.writeHead(status, { 'content-type': 'application/json; charset=utf-8', ...headers }).end(JSON.stringify(body))

/** A service that answers as told, and what it was asked. */
async function service(t: TestContext, options: Partial<TransportOptions> = {}) {
  const told = { answer: json({ result: {} }) }
  const asked: { way: string; headers: IncomingHttpHeaders; body: string }[] = []
  const request = await serve(t, HOST, (message, reply, body) => {
    asked.push({ way: `${message.method} ${message.url}`, headers: message.headers, body: body.toString() })
    told.answer(reply)
  })
  const transport = createTransport({ host: HOST, installationKey, offline: () => false, request, ...options })
  t.after(() => transport.close())
  return { told, asked, transport }
}

test('a request names the installation only to whom it gives the token', async t => {
  const { asked, transport } = await service(t)
  await transport.post('challenge', { state: 'ä' })
  await transport.post('pull', { company: 'c1' }, TOKEN)
  await transport.post('push', undefined)
  const [first, second, third] = asked
  assert.equal(first?.way, 'POST /pilot99/desktop/challenge')
  assert.equal(first.body, '{"state":"ä"}')
  assert.deepEqual([first.headers.connection, first.headers['content-length']], ['close', '14'])
  const names = ['authorization', 'x-zrn-installation', 'x-zrn-archive-reader']
  const sent = [first, second, third].map(request => names.map(name => request?.headers[name]))
  assert.deepEqual(sent, [
    [undefined, undefined, undefined],
    [`Bearer ${TOKEN}`, installationKey, '1'],
    [undefined, undefined, '1'],
  ])
})

test('whatever the service answers ends in a result or in a code', async t => {
  const { told, transport } = await service(t)
  const html =
    (status: number): Answer =>
    reply =>
      reply.writeHead(status, { 'content-type': 'text/html' }).end('<p>no</p>')
  const limit = (after?: string) => json({ error: 'SYNC_RATE_LIMIT' }, 429, after === undefined ? {} : { 'retry-after': after })
  const cases: [answer: Answer, expected: object][] = [
    [json({ error: 'ACCOUNT114_FORBIDDEN' }, 403), { code: 'ACCOUNT114_FORBIDDEN', serverError: 'ACCOUNT114_FORBIDDEN', httpStatus: 403 }],
    [json({ error: 'COMMERCE_LIVE_CLOSED' }, 403), { code: 'ACCOUNT114_SERVICE_UNAVAILABLE', serverError: 'COMMERCE_LIVE_CLOSED' }],
    [json({ error: 'secret of the server' }, 403), { code: 'ACCOUNT114_SERVICE_UNAVAILABLE', httpStatus: 403 }],
    [html(502), { code: 'ACCOUNT114_SERVICE_UNAVAILABLE', httpStatus: 502 }],
    [html(404), { code: 'SYNC_RESPONSE', httpStatus: 404 }],
    [json(null, 500), { code: 'ACCOUNT114_SERVICE_UNAVAILABLE' }],
    [json({ result: {} }, 302, { location: 'https://elsewhere.example' }), { code: 'SYNC_RESPONSE', httpStatus: 302 }],
    [json({ result: {}, more: 1 }), { code: 'SYNC_RESPONSE' }],
    [json({ result: 'text' }), { code: 'SYNC_RESPONSE' }],
    [reply => reply.writeHead(200, { 'content-type': 'application/json' }).end(Buffer.from([0x7b, 0xff, 0x7d])), { code: 'SYNC_RESPONSE' }],
    [reply => reply.destroy(), { code: 'SYNC_NETWORK' }],
    [limit('5'), { code: 'SYNC_RATE_LIMIT', retryAfterMs: 5000 }],
    [limit('0.2'), { retryAfterMs: 1000 }],
    [limit('-5'), { retryAfterMs: 1000 }],
    [limit('120'), { retryAfterMs: 60_000 }],
    [limit('0'), { retryAfterMs: 60_000 }],
    [limit('Fri, 01 Jan 2027 00:00:00 GMT'), { retryAfterMs: 60_000 }],
    [limit(), { retryAfterMs: 60_000 }],
  ]
  for (const [i, [answer, expected]] of cases.entries()) {
    told.answer = answer
    await assert.rejects(transport.post('head', {}, TOKEN), expected, `case ${i}`)
  }
  told.answer = json({ result: [] })
  assert.deepEqual(await transport.post('head', {}, TOKEN), [])
})

test('what may not leave, doesn’t', async t => {
  const state = { offline: false }
  const { asked, transport } = await service(t, { offline: () => state.offline })
  const refused = (work: () => unknown, code: string) => assert.throws(work, { code })
  refused(() => transport.post('elsewhere'), 'SYNC_REQUEST')
  refused(() => transport.post('../login'), 'SYNC_REQUEST')
  refused(() => transport.post('storage-recover-upload', {}, TOKEN), 'SYNC_REQUEST')
  refused(() => transport.post('invoice-mail-claim', {}, TOKEN), 'ACCOUNT114_ROUTE')
  refused(() => transport.post('head', {}, TOKEN.slice(1)), 'SYNC_SESSION_REQUIRED')
  refused(() => transport.post('push', { snapshot: 'x'.repeat(33_558_528) }, TOKEN), 'SYNC_BUSINESS_TOO_LARGE')
  state.offline = true
  refused(() => transport.post('head', {}, TOKEN), 'SYNC_OFFLINE')
  assert.deepEqual(asked, [])
  refused(() => createTransport({ host: HOST, installationKey: 'short', offline: () => false }), 'SYNC_CONFIGURATION')
  refused(() => createTransport({ host: HOST, installationKey, offline: () => false, stagingInvoiceMail: true }), 'SYNC_CONFIGURATION')
})

test('an answer that nobody wants any more is dropped', async t => {
  const state = { offline: false }
  const { told, transport } = await service(t, { offline: () => state.offline })
  told.answer = reply => {
    state.offline = true
    json({ result: {} })(reply)
  }
  await assert.rejects(transport.post('head', {}, TOKEN), { code: 'SYNC_OFFLINE' })
  state.offline = false
  const stop = new AbortController()
  told.answer = () => stop.abort()
  await assert.rejects(transport.post('head', {}, TOKEN, stop), { code: 'SYNC_CANCELLED' })
  const impatient = await service(t, { timeoutMs: 100 })
  impatient.told.answer = () => {}
  await assert.rejects(impatient.transport.post('head', {}, TOKEN), { code: 'SYNC_TIMEOUT' })
  told.answer = () => transport.close()
  await assert.rejects(transport.post('head', {}, TOKEN), { code: 'SYNC_OFFLINE' })
  assert.throws(() => transport.post('head', {}, TOKEN), { code: 'SYNC_OFFLINE' })
})

test('a whole business has the time that a poor line needs, as long as it goes on', async t => {
  const { told, transport } = await service(t, { timeoutMs: 1800 })
  const slowly =
    (pieces: number): Answer =>
    async reply => {
      reply.writeHead(200, { 'content-type': 'application/json' })
      reply.write('{"result":{"snapshot":"')
      for (let i = 0; i < pieces; i++) {
        await new Promise(go => setTimeout(go, 300))
        reply.write('x')
      }
      if (pieces > 1) reply.end('"}}')
    }
  told.answer = slowly(8)
  assert.deepEqual(await transport.post('pull', {}, TOKEN), { snapshot: 'xxxxxxxx' })
  told.answer = slowly(1)
  await assert.rejects(transport.post('pull', {}, TOKEN), { code: 'SYNC_TIMEOUT' })
  // 60 kB may take a second longer.
  told.answer = reply => setTimeout(() => json({ result: { status: 'saved' } })(reply), 2200)
  assert.deepEqual(await transport.post('push', { snapshot: 'x'.repeat(60_000) }, TOKEN), { status: 'saved' })
})

test('the live service keeps companies only as long as it has just said so', async t => {
  const clock = { at: Date.parse('2026-10-15T10:00:00Z') }
  setClock(() => clock.at)
  t.after(() => setClock())
  const { told, asked, transport } = await service(t, { service: 'live-cloud' })
  const head = () => transport.post('head', {}, TOKEN)
  const unproved = { code: 'ACCOUNT114_CLOUD_PROOF_REQUIRED' }
  assert.throws(head, unproved)
  for (const route of ['access-request', 'storage-trash', 'capabilities'])
    assert.throws(() => transport.post(route, {}, TOKEN), { code: 'ACCOUNT114_ROUTE' })
  await transport.post('context', {}, TOKEN)

  told.answer = json({ result: CAPABILITIES })
  await transport.capabilities()
  assert.equal(asked.at(-1)?.way, 'GET /pilot99/commerce-live/desktop/capabilities')
  clock.at += 299_999
  await head()
  clock.at += 1
  assert.throws(head, unproved)
  clock.at -= 300_001
  assert.throws(head, unproved, 'the clock was set back')

  clock.at += 1
  const first = transport.capabilities()
  assert.throws(head, unproved, 'asking anew')
  const second = transport.capabilities()
  await assert.rejects(first, { code: 'ACCOUNT114_CLOUD_PROOF_REFUSED' })
  await second
  await head()
  for (const lacking of [{ version: 1 }, { attachments: false }, { cloudEnvironment: 'staging' }]) {
    told.answer = json({ result: { ...CAPABILITIES, ...lacking } })
    await assert.rejects(transport.capabilities(), { code: 'ACCOUNT114_CLOUD_PROOF_REFUSED' })
    assert.throws(head, unproved)
  }
})
