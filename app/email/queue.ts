// The queue in the records: what was confirmed, what may go out next, and what has become of it. Three promises:
// 1. Nothing is queued that the user hasn't seen: `confirm` and `schedule` take the hash of the preview.
// 2. A message is marked as being sent, and saved so, before the provider gets it: `start`. Whatever ends the program from
//    there on leaves a message whose outcome is unknown, and such a one is never sent again by the program.
// 3. At that moment it still says what the invoice says.

import { isDeepStrictEqual } from 'node:util'
import { fields, id as newId, text } from '../records/helpers.ts'
import { instant, now } from '../shared/business-date.ts'
import { isDropped, providerProblem, waits } from '../shared/email.ts'
import { assert as assertAddress } from '../shared/email-address.ts'
import type {
  Actor,
  BusinessDocument,
  BusinessRecords,
  EmailDelivery,
  EmailMessage,
  EmailSchedule,
  EmailScheduleStatus,
  ProviderError,
} from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { isOwed } from '../shared/reminders.ts'
import type { Text } from '../shared/texts/index.ts'
import { claimOn, isTaken, release } from './claims.ts'
import { awaitsOutcome, cancel, documentOf, type Event, isOpen, note, sameScope, scheduleOf, STARTED } from './messages.ts'
import { fingerprint, isSuppressed, type Prepared, prepare } from './preview.ts'

export const MOST_MESSAGES = 10_000
const YEAR = 365 * 86_400_000

const stale = () => refusal('Preview changed. Review recipients, sender and amounts again before confirming.')

// ---- Into the queue

/** Makes room for new messages: those whose story ended more than a year ago go first. */
function makeRoom({ email }: BusinessRecords, wanted: number, at: Date) {
  let excess = email.messages.length + wanted - MOST_MESSAGES
  if (excess <= 0) return
  email.messages = email.messages.filter(({ status, createdAt, notBefore }) => {
    const isOver = status === 'accepted' || status === 'cancelled'
    return !(excess > 0 && isOver && at.getTime() - Date.parse(createdAt ?? notBefore) > YEAR && excess--)
  })
  if (excess > 0) throw refusal('The email log is full. Export a backup and contact support.')
}

/** Queues what was prepared. The queue pauses, so that the user has the last word. */
export function add(records: BusinessRecords, { items, kind, when, through }: Prepared, actor: Actor): EmailMessage[] {
  const at = now()
  makeRoom(records, items.length, at)
  const added = items.map(({ id: documentId, recipient, subject, text, fingerprint, offset }) => {
    for (const earlier of records.email.messages) {
      const isSame = sameScope(earlier, { kind, documentId }) && (kind === 'document' || earlier.offset === offset)
      if (isSame && isOpen(earlier)) cancel(records, earlier, 'Replaced by a newer message', at)
    }
    const known = claimOn(records, { kind, documentId })
    const message: EmailMessage = {
      id: newId(),
      kind,
      documentId,
      status: 'queued',
      notBefore: when ?? at.toISOString(),
      attempts: 0,
      subject,
      text,
      fingerprint,
      log: [],
      recipient,
      delivery: through,
      ...(offset !== null && { offset }),
      createdAt: at.toISOString(),
      createdBy: actor.userId,
      ...(known && { after: known.id }),
    }
    note(message, 'Queued', at)
    return message
  })
  records.email.messages.push(...added)
  records.email.paused = true
  return added
}

/** Queues the reviewed messages, if they are still what the user has seen. Answers how many. */
export function confirm(records: BusinessRecords, input: unknown, through: EmailDelivery, actor: Actor): number {
  const { confirm, hash } = fields(input)
  if (confirm !== true) throw refusal('Confirm every recipient before queuing.')
  const preview = prepare(records, input, through)
  if (preview.items.length === 0) throw refusal('No selected document can be emailed. Review the reasons.')
  if (preview.hash !== hash) throw stale()
  return add(records, preview, actor).length
}

/** Queues one document for a time to come. */
export function schedule(records: BusinessRecords, input: unknown, through: EmailDelivery, actor: Actor): EmailMessage {
  const { id, when: time, confirm, previewHash, subjectOverride } = fields(input)
  if (confirm !== true) throw refusal('Confirm scheduled sending.')
  const when = instant(time)
  if (Date.parse(when) <= now().getTime()) throw refusal('Choose a future send time.')
  const documentId = text(id)
  const subjects = { [documentId]: subjectOverride }
  const preview = prepare(records, { ids: [documentId], when, scheduled: true, subjects }, through)
  if (preview.hash !== previewHash) throw stale()
  if (records.email.messages.some(message => sameScope(message, { kind: 'document', documentId }) && awaitsOutcome(message))) {
    throw refusal('Check the existing message outcome with the provider before scheduling again.')
  }
  const message = add(records, preview, actor)[0]!
  const { recipient, fingerprint, id: queueId } = message
  documentOf(records, message)!.emailSchedule = scheduleRecord({ when, status: 'pending', recipient, fingerprint, queueId })
  return message
}

const scheduleRecord = ({ when, status, recipient, fingerprint, queueId }: Required<Planned>, error = ''): EmailSchedule => ({
  version: 2,
  when,
  status,
  recipient,
  fingerprint,
  queueId,
  timezone: 'Europe/London',
  error,
  attempts: 0,
})
type Planned = Pick<EmailSchedule, 'when' | 'status' | 'recipient' | 'fingerprint' | 'queueId'>

export function cancelSchedule(records: BusinessRecords, documentId: string): void {
  const schedule = records.documents.find(({ id }) => id === documentId)?.emailSchedule
  if (!schedule) return
  const message = records.email.messages.find(({ id }) => id === schedule.queueId)
  if (message && awaitsOutcome(message)) throw refusal('Check the provider before resolving an in-progress or uncertain message.')
  if (message && isOpen(message)) cancel(records, message, 'Cancelled by user')
  if (schedule.status !== 'sent') schedule.status = 'cancelled'
}

// ---- Out of the queue

/** The message that may go out now. */
export function next(
  { email }: BusinessRecords,
  at = now(),
  mayGo: (message: EmailMessage) => boolean = () => true,
): EmailMessage | undefined {
  const { paused, lastAttemptAt, intervalSeconds, messages } = email
  if (paused) return undefined
  // A time to come was stamped by a clock that was wrong.
  const since = lastAttemptAt ? at.getTime() - Date.parse(lastAttemptAt) : Infinity
  if (since >= 0 && since < intervalSeconds * 1000) return undefined
  const blocked = messages.filter(awaitsOutcome)
  const due = messages.filter(
    message =>
      waits(message) &&
      Date.parse(message.notBefore) <= at.getTime() &&
      !blocked.some(other => sameScope(other, message)) &&
      mayGo(message),
  )
  const [first] = due
  if (first?.kind !== 'reminder') return first
  // Only the last of several reminders still makes sense.
  return due.filter(message => sameScope(message, first)).reduce((last, one) => ((one.offset ?? 0) >= (last.offset ?? 0) ? one : last))
}

const isUnchanged = ({ kind, fingerprint: confirmed, recipient }: EmailMessage, document: BusinessDocument | undefined) =>
  document !== undefined &&
  !document.deletedAt &&
  !document.purgedAt &&
  document.client.email.trim() === recipient &&
  fingerprint(document, kind, recipient) === confirmed

const RETRY = 'Retry requested' satisfies Event

/** When a person last wanted a message to go out. */
const askedFor = ({ log, createdAt = '' }: EmailMessage) => log.findLast(({ event }) => event === RETRY)?.at ?? createdAt

export const ELSEWHERE = 'Another computer of this company sends it.' satisfies Event

/** Why a message may not go out any more, though it was confirmed. */
export function hindrance(records: BusinessRecords, message: EmailMessage): Event | undefined {
  const document = documentOf(records, message)
  if (!document || !isUnchanged(message, document)) return 'Document changed'
  if (isSuppressed(records, message.recipient)) return 'This address is on the suppression list.'
  if (isTaken(records, message)) return ELSEWHERE
  if (message.kind === 'document') {
    // On another computer of the company.
    if (scheduleOf(records, message)?.status === 'cancelled') return 'Cancelled by user'
    // Somebody took it to the client while it waited here. Whoever asks for it after that wants both.
    return document.manualSentAt && document.manualSentAt > askedFor(message) ? 'Sent manually' : undefined
  }
  if (!isOwed(document)) return 'This invoice has nothing left to pay.'
  return records.email.reminders.disabledClients.includes(document.clientId) ? 'Reminders are disabled for this client.' : undefined
}

/** Marks a message as being sent. None: it was cancelled instead, since it no longer fits. */
export function start(records: BusinessRecords, id: string, at = now()): EmailMessage | undefined {
  const { email } = records
  const message = email.messages.find(message => message.id === id)
  if (!message || !waits(message) || (message.status === 'retry-scheduled' && message.safeRetry !== true)) {
    throw refusal('Message is not queued.')
  }
  const others = email.messages.filter(other => other !== message && sameScope(other, message))
  if (others.some(awaitsOutcome)) throw refusal('Check the previous message outcome first.')
  assertAddress(message.recipient)
  const reason = hindrance(records, message)
  if (reason) {
    cancel(records, message, reason, at)
    return undefined
  }
  if (message.kind === 'reminder') for (const other of others.filter(isOpen)) cancel(records, other, 'Replaced by a newer message', at)

  message.status = 'sending'
  message.attempts++
  message.safeRetry = false
  message.providerError = null
  message.messageId = messageId(message)
  note(message, STARTED, at)
  email.lastAttemptAt = at.toISOString()
  setSchedule(records, message, 'sending')
  return message
}

/** What a mailbox knows a message by: it stays at every attempt, so that one which got it twice can tell. The host exists nowhere. */
const messageId = ({ id }: EmailMessage) => `<${id}@mail.zrn-pane.invalid>`

function setSchedule(records: BusinessRecords, message: EmailMessage, status: EmailScheduleStatus, error = '') {
  const schedule = scheduleOf(records, message)
  if (schedule) Object.assign(schedule, { status, error })
}

export type Outcome =
  | { status: 'accepted'; provider: EmailDelivery['provider']; providerMessageId: string | null }
  /** Refused before the provider took it. */
  | { status: 'failed'; error: ProviderError }
  | { status: 'uncertain'; error: ProviderError | null }
  /** It never left: back into the queue, or out of it. */
  | { status: 'queued'; paused: boolean }
  | { status: 'cancelled'; reason: Event }

/** Refusals that say nothing about the account. */
const OF_ONE_MESSAGE: readonly string[] = ['REJECTED', 'GMAIL_MESSAGE_INVALID']

/** Records what has become of a message that was being sent. */
export function finish(records: BusinessRecords, id: string, outcome: Outcome, at = now()): void {
  const message = records.email.messages.find(message => message.id === id)
  // The provider may say yes after everybody has stopped waiting.
  const isLate = message?.status === 'uncertain' && outcome.status === 'accepted'
  if (!message || !(message.status === 'sending' || isLate)) return
  if (outcome.status === 'cancelled') {
    cancel(records, message, outcome.reason, at)
    return
  }
  message.status = outcome.status
  switch (outcome.status) {
    case 'accepted':
      message.acceptedAt = at.toISOString()
      message.providerMessageId = outcome.providerMessageId
      note(message, 'Accepted by provider', at)
      if (message.kind === 'document') noteSent(records, message, outcome.provider)
      cancelDuplicates(records, message, at)
      break
    case 'failed':
      message.safeRetry = true
      message.providerError = outcome.error
      // All others would meet the same wrong password.
      if (!OF_ONE_MESSAGE.includes(outcome.error.code)) records.email.paused = true
      note(
        message,
        outcome.error.code === 'DOCUMENT'
          ? 'The PDF could not be attached. Nothing was sent.'
          : 'Provider rejected the message before accepting it.',
        at,
      )
      setSchedule(records, message, 'failed', providerProblem(outcome.error))
      release(records, message)
      break
    case 'uncertain':
      message.safeRetry = false
      message.providerError = outcome.error
      note(message, 'Outcome uncertain. Check the provider before sending again.', at)
      setSchedule(records, message, 'uncertain')
      break
    case 'queued':
      message.attempts--
      records.email.paused ||= outcome.paused
      note(message, 'Queue paused before email submission.', at)
      setSchedule(records, message, 'pending')
      release(records, message)
  }
}

/** Notes on a document that its client has it; or that the client has a version which is no longer the present one. */
function noteSent(records: BusinessRecords, message: EmailMessage, sentProvider: string) {
  const document = documentOf(records, message)
  if (!document) return
  const { recipient, fingerprint, id: queueId, notBefore: when, acceptedAt, providerMessageId, messageId } = message
  if (isUnchanged(message, document)) {
    Object.assign(document, { sentAt: acceptedAt, sentProvider, messageId: providerMessageId ?? messageId })
    setSchedule(records, message, 'sent')
    return
  }
  const error = 'The provider accepted an earlier version. Review the document before sending again.' satisfies Text
  if (scheduleOf(records, message)) setSchedule(records, message, 'needs-review', error)
  else document.emailSchedule = scheduleRecord({ when, status: 'needs-review', recipient, fingerprint, queueId }, error)
}

function cancelDuplicates(records: BusinessRecords, message: EmailMessage, at: Date) {
  for (const other of records.email.messages) {
    if (other !== message && sameScope(other, message) && isOpen(other) && other.fingerprint === message.fingerprint) {
      cancel(records, other, 'Duplicate attempt cancelled after provider acceptance was confirmed.', at)
    }
  }
}

// ---- What the user does with it

const unsafe = () => refusal('This action is not safe for the message status.')

/** `through`: how messages go out now. None, if there is no account that sends. */
export function action(records: BusinessRecords, input: unknown, through: EmailDelivery | false): void {
  const { id, action, outcome, confirm } = fields(input)
  const { email } = records
  if (action === 'pause' || action === 'resume') {
    if (action === 'resume' && !through) throw refusal('Connect Gmail or save SMTP settings first.')
    email.paused = action === 'pause'
    return
  }
  const message = email.messages.find(message => message.id === id)
  if (!message) throw unsafe()
  if (action === 'cancel' && (isOpen(message) || isDropped(message))) return cancel(records, message, 'Cancelled by user')
  if (action === 'retry' && message.status === 'failed' && message.safeRetry) {
    const isSame = isUnchanged(message, documentOf(records, message)) && isDeepStrictEqual(message.delivery, through)
    if (!isSame || isTaken(records, message)) throw stale()
    message.status = 'retry-scheduled'
    message.notBefore = now().toISOString()
    note(message, RETRY)
    return setSchedule(records, message, 'pending')
  }
  if (action === 'resolve' && message.status === 'uncertain') return resolve(records, message, outcome, confirm)
  throw unsafe()
}

/** The user has asked the provider what became of a message. */
function resolve(records: BusinessRecords, message: EmailMessage, outcome: unknown, confirm: unknown) {
  if (confirm !== true) throw refusal('Confirm that you checked the provider.')
  if (outcome !== 'accepted' && outcome !== 'rejected' && outcome !== 'not-sent') throw unsafe()
  const at = now()
  message.resolvedAt = at.toISOString()
  if (outcome === 'accepted') {
    message.status = 'accepted'
    note(message, 'User confirmed acceptance', at)
    const document = documentOf(records, message)
    if (document && message.kind === 'document') document.manualSentAt = message.resolvedAt
    setSchedule(records, message, 'sent')
    cancelDuplicates(records, message, at)
  } else {
    message.status = 'failed'
    message.safeRetry = true
    note(message, outcome === 'rejected' ? 'User confirmed that the provider rejected it' : 'User confirmed that it was never sent', at)
    setSchedule(records, message, 'failed')
    release(records, message)
  }
}
