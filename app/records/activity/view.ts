import { deedOf } from '../../shared/activity-words.ts'
import type { HistoryMarker } from '../../shared/installation.ts'
import type { AuditEntry, BusinessRecords, User } from '../../shared/records.ts'
import { codedRefusal } from '../../shared/refusal.ts'
import type { Translate } from '../../shared/texts/index.ts'
import { verify } from './chain.ts'
import { allEntries, entriesIn, packsOf, prove, usersOf } from './packed.ts'

export interface Filter {
  query?: string
  /** The one who acted. */
  userId?: string
  /** The kind of record. */
  kind?: string
  from?: string
  to?: string
}

/** The entries that pass a filter, newest first. `T` as for `page`. */
export const select = ({ activity }: BusinessRecords, filter: Filter = {}, T?: Translate) =>
  Array.from(allEntries(activity).filter(passes(filter, T)))

function passes({ query = '', userId, kind, from, to }: Filter, T?: Translate) {
  // The text that is searched has its quotation marks and backslashes escaped.
  const sought = JSON.stringify(query.toLowerCase().slice(0, 200)).slice(1, -1)
  return (entry: AuditEntry) => {
    // The day that stands in the entry, in UTC, as whoever searches the exported history finds it.
    const day = entry.at.slice(0, 10)
    if ((userId && entry.actor.userId !== userId) || (kind && entry.entityType !== kind)) return false
    if ((from && day < from) || (to && day > to)) return false
    return !sought || searchable(entry, T).includes(sought)
  }
}

function searchable({ action, actor, before, after, records, entityId, destination, sourcePath }: AuditEntry, T?: Translate) {
  const named = (record: unknown) => {
    const { name, number } = (record ?? {}) as Record<string, unknown>
    return [name, number]
  }
  const words = [action, ...(T ? [deedOf(T, action)] : []), actor.name]
  return JSON.stringify([...words, ...named(before), ...named(after), records, entityId, destination, sourcePath]).toLowerCase()
}

/** The number up to which entries are hidden. */
function hiddenUpTo(activity: readonly AuditEntry[], marker: HistoryMarker | undefined): number {
  if (!marker) return 0
  const { version, sequence, hash } = marker
  const isHistoryMarker = version === 1 && Number.isSafeInteger(sequence) && sequence >= 0 && Object.keys(marker).length === 3
  const hides = (entry: AuditEntry) => entry.sequence === sequence && entry.hash === hash
  const packed = packsOf(activity).find(({ first, last }) => first <= sequence && sequence <= last)
  if (!isHistoryMarker || (sequence === 0 ? hash !== null : !(packed ? entriesIn(packed) : activity).some(hides))) {
    throw codedRefusal(
      'HISTORY_VIEW_INVALID',
      'The saved history view no longer matches the retained audit. Show the full history to review it.',
    )
  }
  return sequence
}

/**
 * What the displayed list shows: how many entries, and the newest of them. They are frozen: nobody changes the log through them.
 */
export function view(records: BusinessRecords, marker?: HistoryMarker) {
  verify(records)
  const { activity } = records
  const hiddenCount = hiddenUpTo(activity, marker)
  const retainedTotal = total(activity)
  const rows = hiddenCount ? activity.filter(({ sequence }) => sequence > hiddenCount) : activity
  return { rows, count: retainedTotal - hiddenCount, hiddenCount, retainedTotal }
}

/** Entries are numbered without a gap. */
const total = ([newest]: readonly AuditEntry[]) => newest?.sequence ?? 0

/**
 * One page of the history. The users are those who acted in the list, whatever the filter leaves of it. `T`: the words in which the
 * entries are shown, so that what somebody reads there is found.
 */
export function page(
  records: BusinessRecords,
  filter: Filter & { offset?: number; limit?: number } = {},
  { visibleOnly = false, marker, T }: { visibleOnly?: boolean; marker?: HistoryMarker | undefined; T?: Translate } = {},
) {
  verify(records)
  const { activity } = records
  prove(activity)
  const hiddenCount = visibleOnly ? hiddenUpTo(activity, marker) : 0
  const offset = Math.min(Math.max(Number(filter.offset) || 0, 0), 1_000_000)
  const limit = Math.min(Math.max(Number(filter.limit) || 50, 1), 100)
  const isFiltered = [filter.query, filter.userId, filter.kind, filter.from, filter.to].some(Boolean)
  const wanted = passes(filter, T)
  const users = new Map<string, string>()
  const rows: AuditEntry[] = []
  let found = 0
  const take = (entries: readonly AuditEntry[]) => {
    const inView = entries.filter(({ sequence }) => sequence > hiddenCount)
    usersOf(inView, users)
    for (const entry of inView) {
      if (!wanted(entry)) continue
      if (found >= offset && rows.length < limit) rows.push(entry)
      found++
    }
  }
  take(activity)
  for (const pack of packsOf(activity).toReversed()) {
    const { first, last } = pack
    if (last <= hiddenCount) break
    const count = last - first + 1
    // Of most packs it is enough to know how many entries they have, and whose.
    const isOnPage = found < offset + limit && found + count > offset
    if (isFiltered || isOnPage || first <= hiddenCount) take(entriesIn(pack))
    else {
      for (const [id, name] of pack.users) users.set(id, name)
      found += count
    }
  }
  return {
    total: found,
    offset,
    limit,
    verified: true as const,
    users: Array.from(users, ([id, name]) => ({ id, name })),
    rows,
    ...(visibleOnly && { hiddenCount, retainedTotal: total(activity) }),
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
