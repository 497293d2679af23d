import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { setImmediate as nextTurn } from 'node:timers/promises'
import type { SMTPServerOptions } from 'smtp-server'
import { fakeHost } from '../host/fake.ts'
import { type FakeMain, fakeMain, user } from '../main/fake.ts'
import { rules } from '../main/record-modules.ts'
import { append } from '../records/activity/any-words.fake.ts'
import { packOlder } from '../records/activity/packed.ts'
import { setDay } from '../main/sample.fake.ts'
import { droppedMessages } from '../shared/email.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { delivery, type Providers } from './accounts.ts'
import { createDelivery } from './delivery.ts'
import { mailServer } from './mail-server.fake.ts'
import { first, invoice, queued, sender } from '../main/mail-sample.fake.ts'
import { prepare } from './preview.ts'
import { action } from './queue.ts'
import { submit } from './smtp.ts'

/** A business with one message that is due, and a mail server that is as told. */
async function desk(
  t: TestContext,
  options?: Parameters<typeof mailServer>[0],
  more: (records: BusinessRecords) => void = () => {},
  providers?: Providers,
) {
  const { account, messages, close } = await mailServer(options)
  t.after(close)
  // The records know only the two ports of real servers.
  const records = sender({ ...account, port: 587 })
  more(records)
  queued(records, { ids: [invoice(records, { notes: 'Straße' }).id] })
  const main = fakeMain({ records })
  const host = fakeHost()
  createDelivery(main, host, (given, ...rest) => submit({ ...given, port: account.port }, ...rest), providers)
  const message = () => first(main.records.email.messages)
  return { main, host, messages, message }
}

/** Starts what is due, and waits for its end. */
async function sent(main: FakeMain) {
  await main.tick()
  while (!main.idle()) await nextTurn()
}

test('the client gets one letter with the invoice, and the log tells of it', async t => {
  const { main, messages, message } = await desk(t, {}, ({ company, clients, smtp }) => {
    company.name = 'Müller, Söhne & Co'
    // As people type them.
    for (const client of clients) client.email = 'Ann@Acme.Example'
    smtp.from = 'Office@Hill.Example'
  })
  await sent(main)
  await sent(main)
  assert.equal(messages.length, 1)
  const [text = ''] = messages
  const { status, messageId, providerMessageId } = message()
  assert.deepEqual([status, providerMessageId], ['accepted', '4F2A'])
  assert.ok(text.includes(`Message-ID: ${messageId}`))
  assert.match(text, /^From: =\?UTF-8\?.*<office@hill\.example>\r$/im)
  assert.match(text, /^To: ann@acme\.example\r$/im)
  const [, pdf = ''] = /filename=INV-00001\.pdf\r\n\r\n([\w+/=\r\n]+)/.exec(text) ?? []
  assert.match(Buffer.from(pdf, 'base64').toString(), /^%PDF-1[^]*Straße[^]*%%EOF\s*$/)

  const entries = main.records.activity.map(({ action }) => action)
  assert.deepEqual(
    entries.filter(action => /mail/i.test(action)),
    ['Emailed document', 'Email provider result recorded'],
  )
  assert.ok(!JSON.stringify(main.records.activity).includes('mail password'))
})

test('after an older copy was restored, the log still tells what the client has', async t => {
  const { main } = await desk(t)
  const ids = main.records.documents.map(({ id }) => id)
  // A week after the invoice was due.
  setDay('2026-11-07')
  const older = structuredClone(main.records)
  queued(older, { ids, kind: 'reminder' })
  main.login({ records: older })
  await sent(main)
  setDay('2026-11-08')
  await sent(main)
  const restored = rules.restored({ ...structuredClone(older), activity: [...main.records.activity] })
  assert.throws(() => queued(restored, { ids }), /^Error: Check the existing message outcome/)

  restored.email.messages = []
  const sentBefore = (kind: string) => first(prepare(restored, { ids, kind }, delivery(restored)).items).sentBefore
  assert.deepEqual([first(restored.documents).sentAt, sentBefore('document'), sentBefore('reminder')], [undefined, true, true])
  for (let i = 0; i < 1500; i++) append(restored, 'Saved')
  packOlder(restored)
  assert.ok(sentBefore('document'), 'also in the packed part of a long log')
  setDay('2026-11-14')
  assert.equal(sentBefore('reminder'), false, 'the next reminder is another one')
})

test('an older vault file is recognised although the clock was wrong when it was written', async t => {
  const { main, messages } = await desk(t, {}, records => {
    queued(records, { ids: [invoice(records).id] })
  })
  setDay('2030-01-01')
  await sent(main)
  const older = main.records
  setDay('2026-10-16')
  await sent(main)
  assert.equal(messages.length, 2)
  main.login({ records: older })
  await main.open()
  await sent(main)
  assert.equal(messages.length, 2)
})

test('an older vault file put in the place of the newest sends nothing again', async t => {
  const { main, messages, message } = await desk(t)
  const older = main.records
  await sent(main)
  main.login({ records: older })
  await main.open()
  assert.deepEqual([message().status, main.records.email.paused], ['uncertain', true])

  const next = structuredClone(main.records)
  queued(next, { ids: [invoice(next).id] })
  main.login({ records: next })
  setDay('2026-10-16')
  await main.open()
  await sent(main)
  assert.equal(messages.length, 2, 'what is queued from then on goes out')
})

test('whatever the user changes in the last moment counts', async t => {
  const cases: [what: string, change: (records: BusinessRecords) => unknown, status: string, paused: boolean][] = [
    ['paused', ({ email }) => (email.paused = true), 'queued', true],
    ['offline', ({ preferences }) => (preferences.offline = true), 'queued', true],
    ['another account', ({ smtp }) => (smtp.user = 'bob'), 'cancelled', false],
    ['cancelled invoice', ({ documents }) => (first(documents).archived = true), 'cancelled', false],
  ]
  for (const [what, change, status, paused] of cases) {
    const { main, host, messages, message } = await desk(t)
    const make = host.window
    host.window = options => {
      const window = make(options)
      const { pdf } = window
      return Object.assign(window, {
        async pdf() {
          await main.transaction(() => {
            const copy = main.copy()
            change(copy)
            main.commit(copy)
          })
          return pdf()
        },
      })
    }
    await sent(main)
    assert.deepEqual([message().status, main.records.email.paused, messages.length], [status, paused, 0], what)
  }
})

test('letters that another account would send are dropped together, and told until somebody has looked at them', async t => {
  const { main, messages } = await desk(t, {}, records => {
    queued(records, { ids: [invoice(records).id, invoice(records).id] })
  })
  const change = (change: (records: BusinessRecords) => unknown) =>
    main.transaction(() => {
      const copy = main.copy()
      change(copy)
      main.commit(copy)
    })
  const dropped = () => droppedMessages(main.records)
  await change(({ smtp }) => (smtp.host = '127.0.0.1'))
  await sent(main)
  assert.deepEqual([messages.length, dropped().length], [0, 3])

  const [one, other, last] = dropped().map(({ documentId }) => documentId)
  await change(records => {
    queued(records, { ids: [one] })
    records.documents.find(({ id }) => id === other)!.manualSentAt = '2026-10-16T09:00:00.000Z'
  })
  assert.deepEqual(
    dropped().map(({ documentId }) => documentId),
    [last],
  )
  await change(records => action(records, { action: 'cancel', id: dropped()[0]?.id }, false))
  assert.deepEqual(dropped(), [])
})

test('cut off by a switch to Offline in the middle of a message, its outcome is unknown', async t => {
  const { main, message } = await desk(t, { onData: stream => void stream.resume().on('end', () => void main.setOffline(true)) })
  await sent(main)
  assert.equal(message().status, 'uncertain')
  assert.match(message().log.at(-1)?.event ?? '', /sending again\.$/)
})

test('a lock cuts nobody off: what has arrived is known at the next login, and what hadn’t left waits on', async t => {
  const lock = (done: () => void) => {
    main.lock()
    done()
  }
  const arriving = { onData: (stream, _, done) => void stream.resume().on('end', () => lock(done)) } satisfies SMTPServerOptions
  const cases: [SMTPServerOptions, string][] = [
    [arriving, 'accepted'],
    [{ onMailFrom: (_, __, done) => lock(done) }, 'queued'],
  ]
  let main: FakeMain
  for (const [options, status] of cases) {
    const desktop = await desk(t, options)
    main = desktop.main
    await sent(main)
    main.login()
    assert.equal(desktop.message().status, 'sending')
    await main.open()
    assert.deepEqual([desktop.message().status, main.records.email.paused], [status, false])
  }
})

test('the end of the program waits for a letter that is leaving, and starts no other', async t => {
  const { promise: ended, resolve: end } = Promise.withResolvers<void>()
  const { main, message } = await desk(t, {
    onData(stream, _, done) {
      stream.resume().on('end', () => {
        end(main.exit())
        setTimeout(done, 20)
      })
    },
  })
  await main.tick()
  await ended
  main.login()
  assert.equal(message().status, 'accepted')
})

test('an answer that can’t be saved yet is saved later', async t => {
  const errors = t.mock.method(console, 'error', () => {})
  const { main, messages, message } = await desk(t)
  const { commit } = main
  main.commit = changed => {
    if (changed.email.messages[0]?.status === 'accepted') throw new Error('The disk is full.')
    return commit(changed)
  }
  await sent(main)
  assert.deepEqual([message().status, messages.length, errors.mock.callCount()], ['sending', 1, 1])
  Object.assign(main, { commit })
  await sent(main)
  assert.deepEqual([message().status, messages.length], ['accepted', 1])
})

test('nothing goes out where it may not', async t => {
  const cases: [what: string, change: (records: BusinessRecords, main: FakeMain) => unknown][] = [
    ['no password', ({ smtp }) => (smtp.password = '')],
    ['offline', ({ preferences }) => (preferences.offline = true)],
    ['paused', ({ email }) => (email.paused = true)],
  ]
  for (const [what, change] of cases) {
    const { main, messages, message } = await desk(t)
    const records = structuredClone(main.records)
    change(records, main)
    main.login({ records })
    await sent(main)
    assert.deepEqual([message().status, messages.length], ['queued', 0], what)
  }
  const { main, messages } = await desk(t)
  main.login({ user: user('Accountant') })
  await sent(main)
  main.login({ user: user() })
  main.writeRefusal = new Error('Archived')
  await sent(main)
  assert.equal(messages.length, 0)
})

test('a wrong password stops the queue before all others meet it', async t => {
  const { main, message } = await desk(t, { onAuth: (_, __, done) => done(new Error('Wrong password')) })
  await sent(main)
  const { status, safeRetry, providerError } = message()
  assert.deepEqual([status, safeRetry, providerError?.code, main.records.email.paused], ['failed', true, 'AUTH', true])
})

test('a letter of a company leaves once its other computers know of it, and only if nothing has come in between', async t => {
  let tell: ((isKnown: boolean) => void) | undefined
  const claimLetter = async () => {
    assert.equal(tell, undefined, 'one at a time')
    return new Promise<boolean>(resolve => (tell = resolve))
  }
  const { main, messages, message } = await desk(t, {}, records => void (records.cloud114 = { company: 'c1' }), { claimLetter })
  async function answer(isKnown: boolean, meanwhile = () => {}) {
    // The next time comes before there is an answer.
    await sent(main)
    await sent(main)
    meanwhile()
    tell?.(isKnown)
    tell = undefined
    for (let turns = 0; turns < 5; turns++) await nextTurn()
    while (!main.idle()) await nextTurn()
    return [messages.length, message().status]
  }
  assert.deepEqual(await answer(false), [0, 'queued'])
  const { records } = main
  const closes = () => {
    main.lock()
    main.login({ records })
  }
  assert.deepEqual(await answer(true, closes), [0, 'queued'])
  const exits = () => void main.exit().then(() => main.login({ records }))
  assert.deepEqual(await answer(true, exits), [0, 'queued'])
  assert.deepEqual(await answer(true), [1, 'accepted'])
})
