import type { Actions } from '../context.ts'

// Who owes money, and since when.
export const actions = {} satisfies Actions
