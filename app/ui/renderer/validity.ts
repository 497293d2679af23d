// What a field objects to is said at the field, in the user's language. The browser's own messages come in its own.
import { html } from '../../shared/markup.ts'
import type { Translate } from '../../shared/texts/index.ts'
import { element } from '../paint.ts'
import { checkNumber } from './numbers.ts'
import type { Shell } from './shell.ts'

const MESSAGE = '[data-validity]'

function objection({ validity, validationMessage, type }: HTMLInputElement, T: Translate): string {
  if (validity.customError) return validationMessage
  if (validity.valueMissing) return T(type === 'checkbox' ? 'Tick this box to go on.' : 'Fill in this field.')
  if (validity.typeMismatch && type === 'email') return T('Enter an email address such as name@example.com.')
  if (validity.typeMismatch) return T('Enter a web address that begins with https://.')
  return T('Check this date.')
}

export function listenToValidity(shell: Shell) {
  const messageOf = (field: Element) => field.closest('.field, .check')?.querySelector(MESSAGE)

  document.addEventListener(
    'invalid',
    event => {
      event.preventDefault()
      const field = event.target as HTMLInputElement
      const text = objection(field, shell.T)
      for (let fold = field.closest('details'); fold; fold = fold.parentElement?.closest('details') ?? null) fold.open = true
      if (field.form?.querySelector(':is(input, select, textarea):invalid') === field) field.focus()

      const place = field.closest('.field') ? field : field.closest('.check')?.querySelector('span')?.lastChild
      if (!place) {
        shell.toast(text)
        return
      }
      messageOf(field)?.remove()
      const message = element(html`<small class="error" role="alert" data-validity>${text}</small>`)
      if (place instanceof Element) place.after(message)
      else place.parentElement?.append(message)
      field.setAttribute('aria-invalid', 'true')
    },
    true,
  )

  document.addEventListener('input', ({ target }) => {
    checkNumber(target as HTMLInputElement, shell.T)
    const message = messageOf(target as Element)
    if (!message) return
    message.remove()
    ;(target as Element).removeAttribute('aria-invalid')
  })
}
