import type { Actions } from '../context.ts'

// How much of the cloud storage is used.
export const actions = {} satisfies Actions
