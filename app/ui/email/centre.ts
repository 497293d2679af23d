// The e-mail centre: what has gone out, what waits, and what could go.
import { B, fold, notice, tabs, twoLines } from '../../shared/builders.ts'
import { canSend, droppedMessages, waits } from '../../shared/email.ts'
import { now } from '../../shared/business-date.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import type { Instant } from '../../shared/records.ts'
import type { Text } from '../../shared/texts/index.ts'
import { isHeldUp } from '../cloud/sync.ts'
import { cloudOffered } from '../common/cloud-offered.ts'
import { allowInternet } from '../common/internet.ts'
import type { Actions, Dialogs, Forms, Lists, Pages, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'
import * as choose from './choose.ts'
import * as documents from './document.ts'
import { forget as forgetOutcomes, log, tellOutcomes } from './log.ts'
import * as reminders from './reminders.ts'
import * as resolve from './resolve.ts'
import * as review from './review.ts'
import * as suppression from './suppression.ts'
import * as templates from './templates.ts'
import { when } from './times.ts'

export { inDocument } from './document.ts'

const TABS = {
  log: 'Message log',
  choose: 'Choose documents',
  reminders: 'Payment reminders',
  templates: 'Email templates',
  suppression: 'Bounces & suppression',
} as const satisfies Record<string, Text>
type Tab = keyof typeof TABS

let open: Tab = 'log'

function centre(ux: UxContext): Markup {
  const { T, head, allowed } = ux
  const [edit, manage] = [allowed('invoices.edit'), allowed('settings.manage')]
  const offered: readonly (readonly [tab: Tab, count?: number])[] = [
    ['log'],
    ...(edit
      ? ([
          ['choose', choose.unsent(ux).length],
          ['reminders', reminders.candidates(ux).length],
        ] as const)
      : []),
    ...(manage ? ([['templates'], ['suppression']] as const) : []),
  ]
  if (!offered.some(([tab]) => tab === open)) open = 'log'
  return html`${head(
    T('Email centre'),
    T('Preview → queue → send one at a time. Accepted is not delivered.'),
    manage && canSend(ux.state) && B('x5-mail-setup', T('Set up email')),
  )}
    ${(edit || manage) && state(ux)}${edit && dropped(ux)}
    ${tabs(
      'x5-tab',
      offered.map(([tab, count]) => [tab, count ? `${T(TABS[tab])} · ${count > 99 ? '99+' : count}` : T(TABS[tab])]),
      open,
    )}
    ${DRAW[open](ux)}
    ${footer(ux)}`
}

const DRAW: Record<Tab, (ux: UxContext) => Markup> = {
  log: messages,
  choose: choose.chooseDocuments,
  reminders: reminders.paymentReminders,
  templates: templates.emailTemplates,
  suppression: suppression.suppressionList,
}

const waiting = ({ D }: UxContext) => D().email?.messages.filter(waits).length ?? 0

/** Messages keep their distance: whoever sees one wait while the queue runs is told until when. */
function nextTime({ D }: UxContext): Instant | undefined {
  const { paused = true, lastAttemptAt, intervalSeconds = 0, messages = [] } = D().email ?? {}
  const time = now().getTime()
  const next = Date.parse(lastAttemptAt ?? '') + intervalSeconds * 1000
  const isWaiting = messages.some(message => waits(message) && Date.parse(message.notBefore) <= time)
  return !paused && isWaiting && next > time ? new Date(next).toISOString() : undefined
}

/** Whether mail goes out, and the one step that is missing. */
function state(ux: UxContext): Markup {
  const { T, D, allowed, state } = ux
  const { preferences, email } = D()
  const count = waiting(ux)
  const title = (text: Text) => (count ? `${T(text)} · ${count}` : T(text))
  if (!canSend(state)) {
    const start = allowed('settings.manage') && B('x5-mail-setup', T('Set up email'), { class: 'primary' })
    return notice(html`<strong>${T('Email setup required')}</strong>`, { warm: true, buttons: start })
  }
  if (preferences.offline) {
    const text = twoLines(T('Offline mode pauses email'), count > 0 && title('Queue paused'))
    return notice(text, { warm: count > 0, buttons: allowInternet(ux) })
  }
  const next = nextTime(ux)
  const ready = next ? T('Next message at {time}', { time: when(ux, next) }) : T('Ready for approved messages at their scheduled time')
  const isWaiting = cloudOffered(state) && isHeldUp(ux)
  const stands = isWaiting ? T('Emails wait until the cloud records are up to date') : ready
  const details = [stands, state.emailDelivery?.sender].filter(Boolean).join(' · ')
  if (!email?.paused) {
    return notice(twoLines(title('Queue running'), details), {
      warm: isWaiting && count > 0,
      buttons: allowed('invoices.edit') && B('x5-pause', T('Pause queue'), { id: 'pause' }),
    })
  }
  const primary = count > 0 && open === 'log'
  const resume = allowed('invoices.edit') && B('x5-pause', T('Resume queue'), { id: 'resume', class: primary ? 'primary' : undefined })
  return notice(twoLines(title('Queue paused'), details), { warm: count > 0, buttons: resume })
}

/** Who approved them believes that they are on their way. */
function dropped({ T, D }: UxContext) {
  const all = droppedMessages(D())
  if (!all.length) return false
  const reason = all[0]?.log.at(-1)?.event as Text
  const text = twoLines(T('Approved, but not sent: {count}', { count: all.length }), T(reason))
  return notice(text, { warm: true, buttons: B('x5-again', T('Review and send'), { class: D().email?.paused ? undefined : 'primary' }) })
}

/** Reviews what was dropped as it would go out now: one message, or all of the kind that comes first. */
async function sendAgain(ux: UxContext, id: string) {
  const all = droppedMessages(ux.D())
  const first = all.find(message => message.id === id) ?? all[0]
  if (!first) return
  const { kind } = first
  const chosen = id ? [first] : all.filter(message => message.kind === kind).slice(0, choose.MOST)
  await review.openReview(ux, { ids: chosen.map(({ documentId }) => documentId), kind })
}

function messages(ux: UxContext): Markup {
  const { T, D, search, list } = ux
  const many = (D().email?.messages.length ?? 0) > 10
  return html`${
    many &&
    html`<div class="row"><input${attributes({ placeholder: T('Search messages'), 'aria-label': T('Search messages'), ...search('email-log') })}></div>`
  }${list('email-log')}`
}

/** What is good to know, and needed rarely. */
function footer({ T, D, allowed }: UxContext): Markup {
  return fold(T('Email readiness'), [
    html`<p>${T('Internet, an unlocked permitted account and a connected email provider are required. Full exit pauses sending. Unknown outcomes never auto-retry.')}</p>`,
    html`<p>${T('Times use Europe/London. A missed send waits for the next unlocked, online session. Check queued messages before resuming. An email already submitted cannot be recalled.')}</p>`,
    allowed('settings.manage') && D().smtp.host && B('x5-disconnect', T('Disconnect SMTP'), { class: 'danger' }),
  ])
}

const queue = async (ux: UxContext, input: { action: string; id?: string }) => ux.receive(await ux.call('email-queue-action', input))

async function queueReviewed(ux: UxContext, trigger: HTMLElement) {
  await review.confirm(ux, trigger)
  // There the queue is started, and seen at work.
  open = 'log'
  choose.forget()
  ux.navigate('email')
  ux.notify(ux.T('Queued. Resume the queue in Email centre.'))
}

export const pages = {
  email: { label: 'Email centre', right: 'invoices.view', draw: centre },
} satisfies Pages

export const lists = { 'email-log': log, 'email-documents': choose.documents } as Lists

export const actions = {
  'x5-tab': {
    leaves: 'page',
    atOnce: true,
    do(ux, id) {
      open = id as Tab
      ux.paint()
    },
  },
  'x5-remind': {
    leaves: 'page',
    atOnce: true,
    do(ux) {
      open = 'reminders'
      ux.navigate('email')
    },
  },
  'x5-pause': (ux, action) => queue(ux, { action }),
  'x5-cancel': (ux, id) => queue(ux, { action: 'cancel', id }),
  async 'x5-retry'(ux, id) {
    const message = ux.D().email?.messages.find(message => message.id === id)
    try {
      await queue(ux, { action: 'retry', id })
    } catch (error) {
      if (!message) throw error
      // The document or the account has changed since. What would go out now is reviewed again, or the reason is told why nothing can.
      await review.openReview(ux, { ids: [message.documentId], kind: message.kind, offset: message.offset ?? null })
    }
  },
  'x5-again': sendAgain,
  'x5-resolve': { atOnce: true, do: (ux, id) => ux.open({ type: 'x5-resolve', id }) },
  async 'x5-disconnect'(ux) {
    const { T, call, receive } = ux
    if (await confirm(T('Disconnect this account? The queue pauses, and the saved password is deleted.'))) {
      receive(await call('smtp-disconnect', { confirm: true }))
    }
  },
  'x5-confirm': (ux, _id, trigger) => queueReviewed(ux, trigger),
  'x5-reminders-on': reminders.switchOn,
  'x5-template-kind': templates.choose,
  'x5-template-try': templates.tryOut,
  'x5-unsuppress': suppression.remove,
  ...documents.actions,
} satisfies Actions

export const dialogs = {
  'x5-preview': review.dialog,
  'x5-resolve': resolve.dialog,
  ...documents.dialogs,
} satisfies Dialogs

export const forms = {
  'x5-preview': choose.form,
  'x5-reminders': reminders.review,
  'x5-review-subject': {
    ...review.form,
    // Enter in the tick box is meant for the button that it belongs to.
    send: (ux, values, form) => (review.isAtBox(form) ? queueReviewed(ux, form) : review.form.send(ux, values, form)),
  },
  'x5-record-outcome': resolve.form,
  'x5-settings': reminders.form,
  'x5-template': templates.form,
  'x5-suppress': suppression.form,
  ...documents.forms,
} satisfies Forms

export const painted = tellOutcomes

export function reset() {
  open = 'log'
  forgetOutcomes()
  choose.forget()
  templates.forget()
}
