import type { Actions } from '../context.ts'

// Signing in with Google, before and after a business is open.
export const actions = {} satisfies Actions
