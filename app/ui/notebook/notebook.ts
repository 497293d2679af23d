import type { Actions } from '../context.ts'

// Notes, tasks and reminders.
export const actions = {} satisfies Actions
