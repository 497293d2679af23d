import { append } from '../records/activity/chain.ts'
import { text } from '../records/helpers.ts'
import { applying } from '../records/rules.ts'
import { actor } from '../request.ts'
import type { Fields, FormInput } from '../shared/operations/actions.ts'
import type { BusinessRecords, EmailDelivery } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { delivery, isReady } from './accounts.ts'
import { cancelSchedule, schedule as queueSchedule } from './queue.ts'
import { smtp } from './smtp-settings.ts'

export { afterRestore as restored } from './recovery.ts'
export { validate } from './validate.ts'

/** A new business sends nothing until somebody starts its queue. */
export function initialize(records: BusinessRecords) {
  return (records.email ??= {
    version: 1,
    paused: true,
    intervalSeconds: 60,
    lastAttemptAt: null,
    messages: [],
    suppression: [],
    reminders: { enabled: false, offsets: [-3, 0, 7, 14, 30], disabledClients: [] },
  })
}

export const apply = applying({ smtp, schedule, 'schedule-cancel': unschedule })

function schedule(records: BusinessRecords, input: FormInput) {
  const through = input['through'] as EmailDelivery | undefined
  if (!through && !isReady(records)) throw refusal('Add SMTP settings first.')
  queueSchedule(records, input, through ?? delivery(records), actor())
  append(records, 'Saved schedule')
}

function unschedule(records: BusinessRecords, input: Fields<'id'>) {
  cancelSchedule(records, text(input.id))
  append(records, 'Saved schedule-cancel')
}
