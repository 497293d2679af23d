import type { Actions } from '../context.ts'

// What the accountant gets.
export const actions = {} satisfies Actions
