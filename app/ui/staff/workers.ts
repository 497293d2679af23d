import type { Actions } from '../context.ts'

// Workers, their hours, holidays and pay.
export const actions = {} satisfies Actions
