// What can still be done with an issued invoice, and what it was before.
import { actions as buttons, area, B, check, field, fold, folds, grid, items, M, notice, submit } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import { sum } from '../../shared/money-math.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { invoiceClosed } from '../common/closed-period.ts'
import type { Action, Actions, Dialogs, Forms, InDocument, Modal, UxContext } from '../context.ts'

const find = ({ D }: UxContext, id: string | undefined) => D().documents.find(document => document.id === id)

export function inDocument(ux: UxContext, document: VisibleDocument): InDocument {
  return document.kind === 'invoice' && document.issued ? { others: changes(ux, document), beside: history(ux, document) } : {}
}

/** The three ways to change an issued invoice, as far as its payments allow them, and what stands in the way of the others. */
function changes({ T, allowed, state }: UxContext, { id, archived, deletedAt, payments }: VisibleDocument) {
  if (archived || deletedAt || state.businessLifecycle.archived) return false
  const edit = allowed('invoices.edit')
  const cancel = allowed('invoices.void')
  const settled = sum(payments, ({ amount }) => amount) === 0
  const refunded = payments.some(({ kind }) => kind === 'refund')
  const hint: Text | false =
    !settled && edit
      ? 'Resolve the recorded payment before changing amounts or cancelling this invoice. Wording and contact details can still be corrected.'
      : !settled && cancel
        ? 'Resolve the recorded payment before cancelling this invoice.'
        : refunded && edit && 'This invoice has refund history. For amount changes, cancel it and create a replacement invoice.'
  return [
    edit && settled && !refunded && B('x-financial-edit', T('Edit invoice'), { id }),
    cancel && settled && B('x-cancel-invoice', T('Cancel invoice'), { id }),
    edit && B('x-correct-document', T('Correct wording / contacts'), { id }),
    hint && html`<small>${T(hint)}</small>`,
  ]
}

/** Every earlier version, and the papers of every change of money. */
function history({ T, day, dayAndTime }: UxContext, { id, revisions = [], financialAdjustments = [] }: VisibleDocument) {
  const small = (index: number) => ({ class: 'small name', id: `${id}:${index}` })
  const papers = financialAdjustments.map(({ date, total, reason }, index) => ({
    main: `${M(total)} · ${day(date)}`,
    details: reason,
    end: B('x-adjustment-pdf', T('Download credit / replacement PDFs'), small(index)),
  }))
  const versions = revisions.map(({ at, reason }, index) => ({
    main: dayAndTime(at),
    details: reason,
    end: B('x-revision-pdf', T('Save previous PDF'), small(index)),
  }))
  if (!papers.length && !versions.length) return false
  return folds(
    papers.length > 0 && fold(T('Financial correction documents'), items(papers), { open: true }),
    versions.length > 0 && fold(`${T('Correction history')} (${versions.length})`, items(versions)),
  )
}

/** A letter that is on its way refuses a change, too, so it is said as early. */
function onItsWay({ T, allowed }: UxContext, { id, emailSchedule }: VisibleDocument): Content {
  const status = emailSchedule?.status
  if (status !== 'pending' && status !== 'sending') return false
  const buttons = status === 'pending' && allowed('invoices.edit') && B('x-schedule-cancel', T('Cancel schedule'), { class: 'small', id })
  return notice(T('Cancel scheduled sending first.'), { warm: true, buttons })
}

/** Says what the change means before anything can be typed. */
function warning(ux: UxContext, { type, id }: Modal): Markup {
  const { T } = ux
  const document = find(ux, id)
  if (!document) return html`<p>${T('Document not found.')}</p>`
  const { number, client, total } = document
  const cancels = type === 'x-cancel-invoice'
  const inTheWay = [invoiceClosed(ux, document, today()), onItsWay(ux, document)].filter(Boolean)
  const text =
    'An issued or sent invoice affects your customer and accounting. Original versions and dated adjustment records will be preserved. Recorded payments/refunds must be resolved first. A correction is not automatically emailed.'
  return html`<form data-form="x-financial-confirm">
    <strong>${number} · ${client.name} · ${M(total)}</strong>
    ${notice(T(text), { warm: true })}
    ${inTheWay}
    ${area(T('Reason'), 'reason', { required: true, maxlength: 1000, hint: T('Your client reads it on the credit note.') })}
    ${check(T('I understand and confirm'), 'confirm', { required: true })}
    ${buttons(submit(T(cancels ? 'Continue @cancel invoice' : 'Continue'), { class: cancels ? 'danger' : 'primary', disabled: inTheWay.length > 0 }), B('open-document', T('Back'), { id }))}
  </form>`
}

function correctionForm(ux: UxContext, { id }: Modal): Markup {
  const { T, D } = ux
  const document = find(ux, id)
  if (!document) return html`<p>${T('Document not found.')}</p>`
  const { name, address, phone } = document.client
  // Without an address it could not be sent. Whoever learned it since has written it down with the client.
  const email = document.client.email || D().clients.find(({ id }) => id === document.clientId)?.email
  const inTheWay = onItsWay(ux, document)
  return html`<form data-form="x-correct-document">
    <p>${T('Correct wording/contact details under the same invoice number. Original versions remain in history. Amounts, VAT and tax dates stay fixed; financial errors need an accountant-reviewed credit/supplementary invoice.')}</p>
    ${inTheWay}
    ${grid(
      field(T('Client name'), 'name', { value: name, required: true, maxlength: 160, long: true }),
      field(T('Email'), 'email', { value: email, type: 'email', wide: true }),
      field(T('Phone'), 'phone', { value: phone, maxlength: 160 }),
    )}
    ${area(T('Address'), 'address', { value: address, maxlength: 1000, required: true })}
    ${document.lines.map(({ description }, line) =>
      field(`${T('Description')} ${line + 1}`, `description${line}`, { value: description, required: true, long: true }),
    )}
    ${area(T('Client note'), 'notes', { value: document.notes })}
    ${area(T('Reason for correction'), 'reason', { required: true, maxlength: 1000 })}
    ${buttons(submit(T('Save corrected version'), { disabled: Boolean(inTheWay) }), B('open-document', T('Cancel'), { id: document.id }))}
  </form>`
}

const opens = (type: string): Action => ({ atOnce: true, do: ({ open }, id) => open({ type, id }) })

/** The id is that of an invoice and the place of one of its versions or papers. */
function version(ids: string) {
  const [id = '', index] = ids.split(':')
  return { id, index: Number(index) }
}

export const actions = {
  'x-financial-edit': opens('x-financial-warning'),
  'x-cancel-invoice': opens('x-cancel-invoice'),
  'x-correct-document': opens('x-correct-document'),
  async 'x-adjustment-pdf'({ T, call, notify }, ids) {
    if (await call('adjustment-pdf-save', version(ids))) notify(T('PDF saved'))
  },
  async 'x-revision-pdf'({ T, call, notify }, ids) {
    if (await call('correction-pdf-save', version(ids))) notify(T('PDF saved'))
  },
} satisfies Actions

export const dialogs = {
  'x-financial-warning': { title: 'Edit issued invoice', width: 'compact', draw: warning },
  'x-cancel-invoice': { title: 'Cancel invoice', width: 'compact', draw: warning },
  'x-correct-document': { title: 'Correct invoice', draw: correctionForm },
} satisfies Dialogs

export const forms = {
  async 'x-financial-confirm'(ux, { reason = '', ...values }) {
    const { type, id = '' } = ux.modal ?? { type: '' }
    if (type === 'x-cancel-invoice') {
      await ux.mutate('cancel-invoice', { id, reason, confirm: 'confirm' in values })
      ux.close()
    } else ux.fillEditor(find(ux, id), { reason })
  },

  async 'x-correct-document'(ux, values) {
    const document = find(ux, ux.modal?.id)
    if (!document) return
    const descriptions = document.lines.map((_, line) => values[`description${line}`])
    await ux.mutate('correct-document', { ...values, id: document.id, descriptions })
    ux.open({ type: 'document', id: document.id })
  },
} satisfies Forms
