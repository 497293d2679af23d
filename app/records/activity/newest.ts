// Which of two copies of a business has what the other one lacks? Its numbers don't tell: a payment moves none, and a file's time
// says when it was copied. The activity log tells: it is only ever added to, and each digest in it stands for all that came before.

import type { AuditEntry, BusinessRecords } from '../../shared/records.ts'
import type { LogEnd } from '../../shared/installation.ts'
import { allEntries, entriesIn, packsOf } from './packed.ts'

type Log = Pick<BusinessRecords, 'activity'>

/** How far the activity log of these records goes; nothing for records that have none. */
export function logEnd({ activity }: Log): LogEnd | undefined {
  const [newest] = activity
  return newest && { length: newest.sequence, hash: newest.hash }
}

/** Whether records have all that was saved until the log ended like this. Otherwise they are older, or went another way since. */
export function goesOnFrom({ activity }: Log, end: LogEnd | undefined): boolean {
  if (!end) return true
  const isEnd = ({ sequence, hash }: AuditEntry) => sequence === end.length && hash === end.hash
  const oldest = activity.at(-1)
  if (!oldest || end.length >= oldest.sequence) return activity.some(isEnd)
  const pack = packsOf(activity).find(({ first, last }) => first <= end.length && end.length <= last)
  return pack !== undefined && (pack.last === end.length ? pack.hash === end.hash : entriesIn(pack).some(isEnd))
}

/** How far a log goes, for whoever can't read it. It tells nothing of the entries: nobody could guess one whole, with its random id. */
export interface Trail {
  length: number
  /** When it was last added to. */
  at: string
  /** How the digests of its last entries begin, the newest first. */
  digests: string
}

const LETTERS = 6
/** A log stays whole until the records are large. Each vault and each backup has this text, and none may be too long to be read. */
const MOST = 3000
const beginning = ({ hash }: { hash: string }) => hash.slice(0, LETTERS)

export const trailOf = ({ activity }: Log): Trail => ({
  length: activity[0]?.sequence ?? 0,
  at: activity[0]?.at ?? '',
  digests: activity.slice(0, MOST).map(beginning).join(''),
})

/** Anybody can write into a file. */
export function isTrail(value: unknown): value is Trail {
  const { length, at, digests } = (value ?? {}) as Partial<Trail>
  const isTime = at === '' || (typeof at === 'string' && at.length < 40 && !Number.isNaN(Date.parse(at)))
  return Number.isSafeInteger(length) && isTime && typeof digests === 'string' && digests.length <= MOST * LETTERS
}

/** Whether a log goes on from where another one ended, as `goesOnFrom` says of records. Nothing where that was so long ago that this one doesn't tell. */
export function leadsFrom({ length, digests }: Trail, end: LogEnd): boolean | undefined {
  if (end.length === 0) return true
  const at = (length - end.length) * LETTERS
  return at >= digests.length ? undefined : at >= 0 && digests.startsWith(beginning(end), at)
}

/** Whether records have all that a copy holds, also one of another business: a restore takes its log over, entry by entry. */
export const hasAllOf = (records: Log, copy: Log): boolean => {
  const end = logEnd(copy)
  return goesOnFrom(records, end) || allEntries(records.activity).some(({ originalHash }) => originalHash === end?.hash)
}

/** A backup that somebody has saved lacks the note that he did. That is no reason to fear for anything, where other records tell it. */
export function lacksWork(records: Log, known: Log | undefined): boolean {
  for (const { sequence: length, hash, entityType } of known?.activity ?? []) {
    if (goesOnFrom(records, { length, hash })) return false
    if (entityType !== 'backup') return true
  }
  return true
}
