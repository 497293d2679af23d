import type { Actions } from '../context.ts'

// Raising hourly rates.
export const actions = {} satisfies Actions
