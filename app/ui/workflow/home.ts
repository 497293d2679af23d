import type { Actions } from '../context.ts'

// What needs doing today.
export const actions = {} satisfies Actions
