import type { DocumentKind } from '../../../shared/records.ts'
import { refusal } from '../../../shared/refusal.ts'
import type { Actions, Dialogs, Forms, ScreenModule } from '../../context.ts'
import type { Shell } from '../../shell/shell.ts'
import { addLine, addWork, dropLine } from './adding.ts'
import { editorDrawn } from './checks.ts'
import { suggestClients } from './client-choice.ts'
import { endsEmpty, removeLine } from './editor.ts'
import { editorBody } from './form.ts'
import { addHours } from './repeat.ts'
import { sectionSettings } from './sections.ts'
import { change, typedInEditor } from './typing.ts'

const find = ({ D }: Shell, id: string) => D().documents.find(document => document.id === id)

const changesLayout = (name: 'ui-layout-reset' | 'ui-layout-undo') => async (shell: Shell) => {
  shell.readEditor()
  await shell.mutate(name, { mode: shell.D().mode })
  // The buttons stay in view: the next step may be to undo it.
  if (shell.page.modal) shell.page.modal['arranging'] = true
  shell.renderModal()
}

export const actions = {
  'new-document': {
    leaves: 'dialog',
    atOnce: true,
    do: (shell, _id, { dataset: { kind } }) => shell.newEditor(kind as DocumentKind | undefined),
  },
  'client-invoice': { leaves: 'dialog', atOnce: true, do: (shell, id) => shell.newEditor('invoice', id) },
  'edit-document': { leaves: 'dialog', atOnce: true, do: (shell, id) => shell.fillEditor(find(shell, id)) },
  duplicate: { leaves: 'dialog', atOnce: true, do: (shell, id) => shell.repeatIntoEditor(find(shell, id)) },

  'add-line': { atOnce: true, do: addLine },
  // As work, so that a double click takes away one line and not the next one too.
  'remove-line': (shell, _id, { dataset: { index } }) => dropLine(shell, Number(index)),
  'work-chip': { atOnce: true, do: (shell, _id, { dataset: { workChip } }) => addWork(shell, workChip ?? '') },
  'x-add-repeat-hours': {
    atOnce: true,
    do(shell, id) {
      shell.readEditor()
      if (!shell.page.editor) return
      addHours(shell.page.editor, id)
      shell.renderModal()
    },
  },
  'x-repeat-last': {
    atOnce: true,
    async do(shell, id) {
      shell.readEditor()
      const source = find(shell, id)
      if (!source || source.clientId !== shell.page.editor?.clientId) throw refusal('Choose the client again.')
      if (shell.onlyClientChosen() || (await shell.canLeaveEditor())) shell.repeatIntoEditor(source)
    },
  },

  // The invoice waits below, with all that was typed.
  'editor-client-new': {
    atOnce: true,
    do(shell) {
      shell.readEditor()
      const name = shell.page.editor?._clientLookup ?? ''
      shell.open({ type: 'client', given: { name } }, { over: true })
    },
  },
  'x-editor-sections': { atOnce: true, do: ({ open }) => open({ type: 'x-editor-sections' }, { over: true }) },
  'x-layout-reset': changesLayout('ui-layout-reset'),
  'x-layout-undo': changesLayout('ui-layout-undo'),
} satisfies Actions<Shell>

export const dialogs = {
  editor: {
    title: ({ T, page: { editor } }) =>
      T(editor?.financialConfirmed ? 'Edit issued invoice' : editor?.kind === 'quote' ? 'Create a quotation' : 'Create an invoice'),
    width: 'wide',
    first: '#clientLookup',
    draw: editorBody,
    drawn: editorDrawn,
    // Its rows come and go, so it compares itself with what was opened.
    draft: shell => shell.editorChanged(),
  },
  'x-editor-sections': { title: 'Make this editor yours', width: 'wide', draw: shell => sectionSettings(shell.ux()) },
} satisfies Dialogs<Shell>

export const suggestions = { 'invoice-client': suggestClients } satisfies ScreenModule<Shell>['suggestions']

export const forms = {
  document: {
    async send(shell) {
      shell.readEditor()
      const { editor } = shell.page
      if (!editor) return
      // The form itself stays as it is: what refuses it is said there.
      const sent = { ...editor, lines: [...editor.lines] }
      if (endsEmpty(sent)) removeLine(sent, sent.lines.length - 1)
      const { financialConfirmed: confirm, financialReason: reason } = sent
      // Whoever may only look at the workers doesn't send them: the records keep theirs.
      const workers = shell.allowed('workers.manage') ? {} : { workerIds: [], staffWork: [] }
      await shell.mutate(confirm ? 'financial-edit' : 'document', { ...sent, ...workers, reason, confirm })
      // A new draft stands at the end of the list.
      const id = editor.id ?? shell.D().documents.at(-1)?.id
      if (id) shell.open({ type: 'document', id })
    },
    draft: false,
    input: typedInEditor,
    change,
  },
  'x-editor-sections': {
    async send(shell, values) {
      await shell.mutate('ui-sections', values)
      shell.close()
    },
    draft: false,
  },
} satisfies Forms<Shell>
