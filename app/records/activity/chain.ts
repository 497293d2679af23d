import { randomUUID } from 'node:crypto'
import { actor } from '../../request.ts'
import type { LoggedAction } from '../../shared/activity-words.ts'
import { now } from '../../shared/business-date.ts'
import type { AuditEntry, BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { digest } from '../digest.ts'
import { freeze } from '../lasting.ts'
import { allEntries, endOfPacked, prove as proveAll } from './packed.ts'

/** What an entry tells beside its action. Members beyond the first four stand in the order given. */
export interface Details {
  entityType?: string
  entityId?: string
  reason?: string
  source?: string
  [detail: string]: unknown
  // These the log sets itself.
  id?: never
  at?: never
  action?: never
  actor?: never
  sequence?: never
  previousHash?: never
  hash?: never
}

/** Entries whose hash was found right. They are frozen, so they stay right: a copy of the records that shares them is checked at once. */
const proven = new WeakSet<AuditEntry>()

function prove(entry: AuditEntry): AuditEntry {
  if (!proven.has(entry)) freeze(entry)
  proven.add(entry)
  return entry
}

/** Makes content the entry that follows `previous`. */
function linked(content: object, previous: AuditEntry | undefined): AuditEntry {
  const entry = { ...content, sequence: (previous?.sequence ?? 0) + 1, previousHash: previous?.hash ?? null, hash: undefined }
  // What is hashed must be what the vault will hold, whatever the caller does with its objects later.
  const stored = JSON.parse(JSON.stringify(entry)) as AuditEntry
  stored.hash = digest(stored)
  return prove(stored)
}

/** Adds an entry to the activity log. The log is only ever added to. */
export function append(records: BusinessRecords, action: LoggedAction, details: Details = {}): AuditEntry {
  records.activity ??= []
  const content = {
    id: randomUUID(),
    at: now().toISOString(),
    action: action.slice(0, 2000),
    actor: actor(),
    entityType: 'business',
    entityId: records.installationId || 'local',
    reason: '',
    source: records.travelContext ? 'usb-travel' : 'desktop',
    ...details,
  }
  const entry = linked(content, records.activity[0])
  // Saved records may have the same list, and what is going on may still be refused.
  records.activity = [entry, ...records.activity]
  return entry
}

const TRANSFER_DETAILS = ['destination', 'sourcePath', 'entityType', 'entityId', 'format', 'count', 'outcome', 'scope']

/** Adds an entry for what left the program or came in: what it was and where to, never its content. */
export function transfer(records: BusinessRecords, action: LoggedAction, details: Details = {}): AuditEntry {
  const kept: Details = {}
  for (const name of TRANSFER_DETAILS) {
    const value = details[name]
    if (value !== undefined) kept[name] = typeof value === 'string' ? value.slice(0, 1200) : value
  }
  if (Array.isArray(details['records'])) {
    const short = (value?: string | number | null) => String(value ?? '').slice(0, 100)
    kept['records'] = details['records'].slice(0, 1000).map(record => ({ id: short(record?.id), number: short(record?.number) }))
  }
  return append(records, action, { ...kept, visibility: 'admins', outcome: kept['outcome'] ?? 'completed' })
}

/**
 * Throws unless every entry is as it was written and in its place. The entries are frozen from then on. Of packed ones only the
 * ends are looked at; `prove` does the rest.
 */
export function verify({ activity }: BusinessRecords): true {
  let previous: Pick<AuditEntry, 'sequence' | 'hash'> | undefined = endOfPacked(activity)
  for (const entry of activity.toReversed()) {
    const isNext = entry.sequence === (previous?.sequence ?? 0) + 1 && entry.previousHash === (previous?.hash ?? null)
    if (!isNext || !(proven.has(entry) || entry.hash === digest({ ...entry, hash: undefined }))) {
      throw refusal('Financial history verification failed. Restore a verified backup; records were not reset.')
    }
    previous = prove(entry)
  }
  return true
}

/** Chains the entries of records from before there was a chain. */
export function migrate(records: BusinessRecords) {
  if (records.auditVersion === 1) return
  const unknown = { userId: 'legacy-unknown', role: 'Unknown', placeholder: true }
  const defaults = { actor: unknown, entityType: 'legacy', entityId: '', reason: '', source: 'migration' }
  let previous: AuditEntry | undefined
  records.activity = records.activity
    .toReversed()
    .map(entry => {
      const missing = Object.entries(defaults).filter(([name]) => entry[name] === undefined)
      return (previous = linked({ ...entry, ...Object.fromEntries(missing) }, previous))
    })
    .toReversed()
  records.auditVersion = 1
}

/** Adds the entries of another copy of the records that this one lacks; with an anchor, only those that came after it. */
export function importVerified(records: BusinessRecords, other: BusinessRecords, anchor?: string | null, source = 'usb-travel') {
  for (const { activity } of [other, records]) proveAll(activity)
  verify(other)
  verify(records)
  // Copies of one business have their beginning in common, and a hash stands for all that came before.
  const own = new Map<string, string>()
  for (const { hash, id } of allEntries(records.activity)) own.set(hash, id)
  const entries: AuditEntry[] = []
  let isAnchored = false
  for (const entry of allEntries(other.activity)) {
    isAnchored = entry.hash === anchor
    if (isAnchored || (!anchor && own.has(entry.hash))) break
    entries.push(entry)
  }
  if (anchor && !isAnchored) throw refusal('History preparation anchor is missing.')
  const known = new Set(own.values())
  const importedAt = now().toISOString()
  for (const entry of entries.toReversed()) {
    if (known.has(entry.id)) continue
    const { sequence: _, previousHash: __, hash: originalHash, ...content } = entry
    records.activity.unshift(linked({ ...content, source, originalHash, importedAt }, records.activity[0]))
  }
  verify(records)
}
