import { type Markup, nothing } from '../../shared/markup.ts'
import type { Modal } from '../context.ts'
import type { Shell } from './shell.ts'

/** The shell's own dialogs, by type. */
const own: Readonly<Record<string, (shell: Shell, modal: Modal) => Markup>> = {}

/** What stands in the open dialog: the shell's own content, or that of the first screen that knows it. */
export function modalBody(shell: Shell): Markup {
  const { modal, state } = shell.page
  if (!modal) return nothing
  if (Object.hasOwn(own, modal.type)) return own[modal.type]?.(shell, modal) ?? nothing
  for (const screen of state ? shell.screens : []) {
    const body = screen.modal?.(shell.ux(), modal)
    if (body) return body
  }
  return nothing
}
