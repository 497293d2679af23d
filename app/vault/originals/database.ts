// The file of a container: its tables, its header, and what it tells without a key.

import { closeSync, existsSync, openSync, readSync, statSync } from 'node:fs'
import { DatabaseSync } from 'node:sqlite'
import { pathToFileURL } from 'node:url'
import { decrypt, encrypt } from '../aes.ts'
import { decoded } from '../base64.ts'
import { asBuffer } from '../durable-write.ts'
import { newer } from '../envelope.ts'
import { LIMITS } from '../limits.ts'
import { fault, plainPath } from './plain-path.ts'

export const FORMAT = 'ZRN-LOCAL-OBJECT-VAULT-1'

const APPLICATION = 1515351631

/**
 * The version of the file also tells which row of `vault_records` is current: the first where it is odd, the second where it is even.
 * The other one holds the records of the save before, so a save writes its own text and copies nothing.
 */
const LATEST = 4
const CURRENT = 'FROM vault_records WHERE id = 2 - (SELECT user_version FROM pragma_user_version) % 2'

const TABLES = [
  `CREATE TABLE vault_header (id INTEGER PRIMARY KEY CHECK (id = 1), format TEXT NOT NULL, namespace TEXT NOT NULL, wrapped TEXT NOT NULL) STRICT`,
  `CREATE TABLE vault_records (id INTEGER PRIMARY KEY CHECK (id IN (1, 2)), envelope TEXT NOT NULL) STRICT`,
  `CREATE TABLE vault_objects (sha TEXT PRIMARY KEY, bytes INTEGER NOT NULL CHECK (bytes > 0), mime TEXT NOT NULL) STRICT`,
  `CREATE TABLE vault_chunks (sha TEXT NOT NULL REFERENCES vault_objects (sha), "offset" INTEGER NOT NULL CHECK ("offset" >= 0), bytes INTEGER NOT NULL CHECK (bytes > 0), iv BLOB NOT NULL, tag BLOB NOT NULL, payload BLOB NOT NULL, PRIMARY KEY (sha, "offset")) STRICT`,
]

/** The beginning of the records' text, which is drawn anew with each sealing. */
const HEAD = `SELECT substr(envelope, 1, 256) AS head ${CURRENT}`
export const headIn = (db: DatabaseSync): string => String(db.prepare(HEAD).get()?.['head'] ?? '')

const LENGTH = `SELECT octet_length(envelope) AS length ${CURRENT}`
export const lengthIn = (db: DatabaseSync): number => Number(db.prepare(LENGTH).get()?.['length'] ?? 0)

/** The sealed records, as a vault file would hold them. They never become a string: in a large business that would be the third copy. */
const ENVELOPE = `SELECT CAST(envelope AS BLOB) AS envelope ${CURRENT} AND octet_length(envelope) <= ${LIMITS.file}`
export function envelopeIn(db: DatabaseSync): Buffer {
  const found = db.prepare(ENVELOPE).get()
  if (!found) throw fault('LOCAL_OBJECT_RECORDS')
  return asBuffer(found['envelope'] as Uint8Array)
}

/** Makes these sealed records the current ones, in a running write. */
export function putEnvelope(db: DatabaseSync, content: Uint8Array): void {
  const version = pragma(db, 'user_version')
  // Programs that know only version 1 look at the first row alone. One that has the file open must see there that somebody else has saved.
  if (version === 1) db.exec('INSERT OR REPLACE INTO vault_records SELECT 2, envelope FROM vault_records WHERE id = 1')
  const [next, row] = version === 3 ? [4, 2] : [3, 1]
  db.prepare('INSERT OR REPLACE INTO vault_records VALUES (?, CAST(? AS TEXT))').run(row, content)
  db.exec(`PRAGMA user_version = ${next}`)
  // From here on the last save is the older one: so this one must be there as a whole.
  if (db.prepare(SAME).get(content)?.['same'] !== 1) throw fault('LOCAL_OBJECT_INTEGRITY')
}
const SAME = `SELECT CAST(envelope AS BLOB) = ? AS same ${CURRENT}`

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

export function connect(file: string, readOnly: boolean): DatabaseSync {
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
    if (statSync(file).size < Number(pragma(db, 'page_count')) * Number(pragma(db, 'page_size'))) throw fault('LOCAL_OBJECT_FORMAT')
    return db
  } catch (error) {
    db.close()
    throw error
  }
}

export const pragma = (db: DatabaseSync, name: string) => Object.values(db.prepare(`PRAGMA ${name}`).get() ?? {})[0]

export function requireForm(db: DatabaseSync): void {
  const [application, version] = ['application_id', 'user_version'].map(name => Number(pragma(db, name)))
  if (application === APPLICATION && Number(version) > LATEST) throw newer()
  if (application !== APPLICATION || Number(version) < 1) throw fault('LOCAL_OBJECT_FORMAT')
  const found = db.prepare(`SELECT sql FROM sqlite_schema WHERE name NOT LIKE 'sqlite\\_%' ESCAPE '\\'`).all()
  const definitions = new Set(found.map(({ sql }) => sql))
  if (found.length !== TABLES.length || !TABLES.every(table => definitions.has(table))) throw fault('LOCAL_OBJECT_SCHEMA')
}

/** The records' envelope, as a vault file would hold it. Takes no key. */
export function peek(path: string): Buffer {
  const db = connect(plainPath(path), true)
  try {
    requireForm(db)
    return envelopeIn(db)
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
