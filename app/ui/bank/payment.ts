// What one payment on a statement was: the program suggests, somebody decides.
import {
  actions as buttons,
  area,
  B,
  check,
  type Choice,
  facts,
  field,
  grid,
  headline,
  M,
  notice,
  outcome,
  pounds,
  type Row,
  select,
  submit,
  sums,
  table,
  twoLines,
} from '../../shared/builders.ts'
import type { BankReviewRow, Suggestion } from '../../shared/bank-import.ts'
import { CATEGORIES } from '../../shared/expense-categories.ts'
import { isIssuedInvoice } from '../../shared/finance.ts'
import { balance } from '../../shared/invoice-status.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { BankTransaction } from '../../shared/records.ts'
import { BANK_CLASSES, BANK_KINDS } from '../../shared/records/bank.ts'
import type { Text } from '../../shared/texts/index.ts'
import { maybeTwice } from '../common/separate-cost.ts'
import type { Actions, Dialogs, Forms, Modal, UxContext } from '../context.ts'
import * as rules from './rules.ts'

type Kind = (typeof BANK_KINDS)[number]

const KINDS = {
  invoice: 'A client pays an invoice',
  ...rules.KINDS,
} as const satisfies Record<Kind, Text>

const CLASSES = {
  transfer: 'Transfer between my accounts',
  personal: 'My own money',
  fee: 'Bank charge, recorded elsewhere',
  other: 'Other',
} as const satisfies Record<(typeof BANK_CLASSES)[number], Text>

interface Reviewed extends Modal {
  transaction: BankTransaction
  sessionId: string
  suggestions: Suggestion[]
  kind: Kind
  invoiceId: string
}

export function open({ open, D }: UxContext, transaction: BankTransaction, found: BankReviewRow | undefined, sessionId: string) {
  const { amount = 0 } = transaction
  const suggestions = found?.suggestions ?? []
  const rule = D().bankRules.find(({ id }) => id === found?.ruleId)
  const usual = amount < 0 ? 'expense' : 'invoice'
  const kind = suggestions.length > 0 ? 'invoice' : (BANK_KINDS.find(kind => kind === rule?.kind) ?? usual)
  const invoiceId = suggestions.find(({ existing }) => existing === 0)?.id ?? ''
  open({ type: 'bank-row', id: transaction.id, transaction, sessionId, suggestions, kind, invoiceId, rule })
}

const details = ({ T, day }: UxContext, { date, description = '', reference = '', amount = 0 }: BankTransaction) =>
  html`${headline([[day(date), M(amount)]])}${facts([
    [T('Text on the statement'), description],
    ...(reference ? [[T('Payment reference'), reference] as const] : []),
  ])}`

function review(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const { transaction, sessionId, kind, id } = modal as Reviewed
  const ways =
    (transaction.amount ?? 0) < 0 ? (['expense', 'classification'] as const) : (['invoice', 'income', 'credit', 'classification'] as const)
  const [fields, ready] = fieldsOf(ux, modal as Reviewed)
  return html`<form data-form="bank-row">
    <input type="hidden" name="transactionId" value="${id}">
    <input type="hidden" name="sessionId" value="${sessionId}">
    ${details(ux, transaction)}
    ${select(
      T('What was this payment?'),
      'kind',
      ways.map(kind => [kind, T(KINDS[kind])]),
      kind,
    )}
    ${fields}
    ${buttons(submit(T('Record payment'), { disabled: !ready }), B('bank-correct', T('Correct this line')), B('close', T('Cancel')))}
  </form>`
}

/** What else has to be said of a payment, and whether that can be recorded. */
function fieldsOf(ux: UxContext, modal: Reviewed): [fields: Content, ready: boolean] {
  const { T, D } = ux
  const { transaction, kind, sessionId } = modal
  switch (kind) {
    case 'invoice':
      return invoiceFields(ux, modal)
    case 'income':
      return [
        grid(
          field(T('Description'), 'description', { value: transaction.description, wide: true, maxlength: 1000 }),
          field(T('VAT included £'), 'vat', { type: 'number', value: 0 }),
          check(T('I checked the VAT'), 'vatChecked'),
        ),
        true,
      ]
    case 'expense': {
      if (!D().bankSessions.find(({ id }) => id === sessionId)?.outgoing) {
        const text = T(
          'ZRN Pane does not record expenses from this statement yet. If you enter the receipts as well, they would count twice.',
        )
        return [
          notice(text, {
            warm: true,
            buttons: B('bank-costs', T('Record expenses from this statement'), { class: 'small', id: sessionId }),
          }),
          false,
        ]
      }
      const categories = Object.values(CATEGORIES).map((text): Choice => [text, T(text)])
      return [
        grid(
          field(T('Description'), 'description', { value: transaction.description, wide: true, maxlength: 1000 }),
          select(
            T('Category'),
            'category',
            categories,
            modal['rule'] ? String((modal['rule'] as { category?: string }).category) : undefined,
          ),
          field(T('VAT included £'), 'vat', { type: 'number', value: 0 }),
        ),
        true,
      ]
    }
    case 'credit': {
      const clients = D().clients.filter(({ active }) => active)
      return [
        select(
          T('Client'),
          'clientId',
          clients.map(({ id, name }) => [id, name]),
        ),
        clients.length > 0,
      ]
    }
    default:
      return [
        grid(
          select(
            T('What is it?'),
            'classification',
            BANK_CLASSES.map(name => [name, T(CLASSES[name])]),
          ),
          field(T('Note'), 'note', { maxlength: 1000, wide: true }),
        ),
        true,
      ]
  }
}

function invoiceFields({ T, D }: UxContext, { transaction, suggestions, invoiceId }: Reviewed): [fields: Content, ready: boolean] {
  const { amount = 0 } = transaction
  const rank = new Map(suggestions.map(({ id }, i) => [id, i]))
  const owed = D()
    .documents.filter(document => isIssuedInvoice(document) && balance(document) > 0)
    .toSorted((a, b) => (rank.get(a.id) ?? Infinity) - (rank.get(b.id) ?? Infinity) || a.date.localeCompare(b.date))
  if (owed.length === 0) return [notice(T('No invoice is waiting for money.')), false]
  const chosen = owed.find(({ id }) => id === invoiceId)
  const left = chosen ? balance(chosen) - amount : 0
  const existing = suggestions.find(({ id, existing }) => id === invoiceId && existing > 0)
  return [
    html`<div class="beside"><div>${select(
      T('Invoice'),
      'invoiceId',
      [
        ['', T('Choose an invoice')],
        ...owed.map(document => [document.id, `${document.number} · ${document.client.name} · ${M(balance(document))}`] as const),
      ],
      invoiceId,
    )}${existing && notice(T('This invoice has a payment of that day and amount already. Look at its payments first.'), { warm: true })}
    ${rank.has(invoiceId) && B('bank-reject', T('Not this invoice'), { class: 'small', id: invoiceId })}</div>${outcome(
      chosen &&
        sums([
          [T('Owed before this payment'), M(balance(chosen))],
          [T('This payment'), M(amount)],
          [T('Owed after this payment'), M(Math.max(0, left)), 'total'],
        ]),
      chosen && left < 0 && html`<small class="error">${T('The payment is more than is owed on this invoice.')}</small>`,
    )}</div>`,
    chosen !== undefined && left >= 0,
  ]
}

// ---- Several at once, doubles, corrections

interface Match {
  transaction: BankTransaction
  match: Suggestion
}

function matched({ T, day }: UxContext, modal: Modal): Markup {
  const rows = (modal['matches'] as Match[]).map(
    ({ transaction: { id, date, description = '', amount }, match }): Row => [
      html`<input type="checkbox" name="${id}" checked aria-label="${description}">`,
      day(date),
      description,
      M(amount),
      twoLines(match.number, match.name),
    ],
  )
  return html`<form data-form="bank-unpaid">
    <p>${T('These payments match an unpaid invoice by number, client and amount. Untick any that you want to check yourself.')}</p>
    ${table(
      T('Record matched payments'),
      [
        { label: '', kind: 'check' },
        { label: T('Date'), kind: 'date' },
        { label: T('Description') },
        { label: T('Amount'), kind: 'number' },
        { label: T('Invoice') },
      ],
      rows,
    )}
    ${buttons(submit(T('Record ticked payments')), B('close', T('Cancel')))}
  </form>`
}

/** A payment with what it may be a double of: another payment on a statement, or one that somebody entered on an invoice. */
interface DuplicateModal extends Modal {
  duplicate: boolean
  similar?: string
  invoice?: Suggestion
}

function duplicate(ux: UxContext, modal: Modal): Markup {
  const { T, D } = ux
  const { invoice, similar, duplicate } = modal as DuplicateModal
  const find = (id = '') => D().bankTransactions.find(transaction => transaction.id === id)
  const [one, other] = [find(modal.id), find(similar)]
  const question = duplicate
    ? 'ZRN Pane took this payment for one you already have.'
    : invoice
      ? 'This invoice has a payment of the same day and amount. Is it this one?'
      : 'Another payment has the same date and amount. Is it the same payment?'
  const paid =
    invoice &&
    facts([
      [T('Invoice'), html`<b>${invoice.number}</b>`],
      [T('Client'), invoice.name],
    ])
  return html`<p>${T(question)}</p>
    <div class="beside">${one && html`<div>${details(ux, one)}</div>`}${other ? html`<div>${details(ux, other)}</div>` : paid}</div>
    ${buttons(
      !duplicate && B('bank-same', T('It is the same payment'), { class: 'primary' }),
      B('bank-own', T('They are two payments'), { class: duplicate ? 'primary' : '' }),
      B('close', T('Close')),
    )}`
}

function correct({ T }: UxContext, modal: Modal): Markup {
  const { id, date, amount = 0, description, reference } = modal['transaction'] as BankTransaction
  return html`<form data-form="bank-correct">
    <input type="hidden" name="transactionId" value="${id}">
    ${grid(
      field(T('Date'), 'date', { type: 'date', value: date, required: true }),
      field(T('Amount'), 'amount', {
        type: 'number',
        value: pounds(amount),
        min: -100_000_000,
        required: true,
        hint: T('Put a minus in front of money that went out'),
      }),
      field(T('Description'), 'description', { value: description, wide: true }),
      field(T('Payment reference'), 'reference', { value: reference, maxlength: 200 }),
    )}
    ${area(T('Reason'), 'reason', { required: true, maxlength: 1000, rows: 2 })}
    ${buttons(submit(T('Save')), B('close', T('Cancel')))}
  </form>`
}

/** Whether the payment of the open dialog is one that was known already. */
export async function decide({ mutate, close, modal }: UxContext, duplicate: boolean) {
  const { id: transactionId, sessionId } = modal as Reviewed
  await mutate('bank-duplicate', { transactionId, sessionId, duplicate })
  close()
}

// ---- For the shell

export const actions = {
  'bank-correct': { atOnce: true, leaves: 'dialog', do: ux => ux.open({ type: 'bank-correct', transaction: ux.modal?.['transaction'] }) },
  async 'bank-costs'(ux, sessionId) {
    await ux.mutate('bank-enable-outgoing', { sessionId, confirm: true })
    ux.refreshModal({}, 'bank-row')
  },
  async 'bank-reject'(ux, invoiceId) {
    const { transaction, suggestions } = ux.modal as Reviewed
    await ux.mutate('bank-reject-match', { transactionId: transaction.id, invoiceId })
    const left = suggestions.filter(({ id }) => id !== invoiceId)
    ux.refreshModal({ suggestions: left, invoiceId: left[0]?.id ?? '' }, 'bank-row')
  },
} satisfies Actions

export const dialogs = {
  'bank-row': {
    title: 'Review payment',
    width: 'wide',
    // What is certain only has to be confirmed.
    first: 'form:has(.btn.primary:enabled) .btn.primary, form:not(:has(.btn.primary:enabled)) select',
    draw: review,
  },
  'bank-unpaid': { title: 'Record matched payments', width: 'wide', first: '.btn.primary', draw: matched },
  'bank-duplicate': { title: 'Possible duplicate', width: 'wide', draw: duplicate },
  'bank-correct': { title: 'Correct this line', draw: correct },
} satisfies Dialogs

export const forms = {
  'bank-row': {
    change: {
      kind: (ux, { value }) => ux.refreshModal({ kind: value }, 'bank-row'),
      invoiceId: (ux, { value }) => ux.refreshModal({ invoiceId: value }, 'bank-row'),
    },
    async send({ mutate, close }, { vatChecked, ...values }) {
      await mutate('bank-confirm', { ...values, taxReview: vatChecked !== 'on', confirm: true })
      close()
    },
    refused: (ux, failure, form) => new FormData(form).get('kind') === 'expense' && maybeTwice(ux, failure, form),
  },
  'bank-unpaid': {
    draft: false,
    async send({ mutate, close, modal }, ticked) {
      const { sessionId } = modal as Reviewed
      const payments = ((modal as Modal)['matches'] as Match[])
        .filter(({ transaction }) => ticked[transaction.id])
        .map(({ transaction: { id }, match }) => ({ transactionId: id, sessionId, kind: 'invoice', invoiceId: match.id, confirm: true }))
      if (payments.length > 0) await mutate('bank-confirm', { payments })
      close()
    },
  },
  async 'bank-correct'({ mutate, close }, values) {
    await mutate('bank-correct-row', values)
    close()
  },
} satisfies Forms
