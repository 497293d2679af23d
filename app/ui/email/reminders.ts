import { actions as buttons, B, check, type Column, empty, field, fold, grid, M, submit, table, twoLines } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import * as finance from '../../shared/finance.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import { dueReminders, isOwed } from '../../shared/reminders.ts'
import type { Action, Form, UxContext } from '../context.ts'
import { openReview } from './review.ts'

const MOST = 100

/** Invoices of which their clients can be reminded today. The oldest first. */
export function candidates({ D }: UxContext): VisibleDocument[] {
  const { documents, email } = D()
  if (!email) return []
  // Not everybody knows when reminders are due. The main side does, and says so.
  const isDue = email.reminders
    ? dueReminders(email)
    : (invoice: VisibleDocument) => (isOwed(invoice) && invoice.due < today() ? 0 : undefined)
  return documents.filter(document => isDue(document) !== undefined).toSorted((a, b) => a.due.localeCompare(b.due))
}

/** The tab of payment reminders. */
export function paymentReminders(ux: UxContext): Markup {
  const { T, D } = ux
  const reminders = D().email?.reminders
  const note = T(
    'Reminder candidates use configured day offsets. Each message must be previewed and approved. Paid, cancelled and fully credited invoices are excluded; payment changes cancel queued content.',
  )
  if (reminders && !reminders.enabled) {
    return html`${empty(T('Payment reminders'), note, B('x5-reminders-on', T('Enable reminder suggestions'), { class: 'primary' }))}${settings(ux)}`
  }
  const due = candidates(ux)
  if (!due.length) {
    return html`${empty(T('No reminders are due today'), T('Invoices that are due or overdue appear here.'))}${settings(ux)}`
  }
  return html`<form class="long" data-form="x5-reminders"><small>${note}</small>${list(ux, due)}${buttons(submit(T('Review due reminders')))}</form>
    ${settings(ux)}`
}

function list({ T, day }: UxContext, due: readonly VisibleDocument[]): Markup {
  const columns: Column[] = [
    { label: T('Document'), kind: 'date' },
    { label: T('Recipient') },
    { label: T('Due'), kind: 'date' },
    { label: T('Days late'), kind: 'number' },
    { label: T('Remaining balance'), kind: 'number' },
  ]
  return table(
    T('Payment reminders'),
    columns,
    due
      .slice(0, MOST)
      .map(document => [
        html`<strong>${document.number}</strong>`,
        [
          twoLines(document.client.name, document.client.email || T('No email in this document')),
          !document.client.email && B('x-correct-document', T('Correct wording / contacts'), { class: 'small', id: document.id }),
        ],
        day(document.due),
        finance.age(document, today()).days || '—',
        M(finance.balance(document)),
      ]),
  )
}

/** What is set once: how fast the queue goes, and when which clients are reminded. */
function settings({ T, D, allowed }: UxContext): Markup | false {
  const { email, clients } = D()
  if (!email?.reminders || !allowed('settings.manage')) return false
  const { intervalSeconds, reminders } = email
  const offsets = reminders.offsets.join(', ').replaceAll('-', '−')
  const seconds = { type: 'number', min: 15, max: 86_400, step: 1, required: true, value: intervalSeconds } as const
  return fold(
    T('Pace and reminder days'),
    html`<form class="stack" data-form="x5-settings">
      ${field(T('Seconds between messages'), 'intervalSeconds', seconds)}
      ${field(T('Reminder day offsets, comma separated'), 'offsets', { value: offsets, hint: T('Days after the due date. Days before it begin with a minus.') })}
      ${check(T('Enable reminder suggestions'), 'enabled', { checked: reminders.enabled })}
      ${
        clients.length > 0 &&
        html`<fieldset class="stack"><legend>${T('Disable reminders for these clients:')}</legend>
          ${grid(
            clients
              .toSorted((a, b) => a.name.localeCompare(b.name))
              .map(({ id, name }) => check(name, `client-${id}`, { checked: reminders.disabledClients.includes(id) })),
          )}</fieldset>`
      }
      ${buttons(submit(T('Save'), { class: '' }))}
    </form>`,
    { value: offsets },
  )
}

export const review: Form = {
  draft: false,
  send: ux =>
    openReview(ux, {
      ids: candidates(ux)
        .slice(0, MOST)
        .map(({ id }) => id),
      kind: 'reminder',
    }),
}

export const switchOn: Action['do'] = async ux => ux.receive(await ux.call('email-settings-save', { enabled: true }))

export const form: Form['send'] = async (ux, { intervalSeconds, offsets, ...values }) => {
  const disabledClients = Object.keys(values).flatMap(name => (name.startsWith('client-') ? [name.slice('client-'.length)] : []))
  ux.receive(await ux.call('email-settings-save', { intervalSeconds, offsets, enabled: 'enabled' in values, disabledClients }))
  ux.notify(ux.T('Preferences saved'))
}
