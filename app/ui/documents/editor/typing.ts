import type { Field, Fields } from '../../context.ts'
import type { Shell } from '../../shell/shell.ts'
import { addLine, addService, addWork, dropLine } from './adding.ts'
import { checkEditor } from './checks.ts'
import { clearInvoiceClientLookup, clientChosen, completeClient, lookupInvoiceClient } from './client-lookup.ts'
import { isUntouched } from './editor.ts'
import { editorForm, focusInvoiceLine } from './fields.ts'
import { typedInLine } from './lines.ts'
import { offerWork } from './work-library.ts'
import { findWorker, workersChosen } from './workers.ts'

/** After every letter and every choice in the form: the object follows it, and the totals with that. */
export function typedInEditor(shell: Shell, field: Field) {
  if (field.name === 'workerSearch') {
    findWorker(field.value)
    return
  }
  if (field.name === 'clientLookup') lookupInvoiceClient(shell, field as HTMLInputElement)
  if (field.name === 'clientId') clearInvoiceClientLookup(shell)
  if (field.dataset['line']) typedInLine(shell, field)
  shell.readEditor(field)
  if (field.name === 'clientId') clientChosen(shell)
  if (field.name === 'workerId') workersChosen(shell)
  shell.renderTotals()
  checkEditor(shell)
}

/** Chooses a client who was added while the editor waited below. Prices and all else follow, as after a choice in the list. */
export function chooseAdded(shell: Shell, clientId: string) {
  const { editor } = shell.page
  if (!editor) return
  editor._clientLookup = ''
  // The list doesn't have them yet.
  shell.renderModal()
  const list = editorForm()?.querySelector<HTMLSelectElement>('#clientId')
  if (!list) return
  list.value = clientId
  typedInEditor(shell, list)
}

export const change = {
  activityPreset: (shell, { form, value }) => form && offerWork(shell, form, value),
  workPreset: (shell, { value }) => value && addWork(shell, value),
  savedService: (shell, { value }) => value && addService(shell, value),
} satisfies Fields<Shell>

/** These lists act on a choice at once. An arrow key would choose the next entry unseen, so it opens them instead. */
const ACTS = '[name="workPreset"], [name="savedService"]'

/** The keys with which an invoice is written from top to bottom without the mouse. True if one was taken. */
export function keyInEditor(shell: Shell, { key, target, isComposing }: KeyboardEvent): boolean {
  const field = target as Field
  if (!field.form || field.form !== editorForm() || isComposing) return false
  if (field.matches(ACTS) && /^(Arrow|Page|Home|End|\S$)/.test(key)) {
    ;(field as HTMLSelectElement).showPicker()
    return true
  }
  if (key !== 'Enter') return false
  // It narrows the boxes below it, and the invoice isn't done with that.
  if (field.name === 'workerSearch') {
    editorForm()?.querySelector<HTMLElement>('#workerBoxes > :not([hidden]) input')?.focus()
    return true
  }
  if (field.name === 'clientLookup') fromClient(shell, field as HTMLInputElement)
  else if (field.dataset['line']) fromLine(shell, Number(field.closest<HTMLElement>('[data-row]')?.dataset['row']))
  else return false
  return true
}

/** On to the first line, once it is clear for whom it is. */
function fromClient(shell: Shell, box: HTMLInputElement) {
  completeClient(shell, box)
  if (!box.reportValidity()) return
  if (shell.page.editor?.clientId) focusInvoiceLine(0)
  else editorForm()?.querySelector<HTMLElement>('#clientId')?.focus()
}

/** On to the next line. After the last comes a new one, and after one that was left empty the button that saves. */
function fromLine(shell: Shell, index: number) {
  shell.readEditor()
  const { lines } = shell.page.editor ?? { lines: [] }
  const line = lines[index]
  if (!line) return
  if (index < lines.length - 1) focusInvoiceLine(index + 1)
  else if (line.description.trim()) addLine(shell)
  else if (lines.length > 1 && isUntouched(line)) {
    dropLine(shell, index)
    editorForm()?.querySelector<HTMLElement>('[type="submit"]')?.focus()
  } else focusInvoiceLine(index)
}
