// What stands in the form. Everything else works on the editor's object.
import type { EditorLine } from './editor.ts'

export const editorForm = () => document.querySelector<HTMLFormElement>('#modalroot [data-form="document"]')

type LineField = HTMLInputElement | HTMLSelectElement
type LineFields = Record<Exclude<keyof EditorLine, `_${string}`>, LineField>

export const lineRows = (form: HTMLFormElement) => [...form.querySelectorAll<HTMLElement>('[data-row]')]

/** The fields of a line, by what they hold. */
export const lineFields = (row: HTMLElement) =>
  Object.fromEntries(Array.from(row.querySelectorAll<LineField>('[data-line]'), field => [field.dataset['line'], field])) as LineFields

export const focusInvoiceLine = (index: number, field: keyof LineFields = 'description') => {
  const found = editorForm()?.querySelectorAll<LineField>(`[data-line="${field}"]`)[index]
  found?.focus()
  if (!(found instanceof HTMLInputElement)) return
  // A number is replaced by the next one typed; a description goes on at its end.
  if (found.inputMode) found.select()
  else found.setSelectionRange(found.value.length, found.value.length)
}
