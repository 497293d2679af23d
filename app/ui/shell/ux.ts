import { navigation } from '../../shared/presentation.ts'
import { finder } from '../../shared/search-text.ts'
import type { BootState } from '../../shared/state.ts'
import { listedClients } from '../clients/list.ts'
import type { UxContext, View } from '../context.ts'
import { isArchived, mainViews, utilityViews } from './navigation.ts'
import type { Shell } from './shell.ts'
import { takeBoot } from './shell.ts'
import { showScreen } from './start-up.ts'
import { suggests } from './suggestions.ts'

export function createUx(shell: Shell): UxContext {
  const { page, T, day, dayAndTime, D, allowed, currentAccessScope, head, call, mutate, open, close, render } = shell
  const { newEditor, fillEditor, editorForJob } = shell
  const { state } = page
  const mayDrop = () => shell.canLeaveEditor({ includePage: true })
  return {
    T,
    day,
    dayAndTime,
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
    get state() {
      if (!state) throw new Error('No business is open.')
      return state
    },
    // The first screen waits for it.
    boot: page.boot as BootState,
    modal: page.modal,
    before: page.viewBefore,
    filter: page.workflowFilter,
    exists: shell.registry.exists,
    openViews: () => mainViews(shell).map(view => ({ view, name: T(shell.registry.page(view)?.entry.label ?? 'Home') })),
    locale: () => page.lang,
    localUsers: () => page.state?.localUsers ?? [],
    visibleViews: () =>
      isArchived(shell)
        ? [...mainViews(shell), ...utilityViews(shell)]
        : [...navigation(D()), 'settings', ...(shell.storageAccess() ? (['storage'] as const) : []), 'features', 'appearance', 'help'],
    contactFilter: page.contactFilter,
    filteredClients: () => listedClients(shell, finder(page.searches['client'] ?? '')),
    showAllClients: () => {
      page.contactFilter = 'all'
      page.importedClients = null
      page.searches['client'] = ''
      page.searches['worker'] = ''
    },
    list: shell.list,
    search: shell.search,
    suggestions: shell.suggestions,
    suggests,
    renewList: shell.renewList,
    ticked: shell.ticked,
    tick: shell.tick,
    untick: shell.untick,
    selectedInvoices: () => shell.ticked('doc'),

    verifySensitive: shell.exportPassword,
    switchBusiness: id => shell.changeBusiness('business-switch', id),
    receive: shell.receive,
    entered: () => showScreen(shell, { opened: true }),
    erased({ boot, businessLabel, kept }) {
      shell.clearLockedWorkspace()
      page.erased = { businessLabel, kept }
      takeBoot(page, boot)
      render()
    },

    say: shell.say,
    notify: shell.toast,
    paint: () => page.state && render(),
    refreshModal(changes, expectedType) {
      if (!page.modal || (expectedType !== undefined && page.modal.type !== expectedType)) return false
      Object.assign(page.modal, changes)
      shell.renderModal()
      return true
    },
    mayDrop,
    navigate(view: View, filter = 'all') {
      shell.closeAll()
      const go = () => {
        Object.assign(page, { workflowFilter: filter, listPages: {} })
        if (view === 'documents') page.docFilter = filter
        shell.show(view)
      }
      // Most ways lead on from a list or a dialog. Where something was typed on the page below, it isn't dropped without a word.
      if (!shell.exitDraft()) go()
      else void mayDrop().then(leave => leave && go())
    },
    setFilter(filter) {
      Object.assign(page, { workflowFilter: filter, listPages: {} })
      render()
    },
  }
}
