import type { Guard } from '../records/rules.ts'
import { isMembers } from '../records/helpers.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { codedRefusal } from '../shared/refusal.ts'
import { measure, project } from './snapshot.ts'
import type { SyncPosition } from './sync-types.ts'

/** What was sent to the service with an invoice that still waits for its number. */
function waiting({ sync99 }: BusinessRecords) {
  const { pending } = (sync99 ?? {}) as Partial<SyncPosition>
  return isMembers(pending) && pending.applyOnReceipt === true ? pending : undefined
}

export const awaitsNumber = (records: BusinessRecords): boolean => waiting(records) !== undefined

export const pendingNumber = () =>
  codedRefusal(
    'SYNC_ISSUE_PENDING',
    'Invoice issue is awaiting server confirmation. The draft is kept. Reconnect and synchronise before editing it or trying again.',
  )

/** While the service hasn't confirmed the number of an invoice, the records that go with it stay as they were sent. */
export const guard: Guard = (before, after, { cloud = false }) => {
  const sent = cloud ? undefined : waiting(before)
  if (sent && measure(project(after), false).digest !== sent.sourceDigest) throw pendingNumber()
}
