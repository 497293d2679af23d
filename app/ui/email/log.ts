import { B, type Column, empty, fold, pill, type Row, table, timeline, type Tone, twoLines } from '../../shared/builders.ts'
import { now } from '../../shared/business-date.ts'
import { awaitedGmail, droppedMessages, providerProblem } from '../../shared/email.ts'
import { labels, message as worded } from '../../shared/error-messages.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { EmailMessage, ProviderError } from '../../shared/records.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { List, UxContext } from '../context.ts'
import { unsent } from './choose.ts'
import { when } from './times.ts'

type Shown = readonly [label: Text, tone: Tone]

const STATUS: { readonly [S in EmailMessage['status']]?: Shown } = {
  uncertain: ['Check with provider', 'red'],
  failed: ['Refused', 'amber'],
  sending: ['Sending', 'blue'],
  'retry-scheduled': ['Queued', 'blue'],
  cancelled: ['Cancelled @action', 'neutral'],
}

function status({ status, notBefore, acceptedAt, resolvedAt, delivery }: EmailMessage): Shown {
  if (status === 'queued') return [Date.parse(notBefore) > now().getTime() ? 'Scheduled' : 'Queued', 'blue']
  if (status !== 'accepted') return STATUS[status] ?? ['Unknown', 'neutral']
  if (!acceptedAt && resolvedAt) return ['User confirmed acceptance', 'green']
  if (!delivery) return ['Acceptance recorded · provider unknown', 'green']
  return [delivery.provider === 'gmail' ? 'Accepted by Gmail' : 'Accepted by SMTP', 'green']
}

const NOT_SENT: Shown = ['Not sent', 'amber']

/** What needs somebody stands first, then what waits, then what is over. */
const RANK: Record<EmailMessage['status'], number> = {
  uncertain: 0,
  failed: 1,
  sending: 2,
  queued: 3,
  'retry-scheduled': 3,
  accepted: 4,
  cancelled: 4,
}
/** Of what was approved, and dropped because something had changed. */
const DROPPED = 1

/** When it will go out, or when something happened to it last. */
const timeOf = ({ status, notBefore, log }: EmailMessage) => (status === 'queued' ? notBefore : (log.at(-1)?.at ?? notBefore))

function rows({ D }: UxContext, found: (text: string) => boolean): EmailMessage[] {
  const { email, documents } = D()
  const known = new Map(documents.map(document => [document.id, document]))
  const dropped = new Set(droppedMessages(D()))
  const rank = (message: EmailMessage) => (dropped.has(message) ? DROPPED : RANK[message.status])
  return (email?.messages ?? [])
    .filter(({ documentId, recipient, subject }) => {
      const document = known.get(documentId)
      return found(`${document?.number ?? ''} ${document?.client.name ?? ''} ${recipient} ${subject}`)
    })
    .toSorted((a, b) => rank(a) - rank(b) || (rank(a) === 3 ? 1 : -1) * timeOf(a).localeCompare(timeOf(b)))
}

/** Gmail says what to do in words of its own. */
const problem = ({ T, locale }: UxContext, error: ProviderError) =>
  Object.hasOwn(labels, error.code) ? worded({ code: error.code }, locale()) : T(providerProblem(error))

function history(ux: UxContext, message: EmailMessage, isDropped: boolean): Markup {
  const { T } = ux
  const { status: state, log, providerError, messageId } = message
  const [label, tone] = isDropped ? NOT_SENT : status(message)
  // Whoever waits for it to go out must see why it won't.
  const email = awaitedGmail(message, ux.state)
  const reason = state === 'cancelled' ? T(log.at(-1)?.event as Text) : email && T('Waiting for the Gmail account {email}', { email })
  const head = [pill(T(label), tone), html` <small>${when(ux, timeOf(message))}${reason && ` · ${reason}`}</small>`]
  const events = log.map(({ at, event }) => [when(ux, at), T(event as Text)] as const)
  return fold(
    head,
    html`${providerError && state === 'failed' && html`<p>${problem(ux, providerError)}</p>`}
      ${timeline(events)}
      ${messageId && html`<small>Message-ID ${messageId}</small>`}`,
    { open: isDropped || state === 'uncertain' || state === 'failed' },
  )
}

function buttons({ T, allowed }: UxContext, { id, status, safeRetry }: EmailMessage, isDropped: boolean) {
  if (!allowed('invoices.edit')) return false
  const one = { class: 'small', id }
  return [
    status === 'uncertain' && B('x5-resolve', T('Record provider outcome'), one),
    status === 'failed' && safeRetry && B('x5-retry', T('Retry'), one),
    isDropped && B('x5-again', T('Review and send'), one),
    (isDropped || ['queued', 'retry-scheduled', 'failed'].includes(status)) && B('x5-cancel', T('Cancel'), one),
  ]
}

function draw(ux: UxContext, messages: readonly EmailMessage[]): Markup {
  const { T, D } = ux
  if (!D().email?.messages.length) {
    const start = unsent(ux).length > 0 && ux.allowed('invoices.edit') && B('x5-tab', T('Choose documents'), { id: 'choose' })
    return empty(T('No messages queued.'), T('Choose documents, check every recipient and confirm.'), start)
  }
  if (!messages.length) return empty(T('No messages match this search'), '')
  const known = new Map(D().documents.map(document => [document.id, document]))
  const columns: Column[] = [{ label: T('Document') }, { label: T('Recipient') }, { label: T('Status') }, { label: '', kind: 'buttons' }]
  const dropped = new Set(droppedMessages(D()))
  const row = (message: EmailMessage): Row => {
    const isDropped = dropped.has(message)
    const document = known.get(message.documentId)
    return [
      twoLines(document?.number ?? '—', document?.client.name),
      twoLines(message.recipient, message.subject),
      history(ux, message, isDropped),
      buttons(ux, message, isDropped),
    ]
  }
  return table(T('Message log'), columns, messages.map(row))
}

export const log: List<EmailMessage> = { rows, draw }

/** How each message stood when the page was drawn last. */
let known = new Map<string, EmailMessage['status']>()
const OUTCOMES: readonly EmailMessage['status'][] = ['accepted', 'failed', 'uncertain']

/** Tells what has become of a message that was on its way: those who hear the page don't see its mark change. */
export function tellOutcomes({ D, T, say }: UxContext) {
  const messages = D().email?.messages ?? []
  const news = messages.filter(({ id, status }) => known.has(id) && known.get(id) !== status && OUTCOMES.includes(status))
  known = new Map(messages.map(({ id, status }) => [id, status]))
  if (news.length > 0) say(news.map(message => `${message.recipient}: ${T(status(message)[0])}`).join('. '))
}

export const forget = () => known.clear()
