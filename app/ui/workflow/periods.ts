import type { Actions } from '../context.ts'

// Closed periods.
export const actions = {} satisfies Actions
