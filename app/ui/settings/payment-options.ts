import { actions, area, B, card, check, field, grid, items, pill, select, submit, topic } from '../../shared/builders.ts'
import { html } from '../../shared/markup.ts'
import type { Modal } from '../context.ts'
import { PAYMENT_TYPES, paymentTypeLabel } from '../common/document-status.ts'
import type { Shell } from '../shell/shell.ts'

/** How clients can pay. Each document keeps a copy of its option. */
export function paymentOptionsCard({ T, D }: Shell) {
  const { paymentMethods = [], defaultPaymentMethodId } = D().company
  return card(
    topic(
      T('Saved payment options'),
      T('Save bank details, cash instructions or another payment method once.'),
      paymentMethods.length > 0 &&
        items(
          paymentMethods.map(({ id, label, type, accountName, text }) => {
            const isDefault = id === defaultPaymentMethodId
            const details = (accountName || text).slice(0, 160)
            return {
              main: [label, isDefault && [' ', pill(T('Default'), 'green')]],
              details: [paymentTypeLabel(T, type), details && ` · ${details}`],
              end: [
                B('x-payment-edit', T('Edit'), { class: 'small', id }),
                !isDefault && B('x-payment-default', T('Use by default'), { class: 'small', id }),
                B('x-payment-delete', T('Remove'), { class: 'small danger', id }),
              ],
            }
          }),
        ),
      B('x-payment-new', T('Add payment option'), { icon: 'add' }),
    ),
  )
}

/** The form of one option, or of a new one. */
export function paymentOptionForm({ T, D }: Shell, { id = '' }: Modal) {
  const { paymentMethods = [], defaultPaymentMethodId } = D().company
  const option = paymentMethods.find(option => option.id === id)
  return html`<form data-form="x-payment-method">
    <input type="hidden" name="id" value="${id}">
    ${grid(
      field(T('Option name'), 'label', { value: option?.label, required: true, maxlength: 100, wide: true }),
      select(
        T('Payment type'),
        'type',
        Object.entries(PAYMENT_TYPES).map(([type, label]) => [type, T(label)]),
        option?.type ?? 'bank',
      ),
    )}
    ${grid(
      field(T('Account name'), 'accountName', { value: option?.accountName, maxlength: 150, wide: true }),
      field(T('Bank name'), 'bankName', { value: option?.bankName, maxlength: 150 }),
      field(T('Sort code · 6 digits'), 'sortCode', { value: option?.sortCode, maxlength: 20 }),
      field(T('Account number · 8 digits'), 'accountNumber', { value: option?.accountNumber, maxlength: 40 }),
    )}
    ${area(T('Instructions for the client'), 'text', {
      value: option?.text,
      hint: T('For international accounts select Other and write IBAN/BIC in instructions.'),
    })}
    ${check(T('Use by default on new invoices'), 'default', { checked: option !== undefined && id === defaultPaymentMethodId })}
    ${actions(submit(T('Save')), B('close', T('Cancel')))}
  </form>`
}
