import { navigation } from '../../shared/presentation.ts'
import type { Client } from '../../shared/records.ts'
import type { UxContext, View } from '../context.ts'
import type { Shell } from './shell.ts'
import { takeBoot } from './shell.ts'
import type { PageState } from './state.ts'

/** How texts are compared in searches of clients and workers. */
export const searchText = (text: string) => text.normalize('NFC').toLowerCase()

/** Whether a client or worker is among those that the list is set to show. */
export const isListed = ({ contactFilter }: PageState, { active }: Pick<Client, 'active'>) =>
  contactFilter === 'all' || (contactFilter === 'active') === active

const matches = ({ name, address, email, phone }: Client, search: string) =>
  searchText([name, address, email, phone].join(' ')).includes(searchText(search))

export function createUx(shell: Shell): UxContext {
  const { page, T, D, allowed, currentAccessScope, head, call, mutate, open, close, render } = shell
  const { newEditor, fillEditor, editorForJob } = shell
  const { state } = page
  if (!state) throw new Error('Without an open business no screen is asked.')
  return {
    T,
    D,
    allowed,
    currentAccessScope,
    head,
    call,
    mutate,
    open,
    close,
    newEditor,
    fillEditor,
    editorForJob,
    state,
    modal: page.modal,
    before: page.viewBefore,
    filter: page.workflowFilter,
    exists: shell.registry.exists,
    locale: () => page.lang,
    localUsers: () => page.state?.localUsers ?? [],
    visibleViews: () => [
      ...navigation(D()),
      'settings',
      ...(shell.storageAccess() ? (['storage'] as const) : []),
      'features',
      'appearance',
      'help',
    ],
    filteredClients: () =>
      D().clients.filter(client => isListed(page, client) && (!page.entitySearch || matches(client, page.entitySearch))),
    showAllClients: () => void Object.assign(page, { contactFilter: 'all', entitySearch: '' }),
    selectedInvoices: () => [...page.selectedDocuments],
    clearInvoices: () => page.selectedDocuments.clear(),

    verifySensitive: shell.exportPassword,
    switchBusiness: id => shell.changeBusiness('business-switch', id),
    receive: shell.receive,
    erased({ boot }) {
      shell.clearLockedWorkspace()
      takeBoot(page, boot)
      render()
    },

    notify: shell.toast,
    paint: () => page.state && render(),
    refreshModal(changes, expectedType) {
      if (!page.modal || (expectedType !== undefined && page.modal.type !== expectedType)) return false
      Object.assign(page.modal, changes)
      shell.renderModal()
      return true
    },
    navigate(view: View, filter = 'all') {
      close()
      Object.assign(page, { workflowFilter: filter, workerReviewOnly: false })
      if (view === 'documents') page.docFilter = filter
      shell.show(view)
    },
    setFilter(filter) {
      page.workflowFilter = filter
      render()
    },
  }
}
