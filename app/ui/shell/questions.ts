import { actions, field, submit } from '../../shared/builders.ts'
import { html } from '../../shared/markup.ts'
import { refusal } from '../../shared/refusal.ts'
import type { PublicState } from '../../shared/state.ts'
import { element } from '../common/paint.ts'
import { focusBack, keepInside } from '../common/layers.ts'
import { confirm } from './system-messages.ts'
import type { Questions, Shell } from './shell.ts'

const EXPORT = {
  title: 'Confirm sensitive export',
  text: 'Enter your current login password. The exported file is not encrypted.',
  button: 'Verify and export',
} as const
const ACTION = {
  title: 'Confirm sensitive action',
  text: 'Enter your current Owner/Admin login password to continue.',
  button: 'Verify and continue',
} as const

/** Who works in which business, in which session, with which rights. */
const sessionScope = (state: PublicState | null) =>
  JSON.stringify(
    state && [
      state.business.id,
      state.data.installationId,
      state.currentUser.id,
      state.currentUser.role,
      state.emailSession,
      state.permissions,
    ],
  )

export function questions(shell: Shell): Questions {
  const { page } = shell

  function typedPassword(sensitive: boolean): Promise<string> {
    const { T } = shell
    const { title, text, button } = sensitive ? ACTION : EXPORT
    const dialog = element(html`<dialog class="export-auth" aria-labelledby="exportTitle" aria-describedby="exportText"><form>
      <h2 id="exportTitle">${T(title)}</h2><p id="exportText">${T(text)}</p>
      ${field(T('Current password'), 'exportPassword', { type: 'password', required: true, autocomplete: 'current-password' })}
      ${actions(submit(T(button)), html`<button type="button" class="btn">${T('Cancel')}</button>`)}
    </form></dialog>`) as HTMLDialogElement
    const input = dialog.querySelector('input') as HTMLInputElement
    const before = document.activeElement
    document.body.append(dialog)
    dialog.showModal()
    input.focus()
    return new Promise((resolve, reject) => {
      const end = () => {
        input.value = ''
        // Closed first, it would give the focus back and then take the text cursor along: Ctrl+A would select nothing, and a new password
        // be typed on after the refused one.
        dialog.remove()
        // Where a question came first, the focus was in that.
        focusBack(before?.isConnected && before !== document.body ? before : page.actionTrigger)
      }
      const cancel = () => {
        end()
        reject(refusal(sensitive ? 'Cancelled @action' : 'Export cancelled'))
      }
      dialog.addEventListener('submit', event => {
        event.preventDefault()
        const { value } = input
        end()
        resolve(value)
      })
      dialog.addEventListener('cancel', cancel)
      dialog.querySelector('button[type=button]')?.addEventListener('click', cancel)
      // Its keys are not for what lies below.
      dialog.addEventListener('keydown', event => {
        event.stopPropagation()
        if (event.key === 'Tab') keepInside(dialog, event)
      })
    })
  }

  async function promptExportPassword(sensitive: boolean): Promise<string> {
    if (page.state?.authMode !== 'google' || page.state.data.preferences.offline) return typedPassword(sensitive)
    const text = 'Confirm this action using the current Google account? Access to this company will be checked with the server.'
    if (!(await confirm(shell.T(text)))) throw refusal('Cancelled @action')
    // The main side asks Google in place of a password.
    return ''
  }

  return {
    confirm,
    tell: confirm.tell,
    async exportPassword(sensitive, operation) {
      const scope = sessionScope(page.state)
      const password = await promptExportPassword(sensitive)
      if (sessionScope(page.state) === scope) return password
      throw refusal(
        operation === 'local-user-save'
          ? 'The business or signed-in user changed. Review the user list again.'
          : 'The session changed. Open the action again.',
      )
    },
  }
}
