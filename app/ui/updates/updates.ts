import type { Actions } from '../context.ts'

// New versions of the program.
export const actions = {} satisfies Actions
