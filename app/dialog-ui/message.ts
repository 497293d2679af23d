import { B } from '../shared/builders.ts'
import type { Message } from '../shared/dialog.ts'
import { html } from '../shared/markup.ts'
import { bridge } from './bridge.ts'
import { find, paint } from './paint.ts'

export function showMessage({
  id,
  title,
  message,
  detail,
  buttons,
  defaultId,
  cancelId,
  primaryId,
  checkboxLabel,
  checkboxChecked,
}: Message): void {
  find('#title').textContent = title
  find('#message').textContent = message
  find('#detail').textContent = detail
  find('#detail').hidden = !detail
  const checkbox = find('#checkbox') as HTMLInputElement
  checkbox.checked = checkboxChecked
  find('.check span').textContent = checkboxLabel
  find('.check').hidden = !checkboxLabel

  let answered = false
  const answer = (response: number) => {
    if (answered) return
    answered = true
    void bridge.choose({ id, response, checkboxChecked: checkbox.checked })
  }
  const row = find('.actions')
  paint(row, html`${buttons.map((text, i) => B('choose', text, { id: String(i), class: i === primaryId ? 'primary' : undefined }))}`)
  row.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>('[data-id]')
    if (button) answer(Number(button.dataset['id']))
  })
  addEventListener('keydown', event => {
    if (event.key === 'Escape') answer(cancelId)
  })
  row.querySelector<HTMLElement>(`[data-id="${defaultId}"]`)?.focus()
}
