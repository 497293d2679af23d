import { keepInside, topQuestion } from '../common/layers.ts'
import { keyInEditor } from '../documents/editor/typing.ts'
import { openByKey } from './login/business-select.ts'
import type { Shell } from './shell.ts'

async function leaveDialog(shell: Shell) {
  if (await shell.canLeaveEditor()) shell.close()
}

const openMenu = () => document.querySelector<HTMLDetailsElement>('.menu[open]')

export function listenToKeys(shell: Shell, start: (action: string) => void) {
  const { page } = shell
  document.addEventListener('pointerdown', ({ target }) => {
    const menu = openMenu()
    if (menu && !menu.contains(target as Element)) menu.open = false
  })
  document.addEventListener('keydown', event => {
    // A key that is held down sends one form or presses one button, not also the one that then gets the focus.
    if (event.repeat && event.key === 'Enter' && (event.target as Element).matches('button, input')) event.preventDefault()
    if (page.busy || topQuestion()) return
    const key = event.key.length === 1 ? event.key.toLowerCase() : event.key
    const action = page.state && shell.registry.key((event.ctrlKey || event.metaKey) && !event.altKey ? `Ctrl+${key}` : key)
    // What a browser does with such keys was refused before the page hears of them. The program's own meaning stands.
    if (action) {
      event.preventDefault()
      start(action)
      return
    }
    if (event.defaultPrevented) return
    if (openByKey(event)) {
      event.preventDefault()
      return
    }
    const dialog = page.modal && document.querySelector('#modalroot .modal')
    const menu = openMenu()
    if (event.key === 'Escape' && menu) {
      event.preventDefault()
      menu.open = false
      menu.querySelector('summary')?.focus()
    } else if (event.key === 'Escape' && dialog) {
      event.preventDefault()
      void leaveDialog(shell)
    } else if (event.key === 'Escape' && page.view === 'features') {
      document.querySelector<HTMLElement>('[data-workspace-back]')?.click()
    } else if (event.key === 'Tab' && dialog) {
      keepInside(dialog, event)
    } else if (keyInEditor(shell, event)) {
      event.preventDefault()
    }
  })
}
