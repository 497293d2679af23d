import type { Actions } from '../context.ts'

// Costs that may have been entered twice.
export const actions = {} satisfies Actions
