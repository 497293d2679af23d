// What stands in the form. Everything else works on the editor's object.
import type { EditorLine } from './editor.ts'

export const editorForm = () => document.querySelector<HTMLFormElement>('#modalroot [data-form="document"]')

type LineField = HTMLInputElement | HTMLSelectElement
export type LineFields = Record<Exclude<keyof EditorLine, `_${string}`>, LineField>

/** The fields of each line, by what they hold. */
export const lineFields = (form: HTMLFormElement): LineFields[] =>
  [...form.querySelectorAll('[data-row]')].map(
    row =>
      Object.fromEntries(
        [...row.querySelectorAll<LineField>('[data-line]')].map(field => [field.dataset['line'], field]),
      ) as unknown as LineFields,
  )

export const focusInvoiceLine = (index: number, field: keyof LineFields = 'description') => {
  const found = editorForm()?.querySelectorAll<LineField>(`[data-line="${field}"]`)[index]
  found?.focus()
  if (found instanceof HTMLInputElement && found.type === 'text') found.select()
}
