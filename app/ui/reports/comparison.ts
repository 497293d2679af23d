import type { Actions } from '../context.ts'

// Two periods side by side.
export const actions = {} satisfies Actions
