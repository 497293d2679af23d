import type { Actions } from '../context.ts'

// Expenses.
export const actions = {} satisfies Actions
