import { B, card, empty, inOneLine, items, pill } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Client } from '../../shared/records.ts'
import type { ImportDetail } from '../../shared/client-import.ts'
import { isAdmin } from '../common/is-admin.ts'
import type { Actions, Fields, Lists, Modal, Pages, TickBoxes } from '../context.ts'
import type { Shell } from '../shell/shell.ts'
import type { PageState } from '../shell/state.ts'
import { mayDelete, toolbar } from './toolbar.ts'
import { isListed, peopleBar, suggestPeople } from './search.ts'
import { services } from './services.ts'

/** The page "Clients". */
function clients(shell: Shell): Markup {
  const { T, D, page, allowed, head, list } = shell
  const any = D().clients.length > 0
  const ways = any && [
    allowed('clients.export') && isAdmin(page.state) && B('x6-client-export', T('Export clients')),
    importButton(shell),
    allowed('clients.edit') && B('new-client', T('Add client'), { class: 'primary', icon: 'add' }),
  ]
  return html`${head(T('Your clients'), T('Save their details once. Use them on every invoice.'), ways)}
    ${any && peopleBar(shell, 'client', T('Search clients'))}
    ${list('client')}`
}

const importButton = ({ T, allowed }: Shell) => allowed('clients.import') && B('x-import-clients', T('Import clients (Excel / CSV)'))

/** Those one works for now, or whom the list is set to show, as far as a text of theirs is searched for. */
export const listedClients = ({ D, page }: Shell, found: (text: string) => boolean) =>
  D().clients.filter(
    client =>
      (page.importedClients?.has(client.id) ?? true) &&
      isListed(page, client) &&
      found([client.name, client.address, client.email, client.phone].join(' ')),
  )

function drawClients(shell: Shell, shown: readonly Client[], boxes: TickBoxes): Markup {
  const { T, D, allowed } = shell
  const deletes = mayDelete(shell.ux())
  if (shown.length > 0) return card(items(shown.map(client => entry(shell, client, boxes, deletes))))
  if (D().clients.length > 0) return empty(T('No matching records'), '', B('show-all-clients', T('Show all clients')))
  return empty(
    T('Add your first client'),
    T('You will be able to choose them when creating an invoice.'),
    html`<div class="row">${allowed('clients.edit') && B('new-client', T('Add client'), { class: 'primary', icon: 'add' })}${importButton(shell)}${allowed('clients.import') && B('ci-example', T('Save Excel example'), { class: 'plain' })}</div>`,
  )
}

function entry({ T, allowed }: Shell, { id, name, active, inactiveReason, email, address }: Client, boxes: TickBoxes, deletes: boolean) {
  const edit = allowed('clients.edit')
  return {
    start: edit && boxes.one(id, name),
    main: [name, !active && [' ', pill(T('Not serviced'), 'amber')]],
    details: [inactiveReason && html`${inactiveReason}<br>`, email || inOneLine(address) || T('No contact details yet')],
    end: [
      B('wf-client-open', T('Open card'), { class: 'small', id, opens: true }),
      allowed('invoices.create') && B('client-invoice', T('Invoice'), { class: 'small', id, disabled: !active }),
      edit && B('edit-client', T('Edit'), { class: 'small', id }),
      edit && B('client-active', T(active ? 'Mark inactive' : 'Make active'), { class: 'small', id }),
      deletes && B('ci-delete-one', T('Delete'), { class: 'small danger', id }),
    ],
  }
}

export const lists = {
  client: {
    rows: listedClients,
    draw: drawClients,
    tick: ({ allowed }, { id }) => allowed('clients.edit') && id,
    batch: (shell, ticked) => toolbar(shell.ux(), ticked, shell.page.importedClients !== null),
    suggest: (shell, typed) =>
      suggestPeople(
        shell,
        shell.D().clients.filter(client => isListed(shell.page, client)),
        typed,
        'suggest-client',
      ),
  },
} satisfies Lists<Shell>

export const pages = {
  clients: { label: 'Clients', right: 'clients.view', draw: clients },
  services: { label: 'Saved services', right: 'settings.manage', draw: services },
} satisfies Pages<Shell>

function tickAll(shell: Shell) {
  shell.page.ticked['client'] = new Set(
    shell
      .ux()
      .filteredClients()
      .map(({ id }) => id),
  )
  shell.render()
}

export const actions = {
  'ci-select-filtered': { atOnce: true, do: tickAll },
  'ci-select-every': {
    atOnce: true,
    do(shell) {
      shell.ux().showAllClients()
      tickAll(shell)
    },
  },
  'ci-show-batch': {
    atOnce: true,
    do(shell) {
      const { clients } = (shell.page.modal as Modal)['batch'] as ImportDetail
      shell.close()
      shell.ux().showAllClients()
      Object.assign(shell.page, { importedClients: new Set(clients.map(({ clientId }) => clientId)), listPages: {} })
      shell.show('clients')
    },
  },
  'show-all-clients': {
    atOnce: true,
    do(shell) {
      shell.ux().showAllClients()
      shell.render()
    },
  },
} satisfies Actions<Shell>

export const change = {
  contactFilter(shell, { value }) {
    Object.assign(shell.page, { contactFilter: value as PageState['contactFilter'], searches: {}, listPages: {} })
    shell.render()
    shell.sayFound(shell.page.view === 'workers' ? 'worker' : 'client')
  },
} satisfies Fields<Shell>
