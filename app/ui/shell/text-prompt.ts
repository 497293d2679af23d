import { actions, field, submit } from '../../shared/builders.ts'
import { html } from '../../shared/markup.ts'
import { pageText } from '../common/translator.ts'
import { keepInside } from '../common/layers.ts'
import { lay } from '../common/question.ts'

let answer: ((text: string | null) => void) | null = null

/** Asks for a short text and answers it as it was typed, or null. While one such question is open, another gets null at once. */
export function ask(message: string): Promise<string | null> {
  if (answer) return Promise.resolve(null)
  const { layer, remove } = lay(
    html`<div class="question-back"><form class="question" role="dialog" aria-modal="true" aria-labelledby="promptTitle">
      <h2 id="promptTitle">ZRN Pane</h2>
      ${field(message, 'promptText', { autocomplete: 'off' })}
      ${actions(submit(pageText('Continue @answer')), html`<button type="button" class="btn">${pageText('Cancel')}</button>`)}
    </form></div>`,
    'input',
  )
  return new Promise(resolve => {
    answer = text => {
      answer = null
      remove()
      resolve(text)
    }
    const finish = answer
    layer.addEventListener('submit', event => {
      event.preventDefault()
      finish(layer.querySelector('input')?.value ?? null)
    })
    layer.addEventListener('click', event => {
      event.stopPropagation()
      if ((event.target as Element).closest('button[type=button]')) finish(null)
    })
    layer.addEventListener('keydown', event => {
      if (event.key !== 'Escape' && event.key !== 'Tab') return
      event.stopPropagation()
      if (event.key === 'Tab') keepInside(layer, event)
      else {
        event.preventDefault()
        finish(null)
      }
    })
  })
}

export const cancel = () => answer?.(null)
