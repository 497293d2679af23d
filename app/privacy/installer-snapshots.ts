// The form of the copies that Setup keeps: what was installed and the user's data, as they were before an update.

/** The folder of all copies, in the user's local application data. */
export const SNAPSHOTS = 'ZRNPane-Installer-Backups'
export const MANIFEST = 'manifest.json'
/** Names a copy that is whole, and was never changed since. */
export const COMPLETE = 'COMPLETE'
export const COMPLETE_TEXT = 'SHA256 verified snapshot. Preserve Program and Profile together.\n'

export const MOST_RECORDS = 50_000
export const LARGEST_MANIFEST = 8 * 1024 * 1024

/** Each file and folder with its path from the copy's own folder, as Windows writes it. */
export type SnapshotRecord = { path: string; sha256: string } | { path: string; directory: true }

export interface Manifest {
  schema: 2
  complete: true
  records: SnapshotRecord[]
}

/** What begins the name of a deletion's notes beside the copies. */
export const ERASURE_NOTES = '.installer-erasure-'
/** The folder of a deletion's notes in the user data folder. */
export const ERASURE_JOURNAL = 'ErasureJournal'

const GUID = /^\{[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}\}$/i
const DATED = /^(\d{4})(\d\d)(\d\d)-(\d\d)(\d\d)(\d\d)-[0-9a-f]{32}$/i

/** Whether a folder of this name is a copy, also one of the first kind, which was named by its time. */
export function snapshotName(name: string): boolean {
  if (GUID.test(name)) return true
  const [, year, month, day, hour, minute, second] = DATED.exec(name) ?? []
  if (!year) return false
  const instant = `${year}-${month}-${day}T${hour}:${minute}:${second}.000Z`
  const time = new Date(instant)
  return !Number.isNaN(time.getTime()) && time.toISOString() === instant
}
