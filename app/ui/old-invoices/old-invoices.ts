import type { Actions } from '../context.ts'

// Invoices from before the program was used.
export const actions = {} satisfies Actions
