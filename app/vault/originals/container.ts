// The store of originals, "container" for short: one database file that holds the records of a business and, beside them, every
// receipt, photo and document once, by the digest of its bytes. So a save writes the records alone, however many originals there are.
//
// 1 The records lie in blocks, which `records.ts` writes; the originals in chunks, which `sealed-originals.ts` seals and reads.
// 2 What seals the chunks is the object key, which never changes. The header keeps it under the vault key: a new one seals only that anew.
// 3 Records refer only to originals that are known here, and no original is ever deleted.
// 4 An original may be known and still to come: a copy of the records was all that somebody saved of a computer. Its bytes are taken in
//   whenever some store has them.
//
// A write goes through these states, and `undo` leads back to the first one from each of them, but for the last:
//   idle     others may write
//   claimed  from here on nobody else does, and the file is the one that this program left
//   taken    new originals are in the store, and references to them in the records that are to be saved
//   written  the records and their blocks are there, and were compared
//   lasting  all of it, or after a crash nothing of it

import { hash, randomBytes, randomUUID } from 'node:crypto'
import { accessSync, closeSync, constants, existsSync, mkdirSync, openSync } from 'node:fs'
import { dirname } from 'node:path'
import { backup, type DatabaseSync } from 'node:sqlite'
import { isMainThread } from 'node:worker_threads'
import * as context from '../../records/attachment-context.ts'
import { decode } from '../../records/attachments.ts'
import { workingCopy } from '../../records/copy.ts'
import { isMembers } from '../../records/helpers.ts'
import type { Rules } from '../../records/rules.ts'
import { typeOf } from '../../shared/document-mime.ts'
import type { BusinessRecords, LocalObjectReference } from '../../shared/records.ts'
import { databaseSays } from '../../shared/system-errors.ts'
import { asBuffer, discard } from '../durable-write.ts'
import { envelope, type VaultEnvelope } from '../envelope.ts'
import { fileVersion } from '../file-content.ts'
import { LIMITS } from '../limits.ts'
import type { SealedVault } from '../sealed-vault.ts'
import { openVault, sealRecords } from '../seal.ts'
import { begin, connect, inWriting, type Identity, peekHead, readHeader, requireForm, unwrap, wrap } from './database.ts'
import { setLateJournalAside, wholeVersion } from './late-journal.ts'
import { fault, plainPath } from './plain-path.ts'
import { directoryIn, hasMuchRoom, headIn, lengthIn, putRecords, recordsIn } from './records.ts'
import { type Chunk, putChunks, readOriginal, sealOriginal } from './sealed-originals.ts'
import { spareBlocks } from './spare-blocks.ts'
import { requireOnlyInSlots, slots } from './slots.ts'

export const MAX_OBJECT = LIMITS.receipt
export const MAX_TOTAL = 100 * 1024 ** 3
const MOST = 100_000
/** So many records are looked through between two clicks. */
const AT_ONCE = 500

/** So often a save compares also the blocks that it doesn't write, and mends what a bad spot has done to them. Each login reads all. */
const COMPARED_EACH = 12 * 3_600_000

const requireKey = (key: unknown): Buffer => {
  if (!(key instanceof Uint8Array) || key.length !== 32) throw fault('LOCAL_OBJECT_KEY')
  return Buffer.from(key)
}

type Credentials = Partial<Pick<VaultEnvelope, 'salt' | 'recovery'>>

interface SaveOptions {
  /** The envelope that the new one takes its salt and its recovery key from; without it the current one. */
  credentials?: Credentials
  /** A new vault key. */
  key?: Uint8Array
}

interface Options {
  /** Makes a new container, which must not exist yet; with what another one has, it can hold copies of that one's originals. */
  create?: boolean | Identity
  readOnly?: boolean
}

/** Opens a container. Throws on anything that isn't as it should be, and leaves nothing open then. */
export function open(path: string, key: Uint8Array, rules: Rules, { create = false, readOnly = false }: Options = {}): Container {
  const own = requireKey(key)
  let objectKey: Buffer | undefined
  let db: DatabaseSync | undefined
  let made: string | undefined
  try {
    const file = plainPath(path, { absent: Boolean(create), readOnly })
    if (!create && !existsSync(file)) throw fault('LOCAL_OBJECT_MISSING')
    if (create) {
      mkdirSync(dirname(file), { recursive: true })
      closeSync(openSync(file, 'wx', 0o600))
      made = file
    }
    db = connect(file, readOnly)
    if (create) begin(db, own, typeof create === 'object' ? create : { namespace: randomUUID(), objectKey: randomBytes(32) })
    requireForm(db)
    const header = readHeader(db)
    objectKey = unwrap(own, header)
    if (!readOnly) db.exec('PRAGMA journal_mode = DELETE; PRAGMA synchronous = EXTRA')
    return new Container(db, file, { key: own, objectKey, namespace: header.namespace, rules, readOnly })
  } catch (error) {
    db?.close()
    own.fill(0)
    objectKey?.fill(0)
    // On a full drive there is only its beginning, which would pass for a damaged one later.
    if (made !== undefined) [made, `${made}-journal`].forEach(discard)
    throw error
  }
}

interface Parts extends Identity {
  key: Buffer
  rules: Rules
  readOnly: boolean
}

/** An open container. Originals of the records are found through it while work runs inside `run`. */
export class Container implements context.Resolver, Identity {
  readonly file: string
  readonly namespace: string
  readonly objectKey: Buffer
  key: Buffer
  readonly #rules: Rules
  readonly #readOnly: boolean
  #db: DatabaseSync
  /** The beginning of the records' text as this program read or wrote it last. */
  #head: string
  /** How the file looked when this program read or wrote it last. The database looks at a counter, and two computers may have counted alike. */
  #version = ''
  /** How the file looked then, as late journals are told by it. */
  #whole = ''
  #length = 0
  #isWriting = false
  #isWritable: boolean
  /**
   * Every block of the records is here as this program knows it. Not so at first: somebody may have changed one while the password was
   * checked, or what was damaged here came out of a copy.
   */
  #isProven = false
  #comparedAt = performance.now()
  #isClosed = false
  /** Size and type of every original, by digest; and those that the running write has added. */
  #known = new Map<string, Pick<LocalObjectReference, 'bytes' | 'mime'>>()
  #added: string[] = []
  /** Those that are still to come; and those of them that came with the running write. */
  #awaited = new Set<string>()
  #arrived: string[] = []
  /** Puts the originals that the running write has taken back into their records. */
  #taken: (() => void)[] = []
  /** Records whose originals are in order, as they were saved: they never change. And those of the running write. */
  readonly #seen = new WeakSet<object>()
  #looked: object[] = []
  #total = 0
  #copied = new Map<string, string>()
  /** Ends what was begun on it elsewhere. */
  readonly closing = new AbortController()
  /** Finds a damaged original somewhere else. */
  spare: ((reference: LocalObjectReference) => Uint8Array | undefined) | undefined

  constructor(db: DatabaseSync, file: string, { key, objectKey, namespace, rules, readOnly }: Parts) {
    this.#db = db
    this.file = file
    this.key = key
    this.objectKey = objectKey
    this.namespace = namespace
    this.#rules = rules
    this.#readOnly = readOnly
    this.#isWritable = readOnly || isWritable(file)
    // The first look takes back what a crash has left half written.
    this.#length = lengthIn(db)
    // Before the records are read: whoever exchanges them from here on is noticed.
    this.#remember()
    this.#head = headIn(db)
    this.#look()
  }

  #remember(version = fileVersion(this.file)) {
    this.#version = version
    // Reading it from another thread would take away the locks of whoever writes into it, and only this one looks for journals.
    if (isMainThread) this.#whole = wholeVersion(this.file)
  }

  #look() {
    const rows = this.#live().prepare('SELECT sha, bytes, mime FROM vault_objects').all() as unknown as (LocalObjectReference & {
      sha: string
    })[]
    this.#known = new Map(rows.map(({ sha, bytes, mime }) => [sha, { bytes, mime }]))
    this.#total = rows.reduce((sum, { bytes }) => sum + bytes, 0)
    this.#awaited = new Set(
      this.#live()
        .prepare(AWAITED)
        .all()
        .map(({ sha }) => String(sha)),
    )
  }

  #live() {
    if (this.#isClosed) throw fault('LOCAL_OBJECT_CLOSED')
    if (isMainThread && !this.#isWriting) setLateJournalAside(this.file, this.#whole)
    return this.#db
  }

  /** How long the sealed records are. */
  get recordsLength() {
    return this.#length
  }

  /** How many originals there are. */
  get size() {
    return this.#known.size
  }

  /** What every original here is. */
  *references(): Generator<LocalObjectReference> {
    for (const [sha, { bytes, mime }] of this.#known) yield { format: 'ZRN-LOCAL-OBJECT-1', sha, bytes, mime }
  }

  verify(reference: LocalObjectReference): boolean {
    if (this.#isClosed) throw fault('LOCAL_OBJECT_CLOSED')
    const found = context.reference(reference) && this.#known.get(reference.sha)
    return Boolean(found && found.bytes === reference.bytes && found.mime === reference.mime)
  }

  /** The originals that are still to come. */
  get awaited(): LocalObjectReference[] {
    return [...this.references()].filter(({ sha }) => this.#awaited.has(sha))
  }

  /** Whether an original is not only known, but here. */
  has = (reference: LocalObjectReference): boolean => this.verify(reference) && !this.#awaited.has(reference.sha)

  /** The bytes of an original, which are exactly those that were stored. */
  read(reference: LocalObjectReference): Buffer {
    if (!this.verify(reference)) throw fault('LOCAL_OBJECT_MISSING')
    const original = Buffer.allocUnsafe(reference.bytes)
    try {
      if (!this.has(reference)) throw fault('LOCAL_OBJECT_MISSING')
      this.#decrypt(reference, (chunk, at) => void chunk.copy(original, at))
      return original
    } catch (error) {
      const spare = this.spare?.(reference)
      if (!spare) throw error
      this.#mend(reference, asBuffer(spare))
      return asBuffer(spare)
    }
  }

  /** Puts a damaged original in order again. Where that fails, it was read all the same. */
  #mend(reference: LocalObjectReference, bytes: Buffer): void {
    if (this.#isWriting) return
    try {
      this.#writing(() => this.#replace(reference, bytes))
    } catch {
      // A full or failing drive: the backups go on having it.
    }
  }

  #replace(reference: LocalObjectReference, bytes: Buffer) {
    this.#db.prepare('DELETE FROM vault_chunks WHERE sha = ?').run(reference.sha)
    putChunks(this.#db, reference.sha, sealOriginal(this, reference, bytes))
    this.#arrive(reference)
  }

  /** Whether an original is as it was. Throws where the drive doesn't tell. */
  #isWhole(reference: LocalObjectReference): boolean {
    try {
      this.#decrypt(reference)
      return true
    } catch (error) {
      if ((error as { code?: string }).code === 'LOCAL_OBJECT_INTEGRITY') return false
      throw error
    }
  }

  /** Also where its place in the file is damaged. Throws where the drive doesn't tell. */
  #isLost(reference: LocalObjectReference): boolean {
    try {
      return !this.#isWhole(reference)
    } catch (error) {
      if (databaseSays(error, 'damaged')) return true
      throw error
    }
  }

  #decrypt(reference: LocalObjectReference, each?: (chunk: Buffer, at: number) => void): void {
    readOriginal(this.#live(), this, reference, each)
  }

  run<T>(work: () => T): T {
    this.#live()
    return context.run(this, work)
  }

  // ---- Writing. One write at a time, and nothing of it lasts before `write` has ended.

  /** Begins a write, unless one runs: until its end no other program changes the file. */
  claim(): void {
    if (!this.#isWriting) this.#begin()
  }

  #begin() {
    this.#live()
    if (this.#readOnly || this.#isWriting) throw fault('LOCAL_OBJECT_BUSY')
    this.#meetAgain()
    if (fileVersion(this.file) === this.#version && hasMuchRoom(this.#db)) {
      this.#giveRoomBack()
      // It has written everything anew, and somebody may have exchanged the file meanwhile.
      this.#meetAgain()
    }
    this.#db.exec('BEGIN IMMEDIATE')
    this.#setWriting(true)
  }

  /** What the records once took, before they lay in blocks. */
  #giveRoomBack() {
    try {
      this.#db.exec('VACUUM')
    } catch {
      // It takes as much room again, for a moment.
    }
  }

  #setWriting(is: boolean) {
    this.#isWriting = is
    if (is) inWriting.add(this.file)
    else inWriting.delete(this.file)
  }

  /** Takes back what was written since the last end of a write, so that the same records can be saved another time. */
  undo(): void {
    if (!this.#isWriting) return
    // A full disk has ended it already.
    if (this.#db.isTransaction) this.#db.exec('ROLLBACK')
    this.#setWriting(false)
    for (const sha of this.#added) {
      this.#total -= this.#known.get(sha)?.bytes ?? 0
      this.#known.delete(sha)
      this.#awaited.delete(sha)
    }
    for (const sha of this.#arrived) this.#awaited.add(sha)
    for (const back of this.#taken) back()
    this.#forget()
  }

  #end() {
    this.#db.exec('COMMIT')
    this.#setWriting(false)
    this.#remember()
    for (const record of this.#looked) this.#seen.add(record)
    this.#forget()
  }

  #forget() {
    this.#added = []
    this.#arrived = []
    this.#taken = []
    this.#looked = []
  }

  #writing<T>(work: () => T): T {
    this.#begin()
    try {
      // What is written here counts as left by this program, and so would another version that somebody has put in its place.
      if (!this.isOwn()) throw fault('LOCAL_OBJECT_OTHER_VERSION')
      const result = work()
      if (this.#isWriting) this.#end()
      return result
    } finally {
      this.undo()
    }
  }

  #put(bytes: Uint8Array, mime: unknown): LocalObjectReference {
    if (bytes.length === 0 || bytes.length > MAX_OBJECT || typeOf(bytes) !== mime) throw fault('LOCAL_OBJECT_INPUT')
    const sha = hash('sha256', bytes)
    const reference: LocalObjectReference = { format: 'ZRN-LOCAL-OBJECT-1', sha, bytes: bytes.length, mime: mime as string }
    if (this.#known.has(sha)) {
      if (!this.verify(reference)) throw fault('LOCAL_OBJECT_INTEGRITY')
      // Whoever adds a damaged receipt once more has it whole.
      if (!this.#isWhole(reference)) this.#replace(reference, asBuffer(bytes))
      return reference
    }
    this.#add(reference, sealOriginal(this, reference, asBuffer(bytes)))
    return reference
  }

  #arrive({ sha }: LocalObjectReference) {
    if (!this.#awaited.delete(sha)) return
    this.#arrived.push(sha)
    // Copies that had all there was lack this one.
    this.#copied.clear()
  }

  #add({ sha, bytes, mime }: LocalObjectReference, chunks: Iterable<Chunk>): void {
    if (this.#known.size >= MOST || this.#total + bytes > MAX_TOTAL) throw fault('LOCAL_OBJECT_LIMIT')
    this.#db.prepare('INSERT INTO vault_objects VALUES (?, ?, ?)').run(sha, bytes, mime)
    putChunks(this.#db, sha, chunks)
    this.#known.set(sha, { bytes, mime })
    this.#added.push(sha)
    this.#total += bytes
  }

  /** Stores one original. No records refer to it yet. */
  ingest(bytes: Uint8Array, mime: string): LocalObjectReference {
    return this.#writing(() => this.#put(bytes, mime))
  }

  /**
   * Begins a write: takes the originals that still stand in changed records into the container, and leaves references in their
   * place. `write` ends it, or `undo`.
   */
  take(records: BusinessRecords): void {
    this.#begin()
    try {
      for (const { item, put } of slots(records, this.#seen)) {
        const { data, type } = item
        if (context.candidate(data)) continue
        put({ data: this.#put(decode(data, MAX_OBJECT), type) })
        this.#taken.push(() => put({ data }))
      }
      this.#looked = this.#examine(records)
    } catch (error) {
      this.undo()
      throw error
    }
  }

  /** Looks through the saved records ahead, some with each step: the next `take` then has only those to look at that were changed. */
  *prepare(records: BusinessRecords): Generator<void> {
    for (const [name, list] of Object.entries({ ...records, activity: [] })) {
      if (!Array.isArray(list)) continue
      for (let at = 0; at < list.length; at += AT_ONCE) {
        const some = { [name]: (list as unknown[]).slice(at, at + AT_ONCE) } as unknown as BusinessRecords
        for (const record of this.#examine(some)) this.#seen.add(record)
        yield
      }
    }
  }

  /** Throws unless every reference in the records stands where it may, and fits its original. Answers what was looked at. */
  #examine(records: BusinessRecords): object[] {
    const filled = slots(records, this.#seen)
    requireOnlyInSlots(records, filled, this.#seen)
    for (const { item } of filled) this.#requireFitting(item)
    return Object.values(records).flatMap(list => (Array.isArray(list) ? (list as object[]).filter(isMembers) : []))
  }

  #requireFitting({ data, type, size, sha256 }: ReturnType<typeof slots>[number]['item']) {
    const { bytes, sha, mime } = data as LocalObjectReference
    const fits = this.verify(data as LocalObjectReference) && type === mime && (size ?? bytes) === bytes && (sha256 ?? sha) === sha
    if (!fits) throw fault('LOCAL_OBJECT_REFERENCE')
  }

  /** Writes the sealed records, under a new vault key if there is one. From here on the running write lasts. */
  write(content: SealedVault, key: Uint8Array = this.key): void {
    const next = requireKey(key)
    const isSame = next.equals(this.key)
    this.claim()
    try {
      if (!isSame) this.#db.prepare('UPDATE vault_header SET wrapped = ?').run(wrap(next, this.objectKey, this.namespace))
      putRecords(this.#db, content, this.#isProven)
      this.#end()
      this.#head = headOf(content.text)
      this.#length = content.length
      this.#isProven = true
    } catch (error) {
      next.fill(0)
      this.undo()
      throw error
    }
    // What was sealed under a key is known by it: so another one is another object.
    const unused = isSame ? next : this.key
    if (!isSame) this.key = next
    unused.fill(0)
  }

  /** Whether the file still is the one that this program read or wrote last, or holds the same records. */
  isOwn(): boolean {
    this.#live()
    return fileVersion(this.file) === this.#version || peekHead(this.file) === this.#head
  }

  /** How the sealed records begin, unless somebody else has changed them. */
  ownHead = (): string | undefined => (this.isOwn() ? this.#head : undefined)

  /** Whether these are the sealed records that this program read or wrote last. */
  holds = ({ iv }: Pick<VaultEnvelope, 'iv'>): boolean => this.#head.includes(`"iv":"${iv}"`)

  /**
   * A drive that was away and came back, or a synchronised folder, gives the file anew: the same records are the same business. What was
   * opened on a drive that nobody could write on stays so until it is opened once more.
   */
  #meetAgain() {
    const isDue = performance.now() - this.#comparedAt > COMPARED_EACH
    if (fileVersion(this.file) === this.#version && this.#isWritable && !isDue) return
    let db: DatabaseSync | undefined
    try {
      db = connect(plainPath(this.file), false)
      requireForm(db)
      const version = fileVersion(this.file)
      if (readHeader(db).namespace !== this.namespace || headIn(db) !== this.#head) throw fault('LOCAL_OBJECT_BACKUP_CHANGED')
      db.exec('PRAGMA journal_mode = DELETE; PRAGMA synchronous = EXTRA')
      this.#remember(version)
    } catch {
      // `isOwn` tells the rest.
      db?.close()
      return
    }
    this.#db.close()
    this.#db = db
    this.#isProven = false
    this.#comparedAt = performance.now()
    this.#isWritable = isWritable(this.file)
    this.#look()
  }

  /** Stores records with all their originals, and gives them with references in their place. */
  save(records: BusinessRecords, { credentials, key = this.key }: SaveOptions = {}): BusinessRecords {
    const copy = workingCopy(records)
    this.take(copy)
    try {
      this.#check(copy)
      const { salt = randomBytes(16).toString('base64'), recovery } = credentials ?? (this.#head ? envelope(directoryIn(this.#db)) : {})
      this.write(sealRecords(copy, key, salt, recovery), key)
      return copy
    } finally {
      this.undo()
    }
  }

  #check(records: BusinessRecords) {
    this.run(() => {
      this.#rules.validateDatabase(records)
      this.#rules.validate(records)
    })
  }

  // ---- Reading

  /** The object key as the header keeps it: another text with each vault key. */
  get wrapped(): string {
    return readHeader(this.#live()).wrapped
  }

  /** Copies the file as it is now into another one, in small steps between which others may read. Answers how many pages that were. */
  copyPages = (destination: string): Promise<number> => backup(this.#live(), destination, { rate: 64 })

  /** The sealed records. */
  records = (): SealedVault => recordsIn(this.#live(), spareBlocks(this.file))

  /** The sealed records, as a vault file would hold them. */
  envelope = (): Buffer => this.records().whole

  /** The current records, up to date and checked. */
  database(): BusinessRecords {
    return this.run(() => {
      const records = this.#rules.migrate(openVault(this.records(), this.key, this.#rules))
      requireOnlyInSlots(records, slots(records))
      this.#rules.validate(records)
      return records
    })
  }

  /** Reads every original that the records refer to, and throws unless all that are here are whole. */
  verifyAll(records = this.database()): { objects: number; bytes: number } {
    const references = new Map<string, LocalObjectReference>()
    for (const { item } of slots(records)) {
      if (!context.reference(item.data)) throw fault('LOCAL_OBJECT_REFERENCE')
      references.set(item.data.sha, item.data)
    }
    for (const reference of references.values()) {
      if (!this.verify(reference)) throw fault('LOCAL_OBJECT_MISSING')
      if (this.has(reference)) this.#decrypt(reference)
    }
    return { objects: references.size, bytes: references.values().reduce((sum, { bytes }) => sum + bytes, 0) }
  }

  /** Whether a file has all originals already, as `copyOriginals` left it. */
  isCopied = (file: string): boolean => this.#copied.get(file) === `${this.size} ${fileVersion(file)}`

  /** The originals that another container lacks. */
  missingIn = (target: Container): LocalObjectReference[] =>
    [...this.references()].filter(reference => this.has(reference) && !target.has(reference))

  /**
   * Gives another container the originals that it lacks, and reads them there: sealed as they are, unless one of the two was made anew
   * since, as in a recovery. One that is damaged here, and whole nowhere else, keeps no other one from being copied.
   */
  copyOriginals(target: Container, missing = this.missingIn(target)): void {
    const isSealedAlike = target.namespace === this.namespace && target.objectKey.equals(this.objectKey)
    const chunks = this.#live().prepare('SELECT "offset", bytes, iv, tag, payload FROM vault_chunks WHERE sha = ? ORDER BY "offset"')
    const lost: LocalObjectReference[] = []
    const chunksOf = ({ sha }: LocalObjectReference) => {
      try {
        return chunks.all(sha) as unknown as Chunk[]
      } catch {
        // A bad spot on the drive.
        return []
      }
    }
    for (const batch of batches(missing)) {
      const others = isSealedAlike ? target.#takeSealed(batch, chunksOf) : batch
      target.adopt(others, this)
      for (const reference of others) {
        if (target.verify(reference)) target.#decrypt(reference)
        else lost.push(reference)
      }
    }
    // Only what is damaged is lost. The drive may read the others another time.
    if (!lost.every(reference => this.#isLost(reference))) throw fault('LOCAL_OBJECT_BUSY')
    this.#copied.set(target.file, `${this.size} ${fileVersion(target.file)}`)
  }

  /** Takes originals sealed as they are. Answers those that aren't whole, and leaves them out. */
  #takeSealed(batch: readonly LocalObjectReference[], chunksOf: (reference: LocalObjectReference) => Chunk[]): LocalObjectReference[] {
    return this.#writing(() => {
      // Read as a whole before it is written: somebody who saves meanwhile waits for the reading.
      for (const reference of batch) {
        if (this.verify(reference)) this.#drop(reference)
        this.#add(reference, chunksOf(reference))
      }
      const damaged = batch.filter(reference => !this.#isWhole(reference))
      for (const reference of damaged) this.#drop(reference)
      return damaged
    })
  }

  #drop({ sha, bytes }: LocalObjectReference) {
    for (const table of ['vault_chunks', 'vault_objects']) this.#db.prepare(`DELETE FROM ${table} WHERE sha = ?`).run(sha)
    this.#known.delete(sha)
    this.#total -= bytes
  }

  /**
   * Takes originals from another store, before the records that refer to them. Answers those that it doesn't have whole. `mends`: also those
   * that are damaged here, for which all have to be read.
   */
  adopt(references: readonly LocalObjectReference[], source: context.Resolver, mends = false): LocalObjectReference[] {
    const isLost = (reference: LocalObjectReference) => {
      if (this.has(reference) && (!mends || this.#isWhole(reference))) return false
      const bytes = wholeIn(source, reference)
      if (bytes) this.#put(bytes, reference.mime)
      return !bytes
    }
    return this.#writing(() => references.filter(isLost))
  }

  /** Takes up originals that nobody has at the moment: records may refer to them, and their bytes are still to come. */
  expect(references: readonly LocalObjectReference[]): void {
    this.#writing(() => {
      for (const reference of references) {
        if (this.verify(reference)) continue
        this.#add(reference, [])
        this.#awaited.add(reference.sha)
      }
    })
  }

  close(): void {
    if (this.#isClosed) return
    this.#isClosed = true
    this.closing.abort()
    this.key.fill(0)
    this.objectKey.fill(0)
    this.#db.close()
  }
}

const AWAITED = 'SELECT sha FROM vault_objects WHERE NOT EXISTS (SELECT 1 FROM vault_chunks WHERE vault_chunks.sha = vault_objects.sha)'

function isWritable(file: string): boolean {
  try {
    accessSync(file, constants.W_OK)
    return true
  } catch {
    return false
  }
}

/** As the database cuts it off. */
const headOf = (content: Uint8Array): string => asBuffer(content).toString('utf8', 0, 1024).slice(0, 256)

/** An original out of some store, if it has it whole. */
export function wholeIn(source: context.Resolver, reference: LocalObjectReference): Uint8Array | undefined {
  try {
    const bytes = source.read(reference)
    return hash('sha256', bytes) === reference.sha && typeOf(bytes) === reference.mime ? bytes : undefined
  } catch {
    return undefined
  }
}

const BATCH = 32 * 1024 * 1024

/** Originals in portions that one write can take. */
export function* batches(references: readonly LocalObjectReference[]): Generator<LocalObjectReference[]> {
  let batch: LocalObjectReference[] = []
  let size = 0
  for (const reference of references) {
    batch.push(reference)
    size += reference.bytes
    if (size < BATCH) continue
    yield batch
    ;[batch, size] = [[], 0]
  }
  if (batch.length) yield batch
}
