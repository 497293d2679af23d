import { actions, B, facts, items, M, menu } from '../../shared/builders.ts'
import * as finance from '../../shared/finance.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { Payment } from '../../shared/records.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { showDocument } from '../common/paint.ts'
import type { Modal } from '../context.ts'
import type { Shell } from '../shell/shell.ts'
import { badge, bal, invoicePaymentMethodLabel } from '../common/document-status.ts'

const FIXED: Text = 'Financial details are fixed. Wording/contact corrections preserve previous versions.'

/** One invoice or quotation: what it looks like, how it stands, and all that can be done with it. */
export function documentView(shell: Shell, { id }: Modal): Markup {
  const { T, D } = shell
  const document = D().documents.find(document => document.id === id)
  if (!document) return html`<p>${T('Document not found.')}</p>`
  const said = shell.registry.screens.map(({ module, context }) => module.inDocument?.(context(), document) ?? {})
  const others = [said.map(({ others }) => others), otherActions(shell, document)].flat(2).filter(Boolean)
  // The buttons keep to one line and leave the dialog's height to the document. A deleted draft has no more than its few.
  const inMenu = others.length > 0 && (document.issued || !document.deletedAt)
  const fixed = document.issued && document.kind === 'invoice' && html`<small>${T(FIXED)}</small>`
  return html`${said.map(({ above }) => above)}<div class="document-view">
      <iframe class="preview" id="docPreview" data-keep="docPreview" title="${T('Document preview')}" sandbox inert></iframe>
      <div class="stack">${totals(shell, document)}${said.map(({ beside }) => beside)}${payments(shell, document)}${workers(shell, document)}${!inMenu && fixed}</div>
    </div>
    ${actions(
      said.map(({ next }) => next),
      mainActions(shell, document),
      said.map(({ buttons }) => buttons),
      inMenu ? menu(T('Other actions'), [...others, fixed]) : others,
    )}`
}

function totals({ T }: Shell, document: VisibleDocument): Markup {
  const { number, kind, total } = document
  const paid = [
    [T('Payments already recorded'), M(finance.received(document))],
    [T('Remaining balance'), html`<b>${M(bal(document))}</b>`],
  ] as const
  return html`<div class="row"><h3>${number ?? T(kind === 'quote' ? 'Quotation' : 'Invoice')}</h3>${badge(T, document)}</div>
    ${facts([[T('Total'), html`<b>${M(total)}</b>`], ...(kind === 'invoice' ? paid : [])])}`
}

/** What was paid, and what of it was taken back. */
function payments({ T, day, allowed }: Shell, document: VisibleDocument): Content {
  const { id, kind, archived } = document
  if (document.payments.length === 0) return false
  const adjustable = (payment: Payment) =>
    payment.amount > 0 && kind === 'invoice' && !archived && allowed('payments.record') && finance.unrefunded(document, payment) > 0
  const buttons = (payment: Payment) => {
    const one = { class: 'small', id: `${id}:${payment.id}` }
    const takeBack = payment.bankOrigin
      ? B('x-payment-unmatch', T('Undo via Bank reconciliation'), one)
      : B('x-payment-adjust', T('Reverse / refund'), one)
    return [B('x-payment-source', T('View source'), one), adjustable(payment) && takeBack]
  }
  const how = ({ kind, method }: Payment) =>
    kind ? T(kind === 'refund' ? 'Refund' : 'Entry reversal') : invoicePaymentMethodLabel(T, method)
  return html`<section class="stack tight"><h3>${T('Invoice payment history')}</h3>
    ${items(
      document.payments.map(payment => ({
        main: M(payment.amount),
        details: [day(payment.date), how(payment), payment.note || payment.reason].filter(Boolean).join(' · '),
        end: buttons(payment),
      })),
    )}</section>`
}

/** Who did the work. The customer's copy doesn't say. */
function workers({ T, D }: Shell, { workerIds }: VisibleDocument): Content {
  if (!workerIds?.length) return false
  const names = workerIds.map(id => D().workers.find(worker => worker.id === id)?.name ?? '—')
  return html`<section class="stack tight"><h3>${T('Internal workers')}</h3>${items(names.map(main => ({ main })))}</section>`
}

/** The next step first. */
function mainActions({ T, allowed }: Shell, document: VisibleDocument): Content {
  const { id, kind, issued, deletedAt } = document
  const edit = allowed('invoices.edit')
  return [
    !issued &&
      !deletedAt &&
      edit && [B('issue', T('Issue document'), { class: 'primary', id }), B('edit-document', T('Edit draft'), { id })],
    issued &&
      kind === 'invoice' &&
      !deletedAt &&
      bal(document) > 0 &&
      allowed('payments.record') &&
      B('payment', T('Record payment'), { class: 'primary', id }),
    B('pdf', T('Save PDF'), { id }),
    B('print', T('Print'), { id }),
  ]
}

/** What is needed more rarely. */
function otherActions({ T, allowed }: Shell, { id, kind, issued, archived, manualSentAt, deletedAt }: VisibleDocument): Content[] {
  const edit = allowed('invoices.edit')
  return [
    edit && manualSentAt && B('x-undo-sent', T('Undo manual sent flag'), { id }),
    edit && issued && !archived && !deletedAt && !manualSentAt && B('x-mark-sent', T('Mark as sent manually'), { id }),
    kind === 'invoice' && allowed('invoices.create') && B('duplicate', T('Repeat invoice — edit hours'), { id }),
  ]
}

const DOUBLE_CLICK = 500

/** The document as its reader will see it. */
export async function loadPreview({ page, call, showFailure }: Shell, { type, id = '' }: Modal) {
  const isOpen = () => page.modal?.type === type && page.modal.id === id
  // Whoever clicks a row twice would otherwise be in there, where Escape isn't heard.
  setTimeout(() => document.querySelector('#docPreview')?.removeAttribute('inert'), DOUBLE_CLICK)
  try {
    const text = await call('document-preview', id)
    if (isOpen()) showDocument(document.querySelector('#docPreview'), text)
  } catch (error) {
    if (isOpen()) showFailure(error)
  }
}
