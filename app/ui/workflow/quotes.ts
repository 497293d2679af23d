import type { Actions } from '../context.ts'

// The course of quotations.
export const actions = {} satisfies Actions
