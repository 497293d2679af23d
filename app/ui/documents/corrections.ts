import type { Actions } from '../context.ts'

// Correcting and cancelling what was issued.
export const actions = {} satisfies Actions
