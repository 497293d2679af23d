// The rows of a scan and what it remembers for the next one, encrypted in the user's own database.
import { type Counts, type FolderKind, type FolderStatus, documentKinds } from '../../shared/folder-import.ts'
import type { DatabaseSync, SQLInputValue } from 'node:sqlite'
import type { ArchiveListings } from './indexed-archive.ts'
import type { ArchiveItem } from './members.ts'
import { type ReviewCache, reviewCache } from './review-cache.ts'
import type { FolderScanRow } from './rows.ts'
import type { Observation, ScannedRow } from './scan.ts'
import { connect, damaged, type Sidecar, withSoundDatabase } from './sidecar.ts'

export interface StoredRow extends FolderScanRow {
  id: string
  /** The file held something else at the last scan. */
  changed: boolean
  /** How it stood before it was saved. */
  beforeSave?: FolderStatus
}

/** How the rows are shown, by their ids. */
interface PageOrder {
  kind: FolderKind | 'all'
  /** Customers to be confirmed come first. */
  customers: readonly string[]
  customerOnly: boolean
  /** Then what else is for a person. */
  conflicts: readonly string[]
  /** What the scan left open, and the records settle. */
  resolved: readonly string[]
}

const TABLES = `
  CREATE TABLE IF NOT EXISTS file_versions (folder TEXT NOT NULL, file TEXT NOT NULL, digest TEXT NOT NULL, PRIMARY KEY (folder, file));
  CREATE TABLE IF NOT EXISTS file_observations
    (folder TEXT NOT NULL, file TEXT NOT NULL, stamp TEXT NOT NULL, data BLOB NOT NULL, PRIMARY KEY (folder, file));
  CREATE TABLE IF NOT EXISTS archive_listings
    (folder TEXT NOT NULL, file TEXT NOT NULL, stamp TEXT NOT NULL, data BLOB NOT NULL, PRIMARY KEY (folder, file));
  DROP TABLE IF EXISTS scan_rows;
  CREATE TABLE scan_rows (id TEXT PRIMARY KEY, data BLOB NOT NULL, status TEXT NOT NULL, kind_key TEXT NOT NULL);`

/** Failures that tell the same at the next reading of the same bytes. A file that took too long may have met a busy computer. */
const LASTING: readonly FolderStatus[] = ['UNREADABLE', 'OCR_DISABLED', 'NOT_INVOICE']

function prepared(file: string, sidecar: Sidecar): { db: DatabaseSync; cache: ReviewCache } {
  const db = connect(file)
  try {
    // Damage in the middle would only show when a scan gets there, and end each one at the same place.
    if (db.prepare('PRAGMA quick_check(1)').get()?.['quick_check'] !== 'ok') throw damaged()
    const cache = reviewCache(db, sidecar)
    db.exec(TABLES)
    return { db, cache }
  } catch (error) {
    db.close()
    throw error
  }
}

export function openStore(sidecar: Sidecar, folder: string) {
  const { databaseFile, name, seal, open } = sidecar
  const { db, cache } = withSoundDatabase(databaseFile, () => prepared(databaseFile, sidecar))
  const folderKey = name('folder', folder)
  const fileKey = (relative: string) => name('row', relative)
  const kindKeys = new Map(documentKinds.map(kind => [kind, name('kind', kind)]))
  const kindKey = (kind: FolderKind) => kindKeys.get(kind) ?? ''

  const sql = {
    row: db.prepare('SELECT data FROM scan_rows WHERE id = ?'),
    rows: db.prepare('SELECT id, data FROM scan_rows WHERE kind_key = ? AND status IN (SELECT value FROM json_each(?)) ORDER BY rowid'),
    saved: db.prepare(`SELECT id, data FROM scan_rows WHERE status = 'ALREADY_SAVED' ORDER BY rowid`),
    // In place, so that the row stays where it is in the list.
    write: db.prepare(
      `INSERT INTO scan_rows VALUES (?, ?, ?, ?)
       ON CONFLICT (id) DO UPDATE SET data = excluded.data, status = excluded.status, kind_key = excluded.kind_key`,
    ),
    version: db.prepare('SELECT digest FROM file_versions WHERE folder = ? AND file = ?'),
    writeVersion: db.prepare('INSERT OR REPLACE INTO file_versions VALUES (?, ?, ?)'),
    observation: db.prepare('SELECT data FROM file_observations WHERE folder = ? AND file = ? AND stamp = ?'),
    writeObservation: db.prepare('INSERT OR REPLACE INTO file_observations VALUES (?, ?, ?, ?)'),
    listing: db.prepare('SELECT data FROM archive_listings WHERE folder = ? AND file = ? AND stamp = ?'),
    writeListing: db.prepare('INSERT OR REPLACE INTO archive_listings VALUES (?, ?, ?, ?)'),
    total: db.prepare('SELECT count(*) AS count FROM scan_rows WHERE ?1 IS NULL OR kind_key = ?1'),
    counts: db.prepare(
      `SELECT CASE WHEN status IN ('NUMBER_CONFLICT', 'REVIEW') AND id IN (SELECT value FROM json_each(?2)) THEN 'READ' ELSE status END AS status,
         count(*) AS count
       FROM scan_rows WHERE ?1 IS NULL OR kind_key = ?1 GROUP BY 1`,
    ),
    page: db.prepare(
      `SELECT id, data FROM scan_rows
       WHERE (?1 IS NULL OR kind_key = ?1) AND (NOT ?2 OR id IN (SELECT value FROM json_each(?3)))
       ORDER BY CASE
         WHEN id IN (SELECT value FROM json_each(?3)) THEN 0
         WHEN id IN (SELECT value FROM json_each(?4))
           OR (status IN ('NUMBER_CONFLICT', 'REVIEW') AND id NOT IN (SELECT value FROM json_each(?5))) THEN 1
         ELSE 2 END, rowid
       LIMIT ?6 OFFSET ?7`,
    ),
  }

  function parsed(data: unknown, context: string): unknown {
    const text = data === undefined ? undefined : open(data, context)
    return text === undefined ? undefined : JSON.parse(text)
  }
  const asRow = (id: unknown, data: unknown) => parsed(data, id as string) as StoredRow | undefined
  const rowOf = (id: string) => asRow(id, sql.row.get(id)?.['data'])
  const write = (row: StoredRow) => void sql.write.run(row.id, seal(JSON.stringify(row), row.id), row.status, kindKey(row.documentKind))

  // Its number rises when what was no invoice, or unreadable, may be one by now.
  const observationKey = (stamp: string) => name('file-observation-v6', 'text', 'invoices-only', stamp)
  const listingKey = (stamp: string) => name('archive-listing-v1', stamp)
  const filter = (kind: FolderKind | 'all') => (kind === 'all' ? null : kindKey(kind))
  const each = (ids: readonly string[]): SQLInputValue => JSON.stringify(ids)

  /** All or nothing. */
  function transaction(work: () => void): void {
    db.exec('BEGIN IMMEDIATE')
    try {
      work()
      db.exec('COMMIT')
    } catch (error) {
      if (db.isTransaction) db.exec('ROLLBACK')
      throw error
    }
  }

  return {
    cache,
    transaction,
    row: rowOf,
    write,
    /** Keeps a row that the scan hands over. Answers whether it is one whose text an earlier scan had read. */
    record({ preview, stamp, ...row }: ScannedRow): boolean {
      const id = fileKey(row.relative)
      const before = rowOf(id)
      let changed = row.status === 'NUMBER_CONFLICT' && before?.changed === true
      const { digest, kind, size = 0, status } = row
      if (digest !== undefined) {
        const version = name('preview-v2', digest)
        const stored = sql.version.get(folderKey, id)?.['digest']
        if (stored !== undefined && stored !== version) changed = true
        if (stored !== version) sql.writeVersion.run(folderKey, id, version)
        if (stamp !== undefined) {
          const key = observationKey(stamp)
          const seen: Observation = { digest, ...(kind && { kind }), size, ...(LASTING.includes(status) && { error: status }) }
          sql.writeObservation.run(folderKey, id, key, seal(JSON.stringify(seen), folderKey + id + key))
        }
        if (preview && !row.reused) cache.set(digest, preview)
      }
      write({ ...row, id, changed })
      return row.reused === true && before === undefined
    },
    observation(relative: string, stamp: string): Observation | undefined {
      const [file, key] = [fileKey(relative), observationKey(stamp)]
      return parsed(sql.observation.get(folderKey, file, key)?.['data'], folderKey + file + key) as Observation | undefined
    },
    listings: {
      get(archive, stamp) {
        const [file, key] = [fileKey(archive), listingKey(stamp)]
        return parsed(sql.listing.get(folderKey, file, key)?.['data'], folderKey + file + key) as ArchiveItem[] | undefined
      },
      set(archive, stamp, items) {
        const [file, key] = [fileKey(archive), listingKey(stamp)]
        sql.writeListing.run(folderKey, file, key, seal(JSON.stringify(items), folderKey + file + key))
      },
    } satisfies ArchiveListings,
    total: (kind: FolderKind | 'all') => Number(sql.total.get(filter(kind))?.['count']),
    counts: (kind: FolderKind | 'all', resolved: readonly string[]) =>
      Object.fromEntries(sql.counts.all(filter(kind), each(resolved)).map(({ status, count }) => [status, count])) as Counts,
    page({ kind, customers, customerOnly, conflicts, resolved }: PageOrder, from: number, length: number): StoredRow[] {
      const given = [filter(kind), customerOnly ? 1 : 0, each(customers), each(conflicts), each(resolved), length, from]
      return sql.page.all(...given).flatMap(({ id, data }) => asRow(id, data) ?? [])
    },
    /** In the order of the scan. */
    *rows(kind: FolderKind, statuses: readonly FolderStatus[]): Generator<StoredRow> {
      for (const { id, data } of sql.rows.iterate(kindKey(kind), JSON.stringify(statuses))) {
        const row = asRow(id, data)
        if (row) yield row
      }
    },
    savedRows: () => sql.saved.all().flatMap(({ id, data }) => asRow(id, data) ?? []),
    close: () => db.close(),
  }
}
