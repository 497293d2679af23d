import { html, nothing } from '../../shared/markup.ts'
import type { Modal } from '../context.ts'
import { element, paint, showDocument } from '../paint.ts'
import * as compactNavigation from '../shell/compact117.ts'
import { keepHalfTyped, keepPlace } from '../shell/keep-place.ts'
import { focusable, focusBack } from '../shell/layers.ts'
import { alignAttributes } from '../shell/merge.ts'
import { isPopover } from './context-popover.ts'
import { editorDrawn } from './editor/checks.ts'
import { resumeEditorSections } from './editor/returning.ts'
import { modalBody } from './modal-body.ts'
import { modalLayout, modalTitle } from './modal-titles.ts'
import type { Modals, Shell } from './shell.ts'

/** What gets the focus first, where that isn't the first element of the dialog. */
const FIRST: Readonly<Record<string, string>> = {
  client: '[data-form="client"] [name="name"]',
  // The next step, not whatever stands above it.
  document: '.actions .btn',
  editor: '#clientLookup',
  issue: '.actions .btn',
  'x-worker': '[data-form="x-worker"] [name="name"]',
  'wf-search': '#workflowSearch',
}

/** Parts of an import that have a list to go back to. */
const IMPORT_PARTS = ['folderItem', 'identityItem', 'batchSalesRows', 'expenseReview']

const back = ({ type, importReturn, ...parts }: Modal) =>
  Boolean(importReturn) || (type === 'invoice-migration' && IMPORT_PARTS.some(part => parts[part]))

/** The shown document is carried over: a new frame would load it again, and begin at its top. */
function replaceContent(dialog: Element, next: Element) {
  const before = [...dialog.childNodes]
  const { scrollTop } = dialog
  const frame = dialog.querySelector('#docPreview')
  const place = next.querySelector('#docPreview')
  dialog.append(...next.childNodes)
  if (frame && place) {
    place.parentElement?.moveBefore(frame, place)
    place.remove()
  }
  for (const node of before) node.remove()
  dialog.scrollTop = scrollTop
}

/** Fills a new client or worker with what was read from a document of theirs. */
function prefill(dialog: Element, { id, type, identityDraft }: Modal) {
  if (id || !identityDraft || (type !== 'client' && type !== 'x-worker')) return
  const { firstName = '', lastName = '', fullName, address = '', niNumber = '' } = identityDraft as Record<string, string | undefined>
  const name = fullName || [firstName, lastName].filter(Boolean).join(' ')
  const known: Record<string, string> = { name, address, ...(type === 'x-worker' && { firstName, lastName, niNumber, rate: '' }) }
  for (const field of dialog.querySelectorAll<HTMLInputElement>(`[data-form="${type}"] [name]`)) {
    if (Object.hasOwn(known, field.name)) field.value = known[field.name] ?? ''
  }
}

export function modals(shell: Shell): Pick<Modals, 'open' | 'close' | 'leaveDialog' | 'renderModal'> {
  const { page } = shell
  const root = () => document.querySelector('#modalroot') as HTMLElement

  /** The document as its reader will see it. */
  async function loadPreview(modal: Modal) {
    const { type, id = '' } = modal
    const isOpen = () => page.modal?.type === type && page.modal.id === id
    try {
      const text = await shell.call('document-preview', id)
      if (isOpen()) showDocument(root().querySelector('#docPreview'), text)
    } catch (error) {
      if (isOpen()) shell.showFailure(error)
    }
  }

  function renderModal() {
    const { modal } = page
    if (!modal) return
    const title = modalTitle(shell, modal)
    const close = shell.T(back(modal) ? 'Back to import results' : 'Close')
    const drawn = element(html`<div class="modalback">
      <div class="modal ${modalLayout(modal)}" role="dialog" aria-modal="true" aria-label="${title}" tabindex="-1">
        <div class="modalhead"><h2>${title}</h2><button type="button" class="closebtn" data-action="close" aria-label="${close}">×</button></div>
        <div class="modalbody">${modalBody(shell, modal)}</div>
      </div>
    </div>`)
    const [old, next] = [root(), drawn].map(place => place.querySelector('.modal'))
    if (old && next) {
      alignAttributes(old, next)
      keepHalfTyped(old, next)
      keepPlace(old, () => replaceContent(old, next))
    } else {
      root().replaceChildren(drawn)
    }
    prefill(root(), modal)
    shell.formDrafts.register(root())
    if (page.state) for (const screen of shell.screens) screen.mountModal?.(shell.ux(), modal)
    if (modal.type === 'editor') editorDrawn(shell)
    if (modal.type === 'document') void loadPreview(modal)
  }

  return {
    renderModal,

    open(model) {
      if (isPopover(model)) {
        shell.openContextPopover(model)
        return
      }
      shell.closeContextPopover({ restore: false })
      compactNavigation.close()
      Object.assign(page, { pendingInvoice115: null, returnToInvoice: null })
      if (!page.modal) {
        const focused = document.activeElement as HTMLElement
        // After a question the focus is on its way back to the button that was pressed.
        page.returnFocus = focused === document.body || focused.closest('.question-back') ? page.actionTrigger : focused
      }
      page.modal = { ...model }
      if (model.type === 'payment') page.modal['paymentRequestId'] = crypto.randomUUID()
      if (model.type === 'x-payment-adjust') page.modal['adjustmentRequestId'] = crypto.randomUUID()
      paint(root(), nothing)
      renderModal()
      const body = root().querySelector('.modalbody') as Element
      const wanted = FIRST[model.type]
      const first = wanted ? body.querySelector<HTMLElement>(wanted) : focusable(body)[0]
      const target = first ?? root().querySelector<HTMLElement>('.closebtn')
      // A dialog begins at its top, also where the next step is further down.
      target?.focus({ preventScroll: true })
    },

    leaveDialog() {
      if (page.returnToInvoice) resumeEditorSections(shell)
      else shell.close()
    },

    close() {
      shell.closeContextPopover({ restore: !page.modal })
      Object.assign(page, { pendingInvoice115: null, returnToInvoice: null, pendingEditor: null, migrationPending: null })
      if (page.modal && page.state) for (const screen of shell.screens) screen.closing?.(shell.ux(), page.modal)
      clearTimeout(page.searchTimer)
      page.workflowSearchVersion++
      page.modal = null
      paint(root(), nothing)
      if (page.returnFocus) focusBack(page.returnFocus)
      page.returnFocus = null
    },
  }
}
