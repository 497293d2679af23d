import { now } from '../shared/business-date.ts'
import { waits } from '../shared/email.ts'
import type { BusinessDocument, BusinessRecords, EmailMessage, EmailSchedule } from '../shared/records.ts'
import type { Text } from '../shared/texts/index.ts'
import { release } from './claims.ts'

/** What stands in a message's log. It is stored in English, and the page shows it in the user's language. */
export type Event = Text

export const STARTED = 'Sending started' satisfies Event

const LOG_ENTRIES = 100

export function note(message: EmailMessage, event: Event, at = now()): void {
  message.log.push({ at: at.toISOString(), event })
  message.log.splice(0, message.log.length - LOG_ENTRIES)
}

/** Messages that say the same to the same person about a document: while one of them may have gone out, no other goes. */
export const sameScope = (one: EmailMessage, { kind, documentId }: Pick<EmailMessage, 'kind' | 'documentId'>) =>
  one.documentId === documentId && one.kind === kind

/** The provider has it, or may have it. */
export const awaitsOutcome = ({ status }: EmailMessage) => status === 'sending' || status === 'uncertain'

/** It hasn't gone out, and nobody but the user sends it again. */
export const isOpen = (message: EmailMessage) => waits(message) || message.status === 'failed'

export const documentOf = (records: BusinessRecords, { documentId }: EmailMessage): BusinessDocument | undefined =>
  records.documents.find(({ id }) => id === documentId)

/** The schedule that a message was queued for. */
export function scheduleOf(records: BusinessRecords, message: EmailMessage): EmailSchedule | undefined {
  const schedule = documentOf(records, message)?.emailSchedule
  return schedule?.queueId === message.id ? schedule : undefined
}

/** Takes a message back that hasn't gone out, together with its schedule. */
export function cancel(records: BusinessRecords, message: EmailMessage, event: Event, at = now()): void {
  message.status = 'cancelled'
  message.cancelledAt = at.toISOString()
  note(message, event, at)
  release(records, message)
  const schedule = scheduleOf(records, message)
  if (schedule) schedule.status = 'cancelled'
}
