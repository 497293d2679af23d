import type { Check, Restored } from '../records/rules.ts'
import type { BusinessRecords } from '../shared/records.ts'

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

export const validate: Check = () => {}

/** Messages may have gone out since this copy was made. */
export const restored: Restored = () => {}

export { apply } from './smtp-settings.ts'
