import { actions } from '../../shared/builders.ts'
import { attributes, type Content, html, type Markup } from '../../shared/markup.ts'
import { element } from './paint.ts'
import { rememberPlace } from './keep-place.ts'
import { focusBack, keepInside, topQuestion } from './layers.ts'

interface Question {
  /** What stands in the layer over the window, with its marks. */
  marks: Record<string, string | number>
  title: Content
  text: Content
  /** The answer is a button's place in this list. */
  buttons: readonly string[]
  main: number
  /** What the main one does can't be undone. */
  danger?: boolean | undefined
  /** It has the focus first, and Escape means it. */
  cancel: number
  /** Sees each key first; true if that was all. */
  takes?: (event: KeyboardEvent) => boolean
}

/** Lays a drawing over the window. `remove` takes it away and gives the focus back, unless the answer has moved it on already. */
export function lay(drawing: Markup, focus: string) {
  const before = document.activeElement
  rememberPlace(before)
  const layer = element(drawing)
  // A press beside the question must not take the focus out of it.
  layer.addEventListener('mousedown', event => event.target === layer && event.preventDefault())
  // While the password dialog is open, everything outside of it is inert.
  const place = document.querySelector('.export-auth:modal') ?? document.body
  place.append(layer)
  layer.querySelector<HTMLElement>(focus)?.focus()
  const remove = () => {
    const focused = document.activeElement
    const still = !focused || focused === document.body || layer.contains(focused)
    layer.remove()
    if (still) focusBack(before)
  }
  return { layer, remove }
}

/** Asks with some buttons. It is answered once, by a button, by Escape or by `answer`; whoever asked takes the layer away. */
export function pose({ marks, title, text, buttons, main, danger, cancel, takes }: Question, answered: (answer: number) => void) {
  const button = (label: string, i: number) =>
    html`<button type="button"${attributes({ class: ['btn', i === main && 'primary', i === main && danger && 'danger'], 'data-exit-choice': i })}>${label}</button>`
  const { layer, remove } = lay(
    html`<div${attributes(marks)}>
      <div class="question" role="alertdialog" aria-modal="true" aria-labelledby="questionTitle" aria-describedby="questionText">
        <h2 id="questionTitle">${title}</h2><p id="questionText">${text}</p>${actions(buttons.map(button))}
      </div>
    </div>`,
    `[data-exit-choice="${cancel}"]`,
  )
  let open = true
  const answer = (choice: number) => {
    if (!open) return
    open = false
    document.removeEventListener('keydown', onKey, true)
    answered(choice)
  }
  const onKey = (event: KeyboardEvent) => {
    if (topQuestion() !== layer || takes?.(event)) return
    if (event.key !== 'Escape' && event.key !== 'Tab') return
    event.stopImmediatePropagation()
    if (event.key === 'Tab') keepInside(layer, event)
    else {
      event.preventDefault()
      answer(cancel)
    }
  }
  // Ahead of every other key handling of the page.
  document.addEventListener('keydown', onKey, true)
  layer.addEventListener('click', event => {
    event.stopPropagation()
    const pressed = (event.target as Element).closest<HTMLElement>('[data-exit-choice]')
    if (pressed) answer(Number(pressed.dataset['exitChoice']))
  })
  return { layer, remove, answer }
}
