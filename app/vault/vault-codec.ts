import { hash } from 'node:crypto'
import type { BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'

// Every document keeps a copy of the company with its logo, every snapshot one more. So a long text is stored once,
// and wherever it stood there is a reference to it.

const ENCODING = 'ZRN-ASSET-TABLE-1'
const REFERENCE = '__ZRN_ASSET__'
const LONG = 4096
const MAX_REFERENCES = 500_000

type Members = Record<string, unknown>

/** The compact text of the records. */
export function encode(records: BusinessRecords): string {
  const assets: Record<string, string> = {}
  const stored = new Map<string, unknown>()

  function store(text: string): unknown {
    const sha256 = hash('sha256', text)
    // Texts that were cut inside different emoji are the same in UTF-8. The second of them stays where it is.
    if (Object.hasOwn(assets, sha256)) return text
    assets[sha256] = text
    return { [REFERENCE]: sha256 }
  }

  // Most records hold no long text. They are passed on as they are, the others copied.
  function compact(value: unknown): unknown {
    if (typeof value === 'string') {
      if (value.length < LONG) return value
      const known = stored.get(value) ?? store(value)
      stored.set(value, known)
      return known
    }
    if (typeof value !== 'object' || value === null) return value
    let copy: Members | undefined
    for (const name of Object.keys(value)) {
      const member = (value as Members)[name]
      const compacted = compact(member)
      if (compacted !== member) (copy ??= (Array.isArray(value) ? [...value] : { ...value }) as Members)[name] = compacted
    }
    return copy ?? value
  }

  const compacted = compact(records)
  return JSON.stringify({ recordEncoding: ENCODING, assets, records: compacted })
}

/** The records from their parsed compact text. */
export function decode(payload: unknown): BusinessRecords {
  const { recordEncoding, assets, records } = (payload ?? {}) as Members
  if (recordEncoding !== ENCODING || !isMembers(assets) || !records) {
    throw refusal('Invalid compact encrypted records. Restore a verified backup.')
  }
  for (const [sha256, text] of Object.entries(assets)) {
    if (typeof text !== 'string' || hash('sha256', text) !== sha256) throw refusal('Compact asset verification failed.')
  }

  let references = 0
  function expand(value: unknown): unknown {
    if (typeof value !== 'object' || value === null) return value
    if (Object.hasOwn(value, REFERENCE)) {
      const sha256 = (value as Members)[REFERENCE] as string
      if (Object.keys(value).length > 1 || !Object.hasOwn(assets as Members, sha256) || ++references > MAX_REFERENCES) {
        throw refusal('Invalid compact asset reference.')
      }
      return (assets as Members)[sha256]
    }
    for (const name of Object.keys(value)) {
      const member = (value as Members)[name]
      const expanded = expand(member)
      if (expanded !== member) (value as Members)[name] = expanded
    }
    return value
  }
  return expand(records) as BusinessRecords
}

const isMembers = (value: unknown): value is Members => typeof value === 'object' && value !== null && !Array.isArray(value)
