import manifest from '../../package.json' with { type: 'json' }
import { trailOf } from '../records/activity/newest.ts'
import { packsOf, prove } from '../records/activity/packed.ts'
import type { Rules } from '../records/rules.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { base64Length, decrypt, encryptInto } from './aes.ts'
import { decodeBlocks, encodeBlocks, LARGE, prepareBlocks } from './blocks.ts'
import { envelope, type VaultEnvelope } from './envelope.ts'
import { checkLength, LIMITS } from './limits.ts'
import { COSTS, passwordKey } from './password-key.ts'
import type { RecoveryEnvelope } from './recovery-key.ts'
import { SealedVault } from './sealed-vault.ts'
import * as codec from './vault-codec.ts'

/** The key of a vault from before there were users, which is its password's own. */
export const keyFor = (password: unknown, salt: string): Promise<Buffer> => passwordKey(password, Buffer.from(salt, 'base64'), COSTS.legacy)

/** Sealed records as envelope text, without what it takes to open them by password. */
export const seal = (db: BusinessRecords, key: Uint8Array, salt: string): string => sealed(db, key, salt).whole.toString()

/** The content of a whole vault file. */
export const sealVault = (...given: Parameters<typeof sealRecords>): Buffer => sealRecords(...given).whole

/** The content of a whole vault file, with its blocks still apart. */
export function sealRecords(records: BusinessRecords, key: Uint8Array, salt: string, recovery?: RecoveryEnvelope): SealedVault {
  const users = records.access.users.filter(user => user.active)
  // Unlocking without a choice of user takes the first slot.
  const ownersFirst = [...users.filter(user => user.role === 'Owner'), ...users.filter(user => user.role !== 'Owner')]
  const vault = sealed(records, key, salt, {
    schemaRevision: records.schemaRevision,
    installationId: records.installationId,
    userSlots: ownersFirst.flatMap(user => user.slot ?? []),
    ...(recovery && { recovery }),
    savedBy: manifest.version,
    ...(records.activity && { log: trailOf(records) }),
  })
  checkLength(vault.length)
  return vault
}

function sealed(db: BusinessRecords, key: Uint8Array, salt: string, directory: Partial<VaultEnvelope> = {}): SealedVault {
  const revision = db.schemaRevision ?? 0
  if (large.has(key) || packsOf(db.activity ?? []).length) return sealedInBlocks(db, key, salt, directory)
  const content = revision >= 9 ? codec.encode(db) : [Buffer.from(JSON.stringify(db))]
  const length = content.reduce((sum, part) => sum + part.length, 0)
  if (revision >= 9 && length >= LARGE) return sealedInBlocks(db, key, salt, directory)
  const size = checkLength(length, LIMITS.plaintext)
  const [before, after] = around({ salt, version: revision >= 9 ? 3 : revision >= 3 ? 2 : 1 }, directory)
  const end = before.length + base64Length(size)
  const vault = Buffer.allocUnsafe(end + Buffer.byteLength(after))
  vault.write(after, end)
  const { iv, tag } = encryptInto(vault, before.length, key, content)
  vault.write(before.replace(NONE.iv, iv.toString('base64')).replace(NONE.tag, tag.toString('base64')))
  return new SealedVault(vault)
}

/** Keys of vaults that are sealed in blocks. It stays like that, or a business around the limit would change its form with every save. */
const large = new WeakSet<Uint8Array>()

function sealedInBlocks(db: BusinessRecords, key: Uint8Array, salt: string, directory: Partial<VaultEnvelope>): SealedVault {
  large.add(key)
  const { head, blocks } = encodeBlocks(db, key)
  const { iv, tag, data } = head
  const vault: VaultEnvelope = {
    format: 'fernlight-vault',
    version: 4,
    salt,
    iv,
    tag,
    data: data.toString('base64'),
    ...directory,
    blocks: [],
  }
  return new SealedVault(Buffer.from(JSON.stringify(vault)), blocks)
}

/** Seals what comes under this key in blocks from the start, where no older program would read it anyway. */
export const useBlocks = (key: Uint8Array): void => void large.add(key)

/** Does a part of the next sealing of saved records with each step; nothing where they are sealed as a whole. */
export const prepare = (records: BusinessRecords, key: Uint8Array): Iterable<unknown> => (large.has(key) ? prepareBlocks(records, key) : [])

/** As long as the real ones, which are known only when everything is encrypted. */
const NONE = { iv: '#'.repeat(16), tag: '#'.repeat(23) + '=' }

/** The text before and after the sealed records. These are nearly all of the file, and need no escaping. */
function around(start: Pick<VaultEnvelope, 'salt' | 'version'>, directory: Partial<VaultEnvelope>): [string, string] {
  const { version, salt } = start
  const vault: VaultEnvelope = { format: 'fernlight-vault', version, salt, ...NONE, data: '', ...directory }
  const text = JSON.stringify(vault)
  const at = text.indexOf('"data":"') + '"data":"'.length
  return [text.slice(0, at), text.slice(at)]
}

/**
 * The records of an envelope, checked but as old as they were sealed: `migrate` them next. Throws rather than give a part.
 * `provesLater`: the caller proves the packed part of the activity log himself, before anything can be changed. `keeps`: what lies
 * in blocks can't be changed in place, and the next save takes it over as it is.
 */
export function openVault(
  raw: string | Uint8Array | SealedVault | VaultEnvelope,
  key: Uint8Array,
  { validateDatabase }: Pick<Rules, 'validateDatabase'>,
  { provesLater = false, keeps = false } = {},
): BusinessRecords {
  const { version, iv, tag, data, blocks = [] } = envelope(raw)
  if (version === 4) {
    const records = decodeBlocks({ iv, tag, data }, blocks, key, { keeps })
    validateDatabase(records)
    if (!provesLater) prove(records.activity)
    large.add(key)
    return records
  }
  const [ivBytes, tagBytes, content] = [iv, tag, data].map(text => Buffer.from(text, 'base64')) as [Buffer, Buffer, Buffer]
  const parsed: unknown = JSON.parse(decrypt(key, { iv: ivBytes, tag: tagBytes, data: content }).toString())
  const records = version === 3 ? codec.decode(parsed) : (parsed as BusinessRecords)
  validateDatabase(records)
  return records
}
