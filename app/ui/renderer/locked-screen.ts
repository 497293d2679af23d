import { field, submit } from '../../shared/builders.ts'
import { html, nothing } from '../../shared/markup.ts'
import { paint } from '../paint.ts'
import type { Forms } from './action.ts'
import type { LockedScreen, Shell } from './shell.ts'
import { takeBoot } from './shell.ts'
import { forgetBusiness } from './state.ts'

export function lockedScreen(shell: Shell): LockedScreen {
  const { page } = shell
  const clearLockedWorkspace = () => {
    shell.closeContextPopover({ restore: false, repaint: false })
    for (const screen of shell.screens) screen.reset?.()
    forgetBusiness(page)
    for (const root of ['#modalroot', '#app']) paint(document.querySelector(root), nothing)
  }
  return {
    clearLockedWorkspace,
    login() {
      const { T } = shell
      document.documentElement.lang = page.lang
      paint(
        document.querySelector('#app'),
        html`<form data-form="unlock"><h1>${T('Welcome back')}</h1>${field(T('Password'), 'password', { type: 'password', required: true })}${submit(T('Unlock ZRN Pane'))}</form>`,
      )
      document.querySelector<HTMLElement>('#password')?.focus()
    },
    businessSelect: () => html`<b>${page.state?.business.label}</b>`,
    async changeBusiness(operation, input) {
      const boot = await shell.call(operation as 'business-switch', input as string)
      clearLockedWorkspace()
      takeBoot(page, boot)
      shell.login()
    },
  }
}

export const lockedForms = (shell: Shell): Forms => ({
  async unlock({ password = '' }) {
    const reply = await shell.call('vault-unlock', { password })
    if (!('data' in reply)) return
    shell.page.state = reply
    shell.render()
  },
})
