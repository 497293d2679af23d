// Closed periods: nothing that is dated inside one may change.
import { actions as buttons, B, field, fold, folds, grid, items, submit } from '../../shared/builders.ts'
import { add, today } from '../../shared/business-date.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { PeriodLock } from '../../shared/records.ts'
import type { Actions, Dialogs, Forms, Modal, UxContext } from '../context.ts'

const span = ({ day }: UxContext, { from, to }: Pick<PeriodLock, 'from' | 'to'>) => `${day(from)} – ${day(to)}`

/** Below the expenses: up to when all is closed, and each period with its reason. */
export function closedPeriods(ux: UxContext): Markup | false {
  const { T, D, allowed } = ux
  const periods = D().periodLocks.toSorted((a, b) => (a.to < b.to ? 1 : -1))
  const close = allowed('accountant.export')
  if (periods.length === 0 && !close) return false
  const entries = items(
    periods.map(period => ({
      main: span(ux, period),
      details: period.reason,
      end: close && B('wf-unlock', T('Reopen period'), { class: 'small', id: period.id }),
    })),
  )
  return folds(
    fold(
      T('Closed periods'),
      [periods.length > 0 && entries, close && html`<div class="row">${B('wf-lock', T('Close period'), { icon: 'lock' })}</div>`],
      {
        value: periods[0] ? span(ux, periods[0]) : '—',
      },
    ),
  )
}

/** From the day after the last closed one to the end of the last full month. */
function proposed({ D }: UxContext) {
  const to = add(`${today().slice(0, 7)}-01`, -1)
  const closed = D()
    .periodLocks.map(period => period.to)
    .toSorted()
    .at(-1)
  const from = closed ? add(closed, 1) : `${to.slice(0, 7)}-01`
  return from <= to ? { from, to } : { from, to: '' }
}

const warning = 'Records dated in a closed period cannot be changed until you reopen it with a reason.'

function closeForm(ux: UxContext): Markup {
  const { T } = ux
  const { from, to } = proposed(ux)
  return html`<form data-form="wf-lock">
    <p>${T(warning)}</p>
    ${grid(
      field(T('Start date'), 'from', { type: 'date', value: from, required: true, max: today() }),
      field(T('End date'), 'to', { type: 'date', value: to, required: true, max: today() }),
    )}
    ${field(T('Reason'), 'reason', { required: true })}
    ${buttons(submit(T('Close period')), B('close', T('Cancel')))}
  </form>`
}

function reopenForm(ux: UxContext, { id }: Modal): Markup {
  const { T, D } = ux
  const period = D().periodLocks.find(period => period.id === id)
  if (!period) return html`<p>${T('Closed period not found.')}</p>`
  return html`<form data-form="wf-unlock">
    <input type="hidden" name="id" value="${period.id}">
    <h2>${span(ux, period)}</h2>
    <p>${period.reason}</p>
    ${field(T('Reason'), 'reason', { required: true })}
    ${buttons(submit(T('Reopen period')), B('close', T('Cancel')))}
  </form>`
}

export const dialogs = {
  'wf-lock': { title: 'Close period', width: 'compact', first: '[name="reason"]', draw: closeForm },
  'wf-unlock': { title: 'Reopen period', width: 'compact', first: '[name="reason"]', draw: reopenForm },
} satisfies Dialogs

export const forms = {
  async 'wf-lock'(ux, { from, to, reason }) {
    await ux.mutate('period-lock', { from, to, reason })
    ux.close()
  },
  async 'wf-unlock'(ux, { id, reason }) {
    await ux.mutate('period-unlock', { id, reason })
    ux.close()
  },
} satisfies Forms

export const actions = {
  'wf-lock': { atOnce: true, do: ux => ux.open({ type: 'wf-lock' }) },
  // What it stood in the way of goes on after it.
  'wf-unlock': { atOnce: true, do: (ux, id) => ux.open({ type: 'wf-unlock', id }, { over: true }) },
} satisfies Actions
