// The sealed form of large records, envelope version 4. Ten years of a business are some hundred megabytes of text, of which a
// save changes a few lines. So the records lie in blocks, each compressed and sealed by itself, and a save takes over every
// block as it is whose records are still the same:
//
// - The envelope's `data` seals the head: the records without their long lists, and what each block is.
// - `blocks` holds the blocks, in the order in which the head names them. The head also knows how each is sealed, so none can be
//   exchanged for an older one, left out or moved.
// - A block is a compressed JSON list. Most hold neighbours of a list in the records. Some hold long texts, to which the others
//   refer by digest. Older entries of the activity log stay packed in memory, just as they come out of their block.

import { hash } from 'node:crypto'
import { compress, continueWith, type Pack, packOlder, packsOf, unpacked } from '../records/activity/packed.ts'
import { isMembers } from '../records/helpers.ts'
import { freezeDeep } from '../records/lasting.ts'
import type { AuditEntry, BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { freeBuffer } from '../shared/free-buffer.ts'
import { decrypt, encrypt } from './aes.ts'
import { asBuffer } from './durable-write.ts'
import { type Assets, type Digests, expander, refer } from './vault-codec.ts'

const ENCODING = 'ZRN-BLOCKS-1'

/** From this length of the plain text on, records are sealed like this. */
export const LARGE = 16 * 1024 * 1024

const MIB = 1024 * 1024
/** A block is full with this much text, and shorter lists stay in the head. Tests make both small. */
export const SIZE = { full: MIB, list: 50 }
/** A shorter one is written anew with what comes next, lest there be ever more of them. */
const isWorthKeeping = (length: number) => length >= SIZE.full / 4

/** More text than this can't come out of one block, nor out of all of them: a small file can hold an enormous one. */
const MOST = 256 * MIB
const MOST_TOGETHER = 2048 * MIB

/** As it stands in an envelope. Of a store, the data comes as it is. */
interface SealedText {
  readonly iv: string
  readonly tag: string
  readonly data: string | Uint8Array
}

interface Sealed {
  iv: string
  tag: string
  data: Buffer
}

/** What a head tells of a block: the list that it belongs to, or `assets`, or the packed entries in it. */
interface Listed extends Omit<Sealed, 'data'> {
  of: string
  /** Some of its texts are elsewhere. */
  refers?: true
  log?: Omit<Pack, 'packed'>
}

interface Head {
  recordEncoding: typeof ENCODING
  blocks: Listed[]
  records: BusinessRecords
}

export interface SealedRecords {
  head: Sealed
  blocks: Buffer[]
}

// ---- What was sealed before

interface Block extends Sealed {
  key: Uint8Array
  entries: readonly object[]
  assets: Assets
}

/** By their first record. Saved records never change, so neither does what was made of them. */
const known = new WeakMap<object, Block>()
const knownPacks = new WeakMap<Pack, Sealed & { key: Uint8Array }>()
/** Long texts by digest, those of the records that were sealed last under a key. They go with it. */
const knownAssets = new WeakMap<Uint8Array, Map<string, Sealed>>()

/** Whoever changed the records of a known block in place would find his change on the screen, and never again: so nobody can. */
function remember(block: Block) {
  for (const entry of block.entries) freezeDeep(entry)
  known.set(block.entries[0]!, block)
}

const isSame = ({ entries }: Block, list: readonly object[], at: number) => entries.every((entry, i) => entry === list[at + i])

/** Compresses and seals a text, and makes sure that it comes back: a block that doesn't open would be taken over by every save. */
function sealText(key: Uint8Array, text: Buffer): Sealed {
  const packed = compress(text)
  if (!unpacked(packed, text.length, found => found.equals(text))) throw new Error('Compressed data does not unpack.')
  freeBuffer(text)
  return sealPacked(key, packed)
}

function sealPacked(key: Uint8Array, packed: Buffer): Sealed {
  const { iv, tag, data } = encrypt(key, packed)
  if (!decrypt(key, { iv, tag, data }).equals(packed)) throw new Error('Encrypted data does not decrypt.')
  return { iv: iv.toString('base64'), tag: tag.toString('base64'), data }
}

// ---- Sealing

/** Records, sealed: their head and their blocks. Packs the older part of their activity log, which changes nothing for readers. */
export function encodeBlocks(records: BusinessRecords, key: Uint8Array): SealedRecords {
  packOlder(records)
  const listed: Listed[] = []
  const blocks: Buffer[] = []
  const add = (of: string, { iv, tag, data }: Sealed, more: Pick<Listed, 'refers' | 'log'> = {}) => {
    listed.push({ of, iv, tag, ...more })
    blocks.push(data)
  }

  const assets: Assets = new Map()
  const digests: Digests = new Map()
  let rest: unknown = records
  for (const [way, list] of longLists(records)) {
    rest = withList(rest, way, [])
    for (const block of blocksOf(list, key, digests)) {
      for (const [sha256, text] of block.assets) assets.set(sha256, text)
      add(way.join('.'), block, block.assets.size ? { refers: true } : {})
    }
  }
  for (const pack of packsOf(records.activity)) {
    const { packed, ...log } = pack
    const sealed = knownPacks.get(pack)
    const own = sealed?.key === key ? sealed : { key, ...sealPacked(key, packed) }
    knownPacks.set(pack, own)
    add('activity', own, { log })
  }

  const head = refer(rest, assets, digests)
  const used = new Map<string, Sealed>()
  for (const [sha256, text] of assets) {
    const sealed = knownAssets.get(key)?.get(sha256) ?? sealText(key, Buffer.from(JSON.stringify([text])))
    used.set(sha256, sealed)
    add('assets', sealed)
  }
  knownAssets.set(key, used)
  return { head: sealText(key, Buffer.from(JSON.stringify({ recordEncoding: ENCODING, blocks: listed, records: head }))), blocks }
}

/** Where lists of records stand: at the top, and once more in what waits to be sent to other computers, which holds the same records. */
const PLACES = [[], ['sync99', 'pending', 'snapshot', 'fields'], ['cloudPublish116', 'snapshot', 'fields']]

const memberOf = (value: unknown, name: string) => (isMembers(value) ? value[name] : undefined)

/** The lists that get blocks of their own, each with the way to it. */
const longLists = (records: BusinessRecords): [way: string[], list: object[]][] =>
  PLACES.flatMap(place =>
    Object.entries<unknown>({ ...(place.reduce<unknown>(memberOf, records) as object | undefined) }).flatMap(([name, list]) =>
      Array.isArray(list) && list.length >= SIZE.list && list.every(isMembers)
        ? [[[...place, name], list] satisfies [string[], object[]]]
        : [],
    ),
  )

/** A copy with another list at the end of the way. */
function withList(value: unknown, [name, ...way]: readonly string[], list: readonly object[]): unknown {
  return name === undefined ? list : { ...(value as object), [name]: withList(memberOf(value, name), way, list) }
}

/** Seals the blocks of saved records ahead, one at a time: the first save then finds them. */
export function* prepareBlocks(records: BusinessRecords, key: Uint8Array): Generator {
  const digests: Digests = new Map()
  for (const [, list] of longLists(records)) yield* blocksOf(list, key, digests)
}

/** A list in blocks: those that were sealed before, wherever they stand in it now, and new ones for what lies between. */
function* blocksOf(list: readonly object[], key: Uint8Array, digests: Digests): Generator<Block> {
  let texts: string[] = []
  let length = 0
  let assets: Assets = new Map()
  let start = 0

  function* close(end: number) {
    if (end === start) return
    const entries = list.slice(start, end)
    const block = { key, entries, assets, ...sealText(key, Buffer.from(`[${texts.join(',\n')}]`)) }
    if (isWorthKeeping(length)) remember(block)
    ;[texts, length, assets, start] = [[], 0, new Map(), end]
    yield block
  }

  for (let at = 0; at < list.length; ) {
    const entry = list[at]!
    const block = known.get(entry)
    if (block?.key === key && isSame(block, list, at)) {
      yield* close(at)
      yield block
      at += block.entries.length
      start = at
      continue
    }
    const text = JSON.stringify(refer(entry, assets, digests))
    texts.push(text)
    length += text.length
    at++
    if (length >= SIZE.full) yield* close(at)
  }
  yield* close(list.length)
}

// ---- Opening

const open = (key: Uint8Array, { iv, tag, data }: Sealed): Buffer =>
  decrypt(key, { iv: Buffer.from(iv, 'base64'), tag: Buffer.from(tag, 'base64'), data })

const bytesOf = (data: string | Uint8Array): Buffer => (typeof data === 'string' ? Buffer.from(data, 'base64') : asBuffer(data))

/**
 * The records from their sealed head and blocks. The activity log stays packed, but for its newest entries. `keeps`: the next
 * save takes over the blocks, so what lies in them can't be changed in place from now on.
 */
export function decodeBlocks(
  sealedHead: SealedText,
  blocks: readonly (string | Uint8Array)[],
  key: Uint8Array,
  { keeps = false } = {},
): BusinessRecords {
  const head = unpacked(
    open(key, { ...sealedHead, data: bytesOf(sealedHead.data) }),
    MOST,
    text => JSON.parse(text.toString()) as Partial<Head> | null,
  )
  const { recordEncoding, blocks: listed, records } = head ?? {}
  if (recordEncoding !== ENCODING || !Array.isArray(listed) || listed.length !== blocks.length || !isMembers(records)) {
    throw refusal('Invalid compact encrypted records. Restore a verified backup.')
  }

  let left = MOST_TOGETHER
  const unpack = (packed: Buffer): { entries: object[]; length: number } => {
    const found = unpacked(packed, Math.min(MOST, left), text => ({
      entries: JSON.parse(text.toString()) as object[],
      length: text.length,
    }))
    freeBuffer(packed)
    left -= found.length
    return found
  }

  const assets: Assets = new Map()
  const sealedAssets = new Map<string, Sealed>()
  const lists = new Map<string, (Block & { refers: boolean; length: number })[]>()
  const packs: Pack[] = []
  for (const [i, { of, iv, tag, log, refers = false }] of listed.entries()) {
    const sealed = { key, iv, tag, data: bytesOf(blocks[i]!) }
    const packed = open(key, sealed)
    if (log) {
      const pack = { ...log, packed }
      knownPacks.set(pack, sealed)
      packs.push(pack)
      continue
    }
    const unpacked = unpack(packed)
    if (of !== 'assets') lists.set(of, [...(lists.get(of) ?? []), { ...sealed, ...unpacked, assets: new Map(), refers }])
    else {
      for (const text of unpacked.entries.map(String)) {
        const sha256 = hash('sha256', text)
        assets.set(sha256, text)
        sealedAssets.set(sha256, sealed)
      }
    }
  }

  const expand = expander(assets)
  const whole = expand(records) as Record<string, unknown>
  for (const [name, parts] of lists) {
    for (const { refers, length, ...block } of parts) {
      if (refers) expand(block.entries, block.assets)
      if (keeps && isWorthKeeping(length)) remember(block)
    }
    const way = name.split('.')
    const holder = way.slice(0, -1).reduce<unknown>(memberOf, whole) as Record<string, unknown>
    holder[way.at(-1)!] = parts.flatMap(({ entries }) => entries)
  }
  if (keeps) knownAssets.set(key, sealedAssets)
  if (packs.length) continueWith(whole['activity'] as AuditEntry[], packs)
  return whole as unknown as BusinessRecords
}
