import { timingSafeEqual } from 'node:crypto'
import { digest } from '../records/digest.ts'
import { id } from '../records/helpers.ts'
import { activeOwners, assert, initialize, user } from '../records/users/users.ts'
import type { BusinessRecords, KeySlot, User } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { Outside } from './envelope.ts'
import { slot, unwrap } from './key-slots.ts'
import { typedToken, unwrapRecovery } from './recovery-key.ts'
import { keyFor } from './seal.ts'

/**
 * The key that a password opens a vault with, and the slot it came out of: that of the chosen user, or else the first one.
 * A vault from before there were users has no slots, and the key is made from the password itself. With a wrong user
 * that happens too, and the vault doesn't open.
 */
export async function keyOf(
  { userSlots = [], installationId = '', salt }: Outside,
  password: unknown,
  userId?: string,
): Promise<{ key: Buffer; slot: KeySlot | undefined }> {
  const slot = userId ? userSlots.find(({ id }) => id === userId) : userSlots[0]
  return { key: slot ? await unwrap(slot, password, installationId) : await keyFor(password, salt), slot }
}

/** What opens a copy may be typed into one field. */
export const isRecoveryKey = (typed: unknown): boolean => /^\s*FLR2-/.test(String(typedToken(typed)))

/**
 * The key of a copy, out of what its owner still has: its recovery key, or the password of anybody whom it knows. Who was who when it was
 * made, nobody remembers, so all slots are tried.
 */
export async function keyOfCopy(vault: Outside, typed: unknown): ReturnType<typeof keyOf> {
  if (isRecoveryKey(typed)) return { key: unwrapRecovery(vault.recovery, typedToken(typed)), slot: undefined }
  const { userSlots = [], installationId = '' } = vault
  let refused: unknown
  for (const slot of userSlots) {
    try {
      return { key: await unwrap(slot, typed, installationId), slot }
    } catch (error) {
      refused ??= error
    }
  }
  if (userSlots.length) throw refused
  return keyOf(vault, typed)
}

/** Who of the people in a copy has opened it, and may. Several may have the same password: `slot` is the first that it fits. */
export async function keeperOf(records: BusinessRecords, { userSlots = [] }: Outside, typed: unknown, slot: KeySlot): Promise<User> {
  let refused: unknown
  for (const other of userSlots.slice(userSlots.indexOf(slot))) {
    try {
      if (other !== slot) (await unwrap(other, typed, records.installationId)).fill(0)
      const keeper = accept(records, other)
      assert(keeper, 'backup.manage')
      return keeper
    } catch (error) {
      refused ??= error
    }
  }
  throw refused
}

/** Asks a signed-in user for the password once more: it must open the very key that the business is open with. */
export async function reauthenticate(
  { installationId }: BusinessRecords,
  user: User | undefined,
  password: unknown,
  vaultKey: Uint8Array,
): Promise<true> {
  if (!user?.active || !user.slot) throw refusal('Log in first.')
  const key = await unwrap(user.slot, password, installationId).catch(() => Buffer.alloc(0))
  const same = key.length === vaultKey.length && timingSafeEqual(key, vaultKey)
  key.fill(0)
  if (!same) throw refusal('Password verification failed.')
  return true
}

/** The first active Owner. A business without users gets its first one here, under the password that was typed. */
export async function owner(records: BusinessRecords, password: unknown, vaultKey: Uint8Array): Promise<User> {
  const { users } = initialize(records).access
  const [known] = activeOwners(records)
  if (known) return known
  if (users.length) throw refusal('At least one active Owner is required.')
  const first: User = { id: id(), name: 'Owner', role: 'Owner', active: true, permissions: [] }
  first.slot = await slot(first.id, first.name, password, vaultKey, records.installationId)
  users.push(first)
  return first
}

/** Shuts everybody out but the first Owner, who gets the new password. The others need one from the Owner. */
export async function onlyOwner(db: BusinessRecords, password: unknown, key: Buffer): Promise<User> {
  if (db.cloud114) {
    throw refusal(
      'Recover a cloud cache through its original Google company; its key cannot be replaced by local recovery.',
      'GOOGLE_CLOUD_RECOVERY_REQUIRED',
    )
  }
  const kept = db.access.users.find(({ role }) => role === 'Owner')
  for (const user of db.access.users) {
    user.active = false
    delete user.slot
  }
  if (!kept) return owner(db, password, key)
  kept.active = true
  kept.slot = await slot(kept.id, kept.name, password, key, db.installationId)
  return kept
}

/** Whoever has opened a vault: with a slot its user, without one the Owner. */
export const signIn = async (
  records: BusinessRecords,
  slot: KeySlot | undefined,
  password: unknown,
  vaultKey: Uint8Array,
): Promise<User> => (slot ? accept(records, slot) : owner(records, password, vaultKey))

/**
 * The user whose key slot has just opened the vault. The slots lie outside of the sealed records: one from an older file
 * still opens them after its user was disabled or got a new password, and is refused here.
 */
export function accept(records: BusinessRecords, slot: KeySlot): User {
  const owner = user(records, slot.id)
  if (!owner?.slot || digest(owner.slot) !== digest(slot)) throw refusal('User disabled or credentials have changed.')
  return owner
}
