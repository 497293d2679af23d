import { check, notice } from '../../shared/builders.ts'
import type { Form } from '../context.ts'
import { element } from './paint.ts'

/** It may be the same cost once more. Whoever knows better says so in the form, and sends what stands there. */
export const maybeTwice: NonNullable<Form['refused']> = ({ T }, { code, message }, form) => {
  if (code !== 'DUPLICATE') return false
  // With other values it may be another question.
  form.querySelector('[name="confirmDuplicate"]')?.closest('[role="alert"]')?.remove()
  form.prepend(element(notice([message, check(T('Checked: this is a separate cost'), 'confirmDuplicate')], { warm: true, role: 'alert' })))
  form.querySelector<HTMLInputElement>('[name="confirmDuplicate"]')?.focus()
  return true
}
