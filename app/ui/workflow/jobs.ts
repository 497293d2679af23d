import type { Actions } from '../context.ts'

// Jobs, and the cards of jobs and clients.
export const actions = {} satisfies Actions
