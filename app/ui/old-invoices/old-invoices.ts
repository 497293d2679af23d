// Invoices from before the program was used.
import type { Actions, Dialogs, Fields, Forms, Lists } from '../context.ts'
import * as groups from './customer-groups.ts'
import * as entry from './entry.ts'
import * as source from './import.ts'
import * as imports from './imports.ts'
import { forget, resume } from './intake.ts'
import * as list from './list.ts'
import * as register from './register.ts'
import * as sales from './sales.ts'
import * as scanned from './scanned.ts'

export const actions = {
  ...register.actions,
  ...entry.actions,
  ...source.actions,
  ...groups.actions,
  ...list.actions,
  ...scanned.actions,
  ...sales.actions,
  ...imports.actions,
} satisfies Actions
export const dialogs = {
  ...register.dialogs,
  ...entry.dialogs,
  ...source.dialogs,
  ...scanned.dialogs,
  ...sales.dialogs,
  ...imports.dialogs,
} satisfies Dialogs
export const forms = { ...register.forms, ...entry.forms, ...groups.forms, ...scanned.forms, ...sales.forms } satisfies Forms
export const change = { ...register.change, ...entry.change, ...source.change } satisfies Fields
export const lists: Lists = { ...register.lists, ...list.lists, ...sales.lists }
export const painted = resume
export const waiting = source.waiting
export const reset = forget
