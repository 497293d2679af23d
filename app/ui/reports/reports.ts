import type { Actions } from '../context.ts'

// Charts and reports.
export const actions = {} satisfies Actions
