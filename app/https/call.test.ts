import assert from 'node:assert/strict'
import { test } from 'node:test'
import { call, type Call } from './call.ts'
import { serve } from './server.fake.ts'

const url = 'https://service.example/way?in=1'

test('a request takes its body there and the answer back', async t => {
  const request = await serve(t, 'service.example', ({ method, url: way, headers }, reply, body) => {
    reply.writeHead(201, { 'x-seen': `${method} ${way} ${headers['content-length']} ${headers.connection}` })
    reply.end(body.toString().toUpperCase())
  })
  const { status, headers, body } = await call({ url, method: 'POST', body: Buffer.from('häuser'), timeoutMs: 5000, request })
  assert.deepEqual([status, headers['x-seen'], body.toString()], [201, 'POST /way?in=1 7 close', 'HÄUSER'])
  const pieces: string[] = []
  const inPieces = await call({ url, timeoutMs: 5000, request, piece: bytes => void pieces.push(bytes.toString()) })
  assert.equal(inPieces.body.length, 0)
})

test('whatever goes wrong ends the call, and tells whether the server may have heard of it', async t => {
  // Time passes only once the server has heard: on a busy computer that takes any while.
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const request = await serve(t, 'service.example', ({ url: way }, reply) => {
    if (way === '/silent') {
      t.mock.timers.tick(100)
      return
    }
    reply.writeHead(way === '/moved' ? 302 : 200, way === '/short' ? { 'content-length': 5000 } : { location: '/silent' })
    reply.write('a'.repeat(1000))
    if (way === '/short') setImmediate(() => reply.destroy())
    else if (way === '/slow') t.mock.timers.tick(100)
    else reply.end('a'.repeat(1000))
  })
  const foreign = await serve(t, 'other.example', (_, reply) => reply.end())
  const refuse = () => {
    throw new Error('not for me')
  }
  const stopped = new AbortController()
  const ended = AbortSignal.abort(new Error('Cancel'))
  const cases: [way: string, options: Partial<Call>, outcome: object | RegExp][] = [
    ['/silent', { timeoutMs: 100 }, { why: 'timeout', hasBegun: true }],
    ['/slow', { timeoutMs: 100 }, { why: 'timeout', hasBegun: true }],
    ['/slow', { signal: stopped.signal, head: () => stopped.abort() }, { why: 'aborted', hasBegun: true }],
    ['/', { signal: ended }, { why: 'aborted', hasBegun: false, cause: ended.reason }],
    ['/', { maxBytes: 1999 }, { why: 'too-large', hasBegun: true }],
    ['/short', {}, { why: 'network', hasBegun: true }],
    ['/', { head: refuse }, /not for me/],
    ['/', { piece: refuse }, /not for me/],
    ['/', { request: foreign }, { why: 'network', hasBegun: false }],
    ['/', { request: refuse }, { why: 'network', hasBegun: false }],
  ]
  for (const [way, options, outcome] of cases) {
    const asked = call({ url: `https://service.example${way}`, timeoutMs: 5000, request, ...options })
    await assert.rejects(asked, outcome, `${way} ${JSON.stringify(options)}`)
  }
  assert.equal((await call({ url: 'https://service.example/moved', timeoutMs: 5000, request })).status, 302)
  assert.equal((await call({ url, timeoutMs: 5000, request, maxBytes: 2000 })).body.length, 2000)
  await assert.rejects(call({ url: 'http://service.example/', timeoutMs: 5000, request }), /encrypted/)
})
