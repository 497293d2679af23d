import { actions, area, B, check, facts, field, grid, M, pounds, select, submit } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import * as finance from '../../shared/finance.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { inClosedPeriod } from '../common/closed-period.ts'
import type { Modal } from '../context.ts'
import type { Shell } from '../shell/shell.ts'
import { bal, invoicePaymentMethodLabel, PAYMENT_METHODS } from '../common/document-status.ts'

/** Records money that has come in. */
export function paymentForm({ T, D }: Shell, { id }: Modal): Markup {
  const invoice = D().documents.find(document => document.id === id)
  if (!invoice) return html`<p>${T('Document not found.')}</p>`
  const due = pounds(bal(invoice))
  return html`<form data-form="payment">
    ${facts([
      [T('Invoice'), html`${invoice.number} · ${invoice.client.name}`],
      [T('Payments already recorded'), M(finance.received(invoice))],
      [T('Remaining balance'), M(bal(invoice))],
    ])}
    ${grid(
      field(T('Amount received (£)'), 'amount', { type: 'number', value: due, required: true, min: 0.01, max: due }),
      field(T('Payment date'), 'date', { type: 'date', value: today(), required: true, max: today() }),
      select(
        T('Payment method'),
        'method',
        PAYMENT_METHODS.map(method => [method, invoicePaymentMethodLabel(T, method)]),
      ),
    )}
    <small>${T('The remaining balance is filled in for you. For a partial payment, enter the amount received.')} ${T('If your client paid more, record the rest as a payment on their next invoice, or give it back.')} ${T('If a contractor took off tax (CIS), record that as a second payment, with the method “{other}”.', { other: invoicePaymentMethodLabel(T, 'Other') })}</small>
    ${field(T('Note — optional'), 'note', { maxlength: 500 })}
    ${check(T('I have already received this payment. No money is collected by this app.'), '', { required: true })}
    ${actions(submit(T('Save payment')), B('open-document', T('Cancel'), { id: invoice.id }))}
  </form>`
}

/** Takes a payment back: as entered by mistake, or as paid back. */
export function adjustmentForm(shell: Shell, { id = '' }: Modal): Markup {
  const { T, day, D } = shell
  const [documentId, paymentId] = id.split(':')
  const invoice = D().documents.find(document => document.id === documentId)
  const payment = invoice?.payments.find(payment => payment.id === paymentId)
  if (!invoice || !payment) return html`<p>${T('Choose an original payment.')}</p>`
  const left = pounds(finance.unrefunded(invoice, payment))
  const closed = inClosedPeriod(shell, [payment.date], 'Payment period is closed. Reopen it with a reason first.')
  // A reversal takes back all of the payment, on its own date: nobody shall type another amount and believe in it.
  const disabled = true
  return html`<form data-form="x-payment-adjust">
    <p>${T('The original payment stays in history. Entry reversal corrects a mistake; refund records money actually returned.')}</p>
    ${closed}
    ${facts([
      [T('Invoice'), html`${invoice.number} · ${invoice.client.name}`],
      [T('Payment date'), day(payment.date)],
      [T('Amount'), M(payment.amount)],
    ])}
    ${select(
      T('Action'),
      'kind',
      [
        ['reversal', T('Reverse mistaken entry')],
        ['refund', T('Record actual refund')],
      ],
      'reversal',
    )}
    ${grid(
      field(T('Refund amount £ · refund only'), 'amount', {
        type: 'number',
        value: left,
        required: true,
        min: 0.01,
        max: left,
        disabled,
      }),
      field(T('Refund date · refund only'), 'date', {
        type: 'date',
        value: today(),
        required: true,
        min: payment.date,
        max: today(),
        disabled,
      }),
    )}
    <small>${T('After a refund, your client owes you that money again. If you lowered the price instead, reverse the payment, edit the invoice, then record the amount you kept.')}</small>
    ${area(T('Reason'), 'reason', { required: true, maxlength: 1000 })}
    ${check(T('I checked the source, amount and effect on the balance.'), 'confirm', { required: true })}
    ${actions(submit(T('Save'), { disabled: Boolean(closed) }), B('open-document', T('Cancel'), { id: invoice.id }))}
  </form>`
}
