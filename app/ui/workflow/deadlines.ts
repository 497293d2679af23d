// Dates that the business must not miss, such as those of tax returns.
import { actions as buttons, area, B, empty, field, grid, items, pill, submit } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { TaxReminder } from '../../shared/records.ts'
import { taxBill } from '../common/tax-bill.ts'
import type { Actions, Dialogs, Forms, Modal, UxContext } from '../context.ts'

const order = (a: TaxReminder, b: TaxReminder) => Number(a.done) - Number(b.done) || (a.due < b.due ? -1 : 1)

function deadlines(ux: UxContext): Markup {
  const { T, day, D } = ux
  const all = D().taxReminders.toSorted(order)
  const bill = taxBill(ux)
  const details = ({ due, notes }: Pick<TaxReminder, 'due' | 'notes'>) => [day(due), notes].filter(Boolean).join(' · ')
  const state = ({ done, due }: Pick<TaxReminder, 'done' | 'due'>) =>
    done ? pill(T('Done'), 'green') : due < today() && pill(T('Overdue'), 'red')
  if (all.length === 0 && !bill) {
    return empty(
      T('No deadlines yet'),
      T('Add dates you must not miss, such as tax return deadlines.'),
      B('wf-deadline', T('Add deadline'), { class: 'primary', icon: 'add' }),
    )
  }
  return html`${items([
    ...(bill
      ? [
          {
            main: [bill.title, ' ', state({ ...bill, done: false })],
            details: details(bill),
            end: B('wf-tax-done', T('Done'), { class: 'small' }),
          },
        ]
      : []),
    ...all.map(reminder => ({
      main: [reminder.title, ' ', state(reminder)],
      details: details(reminder),
      end: [
        B('wf-deadline-done', T(reminder.done ? 'Reopen' : 'Done'), { class: 'small', id: reminder.id }),
        B('wf-deadline', T('Edit'), { class: 'small', id: reminder.id }),
      ],
    })),
  ])}${buttons(B('wf-deadline', T('Add deadline'), { class: 'primary', icon: 'add' }), B('close', T('Close')))}`
}

function deadlineForm({ T, D }: UxContext, { id }: Modal): Markup {
  const reminder = D().taxReminders.find(reminder => reminder.id === id)
  return html`<form data-form="wf-deadline">
    <input type="hidden" name="id" value="${reminder?.id}">
    ${grid(field(T('Title'), 'title', { value: reminder?.title, required: true, maxlength: 200, wide: true }), field(T('Due date @work'), 'due', { type: 'date', value: reminder?.due, required: true }))}
    ${area(T('Notes'), 'notes', { value: reminder?.notes, maxlength: 1000, rows: 2 })}
    ${buttons(submit(T('Save')), B('close', T('Cancel')))}
  </form>`
}

export const dialogs = {
  // Otherwise a second Enter would tick one off.
  'wf-deadlines': { title: 'Deadlines', first: '.btn.primary', draw: deadlines },
  'wf-deadline': { title: 'Deadline', first: '[name="title"]', draw: deadlineForm },
} satisfies Dialogs

export const forms = {
  async 'wf-deadline'(ux, values) {
    await ux.mutate('tax-reminder', values)
    ux.close()
  },
} satisfies Forms

export const actions = {
  'wf-deadlines': { atOnce: true, do: ux => ux.open({ type: 'wf-deadlines' }) },
  'wf-deadline': { atOnce: true, do: (ux, id) => ux.open({ type: 'wf-deadline', ...(id && { id }) }, { over: true }) },
  async 'wf-deadline-done'(ux, id) {
    const reminder = ux.D().taxReminders.find(reminder => reminder.id === id)
    await ux.mutate('tax-reminder-done', { id, done: !reminder?.done })
    ux.refreshModal({}, 'wf-deadlines')
  },
  async 'wf-tax-done'(ux) {
    const bill = taxBill(ux)
    if (!bill) return
    const { data } = await ux.mutate('tax-reminder', bill)
    await ux.mutate('tax-reminder-done', { id: data.taxReminders.at(-1)?.id, done: true })
    ux.refreshModal({}, 'wf-deadlines')
  },
} satisfies Actions
