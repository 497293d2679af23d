import type { Actions } from '../context.ts'

// Working from a USB drive.
export const actions = {} satisfies Actions
