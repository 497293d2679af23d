import { id, text } from '../records/helpers.ts'
import * as users from '../records/users/users.ts'
import type { BusinessRecords, User } from '../shared/records.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import { isPermission, isRole, ROLES } from '../shared/rights.ts'
import type { UserInput } from '../shared/state.ts'
import { slot } from './key-slots.ts'

/** Adds or changes a user for the one who is signed in, `acting`. */
export async function saveUser(records: BusinessRecords, input: UserInput, acting: User | undefined, vaultKey: Uint8Array): Promise<User> {
  users.assert(acting, 'users.manage')
  const all = records.access.users
  const stored = input.id ? all.find(user => user.id === input.id) : undefined
  if (input.id && !stored) {
    throw refusal('This local user no longer exists in the current business. Refresh the user list before trying again.')
  }

  const active = input.active !== false
  const actingOwner = acting?.role === 'Owner'
  if ((stored?.role === 'Owner' || input.role === 'Owner') && !actingOwner) throw refusal('Only Owner may manage ownership.')
  if (stored?.role === 'Owner' && (input.role !== 'Owner' || !active) && users.activeOwners(records).length <= 1) {
    throw codedRefusal('LAST_OWNER_REQUIRED', 'Transfer ownership first; the last Owner cannot be removed.')
  }

  const name = text(text(input.name, 80))
  const taken = all.some(user => user !== stored && user.name.toLowerCase() === name.toLowerCase())
  if (!isRole(input.role) || !name || taken) throw refusal('Use a unique name and valid role.')
  if (!stored && all.length >= users.MAX_USERS) throw refusal('Maximum 16 local accounts per business.')
  if (stored?.id === acting?.id && !active) throw refusal('Switch to another administrator before disabling your own account.')

  const own = Array.isArray(input.permissions) ? input.permissions : []
  const wanted = input.role === 'Custom' ? own : ROLES[input.role]
  if (!actingOwner && !wanted.every(right => isPermission(right) && users.can(acting, right))) {
    throw refusal('Cannot grant permissions beyond your own role.')
  }

  if (stored && name !== stored.name && !input.password)
    throw codedRefusal('USER_RENAME_PASSWORD_REQUIRED', 'Changing a login name requires a new password.')
  const user: User = stored ?? { id: id(), name, role: input.role, active, permissions: [] }
  if (input.password) user.slot = await slot(user.id, name, input.password, vaultKey, records.installationId)
  if (!user.slot) throw refusal('A password is required for a new user.')

  user.name = name
  user.role = input.role
  user.active = active
  user.permissions = input.role === 'Custom' ? [...new Set(own.filter(isPermission))] : []
  if (!stored) all.push(user)
  users.validate(records)
  return user
}

/** Makes another user the Owner; the one who gives it away stays as an Admin. */
export function transfer(records: BusinessRecords, targetId: string, acting: User | undefined, confirmed: unknown): void {
  const giving = users.user(records, acting?.id ?? '')
  if (giving?.role !== 'Owner' || confirmed !== true) throw refusal('Owner must explicitly confirm ownership transfer.')
  const taking = users.user(records, targetId)
  if (!taking || taking === giving) throw refusal('Select a different active user.')
  taking.role = 'Owner'
  giving.role = 'Admin'
  users.validate(records)
}
