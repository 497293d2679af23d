// Numbers are typed into text fields. A browser's own number fields drop what they don't expect: 1,5 hours would become 15.
import type { Translate } from '../../shared/texts/index.ts'
import { plainNumber } from './plain-number.ts'

const isNumber = (field: HTMLInputElement) => field.inputMode === 'decimal'

/** What is wrong with the number in a field, or nothing. */
export function numberObjection({ value, min, max, step }: HTMLInputElement, T: Translate): string {
  const text = plainNumber(value)
  if (!text) return ''
  if (!/^-?\d+(\.\d+)?$/.test(text)) return T('Enter a number such as 1234.50.')
  if (min && Number(text) < Number(min)) return T('Enter {min} or more.', { min })
  if (max && Number(text) > Number(max)) return T('Enter {max} or less.', { max })
  const decimals = (number: string) => number.split('.')[1]?.length ?? 0
  return step !== 'any' && decimals(text) > decimals(step) ? T('Enter a number with fewer digits after the decimal point.') : ''
}

/** Keeps a form from being sent with a number that can't be read. */
export function checkNumber(field: HTMLInputElement, T: Translate) {
  if (isNumber(field)) field.setCustomValidity(numberObjection(field, T))
}

/** A click into a number means another number: the old one is selected, so that nobody types in the middle of it. */
export function selectNumbersOnClick() {
  let entered: EventTarget | null = null
  document.addEventListener('focusin', ({ target }) => {
    entered = target
  })
  document.addEventListener('click', ({ target }) => {
    if (target === entered && target instanceof HTMLInputElement && isNumber(target) && target.selectionStart === target.selectionEnd)
      target.select()
    entered = null
  })
}

/** Shows a typed number as it was understood. */
export function tidyNumber(field: HTMLInputElement) {
  if (isNumber(field) && field.validity.valid) field.value = plainNumber(field.value)
}

/** Fills in a field as if somebody had typed it: what was wrong with its old value is forgotten. */
export function fillIn(field: HTMLInputElement | HTMLSelectElement, value: string) {
  field.value = value
  field.setCustomValidity('')
  field.dispatchEvent(new Event('input', { bubbles: true }))
}
