import type { Actions } from '../context.ts'

// Records of workers that need a look, and their reference pay.
export const actions = {} satisfies Actions
