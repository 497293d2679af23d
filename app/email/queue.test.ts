import assert from 'node:assert/strict'
import { test } from 'node:test'
import { rules } from '../main/record-modules.ts'
import { setDay } from '../main/sample.fake.ts'
import { payment } from '../records/payments/payments.ts'
import { droppedMessages, providerProblem } from '../shared/email.ts'
import type { BusinessDocument, BusinessRecords, EmailMessage } from '../shared/records.ts'
import { delivery } from './accounts.ts'
import { prepare } from './preview.ts'
import { action, cancelSchedule, confirm, finish, next, type Outcome, start } from './queue.ts'
import { needsRecovery, recover } from './recovery.ts'
import { first, invoice, queued, sender } from '../main/mail-sample.fake.ts'

const ACCEPTED: Outcome = { status: 'accepted', provider: 'smtp', providerMessageId: '4F2A' }
const REFUSED: Outcome = { status: 'failed', error: { code: 'REJECTED', command: 'RCPT TO', responseCode: 550 } }
const UNKNOWN: Outcome = { status: 'uncertain', error: null }
const actor = { userId: 'owner', role: 'Owner' } as const

const pay = (records: BusinessRecords, { id }: BusinessDocument, amount: number) =>
  payment(records, id, { amount, date: '2026-10-15', method: 'Cash', note: '' })

/** Sends what is due next. */
function send(records: BusinessRecords, outcome: Outcome) {
  records.email.lastAttemptAt = null
  const due = next(records)
  const started = due && start(records, due.id)
  if (started) finish(records, started.id, outcome)
  return started
}

test('a reviewed invoice goes out once, whoever clicks how often', () => {
  const records = sender()
  records.email.paused = false
  const document = invoice(records)
  const input = { ids: [document.id] }
  const { hash, items } = prepare(records, input, delivery(records))
  assert.deepEqual(
    items.map(({ recipient, subject, attachment, total }) => [recipient, subject, attachment, total]),
    [['ann@acme.example', 'Invoice INV-00001 from Hill Plumbing Ltd', 'INV-00001.pdf', 10_000]],
  )
  const click = () => confirm(records, { ...input, hash, confirm: true }, delivery(records), actor)
  click()
  assert.throws(click, /^Error: Preview changed\./)
  assert.equal(next(records), undefined, 'the user has the last word')

  action(records, { action: 'resume' }, delivery(records))
  const message = send(records, ACCEPTED)!
  const { sentAt, sentProvider, messageId } = document
  assert.deepEqual([sentAt, sentProvider, messageId], [message.acceptedAt, 'smtp', '4F2A'])
  assert.throws(click, /^Error: Preview changed\./)
  assert.throws(() => start(records, message.id), /^Error: Message is not queued\.$/)
  assert.equal(send(records, ACCEPTED), undefined)
  rules.validate(records)
})

test('what no longer says what the user has seen doesn’t go out, and is told where somebody still waits for it', () => {
  const told: string[] = []
  const changes: [what: string, change: (records: BusinessRecords, document: BusinessDocument) => unknown][] = [
    ['paid in part', (records, document) => pay(records, document, 5)],
    ['cancelled', (_, document) => (document.archived = true)],
    ['deleted', (_, document) => (document.deletedAt = '2026-10-15T12:00:00.000Z')],
    ['another address', (_, document) => (document.client.email = 'bob@acme.example')],
    ['other words', (_, document) => (first(document.lines).description = 'Other work')],
    ['gone', records => (records.documents = [])],
    [
      'taken to the client by hand',
      (records, { id }) => {
        setDay('2026-10-15T12:01Z')
        rules.apply(records, 'mark-sent', { id, confirm: true, reason: 'Post' })
      },
    ],
    ['returned', ({ email }) => email.suppression.push({ id: '1', address: 'Ann@Acme.example', reason: 'bounce', note: '', at: '' })],
  ]
  for (const [what, change] of changes) {
    const records = sender()
    const document = invoice(records)
    const [message] = queued(records, { ids: [document.id] })
    change(records, document)
    assert.equal(send(records, ACCEPTED), undefined, what)
    assert.equal(message?.status, 'cancelled', what)
    if (droppedMessages(records).length) told.push(what)
  }
  assert.deepEqual(told, ['paid in part', 'another address', 'other words'])
})

test('after an unknown outcome nothing goes out again before somebody has asked the provider', () => {
  const records = sender()
  const [document, other] = [invoice(records), invoice(records)]
  const message = first(queued(records, { ids: [document.id] }))
  send(records, UNKNOWN)
  const { id, log } = message
  assert.match(log.at(-1)!.event, /Check the provider before sending again\.$/)
  assert.throws(() => queued(records, { ids: [document.id] }), /^Error: Check the existing message outcome/)
  for (const wrong of ['retry', 'cancel']) assert.throws(() => action(records, { id, action: wrong }, delivery(records)), /not safe/)
  queued(records, { ids: [document.id, other.id] })
  assert.equal(send(records, ACCEPTED)?.documentId, other.id, 'other invoices aren’t held up')

  const resolve = (outcome: string, confirm = true) => action(records, { id, action: 'resolve', outcome, confirm }, delivery(records))
  assert.throws(() => resolve('not-sent', false), /^Error: Confirm that you checked/)
  resolve('not-sent')
  action(records, { id, action: 'retry' }, delivery(records))
  assert.equal(send(records, UNKNOWN)?.id, id)
  resolve('accepted')
  assert.equal(document.manualSentAt, message.resolvedAt)
  assert.equal(send(records, ACCEPTED), undefined)
})

test('a refused message can be sent again, unless the invoice has changed', () => {
  const records = sender()
  const document = invoice(records)
  const message = first(queued(records, { ids: [document.id] }))
  const { id } = message
  send(records, REFUSED)
  assert.equal(send(records, ACCEPTED), undefined, 'never by itself')
  action(records, { id, action: 'retry' }, delivery(records))
  send(records, REFUSED)
  assert.equal(message.attempts, 2)
  const { smtp } = records
  const retry = () => action(records, { id, action: 'retry' }, delivery(records))
  records.smtp = { ...smtp, host: 'mail.other.example' }
  assert.throws(retry, /^Error: Preview changed\./, 'it would only be cancelled later')
  records.smtp = smtp
  pay(records, document, 5)
  assert.throws(retry, /^Error: Preview changed\./)
  action(records, { id, action: 'cancel' }, delivery(records))
  assert.equal(message.status, 'cancelled')
})

test('whoever retries a letter after taking the invoice to the client wants both; one taken there after the retry stays here', () => {
  const records = sender()
  const { id: documentId } = invoice(records)
  const { id, log } = first(queued(records, { ids: [documentId] }))
  const takeBy = (time: string) => {
    setDay(`2026-10-15T${time}Z`)
    rules.apply(records, 'mark-sent', { id: documentId, confirm: true, reason: 'Post' })
  }
  const retryAt = (time: string) => {
    setDay(`2026-10-15T${time}Z`)
    action(records, { id, action: 'retry' }, delivery(records))
  }
  send(records, REFUSED)
  takeBy('12:01')
  retryAt('12:02')
  assert.equal(send(records, REFUSED)?.id, id)
  retryAt('12:03')
  takeBy('12:04')
  assert.equal(send(records, ACCEPTED), undefined)
  assert.equal(log.at(-1)?.event, 'Sent manually')
})

test('messages keep their distance, also when the clock was wrong', () => {
  const records = sender()
  queued(records, { ids: [invoice(records).id, invoice(records).id, invoice(records).id], when: '2026-10-15T14:00' })
  const due = (time: string) => {
    setDay(`2026-10-15T${time}Z`)
    const message = next(records)
    return message && Boolean(start(records, message.id))
  }
  // 14:00 in London is 13:00 UTC.
  const times = ['12:59:59', '13:00:00', '13:00:59', '13:01:00', '13:00:30']
  assert.deepEqual(times.map(due), [undefined, true, undefined, true, true])
})

test('of several reminders only the last one goes out, and none after the invoice was paid', () => {
  const records = sender()
  const document = invoice(records)
  const remind = (day: string) => {
    setDay(day)
    return queued(records, { ids: [document.id], kind: 'reminder' })[0]?.offset
  }
  assert.throws(() => remind('2026-10-27'), /^Error: No reminder is due/)
  assert.deepEqual([remind('2026-10-28'), remind('2026-11-07')], [-3, 7])
  assert.equal(send(records, ACCEPTED)?.offset, 7)
  assert.deepEqual(
    records.email.messages.map(({ status }) => status),
    ['cancelled', 'accepted'],
  )
  assert.equal(document.sentAt, undefined, 'a reminder isn’t the invoice')
  assert.throws(() => remind('2026-11-13'), /^Error: No reminder is due/)
  assert.equal(remind('2026-11-14'), 14)
  pay(records, document, 100)
  assert.equal(send(records, ACCEPTED), undefined)
  assert.throws(() => remind('2026-12-01'), /^Error: This invoice has nothing left to pay\.$/)
})

test('a refusal for the moment is not told as a wrong address', () => {
  const problem = (responseCode: number) => providerProblem({ code: 'REJECTED', command: 'RCPT TO', responseCode }).slice(0, 31)
  assert.deepEqual([problem(550), problem(452)], ['The mail server refused this ad', 'The mail server can’t take this'])
})

test('an invoice waits for its time, and its schedule tells what became of it', () => {
  const records = sender()
  const document = invoice(records)
  const plan = (when: string, more = {}) => {
    const { hash } = prepare(records, { ids: [document.id], when, scheduled: true }, delivery(records))
    rules.apply(records, 'schedule', { id: document.id, when, confirm: true, previewHash: hash, ...more })
    records.email.paused = false
    return document.emailSchedule!.status
  }
  assert.throws(() => plan('2026-10-15T12:00'), /^Error: Choose a future send time\.$/)
  assert.throws(() => plan('2026-10-16T09:00', { confirm: false }), /^Error: Confirm scheduled sending\.$/)
  assert.throws(() => plan('2026-10-16T09:00', { subjectOverride: 'Other' }), /^Error: Preview changed\./)
  assert.equal(plan('2026-10-16T09:00'), 'pending')
  assert.equal(send(records, ACCEPTED), undefined)
  cancelSchedule(records, document.id)
  assert.equal(document.emailSchedule?.status, 'cancelled')

  plan('2026-10-16T09:00')
  setDay('2026-10-16')
  send(records, REFUSED)
  assert.deepEqual(
    [document.emailSchedule?.status, document.emailSchedule?.error?.slice(0, 36)],
    ['failed', 'The mail server refused this address'],
  )
  plan('2026-10-17T09:00')
  setDay('2026-10-17')
  const message = start(records, next(records)!.id)!
  pay(records, document, 5)
  finish(records, message.id, ACCEPTED)
  assert.equal(document.emailSchedule?.status, 'needs-review', 'the client has an earlier version')
  assert.equal(document.sentAt, undefined)

  plan('2026-10-18T09:00')
  setDay('2026-10-18')
  send(records, UNKNOWN)
  assert.throws(() => plan('2026-10-19T09:00'), /^Error: Check the existing message outcome with the provider before scheduling again/)
  assert.throws(() => cancelSchedule(records, document.id), /^Error: Check the provider/)
})

test('after a crash or from an older copy nothing that may have gone out goes out again', () => {
  const statuses = ['queued', 'sending', 'retry-scheduled', 'failed', 'uncertain', 'accepted', 'cancelled'] as const
  const records = () => {
    const business = sender()
    queued(business, { ids: statuses.map(() => invoice(business).id) }).forEach((message, i) => {
      message.status = statuses[i] ?? 'queued'
    })
    return business
  }
  const after = ({ email }: BusinessRecords) => email.messages.map(({ status }) => status)

  // The retry was queued by a version that didn't know whether the provider had refused the message.
  const crashed = records()
  assert.ok(needsRecovery(crashed))
  recover(crashed)
  assert.deepEqual(after(crashed), ['queued', 'uncertain', 'uncertain', 'failed', 'uncertain', 'accepted', 'cancelled'])
  assert.equal(needsRecovery(crashed), false)

  const older = records()
  const { emailSchedule } = Object.assign(first(older.documents), {
    emailSchedule: { when: '2026-10-16T09:00:00.000Z', status: 'pending' },
  })
  rules.restored(older)
  assert.deepEqual(after(older), [...Array<EmailMessage['status']>(5).fill('uncertain'), 'accepted', 'cancelled'])
  assert.deepEqual([older.email.paused, emailSchedule.status], [true, 'uncertain'])
  older.email.paused = false
  assert.equal(next(older), undefined)
})

test('what can’t go out is told with its reason, and the rest can', () => {
  const records = sender()
  const [good, incomplete, unreachable, cancelled] = [invoice(records), invoice(records), invoice(records), invoice(records)]
  incomplete.client.address = ''
  unreachable.client.email = 'ann@acme.example, bob@acme.example'
  cancelled.archived = true
  const draft = { ...invoice(records), id: 'draft', issued: false }
  records.documents.push(draft)
  const { items, excluded } = prepare(records, { ids: [...records.documents.map(({ id }) => id), 'gone'] }, delivery(records))
  assert.deepEqual(
    items.map(({ id }) => id),
    [good.id, records.documents.at(-2)?.id],
  )
  assert.deepEqual(
    excluded.map(({ reason }) => reason.error.split('. ')[0]),
    [
      'This invoice lacks required details',
      'Add the recipient email to send by email',
      'This document is cancelled or deleted',
      'Issue the document first.',
      'Document not found.',
    ],
  )
  assert.throws(() => prepare(records, { ids: [incomplete.id] }, delivery(records)), { code: 'INVOICE_DETAILS_REQUIRED' })
  const none = { ids: [unreachable.id, cancelled.id] }
  const { hash } = prepare(records, none, delivery(records))
  assert.throws(
    () => confirm(records, { ...none, hash, confirm: true }, delivery(records), actor),
    /^Error: No selected document can be emailed/,
  )
  for (const ids of [[], [good.id, good.id], Array.from({ length: 101 }, (_, i) => `${i}`)]) {
    assert.throws(() => prepare(records, { ids }, delivery(records)), /^Error: Choose 1 to 100 documents\.$/)
  }
})
