// Payments that come again and again: what they are is suggested, never recorded by itself.
import { actions as buttons, B, empty, field, grid, type Row, select, submit, table } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { BankRule } from '../../shared/records.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Dialogs, Forms, UxContext } from '../context.ts'

/** What a payment can be that pays no invoice. */
export const KINDS = {
  income: 'Other income, without an invoice',
  expense: 'An expense',
  credit: 'Money that I hold for a client',
  classification: 'Nothing to record',
} as const satisfies Record<string, Text>

function rules({ T, D }: UxContext): Markup {
  const rows = D().bankRules.map(
    ({ id, contains = '', direction, kind }: BankRule): Row => [
      html`<strong>${contains}</strong>`,
      T(direction === 'out' ? 'Money out' : 'Money in'),
      T(KINDS[kind as keyof typeof KINDS] ?? 'Nothing to record'),
      B('bank-rule-remove', T('Remove'), { class: 'small', id }),
    ],
  )
  const columns = [
    { label: T('Text on the statement') },
    { label: T('Direction') },
    { label: T('What was this payment?') },
    { label: '', kind: 'buttons' as const },
  ]
  return html`${rows.length > 0 ? table(T('Payment rules'), columns, rows) : empty(T('No rules yet'), T('A rule remembers what a payment with a certain text is, and suggests it next time.'))}
    <form data-form="bank-rule">
      ${grid(
        field(T('Text on the statement'), 'contains', { required: true, maxlength: 100, hint: T('At least 3 characters') }),
        select(
          T('Direction'),
          'direction',
          [
            ['in', T('Money in')],
            ['out', T('Money out')],
          ],
          'in',
        ),
        select(
          T('What was this payment?'),
          'kind',
          Object.entries(KINDS).map(([kind, label]) => [kind, T(label)]),
          undefined,
          { wide: true },
        ),
      )}
      ${buttons(submit(T('Add rule')), B('close', T('Close')))}
    </form>`
}

export const actions = {
  'bank-rules': { atOnce: true, do: ({ open }) => open({ type: 'bank-rules' }) },
  async 'bank-rule-remove'({ mutate, refreshModal }, id) {
    await mutate('bank-rule', { id, remove: true })
    refreshModal({}, 'bank-rules')
  },
} satisfies Actions

export const dialogs = { 'bank-rules': { title: 'Payment rules', width: 'wide', draw: rules } } satisfies Dialogs

export const forms = {
  async 'bank-rule'({ mutate, open }, values) {
    await mutate('bank-rule', values)
    open({ type: 'bank-rules' })
  },
} satisfies Forms
