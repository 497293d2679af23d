import type { Actions } from '../context.ts'

// Who works in a cloud company.
export const actions = {} satisfies Actions
