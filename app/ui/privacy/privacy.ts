import type { Actions } from '../context.ts'

// Deleting a business or an online account for good.
export const actions = {} satisfies Actions
