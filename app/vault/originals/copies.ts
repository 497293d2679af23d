// Whole containers: a backup of one, a new one out of records or out of a vault file. Each is finished and checked under a name of
// its own before it gets its place.

import { hash, randomUUID } from 'node:crypto'
import { closeSync, mkdirSync, openSync, readdirSync, statfsSync } from 'node:fs'
import { basename, dirname, isAbsolute, join, normalize } from 'node:path'
import { reference, type Resolver } from '../../records/attachment-context.ts'
import { workingCopy } from '../../records/copy.ts'
import { digest } from '../../records/digest.ts'
import type { Rules } from '../../records/rules.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { databaseSays } from '../../shared/system-errors.ts'
import { damagedName, discard, flush, flushFolder, rename } from '../durable-write.ts'
import { envelope, type VaultEnvelope } from '../envelope.ts'
import { openVault } from '../seal.ts'
import { read } from '../vault-copy.ts'
import { batches, type Container, open } from './container.ts'
import { isContainer } from './database.ts'
import { setJournalAside } from './late-journal.ts'
import { entry, fault, isSameFile, plainPath } from './plain-path.ts'
import { slots } from './slots.ts'
import { create, type Proof, type Scope, UUID } from './publication.ts'

const MARGIN = 32 * 1024 * 1024

interface Options {
  afterStep?: (step: string) => void
}

const place = (path: unknown): string => {
  if (typeof path !== 'string' || !isAbsolute(path)) throw fault('LOCAL_OBJECT_LOCATION')
  return normalize(path)
}

/** Sealed anew by each save, the text tells one state of the records from every other. */
const stateOf = (container: Container) => hash('sha256', container.envelope())

/** Opens a finished container, reads all of it, and closes it. */
function examine(path: string, key: Uint8Array, rules: Rules) {
  const copy = open(path, key, rules, { readOnly: true })
  try {
    return { ...copy.verifyAll(), recordDigest: stateOf(copy) }
  } finally {
    copy.close()
  }
}

type Copied = Omit<Proof, 'recordDigest'> & { lost: string[] }

/**
 * Writes a complete and checked copy of an open container to another place, where there is nothing yet. Answers also what was lost: one
 * damaged receipt must not tie a business to a failing drive.
 */
export async function backup(container: Container, destination: string, rules: Rules, options: Options = {}): Promise<Copied> {
  const target = place(destination)
  if (target === container.file) throw fault('LOCAL_OBJECT_LOCATION')
  try {
    return { ...(await copyPages(container, target, rules, options)), lost: [] }
  } catch (error) {
    // Where the drive itself has gone, nothing is made in its place.
    if (!isDamage(error) || !entry(dirname(target))) throw error
  }
  plainPath(target, { absent: true })
  const [records, credentials] = [container.database(), envelope(container.envelope())]
  const { lost, ...proof } = restoreRecords({ destination: target, key: container.key, records, credentials, source: container }, rules)
  return { ...proof, pages: 0, lost }
}

/** Whether something in a store isn't what it was: an original, or a part of the file. */
const isDamage = (error: unknown) =>
  (error as { code?: string }).code === 'LOCAL_OBJECT_INTEGRITY' || databaseSays(error, 'unreadable', 'damaged')

async function copyPages(container: Container, target: string, rules: Rules, { afterStep }: Options): Promise<Proof> {
  const file = entry(plainPath(container.file))
  const snapshot = stateOf(container)
  const identity = digest([container.namespace, container.wrapped, `${file?.dev}`, `${file?.ino}`])
  const verify = (path: string) => {
    const found = examine(path, container.key, rules)
    const isSame = isSameFile(entry(container.file), file) && found.recordDigest === snapshot && stateOf(container) === snapshot
    if (!isSame) throw fault('LOCAL_OBJECT_BACKUP_CHANGED')
    return found
  }
  const scope: Scope = { kind: 'backup', source: container.file, identity, snapshot }
  const { proof } = await publish(target, container.key, scope, { verify, afterStep }, async staging => {
    requireRoom(target, file?.size ?? 0n)
    closeSync(openSync(staging, 'wx', 0o600))
    return container.copyPages(staging)
  })
  return proof
}

function requireRoom(target: string, size: bigint) {
  const { bavail, bsize } = statfsSync(dirname(target), { bigint: true })
  if (bavail * bsize < size + BigInt(MARGIN)) throw fault('LOCAL_OBJECT_BACKUP_SPACE')
}

interface Work<T> {
  verify: (path: string) => T
  afterStep?: ((step: string) => void) | undefined
}

/** Finishes what was interrupted, or publishes a new file. `make` writes it and answers how many pages it copied. */
async function publish<T extends Omit<Proof, 'pages'>>(
  target: string,
  key: Uint8Array,
  scope: Scope,
  work: Work<T>,
  make: (staging: string) => Promise<number>,
) {
  const publication = create({ destination: target, key, scope })
  const staging = `${target}${scope.kind === 'backup' ? '.pending-' : '.migration-'}${randomUUID()}`
  let isOurs = false
  try {
    const recovered = publication.recover(work)
    if (recovered) return recovered
    plainPath(target, { absent: true })
    mkdirSync(dirname(target), { recursive: true })
    dropUnfinished(target, '.pending-')
    isOurs = true
    const pages = await make(staging)
    const created = entry(staging)
    if (!created) throw fault('LOCAL_OBJECT_BACKUP_CHANGED')
    const journalStarting = () => void (isOurs = false)
    return publication.publish({ temp: staging, created, pages, journalStarting, ...work })
  } finally {
    publication.close()
    if (isOurs) drop(staging)
  }
}

/** What an interrupted copy has left, perhaps most of a memory stick. No journal names it, so nothing goes on from it. */
function dropUnfinished(target: string, ending: '.pending-' | '.restore-') {
  const start = basename(target) + ending
  for (const name of readdirSync(dirname(target))) {
    if (name.startsWith(start) && UNFINISHED.test(name.slice(start.length))) discard(join(dirname(target), name))
  }
}
const UNFINISHED = new RegExp(`^${UUID}(-journal)?$`)

const drop = (staging: string) => [staging, `${staging}-journal`].forEach(discard)

interface Rebuild {
  destination: string
  key: Uint8Array
  records: BusinessRecords
  credentials: Partial<Pick<VaultEnvelope, 'salt' | 'recovery'>>
  /** Where the originals are that the records refer to, as far as they are anywhere. */
  source?: Resolver | undefined
  /** Gives what lies at the destination another name, just before it is replaced, and answers which. */
  keep?: () => string | undefined
}

/**
 * Brings the originals that records refer to from another store, a portion at a time. Those that it doesn't have, or not whole, are
 * still to come; their names are the answer.
 */
export function* adoptOriginals(
  container: Container,
  records: BusinessRecords,
  source: Resolver,
  mends = false,
): Generator<void, string[]> {
  const items = slots(records).map(({ item }) => item)
  const missing = new Set<string>()
  for (const batch of batches(items.map(({ data }) => data).filter(reference))) {
    const absent = container.adopt(batch, source, mends)
    container.expect(absent)
    for (const { sha } of absent) missing.add(sha)
    yield
  }
  // The receipt of an expense stands among the documents as well: the user reads it once.
  const names = items.flatMap(({ name, data }) =>
    reference(data) && missing.has(data.sha) ? [[`${data.sha} ${name}`, name] as const] : [],
  )
  return [...new Map(names).values()]
}

/** Makes a container out of records and puts it in place of whatever lies at the destination. Answers also what is missing of them. */
export function restoreRecords(
  { destination, key, records, credentials, source, keep }: Rebuild,
  rules: Rules,
): { saved: BusinessRecords; lost: string[]; objects: number; bytes: number } {
  const target = plainPath(destination)
  const staging = `${target}.restore-${randomUUID()}`
  let container: Container | undefined
  try {
    mkdirSync(dirname(target), { recursive: true })
    dropUnfinished(target, '.restore-')
    container = open(staging, key, rules, { create: true })
    const copy = workingCopy(records)
    const lost = source ? all(adoptOriginals(container, copy, source)) : []
    const saved = container.save(copy, { credentials })
    const found = container.verifyAll(saved)
    container.close()
    flush(staging)
    plainPath(target)
    const kept = keep?.()
    try {
      setJournalAside(target, kept)
      rename(staging, target)
    } catch (error) {
      if (kept !== undefined) {
        // Its journal first: without that, what a crash has left half written would pass for whole.
        setJournalAside(kept, target)
        rename(kept, target)
      }
      throw error
    }
    flushFolder(dirname(target))
    return { saved, lost, ...found }
  } catch (error) {
    container?.close()
    drop(staging)
    throw error
  }
}

function all<T>(steps: Generator<void, T>): T {
  for (;;) {
    const { done, value } = steps.next()
    if (done) return value
  }
}

/**
 * Brings the originals that lie beside backups up to date, unless more than `most` bytes are missing there. Answers whether they are
 * complete.
 */
export function keepOriginals(container: Container, file: string, rules: Rules, most = Infinity): boolean {
  if (container.isCopied(file)) return true
  const copy = openCopy(container, file, rules)
  try {
    const missing = container.missingIn(copy)
    if (missing.reduce((sum, { bytes }) => sum + bytes, 0) > most) return false
    container.copyOriginals(copy, missing)
    return true
  } finally {
    copy.close()
  }
}

function openCopy(container: Container, file: string, rules: Rules): Container {
  try {
    return open(file, container.key, rules)
  } catch (error) {
    if (!isUseless(error)) throw error
  }
  const kept = damagedName(file)
  if (entry(file)) rename(file, kept)
  setJournalAside(file, kept)
  return open(file, container.key, rules, { create: container })
}

/**
 * Whether there is no store that could be used here, nor ever again. One that a newer program has written is fine, and a drive that
 * doesn't answer or another program that writes says nothing about what a file holds.
 */
const isUseless = (error: unknown) =>
  (error as { code?: string }).code?.startsWith('LOCAL_OBJECT_') || databaseSays(error, 'damaged', 'none')

interface Migration extends Options {
  /** A vault file, which stays as it is. */
  source: string
  destination: string
  key: Uint8Array
}

/** Makes a container with the records and originals of a vault file. */
export async function migrateLegacy({ source, destination, key, afterStep }: Migration, rules: Rules): Promise<{ sourceSHA256: string }> {
  const from = plainPath(source)
  const target = place(destination)
  if (isContainer(from)) throw fault('LOCAL_OBJECT_FORMAT')
  const bytes = read(from)
  const sourceSHA256 = hash('sha256', bytes)
  const file = entry(from)
  const { salt, recovery } = envelope(bytes)
  const records = rules.migrate(openVault(bytes, key, rules))
  rules.validate(records)

  const identity = digest([sourceSHA256, `${file?.dev}`, `${file?.ino}`])
  const verify = (path: string) => {
    const found = examine(path, key, rules)
    if (!isSameFile(entry(from), file) || hash('sha256', read(from)) !== sourceSHA256) throw fault('LOCAL_OBJECT_SOURCE_CHANGED')
    return found
  }
  const scope: Scope = { kind: 'migration', source: from, identity, snapshot: sourceSHA256 }
  await publish(target, key, scope, { verify, afterStep }, async staging => {
    const container = open(staging, key, rules, { create: true })
    try {
      container.save(records, { credentials: { salt, ...(recovery && { recovery }) } })
    } finally {
      container.close()
    }
    return 0
  })
  return { sourceSHA256 }
}
