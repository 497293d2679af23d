import { actor } from '../request.ts'
import { now } from '../shared/business-date.ts'
import type { AuditEntry, BusinessRecords } from '../shared/records.ts'
import { digest } from './digest.ts'
import { id } from './helpers.ts'

export interface EntryDetails {
  /** The kind of record that it is about, and which one. Without them it is about the business. */
  entityType?: string
  entityId?: string
  reason?: string
  source?: string
  [detail: string]: unknown
  // Never a caller's to say
  actor?: never
  sequence?: never
  previousHash?: never
  hash?: never
}

/**
 * Adds an entry to the activity log. Each entry's hash covers the one before it, so the log can't be changed unnoticed;
 * the details are kept as they are, so hand in nothing that changes later.
 */
export function append(records: BusinessRecords, action: string, details: EntryDetails = {}): AuditEntry {
  const activity = (records.activity ??= [])
  const [last] = activity
  const entry = {
    id: id(),
    at: now().toISOString(),
    action: action.slice(0, 2000),
    actor: actor(),
    entityType: 'business',
    entityId: records.installationId || 'local',
    reason: '',
    source: records.travelContext ? 'usb-travel' : 'desktop',
    ...details,
    sequence: (last?.sequence ?? 0) + 1,
    previousHash: last?.hash ?? null,
  } as Omit<AuditEntry, 'hash'>
  const sealed = { ...entry, hash: digest(entry) } as AuditEntry
  activity.unshift(sealed)
  return sealed
}
