import { html, nothing } from '../../shared/markup.ts'
import type { Modal } from '../context.ts'
import { element, paint } from '../common/paint.ts'
import * as compactNavigation from './compact-navigation.ts'
import { keepHalfTyped, keepPlace, rememberPlace } from '../common/keep-place.ts'
import { focusable, focusBack } from '../common/layers.ts'
import { alignAttributes, replaceContent } from '../common/merge.ts'
import { dialogOf } from './dialog.ts'
import { region } from './lists.ts'
import type { Modals, Shell } from './shell.ts'
import type { Waiting } from './state.ts'

/** Fills in what is known already of a new record. It counts as typed: nobody has saved it. */
function fillIn(dialog: Element, given: Readonly<Record<string, string>>) {
  for (const field of dialog.querySelectorAll<HTMLInputElement>('form [name]')) {
    if (Object.hasOwn(given, field.name)) field.value = given[field.name] ?? ''
  }
}

export function modals(shell: Shell): Pick<Modals, 'open' | 'close' | 'closeAll' | 'renderModal'> {
  const { page } = shell
  const root = () => document.querySelector('#modalroot') as HTMLElement

  function renderModal() {
    const { modal } = page
    if (!modal) return
    const { title, width, body } = dialogOf(shell, modal)
    const close = shell.T(page.below.length > 0 ? 'Back' : 'Close')
    const drawn = element(html`<div class="modalback">
      <div class="modal ${width}" role="dialog" aria-modal="true" aria-label="${title}" tabindex="-1">
        <div class="modalhead"><h2>${title}</h2><button type="button" class="closebtn" data-action="close" aria-label="${close}">×</button></div>
        <div class="modalbody">${body}</div>
      </div>
    </div>`)
    const { entry, context } = shell.registry.dialog(modal.type) ?? {}
    const [old, next] = [root(), drawn].map(place => place.querySelector('.modal'))
    if (old && next) {
      // A dialog that knows its unsaved work was drawn with it.
      const typed = entry?.draft ? [] : shell.formDrafts.capture(old).filter(({ form }) => form !== page.activeSubmitForm)
      alignAttributes(old, next)
      keepPlace(old, () => {
        // Moving a field takes its focus.
        keepHalfTyped(old, next)
        replaceContent(old, next)
      })
      shell.formDrafts.restore(old, typed)
    } else {
      root().replaceChildren(drawn)
    }
    shell.formDrafts.register(root())
    if (entry?.drawn && context) entry.drawn(context(), modal)
  }

  /** The draft that the business details wait for goes on waiting under a dialog. One that a dialog waited for is gone with it. */
  function pageWaitsFor() {
    const { pendingInvoice115: pending, view } = page
    return view === 'settings' && pending?.target === 'company' ? pending : null
  }

  function closing(modal: Modal | null) {
    const { entry, context } = (modal && shell.registry.dialog(modal.type)) ?? {}
    if (modal && entry?.closing && context) entry.closing(context(), modal)
  }

  return {
    renderModal,

    open(model, { over = false } = {}) {
      const { entry } = shell.registry.dialog(model.type) ?? {}
      if (entry?.popover) {
        shell.openContextPopover(model)
        return
      }
      shell.closeContextPopover({ restore: false })
      compactNavigation.close()
      // A list in a dialog is that of one record: the next one begins at its first page.
      const places = [document, ...page.below.map(({ layer }) => layer)]
      for (const name of Object.keys(page.listPages)) if (!places.some(place => region(name, place))) delete page.listPages[name]
      const { pendingEditor, pendingInvoice115 } = page
      page.pendingInvoice115 = pageWaitsFor()
      const layer = root().firstElementChild
      if (over && page.modal && layer) {
        const next = { pendingEditor, pendingInvoice115 }
        const scrolled = layer.querySelector('.modal')?.scrollTop ?? 0
        page.below.push({ modal: page.modal, layer, scrolled, field: page.lastField, trigger: page.actionTrigger, next })
        page.pendingEditor = null
      }
      if (!page.modal) {
        const focused = document.activeElement as HTMLElement
        // After a question the focus is on its way back to the button that was pressed.
        page.returnFocus = focused === document.body || focused.closest('.question-back') ? page.actionTrigger : focused
        rememberPlace(page.returnFocus)
      }
      page.modal = { ...model, ...entry?.begins?.() }
      paint(root(), nothing)
      renderModal()
      if (model.given) fillIn(root(), model.given)
      const body = root().querySelector('.modalbody') as Element
      const first = entry?.first ? body.querySelector<HTMLElement>(entry.first) : focusable(body)[0]
      const target = first ?? root().querySelector<HTMLElement>('.closebtn')
      // A dialog begins at its top, also where the next step is further down.
      target?.focus({ preventScroll: true })
      // As with the Tab key: what is typed takes the place of the old value, not the place in front of it.
      if (target instanceof HTMLInputElement) target.select()
    },

    close() {
      const { panel } = page.contextPopover ?? {}
      shell.closeContextPopover({ restore: !page.modal })
      // What was sent from there leaves the dialog below alone.
      if (page.activeSubmitForm && panel?.contains(page.activeSubmitForm)) return
      closing(page.modal)
      const below = page.below.pop()
      Object.assign(page, {
        modal: below?.modal ?? null,
        pendingInvoice115: pageWaitsFor(),
        pendingEditor: null,
        migrationPending: null,
        ...below?.next,
      })
      if (below) {
        root().replaceChildren(below.layer)
        below.layer.querySelector('.modal')?.scrollTo({ top: below.scrolled, behavior: 'instant' })
        returnTo(below)
        renderModal()
        return
      }
      paint(root(), nothing)
      if (page.returnFocus) focusBack(page.returnFocus)
      page.returnFocus = null
    },

    closeAll() {
      for (const { modal } of page.below.splice(0)) closing(modal)
      if (page.modal) shell.close()
    },
  }
}

/** Puts the cursor back where somebody was typing. Lists and dates have nothing to select. Elsewhere, it goes on at what was pressed. */
function returnTo({ layer, field, trigger }: Waiting) {
  // In a section that was closed since, nothing takes the focus.
  const isThere = (element: HTMLElement) => layer.contains(element) && element.checkVisibility()
  if (!field?.element.closest('form') || !isThere(field.element)) {
    const place = trigger && isThere(trigger) ? trigger : layer.querySelector<HTMLElement>('.modal')
    place?.focus({ preventScroll: true })
    return
  }
  field.element.focus({ preventScroll: true })
  if (typeof field.start === 'number') (field.element as HTMLInputElement).setSelectionRange(field.start, field.end)
}

/** Remembers in which field somebody typed last: a dialog that opens over it leads back there, not to the button that was pressed. */
export function rememberFields({ page }: Shell) {
  document.addEventListener('focusout', ({ target }) => {
    if (!(target as Element).matches('#modalroot :is(input, select, textarea)')) return
    const { selectionStart: start, selectionEnd: end } = target as HTMLInputElement
    page.lastField = { element: target as HTMLElement, start, end }
  })
}
