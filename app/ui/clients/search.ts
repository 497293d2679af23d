// Clients and workers are found in the same way.
import { B, choices } from '../../shared/builders.ts'
import { attributes, type Content, html, type Markup } from '../../shared/markup.ts'
import { searchText } from '../../shared/search-text.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { UxContext } from '../context.ts'

const MOST_SUGGESTIONS = 8
const SHOW = { active: 'Active', inactive: 'Inactive', all: 'All @people' } as const satisfies Record<UxContext['contactFilter'], Text>

interface Person {
  id: string
  name: string
  active: boolean
}

/** Whether a client or worker is among those that the lists are set to show. */
export const isListed = ({ contactFilter }: Pick<UxContext, 'contactFilter'>, { active }: Pick<Person, 'active'>) =>
  contactFilter === 'all' || (contactFilter === 'active') === active

type Bar = Pick<UxContext, 'T' | 'search' | 'suggestions'> & { readonly page: Pick<UxContext, 'contactFilter'> }

/** Whom a list shows: those one works with now, or those whose name, address, e-mail or phone is typed. */
export const peopleBar = ({ T, search, suggestions, page }: Bar, list: 'client' | 'worker', placeholder: string): Markup =>
  html`<div class="row">
    <select name="contactFilter" aria-label="${T('Show')}">${choices(
      Object.entries(SHOW).map(([value, label]) => [value, T(label)]),
      page.contactFilter,
    )}</select>
    <input${attributes({ name: 'entitySearch', placeholder, 'aria-label': T('Search'), ...search(list) })}>
    ${suggestions(list)}
  </div>`

/** Those whose name begins with what is typed: a click opens them. */
export function suggestPeople({ T }: Pick<UxContext, 'T'>, people: readonly Person[], text: string, action: string): Content {
  const typed = searchText(text)
  if (!typed) return html`<small>${T('Type a letter to see suggestions')}</small>`
  // The list itself says whether there are any: it also looks inside names, and at addresses.
  const found = people.filter(({ name }) => searchText(name).startsWith(typed))
  return found.slice(0, MOST_SUGGESTIONS).map(({ id, name }) => B(action, name, { class: 'small name', id }))
}
