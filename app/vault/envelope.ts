import type { Trail } from '../records/activity/newest.ts'
import { REVISION } from '../records/migrate.ts'
import type { KeySlot } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { base64Length } from './aes.ts'
import { decoded } from './base64.ts'
import { asBuffer } from './durable-write.ts'
import { isKeySlot } from './key-slots.ts'
import { checkLength, checkSize, LIMITS } from './limits.ts'
import type { RecoveryEnvelope } from './recovery-key.ts'
import { SealedVault } from './sealed-vault.ts'

/** What a vault file holds as JSON text, members in this order. */
export interface VaultEnvelope {
  format: 'fernlight-vault'
  version: 1 | 2 | 3 | 4
  /** Made anew with each vault key, whose backups it tells apart. */
  salt: string
  iv: string
  tag: string
  /** The sealed records. */
  data: string

  // Missing in files from before there were users
  schemaRevision?: number
  installationId?: string
  /** How each active user gets at the vault key. The locked screen lists their names in this order. */
  userSlots?: KeySlot[]
  recovery?: RecoveryEnvelope
  /** The version of the program that has sealed it. */
  savedBy?: string
  /** Everybody can read how far the activity log goes, and so which of two copies is the older one. */
  log?: Trail

  /** Of large records `data` holds only the head, and these the rest. Out of a store they come as they are, not as text. */
  blocks?: (string | Uint8Array)[]
}

/** What everybody can read of a vault. */
export type Outside = Omit<VaultEnvelope, 'data' | 'blocks'>

/** The newest form that this program reads. */
const LATEST = 4

/** The code of the refusal of a vault that a later version of the program has written. */
export const NEWER = 'NEWER_VAULT'
export const newer = (version?: string) =>
  version === undefined
    ? refusal('This vault needs a newer ZRN Pane version. No data was changed.', NEWER)
    : refusal('These records were saved by version {version}. Install it or a newer one.', { version }, NEWER)

/** The parsed envelope, once its form is known to be sound. Whether it opens is another question. */
export function envelope(raw: string | Uint8Array | SealedVault | object): VaultEnvelope {
  const value = typeof raw === 'string' || raw instanceof Uint8Array ? parsed(raw) : raw instanceof SealedVault ? apart(raw) : raw
  if (isNewer(value)) throw newer()
  if (!isEnvelope(value)) throw refusal('Invalid encrypted file. Recovery is required; records were not reset.')
  const { userSlots, installationId } = value
  if (userSlots !== undefined) {
    const isDirectory =
      Array.isArray(userSlots) &&
      userSlots.length <= 16 &&
      typeof installationId === 'string' &&
      installationId.length <= 80 &&
      new Set(userSlots.map(slot => slot?.id)).size === userSlots.length
    if (!isDirectory) throw refusal('Invalid local credential directory.')
    if (!userSlots.every(isKeySlot)) throw refusal('Invalid local credential slot.')
  }
  // The records are nearly all of it, and plain letters: no need to write them out to know their length.
  const { data, blocks = [], ...rest } = value
  const lengthOf = (block: string | Uint8Array) => (typeof block === 'string' ? block.length : base64Length(block.length))
  const sealed = blocks.reduce((length, block) => length + lengthOf(block) + '"",'.length, data.length)
  checkLength(Buffer.byteLength(JSON.stringify({ ...rest, data: '', ...(value.blocks && { blocks: [] }) })) + sealed)
  return value
}

function parsed(raw: string | Uint8Array): unknown {
  checkSize(raw)
  try {
    return JSON.parse(typeof raw === 'string' ? raw : asBuffer(raw).toString())
  } catch {
    // A file that was cut off is no JSON any more, and the parser's words help nobody.
    return undefined
  }
}

function apart({ text, blocks }: SealedVault): unknown {
  const found = parsed(text)
  return blocks.length ? { ...(found as object), blocks } : found
}

function isNewer(value: unknown): boolean {
  const { format, version, schemaRevision } = (value ?? {}) as Record<string, unknown>
  const isAbove = (number: unknown, most: number) => Number.isInteger(number) && (number as number) > most
  return format === 'fernlight-vault' && (isAbove(version, LATEST) || isAbove(schemaRevision, REVISION))
}

function isEnvelope(value: unknown): value is VaultEnvelope {
  const { format, version, data, blocks, iv, tag, salt } = (value ?? {}) as Record<string, unknown>
  const areBlocks =
    version === 4 ? Array.isArray(blocks) && blocks.every(block => block instanceof Uint8Array || isSealed(block)) : blocks === undefined
  return Boolean(
    format === 'fernlight-vault' &&
      (version === 1 || version === 2 || version === 3 || version === 4) &&
      isSealed(data) &&
      areBlocks &&
      decoded(iv, 12) &&
      decoded(tag, 16) &&
      decoded(salt, 16),
  )
}

const isSealed = (data: unknown): data is string => typeof data === 'string' && data.length <= LIMITS.data && isBase64(data)

function isBase64(text: string): boolean {
  const padding = text.indexOf('=')
  return text.length % 4 === 0 && (padding < 0 || padding >= text.length - 2) && !/[^A-Za-z0-9+/=]/.test(text)
}
