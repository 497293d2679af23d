// The copies of a large business for today, this week and this month. Each is a store of its own, without originals, which lie beside it
// once. It gets only the blocks that it lacks, and keeps the records that it had before. No copy shares anything with another one: a bad
// spot on the drive never reaches more than one of them.

import { closeSync, existsSync, openSync } from 'node:fs'
import type { DatabaseSync } from 'node:sqlite'
import { databaseSays } from '../../shared/system-errors.ts'
import { SIZE } from '../blocks.ts'
import { discard, flush, keepAsPrevious, quarantine, remove, rename } from '../durable-write.ts'
import type { SealedVault } from '../sealed-vault.ts'
import { begin, connect, type Identity, isContainer, requireForm } from './database.ts'
import { setJournalAside } from './late-journal.ts'
import { holdsRecords, putRecords } from './records.ts'

/** Fewer blocks than these are written as a whole, with a single flush. A hard disk is quicker with that. */
const MANY = 4

export const isLarge = (records: SealedVault): boolean => records.length >= MANY * SIZE.full

interface Copying {
  key: Uint8Array
  identity: Identity
  /** This program left the copy as it is. */
  isProven: boolean
  isSound(file: string): boolean
}

/** Brings a copy up to these records. */
export function copyRecords(records: SealedVault, file: string, { key, identity, isProven, isSound }: Copying): void {
  if (isContainer(file)) {
    try {
      inStore(file, db => {
        requireForm(db)
        if (isProven || !holdsRecords(db, records)) putRecords(db, records, isProven)
      })
      return
    } catch (error) {
      if (!isUseless(error)) throw error
    }
  }
  const next = `${file}.tmp`
  try {
    ;[next, `${next}-journal`].forEach(remove)
    closeSync(openSync(next, 'wx', 0o600))
    inStore(
      next,
      db => putRecords(db, records, false),
      db => begin(db, key, identity),
    )
    flush(next)
  } catch (error) {
    ;[next, `${next}-journal`].forEach(discard)
    throw error
  }
  if (existsSync(file)) {
    if (isSound(file)) keepAsPrevious(file)
    else quarantine(file)
    setJournalAside(file)
  }
  rename(next, file)
}

const isUseless = (error: unknown) =>
  (error as { code?: string }).code?.startsWith('LOCAL_OBJECT_') || databaseSays(error, 'damaged', 'unreadable', 'none')

function inStore(file: string, write: (db: DatabaseSync) => void, prepare: (db: DatabaseSync) => void = () => {}) {
  const db = connect(file, false)
  try {
    prepare(db)
    // Each copy is one of several: where a power cut brings back the journal of the last write, it is one save older.
    db.exec('PRAGMA journal_mode = DELETE; PRAGMA synchronous = FULL; BEGIN IMMEDIATE')
    write(db)
    db.exec('COMMIT')
  } finally {
    db.close()
  }
}
