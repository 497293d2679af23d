import type { Actions } from '../context.ts'

// One search for everything.
export const actions = {} satisfies Actions
