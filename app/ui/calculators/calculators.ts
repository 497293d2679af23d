import type { Actions } from '../context.ts'

// The calculators, with their paper roll.
export const actions = {} satisfies Actions
