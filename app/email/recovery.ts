// After an interruption nobody knows what the provider has. What may have gone out is never sent again by the program.

import { waits } from '../shared/email.ts'
import type { BusinessRecords, EmailMessage, EmailSchedule } from '../shared/records.ts'
import { isClaimed } from './claims.ts'
import { type Event, isOpen, note, scheduleOf } from './messages.ts'

const MAY_BE_OUT = 'Restored backup may predate this send. Check the provider before sending again.' satisfies Event

/** Put back into the queue by an older version, which didn't know whether the provider had refused it. */
const isUnverifiedRetry = ({ status, safeRetry }: EmailMessage) => status === 'retry-scheduled' && safeRetry !== true

const isInterrupted = (message: EmailMessage) => message.status === 'sending' || isUnverifiedRetry(message)

/** In a company on several computers a letter may be on its way from another one: its message lies in that one's queue alone. */
const isOurs = ({ cloud114, email }: BusinessRecords, { queueId }: EmailSchedule) =>
  !cloud114 || email.messages.some(({ id }) => id === queueId)

/** Whether something was on its way when the program ended. Only while nothing is being sent. */
export const needsRecovery = (records: BusinessRecords): boolean =>
  records.email.messages.some(isInterrupted) ||
  records.documents.some(
    ({ emailSchedule: schedule }) =>
      (schedule?.status === 'sending' && isOurs(records, schedule)) || (schedule?.status === 'pending' && !schedule.queueId),
  )

function doubt(records: BusinessRecords, message: EmailMessage, event: Event) {
  message.status = 'uncertain'
  message.safeRetry = false
  note(message, event)
  const schedule = scheduleOf(records, message)
  if (schedule) schedule.status = 'uncertain'
}

/** What was on its way when the program ended becomes uncertain. */
export function recover(records: BusinessRecords): void {
  for (const message of records.email.messages.filter(isInterrupted)) {
    doubt(
      records,
      message,
      message.status === 'sending'
        ? 'App stopped during send; verify with provider before manually sending again.'
        : 'The earlier SMTP rejection was not verified. Check the provider before sending again.',
    )
  }
  for (const { emailSchedule: schedule } of records.documents) {
    if (schedule?.status === 'sending' && isOurs(records, schedule)) schedule.status = 'uncertain'
    if (schedule?.status === 'pending' && !schedule.queueId) {
      schedule.status = 'needs-review'
      schedule.error = 'Review this legacy schedule before sending; no confirmed content snapshot was stored.'
    }
  }
}

/**
 * The account service knows that a letter of this computer was about to leave, and the records here don't: they are from before, as on a
 * computer that was brought back from an image.
 */
export function afterForgottenClaims(before: BusinessRecords, records: BusinessRecords): void {
  for (const message of records.email.messages) {
    if (waits(message) && isClaimed(records, message) && !isClaimed(before, message)) doubt(records, message, MAY_BE_OUT)
  }
}

/** These records come from an older copy: whatever had not gone out by then may have gone out since. */
export function afterRestore(records: BusinessRecords): void {
  records.email.paused = true
  for (const message of records.email.messages) {
    if (isOpen(message) || message.status === 'sending') {
      doubt(records, message, MAY_BE_OUT)
    }
  }
  for (const { emailSchedule: schedule } of records.documents) {
    if (schedule?.status === 'pending' || schedule?.status === 'sending') schedule.status = 'uncertain'
  }
}
