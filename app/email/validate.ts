import { isDigest, isList, isMissing, isNew, isOneOf, isText, isTime, isWhole, type Unchecked } from '../records/values.ts'
import { valid } from '../shared/email-address.ts'
import type { BusinessRecords, Email, EmailMessage, ProviderError, SuppressedAddress } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { MOST_MESSAGES } from './queue.ts'
import { isOffset, MOST_OFFSETS, MOST_SUPPRESSED, SECONDS } from './settings.ts'
import * as templates from './templates.ts'

const STATUSES = ['queued', 'sending', 'accepted', 'failed', 'retry-scheduled', 'uncertain', 'cancelled'] satisfies EmailMessage['status'][]

/** Documents may be gone that messages tell of. */
export function validate(records: BusinessRecords): void {
  templates.validate(records)
  const { email } = records
  if (!isConfiguration(email)) throw refusal('Invalid email configuration.')
  const ids = new Set<unknown>()
  for (const message of email.messages) {
    if (!isMessage(message) || !isNew(message.id, ids)) throw refusal('Invalid email message.')
    if (!isProviderError(message.providerError)) throw refusal('Invalid provider error.')
  }
  const entries = new Set<unknown>()
  const isEntry = (entry: Unchecked<SuppressedAddress>) => isNew(entry?.id, entries) && valid(entry?.address) && isText(entry.note, 200)
  if (!email.suppression.every(isEntry)) throw refusal('Invalid suppression entry.')
}

function isConfiguration({ version, paused, intervalSeconds, lastAttemptAt, messages, suppression, reminders }: Email): boolean {
  const { enabled, offsets, disabledClients }: Unchecked<Email['reminders']> & object = reminders ?? {}
  return (
    version === 1 &&
    typeof paused === 'boolean' &&
    isWhole(intervalSeconds, ...SECONDS) &&
    (isMissing(lastAttemptAt) || isTime(lastAttemptAt)) &&
    isList(messages, MOST_MESSAGES) &&
    isList(suppression, MOST_SUPPRESSED) &&
    typeof enabled === 'boolean' &&
    isList(offsets, MOST_OFFSETS) &&
    offsets.every(isOffset) &&
    isList(disabledClients)
  )
}

const isMessage = (message: Unchecked<EmailMessage>) =>
  isOneOf(['document', 'reminder'], message?.kind) &&
  isOneOf(STATUSES, message?.status) &&
  isText(message?.recipient, 254) &&
  isTime(message.notBefore) &&
  isWhole(message.attempts) &&
  isText(message.subject, templates.SUBJECT) &&
  !/[\r\n]/.test(message.subject) &&
  isText(message.text, templates.TEXT) &&
  isDigest(message.fingerprint) &&
  isList(message.log, 100) &&
  (isMissing(message.offset) || isOffset(message.offset))

const isProviderError = (error: Unchecked<ProviderError>) =>
  isMissing(error) ||
  (/^\w{0,100}$/.test(String(error?.code)) &&
    isText(error?.command, 40) &&
    (error.responseCode === null || isWhole(error.responseCode, 400, 599)))
