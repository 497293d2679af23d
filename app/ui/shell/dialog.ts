import { nothing } from '../../shared/markup.ts'
import type { Dialog, Modal } from '../context.ts'
import type { Shell } from './shell.ts'

/** The classes that give dialogs their width. */
const WIDTHS: Readonly<Record<NonNullable<Dialog['width']>, string>> = {
  wide: 'wide',
  compact: 'compact-dialog',
  update: 'update-dialog',
  palette: 'command-palette',
  import: 'wide invoice-import-window',
}

/** What stands in a dialog. One that nobody has is empty. */
export function dialogOf(shell: Shell, modal: Modal) {
  const { entry, context } = shell.registry.dialog(modal.type) ?? {}
  if (!entry || !context) return { title: shell.T('Business record'), width: 'form-dialog', body: nothing }
  const { title, width } = entry
  return {
    title: typeof title === 'function' ? title(context(), modal) : shell.T(title),
    width: width ? WIDTHS[width] : 'form-dialog',
    body: entry.draw(context(), modal),
  }
}
