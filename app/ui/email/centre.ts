import type { Actions } from '../context.ts'

// The e-mail centre.
export const actions = {} satisfies Actions
