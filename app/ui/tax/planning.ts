import type { Actions } from '../context.ts'

// The tax estimate.
export const actions = {} satisfies Actions
