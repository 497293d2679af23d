import { actions as buttons, B, submit } from '../../shared/builders.ts'
import { mode } from '../../shared/presentation.ts'
import { refusal } from '../../shared/refusal.ts'
import type { PublicState } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { fillIn } from '../common/numbers.ts'
import * as business from '../company/business.ts'
import type { Actions, Dialogs, Field, Forms, Pages } from '../context.ts'
import { opens, type Shell, takeState } from '../shell/shell.ts'
import { checkVatStatus } from './company.ts'
import { nextNumber } from './numbering.ts'
import { settings } from './page.ts'
import { paymentOptionForm } from './payment-options.ts'
import { passwordForm, restoreForm } from './security.ts'

const receives = (ask: (shell: Shell) => Promise<PublicState | false>) => async (shell: Shell) => {
  const next = await ask(shell)
  if (next) shell.receive(next)
}

export const pages = {
  settings: { label: 'Settings', right: 'settings.manage', draw: settings },
} satisfies Pages<Shell>

export const actions = {
  'setting-tab': {
    leaves: 'page',
    atOnce: true,
    do(shell, _id, { dataset: { tab } }) {
      shell.page.settingTab = tab ?? 'company'
      shell.render()
    },
  },
  // Modes and rights stay apart: this only changes how much of the program is shown.
  async mode(shell, _id, { dataset: { mode: choice = '' } }) {
    if (choice === mode(shell.D()) || !(await shell.canLeaveEditor({ includePage: true }))) return
    await shell.mutate('workspace-mode', { mode: choice })
  },

  'x-payment-new': { atOnce: true, do: ({ open }) => open({ type: 'x-payment-method' }, { over: true }) },
  'x-payment-edit': opens('x-payment-method'),
  'x-payment-default': ({ mutate }, id) => mutate('payment-method-default', { id }),
  async 'x-payment-delete'({ T, confirm, mutate }, id) {
    if (await confirm(T('Remove this saved option? Existing invoices keep their payment details.'), { yes: T('Remove') }))
      await mutate('payment-method-delete', { id, confirm: true })
  },

  logo: receives(({ call }) => call('company-logo-choose')),
  'x-mail-provider': {
    atOnce: true,
    do(shell, id) {
      // The provider's server takes the place of a typed one. All else that was typed stays.
      const host = document.querySelector<HTMLInputElement>('[data-form="smtp"] [name="host"]')
      if (host) host.value = host.defaultValue
      shell.page.mailProvider = id
      shell.render()
    },
  },
  'x-mail-help': ({ call }, id) => call('mail-help-open', id),

  async backup({ T, call, toast }) {
    if (await call('backup-save')) toast(T('Encrypted backup saved'))
  },
  restore: opens('restore'),
  'x-backup-location': receives(({ call }) => call('backup-location-choose')),
  async 'x-originals-move'({ T, call, receive, toast }) {
    const { state } = await call('object-vault-migrate', { confirm: true })
    receive(state)
    toast(T('Receipts and documents moved. Your old file was kept.'))
  },
  async 'x-recovery-export'({ T, call, receive, toast }) {
    if (!(await call('recovery-key-export'))) return
    receive(await call('public-state'))
    toast(T('Recovery key saved. Keep it private.'))
  },
  'x-legal': ({ call }) => call('legal-dialog'),
  'x-password': { atOnce: true, do: ({ open }) => open({ type: 'x-password' }) },
} satisfies Actions<Shell>

export const dialogs = {
  restore: { title: 'Restore encrypted backup', draw: restoreForm },
  'x-payment-method': { title: 'Payment instructions', draw: paymentOptionForm },
  'x-password': {
    title: 'Change your password',
    draw: shell => passwordForm(shell, buttons(submit(shell.T('Change password')), B('close', shell.T('Cancel')))),
  },
} satisfies Dialogs<Shell>

const saved = ({ T, toast }: Shell, text: Text) => toast(T(text))

export const forms = {
  async 'x-payment-method'(shell, values) {
    const { page } = shell
    const { pendingInvoice115: pending } = page
    const { company, documents } = (await shell.mutate('payment-method-save', values)).data
    const option = values['id'] || (company.paymentMethods?.at(-1)?.id ?? '')
    const draft = documents.find(({ id, issued, paymentMethodId }) => id === pending?.documentId && !issued && !paymentMethodId)
    const writes = page.below.some(({ modal }) => modal.type === 'editor')
    // Whoever saves an option while writing an invoice, or because one lacks it, means it for that one.
    if (page.editor && writes) page.editor.paymentMethodId = option
    shell.close()
    if (!draft) return
    shell.fillEditor(draft)
    if (!page.editor) return
    page.editor.paymentMethodId = option
    shell.renderModal()
  },

  company: {
    async send(shell, values) {
      const { pendingInvoice115: pending } = shell.page
      await shell.mutate('company', { ...values, vatRegistered: 'vatRegistered' in values })
      saved(shell, 'Business details saved')
      if (!pending) return
      shell.page.pendingInvoice115 = null
      // Back to where the draft is, unless something else was typed here.
      if (shell.exitDraft()) shell.render()
      else shell.show('documents')
      if (pending.target === 'company') await shell.resumeInvoice115(pending)
    },
    change: { businessType: checkBusinessType, vatRegistered: checkVatStatus },
  },
  'x-numbering': {
    async send(shell, { series = '', next = '' }) {
      await shell.mutate('numbering', { series, next })
      // The form begins anew, but whoever set one series looks at that. It may have gone on from a higher number given already.
      const choice = document.querySelector<HTMLSelectElement>('[data-form="x-numbering"] [name="series"]')
      if (choice?.form) {
        choice.value = series
        showNextNumber(shell, choice.form, series)
      }
      saved(shell, 'Next document number saved')
    },
    change: { series: (shell, { form, value }) => form && showNextNumber(shell, form, value) },
  },
  async 'x-business-rename'(shell, { label = '' }) {
    shell.receive(await shell.call('business-rename', label))
    saved(shell, 'Business details saved')
  },
  async 'interface-language'(shell, { language = '' }) {
    await shell.mutate('preferences', { language })
    saved(shell, 'Preferences saved')
  },
  async smtp(shell, values) {
    await shell.mutate('smtp', values)
    saved(shell, 'Email settings saved')
  },

  async password(shell, { oldPassword = '', newPassword = '', confirm }, form) {
    if (newPassword !== confirm) throw refusal('Passwords do not match')
    await shell.call('password-change', { oldPassword, newPassword })
    shell.receive(await shell.call('public-state'))
    // The page may look as before, and then keeps what was typed.
    form.reset()
    if (shell.page.modal?.type === 'x-password') shell.close()
    saved(shell, 'Password changed. Existing backups keep their previous passwords.')
  },
  restore: {
    async send(shell, { password = '' }) {
      const restored = await shell.call('backup-restore', { password })
      if (!restored) return
      shell.close()
      takeState(shell, restored)
      shell.page.view = 'dashboard'
      shell.render()
      saved(shell, 'Backup restored')
    },
    draft: false,
  },
} satisfies Forms<Shell>

function showNextNumber({ D }: Shell, form: HTMLFormElement, series: string) {
  const next = form.elements.namedItem('next')
  if (next instanceof HTMLInputElement) fillIn(next, String(nextNumber(D(), series)))
}

function checkBusinessType(shell: Shell, field: Field) {
  business.typeChanged(field, shell.ux())
  // Only a sole trader has a legal name of their own beside the business's.
  document.querySelector('#soleLegalFields')?.toggleAttribute('hidden', field.value !== 'sole')
}
