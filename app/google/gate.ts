import type { Main } from '../contract.ts'
import { isOwnerOrAdmin } from '../records/users/users.ts'
import type { User } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'

/** Who is logged in, if anybody is. */
export function openUser(main: Main): User | undefined {
  try {
    return main.user
  } catch {
    return undefined
  }
}

/**
 * Accounts stay where they were made: a copy of the program on a drive has none. And only somebody who answers for the open
 * business may connect it to one.
 */
export function requireConnections(main: Main): void {
  if (main.workspace.mode === 'usb') throw refusal('Google accounts are available in the installed Windows app.')
  const user = openUser(main)
  if (user && !isOwnerOrAdmin(user)) throw refusal('Only Owner/Admin may manage Google connections.')
}

/** Whether the open business, if there is one, shall stay off the internet. */
export const isOffline = (main: Main): boolean => openUser(main) !== undefined && main.records.preferences.offline
