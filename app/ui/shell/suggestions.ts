// What a field could hold, in the program's own list below it: the browser's looks and behaves otherwise on every computer.
import { attributes, html } from '../../shared/markup.ts'
import { optionsIn, steer } from '../common/options.ts'
import { element } from '../common/paint.ts'
import type { Suggestion } from '../context.ts'
import type { Shell } from './shell.ts'

const MOST = 8
const LIST = 'suggestions'

type Box = HTMLInputElement

const list = () => document.querySelector<HTMLElement>(`#${LIST}`)
/** What a field says of itself that has such a list. */
export const suggests = (name: string) =>
  ({ 'data-suggest': name, autocomplete: 'off', role: 'combobox', 'aria-autocomplete': 'list', 'aria-expanded': 'false' }) as const

function hide(box: Element | null) {
  list()?.remove()
  box?.setAttribute('aria-expanded', 'false')
  for (const mark of ['aria-controls', 'aria-activedescendant']) box?.removeAttribute(mark)
}

function show(box: Element, all: readonly Suggestion[]) {
  hide(box)
  if (all.length === 0) return
  const drawn = all.map(
    ({ value, details, action }, i) =>
      html`<button type="button" role="option" tabindex="-1" id="${LIST}-${i}" aria-selected="false"${attributes({ 'data-action': action, 'data-value': value })}><strong>${value}</strong>${details && html`<small>${details}</small>`}</button>`,
  )
  // A list that scrolls would stand in the way of the Tab key, and goes as soon as the field is left.
  box.after(element(html`<div class="suggestions" role="listbox" id="${LIST}" tabindex="-1">${drawn}</div>`))
  box.setAttribute('aria-expanded', 'true')
  box.setAttribute('aria-controls', LIST)
}

/** As if it had been typed whole. */
function take(box: Box, value: string) {
  box.value = value
  for (const kind of ['input', 'change']) box.dispatchEvent(new Event(kind, { bubbles: true }))
  hide(box)
}

export function listenToSuggestions(shell: Shell) {
  const boxOf = (target: EventTarget | null) => (target as Element).closest<Box>('[data-suggest]')

  function offer(box: Box) {
    const name = box.dataset['suggest'] ?? ''
    for (const { module, context } of shell.registry.screens) {
      const found = module.suggestions?.[name]?.(context(), box.value)
      if (!found) continue
      const isDone = found.length === 1 && found[0]?.value === box.value
      show(box, isDone ? [] : found.slice(0, MOST))
    }
  }

  document.addEventListener('input', event => {
    const box = boxOf(event.target)
    // What was taken from the list needs no list.
    if (box && event instanceof InputEvent) offer(box)
  })
  document.addEventListener('focusout', ({ target }) => boxOf(target) && hide(boxOf(target)))
  // The field keeps the focus while its list is pressed.
  document.addEventListener('mousedown', event => (event.target as Element).closest(`#${LIST}`) && event.preventDefault())
  document.addEventListener('click', ({ target }) => {
    const option = (target as Element).closest<HTMLElement>(`#${LIST} [role="option"]`)
    const box = document.querySelector<Box>(`[aria-controls="${LIST}"]`)
    if (!option || !box) return
    if (option.dataset['action']) hide(box)
    else take(box, option.dataset['value'] ?? '')
  })
  // Ahead of the dialog, which Escape would close, and of the form, which Enter would send.
  document.addEventListener(
    'keydown',
    event => {
      const box = boxOf(event.target)
      if (!box || event.isComposing) return
      const all = optionsIn(list())
      if (event.key === 'ArrowDown' && all.length === 0) offer(box)
      else if (event.key === 'Escape' && all.length > 0) hide(box)
      else if (!steer(box, all, event.key)) return
      event.preventDefault()
      if (event.key === 'Escape') event.stopImmediatePropagation()
    },
    true,
  )
}
