import { existsSync, readFileSync, statSync } from 'node:fs'
import { isMembers } from '../records/helpers.ts'
import { isDigest } from '../records/values.ts'
import type { Metadata, MetadataStatus, NumberingMarks } from '../shared/installation.ts'
import type { Language } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'
import { onceFree, quarantine } from './durable-write.ts'
import { checkSize } from './limits.ts'
import { isBusinessId, MAX_BUSINESSES } from './profiles.ts'
import { COMPANIONS } from './rotated-backups.ts'

const MAX_BYTES = 1024 * 1024
const HIGHEST_NUMBER = 100_000_000

/** Settings as they were saved. `check` of the profiles fills what they lack. */
export type StoredMetadata = Partial<Metadata>

/** The file's content. `data` is the settings' JSON text, or the Base64 of what the system's protection made of it. */
interface Stored {
  protected: boolean
  data: string
}

type Decode = (bytes: Buffer) => string

interface Reading {
  /** Takes the system's protection off. */
  decode?: Decode | undefined
  /** Refuses settings that anybody could have written. */
  requireProtected?: boolean
}

export const metadataText = (text: string, protect?: (text: string) => Uint8Array): string => {
  const stored: Stored = protect
    ? { protected: true, data: Buffer.from(protect(text)).toString('base64') }
    : { protected: false, data: text }
  return JSON.stringify(stored)
}

/** The installation's settings out of their file's bytes. Throws when they are not sound. */
export function validateMeta(raw: Uint8Array, decode: Decode = String, { requireProtected = false } = {}): StoredMetadata {
  checkSize(raw, MAX_BYTES)
  const stored = JSON.parse(Buffer.from(raw).toString()) as Stored | null
  if (typeof stored?.protected !== 'boolean' || typeof stored.data !== 'string') throw refusal('Invalid activation envelope.')

  const meta = JSON.parse(stored.protected ? decode(Buffer.from(stored.data, 'base64')) : stored.data) as StoredMetadata | null
  const { profiles = [], businessCounters = {} } = isMembers(meta) ? meta : { profiles: null }
  if (!isMembers(meta) || !Array.isArray(profiles)) throw refusal('Invalid activation metadata.')

  const sound = profiles.length <= MAX_BUSINESSES && profiles.every(isProfile)
  if (!sound || new Set(profiles.map(({ id }) => id)).size < profiles.length) throw refusal('Invalid business metadata.')
  if (!isMembers(businessCounters) || ![meta, ...Object.values(businessCounters)].every(areMarks)) {
    throw refusal('Invalid numbering metadata.')
  }
  if (requireProtected && !stored.protected) {
    const unprotected = refusal('Activation/settings metadata is not protected by Windows.', 'ACTIVATION_PROTECTION_REQUIRED')
    throw Object.assign(unprotected, { meta })
  }
  return meta
}

const isProfile = (profile: { id?: unknown; label?: unknown } | null) =>
  isBusinessId(profile?.id) && typeof profile?.label === 'string' && profile.label.trim() !== '' && profile.label.length <= 80

const areMarks = (marks: Partial<NumberingMarks> | null) =>
  isMembers(marks) &&
  isMembers(marks.seriesCounters ?? {}) &&
  isLogEnd(marks.newest) &&
  Array.isArray(marks.aside ?? []) &&
  [marks.maxInvoice, marks.maxQuote, ...Object.values(marks.seriesCounters ?? {})].every(
    mark => mark === undefined || (Number.isSafeInteger(mark) && mark >= 1 && mark <= HIGHEST_NUMBER),
  )

const isLogEnd = (end: unknown) => end === undefined || (isMembers(end) && Number.isSafeInteger(end['length']) && isDigest(end['hash']))

/** The language in which the program is used, for what must be said before the settings are loaded. */
export function languageIn(file: string, decode: Reading['decode']): Language {
  try {
    return validateMeta(readFileSync(file), decode).locale ?? 'en'
  } catch {
    return 'en'
  }
}

export interface Loaded {
  meta: StoredMetadata
  status: MetadataStatus
  error?: Text
}

const RECOVERED: Text =
  'Settings were recovered from a saved copy. Existing records remain available for reading, PDF, encrypted backup and export.'
const UNPROTECTED: Text =
  'The saved settings are not protected by Windows. Existing records remain available for reading, PDF, encrypted backup and export.'
const DAMAGED: Text = 'The saved settings are damaged. Your records remain available for reading, PDF, encrypted backup and export.'

/**
 * The installation's settings, or the best copy that is left of them. A copy isn't written back by itself: it may be older,
 * and somebody who knows the business should look at it first.
 */
export function loadMetadata(file: string, { hasRecords = false, ...reading }: Reading & { hasRecords?: boolean } = {}): Loaded {
  const present = ['', ...COMPANIONS].map(companion => file + companion).filter(path => existsSync(path))
  if (!present.length && !hasRecords) return { meta: {}, status: 'new' }

  for (const path of present) {
    const { meta, isProtected } = sound(path, reading)
    if (!meta) continue
    if (path === file && isProtected) return { meta, status: 'valid' }
    quarantine(file)
    return { meta, status: 'needs-review', error: isProtected ? RECOVERED : UNPROTECTED }
  }
  quarantine(file)
  return { meta: {}, status: 'needs-review', error: DAMAGED }
}

function sound(file: string, { decode, requireProtected = false }: Reading): { meta?: StoredMetadata; isProtected?: boolean } {
  try {
    const found = statSync(file)
    if (!found.isFile() || found.size > MAX_BYTES) return {}
    const bytes = onceFree(() => readFileSync(file))
    return { meta: validateMeta(bytes, decode, { requireProtected }), isProtected: true }
  } catch (error) {
    const { code, meta } = error as { code?: string; meta?: StoredMetadata }
    return code === 'ACTIVATION_PROTECTION_REQUIRED' && meta ? { meta, isProtected: false } : {}
  }
}
