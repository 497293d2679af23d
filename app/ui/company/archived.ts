import type { Actions } from '../context.ts'

// The records of an archived business, to be read only.
export const actions = {} satisfies Actions
