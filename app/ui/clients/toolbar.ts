import { B } from '../../shared/builders.ts'
import { type Content, html } from '../../shared/markup.ts'
import { isAdmin } from '../common/is-admin.ts'
import type { UxContext } from '../context.ts'

/** The right alone isn't enough: it is only of use to an Owner or Admin. */
export const mayDelete = ({ allowed, state }: Pick<UxContext, 'allowed' | 'state'>) => allowed('clients.delete') && isAdmin(state)

/** Stands above the list of clients. */
export function toolbar(ux: UxContext, ticked: readonly string[], isNarrowed: boolean): Content {
  const { T, D, allowed } = ux
  const small = { class: 'small' }
  const history = allowed('clients.import') && B('ci-history', T('Import history'), small)
  const narrowed = isNarrowed && B('show-all-clients', T('Show all clients'), small)
  if (D().clients.length === 0) return false
  if (!allowed('clients.edit')) return (history || narrowed) && html`<div class="row">${narrowed}${history}</div>`
  // What is always there comes first: it must not give way under the pointer to what deletes.
  return html`<div class="row" role="status">
    ${B('ci-select-filtered', T('Select all filtered'), small)}${B('ci-select-every', T('Select every client'), small)}${narrowed}${history}
    ${ticked.length > 0 && html`<b>${T('Selected')}: ${ticked.length}</b>`}
    ${ticked.length > 0 && B('ci-inactive-selected', T('Mark inactive'), small)}
    ${ticked.length > 0 && mayDelete(ux) && B('ci-delete-selected', T('Delete selected'), { class: 'small danger' })}
  </div>`
}
