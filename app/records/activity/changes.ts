import type { Kind } from '../../shared/activity-words.ts'
import type { BusinessRecords, User } from '../../shared/records.ts'
import { append } from './chain.ts'

/** What the log calls the records of each list. */
export const COLLECTIONS = {
  jobs: 'job',
  clients: 'client',
  workers: 'worker',
  services: 'service',
  recurring: 'recurring',
  occurrences: 'occurrence',
  periodLocks: 'period-lock',
  documents: 'document',
  expenses: 'expense',
  timesheets: 'worker-hours',
  workerPayments: 'worker-payment',
  leave: 'holiday',
  workEntries: 'canonical-work',
  imports: 'import',
  creditDrafts: 'credit-proposal',
  refundDrafts: 'refund-proposal',
} as const satisfies Record<string, Kind>

/** Never copied into the log, at whatever depth: private details, secrets, and what would only fill it up. */
const PRIVATE = new Set([
  'attachment',
  'photo',
  'documents',
  'password',
  'token',
  'recovery',
  'niNumber',
  'insuranceNumber',
  'address',
  'additionalAddress',
  'phone',
  'email',
  'smtp',
  'revisions',
  'financialAdjustments',
  'logo',
  'issuedSnapshot',
])

type Row = Record<string, unknown>

/** Adds an entry for each record that differs between the saved records and their changed copy. */
export function recordChanges(previous: BusinessRecords, next: BusinessRecords, source?: string) {
  const from = source === undefined ? {} : { source }

  for (const [collection, entityType] of Object.entries(COLLECTIONS)) {
    const [earlier, later] = [rows(previous, collection), rows(next, collection)]
    if (earlier === later) continue
    for (const [id, before, after] of pairs(earlier, later)) {
      if (isSame(before, after)) continue
      const reason = [after?.['cancelReason'], after?.['reason']].find(text => text && typeof text === 'string')
      append(next, `${verb(before, after)} ${entityType}`, {
        entityType,
        entityId: id,
        before: snapshot(before),
        after: snapshot(after),
        reason: (reason as string | undefined) ?? '',
        ...from,
      })
    }
  }

  for (const [id, before, after] of pairs(previous.access?.users.map(account), next.access?.users.map(account))) {
    if (JSON.stringify(before) === JSON.stringify(after)) continue
    const details = { entityType: 'user', entityId: id, before: before ?? null, after: after ?? null, visibility: 'admins', ...from }
    append(next, `${!after ? 'Deleted' : before ? 'Updated' : 'Created'} local account`, details)
  }

  if (JSON.stringify([previous.tax, previous.sole]) !== JSON.stringify([next.tax, next.sole])) {
    const settings = ({ tax, sole }: BusinessRecords) => snapshot({ tax, sole })
    append(next, 'Changed tax-relevant records', {
      entityType: 'tax',
      entityId: 'tax-settings',
      before: settings(previous),
      after: settings(next),
      ...from,
    })
  }
}

const rows = (records: object, collection: string) => (records as Record<string, Row[] | undefined>)[collection]

const account = ({ id, name, role, active, permissions }: User): Row => ({ id, name, role, active, permissions })

const idOf = (row: Row) => (row['id'] || row['workEntryId'] || '') as string

/** Each record with its other version: first those that there were, then the new ones. */
function pairs(previous: Row[] = [], next: Row[] = []): [id: string, before: Row | undefined, after: Row | undefined][] {
  const before = new Map(previous.map(row => [idOf(row), row]))
  const after = new Map(next.map(row => [idOf(row), row]))
  return [...new Set([...before.keys(), ...after.keys()])].map(id => [id, before.get(id), after.get(id)])
}

function verb(before: Row | undefined, after: Row | undefined) {
  if (!after) return 'Deleted'
  if (!before) return 'Created'
  if (['deletedAt', 'purgedAt'].some(mark => after[mark] && !before[mark])) return 'Deleted'
  return before['deletedAt'] && !after['deletedAt'] ? 'Restored' : 'Updated'
}

const snapshot = (row: Row | undefined): unknown =>
  row === undefined ? null : JSON.parse(JSON.stringify(row, (name, value) => (PRIVATE.has(name) ? undefined : value)))

function isSame(one: unknown, other: unknown): boolean {
  if (one === other) return true
  if (typeof one !== 'object' || typeof other !== 'object' || one === null || other === null) return false
  if (Array.isArray(one) || Array.isArray(other)) {
    return Array.isArray(one) && Array.isArray(other) && one.length === other.length && one.every((element, i) => isSame(element, other[i]))
  }
  const names = comparedNames(one as Row)
  const others = comparedNames(other as Row)
  return names.length === others.length && names.every((name, i) => name === others[i] && isSame((one as Row)[name], (other as Row)[name]))
}

const comparedNames = (row: Row) =>
  Object.keys(row).filter(name => row[name] !== undefined && typeof row[name] !== 'function' && !PRIVATE.has(name))
