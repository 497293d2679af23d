import type { DocumentKind } from '../../../shared/records.ts'
import type { Actions, Forms } from '../action.ts'
import type { Shell } from '../shell.ts'
import { removeLine } from './editor.ts'
import { focusInvoiceLine } from './fields.ts'
import { defaultInvoiceLine } from './lines.ts'

const MOST = 10_000

export function editorActions(shell: Shell): Actions {
  const { page, T, D } = shell
  return {
    'new-document': {
      leaves: 'dialog',
      atOnce: true,
      do: (_id, { dataset: { kind } }) => shell.newEditor(kind as DocumentKind | undefined),
    },
    'client-invoice': { leaves: 'dialog', atOnce: true, do: id => shell.newEditor('invoice', id) },
    'edit-document': { leaves: 'dialog', atOnce: true, do: id => shell.fillEditor(D().documents.find(document => document.id === id)) },

    'add-line': {
      atOnce: true,
      do() {
        shell.readEditor()
        const { editor } = page
        if (!editor) return
        if (editor.lines.length >= MOST) {
          shell.toast(T('Maximum 10,000 items'))
          return
        }
        editor.lines.push(defaultInvoiceLine(shell, editor.clientId, editor.lines.at(-1)?.unit ?? 'service'))
        shell.renderModal()
        focusInvoiceLine(editor.lines.length - 1)
      },
    },
    'remove-line': {
      atOnce: true,
      do(_id, { dataset: { index } }) {
        shell.readEditor()
        const { editor } = page
        if (!editor) return
        removeLine(editor, Number(index))
        shell.renderModal()
        focusInvoiceLine(Math.min(Number(index), editor.lines.length - 1))
      },
    },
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
  }
}
