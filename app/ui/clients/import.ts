import type { Actions } from '../context.ts'

// Client lists from elsewhere.
export const actions = {} satisfies Actions
