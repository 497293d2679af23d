import { html, nothing } from '../../shared/markup.ts'
import { paint } from '../paint.ts'
import { modalBody } from './modal-body.ts'
import type { Modals, Shell } from './shell.ts'

export function modals(shell: Shell): Modals {
  const { page } = shell
  const root = () => document.querySelector<HTMLElement>('#modalroot')
  const renderModal = () => {
    if (!page.modal) return
    const title = shell.T('Business record')
    paint(
      root(),
      html`<div class="modalback"><div class="modal form-dialog" role="dialog" aria-modal="true" aria-label="${title}">
        <div class="modalhead"><h2>${title}</h2><button type="button" class="closebtn" data-action="close" aria-label="${shell.T('Close')}">×</button></div>
        <div class="modalbody">${modalBody(shell)}</div>
      </div></div>`,
    )
  }
  return {
    renderModal,
    open(modal) {
      if (!page.modal) page.returnFocus = document.activeElement as HTMLElement
      page.pendingInvoice115 = null
      page.modal = modal
      renderModal()
      root()?.querySelector<HTMLElement>('.modalbody :is(input, select, textarea, button)')?.focus()
    },
    close() {
      page.pendingInvoice115 = null
      if (page.modal && page.state) for (const screen of shell.screens) screen.closing?.(shell.ux(), page.modal)
      page.modal = null
      paint(root(), nothing)
      if (page.returnFocus?.isConnected) page.returnFocus.focus()
      page.returnFocus = null
    },
    closeContextPopover() {},
  }
}
