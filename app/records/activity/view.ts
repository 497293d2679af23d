import type { HistoryMarker } from '../../shared/installation.ts'
import type { AuditEntry, BusinessRecords, User } from '../../shared/records.ts'
import { codedRefusal } from '../../shared/refusal.ts'
import { verify } from './chain.ts'

export interface Filter {
  query?: string
  /** The one who acted. */
  userId?: string
  /** The kind of record. */
  kind?: string
  from?: string
  to?: string
}

/** The entries that pass a filter, newest first. */
export const select = ({ activity }: BusinessRecords, filter: Filter = {}) => activity.filter(passes(filter))

function passes({ query = '', userId, kind, from, to }: Filter) {
  // The text that is searched has its quotation marks and backslashes escaped.
  const sought = JSON.stringify(query.toLowerCase().slice(0, 200)).slice(1, -1)
  return (entry: AuditEntry) => {
    const day = entry.at.slice(0, 10)
    if ((userId && entry.actor.userId !== userId) || (kind && entry.entityType !== kind)) return false
    if ((from && day < from) || (to && day > to)) return false
    return !sought || searchable(entry).includes(sought)
  }
}

function searchable({ action, actor, before, after, records, entityId, destination, sourcePath }: AuditEntry) {
  const named = (record: unknown) => {
    const { name, number } = (record ?? {}) as Record<string, unknown>
    return [name, number]
  }
  return JSON.stringify([action, actor.name, ...named(before), ...named(after), records, entityId, destination, sourcePath]).toLowerCase()
}

function visibleEntries(activity: readonly AuditEntry[], marker: HistoryMarker | undefined): readonly AuditEntry[] {
  if (!marker) return activity
  const { version, sequence, hash } = marker
  const isHistoryMarker = version === 1 && Number.isSafeInteger(sequence) && sequence >= 0 && Object.keys(marker).length === 3
  const hides = (entry: AuditEntry) => entry.sequence === sequence && entry.hash === hash
  if (!isHistoryMarker || (sequence === 0 ? hash !== null : !activity.some(hides))) {
    throw codedRefusal(
      'HISTORY_VIEW_INVALID',
      'The saved history view no longer matches the retained audit. Show the full history to review it.',
    )
  }
  return activity.filter(entry => entry.sequence > sequence)
}

/** What the displayed list shows. The entries are frozen: nobody changes the log through them. */
export function view(records: BusinessRecords, marker?: HistoryMarker) {
  verify(records)
  const rows = visibleEntries(records.activity, marker)
  return { rows, hiddenCount: records.activity.length - rows.length, retainedTotal: records.activity.length }
}

/** One page of the history. The users are those who acted in the list, whatever the filter leaves of it. */
export function page(
  records: BusinessRecords,
  filter: Filter & { offset?: number; limit?: number } = {},
  { visibleOnly = false, marker }: { visibleOnly?: boolean; marker?: HistoryMarker | undefined } = {},
) {
  verify(records)
  const { activity } = records
  const inView = visibleOnly ? visibleEntries(activity, marker) : activity
  const offset = Math.min(Math.max(Number(filter.offset) || 0, 0), 1_000_000)
  const limit = Math.min(Math.max(Number(filter.limit) || 50, 1), 100)
  const found = inView.filter(passes(filter))
  const users = new Map<string, string>()
  // The last word has a user's oldest entry.
  for (const { actor } of inView) if (actor.userId) users.set(actor.userId, actor.name || actor.role || 'Unknown')
  return {
    total: found.length,
    offset,
    limit,
    verified: true as const,
    users: Array.from(users, ([id, name]) => ({ id, name })),
    rows: found.slice(offset, offset + limit),
    ...(visibleOnly && { hiddenCount: activity.length - inView.length, retainedTotal: activity.length }),
  }
}

/** The marker under which the displayed list is empty until something happens. */
export function clearView(records: BusinessRecords, user: User | undefined): HistoryMarker {
  if (!user?.active || user.role !== 'Owner') {
    throw codedRefusal('HISTORY_VIEW_OWNER_REQUIRED', 'Only the active business Owner can clear the displayed history.')
  }
  verify(records)
  const [newest] = records.activity
  return { version: 1, sequence: newest?.sequence ?? 0, hash: newest?.hash ?? null }
}
