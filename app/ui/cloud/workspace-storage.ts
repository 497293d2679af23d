import type { Actions } from '../context.ts'

// Where the business is stored: here or in the cloud, and the way from one to the other.
export const actions = {} satisfies Actions
