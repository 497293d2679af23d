import { hash, randomUUID } from 'node:crypto'
import { isMembers } from '../records/helpers.ts'
import { isLasting } from '../records/lasting.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'

// Every document keeps a copy of the company with its logo, every snapshot one more. So a long text is stored once,
// and wherever it stood there is a reference to it.

const ENCODING = 'ZRN-ASSET-TABLE-1'
const REFERENCE = '__ZRN_ASSET__'
const LONG = 4096
const MAX_REFERENCES = 500_000

type Members = Record<string, unknown>

/** Long texts by their digests. */
export type Assets = Map<string, string>

/** The digests of long texts, which stand in many places. */
export type Digests = Map<string, string>

/** The compact text of the records, in UTF-8 and in parts. */
export function encode(records: BusinessRecords): Buffer[] {
  const assets: Assets = new Map()
  const parts = compact(records, assets, new Map())
  const table = JSON.stringify(Object.fromEntries(assets))
  return [Buffer.from(`{"recordEncoding":"${ENCODING}","assets":${table},"records":`), ...parts, Buffer.from('}')]
}

// A save changes a few records out of thousands. Of those that never change, the text is kept from one save to the next.
const written = new WeakMap<object, { json: Buffer; assets: Assets }>()
const PLACE = randomUUID()
const PLACES = new RegExp(`"${PLACE}"`)

/** The JSON text of a record in parts, with references to long texts. These are added to `assets` as they are met. */
function compact(record: object, assets: Assets, digests: Digests): Buffer[] {
  const lasting: Buffer[] = []

  function keep(value: object): string | undefined {
    if (value === record || !isLasting(value)) return undefined
    const { json, assets: own } = written.get(value) ?? write(value)
    for (const [sha256, text] of own) assets.set(sha256, text)
    lasting.push(json)
    return PLACE
  }

  function write(value: object) {
    const own: Assets = new Map()
    const text = { json: Buffer.concat(compact(value, own, digests)), assets: own }
    written.set(value, text)
    return text
  }

  const [first = '', ...rest] = JSON.stringify(refer(record, assets, digests, keep)).split(PLACES)
  return [Buffer.from(first), ...rest.flatMap((part, i) => [lasting[i] as Buffer, Buffer.from(part)])]
}

/**
 * A value with references in place of long texts, which are added to `assets`. Where there are none it is the value itself.
 * `instead` may give something else for an object.
 */
export function refer(value: unknown, assets: Assets, digests: Digests, instead?: (value: object) => unknown): unknown {
  if (typeof value === 'string') {
    // Texts that were cut inside different emoji are the same in UTF-8: they stay where they are.
    if (value.length < LONG || !value.isWellFormed()) return value
    const sha256 = digests.get(value) ?? hash('sha256', value)
    digests.set(value, sha256)
    assets.set(sha256, value)
    return { [REFERENCE]: sha256 }
  }
  if (!isKept(value)) throw refusal('Your change could not be saved. Your records are as they were before.')
  if (typeof value !== 'object' || value === null) return value
  const other = instead?.(value)
  if (other !== undefined) return other
  let copy: Members | undefined
  for (const name of Object.keys(value)) {
    const member = (value as Members)[name]
    if (member === undefined && !Array.isArray(value)) continue
    const replaced = refer(member, assets, digests, instead)
    if (replaced !== member) (copy ??= (Array.isArray(value) ? [...value] : { ...value }) as Members)[name] = replaced
  }
  return copy ?? value
}

/**
 * Whether a value comes back as it was. JSON silently leaves out what it doesn't know, so an amount that is no number would be
 * none; and a record that looks like a reference would keep the whole vault from opening.
 */
const isKept = (value: unknown) =>
  typeof value === 'object' ? value === null || !Object.hasOwn(value, REFERENCE) : typeof value === 'boolean' || Number.isFinite(value)

/** The records from their parsed compact text. */
export function decode(payload: unknown): BusinessRecords {
  const { recordEncoding, assets, records } = (payload ?? {}) as Members
  if (recordEncoding !== ENCODING || !isMembers(assets) || !records) {
    throw refusal('Invalid compact encrypted records. Restore a verified backup.')
  }
  for (const [sha256, text] of Object.entries(assets)) {
    if (typeof text !== 'string' || hash('sha256', text) !== sha256) throw refusal('Compact asset verification failed.')
  }

  return expander(new Map(Object.entries(assets as Record<string, string>)))(records) as BusinessRecords
}

/** Puts the long texts back, in place, and adds to `used` which they were. */
export function expander(assets: Assets): (value: unknown, used?: Assets) => unknown {
  let references = 0
  return function expand(value, used) {
    if (typeof value !== 'object' || value === null) return value
    if (Object.hasOwn(value, REFERENCE)) {
      const sha256 = (value as Members)[REFERENCE] as string
      const text = assets.get(sha256)
      if (Object.keys(value).length > 1 || text === undefined || ++references > MAX_REFERENCES) {
        throw refusal('Invalid compact asset reference.')
      }
      used?.set(sha256, text)
      return text
    }
    for (const name of Object.keys(value)) {
      const member = (value as Members)[name]
      const expanded = expand(member, used)
      if (expanded !== member) (value as Members)[name] = expanded
    }
    return value
  }
}
