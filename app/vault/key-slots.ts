import { randomBytes } from 'node:crypto'
import type { KeySlot } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { decrypt, encrypt } from './aes.ts'
import { decoded } from './base64.ts'
import { COSTS, passwordKey } from './password-key.ts'

const KDF = 'scrypt-131072-8-1'

/** Ties a slot to its user and business, so that a copied one doesn't open. Changing the label locks everybody out. */
const owner = (installationId: string, id: string) => `zrn-slot-1|${installationId}|${id}`

/** The vault key, wrapped under a user's password. */
export async function slot(id: string, name: string, password: unknown, vaultKey: Uint8Array, installationId: string): Promise<KeySlot> {
  const salt = randomBytes(16)
  const wrapping = await passwordKey(password, salt, COSTS.keySlot)
  try {
    const { iv, tag, data } = encrypt(wrapping, vaultKey, owner(installationId, id))
    const wrapped = Buffer.concat([data, tag]).toString('base64')
    return { id, name, salt: salt.toString('base64'), kdf: KDF, iv: iv.toString('base64'), wrapped }
  } finally {
    wrapping.fill(0)
  }
}

/** The vault key out of a slot. A wrong password fails the cipher's own check; the caller finds the words for it. */
export async function unwrap(slot: KeySlot | undefined, password: unknown, installationId: string): Promise<Buffer> {
  const salt = decoded(slot?.salt, 16)
  const iv = decoded(slot?.iv, 12)
  const wrapped = decoded(slot?.wrapped, 48)
  if (slot?.kdf !== KDF || !isSlotId(slot.id) || !salt || !iv || !wrapped) {
    throw refusal('Invalid user credentials.')
  }
  const wrapping = await passwordKey(password, salt, COSTS.keySlot)
  try {
    return decrypt(wrapping, { iv, data: wrapped.subarray(0, 32), tag: wrapped.subarray(32) }, owner(installationId, slot.id))
  } finally {
    wrapping.fill(0)
  }
}

const isSlotId = (id: unknown) => typeof id === 'string' && /^[A-Za-z0-9-]{1,80}$/.test(id)

/** Whether this has the form of a key slot, as far as that can be seen without a password. */
export const isKeySlot = (slot: KeySlot): boolean =>
  isSlotId(slot?.id) &&
  isText(slot.name, 1, 80) &&
  slot.kdf === KDF &&
  isText(slot.salt, 24) &&
  isText(slot.iv, 16) &&
  isText(slot.wrapped, 64)

const isText = (value: unknown, least: number, most = least) => typeof value === 'string' && value.length >= least && value.length <= most
