import * as formDrafts from './form-drafts.ts'
import { type Editor, isUntouched } from '../documents/editor/editor.ts'
import { editorForm } from '../documents/editor/fields.ts'
import type { Drafts, Shell } from './shell.ts'

export function drafts(shell: Shell): Drafts {
  const { page } = shell

  const changedIn = (root: string) =>
    formDrafts.capture(document.querySelector(root)).find(({ name }) => {
      const { entry } = shell.registry.form(name) ?? {}
      return entry && entry.draft !== false
    })?.form ?? null

  const editorChanged = () => page.editorBaseline !== null && shell.editorSnapshot() !== page.editorBaseline

  function dialogDraft() {
    const { modal, state } = page
    if (!modal || !state) return null
    const { entry, context } = shell.registry.dialog(modal.type) ?? {}
    return (entry?.draft && context ? entry.draft(context(), modal) : null) ?? changedIn('#modalroot')
  }
  const pageDraft = () => changedIn('#workspaceMain')

  return {
    formDrafts,
    editorChanged,
    formSaved() {
      const form = page.activeSubmitForm
      if (form && shell.registry.form(form.dataset['form'] ?? '')?.entry.draft !== false) formDrafts.accept(form)
    },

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
