// The older part of a long log lies packed, in memory as in the vault: it is two thirds of all records, and only the history
// reads it. `records.activity` holds the newest entries; where there are more, they stand behind its oldest one.

import { hash } from 'node:crypto'
import { constants, zstdCompressSync, zstdDecompressSync } from 'node:zlib'
import type { AuditEntry, BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { freeBuffer } from '../../shared/free-buffer.ts'
import { digest } from '../digest.ts'

/** So many entries are packed together, and at least as many always stay as they are. */
const TOGETHER = 500

/** More text than this can't come out of one pack. */
const MOST = 256 * 1024 * 1024

type Log = readonly AuditEntry[]

/** Neighbours in the log, with what must be known of them without unpacking. */
export interface Pack {
  /** Numbers of the oldest and the newest entry. */
  readonly first: number
  readonly last: number
  /** Hash of the entry before the oldest one, and of the newest one. */
  readonly previousHash: string | null
  readonly hash: string
  /** Who acted, by id. */
  readonly users: readonly (readonly [id: string, name: string])[]
  /** The entries as a compressed JSON list, each on a line, the oldest first. */
  readonly packed: Buffer
}

/** What lies before an entry, the oldest first. All copies of the records share their entries, and so these. */
const before = new WeakMap<AuditEntry, readonly Pack[]>()

export const packsOf = (activity: Log): readonly Pack[] => {
  const oldest = activity.at(-1)
  return (oldest && before.get(oldest)) ?? []
}

/** Puts what was packed behind the oldest of these entries again. */
export function continueWith(activity: Log, packs: readonly Pack[]): void {
  const oldest = activity.at(-1)
  if (oldest && packs.length) before.set(oldest, packs)
}

/** Packs the older part of a log that has become long. For everybody who reads the history, nothing changes. */
export function packOlder(records: BusinessRecords): void {
  const { activity } = records
  if (activity.length < 3 * TOGETHER) return
  const packs = [...packsOf(activity)]
  let left = activity.length
  for (; left >= 2 * TOGETHER; left -= TOGETHER) packs.push(pack(activity.slice(left - TOGETHER, left)))
  records.activity = activity.slice(0, left)
  continueWith(records.activity, packs)
}

function pack(newestFirst: Log): Pack {
  const [oldest, newest] = [newestFirst.at(-1)!, newestFirst[0]!]
  const text = `[${newestFirst
    .toReversed()
    .map(entry => JSON.stringify(entry))
    .join(',\n')}]`
  const packed = {
    first: oldest.sequence,
    last: newest.sequence,
    previousHash: oldest.previousHash,
    hash: newest.hash,
    users: [...usersOf(newestFirst)],
    packed: compress(Buffer.from(text)),
  }
  proven.add(packed)
  return packed
}

/** Quick rather than small: the texts are so much alike that more effort gains next to nothing. */
export const compress = (text: Buffer): Buffer => zstdCompressSync(text, { params: { [constants.ZSTD_c_compressionLevel]: 1 } })

/** Most texts fit into one piece. Otherwise they would be put together from many small ones. */
const PIECE = 2 * 1024 * 1024

/** Unpacks a text for `read`, which keeps nothing of it. More than `most` bytes never come out: a small file can hold an enormous one. */
export function unpacked<T>(packed: Uint8Array, most: number, read: (text: Buffer) => T): T {
  const text = zstdDecompressSync(packed, { maxOutputLength: most, chunkSize: PIECE })
  try {
    return read(text)
  } finally {
    freeBuffer(text)
  }
}

/** The names under which users acted, by id: of several, that in the oldest entry. */
export function usersOf(newestFirst: Iterable<AuditEntry>, users = new Map<string, string>()): Map<string, string> {
  for (const { actor } of newestFirst) if (actor.userId) users.set(actor.userId, actor.name || actor.role || 'Unknown')
  return users
}

export const entriesIn = ({ packed }: Pack): AuditEntry[] =>
  unpacked(packed, MOST, text => JSON.parse(text.toString()) as AuditEntry[]).toReversed()

/** All entries, newest first. Packed ones are read piece by piece, and not kept. */
export function* allEntries(activity: Log): Generator<AuditEntry> {
  yield* activity
  for (const pack of packsOf(activity).toReversed()) yield* entriesIn(pack)
}

/** What was found in a pack, by its action. */
const found = new WeakMap<Pack, Map<string, readonly AuditEntry[]>>()

/** All entries of one action, newest first. Of the packed ones only these are read, and once. */
export function* entriesOf(activity: Log, action: string): Generator<AuditEntry> {
  yield* activity.filter(entry => entry.action === action)
  for (const pack of packsOf(activity).toReversed()) {
    const known = found.get(pack) ?? new Map<string, readonly AuditEntry[]>()
    found.set(pack, known)
    if (!known.has(action)) known.set(action, entriesWith(pack, action))
    yield* known.get(action) ?? []
  }
}

function entriesWith({ packed }: Pack, action: string): AuditEntry[] {
  const member = `"action":${JSON.stringify(action)}`
  return unpacked(packed, MOST, text => {
    if (!text.includes(member)) return []
    const lines = text.toString().slice(1, -1).split(',\n')
    const entries = lines.filter(line => line.includes(member)).map(line => JSON.parse(line) as AuditEntry)
    return entries.filter(entry => entry.action === action).toReversed()
  })
}

// ---- The chain through them

const UNSOUND = 'Financial history verification failed. Restore a verified backup; records were not reset.'

/** Packs in which every entry was found as it was written. */
const proven = new WeakSet<Pack>()

type End = Pick<AuditEntry, 'sequence' | 'hash'>

/** Where the chain of the packed entries ends. Throws unless each pack goes on where the one before it ended. */
export function endOfPacked(activity: Log): End | undefined {
  let end: End | undefined
  for (const { first, last, previousHash, hash } of packsOf(activity)) {
    if (first !== (end?.sequence ?? 0) + 1 || previousHash !== (end?.hash ?? null)) throw refusal(UNSOUND)
    end = { sequence: last, hash }
  }
  return end
}

/** Those whose entries nobody has looked at since they came out of a file. */
export const unproven = (activity: Log): Pack[] => packsOf(activity).filter(pack => !proven.has(pack))

/** Throws unless every packed entry is as it was written and in its place. */
export function prove(activity: Log): void {
  for (const pack of unproven(activity)) provePack(pack)
}

/** An entry ends like this, and its hash is taken over all that stands before. */
const END = /^"sequence":(\d+),"previousHash":(?:null|"([0-9a-f]{64})"),"hash":"([0-9a-f]{64})"\}$/
const HASH = ',"hash":""}'.length + 64

/** Throws unless the entries of a pack are sound. Their text is what was hashed, so nothing has to be written out again. */
export function provePack(pack: Pack): void {
  const end = unpacked(pack.packed, MOST, text => endOf(pack, text))
  if (end.sequence !== pack.last || end.hash !== pack.hash) throw refusal(UNSOUND)
  proven.add(pack)
}

function endOf(pack: Pack, text: Buffer): End {
  let end: End = { sequence: pack.first - 1, hash: pack.previousHash ?? '' }
  for (let start = 1; start < text.length; ) {
    const line = text.indexOf('\n', start)
    const stop = line < 0 ? text.length - 1 : line - 1
    const [found, sequence = '', previousHash = '', own = ''] =
      END.exec(text.toString('latin1', Math.max(start, text.lastIndexOf('"sequence":', stop)), stop)) ?? []
    const entry = found
      ? { sequence: Number(sequence), previousHash, hash: own }
      : (JSON.parse(text.toString('utf8', start, stop)) as AuditEntry)
    text.write('}', stop - HASH)
    const actual = found ? hash('sha256', text.subarray(start, stop - HASH + 1)) : digest({ ...entry, hash: undefined })
    const follows = entry.sequence === end.sequence + 1 && (entry.previousHash ?? '') === end.hash
    if (!follows || entry.hash !== actual) throw refusal(UNSOUND)
    end = entry
    start = line < 0 ? text.length : line + 1
  }
  return end
}
