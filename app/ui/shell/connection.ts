// Whether the program may reach the internet: chosen for each business, and at any moment, also while something waits for it.
import { B } from '../../shared/builders.ts'
import { attributes, html } from '../../shared/markup.ts'
import type { PublicState } from '../../shared/state.ts'
import { onlyIf } from '../common/only-if.ts'
import { alignAttributes } from '../common/merge.ts'
import { element } from '../common/paint.ts'
import type { Actions } from '../context.ts'
import type { Shell } from './shell.ts'
import { touched } from './stable-view.ts'

const isOffline = ({ D }: Shell) => D().preferences.offline

/** Shows how it is, and changes it. */
export const connectionSwitch = (shell: Shell) =>
  html`<button type="button"${attributes({
    class: ['btn small', isOffline(shell) ? 'offline' : 'online'],
    'data-action': 'x-internet-mode',
    ...onlyIf(shell.allowed('settings.manage'), shell.T),
  })}>${shell.T(isOffline(shell) ? 'Offline' : 'Internet allowed')}</button>`

/** The way to cut the network off while work is under way that may be waiting for it. */
export const offlineButton = (shell: Shell) =>
  shell.page.state !== null &&
  !isOffline(shell) &&
  shell.allowed('settings.manage') &&
  B('x-internet-mode', shell.T('Offline'), { class: 'small', 'data-busy-offline': 'true' })

export const actions = {
  'x-internet-mode': {
    atOnce: true,
    always: true,
    async do(shell) {
      const { page } = shell
      // While something is at work, the network can only be cut off.
      if (page.busy && isOffline(shell)) return
      const scope = shell.currentAccessScope()
      const next = await shell.call('connection-mode-set', { offline: !isOffline(shell) })
      if (shell.currentAccessScope() !== scope) return
      if (page.busy) showSwitched(shell, next)
      else {
        shell.receive(next)
        // It may say what Offline forbids.
        if (page.modal) shell.renderModal()
      }
    },
  },
} satisfies Actions<Shell>

/** Running work holds on to what stands on the page, so only the switch itself is drawn anew. */
function showSwitched(shell: Shell, next: PublicState) {
  shell.page.state = next
  document.querySelector('[data-busy-offline]')?.remove()
  const drawn = element(connectionSwitch(shell))
  for (const button of document.querySelectorAll('[data-action="x-internet-mode"]')) {
    alignAttributes(button, drawn)
    button.textContent = drawn.textContent
    touched(button)
  }
}
