import type { Actions } from '../context.ts'

// Help, with its topics and their search.
export const actions = {} satisfies Actions
