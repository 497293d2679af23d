// The records in a store. Ten years of a business are some fifty megabytes, of which a save changes a few blocks:
//
// 1 A block lies here once, under the digest of its sealed bytes. A save adds those that are new.
// 2 Two rows hold the envelope of the last save and of the one before, each with the names of its blocks in their order. A save takes
//   the older row, and drops the blocks that neither row names any more. Which row is current, the version of the file tells.
// 3 What the sealed head says of its blocks decides when they are opened: none can be exchanged, moved or left out.
// 4 It counts only when all of it is proved: what was written is compared, and what wasn't was read or written by this very program, and
//   nobody has touched the file since. Otherwise every block is compared, and mended.

import type { DatabaseSync } from 'node:sqlite'
import { hash } from 'node:crypto'
import { base64Length } from '../aes.ts'
import { asBuffer } from '../durable-write.ts'
import { LIMITS } from '../limits.ts'
import { nameOf, SealedVault } from '../sealed-vault.ts'
import { fault } from './plain-path.ts'

export const pragma = (db: DatabaseSync, name: string) => Number(Object.values(db.prepare(`PRAGMA ${name}`).get() ?? {})[0])

/** The first of the two versions in which the records lie in blocks. Before, a row held the whole text of a vault file. */
export const IN_BLOCKS = 5
export const BLOCKS = 'CREATE TABLE vault_blocks (name TEXT PRIMARY KEY, payload BLOB NOT NULL) STRICT'

const CURRENT = 'FROM vault_records WHERE id = 2 - (SELECT user_version FROM pragma_user_version) % 2'

/** The beginning of the records' text, which is drawn anew with each sealing. */
const HEAD = `SELECT substr(envelope, 1, 256) AS head ${CURRENT}`
export const headIn = (db: DatabaseSync): string => String(db.prepare(HEAD).get()?.['head'] ?? '')

/** They never become a string: of what a large business has in a single row, that would be the third copy. */
const TEXT = `SELECT CAST(envelope AS BLOB) AS text ${CURRENT} AND octet_length(envelope) <= ${LIMITS.file}`
function textIn(db: DatabaseSync): Buffer {
  const found = db.prepare(TEXT).get()
  if (!found) throw fault('LOCAL_OBJECT_RECORDS')
  return asBuffer(found['text'] as Uint8Array)
}

const LIST = '"blocks":['

/** The names at the end of an envelope. Nothing else in it looks like their list: in its texts, quotes are written otherwise. */
function namesIn(text: Buffer): string[] {
  const at = text.lastIndexOf(LIST)
  return at < 0 ? [] : (JSON.parse(text.toString('latin1', at + LIST.length - 1, text.length - 1)) as string[])
}

/** The text with other names, or none. */
function withNames(text: Buffer, names: readonly string[]): Buffer {
  const at = text.lastIndexOf(LIST)
  return at < 0 ? text : Buffer.concat([text.subarray(0, at + LIST.length - 1), Buffer.from(`${JSON.stringify(names)}}`)])
}

/** How long the current records would be in a vault file. */
export function lengthIn(db: DatabaseSync): number {
  const length = Number(db.prepare(`SELECT octet_length(envelope) AS length ${CURRENT}`).get()?.['length'] ?? 0)
  if (length === 0 || pragma(db, 'user_version') < IN_BLOCKS) return length
  const used = new Set(namesIn(textIn(db)))
  const blocks = db.prepare('SELECT name, length(payload) AS length FROM vault_blocks').all()
  return blocks.reduce((sum, block) => sum + (used.has(String(block['name'])) ? base64Length(Number(block['length'])) : 0), length)
}

const MUCH = 4 * 1024 * 1024

/** Whether much of the file is empty. What is less is filled by the next receipts. */
export function hasMuchRoom(db: DatabaseSync): boolean {
  const free = pragma(db, 'freelist_count')
  return free * pragma(db, 'page_size') > MUCH && free > pragma(db, 'page_count') / 3
}

/** Finds blocks somewhere else, when they aren't here as they were. */
export type Spare = (names: readonly string[]) => ReadonlyMap<string, Uint8Array>

/** The current records. */
export function recordsIn(db: DatabaseSync, spare?: Spare): SealedVault {
  const text = textIn(db)
  if (pragma(db, 'user_version') < IN_BLOCKS) return new SealedVault(text)
  const names = namesIn(text)
  const found = blocksIn(db, names)
  const damaged = names.filter(name => !found.has(name))
  const spares = damaged.length ? spare?.(damaged) : undefined
  const blocks = names.map(name => found.get(name) ?? spares?.get(name) ?? missing())
  return new SealedVault(withNames(text, []), blocks)
}

const missing = (): never => {
  throw fault('LOCAL_OBJECT_RECORDS')
}

/** Those of these blocks that are whole. */
export const blocksIn = (db: DatabaseSync, names: readonly string[]): Map<string, Buffer> =>
  new Map(
    names.flatMap(name => {
      const block = blockIn(db, name)
      return block ? [[name, block]] : []
    }),
  )

function blockIn(db: DatabaseSync, name: string): Buffer | undefined {
  let found: Uint8Array | undefined
  try {
    found = db.prepare('SELECT payload FROM vault_blocks WHERE name = ?').get(name)?.['payload'] as Uint8Array | undefined
  } catch {
    // A bad spot on the drive.
  }
  if (!found || hash('sha256', found) !== name) return undefined
  const block = asBuffer(found)
  nameOf(block, name)
  return block
}

/** The envelope without its blocks, which are only counted: what everybody may know without a key. */
export function directoryIn(db: DatabaseSync): SealedVault {
  const text = textIn(db)
  if (pragma(db, 'user_version') < IN_BLOCKS) return new SealedVault(text)
  const there = blockNames(db)
  if (!namesIn(text).every(name => there.has(name))) missing()
  return new SealedVault(withNames(text, []))
}

const blockNames = (db: DatabaseSync) =>
  new Set(
    db
      .prepare('SELECT name FROM vault_blocks')
      .all()
      .map(({ name }) => String(name)),
  )

/** Whether these are the current records, byte for byte. */
export function holdsRecords(db: DatabaseSync, { text, blocks }: SealedVault): boolean {
  const names = blocks.map(block => nameOf(block))
  if (pragma(db, 'user_version') < IN_BLOCKS || db.prepare(SAME).get(withNames(text, names))?.['same'] !== 1) return false
  const compare = db.prepare(SAME_BLOCK)
  return names.every((name, i) => compare.get(blocks[i] as Uint8Array, name)?.['same'] === 1)
}

/** Makes these the current records, in a running write. `isProven`: this program knows all blocks that are there. */
export function putRecords(db: DatabaseSync, { text, blocks }: SealedVault, isProven: boolean): void {
  const version = pragma(db, 'user_version')
  if (version < IN_BLOCKS) db.exec(BLOCKS)
  // Programs that know only version 1 look at the first row alone. One that has the file open must see there that somebody else has saved.
  if (version === 1) db.exec('INSERT OR REPLACE INTO vault_records SELECT 2, envelope FROM vault_records WHERE id = 1')
  const row = version === 1 || version % 2 === 0 ? 1 : 2

  const there = blockNames(db)
  const insert = db.prepare('INSERT INTO vault_blocks VALUES (?, ?)')
  const mend = db.prepare('UPDATE vault_blocks SET payload = ?2 WHERE name = ?1 AND payload IS NOT ?2')
  const compare = db.prepare(SAME_BLOCK)
  const names = blocks.map(block => nameOf(block))
  for (const [i, name] of names.entries()) {
    const block = blocks[i] as Uint8Array
    if (there.has(name) && isProven) continue
    if (there.has(name)) mend.run(name, block)
    else insert.run(name, block)
    if (compare.get(block, name)?.['same'] !== 1) throw fault('LOCAL_OBJECT_INTEGRITY')
    there.add(name)
  }

  const content = withNames(text, names)
  db.prepare('INSERT OR REPLACE INTO vault_records VALUES (?, CAST(? AS TEXT))').run(row, content)
  db.exec(`PRAGMA user_version = ${row === 1 ? IN_BLOCKS : IN_BLOCKS + 1}`)
  // From here on the last save is the older one: so this one must be there as a whole.
  if (db.prepare(SAME).get(content)?.['same'] !== 1) throw fault('LOCAL_OBJECT_INTEGRITY')

  const used = new Set([...names, ...namesOf(db, 3 - row)])
  const drop = db.prepare('DELETE FROM vault_blocks WHERE name = ?')
  for (const name of there) if (!used.has(name)) drop.run(name)
}
const SAME_BLOCK = 'SELECT payload = ? AS same FROM vault_blocks WHERE name = ?'
const SAME = `SELECT CAST(envelope AS BLOB) = ? AS same ${CURRENT}`

function namesOf(db: DatabaseSync, row: number): string[] {
  const found = db.prepare('SELECT CAST(envelope AS BLOB) AS text FROM vault_records WHERE id = ?').get(row)
  return found ? namesIn(asBuffer(found['text'] as Uint8Array)) : []
}
