import type { Actions } from '../context.ts'

// Receipts, statements and other originals.
export const actions = {} satisfies Actions
