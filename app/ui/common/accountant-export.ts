import { submit } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { UxContext } from '../context.ts'
import { isAdmin } from './is-admin.ts'

/** The button that exports the accountant pack. Who may not is told before they type their password for it. */
export function exportButton({ T, state }: UxContext, look: 'primary' | ''): Markup {
  const disabled = !isAdmin(state)
  const why = T('Permission denied: only Owner/Admin may perform this sensitive operation.')
  return html`<div class="row">${submit(T('Export accountant pack'), { class: look, disabled })}${disabled && html`<small>${why}</small>`}</div>`
}
