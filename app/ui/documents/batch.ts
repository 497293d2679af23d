import type { Actions } from '../context.ts'

// What is done with several ticked documents at once.
export const actions = {} satisfies Actions
