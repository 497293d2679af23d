import * as formDrafts from './form-drafts.ts'
import { type Editor, isUntouched } from '../documents/editor/editor.ts'
import type { Modal } from '../context.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Drafts, Shell } from './shell.ts'

export function drafts(shell: Shell): Drafts {
  const { page } = shell

  const changedIn = (root: Element | null) =>
    formDrafts.capture(root).find(({ name }) => {
      const { entry } = shell.registry.form(name) ?? {}
      return entry && entry.draft !== false
    })?.form ?? null

  const editorChanged = () => page.editorBaseline !== null && shell.editorSnapshot() !== page.editorBaseline

  function draftIn(modal: Modal, layer: Element | null): HTMLFormElement | null {
    const { entry, context } = shell.registry.dialog(modal.type) ?? {}
    const knows = page.state && entry?.draft && context ? entry.draft(context(), modal) : false
    const form = typeof knows === 'string' ? `form[data-form="${knows}"]` : 'form'
    return knows ? (layer?.querySelector<HTMLFormElement>(form) ?? null) : changedIn(layer)
  }
  const dialogDraft = () => page.modal && page.state && draftIn(page.modal, document.querySelector('#modalroot'))
  const draftBelow = () => page.below.findLast(({ modal, layer }) => draftIn(modal, layer))
  const pageDraft = () => changedIn(document.querySelector('#workspaceMain'))

  function waitingWork() {
    if (!page.state) return undefined
    for (const { module, context } of shell.registry.screens) {
      const { waiting } = module
      if (waiting?.exists(context())) return { question: waiting.question, save: () => waiting.save(context()) }
    }
    return undefined
  }

  /** Whether what is typed may go. */
  const letGo = (question: Text) => shell.confirm(shell.T(question), { yes: shell.T('Discard'), no: shell.T('Stay here'), danger: true })

  return {
    formDrafts,
    editorChanged,
    formSaved() {
      const { activeSubmitForm: form, sent } = page
      if (!form || shell.registry.form(form.dataset['form'] ?? '')?.entry.draft === false) return
      formDrafts.accept(form, sent?.typedOn ? sent.contents : undefined)
    },

    exitDraft() {
      const below = draftBelow()
      return dialogDraft() ?? (below ? draftIn(below.modal, below.layer) : pageDraft())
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

    waitingWork,

    async canLeaveEditor({ closesBusiness = false, includePage = closesBusiness } = {}) {
      const below = includePage ? draftBelow() : undefined
      const modal = dialogDraft() ? page.modal : below?.modal
      if (modal || (includePage && pageDraft())) {
        const isInvoice = modal?.type === 'editor'
        const question = isInvoice
          ? 'Discard unsaved invoice changes? Your saved records will not change.'
          : 'Discard unsaved changes? Your saved records will not change.'
        if (!(await letGo(question))) return false
      }
      const waiting = closesBusiness && waitingWork()
      if (waiting && !(await letGo(waiting.question))) return false
      // What somebody has let go of doesn't come back with the next drawing, to be asked about once more.
      if (includePage) formDrafts.drop(document.querySelector('#workspaceMain'))
      return true
    },
  }
}
