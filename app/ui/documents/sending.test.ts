import assert from 'node:assert/strict'
import { after, before, test } from 'node:test'
import { setClock } from '../../shared/business-date.ts'
import { dayAndTime } from '../../shared/dates.ts'
import { source } from '../../shared/markup.ts'
import type { EmailMessage } from '../../shared/records.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import { emptyRecords, sampleClient, sampleDocument } from '../sample.fake.ts'
import { translator } from '../common/translator.ts'
import { sending } from './sending.ts'

before(() => setClock(() => Date.parse('2026-10-15T12:00:00Z')))
after(() => setClock())

const AT = '2026-10-14T09:00:00.000Z'
const message = (more: Partial<EmailMessage>): EmailMessage => ({
  id: 'm',
  kind: 'document',
  documentId: 'INV-1',
  status: 'accepted',
  notBefore: AT,
  attempts: 1,
  subject: '',
  text: '',
  fingerprint: '',
  log: [],
  recipient: '',
  ...more,
})

test('the list tells how each document went to its client', () => {
  const ux = { T: translator(() => 'en'), dayAndTime: (at: string) => dayAndTime('en', at) }
  const sent = { sentAt: AT, messageId: 'reminder-1' }
  const reminder = message({ kind: 'reminder', acceptedAt: AT, messageId: 'reminder-1' })
  const planned = (status: 'pending' | 'uncertain') => ({ emailSchedule: { when: AT, status } })
  const cases: [document: Partial<VisibleDocument>, messages: EmailMessage[], expected: RegExp][] = [
    [{}, [], /amber">Not sent</],
    [{ issued: false, ...sent }, [], /neutral" .*>Draft</],
    [{ manualSentAt: AT }, [], /green" title="14\u00a0Oct\u00a02026, 10:00">Sent manually</],
    [{ ...sent, sentProvider: 'gmail' }, [], />Gmail accepted</],
    [sent, [], />SMTP accepted</],
    [sent, [message({ status: 'failed' })], /red" .*>Failed</],
    [{}, [message({ status: 'queued' })], />Queued</],
    [{}, [message({ status: 'queued', notBefore: '2026-10-16T09:00:00.000Z' })], />Scheduled</],
    [{}, [message({ status: 'failed' }), message({ status: 'cancelled' })], />Cancelled</],
    [planned('pending'), [], />Scheduled</],
    [planned('uncertain'), [], /red" .*>Check sending result</],
    // A payment reminder is no sending of the invoice itself.
    [sent, [reminder], />Not sent</],
    [sent, [message({}), reminder], />Check sending result</],
    [{ manualSentAt: AT }, [message({ kind: 'reminder', resolvedAt: AT })], />Not sent</],
  ]
  for (const [more, messages, expected] of cases) {
    const document = { ...sampleDocument('INV-1', sampleClient('Acme Ltd'), '2026-10-01', 12000), ...more }
    const { email } = emptyRecords()
    assert.match(source(sending(email && { ...email, messages })(ux, document)), expected)
  }
})
