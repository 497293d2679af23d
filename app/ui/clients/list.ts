import { B, card, empty, items, pill } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Client } from '../../shared/records.ts'
import { renewPart } from '../shell/stable-view.ts'
import type { Action, Actions, Fields, Pages } from '../context.ts'
import { listPage, listPager } from '../shell/list-page.ts'
import type { Shell } from '../shell/shell.ts'
import type { PageState } from '../shell/state.ts'
import { entitySearchBar, entitySuggestions } from './search.ts'
import { services } from './services.ts'

/** The page "Clients". */
function clients(shell: Shell): Markup {
  const { T, D, allowed, head } = shell
  const any = D().clients.length > 0
  const add = any && allowed('clients.edit') && B('new-client', T('Add client'), { class: 'primary', icon: 'add' })
  return html`${head(T('Your clients'), T('Save their details once. Use them on every invoice.'), add)}
    ${any && entitySearchBar(shell)}
    <div class="stack" id="clientList">${clientResults(shell)}</div>`
}

/** The shown clients with what turns their pages. */
function clientResults(shell: Shell): Markup {
  const { T, D, page, allowed } = shell
  const shown = listPage(shell.ux().filteredClients(), page.clientPage)
  page.clientPage = shown.current
  if (shown.total > 0) return html`${card(items(shown.items.map(client => entry(shell, client))))}${listPager(shell, 'client', shown)}`
  if (D().clients.length > 0) return empty(T('No matching records'), '', B('show-all-clients', T('Show all clients')))
  return empty(
    T('Add your first client'),
    T('You will be able to choose them when creating an invoice.'),
    allowed('clients.edit') && B('new-client', T('Add client'), { class: 'primary', icon: 'add' }),
  )
}

function entry({ T, allowed }: Shell, { id, name, active, inactiveReason, email, address }: Client) {
  const edit = allowed('clients.edit')
  return {
    main: [name, !active && [' ', pill(T('Not serviced'), 'amber')]],
    details: [inactiveReason && html`${inactiveReason}<br>`, email || address.replaceAll(/\s*\n\s*/g, ', ') || T('No contact details yet')],
    end: [
      allowed('invoices.create') && B('client-invoice', T('Invoice'), { class: 'small', id, disabled: !active }),
      edit && B('edit-client', T('Edit'), { class: 'small', id }),
      edit && B('client-active', T(active ? 'Mark inactive' : 'Make active'), { class: 'small', id }),
    ],
  }
}

const list = () => document.querySelector('#clientList')

const turns = (by: 1 | -1): Action<Shell> => ({
  atOnce: true,
  do(shell) {
    shell.page.clientPage += by
    renewPart(list(), clientResults(shell))
    list()?.querySelector<HTMLElement>('li .btn:enabled')?.focus()
  },
})

export const pages = {
  clients: { label: 'Clients', right: 'clients.view', draw: clients },
  services: { label: 'Saved services', right: 'settings.manage', draw: services },
} satisfies Pages<Shell>

export const actions = {
  'client-page-prev': turns(-1),
  'client-page-next': turns(1),
  'show-all-clients': {
    atOnce: true,
    do(shell) {
      shell.ux().showAllClients()
      shell.render()
    },
  },
} satisfies Actions<Shell>

export const input = {
  entitySearch(shell, { value }) {
    Object.assign(shell.page, { entitySearch: value, clientPage: 0 })
    renewPart(list(), clientResults(shell))
    renewPart(document.querySelector('#entitySuggestions'), entitySuggestions(shell))
  },
} satisfies Fields<Shell>

export const change = {
  contactFilter(shell, { value }) {
    Object.assign(shell.page, { contactFilter: value as PageState['contactFilter'], entitySearch: '', clientPage: 0 })
    shell.render()
  },
} satisfies Fields<Shell>
