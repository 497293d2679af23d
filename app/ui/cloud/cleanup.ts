import type { Actions } from '../context.ts'

// What can be cleared out of the cloud storage.
export const actions = {} satisfies Actions
