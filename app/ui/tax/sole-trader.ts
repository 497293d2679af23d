import type { Actions } from '../context.ts'

// The sole trader’s own records, estimate and working paper.
export const actions = {} satisfies Actions
