import type { DocumentKind } from '../../../shared/records.ts'
import { refusal } from '../../../shared/refusal.ts'
import type { Actions, Forms } from '../action.ts'
import type { Shell } from '../shell.ts'
import { addLine, addWork, dropLine } from './adding.ts'
import { addHours } from './repeat.ts'
import { openOverEditor } from './returning.ts'

export function editorActions(shell: Shell): Actions {
  const { page, D } = shell
  const document = (id: string) => D().documents.find(document => document.id === id)
  const layout = (change: 'ui-layout-reset' | 'ui-layout-undo') => ({
    async do() {
      shell.readEditor()
      await shell.mutate(change, { mode: D().mode })
      // The buttons stay in view: the next step may be to undo it.
      if (page.modal) page.modal['arranging'] = true
      shell.renderModal()
    },
  })
  return {
    'new-document': {
      leaves: 'dialog',
      atOnce: true,
      do: (_id, { dataset: { kind } }) => shell.newEditor(kind as DocumentKind | undefined),
    },
    'client-invoice': { leaves: 'dialog', atOnce: true, do: id => shell.newEditor('invoice', id) },
    'edit-document': { leaves: 'dialog', atOnce: true, do: id => shell.fillEditor(document(id)) },
    duplicate: { leaves: 'dialog', atOnce: true, do: id => shell.repeatIntoEditor(document(id)) },

    'add-line': { atOnce: true, do: () => addLine(shell) },
    'remove-line': { atOnce: true, do: (_id, { dataset: { index } }) => dropLine(shell, Number(index)) },
    'work-chip': { atOnce: true, do: (_id, { dataset: { workChip } }) => addWork(shell, workChip ?? '') },
    'x-add-repeat-hours': {
      atOnce: true,
      do(id) {
        shell.readEditor()
        if (!page.editor) return
        addHours(page.editor, id)
        shell.renderModal()
      },
    },
    'x-repeat-last': {
      atOnce: true,
      async do(id) {
        shell.readEditor()
        const source = document(id)
        if (!source || source.clientId !== page.editor?.clientId) throw refusal('Choose the client again.')
        if (shell.onlyClientChosen() || (await shell.canLeaveEditor())) shell.repeatIntoEditor(source)
      },
    },

    'x-editor-sections': { atOnce: true, do: () => openOverEditor(shell, { type: 'x-editor-sections' }) },
    'x-layout-reset': layout('ui-layout-reset'),
    'x-layout-undo': layout('ui-layout-undo'),
  }
}

export function editorForms(shell: Shell): Forms {
  const { page, D } = shell
  return {
    async document() {
      shell.readEditor()
      const { editor } = page
      if (!editor) return
      const { financialConfirmed: confirm, financialReason: reason } = editor
      await shell.mutate(confirm ? 'financial-edit' : 'document', { ...editor, reason, confirm })
      // A new draft stands at the end of the list.
      const id = editor.id ?? D().documents.at(-1)?.id
      if (id) shell.open({ type: 'document', id })
    },

    async 'x-editor-sections'(values) {
      await shell.mutate('ui-sections', values)
      shell.leaveDialog()
    },
  }
}
