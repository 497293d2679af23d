// From an original, one record at a time: its values are copied and ticked, looked at once more, then saved.
import { area, B, check, type Choice, facts, field, fold, folds, grid, headline, M, notice, select, submit } from '../../shared/builders.ts'
import { today, valid } from '../../shared/business-date.ts'
import { isIssuedInvoice, matchingPayments, paymentsOf } from '../../shared/finance.ts'
import { balance } from '../../shared/invoice-status.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { Payment, Pence } from '../../shared/records.ts'
import type { EvidenceOperation } from '../../shared/source-documents.ts'
import type { SourceDocumentView } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { invoicePaymentMethodLabel } from '../common/document-status.ts'
import { categoryChoices, categoryName } from '../common/expense-categories.ts'
import type { Actions, Field, Forms, UxContext } from '../context.ts'
import type { Opened, Values } from './opened.ts'
import * as statement from './statement.ts'

const FORM = 'ev-operation'
const CONFIRM = 'ev-confirm-operation'

/** What this user may record, by what they choose. */
const kinds = ({ T, allowed }: UxContext): Choice[] => [
  ...(allowed('expenses.manage') ? [['expense', T('Expense')] as const] : []),
  ...(allowed('payments.record') && allowed('invoices.view') && allowed('clients.view')
    ? [['payment', T('Client invoice payment')] as const]
    : []),
]

const usualKind = ({ kind }: SourceDocumentView) => (kind === 'statement' ? 'payment' : 'expense')

/** What is being entered; of two kinds that a user may not both record, the other one. */
function kindOf(ux: UxContext, { kind }: Opened, document: SourceDocumentView) {
  const wanted = kind ?? usualKind(document)
  const possible = kinds(ux).map(([name]) => name)
  return possible.includes(wanted) ? wanted : String(possible[0] ?? wanted)
}

/** A day that the document says something about; a statement tells many. */
const firstDate = ({ kind, date }: SourceDocumentView, operation: string) =>
  kind === 'statement' && operation === 'payment' ? today() : date || today()

/** Whether something stands in the form that nobody has saved. */
export function isTouched({ values, kind }: Opened, document: SourceDocumentView): boolean {
  if (!values) return false
  const untouched: Values = { date: firstDate(document, kind ?? usualKind(document)), category: 'Other' }
  return Object.entries(values).some(([name, value]) => name !== 'kind' && value.trim() !== (untouched[name] ?? ''))
}

/** The values as they are, to be compared with the original again. */
export const unconfirmed = ({ values }: Opened) => ({
  values: values && Object.fromEntries(Object.entries(values).filter(([name]) => name !== 'confirm')),
})

interface Step {
  content: Markup
  /** The main button, which stands below everything. */
  next?: Content
  back?: Content
}

export function step(ux: UxContext, opened: Opened, document: SourceDocumentView): Step {
  const { T } = ux
  if (opened.ready)
    return {
      content: saved(ux, opened, document),
      next: kinds(ux).length > 0 && B('ev-add-operation', T('Add another record'), { class: 'primary' }),
    }
  if (opened.review) {
    const confirm = T(opened.review.existing ? 'Link existing payment' : 'Confirm and save record')
    return { content: review(ux, opened), next: submit(confirm, { form: CONFIRM }), back: B('ev-review-edit', T('Back to values')) }
  }
  if (kinds(ux).length === 0) return { content: html`` }
  return { content: form(ux, opened, document), next: submit(T('Review checked record'), { form: FORM }) }
}

// ---- What was saved

function saved(ux: UxContext, { savedId }: Opened, { links = [] }: SourceDocumentView): Markup {
  const { T } = ux
  const link = links.find(({ id }) => id === savedId)
  const what = link && `${link.date} · ${T(link.kind === 'expense' ? 'Expense' : 'Client invoice payment')} ${link.label}`
  return html`<div role="status"><h2>${T(link ? 'Record saved' : 'Original saved')}</h2>${link && headline([[what, M(link.amount)]])}</div>
    <p>${T('The linked records are listed below. Start another record only for a separate operation.')}</p>`
}

// ---- What would be saved

function review(ux: UxContext, { review }: Opened): Markup {
  const { T } = ux
  if (!review) return html``
  const { kind, date, amount, sourceName, payer, statementReference, existingReference, clientName, invoice } = review
  const more: (readonly [Text, Content])[] =
    kind === 'expense'
      ? [
          ['VAT included', M(review.vat)],
          ['Total without VAT', M(review.net)],
          ['Category', review.category && categoryName(T, review.category)],
        ]
      : [
          ['Client', clientName],
          ['Invoice', invoice],
          ['Outstanding before payment', M(review.balanceBefore)],
          ['Outstanding after payment', html`<b>${M(review.balanceAfter)}</b>`],
        ]
  const all: (readonly [Text, Content])[] = [
    ['Original', sourceName],
    ['Record', T(kind === 'expense' ? 'Expense' : 'Client invoice payment')],
    ['Date', date],
    ['Payer from statement', payer],
    ['Payment reference', statementReference],
    ['Existing payment reference', existingReference],
    ...more,
  ]
  return html`<form data-form="${CONFIRM}" id="${CONFIRM}">
    <h2>${T('Check before saving')}</h2>
    ${notice(T('This preview has not changed your records.'))}
    ${headline([[T('Total GBP'), M(amount)]])}
    ${facts(all.filter(([, value]) => value).map(([label, value]) => [T(label), value]))}
  </form>`
}

// ---- The form

function form(ux: UxContext, opened: Opened, document: SourceDocumentView): Markup {
  const { T } = ux
  const { values = {}, warning } = opened
  const kind = kindOf(ux, opened, document)
  const isOn = (name: string) => values[name] === 'on' || values[name] === 'true'
  const date = field(T('Date'), 'date', { type: 'date', value: values['date'] ?? firstDate(document, kind), required: true })
  const amount = field(T('Amount GBP'), 'amount', { type: 'number', value: values['amount'], required: true })
  const fields =
    kind === 'expense'
      ? expenseFields(ux, values, [date, amount], isOn('vatEligible'))
      : paymentFields(ux, opened, document, values, [date, amount], isOn('separatePayment'))
  return html`<form data-form="${FORM}" id="${FORM}">
    ${notice(T('Check and enter the values. The original does not change calculations.'))}
    ${select(T('What do you want to record?'), 'kind', kinds(ux), kind)}
    ${fields}
    ${warning && notice([warning, check(T('Checked: this is a separate operation'), 'confirmDuplicate', { checked: isOn('confirmDuplicate') })], { warm: true, role: 'alert' })}
    ${check(T('I checked the document and these values'), 'confirm', { checked: isOn('confirm'), required: true })}
  </form>`
}

function expenseFields({ T }: UxContext, values: Values, first: Content[], vatEligible: boolean): Content {
  const more = html`${grid(
    field(T('VAT included in total GBP'), 'vat', {
      type: 'number',
      value: values['vat'],
      hint: T('VAT is part of the total above. It is not added again.'),
    }),
    field(T('Supplier'), 'supplier', { value: values['supplier'], maxlength: 150 }),
  )}
    ${field(T('Description'), 'description', { value: values['description'] })}
    ${area(T('Notes'), 'notes', { value: values['notes'], rows: 2 })}
    ${check(T('Valid VAT evidence; eligible for reclaim'), 'vatEligible', { checked: vatEligible })}`
  const known = [values['vat'] && `£${values['vat']}`, values['supplier'], values['description']].filter(Boolean).join(' · ')
  return [
    grid(first),
    select(T('Category'), 'category', categoryChoices(T, values['category']), values['category'] ?? 'Other'),
    folds(fold(T('VAT and other details · optional'), more, { value: known || '—' })),
  ]
}

interface Payable {
  id: string
  clientId: string
  number: string
  left: Pence
  payments: readonly Payment[]
  historical: boolean
}

/** The invoices that a payment may belong to. Old ones take payments only from statements here. */
function payable({ D }: UxContext, clientId: string, { kind }: SourceDocumentView): Payable[] {
  const { documents, historicalReceivables = [] } = D()
  const issued = documents
    .filter(document => isIssuedInvoice(document) && !document.archived)
    .map(document => ({ ...document, number: document.number ?? '', left: balance(document), historical: false }))
  const old =
    kind === 'statement' ? historicalReceivables.filter(invoice => invoice.openingPence !== null && !invoice.paymentIssuedInvoiceId) : []
  return [
    ...issued,
    ...old.map(invoice => ({ ...invoice, left: invoice.outstandingPence ?? 0, payments: paymentsOf(invoice), historical: true })),
  ].filter(invoice => !clientId || invoice.clientId === clientId)
}

function paymentFields(
  ux: UxContext,
  opened: Opened,
  document: SourceDocumentView,
  values: Values,
  first: Content[],
  separate: boolean,
): Content {
  const { T, D } = ux
  const { clientId = '', documentId = '' } = values
  const isStatement = document.kind === 'statement'
  const invoices = payable(ux, clientId, document)
  const chosen = invoices.find(({ id }) => id === documentId)
  const clients = D()
    .clients.toSorted((a, b) => a.name.localeCompare(b.name))
    .map(({ id, name }): Choice => [id, name])
  const target = grid(
    select(T('Client'), 'clientId', [['', T('Choose a client')], ...clients], clientId, { required: true, wide: true }),
    select(
      T(isStatement ? 'Invoice' : 'Issued invoice'),
      'documentId',
      [
        ['', T('Choose an invoice')],
        ...invoices.map(
          ({ id, number, left, historical }): Choice => [id, [number, historical && T('Old invoice'), M(left)].filter(Boolean).join(' · ')],
        ),
      ],
      documentId,
      { required: true, wide: true },
    ),
  )
  const note = field(T(isStatement ? 'Payment reference' : 'Payment reference / note (optional)'), 'note', {
    value: values['note'],
    maxlength: isStatement ? 120 : 500,
  })
  if (!isStatement) {
    const hint = T('Enter the actual payment amount. If there is no issued invoice yet, keep the document unfilled.')
    return [target, grid(first), html`<small>${hint}</small>`, note]
  }

  const row = statement.rowOf(opened)
  const pence = Math.round(Number(values['amount']) * 100)
  const date = values['date'] ?? ''
  const matching = chosen && valid(date) ? matchingPayments(chosen, date, pence) : []
  return [
    row && html`<input type="hidden" name="statementEntryId" value="${row.key}">`,
    row &&
      row.suggestions.length > 0 &&
      select(
        T('Suggested matches'),
        'statementCandidate',
        [
          ['', T('Choose a suggestion or select an invoice below')],
          ...row.suggestions.map(
            ({ id, number, name, existing }): Choice => [
              id,
              [number, name, existing > 0 && T('Payment already exists')].filter(Boolean).join(' · '),
            ],
          ),
        ],
        documentId,
      ),
    target,
    grid(first),
    grid(field(T('Payer from statement'), 'payer', { value: values['payer'], maxlength: 200 }), note),
    matching.length > 0 && [
      select(
        T('Existing payment'),
        'existingPaymentId',
        [
          ['', T('Choose a payment if it is already recorded')],
          ...matching.map(
            ({ id, date, amount, note, method }): Choice => [
              id,
              `${date} · ${M(amount)} · ${note || invoicePaymentMethodLabel(T, method)}`,
            ],
          ),
        ],
        values['existingPaymentId'],
      ),
      check(T('This is a separate bank payment'), 'separatePayment', { checked: separate }),
    ],
  ]
}

// ---- For the dialog

/** What the main side is told of a form. */
function operation({ id, requestId }: Opened, { kind: documentKind }: SourceDocumentView, values: Values): EvidenceOperation {
  const { kind = '', ...rest } = values
  const isOn = (name: string) => values[name] === 'on'
  return {
    ...rest,
    kind,
    sourceDocumentId: id,
    requestId,
    confirm: isOn('confirm'),
    confirmDuplicate: isOn('confirmDuplicate'),
    vatEligible: isOn('vatEligible'),
    taxPaid: true,
    method: 'Bank transfer',
    ...(documentKind === 'statement' && kind === 'payment' && { statementPayment: true, separatePayment: isOn('separatePayment') }),
  }
}

const documentOf = ({ D }: UxContext, { id }: Opened) => D().sourceDocuments?.find(document => document.id === id)

/** The next step begins with the next line of the statement, or with the main button, which took the place of the pressed one. */
function focusNext() {
  const [line, button] = ['.asides [open] tbody .btn', '.actions .btn'].map(place =>
    document.querySelector<HTMLElement>(`#modalroot ${place}`),
  )
  const next = line ?? button
  next?.focus()
}

const typed = (form: HTMLFormElement | null) => (form ? (Object.fromEntries(new FormData(form)) as Values) : {})

/** What is typed outlives every repaint. */
function remember({ modal }: UxContext, { form }: Field) {
  if (modal?.type === 'ev-document') modal['values'] = typed(form)
}

/** Of some choices it follows what else is asked. */
function follow(ux: UxContext, { name, form }: Field) {
  const { modal } = ux
  if (modal?.type !== 'ev-document') return
  const opened = modal as Opened
  const document = documentOf(ux, opened)
  const values: Record<string, string> = { ...typed(form) }
  const isStatement = document?.kind === 'statement'
  opened.values = values
  if (name === 'statementCandidate') {
    const suggestion = statement.rowOf(opened)?.suggestions.find(({ id }) => id === values['statementCandidate'])
    if (!suggestion) return
    Object.assign(values, { clientId: suggestion.clientId, documentId: suggestion.id, existingPaymentId: '' })
  } else if (name === 'documentId' && document && !values['clientId']) {
    // An invoice belongs to one client.
    values['clientId'] = payable(ux, '', document).find(({ id }) => id === values['documentId'])?.clientId ?? ''
  } else if (!['kind', 'clientId', ...(isStatement ? ['documentId', 'date', 'amount'] : [])].includes(name)) {
    return
  }
  if (name === 'clientId') values['documentId'] = ''
  delete values['existingPaymentId']
  ux.refreshModal({ values, kind: values['kind'], warning: undefined }, 'ev-document')
}

export const forms = {
  ...statement.forms,
  [FORM]: {
    input: remember,
    change: follow,
    async send(ux, values) {
      const opened = ux.modal as Opened
      const document = documentOf(ux, opened)
      if (!document) return
      try {
        const review = await ux.call('source-operation-review', operation(opened, document, values))
        ux.refreshModal({ review, values, kind: values['kind'], warning: undefined }, 'ev-document')
        focusNext()
      } catch (error) {
        const { code, message } = error as Error & { code?: string }
        if (code !== 'DUPLICATE') throw error
        ux.refreshModal({ values, kind: values['kind'], warning: message }, 'ev-document')
        window.document.querySelector<HTMLElement>('[name="confirmDuplicate"]')?.focus()
      }
    },
  },
  [CONFIRM]: {
    async send(ux) {
      const opened = ux.modal as Opened
      const { values = {}, review } = opened
      const document = documentOf(ux, opened)
      if (!document || !review) return
      try {
        const { id, replayed, state } = await ux.call('source-operation-confirm', {
          ...operation(opened, document, values),
          reviewToken: review.token,
        })
        Object.assign(opened, { review: undefined, values: undefined, ready: true, savedId: id, requestId: crypto.randomUUID() })
        ux.receive(state)
        ux.refreshModal({}, 'ev-document')
        ux.notify(ux.T(replayed ? 'This payment was recorded before. Nothing was added.' : 'Checked record saved.'))
      } catch (error) {
        ux.refreshModal({ review: undefined, ...unconfirmed(opened) }, 'ev-document')
        throw error
      } finally {
        focusNext()
      }
    },
  },
} satisfies Forms

export const actions = {
  ...statement.actions,
  'ev-review-edit': {
    atOnce: true,
    do(ux) {
      ux.refreshModal({ review: undefined, ...unconfirmed(ux.modal as Opened) }, 'ev-document')
      focusNext()
    },
  },
  'ev-add-operation': {
    atOnce: true,
    do(ux) {
      const fresh = { ready: false, savedId: undefined, review: undefined, warning: undefined, values: undefined }
      ux.refreshModal({ ...fresh, requestId: crypto.randomUUID() }, 'ev-document')
      document.querySelector<HTMLElement>('[name="kind"]')?.focus()
    },
  },
} satisfies Actions
