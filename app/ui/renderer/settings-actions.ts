import { mode } from '../../shared/presentation.ts'
import { refusal } from '../../shared/refusal.ts'
import type { PublicState } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { type Action, type Actions, type Changes, type Forms, opens } from './action.ts'
import { openOverEditor } from './editor/returning.ts'
import { nextNumber } from './settings/numbering.ts'
import { type Shell, takeState } from './shell.ts'
import { say } from './validity.ts'

export function settingsActions(shell: Shell): Actions {
  const { page } = shell
  const receives = (ask: () => Promise<PublicState | false>): Action => ({
    beside: true,
    async do() {
      const next = await ask()
      if (next) shell.receive(next)
    },
  })
  return {
    // Modes and rights stay apart: this only changes how much of the program is shown.
    mode: {
      async do(_id, { dataset: { mode: choice = '' } }) {
        if (choice === mode(shell.D()) || !(await shell.canLeaveEditor({ includePage: true }))) return
        await shell.mutate('workspace-mode', { mode: choice })
      },
    },

    'x-contact-delete': {
      async do(id) {
        const text = 'Permanently delete this unused profile and its attachments? Linked financial records block deletion.'
        if (!(await shell.confirm(shell.T(text)))) return
        await shell.mutate('contact-delete', { kind: page.modal?.type === 'client' ? 'clients' : 'workers', id, confirm: true })
        shell.close()
      },
    },

    'x-payment-new': { atOnce: true, do: () => openOverEditor(shell, { type: 'x-payment-method' }) },
    'x-payment-edit': opens(shell, 'x-payment-method'),
    'x-payment-default': { beside: true, do: id => shell.mutate('payment-method-default', { id }) },
    'x-payment-delete': {
      beside: true,
      async do(id) {
        if (await shell.confirm(shell.T('Remove this saved option? Existing invoices keep their payment details.')))
          await shell.mutate('payment-method-delete', { id, confirm: true })
      },
    },

    logo: receives(() => shell.call('company-logo-choose')),
    'x-mail-provider': {
      atOnce: true,
      do(id) {
        page.mailProvider = id
        shell.render()
      },
    },
    'x-mail-help': { do: id => shell.call('mail-help-open', id) },

    backup: {
      async do() {
        if (await shell.call('backup-save')) shell.toast(shell.T('Encrypted backup saved'))
      },
    },
    restore: opens(shell, 'restore'),
    'x-backup-location': receives(() => shell.call('backup-location-choose')),
    'x-recovery-export': {
      beside: true,
      async do() {
        if (!(await shell.call('recovery-key-export'))) return
        shell.receive(await shell.call('public-state'))
        shell.toast(shell.T('Recovery key saved. Keep it private.'))
      },
    },
    'x-legal': { do: () => shell.call('legal-dialog') },
  }
}

export function settingsForms(shell: Shell): Forms {
  const { page } = shell
  const saved = (text: Text) => shell.toast(shell.T(text))

  return {
    async 'x-payment-method'(values) {
      const { company } = (await shell.mutate('payment-method-save', values)).data
      // Whoever saves an option while writing an invoice means it for that one.
      if (page.returnToInvoice && page.editor) page.editor.paymentMethodId = values['id'] || (company.paymentMethods?.at(-1)?.id ?? '')
      shell.leaveDialog()
    },

    async company(values) {
      const { pendingInvoice115: pending } = page
      await shell.mutate('company', { ...values, vatRegistered: 'vatRegistered' in values })
      saved('Business details saved')
      if (!pending) return
      page.pendingInvoice115 = null
      // Back to where the draft is, unless something else was typed here.
      shell.show(shell.exitDraft() ? 'settings' : 'documents')
      if (pending.target === 'company') await shell.resumeInvoice115(pending)
    },
    async 'x-numbering'({ series = '', next = '' }, form) {
      await shell.mutate('numbering', { series, next })
      // It may have gone on from a higher number that this computer has given already.
      showNextNumber(shell, form, series)
      saved('Next document number saved')
    },
    async 'x-business-rename'({ label = '' }) {
      shell.receive(await shell.call('business-rename', label))
    },
    async 'interface-language'({ language = '' }) {
      await shell.mutate('preferences', { language })
      saved('Preferences saved')
    },
    async smtp(values) {
      await shell.mutate('smtp', values)
      saved('Email settings saved')
    },

    async password({ oldPassword = '', newPassword = '', confirm }, form) {
      if (newPassword !== confirm) throw refusal('Passwords do not match')
      await shell.call('password-change', { oldPassword, newPassword })
      shell.receive(await shell.call('public-state'))
      // The page may look as before, and then keeps what was typed.
      form.reset()
      saved('Password changed. Existing backups keep their previous passwords.')
    },
    async restore({ password = '' }) {
      const restored = await shell.call('backup-restore', { password })
      if (!restored) return
      shell.close()
      takeState(shell, restored)
      page.view = 'dashboard'
      shell.render()
      saved('Backup restored')
    },
  }
}

function showNextNumber({ D }: Shell, form: HTMLFormElement, series: string) {
  const next = form.elements.namedItem('next')
  if (next instanceof HTMLInputElement) next.value = String(nextNumber(D(), series))
}

export const settingsChanges = (shell: Shell): Changes => ({
  businessType(field) {
    if (field.form?.dataset['form'] !== 'company') return
    const { company, tax } = shell.D()
    const current = company.businessType || tax.businessType
    if (field.value !== current && shell.page.state?.businessLifecycle.hasFinancialHistory) {
      field.value = current
      shell.toast(
        shell.T(
          'Create a separate Sole trader or LTD business to change legal structure. Existing invoices and tax history must stay with the original business.',
        ),
      )
    }
    // Only a sole trader has a legal name of their own beside the business's.
    document.querySelector('#soleLegalFields')?.toggleAttribute('hidden', field.value !== 'sole')
  },
  // Said as soon as it is ticked: the save would refuse all that was typed with it.
  vatRegistered(field) {
    const { company, documents } = shell.D()
    const { checked } = field as HTMLInputElement
    if (checked === company.vatRegistered) return
    if (documents.length > 0 || shell.page.state?.businessLifecycle.hasFinancialHistory) {
      say(
        field as HTMLInputElement,
        shell,
        shell.T(
          'VAT registration cannot be changed here after financial records have been saved. Existing records and historical totals are unchanged. An effective-dated VAT status change procedure is required and is not available in this version. Keep the current status; do not enter records under a new VAT status until that procedure is supported.',
        ),
      )
    }
  },
  series({ form, value }) {
    if (form?.dataset['form'] === 'x-numbering') showNextNumber(shell, form, value)
  },
})
