import assert from 'node:assert/strict'
import type { Socket } from 'node:net'
import { type TestContext, test } from 'node:test'
import type { ProviderError, Smtp } from '../shared/records.ts'
import { mailServer } from './mail-server.fake.ts'
import { submit, verify } from './smtp.ts'

const letter = { sender: 'office@hill.example', recipient: 'ann@acme.example', message: Buffer.from('Subject: Invoice\r\n\r\nHello\r\n') }
const { signal } = new AbortController()

async function server(t: TestContext, options?: Parameters<typeof mailServer>[0]) {
  const server = await mailServer(options)
  t.after(server.close)
  return server
}

for (const secure of [true, false]) {
  test(`a message arrives over ${secure ? 'TLS' : 'STARTTLS'}, and a test sends none`, async t => {
    const { account, messages } = await server(t, { secure })
    assert.equal(await verify(account, signal), 'VERIFIED')
    assert.deepEqual(messages, [])
    assert.deepEqual(await submit(account, letter, signal), { status: 'accepted', providerMessageId: '4F2A' })
    assert.deepEqual(messages, [letter.message.toString()])
  })
}

const refusing = (responseCode: number) => Object.assign(new Error('ann@acme.example is unknown here'), { responseCode })

test('what was refused may be sent again, and what may have arrived never', async () => {
  const cases: [what: string, options: Parameters<typeof mailServer>[0], account: Partial<Smtp>, outcome: ProviderError][] = [
    ['wrong password', {}, { password: 'wrong' }, { code: 'AUTH', command: 'AUTH', responseCode: 535 }],
    ['nobody there', {}, { port: 1 }, { code: 'CONNECTION', command: 'CONN', responseCode: 421 }],
    ['no encryption', { hideSTARTTLS: true, disabledCommands: ['STARTTLS'] }, {}, { code: 'TLS', command: 'CONN', responseCode: 421 }],
    ['a certificate of somebody else', { trusted: false }, {}, { code: 'TLS', command: 'CONN', responseCode: 421 }],
    ['the same on 465', { trusted: false, secure: true }, {}, { code: 'TLS', command: 'CONN', responseCode: 421 }],
    ['another name', {}, { host: '127.0.0.1' }, { code: 'TLS', command: 'CONN', responseCode: 421 }],
    ['465 chosen for 587', {}, { secure: true }, { code: 'TLS', command: 'CONN', responseCode: 421 }],
    [
      'unknown recipient',
      { onRcptTo: (_, __, done) => done(refusing(550)) },
      {},
      { code: 'REJECTED', command: 'RCPT TO', responseCode: 550 },
    ],
    [
      'refused content',
      { onData: (stream, _, done) => void stream.resume().on('end', () => done(refusing(452))) },
      {},
      { code: 'REJECTED', command: 'DATA', responseCode: 452 },
    ],
    ['too large', { size: 10 }, {}, { code: 'REJECTED', command: 'MAIL FROM', responseCode: 550 }],
  ]
  for (const [what, options, account, error] of cases) {
    const { account: good, messages, close } = await mailServer(options)
    assert.deepEqual(await submit({ ...good, ...account }, letter, signal), { status: 'failed', error }, what)
    assert.deepEqual(messages, [])
    if (error.code !== 'REJECTED') assert.equal(await verify({ ...good, ...account }, signal), error.code, what)
    await close()
  }
})

/** A server to which something happens in the middle of the message, before it has answered. */
function interrupted(during: (socket: Socket) => void) {
  let socket: Socket
  return mailServer({
    onSecure(secured, _, done) {
      socket = secured
      done()
    },
    onData: stream => void stream.resume().on('end', () => during(socket)),
  })
}

test('a connection that breaks after the message leaves a doubt', async () => {
  for (const last of ['', '250', '550 ']) {
    const { account, close } = await interrupted(socket => socket.end(last))
    assert.deepEqual(await submit(account, letter, signal), { status: 'uncertain', error: null }, last)
    await close()
  }
})

/** Writes to whoever connects beside what the server itself answers. */
const beside = (write: (socket: Socket) => void, options: Parameters<typeof mailServer>[0] = {}) => {
  let socket: Socket
  return mailServer({
    ...options,
    onSecure(secured, _, done) {
      socket = secured
      done()
    },
    onMailFrom(_, __, done) {
      write(socket)
      done()
    },
  })
}

test('a server that says yes too early, and then no, leaves a doubt', async t => {
  const early = (socket: Socket) => {
    const { write } = socket
    socket.write = ((text: string, ...rest: []) =>
      Reflect.apply(write, socket, [text.startsWith('354') ? `${text}250 Ok\r\n` : text, ...rest])) as never
  }
  const { account, close } = await beside(early, {
    onData: (stream, _, done) => void stream.resume().on('end', () => done(refusing(554))),
  })
  t.after(close)
  assert.deepEqual(await submit(account, letter, signal), { status: 'uncertain', error: null })
})

test('two minutes hold over all that a server says without an answer', async t => {
  const wait = globalThis.setTimeout
  let end = () => {}
  t.mock.method(globalThis, 'setTimeout', (work: () => void, time: number) => {
    if (time !== 120_000) return wait(work, time)
    end = work
    return wait(() => {}, 0)
  })
  const talk = (socket: Socket) => {
    socket.write('250-Wait\r\n'.repeat(25))
    end()
  }
  const unreachable = { status: 'failed', error: { code: 'CONNECTION', command: 'CONN', responseCode: 421 } }
  for (const [server, outcome] of [
    [await interrupted(talk), { status: 'uncertain', error: null }],
    [await beside(talk, { onRcptTo: () => {} }), unreachable],
  ] as const) {
    t.after(server.close)
    assert.deepEqual(await submit(server.account, letter, signal), outcome)
  }
})

test('stopped before the message it hasn’t gone out; stopped in it, nobody knows', async t => {
  const stopped = async (server: (stop: () => void) => ReturnType<typeof mailServer>) => {
    const stop = new AbortController()
    const { account, close } = await server(() => stop.abort())
    t.after(close)
    return submit(account, letter, stop.signal)
  }
  assert.deepEqual(await stopped(stop => mailServer({ onMailFrom: stop })), { status: 'stopped' })
  assert.deepEqual(await stopped(interrupted), { status: 'uncertain', error: null })
  assert.deepEqual(await submit((await server(t)).account, letter, AbortSignal.abort()), { status: 'stopped' })
})
