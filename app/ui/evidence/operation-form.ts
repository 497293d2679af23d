// The form beside an original: an expense, or what a client has paid.
import { area, check, type Choice, field, fold, folds, grid, M, notice, select } from '../../shared/builders.ts'
import { today, valid } from '../../shared/business-date.ts'
import { alikePayments, isIssuedInvoice, paymentsOf } from '../../shared/finance.ts'
import { balance } from '../../shared/invoice-status.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { Payment, Pence } from '../../shared/records.ts'
import type { SourceDocumentView } from '../../shared/state.ts'
import { invoicePaymentMethodLabel } from '../common/document-status.ts'
import { categoryChoices } from '../common/expense-categories.ts'
import { element, repaint } from '../common/paint.ts'
import type { UxContext } from '../context.ts'
import type { Opened, Values } from './opened.ts'
import { rowOf } from './statement.ts'

export const FORM = 'ev-operation'
const EXISTING = 'ev-existing'

/** Whether this user may change anything about an original, or record something from it. */
export const mayChange = ({ allowed }: UxContext, { kind }: Pick<SourceDocumentView, 'kind'>) =>
  allowed(kind === 'statement' ? 'bank.import' : 'expenses.manage')

/** What this user may record from an original, by what they choose. */
export function kinds(ux: UxContext, document: SourceDocumentView): Choice[] {
  const { T, allowed } = ux
  if (!mayChange(ux, document)) return []
  return [
    ...(allowed('expenses.manage') ? [['expense', T('Expense')] as const] : []),
    ...(allowed('payments.record') && allowed('invoices.view') && allowed('clients.view')
      ? [['payment', T('Client invoice payment')] as const]
      : []),
  ]
}

const usualKind = ({ kind }: SourceDocumentView) => (kind === 'statement' ? 'payment' : 'expense')

/** What is being entered; of two kinds that a user may not both record, the other one. */
function kindOf(ux: UxContext, { kind }: Opened, document: SourceDocumentView) {
  const wanted = kind ?? usualKind(document)
  const possible = kinds(ux, document).map(([name]) => name)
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

const isOn = (values: Values, name: string) => values[name] === 'on' || values[name] === 'true'

export function form(ux: UxContext, opened: Opened, document: SourceDocumentView): Markup {
  const { T } = ux
  const { values = {}, warning } = opened
  const kind = kindOf(ux, opened, document)
  const date = field(T('Date'), 'date', { type: 'date', value: values['date'] ?? firstDate(document, kind), required: true })
  const amount = field(T('Amount GBP'), 'amount', { type: 'number', value: values['amount'], required: true })
  const fields =
    kind === 'expense'
      ? expenseFields(ux, values, [date, amount], isOn(values, 'vatEligible'))
      : paymentFields(ux, opened, document, values, [date, amount])
  return html`<form data-form="${FORM}" id="${FORM}">
    ${notice(T('Check and enter the values. The original does not change calculations.'))}
    ${select(T('What do you want to record?'), 'kind', kinds(ux, document), kind)}
    ${fields}
    ${warning && notice([warning, check(T('Checked: this is a separate operation'), 'confirmDuplicate', { checked: isOn(values, 'confirmDuplicate') })], { warm: true, role: 'alert' })}
    ${check(T('I checked the document and these values'), 'confirm', { checked: isOn(values, 'confirm'), required: true })}
  </form>`
}

function expenseFields({ T, D }: UxContext, values: Values, first: Content[], vatEligible: boolean): Content {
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
    ${check(T('Valid VAT evidence; eligible for reclaim'), 'vatEligible', {
      checked: vatEligible,
      hint: D().company.vatRegistered && T('Without this tick the VAT is not reclaimed.'),
    })}`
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
  /** From which day on an old invoice takes payments. */
  startsOn?: string
}

/** The invoices that a payment may belong to. Old ones take payments only from statements here. */
export function payable({ D }: UxContext, clientId: string, { kind }: SourceDocumentView): Payable[] {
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

function paymentFields(ux: UxContext, opened: Opened, document: SourceDocumentView, values: Values, first: Content[]): Content {
  const { T, D } = ux
  const { clientId = '', documentId = '' } = values
  const isStatement = document.kind === 'statement'
  const clients = D()
    .clients.toSorted((a, b) => a.name.localeCompare(b.name))
    .map(({ id, name }): Choice => [id, name])
  const target = grid(
    select(T('Client'), 'clientId', [['', T('Choose a client')], ...clients], clientId, { required: true, wide: true }),
    invoiceChoice(ux, document, values),
  )
  const note = field(T(isStatement ? 'Payment reference' : 'Payment reference / note (optional)'), 'note', {
    value: values['note'],
    maxlength: isStatement ? 120 : 500,
  })
  if (!isStatement) {
    const hint = T('Enter the actual payment amount. If there is no issued invoice yet, keep the document unfilled.')
    return [target, grid(first), html`<small>${hint}</small>`, note]
  }

  const row = rowOf(opened)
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
    html`<div id="${EXISTING}" style="display: contents">${existing(ux, document, values)}</div>`,
  ]
}

function invoiceChoice(ux: UxContext, document: SourceDocumentView, { clientId = '', documentId = '' }: Values): Markup {
  const { T } = ux
  // A payment is seldom for what was paid before. It may still be the one that is recorded there.
  const choices = payable(ux, clientId, document)
    .toSorted((a, b) => Number(a.left === 0) - Number(b.left === 0))
    .map(({ id, number, left, historical }): Choice => [id, [number, historical && T('Old invoice'), M(left)].filter(Boolean).join(' · ')])
  const label = T(document.kind === 'statement' ? 'Invoice' : 'Issued invoice')
  return select(label, 'documentId', [['', T('Choose an invoice')], ...choices], documentId, { required: true, wide: true })
}

/** The payments that are on the invoice already and may be this one. */
function existing(ux: UxContext, document: SourceDocumentView, values: Values): Content {
  const { T, day } = ux
  const { clientId = '', documentId = '', date = '', amount } = values
  const chosen = payable(ux, clientId, document).find(({ id }) => id === documentId)
  const matching = chosen && valid(date) ? alikePayments(chosen, date, Math.round(Number(amount) * 100)) : []
  if (chosen?.startsOn && valid(date) && date < chosen.startsOn) {
    return notice(
      T(
        'This old invoice was still unpaid on {day}, and takes no earlier payments. Open it, record the payment with that date, and note the real one in the reference.',
        { day: day(chosen.startsOn) },
      ),
      { warm: true },
    )
  }
  const received = rowOf({ ...(ux.modal as Opened), values })?.amount ?? 0
  if (matching.length === 0) {
    return (
      chosen &&
      chosen.left > 0 &&
      received > chosen.left &&
      notice(
        T('The client paid more than this invoice. If it was for several, open each invoice and record its part with “Record payment”.'),
      )
    )
  }
  return [
    select(
      T('Existing payment'),
      'existingPaymentId',
      [
        ['', T('Choose a payment if it is already recorded')],
        ...matching.map(
          ({ id, date, amount, note, method }): Choice => [
            id,
            `${day(date)} · ${M(amount)} · ${note || invoicePaymentMethodLabel(T, method)}`,
          ],
        ),
      ],
      values['existingPaymentId'],
    ),
    check(T('This is a separate bank payment'), 'separatePayment', { checked: isOn(values, 'separatePayment') }),
  ]
}

/**
 * Another date or amount was typed. Only what follows from it is drawn anew: whoever has just left that field is on the way to the
 * next one, or is pressing a button, and would lose it under their hands.
 */
export function renewExisting(ux: UxContext, document: SourceDocumentView, values: Values) {
  const form = window.document.querySelector(`#${FORM}`)
  form?.querySelector('[role="alert"]')?.remove()
  repaint(form?.querySelector(`#${EXISTING}`) ?? null, html`${existing(ux, document, values)}`)
}

/** Another client was chosen. A list drawn anew would take the next letter of a name that is being typed for the first of another. */
export function renewInvoices(ux: UxContext, document: SourceDocumentView, values: Values) {
  const list = window.document.querySelector<HTMLSelectElement>(`#${FORM} [name="documentId"]`)
  const drawn = element(invoiceChoice(ux, document, values)).querySelector('select')
  if (!list || !drawn) return
  list.replaceChildren(...drawn.children)
  // On their way each of them was the chosen one.
  list.value = values['documentId'] ?? ''
  renewExisting(ux, document, values)
}
