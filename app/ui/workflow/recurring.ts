import type { Actions } from '../context.ts'

// Invoices that repeat.
export const actions = {} satisfies Actions
