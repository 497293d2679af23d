import { checkNumber, numberObjection } from '../../common/numbers.ts'
import type { Shell } from '../../shell/shell.ts'
import { say, unsay } from '../../shell/validity.ts'
import { clientSearch, lookupInvoiceClient } from './client-lookup.ts'
import { type Editor, endsEmpty } from './editor.ts'
import { editorForm, lineFields, lineRows } from './fields.ts'
import { updateSections } from './form.ts'
import { localTotals } from './totals.ts'

const discountObjection = (shell: Shell, { discountType, discountValue }: Editor) => {
  if (discountType === 'percent') return Number(discountValue) > 100 && shell.T('Discount cannot exceed 100%.')
  return (localTotals(shell).net ?? 0) < 0 && shell.T('Discount cannot exceed subtotal.')
}

/** What no field can know by itself, because it hangs on another one. */
export function checkEditor(shell: Shell) {
  const { editor } = shell.page
  const form = editorForm()
  if (!editor || !form) return
  const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement
  const object = (field: HTMLInputElement, text: string | false) => {
    field.setCustomValidity(text || '')
    if (!text) unsay(field)
  }
  object(field('due'), editor.due !== '' && editor.due < editor.date && shell.T('Due date cannot precede the document date.'))
  const discount = field('discount')
  object(discount, numberObjection(discount, shell.T) || discountObjection(shell, editor))
  const last = lineRows(form).at(-1)
  if (last) lineFields(last).description.required = !endsEmpty(editor)
  updateSections(shell, form, editor)
}

/** The form was drawn anew: what was typed wrong is still there, and still wrong. */
export function editorDrawn(shell: Shell) {
  const search = clientSearch()
  const form = editorForm()
  if (!search || !form) return
  lookupInvoiceClient(shell, search)
  const inputs = [...form.querySelectorAll('input')]
  for (const input of inputs) checkNumber(input, shell.T)
  checkEditor(shell)
  for (const input of inputs) if (input.value && !input.validity.valid) say(input, shell)
}
