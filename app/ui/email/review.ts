import { actions, asides, B, check, type Column, field, fold, M, notice, pill, submit, table, twoLines } from '../../shared/builders.ts'
import { canSend, type EmailPreview, type EmailPreviewInput } from '../../shared/email.ts'
import { message } from '../../shared/error-messages.ts'
import { attributes, type Content, html, type Markup } from '../../shared/markup.ts'
import { refusal } from '../../shared/refusal.ts'
import type { Dialog, Form, FormValues, Modal, UxContext } from '../context.ts'
import { when } from './times.ts'

interface Review extends Modal {
  input: EmailPreviewInput
  preview: EmailPreview
}

async function ask(ux: UxContext, input: EmailPreviewInput): Promise<Review> {
  const scope = ux.currentAccessScope()
  const preview = await ux.call('email-queue-preview', input)
  if (ux.currentAccessScope() !== scope) throw refusal('Email session changed. Review the message again.')
  return { type: 'x5-preview', input, preview }
}

/** Shows what would go out, before anything does. Without an account the first step is to have one. */
export async function openReview(ux: UxContext, input: EmailPreviewInput): Promise<void> {
  if (canSend(ux.state)) ux.open(await ask(ux, input))
  else if (ux.allowed('settings.manage')) ux.open({ type: 'x5-mail-setup' })
  else throw refusal('Connect Gmail or save SMTP settings first.')
}

/** More reasons than that would push the recipients out of sight. */
const FEW = 3

/** What can't go out, and why. */
function leftOut({ T, locale }: UxContext, { items, excluded }: EmailPreview): Content {
  const all = excluded.map(({ id, number, client, reason }) =>
    notice(twoLines([number, client].filter(Boolean).join(' · '), message(reason, locale())), {
      warm: true,
      buttons: B('x5-document', T('Open'), { class: 'small', id }),
    }),
  )
  return items.length > 0 && all.length > FEW ? fold(pill(T('Left out: {count}', { count: all.length }), 'amber'), all) : all
}

function draw(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const { preview } = modal as Review
  const { items, delivery, when: time } = preview
  if (items.length === 0) {
    return html`<form data-form="x5-review-subject">
      <p>${T('No selected document can be emailed. Review the reasons.')}</p>${leftOut(ux, preview)}
      ${actions(submit(T('Update preview')), B('close', T('Cancel')))}
    </form>`
  }
  const columns: Column[] = [{ label: T('Recipient') }, { label: T('Subject') }, { label: T('Amount'), kind: 'number' }]
  const rows = items.map(({ id, number, client, recipient, subject, text, attachment, total, balance, sentBefore }, i) => [
    [
      twoLines(recipient, `${number} · ${client}`),
      // Nothing forbids to send an invoice twice, but nobody should do so without knowing.
      sentBefore && pill(T('Sent before'), 'amber'),
    ],
    html`<input${attributes({ name: `subject-${id}`, value: subject, maxlength: 500, 'aria-label': `${T('Subject')} ${number}` })}>
      ${fold(T('Message'), html`<p class="plain-text">${text}</p>`, { open: i === 0, value: attachment })}`,
    html`<strong>${M(preview.kind === 'reminder' ? balance : total)}</strong>`,
  ])
  return html`<form data-form="x5-review-subject">
    <div class="row">
      <p>${T('Send through')} <strong>${delivery.provider === 'gmail' ? 'Gmail' : 'SMTP'}</strong> · ${T('From @sender')} <strong>${delivery.sender}</strong>
        ${time && html` · ${T('Send no earlier than')} <strong>${when(ux, time)}</strong>`}</p>
      ${items.length > 1 && asides(fold(T('One subject for all messages'), field(T('Subject'), 'all', { maxlength: 500 })))}
    </div>
    ${leftOut(ux, preview)}
    ${table(T('Review every recipient'), columns, rows)}
    <small>${T('Confirming pauses the queue, including new messages. Resume in Email centre. A message already submitted may finish. Unknown results never auto-retry.')}</small>
    ${actions(
      check(T('I checked every recipient'), 'checked'),
      B('x5-confirm', T('Confirm and queue'), { class: 'primary' }),
      submit(T('Update preview'), { class: '' }),
      B('close', T('Cancel')),
      html`<small role="status" hidden>${T('Review the message again.')}</small>`,
    )}
  </form>`
}

/** Whoever types a subject hasn't seen the message with it yet. */
function changed(_ux: UxContext, { form, name }: { form: HTMLFormElement | null; name: string }) {
  if (name === 'checked' || !form) return
  const confirm = form.querySelector<HTMLButtonElement>('[data-action="x5-confirm"]')
  if (!confirm || confirm.disabled) return
  confirm.disabled = true
  confirm.classList.remove('primary')
  form.querySelector('[type="submit"]')?.classList.add('primary')
  form.querySelector('.actions [role="status"]')?.removeAttribute('hidden')
}

/** The subject that was typed for one message goes before the one for all. An empty one is the template's. */
function subjects({ items }: EmailPreview, values: FormValues) {
  const all = values['all'] ?? ''
  return Object.fromEntries(
    items.map(({ id, subject }) => {
      const own = values[`subject-${id}`] ?? ''
      return [id, own === subject && all.trim() ? all : own]
    }),
  )
}

export const form: Form = {
  async send(ux, values) {
    const { input, preview } = ux.modal as Review
    const next = await ask(ux, { ...input, subjects: subjects(preview, values) })
    ux.refreshModal({ ...next }, 'x5-preview')
  },
  input: changed,
}

const boxOf = (form: HTMLFormElement | null) => form?.querySelector<HTMLInputElement>('[name="checked"]')

/** Whether somebody is at the tick box, and nothing was typed since the messages were shown. */
export const isAtBox = (form: HTMLFormElement) =>
  boxOf(form) === document.activeElement && form.querySelector('[data-action="x5-confirm"]:enabled') !== null

/** Queues what was reviewed. */
export async function confirm(ux: UxContext, trigger: HTMLElement): Promise<void> {
  const { input, preview } = ux.modal as Review
  const box = boxOf(trigger.closest('form'))
  if (!box?.checked) {
    box?.focus()
    throw refusal('Confirm every recipient before queuing.')
  }
  const [item] = preview.items
  if (preview.scheduled && item) {
    const subjectOverride = input.subjects?.[item.id] ?? ''
    await ux.mutate('schedule', { id: item.id, when: preview.when, confirm: true, previewHash: preview.hash, subjectOverride })
  } else {
    ux.receive(await ux.call('email-queue-confirm', { ...input, hash: preview.hash, confirm: true }))
  }
}

export const dialog: Dialog = { title: 'Review every recipient', width: 'wide', first: '[name="checked"], [type="submit"]', draw }
