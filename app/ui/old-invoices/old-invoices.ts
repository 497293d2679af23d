// Invoices from before the program was used.
import type { Actions, Dialogs, Fields, Forms, Lists } from '../context.ts'
import * as entry from './entry.ts'
import * as imports from './imports.ts'
import * as list from './list.ts'
import * as register from './register.ts'

export const actions = { ...register.actions, ...entry.actions, ...list.actions, ...imports.actions } satisfies Actions
export const dialogs = { ...register.dialogs, ...entry.dialogs, ...list.dialogs, ...imports.dialogs } satisfies Dialogs
export const forms = { ...register.forms, ...entry.forms } satisfies Forms
export const change = { ...register.change, ...entry.change } satisfies Fields
export const lists: Lists = { ...register.lists, ...list.lists }
