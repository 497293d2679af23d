// The file of a container: its tables, its header, and what it tells without a key.

import { closeSync, existsSync, openSync, readSync, statSync } from 'node:fs'
import { DatabaseSync } from 'node:sqlite'
import { pathToFileURL } from 'node:url'
import { isMainThread } from 'node:worker_threads'
import { decrypt, encrypt } from '../aes.ts'
import { decoded } from '../base64.ts'
import { newer } from '../envelope.ts'
import type { SealedVault } from '../sealed-vault.ts'
import { setLateJournalAside } from './late-journal.ts'
import { fault, plainPath } from './plain-path.ts'
import { BLOCKS, headIn, IN_BLOCKS, pragma, recordsIn } from './records.ts'

export const FORMAT = 'ZRN-LOCAL-OBJECT-VAULT-1'

const APPLICATION = 1515351631

const LATEST = IN_BLOCKS + 1

const TABLES = [
  `CREATE TABLE vault_header (id INTEGER PRIMARY KEY CHECK (id = 1), format TEXT NOT NULL, namespace TEXT NOT NULL, wrapped TEXT NOT NULL) STRICT`,
  `CREATE TABLE vault_records (id INTEGER PRIMARY KEY CHECK (id IN (1, 2)), envelope TEXT NOT NULL) STRICT`,
  `CREATE TABLE vault_objects (sha TEXT PRIMARY KEY, bytes INTEGER NOT NULL CHECK (bytes > 0), mime TEXT NOT NULL) STRICT`,
  `CREATE TABLE vault_chunks (sha TEXT NOT NULL REFERENCES vault_objects (sha), "offset" INTEGER NOT NULL CHECK ("offset" >= 0), bytes INTEGER NOT NULL CHECK (bytes > 0), iv BLOB NOT NULL, tag BLOB NOT NULL, payload BLOB NOT NULL, PRIMARY KEY (sha, "offset")) STRICT`,
]

interface Header {
  namespace: string
  wrapped: string
}

/** Whether a file is a container, and no vault file. */
export function isContainer(file: string): boolean {
  const head = Buffer.alloc(16)
  try {
    // Opening a pipe would wait for somebody who writes into it.
    if (!statSync(file).isFile()) return false
    const handle = openSync(file, 'r')
    try {
      return readSync(handle, head, 0, 16, 0) === 16 && head.toString('latin1') === 'SQLite format 3\0'
    } finally {
      closeSync(handle)
    }
  } catch {
    return false
  }
}

/**
 * Files into which this program writes just now. Reading them in any other way would take their locks away, also from another thread:
 * there, the main one has looked already.
 */
export const inWriting = new Set<string>()

export function connect(file: string, readOnly: boolean): DatabaseSync {
  if (isMainThread && !inWriting.has(file)) setLateJournalAside(file)
  // What a crash has left half written is taken back at the next opening, which a connection that only reads can't do.
  const isInterrupted = readOnly && existsSync(`${file}-journal`)
  // Said in any other way, a missing file would be made, empty.
  const place = pathToFileURL(file)
  place.search = readOnly && !isInterrupted ? '?mode=ro' : '?mode=rw'
  const db = new DatabaseSync(place, { timeout: 5000, enableForeignKeyConstraints: true })
  try {
    // Records don't fit into the small cache: spilled, they would reach the disk in several flushed steps, and be read from it again.
    db.exec('PRAGMA trusted_schema = OFF; PRAGMA cache_spill = OFF')
    // Cut off, it may still seem whole until the missing end is needed.
    if (statSync(file).size < pragma(db, 'page_count') * pragma(db, 'page_size')) throw fault('LOCAL_OBJECT_FORMAT')
    return db
  } catch (error) {
    db.close()
    throw error
  }
}

export function requireForm(db: DatabaseSync): void {
  const [application, version] = [pragma(db, 'application_id'), pragma(db, 'user_version')]
  if (application === APPLICATION && version > LATEST) throw newer()
  if (application !== APPLICATION || version < 1) throw fault('LOCAL_OBJECT_FORMAT')
  const found = db.prepare(`SELECT sql FROM sqlite_schema WHERE name NOT LIKE 'sqlite\\_%' ESCAPE '\\'`).all()
  const definitions = new Set(found.map(({ sql }) => sql))
  const tables = version >= IN_BLOCKS ? [...TABLES, BLOCKS] : TABLES
  if (found.length !== tables.length || !tables.every(table => definitions.has(table))) throw fault('LOCAL_OBJECT_SCHEMA')
}

/** The sealed records of a store. Takes no key. `read`: all of them, or only what the envelope tells. */
export function peek(path: string, read: (db: DatabaseSync) => SealedVault = recordsIn): SealedVault {
  const db = connect(plainPath(path, { readOnly: true }), true)
  try {
    requireForm(db)
    return read(db)
  } finally {
    db.close()
  }
}

/** The start of that text, quickly. */
export function peekHead(path: string): string {
  const db = connect(plainPath(path), true)
  try {
    return headIn(db)
  } finally {
    db.close()
  }
}

const keyWrap = (namespace: string) => `${FORMAT}-KEY-${namespace}`

export function wrap(key: Uint8Array, objectKey: Uint8Array, namespace: string): string {
  const { iv, tag, data } = encrypt(key, objectKey, keyWrap(namespace))
  return JSON.stringify({ iv: iv.toString('base64'), tag: tag.toString('base64'), payload: data.toString('base64') })
}

export function unwrap(key: Uint8Array, { namespace, wrapped }: Header): Buffer {
  try {
    const { iv, tag, payload, ...others } = JSON.parse(wrapped) as Record<string, unknown>
    const [ivBytes, tagBytes, data] = [decoded(iv, 12), decoded(tag, 16), decoded(payload, 32)]
    if (ivBytes && tagBytes && data && !Object.keys(others).length) {
      return decrypt(key, { iv: ivBytes, tag: tagBytes, data }, keyWrap(namespace))
    }
  } catch {
    // Another key, or a damaged header: nobody can tell.
  }
  throw fault('LOCAL_OBJECT_KEY')
}

export function readHeader(db: DatabaseSync): Header {
  const rows = db
    .prepare(
      'SELECT format, namespace, wrapped FROM vault_header WHERE length(format) <= 100 AND length(namespace) = 36 AND length(wrapped) <= 1024',
    )
    .all()
  const [{ format, namespace, wrapped } = {}] = rows
  if (rows.length !== 1 || format !== FORMAT || !/^[\da-f-]{36}$/.test(String(namespace))) throw fault('LOCAL_OBJECT_FORMAT')
  return { namespace: namespace as string, wrapped: wrapped as string }
}

/** What every original of a container is sealed with, and the container's own name. They never change. */
export interface Identity {
  namespace: string
  objectKey: Buffer
}

/** Makes the tables of a new container. */
export function begin(db: DatabaseSync, key: Uint8Array, { namespace, objectKey }: Identity): void {
  // Chunks fill whole pages of this size, and the records need fewer of them.
  db.exec('PRAGMA page_size = 16384; PRAGMA journal_mode = DELETE; PRAGMA synchronous = EXTRA; BEGIN IMMEDIATE')
  for (const table of TABLES) db.exec(table)
  const wrapped = wrap(key, objectKey, namespace)
  db.prepare('INSERT INTO vault_header VALUES (1, ?, ?, ?)').run(FORMAT, namespace, wrapped)
  db.exec(`PRAGMA application_id = ${APPLICATION}; PRAGMA user_version = 1; COMMIT`)
}
