// Dates are typed into the browser's own date fields. Those pass over a slash, so that 1/12/2026 becomes 11 February,
// and take 26 for the year 26.
import { today, valid } from '../../shared/business-date.ts'

const FORMS = [/^(?<day>\d{1,2})[./-](?<month>\d{1,2})[./-](?<year>\d{4}|\d\d)$/, /^(?<year>\d{4})-(?<month>\d{1,2})-(?<day>\d{1,2})$/]

/** A year of two digits is the one that is nearer to us. */
function wholeYear(year: number) {
  const [century, latest] = [2000, Number(today().slice(0, 4)) + 20]
  return year > 99 ? year : year + century > latest ? year + century - 100 : year + century
}

const written = (year: string, month: string, day: string) =>
  [String(wholeYear(Number(year))).padStart(4, '0'), month.padStart(2, '0'), day.padStart(2, '0')].join('-')

/** The day that was typed with slashes, dots or dashes: `1/12/26` is `2026-12-01`. It needn't exist. */
export function typedDate(typed: string): string | undefined {
  const { year, month, day } = FORMS.map(form => form.exec(typed)?.groups).find(Boolean) ?? {}
  return year && month && day ? written(year, month, day) : undefined
}

export const isDate = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === 'date' && !target.readOnly

/** What was typed since the field got the focus, which the field itself doesn't tell. */
let keys = ''

/** A date changes with each digit, and is wrong until the last. */
export const isHalfTyped = (field: HTMLInputElement) => isDate(field) && keys !== ''

/** Lets a date field hold the day that its user has typed. False if there is no such day. */
function tidyDate(field: HTMLInputElement): boolean {
  const [year = '', month = '', day = ''] = field.value.split('-')
  const meant = typedDate(keys) ?? (field.value && written(year, month, day))
  keys = ''
  const exists = !meant || valid(meant)
  // What the browser can't make a day of either, such as 31 February, stays in sight.
  if (meant !== field.value && !field.validity.badInput) {
    field.value = exists ? meant : ''
    for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }))
  }
  return exists
}

/** `left` hears of each date that its user is done with, and whether there is such a day. */
export function listenToDates(left: (field: HTMLInputElement, exists: boolean) => void) {
  const begin = () => {
    keys = ''
  }
  document.addEventListener('focusin', begin)
  // Whoever clicks into the field again goes on at another part of the date.
  document.addEventListener('pointerdown', ({ target }) => target === document.activeElement && begin())
  document.addEventListener(
    'keydown',
    event => {
      const { key, target } = event
      if (!isDate(target) || /^(Shift|Control|Alt|Meta)/.test(key)) return
      if (key === 'Enter') {
        left(target, tidyDate(target))
        return
      }
      keys = key.length === 1 ? keys + key : ''
      // Once it is whole, it is shown as it was meant: after the browser has done its part.
      if (/\D.*\D\d{4}$|^\d{4}-\d\d-\d\d$/.test(keys) && valid(typedDate(keys))) setTimeout(tidyDate, 0, target)
    },
    true,
  )
  document.addEventListener('focusout', ({ target }) => {
    if (isDate(target) && target.isConnected) left(target, tidyDate(target))
  })
}
