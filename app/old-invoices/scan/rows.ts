// What a scan finds out about each file.
import type { FolderKind, FolderStatus, ReviewReason } from '../../shared/folder-import.ts'

/** Where a document lies in an archive of a scanned folder. */
export interface Member {
  archive: string
  entry: string
  /** How the archive was when it was scanned. */
  stamp: string | null
}

/** One scanned file, or one document of an archive. */
export interface FolderScanRow {
  /** The way to it inside the folder or the archive. */
  relative: string
  status: FolderStatus
  /** SHA-256 of its bytes, where they were read. */
  digest?: string
  kind?: 'pdf'
  size?: number
  reviewReason?: ReviewReason
  /** The first file of this scan with the same bytes. */
  duplicateOf?: string
  member?: Member
  /** Its text was read by an earlier scan. */
  reused?: true
  documentKind: FolderKind
}
