import type { Actions } from '../context.ts'

// Who did what, and when.
export const actions = {} satisfies Actions
