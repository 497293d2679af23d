import type { Actions } from '../context.ts'

// The Google account that is signed in.
export const actions = {} satisfies Actions
