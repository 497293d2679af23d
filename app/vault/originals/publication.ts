// Puts a finished container at its destination, so that a crash at any moment leaves a state from which the next attempt goes on.
// A sealed journal beside the destination says which file it is. It has two names for a moment, as the file itself has:
//
// 1 `.publication.prepare`: the journal is written
// 2 `.publication`: it counts, and its first name goes
// 3 the destination becomes a second name of the finished file, whose first name goes
// 4 the file is checked where it is now, and the journal goes
//
// Nothing is removed that isn't proven to be what the journal says. Whatever else is found is refused and stays.

import { createHash, createHmac } from 'node:crypto'
import { type BigIntStats, closeSync, fstatSync, fsyncSync, linkSync, openSync, readSync, writeFileSync } from 'node:fs'
import { dirname, isAbsolute, normalize } from 'node:path'
import { hasExactly } from '../../records/helpers.ts'
import { isDigest } from '../../records/values.ts'
import { codedRefusal } from '../../shared/refusal.ts'
import { decrypt, encrypt } from '../aes.ts'
import { decoded } from '../base64.ts'
import { flushFolder, remove as removeFile, rename } from '../durable-write.ts'
import { entry, isSameFile, requirePlainFolders } from './plain-path.ts'

const LABEL = 'ZRN-PUBLICATION-JOURNAL-KEY-01'
const MAX_JOURNAL = 16_384
const MAX_FILE = 128n * 1024n ** 3n
const PIECE = 64 * 1024

/** What is published: only the same work may be taken up again after a crash. */
export interface Scope {
  kind: 'backup' | 'migration'
  source: string
  /** Of the source file and its key. */
  identity: string
  /** Of the records. */
  snapshot: string
}

export interface Proof {
  objects: number
  bytes: number
  pages: number
  recordDigest: string
}

interface Entry {
  v: 1
  scope: Scope
  destination: string
  temp: string
  file: { dev: string; ino: string; size: string; hash: string }
  proof: Proof
}

/** Opens a container and checks all of it. */
export type Verify<T> = (path: string) => T

type Verified = Omit<Proof, 'pages'>

interface Work<T> {
  verify: Verify<T>
  afterStep?: ((step: Step) => void) | undefined
}
type Step = 'verified' | 'publication-prepared' | 'publication-intent-linked' | 'publication-linked' | 'publication-unlinked'

interface Start<T> extends Work<T> {
  /** The finished file, and how it looked when the caller made it. */
  temp: string
  created: BigIntStats
  pages?: number
  /** From here on the caller must leave the file alone. */
  journalStarting?: (() => void) | undefined
}

const needsRecovery = () =>
  codedRefusal(
    'LOCAL_OBJECT_PUBLICATION_RECOVERY_REQUIRED',
    'Backup publication needs recovery. Keep the source and pending files, then retry the same backup destination with the original business open.',
  )

function insist(condition: unknown): asserts condition {
  if (!condition) throw needsRecovery()
}

const isCount = (value: unknown) => Number.isSafeInteger(value) && (value as number) >= 0

export const UUID = '[\\da-f]{8}(-[\\da-f]{4}){3}-[\\da-f]{12}'
const ENDINGS = { backup: new RegExp(`^\\.pending-${UUID}$`), migration: new RegExp(`^\\.migration-${UUID}$`) }

function insistOnFolders(path: string) {
  try {
    requirePlainFolders(path)
  } catch {
    throw needsRecovery()
  }
}

/** The file at a path; refused unless it is an ordinary one with so many names. */
function look(path: string, names: readonly bigint[]): BigIntStats | undefined {
  insistOnFolders(path)
  const found = entry(path)
  insist(!found || (found.isFile() && found.ino > 0n && names.includes(found.nlink)))
  return found
}

const isUntouched = (one: BigIntStats | undefined, other: BigIntStats | undefined) =>
  isSameFile(one, other) &&
  (['size', 'mtimeNs', 'ctimeNs', 'nlink'] as const).every(part => (one as BigIntStats)[part] === (other as BigIntStats)[part])

/** Reads a file that nobody touches meanwhile. */
function readStable(path: string, names: readonly bigint[], { journal = false, flush = false } = {}) {
  const found = look(path, names)
  insist(found && found.size > 0n && found.size <= (journal ? BigInt(MAX_JOURNAL) : MAX_FILE))
  const handle = openSync(path, flush ? 'r+' : 'r')
  try {
    insist(isUntouched(fstatSync(handle, { bigint: true }), found))
    const digest = createHash('sha256')
    const piece = Buffer.allocUnsafe(journal ? MAX_JOURNAL : PIECE)
    const parts: Buffer[] = []
    for (let length = readSync(handle, piece); length > 0; length = readSync(handle, piece)) {
      digest.update(piece.subarray(0, length))
      if (journal) parts.push(Buffer.from(piece.subarray(0, length)))
    }
    if (flush) fsyncSync(handle)
    insist(isUntouched(fstatSync(handle, { bigint: true }), found) && isUntouched(look(path, names), found))
    return { found, digest: digest.digest('hex'), bytes: Buffer.concat(parts) }
  } finally {
    closeSync(handle)
  }
}

/** A crash came while the journal was written: nothing has happened yet. */
const isTorn = (journal: string, { size }: BigIntStats) =>
  size === 0n || !readStable(journal, [1n], { journal: true }).bytes.toString().endsWith('}')

/** Gives a file a second name. Memory sticks know none: there it moves, which is as good for all that follows. */
function name(file: string, second: string) {
  try {
    linkSync(file, second)
  } catch (error) {
    if (!WITHOUT_LINKS.has((error as NodeJS.ErrnoException).code ?? '') || entry(second)) throw error
    rename(file, second)
  }
  flushFolder(dirname(second))
}
const WITHOUT_LINKS = new Set(['EPERM', 'ENOTSUP', 'ENOSYS', 'EOPNOTSUPP', 'EINVAL', 'EMLINK'])

function remove(path: string, seen: BigIntStats | undefined) {
  insist(seen && isUntouched(look(path, [seen.nlink]), seen))
  removeFile(path)
  flushFolder(dirname(path))
}

export function create({ destination, key, scope }: { destination: string; key: Uint8Array; scope: Scope }) {
  insist(typeof destination === 'string' && isAbsolute(destination) && destination.length <= 2048)
  const target = normalize(destination)
  insistOnFolders(target)
  insist(key instanceof Uint8Array && key.length === 32 && hasExactly(scope, ['kind', 'source', 'identity', 'snapshot']))
  const { kind, source, identity, snapshot } = scope
  insist(Object.hasOwn(ENDINGS, kind) && isAbsolute(source) && normalize(source) === source && source !== target)
  insist(isDigest(identity) && isDigest(snapshot))
  const own = JSON.stringify({ kind, source, identity, snapshot })

  const journalKey = createHmac('sha256', key).update(LABEL).digest()
  const bound = JSON.stringify([LABEL, target])
  const intent = `${target}.publication`
  const prepared = `${intent}.prepare`
  let closed = false

  function seal(record: Entry): string {
    const { iv, tag, data } = encrypt(journalKey, Buffer.from(JSON.stringify(record)), bound)
    const [ivText, tagText, dataText] = [iv, tag, data].map(part => part.toString('base64'))
    const text = JSON.stringify({ v: 1, iv: ivText, tag: tagText, data: dataText })
    insist(text.length <= MAX_JOURNAL)
    return text
  }

  function unseal(bytes: Buffer): Entry {
    try {
      const sealed = JSON.parse(bytes.toString()) as Record<'v' | 'iv' | 'tag' | 'data', unknown>
      const data = Buffer.from(String(sealed.data), 'base64')
      const [iv, tag] = [decoded(sealed.iv, 12), decoded(sealed.tag, 16)]
      insist(hasExactly(sealed, ['v', 'iv', 'tag', 'data']) && sealed.v === 1 && iv && tag)
      insist([iv, tag, data].every((part, i) => part.toString('base64') === [sealed.iv, sealed.tag, sealed.data][i]))
      const record = JSON.parse(decrypt(journalKey, { iv, tag, data }, bound).toString()) as Entry
      insist(isValid(record))
      return record
    } catch {
      throw needsRecovery()
    }
  }

  function isValid(record: Entry): boolean {
    const { v, scope: found, destination: to, temp, file, proof } = record
    const whole = (text: unknown): text is string => typeof text === 'string' && /^(0|[1-9]\d*)$/.test(text)
    return (
      hasExactly(record, ['v', 'scope', 'destination', 'temp', 'file', 'proof']) &&
      v === 1 &&
      to === target &&
      JSON.stringify(found) === own &&
      isStaging(temp) &&
      hasExactly(file, ['dev', 'ino', 'size', 'hash']) &&
      isDigest(file.hash) &&
      whole(file.dev) &&
      whole(file.ino) &&
      whole(file.size) &&
      BigInt(file.ino) > 0n &&
      BigInt(file.size) > 0n &&
      BigInt(file.size) <= MAX_FILE &&
      isProof(proof)
    )
  }

  const isStaging = (temp: unknown) =>
    typeof temp === 'string' && normalize(temp) === temp && temp.startsWith(target) && ENDINGS[kind].test(temp.slice(target.length))

  const isProof = (proof: Proof) =>
    hasExactly(proof, ['objects', 'bytes', 'pages', 'recordDigest']) &&
    [proof.objects, proof.bytes, proof.pages].every(isCount) &&
    BigInt(proof.bytes) <= MAX_FILE &&
    isDigest(proof.recordDigest)

  /** The journal with all its names, if there is one. */
  function journal() {
    insist(!closed)
    const names = { intent: look(intent, [1n, 2n]), prepared: look(prepared, [1n, 2n]) }
    const present = [names.intent, names.prepared].filter(found => found !== undefined)
    const [first, second] = present
    if (!first) return undefined
    insist(present.every(({ nlink, size }) => nlink === BigInt(present.length) && size <= MAX_JOURNAL))
    insist(!second || isSameFile(first, second))
    const path = names.intent ? intent : prepared
    if (!names.intent && isTorn(path, first)) {
      remove(prepared, first)
      return undefined
    }
    const { found, digest, bytes } = readStable(path, [first.nlink], { journal: true })
    insist(isUntouched(found, first))
    return { ...names, path, digest, found, record: unseal(bytes) }
  }
  type Journal = NonNullable<ReturnType<typeof journal>>

  function sameJournal(before: Journal): Journal {
    const now = journal()
    insist(now && now.digest === before.digest && isSameFile(now.found, before.found))
    return now
  }

  /** Which of the names of the finished file are there. */
  function data({ temp, file }: Entry) {
    const names = { staged: look(temp, [1n, 2n]), published: look(target, [1n, 2n]) }
    const present = [names.staged, names.published].filter(found => found !== undefined)
    insist(present.length > 0 && present.every(({ size, nlink }) => `${size}` === file.size && nlink === BigInt(present.length)))
    insist(present.length < 2 || isSameFile(names.staged, names.published))
    // A memory stick numbers its files anew whenever it is connected. What a file holds tells that it is the one.
    const { digest } = readStable(names.published ? target : temp, [BigInt(present.length)])
    insist(digest === file.hash)
    return names
  }

  function finish<T extends Verified>(start: Journal, { verify, afterStep }: Work<T>): { proof: Proof; verified: T } {
    const { record } = start
    data(record)
    let now = sameJournal(start)
    const flushed = readStable(now.path, [now.found.nlink], { journal: true, flush: true })
    insist(flushed.digest === start.digest && isSameFile(flushed.found, start.found))
    flushFolder(dirname(intent))
    if (!now.intent) {
      name(prepared, intent)
      afterStep?.('publication-intent-linked')
    }
    now = sameJournal(start)
    if (now.prepared) remove(prepared, now.prepared)

    const before = data(record)
    sameJournal(start)
    if (!before.published) {
      name(record.temp, target)
      afterStep?.('publication-linked')
    }
    const linked = data(record)
    sameJournal(start)
    if (linked.staged) {
      insist(linked.published)
      remove(record.temp, linked.staged)
      afterStep?.('publication-unlinked')
    }

    const last = readStable(target, [1n], { flush: true })
    insist(last.digest === record.file.hash)
    const verified = verify(target)
    const { recordDigest, objects, bytes } = verified
    insist(recordDigest === record.proof.recordDigest && objects === record.proof.objects && bytes === record.proof.bytes)
    insist(isUntouched(look(target, [1n]), last.found))
    remove(intent, sameJournal(start).intent)
    return { proof: Object.freeze({ ...record.proof }), verified }
  }

  return {
    /** Takes up what a crash has interrupted; nothing where there is no such thing. */
    recover<T extends Verified>(work: Work<T>) {
      const found = journal()
      return found && finish(found, work)
    },

    publish<T extends Verified>({ temp, created, pages = 0, journalStarting, ...work }: Start<T>) {
      insist(!closed && isStaging(temp) && created.isFile() && created.ino > 0n && created.nlink === 1n && isCount(pages))
      const requireFree = () => insist(!look(intent, [1n, 2n]) && !look(prepared, [1n, 2n]) && !look(target, [1n, 2n]))
      requireFree()
      const { found, digest } = readStable(temp, [1n], { flush: true })
      insist(isSameFile(found, created))
      const { objects, bytes, recordDigest } = work.verify(temp)
      const proof = { objects, bytes, pages, recordDigest }
      insist(isProof(proof) && isUntouched(look(temp, [1n]), found))
      work.afterStep?.('verified')
      insist(isUntouched(look(temp, [1n]), found))
      requireFree()

      const file = { dev: `${found.dev}`, ino: `${found.ino}`, size: `${found.size}`, hash: digest }
      const record: Entry = { v: 1, scope: { kind, source, identity, snapshot }, destination: target, temp, file, proof }
      journalStarting?.()
      writeFileSync(prepared, seal(record), { flag: 'wx', mode: 0o600, flush: true })
      flushFolder(dirname(prepared))
      work.afterStep?.('publication-prepared')
      const started = journal()
      insist(started)
      return finish(started, work)
    },

    close() {
      closed = true
      journalKey.fill(0)
    },
  }
}
