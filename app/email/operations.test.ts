import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fakeHost } from '../host/fake.ts'
import { fakeMain } from '../main/fake.ts'
import { draft } from '../main/sample.fake.ts'
import { join } from './join.ts'
import { mailServer } from './mail-server.fake.ts'
import { invoice, queued, sender } from '../main/mail-sample.fake.ts'

function desk(records = sender()) {
  const main = fakeMain({ records })
  const host = fakeHost()
  return { main, host, handlers: join(main, host) }
}

test('the user’s mail program gets a letter to the client, and the PDF is saved beside it', async () => {
  const records = sender()
  const [unreachable, cancelled] = [invoice(records), invoice(records)]
  unreachable.client.email = ''
  cancelled.archived = true
  const documents = [invoice(records), draft(records), unreachable, cancelled]
  const { main, host, handlers } = desk(records)
  const open = (i: number) => main.call(handlers, 'email-draft-open', documents[i]?.id)
  assert.equal(await open(0), false)

  for (const i of [0, 1]) {
    main.next('saveFile', { canceled: false, filePath: `/home/ann/${i}.pdf` })
    assert.equal(await open(i), true)
    assert.ok(main.files.has(`/home/ann/${i}.pdf`))
  }
  const [name, address] = host.calls.at(-2) ?? []
  assert.equal(name, 'openAddress')
  const link = new URL(String(address))
  assert.deepEqual(
    [link.protocol, link.pathname, link.searchParams.get('subject')],
    ['mailto:', 'ann@acme.example', 'Invoice INV-00003 from Hill Plumbing Ltd'],
  )
  await assert.rejects(open(2), /^Error: Add the recipient email/)
  await assert.rejects(open(3), /^Error: This document is cancelled or deleted/)
})

test('a long letter doesn’t break the link to the mail program', async () => {
  const records = sender()
  const { id } = invoice(records)
  records.email.templates = { invoice: { subject: 'Invoice', text: 'Größe und Menge & mehr\n'.repeat(300) } }
  const { main, host, handlers } = desk(records)
  main.next('saveFile', { canceled: false, filePath: '/home/ann/1.pdf' })
  await main.call(handlers, 'email-draft-open', id)
  const address = String(host.calls.at(-1)?.[1])
  assert.ok(address.length > 1700 && address.length < 1900)
  assert.match(new URL(address).searchParams.get('body') ?? '', /^(Größe und Menge & mehr(\r\n)?)+$/)
})

test('a test of the account says what is wrong, and a switch to Offline ends it', async t => {
  const { account, close } = await mailServer()
  t.after(close)
  const { main, handlers } = desk()
  const test = () => main.call(handlers, 'smtp-test')
  main.login({ records: sender({ ...account, host: 'localhost', port: 465, secure: true, from: '' }) })
  await assert.rejects(test(), /^Error: Enter one valid plain email address/)
  main.login({ records: sender({ ...account, password: '' }) })
  await assert.rejects(test(), /^Error: Save complete SMTP settings/)

  // The address is reserved for examples: nothing ever answers there.
  main.login({ records: sender({ ...account, host: '192.0.2.1', port: 465 }) })
  const running = test()
  await assert.rejects(test(), /^Error: SMTP connection test is already in progress\.$/)
  await Promise.all([assert.rejects(running, /^Error: SMTP connection test was cancelled/), main.setOffline(true)])
  await assert.rejects(test(), { code: 'SMTP_TEST_OFFLINE' })
})

test('settings, suppression list and disconnection take only what makes sense', async () => {
  const records = sender()
  const documents = [invoice(records)]
  queued(records, { ids: documents.map(({ id }) => id) })
  const { main, handlers } = desk(records)
  const email = () => main.records.email

  await main.call(handlers, 'email-settings-save', {
    intervalSeconds: '90',
    offsets: '14, −3 7;7',
    enabled: true,
    disabledClients: ['acme', 'gone'],
  })
  const { intervalSeconds, reminders } = email()
  assert.deepEqual([intervalSeconds, reminders], [90, { enabled: true, offsets: [-3, 7, 14], disabledClients: ['acme'] }])
  for (const wrong of [{ intervalSeconds: '14' }, { intervalSeconds: '' }, { offsets: '1.5' }, { offsets: 'soon' }, { offsets: '366' }]) {
    await assert.rejects(main.call(handlers, 'email-settings-save', wrong), /^Error: Enter /, JSON.stringify(wrong))
  }

  const suppress = (more: object) =>
    main.call(handlers, 'email-suppression-change', { address: 'ANN@acme.example', confirm: true, ...more })
  await assert.rejects(suppress({ confirm: false }), /^Error: Confirm/)
  await suppress({ reason: 'bounce' })
  await suppress({ reason: 'complaint' })
  assert.deepEqual([email().suppression.map(({ reason }) => reason), email().messages[0]?.status], [['complaint'], 'cancelled'])
  await suppress({ remove: true, address: 'ann@acme.example' })
  assert.deepEqual(email().suppression, [])

  await assert.rejects(main.call(handlers, 'smtp-disconnect', {}), /^Error: Confirm/)
  await main.call(handlers, 'smtp-disconnect', { confirm: true })
  assert.deepEqual([main.records.smtp.password, email().paused], ['', true])
  await assert.rejects(
    main.call(handlers, 'email-queue-action', { action: 'resume' }),
    /^Error: Connect Gmail or save SMTP settings first\.$/,
  )
})
