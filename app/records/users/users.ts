import type { BusinessRecords, NotebookEntry, User } from '../../shared/records.ts'
import { codedRefusal, refusal } from '../../shared/refusal.ts'
import { grants, isPermission, isRole, type Permission, ROLES } from '../../shared/rights.ts'
import * as backgroundPolicy from '../company/background-policy.ts'

export const MAX_USERS = 16

/** Gives records from before there were users, or from an older version, what users and access need. */
export function initialize(records: BusinessRecords): BusinessRecords {
  records.access ??= { version: 2, users: [] }
  if (records.access.version === 1) records.access.version = 2
  if (records.access.version !== 2) throw refusal('Unsupported local access version. This vault needs a newer ZRN Pane version.')
  records.notebook ??= []
  const { preferences } = records
  preferences.closeAction ??= preferences.background ? 'tray' : 'exit'
  preferences.notificationSounds ??= false
  preferences.autoLock ??= true
  backgroundPolicy.normalize(preferences)
  return records
}

/** Throws the first fault of the users and the notebook. */
export function validate(records: BusinessRecords): true {
  const { users } = initialize(records).access
  if (!Array.isArray(users) || users.length > MAX_USERS) throw refusal('Invalid local users.')

  const ids = new Set<string>()
  const names = new Set<string>()
  for (const user of users) {
    const name = typeof user?.name === 'string' ? user.name.toLowerCase() : ''
    if (!name.trim() || names.has(name) || ids.has(user.id) || !isSound(user)) throw refusal('Invalid local account.')
    if (user.active && (user.slot?.id !== user.id || user.slot.name !== user.name)) throw refusal('Invalid credential slot.')
    ids.add(user.id)
    names.add(name)
  }
  if (users.length && !activeOwners(records).length && !isCloudCache(records)) throw refusal('At least one active Owner is required.')

  const { notebook } = records
  if (notebook.length > 10_000) throw refusal('Maximum 10,000 notebook entries.')
  if (!Array.isArray(notebook) || !notebook.every(isNotebookEntry)) throw refusal('Invalid notebook item.')
  return true
}

const isSound = ({ role, active, permissions }: User) =>
  isRole(role) && typeof active === 'boolean' && Array.isArray(permissions) && permissions.every(isPermission)

export const activeOwners = ({ access }: BusinessRecords) => access.users.filter(isOwner)

/** The local copy of a cloud company has one user, whose role the server decides; the Owner may be somebody else. */
function isCloudCache({ access, cloud114 }: BusinessRecords) {
  const [only, ...others] = access.users.filter(user => user.active)
  return (
    /^google_[0-9a-f]{64}$/.test(cloud114?.accountId ?? '') &&
    only?.id === cloud114?.userId &&
    only?.role === 'Admin' &&
    others.length === 0
  )
}

const isNotebookEntry = (entry: NotebookEntry) =>
  ['note', 'task', 'reminder'].includes(entry?.kind) &&
  typeof entry.text === 'string' &&
  entry.text.trim() !== '' &&
  entry.text.length <= 4000 &&
  ['low', 'normal', 'high'].includes(entry.priority) &&
  (!entry.due || !Number.isNaN(Date.parse(entry.due)))

/** The active user with this id. */
export const user = (records: BusinessRecords, id: string): User | undefined =>
  records.access.users.find(user => user.id === id && user.active)

export const isOwner = (user: User | undefined): boolean => Boolean(user?.active && user.role === 'Owner')

export const isOwnerOrAdmin = (user: User | undefined): boolean => isOwner(user) || Boolean(user?.active && user.role === 'Admin')

/** What a user may do: the list of the role, or a Custom user's own. Nobody and a disabled user may do nothing. */
export function permissions(user: User | undefined): Permission[] {
  if (!user?.active || !isRole(user.role)) return []
  return [...(user.role === 'Custom' ? user.permissions : ROLES[user.role])]
}

export const can = (user: User | undefined, right: Permission): boolean => grants(permissions(user), right)

/** Throws for the first right that is missing. */
export function assert(user: User | undefined, ...rights: readonly Permission[]): void {
  const missing = rights.find(right => !can(user, right))
  if (missing) throw codedRefusal('PERMISSION', `Permission denied: ${missing}`)
}
