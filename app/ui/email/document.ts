// What can be done by e-mail with one invoice or quotation, from its own view.
import { actions as buttons, B, check, field, notice, submit } from '../../shared/builders.ts'
import { dayOf, instant, localInput, now, timezone } from '../../shared/business-date.ts'
import { canSend } from '../../shared/email.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { mode } from '../../shared/presentation.ts'
import type { EmailSchedule } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Dialogs, Forms, InDocument, Modal, UxContext } from '../context.ts'
import { openReview } from './review.ts'

const find = ({ D }: UxContext, { id }: Modal) => D().documents.find(document => document.id === id)

const STATES: Record<EmailSchedule['status'], Text> = {
  pending: 'Scheduled',
  sending: 'Sending',
  sent: 'Sent',
  failed: 'Refused',
  uncertain: 'Check with provider',
  cancelled: 'Cancelled @action',
  'needs-review': 'Needs review',
}
const CANCELLABLE: ReadonlySet<EmailSchedule['status']> = new Set(['pending', 'failed', 'needs-review'])

function schedule({ T, dayAndTime, allowed }: UxContext, { id, emailSchedule }: VisibleDocument) {
  if (!emailSchedule) return false
  const { status, when, error } = emailSchedule
  const text = html`${T('Email: ')}${T(STATES[status])} · ${dayAndTime(when)} · ${timezone}${error && html`<small>${T(error as Text)}</small>`}`
  const cancel = allowed('invoices.edit') && CANCELLABLE.has(status) && B('x-schedule-cancel', T('Cancel schedule'), { class: 'small', id })
  return notice(text, { buttons: cancel })
}

export function inDocument(ux: UxContext, document: VisibleDocument): InDocument {
  const { T, day, allowed, state } = ux
  const { id, issued, archived, deletedAt, sentAt, sentProvider } = document
  const isLive = !archived && !deletedAt && !state.businessLifecycle.archived
  const accepted = sentProvider === 'gmail' ? 'Email accepted by Gmail' : 'Email accepted by SMTP'
  return {
    beside: [schedule(ux, document), sentAt && html`<small>${T(accepted)}: ${day(dayOf(sentAt))}. ${T('Delivery not confirmed.')}</small>`],
    buttons: isLive && B('email-options', T('Email @button'), { id }),
    others: issued && isLive && allowed('invoices.edit') && B('x-schedule', T('Schedule email'), { id }),
  }
}

/** An issued document goes where it says, a draft to where its client is reached today. */
const recipient = ({ D }: UxContext, { issued, clientId, client }: VisibleDocument) =>
  (issued ? undefined : D().clients.find(({ id }) => id === clientId)?.email) ?? client.email

/** Whom it goes to. Where no address is known, the button leads to where one is entered. */
function addressee(ux: UxContext, document: VisibleDocument): Markup {
  const { T, allowed } = ux
  const address = recipient(ux, document)
  const { id, issued, clientId } = document
  const enter = issued
    ? allowed('invoices.edit') && B('email-correct', T('Correct wording / contacts'), { class: 'small', id })
    : allowed('clients.edit') && clientId && B('email-client', T('Edit client'), { class: 'small', id: clientId })
  return html`<div class="row"><p>${T('Recipient')}: <strong>${address || T('No email in this document')}</strong></p>${!address && enter}</div>`
}

/** The two ways in which a document can go: through the user's own mail program, or from here. */
function options(ux: UxContext, modal: Modal): Markup {
  const { T, D, state, allowed } = ux
  const document = find(ux, modal)
  if (!document) return html`<p>${T('Document not found.')}</p>`
  const { id, issued, manualSentAt } = document
  const { provider, sender } = state.emailDelivery ?? {}
  const isReady = canSend(state)
  const toFull = allowed('settings.manage') && B('email-full', T('Switch to “{mode}”', { mode: T('Full') }), { class: 'small' })
  return html`${addressee(ux, document)}
    ${
      mode(D()) === 'simple'
        ? html`<div class="row"><small>${T('Advanced mode adds direct email sending.')}</small>${toFull}</div>`
        : html`<section class="stack tight"><h3>${T('Review direct email sending')}</h3>
            <p>${isReady ? `${provider === 'gmail' ? 'Gmail' : 'SMTP'} · ${sender}` : T('Email setup required')}</p>
            <small>${T('Uses your configured email account and attaches the PDF. Check the recipient.')}</small>
            ${
              isReady
                ? issued && allowed('invoices.edit') && B('email-send', T('Preview'), { class: 'primary', id })
                : allowed('settings.manage') && B('x5-mail-setup', T('Set up email'), { class: 'primary' })
            }</section>`
    }
    <section class="stack tight"><h3>${T('Use my email app')}</h3>
      <small>${T('Saves PDF and opens an email draft. You must attach the saved PDF before sending.')}</small>
      <div class="row">${B('email-draft', T('Save PDF & open email'), { id })}${modal['drafted'] === true && issued && !manualSentAt && allowed('invoices.edit') && B('x-mark-sent', T('Mark as sent manually'), { id })}</div></section>`
}

const TOMORROW = 86_400_000

function scheduling(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const document = find(ux, modal)
  if (!document?.issued || document.archived) return html`<p>${T('Document not found.')}</p>`
  const time = localInput(now().getTime() + TOMORROW)
  return html`<form data-form="x-schedule">
    ${addressee(ux, document)}
    ${field(T('Send date and time · London'), 'when', { type: 'datetime-local', value: time, required: true })}
    ${check(T('I authorise this invoice to be emailed to the recipient at that time.'), 'confirm', { required: true })}
    <small>${T('The confirmed message is queued and paused. Resume in Email centre. Times use Europe/London. The app must stay running, unlocked and online; missed sends wait until it is ready.')}</small>
    ${buttons(submit(T('Save')), B('close', T('Cancel')))}
  </form>`
}

export const actions = {
  'x5-document': { atOnce: true, do: (ux, id) => ux.open({ type: 'document', id }, { over: true }) },
  'email-options': { atOnce: true, do: (ux, id) => ux.open({ type: 'email', id }, { over: true }) },
  'email-correct': {
    atOnce: true,
    do(ux, id) {
      // The corrected document comes in place of the one that this was opened from.
      ux.close()
      ux.open({ type: 'x-correct-document', id })
    },
  },
  async 'email-full'(ux) {
    await ux.mutate('workspace-mode', { mode: 'full' })
    ux.refreshModal({}, 'email')
  },
  'email-client': { atOnce: true, do: (ux, id) => ux.open({ type: 'client', id }, { over: true }) },
  'email-send': (ux, id) => openReview(ux, { ids: [id], kind: 'document' }),
  /** The ticked documents of a list. */
  'x5-selected': (ux, list) => openReview(ux, { ids: ux.ticked(list), kind: 'document' }),
  async 'email-draft'(ux, id) {
    const { T, call, notify } = ux
    if (!(await call('email-draft-open', id))) return
    notify(T('Email draft opened. Attach the PDF you saved.'))
    // What the other program does with it, this one never hears.
    ux.refreshModal({ drafted: true }, 'email')
  },
  'x-schedule': { atOnce: true, do: (ux, id) => ux.open({ type: 'x-schedule', id }, { over: true }) },
  async 'x-schedule-cancel'(ux, id) {
    await ux.mutate('schedule-cancel', { id })
    if (ux.modal?.type === 'document') ux.close()
    // It stood in the way of a correction, which goes on.
    else ux.refreshModal({})
  },
} satisfies Actions

export const dialogs = {
  email: { title: 'Email this document', width: 'compact', first: '.primary, [data-action="email-draft"]', draw: options },
  'x-schedule': { title: 'Schedule email', width: 'compact', draw: scheduling },
} satisfies Dialogs

export const forms = {
  'x-schedule': {
    draft: false,
    send(ux, { when = '' }) {
      const id = ux.modal?.id
      if (!id) throw refusal('Document not found.')
      const time = instant(when)
      if (Date.parse(time) <= now().getTime()) throw refusal('Choose a future send time.')
      return openReview(ux, { ids: [id], kind: 'document', when: time, scheduled: true })
    },
  },
} satisfies Forms
