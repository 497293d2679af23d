import type { Actions } from '../context.ts'

// The short help of each page.
export const actions = {} satisfies Actions
