import { actions, B, facts, submit } from '../../shared/builders.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import type { EmailMessage } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Dialog, Form, Modal, UxContext } from '../context.ts'
import { when } from './times.ts'

const OUTCOMES = [
  ['accepted', 'The provider accepted it'],
  ['rejected', 'The provider rejected it'],
  ['not-sent', 'It was never sent'],
] as const satisfies (readonly [string, Text])[]

const messageOf = ({ D }: UxContext, { id }: Modal): EmailMessage | undefined => D().email?.messages.find(message => message.id === id)

/** What somebody needs to find the message at the provider, and what they found there. */
function draw(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const message = messageOf(ux, modal)
  if (message?.status !== 'uncertain') return html`<p>${T('You no longer need to say what happened to this email.')}</p>`
  const { recipient, subject, messageId, log } = message
  const attempt = log.findLast(({ event }) => event === 'Sending started') ?? log.at(-1)
  return html`<form data-form="x5-record-outcome">
    <p>${T('Look for this email in your Sent folder. It is not sent again until you answer here.')}</p>
    ${facts([
      [T('Recipient'), recipient],
      [T('Subject'), subject],
      [T('Time'), attempt ? when(ux, attempt.at) : '—'],
      ['Message-ID', messageId ?? '—'],
    ])}
    <fieldset class="stack"><legend>${T('What did you find?')}</legend>
      ${OUTCOMES.map(
        ([value, label]) =>
          html`<label class="check"><input${attributes({ type: 'radio', name: 'outcome', value, required: true })}><span>${T(label)}</span></label>`,
      )}</fieldset>
    ${actions(submit(T('I checked with the provider')), B('close', T('Cancel')))}
  </form>`
}

export const dialog: Dialog = {
  title(ux, modal) {
    const documentId = messageOf(ux, modal)?.documentId
    const number = ux.D().documents.find(({ id }) => id === documentId)?.number
    return [ux.T('Record provider outcome'), number].filter(Boolean).join(' · ')
  },
  width: 'compact',
  draw,
}

export const form: Form = {
  draft: false,
  async send(ux, { outcome = '' }) {
    const id = ux.modal?.id
    if (!id || !outcome) throw refusal('Confirm that you checked the provider.')
    ux.receive(await ux.call('email-queue-action', { action: 'resolve', id, outcome, confirm: true }))
    ux.close()
  },
}
