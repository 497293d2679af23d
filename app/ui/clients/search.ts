import { B, choices } from '../../shared/builders.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Shell } from '../shell/shell.ts'
import type { PageState } from '../shell/state.ts'
import { isListed, searchText } from '../shell/ux.ts'

const MOST_SUGGESTIONS = 8
const SHOW = { active: 'Active', inactive: 'Inactive', all: 'All' } as const satisfies Record<PageState['contactFilter'], Text>

/** Whom the list shows: those one works for now, or those whose name, address, e-mail or phone is typed. */
export function entitySearchBar(shell: Shell): Markup {
  const { T, page } = shell
  const search = {
    name: 'entitySearch',
    value: page.entitySearch,
    placeholder: T('Search clients'),
    'aria-label': T('Search'),
    'aria-describedby': 'entitySuggestions',
    autocomplete: 'off',
  }
  return html`<div class="row">
    <select name="contactFilter" aria-label="${T('Show')}">${choices(
      Object.entries(SHOW).map(([value, label]) => [value, T(label)]),
      page.contactFilter,
    )}</select>
    <input type="search"${attributes(search)}>
    <span class="row" id="entitySuggestions">${entitySuggestions(shell)}</span>
  </div>`
}

/** The clients whose name begins with what is typed: a click opens them. */
export function entitySuggestions({ T, D, page }: Shell): Markup {
  const typed = searchText(page.entitySearch)
  if (!typed) return html`<small>${T('Type a letter to see suggestions')}</small>`
  const found = D().clients.filter(client => isListed(page, client) && searchText(client.name).startsWith(typed))
  if (found.length === 0) return html`<small>${T('No matching records')}</small>`
  return html`${found.slice(0, MOST_SUGGESTIONS).map(({ id, name }) => B('suggest-client', name, { class: 'small name', id }))}`
}
