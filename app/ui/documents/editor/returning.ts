import type { VisibleDocument } from '../../../shared/state.ts'
import type { Modal } from '../../context.ts'
import { keepHalfTyped } from '../../common/keep-place.ts'
import type { Field } from '../../context.ts'
import type { Shell } from '../../shell/shell.ts'
import type { InvoiceReturn } from '../../shell/state.ts'
import { editorForm } from './fields.ts'

const fieldsOf = (form: HTMLFormElement) => [...form.querySelectorAll<Field>('input, select, textarea')]

/** Remembers where in the editor somebody works. */
export function captureEditorFocus({ page }: Shell, { target }: Event) {
  const form = editorForm()
  const index = form ? fieldsOf(form).indexOf(target as Field) : -1
  if (index < 0) return
  const { selectionStart: start, selectionEnd: end } = target as HTMLInputElement
  page.editorSectionFocus = { index, start, end }
}

/** Opens a dialog, which gives way to the editor again if that was open. */
export function openOverEditor(shell: Shell, modal: Modal) {
  shell.readEditor()
  const form = editorForm()
  shell.open(modal)
  shell.page.returnToInvoice = form
}

/** Comes back to the editor and the place in it, with all that was typed. */
export function resumeEditorSections(shell: Shell) {
  const { page } = shell
  const { returnToInvoice: before, editorSectionFocus: place } = page
  shell.open({ type: 'editor' })
  const form = editorForm()
  if (!form) return
  if (before) keepHalfTyped(before, form)
  const field = place && fieldsOf(form)[place.index]
  field?.focus()
  // Lists and dates have nothing to select.
  if (field && typeof place.start === 'number') (field as HTMLInputElement).setSelectionRange(place.start, place.end)
}

/** Opens the issue review again, once the details are saved that it had missed. If anything else has happened since, it stays closed. */
export async function resumeInvoice115(shell: Shell, { documentId, clientId, businessId, userId }: InvoiceReturn) {
  const { page } = shell
  const isDraft = ({ id, issued, deletedAt, purgedAt, ...document }: VisibleDocument) =>
    id === documentId && document.clientId === clientId && !issued && !deletedAt && !purgedAt
  const counts = () =>
    page.state?.business.id === businessId && page.state.currentUser.id === userId && page.state.data.documents.some(isDraft)
  const { modal, view, settingTab } = page
  if (!counts()) return
  const readiness = await shell.call('document-readiness', { id: documentId }).catch(() => null)
  if (!readiness || !counts() || page.modal !== modal || page.view !== view || page.settingTab !== settingTab) return
  shell.open({ type: 'issue', id: documentId, readiness })
}
