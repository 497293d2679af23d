import type { Actions } from '../context.ts'

// Bank statements and the payments in them.
export const actions = {} satisfies Actions
