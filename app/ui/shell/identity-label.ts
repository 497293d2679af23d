import type { Shell } from './shell.ts'

const ROLES = ['Owner', 'Admin', 'Staff'] as const

/** A user's name or role as it is shown. Names are the users' own, and roles without a label here show as they are stored. */
export function identityLabel({ T, page }: Pick<Shell, 'T' | 'page'>, value: string, kind: 'name' | 'role'): string {
  if (kind === 'name') return page.state?.authMode === 'google' && value === 'Google account' ? T(value) : value
  const role = ROLES.find(role => role === value)
  return role ? T(role) : value
}
