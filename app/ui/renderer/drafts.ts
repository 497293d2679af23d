import * as formDrafts from '../shell/form-drafts.ts'
import { type Editor, isUntouched } from './editor/editor.ts'
import { editorForm } from './editor/fields.ts'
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

  /** The editor compares itself with what was opened: its rows come and go. */
  const editorChanged = () => page.editorBaseline !== null && shell.editorSnapshot() !== page.editorBaseline

  function dialogDraft() {
    const { modal, state } = page
    if (!modal || !state) return null
    if (modal.type === 'editor') return editorChanged() ? editorForm() : null
    for (const screen of shell.screens) {
      const form = screen.draft?.(shell.ux(), modal)
      if (form) return form
    }
    return changedIn('#modalroot')
  }
  const pageDraft = () => changedIn('#workspaceMain')

  return {
    formDrafts,

    exitDraft() {
      const form = dialogDraft()
      if (form || !page.returnToInvoice || !editorChanged()) return form ?? pageDraft()
      shell.leaveDialog()
      return editorForm()
    },

    editorSnapshot() {
      shell.readEditor()
      const { financialConfirmed: _confirmed, financialReason: _reason, repeatSource: _source, ...document } = page.editor ?? {}
      // Marks of lines that follow the client are gone after the first letter, even if that is taken back.
      return JSON.stringify(document, (name, value: unknown) => (name.startsWith('_automatic') ? undefined : value))
    },

    onlyClientChosen() {
      const { editor, editorBaseline } = page
      if (!editor || !editorBaseline || !editor.lines.every(isUntouched)) return false
      const rest = ({ clientId: _client, _clientLookup, lines: _lines, ...document }: Partial<Editor>) => JSON.stringify(document)
      return rest(JSON.parse(shell.editorSnapshot()) as Editor) === rest(JSON.parse(editorBaseline) as Editor)
    },

    async canLeaveEditor({ includePage = false } = {}) {
      const unsaved = dialogDraft()
      const inEditor = page.modal?.type === 'editor' ? unsaved !== null : includePage && page.returnToInvoice !== null && editorChanged()
      if (inEditor) return shell.confirm(shell.T('Discard unsaved invoice changes? Your saved records will not change.'))
      if (!unsaved && !(includePage && pageDraft())) return true
      return shell.confirm(shell.T('Discard unsaved changes? Your saved records will not change.'))
    },
  }
}
