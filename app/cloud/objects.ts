// A snapshot as it travels: every receipt, photo, document and logo is replaced by what it is, and goes by itself, once. There are two
// forms. In the first, originals come back into the records as text. In the second, records that refer to a store go on referring to it.

import { hash } from 'node:crypto'
import { candidate, reader, reference as isLocalReference, run, verify } from '../records/attachment-context.ts'
import { decode } from '../records/attachments.ts'
import { hasExactly, isMembers } from '../records/helpers.ts'
import { isDigest, isOneOf, isWhole } from '../records/values.ts'
import { failed } from '../google/diagnostics.ts'
import { detect, MIME_TYPES, typeOf } from '../shared/document-mime.ts'
import type { LocalObjectReference } from '../shared/records.ts'
import { LIMITS } from '../shared/storage-limits.ts'
import { FORMAT, hasBusinessFormat, MAX_BYTES, measure, requireTree } from './snapshot.ts'
import type { BusinessSnapshot } from './sync-types.ts'

const MOST = LIMITS.receipt
const LOCAL = 'ZRN-LOCAL-OBJECT-1'

interface Form {
  snapshot: string
  object: string
  /** The member that says how long the text of the records is. */
  size: 'expandedBytes' | 'recordBytes'
  code: string
  /** An original can be one that lies in the sender's store. */
  hasLocal: boolean
}
const INLINE: Form = {
  snapshot: 'ZRN-SYNC99-OBJECTS',
  object: 'ZRN-CLOUD-OBJECT-1',
  size: 'expandedBytes',
  code: 'SYNC_OBJECT_MANIFEST',
  hasLocal: false,
}
const STORED: Form = {
  snapshot: 'ZRN-SYNC99-OBJECT-RECORDS',
  object: 'ZRN-CLOUD-OBJECT-2',
  size: 'recordBytes',
  code: 'SYNC_OBJECT_RECORDS',
  hasLocal: true,
}

type Category = 'receipt' | 'statement' | 'staff' | 'invoice'
type Encoding = 'base64' | 'data-url'

export interface ObjectReference {
  format: string
  sha: string
  bytes: number
  mime: string
  category: Category
  encoding: Encoding
  local?: boolean
}

export interface ObjectSnapshot {
  format: string
  version: 1 | 2
  contentDigest: string
  expandedBytes?: number
  recordBytes?: number
  fields: Record<string, unknown>
}

/** An original to be sent, once, however often the records have it. */
export interface ObjectUpload extends ObjectReference {
  read(): Uint8Array
}

/** A place in the records that holds an original. */
interface Slot {
  parent: Record<string, unknown>
  key: string
  category: Category
  encoding: Encoding
}

const formOf = (value: unknown): Form | undefined =>
  isMembers(value) ? [INLINE, STORED].find(({ snapshot }) => snapshot === value['format']) : undefined

export const isObjectSnapshot = (value: unknown): boolean => formOf(value) !== undefined
export const needsStore = (value: unknown): boolean => formOf(value) === STORED

const list = (value: unknown) => (Array.isArray(value) ? value.filter(isMembers) : [])

/** In the order that every list of originals keeps. */
function slots(fields: Readonly<Record<string, unknown>>): Slot[] {
  const found: Slot[] = []
  const add = (parent: unknown, key: string, category: Category, encoding: Encoding = 'base64') => {
    if (isMembers(parent) && parent[key]) found.push({ parent, key, category, encoding })
  }
  for (const { original } of list(fields['historicalReceivables'])) add(original, 'data', 'receipt')
  for (const source of list(fields['sourceDocuments'])) add(source, 'data', source['kind'] === 'statement' ? 'statement' : 'receipt')
  for (const { attachment } of list(fields['expenses'])) add(attachment, 'data', 'receipt')
  for (const { photo, documents } of list(fields['workers'])) {
    add(photo, 'data', 'staff')
    for (const document of list(documents)) add(document, 'data', 'staff')
  }
  add(fields['company'], 'logo', 'invoice', 'data-url')
  for (const { company, issuedSnapshot } of list(fields['documents'])) {
    add(company, 'logo', 'invoice', 'data-url')
    if (isMembers(issuedSnapshot)) add(issuedSnapshot['company'], 'logo', 'invoice', 'data-url')
  }
  return found
}

/** The originals of records that keep them in a store, by their digests. */
export const originalsIn = (records: object): string[] =>
  slots({ ...records }).flatMap(({ parent, key }) => {
    const value = parent[key]
    return candidate(value) ? value.sha : []
  })

const addressOf = (mime: string) => `data:${mime};base64,`
const lengthOf = (value: unknown) => Buffer.byteLength(JSON.stringify(value))
/** How records refer to an original that lies in a store. */
export const localOf = ({ sha, bytes, mime }: ObjectReference): LocalObjectReference => ({ format: LOCAL, sha, bytes, mime })

// ---- Out

const DATA_ADDRESS = /^data:(image\/(?:png|jpeg|webp));base64,([\s\S]*)$/

function original({ parent, key, encoding }: Slot, { code }: Form): { mime: string; bytes: Uint8Array } {
  const value = parent[key]
  if (encoding === 'base64') {
    const bytes = decode(value, MOST)
    return { mime: detect(bytes), bytes }
  }
  const [, mime, data] = (typeof value === 'string' && DATA_ADDRESS.exec(value)) || []
  if (!mime) throw failed(code)
  const bytes = decode(data, MOST)
  if (detect(bytes) !== mime) throw failed(code)
  return { mime, bytes }
}

/** What to send of a sound snapshot. Where it refers to a store, the running work must find it there. */
export function pack(snapshot: BusinessSnapshot): { snapshot: ObjectSnapshot; objects: ObjectUpload[] } {
  const { digest, bytes: length } = measure(snapshot)
  const fields = structuredClone(snapshot.fields) as Record<string, unknown>
  const places = slots(fields)
  const form = places.some(({ parent, key }) => candidate(parent[key])) ? STORED : INLINE
  const objects = new Map<string, ObjectUpload>()
  /** Every invoice has the same logo. */
  const known = new Map<unknown, ObjectReference>()

  function refer(slot: Slot): ObjectReference {
    const { parent, key, category, encoding } = slot
    const value = parent[key]
    const about = (sha: string, bytes: number, mime: string, local: boolean): ObjectReference => ({
      format: form.object,
      sha,
      bytes,
      mime,
      category,
      encoding,
      ...(form.hasLocal && { local }),
    })
    if (candidate(value)) {
      if (encoding !== 'base64') throw failed(form.code)
      verify(value, MOST)
      const reference = about(value.sha, value.bytes, value.mime, true)
      if (!objects.has(value.sha)) objects.set(value.sha, { ...reference, read: reader(value, MOST) })
      return reference
    }
    const same = known.get(value)
    if (same?.category === category && same.encoding === encoding) return { ...same }
    const { mime, bytes } = original(slot, form)
    const reference = about(hash('sha256', bytes), bytes.length, mime, false)
    known.set(value, reference)
    if (!objects.has(reference.sha)) objects.set(reference.sha, { ...reference, read: () => bytes })
    return reference
  }

  for (const slot of places) slot.parent[slot.key] = refer(slot)
  const { version } = snapshot
  return {
    snapshot: { format: form.snapshot, version, contentDigest: digest, [form.size]: length, fields },
    objects: [...objects.values()],
  }
}

// ---- In

const CATEGORIES = ['receipt', 'statement', 'staff', 'invoice']
const MEMBERS = ['format', 'sha', 'bytes', 'mime', 'category', 'encoding']

function isReference(value: unknown, { object, hasLocal }: Form): value is ObjectReference {
  if (!hasExactly(value, hasLocal ? [...MEMBERS, 'local'] : MEMBERS)) return false
  const { format, sha, bytes, mime, category, encoding, local } = value
  return (
    format === object &&
    isDigest(sha) &&
    isWhole(bytes, 1, MOST) &&
    isOneOf(MIME_TYPES, mime) &&
    isOneOf(CATEGORIES, category) &&
    isOneOf(['base64', 'data-url'], encoding) &&
    (!hasLocal || local === false || (local === true && encoding === 'base64'))
  )
}

/** Refuses what looks like an original anywhere but in its place. */
function requireNoOthers(value: unknown, allowed: ReadonlySet<unknown>, form: Form): void {
  if (typeof value !== 'object' || value === null) return
  const { format } = value as { format?: unknown }
  if ((format === form.object || (form.hasLocal && format === LOCAL)) && !allowed.has(value)) throw failed(form.code)
  for (const member of Object.values(value)) requireNoOthers(member, allowed, form)
}

interface Inspected {
  form: Form
  snapshot: ObjectSnapshot
  places: Slot[]
  references: ObjectReference[]
}

/** Checks a snapshot that has come, before any of its originals is fetched: so nobody can have this computer fetch without an end. */
export function inspect(value: unknown): Inspected {
  const form = formOf(value)
  if (!form) throw failed(INLINE.code)
  const refuse = () => failed(form.code)
  if (!hasExactly(value, ['format', 'version', 'contentDigest', form.size, 'fields'])) throw refuse()
  const { version, contentDigest, fields, [form.size]: size } = value
  const isSound = hasBusinessFormat(version, fields) && isDigest(contentDigest) && isWhole(size, 1, MAX_BYTES)
  if (!isSound) throw refuse()
  requireTree(value)
  if (lengthOf(value) > MAX_BYTES) throw refuse()

  const snapshot = value as unknown as ObjectSnapshot
  const places = slots(snapshot.fields)
  const references = places.map(({ parent, key, category, encoding }) => {
    const reference = parent[key]
    const fits = isReference(reference, form) && reference.category === category && reference.encoding === encoding
    if (!fits) throw refuse()
    return reference
  })
  requireNoOthers(snapshot.fields, new Set(references), form)
  const length = references.reduce(
    (sum, reference) => sum + expanded(reference) - lengthOf(reference),
    lengthOf({ format: FORMAT, version, fields }),
  )
  if (length !== size || length > MAX_BYTES) throw refuse()
  return { form, snapshot, places, references }
}

/** How long the text is that an original takes in the records. */
function expanded(reference: ObjectReference): number {
  if (reference.local) return lengthOf(localOf(reference))
  const { bytes, mime, encoding } = reference
  return 4 * Math.ceil(bytes / 3) + 2 + (encoding === 'data-url' ? addressOf(mime).length : 0)
}

interface Source {
  /** The bytes of an original. */
  read(reference: ObjectReference): Uint8Array
  /** Whether an original that the records refer to is at hand. */
  has(reference: LocalObjectReference): boolean
  validate(value: unknown): BusinessSnapshot
}

/** The snapshot as it was before it travelled. Changes what was given. */
export function unpack({ form, snapshot, places, references }: Inspected, { read, has, validate }: Source): BusinessSnapshot {
  const refuse = () => failed(form.code)
  const known = new Set<string>()
  /** One text for all invoices with the same logo. */
  const texts = new Map<string, string>()

  function textOf(reference: ObjectReference): string {
    const { sha, bytes, mime, encoding } = reference
    const name = `${encoding} ${mime} ${sha}`
    const same = texts.get(name)
    if (same !== undefined) return same
    const content = read(reference)
    if (content.length !== bytes || hash('sha256', content) !== sha || typeOf(content) !== mime) throw refuse()
    const text = (encoding === 'data-url' ? addressOf(mime) : '') + Buffer.from(content).toString('base64')
    texts.set(name, text)
    return text
  }

  for (const [i, { parent, key }] of places.entries()) {
    const reference = references[i]!
    if (!reference.local) {
      parent[key] = textOf(reference)
      continue
    }
    const local = localOf(reference)
    if (!has(local)) throw refuse()
    known.add(JSON.stringify(local))
    parent[key] = local
  }
  const { version, fields, contentDigest, [form.size]: size } = snapshot
  const rebuilt = { format: FORMAT, version, fields }
  const resolver = {
    verify: (asked: LocalObjectReference) => isLocalReference(asked) && known.has(JSON.stringify(localOf(asked as never))),
    read(): never {
      throw refuse()
    },
  }
  const sound = form.hasLocal ? run(resolver, () => validate(rebuilt)) : validate(rebuilt)
  const { digest, bytes } = measure(sound)
  if (digest !== contentDigest || bytes !== size) throw refuse()
  return sound
}
