/** All rights, in the order in which the users screen lists them. */
export const PERMISSIONS = [
  'invoices.view',
  'invoices.create',
  'invoices.edit',
  'invoices.void',
  'payments.record',
  'clients.view',
  'clients.manage',
  'clients.edit',
  'clients.import',
  'clients.export',
  'clients.delete',
  'expenses.view',
  'expenses.manage',
  'tax.view',
  'tax.manage',
  'reports.view',
  'workers.view',
  'workers.manage',
  'jobs.view',
  'jobs.manage',
  'bank.import',
  'bank.confirm',
  'users.manage',
  'settings.manage',
  'audit.view',
  'notes.manage',
  'notes.admin',
  'backup.manage',
  'accountant.export',
] as const
export type Permission = (typeof PERMISSIONS)[number]

const MANAGER: readonly Permission[] = [
  'invoices.view',
  'invoices.create',
  'invoices.edit',
  'payments.record',
  'clients.view',
  'clients.manage',
  'clients.edit',
  'clients.import',
  'clients.export',
  'clients.delete',
  'expenses.view',
  'expenses.manage',
  'reports.view',
  'jobs.view',
  'jobs.manage',
  'notes.manage',
]
const STAFF: readonly Permission[] = ['clients.view', 'jobs.view', 'notes.manage']
const ACCOUNTANT: readonly Permission[] = [
  'invoices.view',
  'payments.record',
  'clients.view',
  'expenses.view',
  'expenses.manage',
  'tax.view',
  'reports.view',
  'workers.view',
  'bank.import',
  'bank.confirm',
  'audit.view',
  'notes.manage',
  'accountant.export',
]

/** Rights that only serve to create, change or send something: of no use while a business is archived. */
export const CHANGING: ReadonlySet<Permission> = new Set([
  'invoices.create',
  'invoices.edit',
  'payments.record',
  'clients.manage',
  'clients.edit',
  'clients.import',
  'expenses.manage',
  'tax.manage',
  'workers.manage',
  'jobs.manage',
  'bank.import',
  'bank.confirm',
  'users.manage',
  'notes.manage',
])

/** What a file takes that holds the figures of every subject. */
export const ALL_FIGURES = ['invoices.view', 'expenses.view', 'tax.view', 'workers.view', 'accountant.export'] as const

/** What each role may do; a Custom user's own list counts instead. */
export const ROLES = {
  Owner: PERMISSIONS,
  Admin: PERMISSIONS,
  Manager: MANAGER,
  Staff: STAFF,
  Accountant: ACCOUNTANT,
  Custom: [],
} as const satisfies Record<string, readonly Permission[]>
export type Role = keyof typeof ROLES

export const isRole = (value: unknown): value is Role => typeof value === 'string' && Object.hasOwn(ROLES, value)

export const isPermission = (value: unknown): value is Permission => PERMISSIONS.includes(value as Permission)

/** Rights that come with another one. */
const IMPLIED: Partial<Record<Permission, Permission>> = {
  'clients.edit': 'clients.manage',
  'clients.import': 'clients.manage',
  'workers.view': 'workers.manage',
}

/** Whether a list of rights grants one, with what it implies. */
export const grants = (held: readonly Permission[], right: Permission) => {
  const wider = IMPLIED[right]
  return held.includes(right) || (wider !== undefined && held.includes(wider))
}
