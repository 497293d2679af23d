import type { Rules } from '../records/rules.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { decrypt, encrypt } from './aes.ts'
import { envelope, envelopeText, type VaultEnvelope } from './envelope.ts'
import { checkSize, LIMITS } from './limits.ts'
import { COSTS, passwordKey } from './password-key.ts'
import type { RecoveryEnvelope } from './recovery-key.ts'
import * as codec from './vault-codec.ts'

/** The key of a vault from before there were users, which is its password's own. */
export const keyFor = (password: unknown, salt: string): Promise<Buffer> => passwordKey(password, Buffer.from(salt, 'base64'), COSTS.legacy)

/** Sealed records as envelope text, without what it takes to open them by password. */
export const seal = (db: BusinessRecords, key: Uint8Array, salt: string): string => envelopeText(sealed(db, key, salt))

function sealed(db: BusinessRecords, key: Uint8Array, salt: string): VaultEnvelope {
  const revision = db.schemaRevision ?? 0
  const content = revision >= 9 ? codec.encode(db) : Buffer.from(JSON.stringify(db))
  checkSize(content, LIMITS.plaintext)
  const { iv, tag, data } = encrypt(key, content)
  return {
    format: 'fernlight-vault',
    version: revision >= 9 ? 3 : revision >= 3 ? 2 : 1,
    salt,
    iv: iv.toString('base64'),
    tag: tag.toString('base64'),
    data: data.toString('base64'),
  }
}

/** The whole text of a vault file. */
export function sealVault(records: BusinessRecords, key: Uint8Array, salt: string, recovery?: RecoveryEnvelope): string {
  const users = records.access.users.filter(user => user.active)
  // Unlocking without a choice of user takes the first slot.
  const ownersFirst = [...users.filter(user => user.role === 'Owner'), ...users.filter(user => user.role !== 'Owner')]
  const vault: VaultEnvelope = {
    ...sealed(records, key, salt),
    schemaRevision: records.schemaRevision,
    installationId: records.installationId,
    userSlots: ownersFirst.flatMap(user => user.slot ?? []),
    ...(recovery && { recovery }),
  }
  const text = envelopeText(vault)
  checkSize(text)
  return text
}

/** The records of an envelope, checked but as old as they were sealed: `migrate` them next. Throws rather than give a part. */
export function openVault(
  raw: string | Uint8Array | VaultEnvelope,
  key: Uint8Array,
  { validateDatabase }: Pick<Rules, 'validateDatabase'>,
): BusinessRecords {
  const { version, iv, tag, data } = envelope(raw)
  const [ivBytes, tagBytes, content] = [iv, tag, data].map(text => Buffer.from(text, 'base64')) as [Buffer, Buffer, Buffer]
  const parsed: unknown = JSON.parse(decrypt(key, { iv: ivBytes, tag: tagBytes, data: content }).toString())
  const records = version === 3 ? codec.decode(parsed) : (parsed as BusinessRecords)
  validateDatabase(records)
  return records
}
