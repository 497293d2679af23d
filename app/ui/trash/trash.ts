import type { Actions } from '../context.ts'

// Deleted documents: back, or gone for good.
export const actions = {} satisfies Actions
