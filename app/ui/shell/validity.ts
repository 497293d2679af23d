// What a field objects to is said at the field, in the user's language. The browser's own messages come in its own.
import { html } from '../../shared/markup.ts'
import { element } from '../common/paint.ts'
import { isDate, isHalfTyped, listenToDates } from './dates.ts'
import { checkNumber, selectNumbersOnClick, tidyNumber } from '../common/numbers.ts'
import type { Shell } from './shell.ts'

const MESSAGE = '[data-validity]'

function objection({ validity, validationMessage, type, min }: HTMLInputElement, { T, day }: Shell): string {
  if (validity.customError) return validationMessage
  // Such as 31 February: it counts as empty, but something stands there.
  if (validity.badInput) return T('Check this date.')
  if (validity.valueMissing || validity.patternMismatch) return T(type === 'checkbox' ? 'Tick this box to go on.' : 'Fill in this field.')
  if (validity.typeMismatch && type === 'email') return T('Enter an email address such as name@example.com.')
  if (validity.typeMismatch) return T('Enter a web address that begins with https://.')
  if (validity.rangeOverflow) return T('Choose today or an earlier day.')
  if (validity.rangeUnderflow) return T('Choose {day} or a later day.', { day: day(min) })
  return T('Check this date.')
}

const messageOf = (field: Element) => field.closest('.field, .check')?.querySelector(MESSAGE)

export function unsay(field: Element) {
  const message = messageOf(field)
  if (!message) return
  message.remove()
  field.removeAttribute('aria-invalid')
  describe(
    field,
    notesOf(field).filter(id => id !== message.id),
  )
}

const notesOf = (field: Element) => field.getAttribute('aria-describedby')?.split(' ') ?? []

function describe(field: Element, notes: readonly string[]) {
  if (notes.length > 0) field.setAttribute('aria-describedby', notes.join(' '))
  else field.removeAttribute('aria-describedby')
}

/** A page and the dialog over it may have fields of the same name. */
let serial = 0

/** Says at a field what is wrong with its value, or what the caller knows of it. */
export function say(field: HTMLInputElement, shell: Shell, text = objection(field, shell)) {
  unsay(field)
  const inBox = field.closest('.check')?.querySelector('span')
  if (!field.closest('.field') && !inBox) {
    shell.toast(text)
    return
  }
  const id = `objection-${++serial}`
  const message = element(html`<small class="error" id="${id}" role="alert" data-validity>${text}</small>`)
  if (inBox) inBox.append(message)
  else field.after(message)
  field.setAttribute('aria-invalid', 'true')
  // Whoever comes back to the field hears it again.
  describe(field, [id, ...notesOf(field)])
}

export function listenToValidity(shell: Shell) {
  selectNumbersOnClick()
  document.addEventListener(
    'invalid',
    event => {
      event.preventDefault()
      const field = event.target as HTMLInputElement
      for (let fold = field.closest('details'); fold; fold = fold.parentElement?.closest('details') ?? null) {
        Object.assign(fold, { open: true, hidden: false })
      }
      if (field.form?.querySelector(':is(input, select, textarea):invalid') === field) field.focus()
      say(field, shell)
    },
    true,
  )

  // Ahead of the screens, which may know better what is wrong.
  document.addEventListener(
    'input',
    event => {
      const field = event.target as HTMLInputElement
      checkNumber(field, shell.T)
      unsay(field)
      // The browser cuts off what is too long without a word.
      const pasted = event instanceof InputEvent && event.inputType === 'insertFromPaste'
      const { maxLength: max } = field
      if (pasted && field.value.length === max)
        say(field, shell, shell.T('Your text was too long, so the end was cut off. You can enter up to {max} characters.', { max }))
    },
    true,
  )

  /** The message moves what stands below: a button that is being pressed would slip away from its click. */
  function sayOnceReleased(field: HTMLInputElement, text?: string) {
    const sayIt = () => {
      if (field.isConnected) say(field, shell, text)
    }
    if (document.querySelector(':active')) addEventListener('pointerup', () => setTimeout(sayIt), { once: true })
    else sayIt()
  }

  // What is wrong is said as soon as the field is left. What is missing may still come.
  document.addEventListener('change', ({ target }) => {
    const field = target as HTMLInputElement
    tidyNumber(field)
    if (!isHalfTyped(field) && field.value && !field.validity.valid) sayOnceReleased(field)
  })
  const noSuchDay = () => shell.T('Check this date.')
  listenToDates((field, exists) => {
    const { badInput, valid } = field.validity
    // The field is empty now, and mustn't be sent so.
    if (!exists) field.setCustomValidity(noSuchDay())
    if (!exists || badInput) sayOnceReleased(field, noSuchDay())
    else if (field.value && !valid) sayOnceReleased(field)
  })
  document.addEventListener('focusin', ({ target }) => {
    if (isDate(target) && target.validationMessage === noSuchDay()) target.setCustomValidity('')
  })
}
