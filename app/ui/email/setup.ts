import type { Actions } from '../context.ts'

// Setting up a mail account.
export const actions = {} satisfies Actions
