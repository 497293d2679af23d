import type { PublicState } from '../../shared/state.ts'

/** Some things are for the Owner and Admins alone, whatever rights others have. */
export const isAdmin = (state: Pick<PublicState, 'currentUser'> | null): boolean =>
  ['Owner', 'Admin'].includes(state?.currentUser.role ?? '')
