import type { DocumentKind } from '../../../shared/records.ts'
import { inTwoWeeks } from '../../../shared/repeated-document.ts'
import { noteOvertaken } from '../../shell/overtaken.ts'
import type { Writing, Shell } from '../../shell/shell.ts'
import { focusInvoiceLine } from './fields.ts'
import { blank, type Editor, filled, type Source } from './editor.ts'
import { defaultInvoiceLine } from './lines.ts'
import { repeated } from './repeat.ts'

/** The ways into the editor. */
export function opening(shell: Shell): Pick<Writing, 'newEditor' | 'fillEditor' | 'repeatIntoEditor' | 'resumeEditor' | 'editorForJob'> {
  const { page } = shell

  function show(editor: Editor, { clientContext = false } = {}) {
    const { date, supply, due } = editor
    // A draft may wait until the work is done: then its new date counts for VAT and for the time to pay, too.
    Object.assign(page, { editor, editorTaxPointAutomatic: supply === date, editorDueAutomatic: due === inTwoWeeks(date) })
    // There is one editor: another document takes the place of the first.
    page.below = page.below.filter(({ modal }) => modal.type !== 'editor')
    shell.open({ type: 'editor', clientContext })
    if (clientContext) focusInvoiceLine(0)
    shell.rememberEditor()
  }

  function newEditor(kind: DocumentKind = 'invoice', clientId = '') {
    const { T, D } = shell
    if (page.boot?.edition === 'mini' && kind !== 'invoice') return
    if (page.state?.businessLifecycle.archived) {
      const text =
        'Archived records can be downloaded or exported for your accountant. Reopen this business to change records, record late payments or send invoices.'
      shell.toast(T(text))
      return
    }
    const active = D().clients.filter(({ active }) => active)
    if (active.length === 0) {
      if (!shell.allowed('clients.edit')) {
        shell.toast(T('Ask a company administrator to add an active client first.'))
        return
      }
      // The form says that it goes on from here.
      page.pendingEditor = { kind }
      shell.open({ type: 'client' })
      return
    }
    // Nobody should bill the wrong client because the list happened to begin with one.
    const usual = kind === 'quote' || active.length === 1 ? (active[0]?.id ?? '') : ''
    const client = clientId || usual
    const editor = blank(kind, client, D().company.defaultPaymentMethodId ?? '', defaultInvoiceLine(shell, client))
    show(editor, { clientContext: Boolean(clientId) || active.length === 1 })
  }

  return {
    newEditor,

    fillEditor(document: Source | undefined, { reason } = {}) {
      if (!document) return
      if (document.id && !document.issued && !shell.allowed('invoices.edit')) shell.open({ type: 'document', id: document.id })
      else {
        const correction = reason !== undefined && { financialReason: reason, financialConfirmed: true }
        show({ ...filled(document), ...correction })
      }
    },

    repeatIntoEditor(source) {
      if (!source) return
      show(filled(repeated(source, shell.D())))
      if (!page.editor) return
      page.editor.repeatSource = source.number || shell.T('Draft')
      // Nothing of it is saved yet, so leaving always asks.
      page.editorBaseline = ''
      shell.renderModal()
      focusInvoiceLine(0)
    },

    resumeEditor(unfinished) {
      if (!unfinished) return
      const { stored, ...editor } = unfinished as Editor & { stored?: string }
      show(editor)
      noteOvertaken(shell, [stored])
      // Nothing of it is saved yet, so leaving always asks.
      page.editorBaseline = ''
      shell.toast(shell.T('You were writing this when the program locked. It is not saved yet.'))
    },

    editorForJob(kind, { id, clientId, title }) {
      const before = page.editor
      newEditor(kind, clientId)
      if (page.pendingEditor) page.pendingEditor.job = { id, title }
      const [line] = page.editor?.lines ?? []
      if (!page.editor || page.editor === before || !line) return
      page.editor.jobId = id
      line.description = title
      shell.renderModal()
      shell.rememberEditor()
    },
  }
}
