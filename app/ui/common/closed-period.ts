import { B, notice } from '../../shared/builders.ts'
import { locked } from '../../shared/closed-periods.ts'
import { type Content, html } from '../../shared/markup.ts'
import type { BusinessDate } from '../../shared/records.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { UxContext } from '../context.ts'
import { element } from './paint.ts'

type Ux = Pick<UxContext, 'T' | 'D' | 'allowed'>

/** What a closed period would refuse after all of it was typed is said before, with the way on. */
export function inClosedPeriod({ T, D, allowed }: Ux, days: readonly BusinessDate[], text: Text, also = ''): Content {
  const period = D().periodLocks.find(period => days.some(day => locked({ periodLocks: [period] }, day)))
  if (!period) return false
  const buttons = allowed('accountant.export') && B('wf-unlock', T('Reopen period'), { class: 'small', id: period.id })
  return notice([T(text), also && ` ${also}`], { warm: true, buttons })
}

/** Says in a form that its day was refused, with the way on. False if it lies in no closed period. */
export function dayRefused(ux: Ux, form: HTMLFormElement, name: string, text: Text, also?: string): boolean {
  const field = form.querySelector<HTMLInputElement>(`[name="${name}"]`)
  const closed = field && inClosedPeriod(ux, [field.value], text, also)
  if (!closed) return false
  form.querySelector('[data-refused]')?.remove()
  const told = element(html`<div data-refused role="alert">${closed}</div>`)
  form.prepend(told)
  // The form comes back as it was, and the period is open by then. Whoever turns back there is refused anew.
  told.querySelector('button')?.addEventListener('click', () => setTimeout(() => told.remove()))
  field.focus()
  // In a low window the form is longer than it, and this stands at its top.
  told.scrollIntoView({ block: 'nearest' })
  return true
}

/** `posting`: the day on which a change of its money would count. */
export const invoiceClosed = (ux: Ux, { date, supply, staffWork }: VisibleDocument, posting = date) => {
  // Not everybody sees who has worked.
  const workDays = (staffWork ?? []).map(work => work.date)
  return (
    inClosedPeriod(ux, [date, supply, posting], 'Invoice document, tax or posting period is closed. Reopen it with a reason first.') ||
    inClosedPeriod(ux, workDays, 'Invoice worker work period is closed. Reopen it with a reason first.')
  )
}
