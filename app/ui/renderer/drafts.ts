import * as formDrafts from '../shell/form-drafts.ts'
import type { Drafts, Shell } from './shell.ts'

/** Forms that hold records or settings. Filters, searches and confirmations are never unsaved work, however they were changed. */
const DATA_FORMS: ReadonlySet<string> = new Set([
  'client',
  'company',
  'expense',
  'interface-language',
  'mini-seller',
  'password',
  'payment',
  'preferences',
  'recurring',
  'service',
  'smtp',
  'wf-client-notes',
  'wf-contact',
  'wf-expense',
  'wf-job-save',
  'wf-rec-save',
  'wf-site',
  'x-business-rename',
  'x-correct-document',
  'x-job',
  'x-leave',
  'x-numbering',
  'x-payment-adjust',
  'x-payment-method',
  'x-rates-bulk',
  'x-rates-plan',
  'x-sole-entry',
  'x-sole-plan',
  'x-sole-profile',
  'x-sole-settings',
  'x-timesheet',
  'x-timesheet-edit',
  'x-worker',
  'x-worker-payment',
  'x4-background',
  'x4-note',
  'x4-user',
  'x5-review-subject',
  'x5-template',
  'x6-company-fy',
  'x6-presentation',
  'x7-appearance',
])

export function drafts(shell: Shell): Drafts {
  const { page } = shell

  const changedIn = (root: string) =>
    formDrafts.capture(document.querySelector(root)).find(({ name }) => DATA_FORMS.has(name))?.form ?? null

  /** The editor compares itself with what was opened or saved: its rows come and go. */
  const editorDraft = () =>
    page.editorBaseline === null || shell.editorSnapshot() === page.editorBaseline
      ? null
      : document.querySelector<HTMLFormElement>('#modalroot [data-form="document"]')

  function dialogDraft() {
    const { modal, state } = page
    if (!modal || !state) return null
    if (modal.type === 'editor') return editorDraft()
    for (const screen of shell.screens) {
      const form = screen.draft?.(shell.ux(), modal)
      if (form) return form
    }
    return changedIn('#modalroot')
  }
  const pageDraft = () => changedIn('#workspaceMain')

  return {
    formDrafts,
    exitDraft: () => dialogDraft() ?? pageDraft(),

    editorSnapshot() {
      shell.readEditor()
      const { financialConfirmed: _confirmed, financialReason: _reason, repeatSource: _source, ...document } = page.editor ?? {}
      return JSON.stringify(document)
    },

    async canLeaveEditor({ includePage = false } = {}) {
      const unsaved = dialogDraft()
      if (unsaved && page.modal?.type === 'editor')
        return shell.confirm(shell.T('Discard unsaved invoice changes? Your saved records will not change.'))
      if (!unsaved && !(includePage && pageDraft())) return true
      return shell.confirm(shell.T('Discard unsaved changes? Your saved records will not change.'))
    },
  }
}
