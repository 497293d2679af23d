// Which of several dialogs a key belongs to. It is read from the page: each script has its own copy of this file.
import { drawnAgain } from './keep-place.ts'

const FOCUSABLE = 'button, input:not([type="hidden"]), textarea, select, summary, a[href], [tabindex="0"]'

/** The topmost open question. It alone reacts to keys; dialogs and pages below it wait. */
export function topQuestion(): Element | null {
  const password = document.querySelector('.export-auth:modal')
  const layers = ['.zrn-confirm-backdrop', '.exit-choice-backdrop', '.question-back']
  return layers.map(layer => (password ?? document).querySelector(layer)).find(Boolean) ?? password
}

/** What the Tab key reaches, in its order. */
export const focusable = (dialog: Element) =>
  [...dialog.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    element => element.tabIndex >= 0 && !element.matches(':disabled') && element.checkVisibility(),
  )

/** Keeps the Tab key inside a dialog: after its last element comes the first one again, or the button of a message that lies over it. */
export function keepInside(dialog: Element, event: KeyboardEvent) {
  const own = focusable(dialog)
  const ends = event.shiftKey ? [own[0], own.at(-1)] : [own.at(-1), own[0]]
  const { activeElement } = document
  if (dialog.contains(activeElement) && activeElement !== ends[0]) return
  event.preventDefault()
  const message = document.querySelector<HTMLElement>('#toastroot button')
  const next = message && message !== activeElement && dialog.matches('#modalroot *') ? message : ends[1]
  next?.focus()
}

/** Gives the focus back when a layer goes. Where its place has gone too, the Tab key must not begin at the top again. */
export function focusBack(before: Element | null) {
  const places = [before && drawnAgain(before), document.querySelector('#modalroot .modal, #workspaceMain')] as (HTMLElement | null)[]
  for (const place of places) {
    place?.focus({ preventScroll: true })
    // A place in a menu that has closed meanwhile takes no focus.
    if (document.activeElement === place) return
  }
}
