// Originals and what is entered from them.
import type { Actions, Dialogs, Forms } from '../context.ts'
import * as document from './document.ts'
import * as library from './library.ts'
import * as pane from './pane.ts'

export { inDocument } from './document.ts'
export { input, library, lists, uploadButton } from './library.ts'
export { forgetReceipt, pane, receiptPane, release, showOriginal, showReceipt } from './pane.ts'

export const actions = { ...pane.actions, ...library.actions, ...document.actions } satisfies Actions
export const dialogs = { ...library.dialogs, ...document.dialogs } satisfies Dialogs
export const forms = { ...library.forms, ...document.forms } satisfies Forms

export function reset() {
  pane.reset()
  library.reset()
}
