import { pages } from './pages.ts'
import type { Shell } from './shell.ts'

const FOCUSABLE = 'button, input:not([type="hidden"]), textarea, select, summary, a[href], [tabindex="0"]'

/** Keeps the Tab key inside the open dialog: after its last element comes the first one again. */
function keepInside(dialog: Element, event: KeyboardEvent) {
  const all = [...dialog.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    element => !element.matches(':disabled') && element.checkVisibility(),
  )
  const [from, to] = event.shiftKey ? [all[0], all.at(-1)] : [all.at(-1), all[0]]
  const inside = dialog.contains(document.activeElement)
  if (inside && document.activeElement !== from) return
  event.preventDefault()
  to?.focus()
}

async function help(shell: Shell) {
  if (!pages.help.draw || !(await shell.canLeaveEditor({ includePage: true }))) return
  shell.close()
  shell.page.view = 'help'
  shell.render()
  document.querySelector<HTMLElement>('#help-topic-search')?.focus()
}

async function leaveDialog(shell: Shell) {
  if (await shell.canLeaveEditor()) shell.close()
}

export function listenToKeys(shell: Shell) {
  const { page } = shell
  document.addEventListener('keydown', event => {
    // A question on top of everything has taken the key already.
    if (page.busy || event.defaultPrevented) return
    const dialog = page.modal && document.querySelector('#modalroot .modal')
    if (event.key === 'F1' && page.state) {
      event.preventDefault()
      void help(shell)
    } else if (event.key === 'Escape' && dialog) {
      event.preventDefault()
      void leaveDialog(shell)
    } else if (event.key === 'Escape' && page.view === 'features') {
      document.querySelector<HTMLElement>('[data-workspace-back]')?.click()
    } else if (event.key === 'Tab' && dialog) {
      keepInside(dialog, event)
    }
  })
}
