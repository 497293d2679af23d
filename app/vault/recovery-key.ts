import { hash, randomBytes } from 'node:crypto'
import { refusal } from '../shared/refusal.ts'
import { decrypt, encrypt } from './aes.ts'
import { decoded } from './base64.ts'

/** The vault key wrapped under a recovery key, which its owner keeps on paper or in a file. */
export interface RecoveryEnvelope {
  format: 'fernlight-recovery'
  version: 2
  installationId: string
  iv: string
  tag: string
  data: string
  /**
   * What it has taken the place of: earlier recovery keys by their `iv`, and earlier vault keys by the `salt` of their vaults. Everybody can
   * read it, so an older file is known for one also where nothing here opens it.
   */
  replaces?: string[]
}

/** A new recovery key: `FLR2-` and 64 hexadecimal digits in groups of eight. */
export const recoveryToken = (): string => `FLR2-${randomBytes(32).toString('hex').toUpperCase().match(/.{8}/g)!.join('-')}`

/** A recovery key that somebody typed from paper, as it was made: also in small letters, with blanks for its hyphens or without any. */
export function typedToken(typed: unknown): unknown {
  const digits = typeof typed === 'string' ? typed.toUpperCase().replace(/[\s\p{Pd}]/gu, '') : ''
  return /^FLR2[0-9A-F]{64}$/.test(digits) ? digits.match(/^FLR2|.{8}/g)!.join('-') : typed
}

/** The key that a recovery key stands for. */
export function recoveryKey(token: unknown): Buffer {
  const typed = typeof token === 'string' ? token.trim() : ''
  if (!/^FLR2(-[0-9A-Fa-f]{8}){8}$/.test(typed)) throw refusal('Enter a valid FernLight recovery key.')
  return hash('sha256', typed.toUpperCase(), 'buffer')
}

export function wrapRecovery(vaultKey: Uint8Array, token: string, installationId: string): RecoveryEnvelope {
  const wrapping = recoveryKey(token)
  const { iv, tag, data } = encrypt(wrapping, vaultKey, installationId)
  wrapping.fill(0)
  return {
    format: 'fernlight-recovery',
    version: 2,
    installationId,
    iv: iv.toString('base64'),
    tag: tag.toString('base64'),
    data: data.toString('base64'),
  }
}

/** Each save writes all of them again. */
const MOST = 60

/** A recovery key in the place of earlier ones. Where a reset has given the business another vault key, their vaults come with them. */
export const inPlaceOf = (recovery: RecoveryEnvelope, ...earlier: { recovery?: RecoveryEnvelope; salt?: string }[]): RecoveryEnvelope => {
  const replaces = earlier.flatMap(({ recovery, salt }) => [...(recovery?.replaces ?? []), recovery?.iv, salt])
  const ids = replaces.filter(id => id !== undefined)
  return { ...recovery, replaces: [...new Set(ids)].slice(-MOST) }
}

/** The vault key. With a wrong recovery key the cipher's own check fails. */
export function unwrapRecovery(envelope: RecoveryEnvelope | undefined, token: unknown): Buffer {
  const iv = decoded(envelope?.iv, 12)
  const tag = decoded(envelope?.tag, 16)
  const data = decoded(envelope?.data, 32)
  if (envelope?.format !== 'fernlight-recovery' || envelope.version !== 2 || !iv || !tag || !data) {
    throw refusal('This storage has no recovery key.')
  }
  const wrapping = recoveryKey(token)
  try {
    return decrypt(wrapping, { iv, tag, data }, envelope.installationId)
  } finally {
    wrapping.fill(0)
  }
}
