// Invoices from before the program was used.
import type { Actions, Dialogs, Fields, Forms } from '../context.ts'
import * as entry from './entry.ts'
import * as register from './register.ts'

export { lists } from './register.ts'

export const actions = { ...register.actions, ...entry.actions } satisfies Actions
export const dialogs = { ...register.dialogs, ...entry.dialogs } satisfies Dialogs
export const forms = { ...register.forms, ...entry.forms } satisfies Forms
export const change = { ...register.change, ...entry.change } satisfies Fields
