// Numbers are typed into text fields. A browser's own number fields drop what they don't expect: 1,5 hours would become 15.
import type { Translate } from '../../shared/texts/index.ts'

/** With thousands set apart, in the English way and the other; and with a point or a comma before the pence. */
const FORMS = [/^(\d{1,3}(?:[\s,]\d{3})+)\.(\d+)$/, /^(\d{1,3}(?:[\s.]\d{3})+),(\d+)$/, /^(\d{1,3}(?:\s\d{3})+)$/, /^(\d*)[.,](\d{0,2})$/]

/**
 * A typed number as the records read it: `1,5` is 1.5 and `£1,234.50` is 1234.50.
 * What could mean two numbers, such as `1,234`, stays as it is and isn't accepted.
 */
export function plainNumber(typed: string): string {
  const text = typed.trim().replace(/^£\s*/, '')
  const found = FORMS.map(form => form.exec(text)).find(match => match !== null)
  const [, whole = '', fraction = ''] = found ?? []
  if (!whole && !fraction) return text
  return (whole.replaceAll(/\D/g, '') || '0') + (fraction && `.${fraction}`)
}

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
