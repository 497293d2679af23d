import type { Actions } from '../context.ts'

// Settings and clients taken from one business to another.
export const actions = {} satisfies Actions
