// The register of old invoices: all of them, and one with what is still owed.
import {
  actions as buttons,
  B,
  check,
  choices,
  type Column,
  empty,
  facts,
  field,
  fold,
  folds,
  grid,
  headline,
  items,
  M,
  pounds,
  type Row,
  select,
  submit,
  table,
} from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import type { LineItem } from '../../shared/document-preview.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { OriginalSummary } from '../../shared/old-invoices.ts'
import type { Pence } from '../../shared/records.ts'
import type { MarkUnpaidStatus, OldInvoiceView } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { invoicePaymentMethodLabel, PAYMENT_METHODS } from '../common/document-status.ts'
import type { Actions, Dialogs, Fields, Forms, List, Lists, Modal, UxContext } from '../context.ts'
import { inDocument, pane, release, showOriginal } from '../evidence/evidence.ts'
import { confirm } from '../shell/system-messages.ts'
import { customerChoices, customerOf, whereabouts } from './customers.ts'

export const LIST = 'historical-invoices'
export const DETAIL = 'historical-invoice-detail'
const PAYMENT = 'historical-payment'

const all = ({ D }: Pick<UxContext, 'D'>) => D().historicalReceivables ?? []
const find = (ux: Pick<UxContext, 'D'>, id: unknown) => all(ux).find(invoice => invoice.id === id)

/** Whether somebody may see old invoices: each names its customer. */
export const maySee = ({ allowed }: Pick<UxContext, 'allowed'>) => allowed('invoices.view') && allowed('clients.view')

export const owed = ({ T }: Pick<UxContext, 'T'>, pence: Pence | null): Content =>
  pence === null ? html`<span class="muted">${T('Payment status unknown')}</span>` : M(pence)

// ---- The list

/** The customer whose invoices are listed; empty for all. */
export const chosenCustomer = (modal: Modal | null) =>
  modal?.type === LIST && typeof modal['clientId'] === 'string' ? modal['clientId'] : ''

const isOwed = ({ outstandingPence }: OldInvoiceView) => (outstandingPence ?? 0) > 0

/** What is still owed comes first: among hundreds that were paid, nobody would find it. */
const listed = (ux: UxContext) => {
  const clientId = chosenCustomer(ux.modal)
  return all(ux)
    .filter(invoice => !clientId || invoice.clientId === clientId)
    .toSorted((a, b) => Number(isOwed(b)) - Number(isOwed(a)) || b.issuedOn.localeCompare(a.issuedOn))
}

const showsBalances = ({ modal }: UxContext) => modal?.['showBalances'] !== false

function drawRegister(ux: UxContext, modal: Modal): Markup {
  const { T, allowed } = ux
  const enter = allowed('invoices.create') && B('migration-open-manual', T('Enter old invoice manually'), { class: 'primary' })
  if (all(ux).length === 0) {
    return empty(
      T('No old invoices saved.'),
      T('Invoices from before you used ZRN Pane will appear here, with what your clients still owe.'),
      enter,
    )
  }
  const rows = listed(ux)
  const customers = [['', T('All customers')] as const, ...customerChoices(ux)]
  const total = rows.reduce((sum, { originalPence }) => sum + originalPence, 0)
  return html`<div class="row">${enter}${B('historical-imports', T('Imported invoices'))}</div>
    <div class="row">
      <select name="historical-customer" aria-label="${T('Customer')}">${choices(customers, chosenCustomer(modal))}</select>
      ${rows.length > 0 && check(T('Show balances'), 'historical-show-balances', { checked: showsBalances(ux) })}
      ${rows.length > 0 && html`<span class="push" role="status">${T('Total for old invoices')} <b>${M(total)}</b></span>`}
    </div>
    ${rows.length > 0 ? ux.list('historical') : html`<p role="status">${T('No old invoices saved.')}</p>`}`
}

function drawList(ux: UxContext, invoices: readonly OldInvoiceView[]): Markup {
  const { T, day } = ux
  const balances = showsBalances(ux)
  const columns: Column[] = [
    { label: T('Invoice number') },
    { label: T('Customer') },
    { label: T('Invoice date'), kind: 'date' },
    { label: T('Invoice total (GBP)'), kind: 'number' },
    ...(balances ? [{ label: T('Still owed'), kind: 'number' } as const] : []),
    { label: '', kind: 'buttons' },
  ]
  const rows = invoices.map((invoice): Row => {
    const { id, number, issuedOn, originalPence, outstandingPence } = invoice
    const name = `${T('Open invoice')} ${number}`
    const left = owed(ux, outstandingPence)
    return [
      html`<strong>${number}</strong>`,
      customerOf(ux, invoice),
      day(issuedOn),
      M(originalPence),
      ...(balances ? [outstandingPence ? html`<strong>${left}</strong>` : left] : []),
      B('historical-open', T('Open invoice'), { class: 'small', id, opens: true, 'aria-label': name }),
    ]
  })
  return table(T('Old invoices'), columns, rows)
}

export const lists = {
  historical: { rows: listed, draw: drawList } satisfies List<OldInvoiceView>,
} as Lists

function filter(ux: UxContext, changes: Record<string, unknown>) {
  if (!ux.refreshModal(changes, LIST)) return
  if (document.querySelector('[data-list="historical"]')) ux.renewList('historical')
}

export const change = {
  'historical-customer': (ux, { value }) => filter(ux, { clientId: value }),
  'historical-show-balances': (ux, box) => ux.refreshModal({ showBalances: (box as HTMLInputElement).checked }, LIST),
} satisfies Fields

// ---- One old invoice

const WHY_NOT: Readonly<Partial<Record<MarkUnpaidStatus, Text>>> = {
  closed: 'The opening balance falls in or affects a closed period.',
  overlap: 'Review payment status on the issued invoice with this number.',
  payments: 'Recorded payments protect this opening balance.',
  date: 'An opening balance must start after the invoice date.',
}

const canPay = ({ allowed }: UxContext, { paymentIssuedInvoiceId, outstandingPence }: OldInvoiceView) =>
  allowed('payments.record') && !paymentIssuedInvoiceId && (outstandingPence ?? 0) > 0

/** From the list, or from another dialog, the way leads back there. */
const back = ({ T }: UxContext) => B('close', T('Back to old invoices'), { class: 'small', icon: 'back' })

function drawDetail(ux: UxContext, modal: Modal): Markup {
  const { T, state } = ux
  const invoice = find(ux, modal.id)
  if (!invoice) return html`<p role="alert">${T('No old invoices saved.')}</p>${buttons(back(ux))}`
  const { id, number, originalPence, outstandingPence, original, markUnpaidStatus } = invoice
  const details = html`<div class="stack">${about(ux, invoice)}${history(ux, invoice)}${canPay(ux, invoice) && paymentForm(ux, invoice)}</div>`
  const steps = [
    canPay(ux, invoice) && submit(T('Save payment'), { form: PAYMENT }),
    original && B('historical-original-export', T('Save original PDF'), { id }),
    state.canMarkOldInvoiceUnpaid && markUnpaidStatus === 'allowed' && B('historical-mark-unpaid', T('Mark unpaid'), { id }),
  ]
  return html`<div class="cardhead">${back(ux)}${headline([
    [T('Invoice number'), number],
    [T('Invoice total (GBP)'), M(originalPence)],
    [T('Still owed'), owed(ux, outstandingPence)],
  ])}</div>
    ${original ? html`<div class="beside">${pane(T)}${details}</div>` : details}
    ${steps.some(Boolean) && buttons(...steps)}`
}

/** What an invoice was written for, behind its number of lines. */
export const itemsOf = (T: UxContext['T'], lineItems: readonly LineItem[]): Content =>
  lineItems.length > 0 &&
  fold(
    `${T('Invoice items')} (${lineItems.length})`,
    table(
      T('Invoice items'),
      [{ label: T('Page'), kind: 'number' }, { label: T('Description') }, { label: T('Line amount'), kind: 'number' }],
      lineItems.map(({ page, description, amountPence }) => [page, description, M(amountPence)]),
    ),
  )

function about(ux: UxContext, invoice: OldInvoiceView): Markup {
  const { T, day, D, allowed } = ux
  const { clientId, issuedOn, dueOn, startsOn, openingPence, original, vatNotStated, markUnpaidStatus, paymentIssuedInvoiceId } = invoice
  const client = D().clients.find(({ id }) => id === clientId)
  const why = WHY_NOT[markUnpaidStatus]
  const issued = allowed('invoices.view') && D().documents.find(({ id }) => id === paymentIssuedInvoiceId)
  const { vatPence = null, lineItems = [] } = (ux.modal?.['summary'] as OriginalSummary | null | undefined) ?? {}
  return html`${facts([
    [T('Customer'), client ? whereabouts(client) : customerOf(ux, invoice)],
    [T('Invoice date'), day(issuedOn)],
    ...(dueOn ? [[T('Due date'), day(dueOn)] as const] : []),
    ...(startsOn ? [[T('Opening balance (GBP)'), [owed(ux, openingPence), ` · ${day(startsOn)}`]] as const] : []),
    ...(vatNotStated ? [[T('VAT'), T('VAT not stated')] as const] : []),
    ...(vatPence === null ? [] : [[T('VAT shown on the original'), M(vatPence)] as const]),
    ...(original ? [[T('Original @document'), original.name] as const] : []),
  ])}
    ${why && html`<small>${T(why)}</small>`}
    ${issued && html`<div>${B('open-document', `${T('Open invoice')} ${issued.number ?? ''}`, { class: 'small', id: issued.id })}</div>`}
    ${folds(itemsOf(T, lineItems))}`
}

function history(ux: UxContext, invoice: OldInvoiceView): Content {
  const { T, day } = ux
  const rows = invoice.payments.map(({ date, method, reference, amountPence }) => ({
    main: M(amountPence),
    details: [day(date), invoicePaymentMethodLabel(T, method), reference].filter(Boolean).join(' · '),
  }))
  return html`<section class="stack tight"><h3>${T('Payment history @client')}</h3>
    <small>${T('Payments for this old invoice are shown here. Its old turnover is not added to current reports.')}</small>
    ${rows.length > 0 ? items(rows) : html`<p>${T('No payments recorded yet.')}</p>`}
    ${inDocument(ux, invoice).beside}</section>`
}

function paymentForm({ T }: UxContext, { id, startsOn, outstandingPence }: OldInvoiceView): Markup {
  const methods = PAYMENT_METHODS.map(method => [method, invoicePaymentMethodLabel(T, method)] as const)
  return html`<form data-form="${PAYMENT}" id="${PAYMENT}">
    <input type="hidden" name="id" value="${id}">
    ${grid(
      field(T('Payment date'), 'date', {
        id: 'historical-date',
        type: 'date',
        value: today(),
        min: startsOn,
        max: today(),
        required: true,
      }),
      field(T('Amount received (£)'), 'amount', {
        id: 'historical-amount',
        type: 'number',
        value: pounds(outstandingPence ?? 0),
        required: true,
      }),
      select(T('Payment method'), 'method', methods, 'Bank transfer', { id: 'historical-method' }),
      field(T('Reference (optional)'), 'reference', { id: 'historical-reference', maxlength: 120 }),
    )}
    ${check(T('I have already received this payment.'), 'confirm', { required: true })}
  </form>`
}

/** What its original says is read once, when the invoice is opened. */
async function readOriginal(ux: UxContext, modal: Modal) {
  modal['summary'] = null
  const summary = await ux
    .call('old-invoice-original-summary', { businessId: ux.state.business.id, invoiceId: modal.id ?? '' })
    .catch(() => null)
  if (!summary) return
  modal['summary'] = summary
  ux.refreshModal({}, DETAIL)
}

function detailDrawn(ux: UxContext, modal: Modal) {
  const form = document.querySelector<HTMLElement>(`#${PAYMENT}`)
  // A payment is recorded by its button, never by a key pressed in passing.
  form?.addEventListener('keydown', event => {
    if (event.key === 'Enter' && (event.target as Element).matches('input, select')) event.preventDefault()
  })
  if (!find(ux, modal.id)?.original) return
  const [businessId, invoiceId] = [ux.state.business.id, modal.id ?? '']
  showOriginal(ux, modal, {
    key: `old-invoice:${invoiceId}`,
    load: page => ux.call('old-invoice-page-image', { businessId, invoiceId, page }),
  })
  if (modal['summary'] === undefined) void readOriginal(ux, modal)
}

export const dialogs = {
  [LIST]: { title: 'Old invoices', width: 'wide', draw: drawRegister },
  [DETAIL]: {
    title(ux, { id }) {
      const number = find(ux, id)?.number
      return [ux.T('Old invoice'), number].filter(Boolean).join(' · ')
    },
    width: 'wide',
    draw: drawDetail,
    drawn: detailDrawn,
    closing: release,
  },
} satisfies Dialogs

export const forms = {
  async [PAYMENT](ux, { id = '', date = '', amount = '', method = '', reference = '', confirm }) {
    const { modal, state } = ux
    const invoice = find(ux, id)
    if (!modal || !invoice || !canPay(ux, invoice) || !confirm) return
    const typed = { date, amount, method, reference }
    const expectedRemainingPence = invoice.outstandingPence ?? 0
    // The same payment sent again is the same one; any other value, or another balance, makes it a new one.
    const signature = JSON.stringify([id, expectedRemainingPence, typed])
    if (modal['signature'] !== signature) Object.assign(modal, { signature, operationId: crypto.randomUUID() })
    const scope = ux.currentAccessScope()
    const reply = await ux.call('old-invoice-payment', {
      businessId: state.business.id,
      invoiceId: id,
      confirm: true,
      operationId: String(modal['operationId']),
      expectedRemainingPence,
      ...typed,
    })
    if (ux.currentAccessScope() !== scope) return
    ux.receive(reply.state)
    Object.assign(modal, { signature: undefined, operationId: undefined })
    ux.refreshModal({}, DETAIL)
    ux.notify(ux.T('Payment recorded.'))
  },
} satisfies Forms

export const actions = {
  'historical-list': {
    atOnce: true,
    do(ux, clientId) {
      if (maySee(ux)) ux.open({ type: LIST, clientId }, { over: true })
    },
  },
  'historical-open': {
    atOnce: true,
    do(ux, id) {
      if (maySee(ux) && find(ux, id)) ux.open({ type: DETAIL, id }, { over: true })
    },
  },
  // The issued invoice with the same number leads back to the old one.
  'open-document': {
    only: ({ modal }) => modal?.type === DETAIL,
    atOnce: true,
    do: (ux, id) => ux.open({ type: 'document', id }, { over: true }),
  },
  'historical-original-export': (ux, invoiceId) => ux.call('old-invoice-original-export', { businessId: ux.state.business.id, invoiceId }),
  async 'historical-mark-unpaid'(ux, invoiceId) {
    const { T, state } = ux
    const invoice = find(ux, invoiceId)
    if (invoice?.markUnpaidStatus !== 'allowed') return
    const scope = ux.currentAccessScope()
    const isMeant = await confirm(`${invoice.number}\n${T('Mark this old invoice as unpaid? The full invoice total will be due.')}`)
    if (!isMeant || ux.currentAccessScope() !== scope) return
    const reply = await ux.call('old-invoice-mark-unpaid', {
      businessId: state.business.id,
      invoiceId,
      expectedOpeningPence: invoice.openingPence,
      confirm: true,
    })
    if (ux.currentAccessScope() !== scope) return
    ux.receive(reply.state)
    ux.refreshModal({}, DETAIL)
    ux.notify(T('Invoice marked unpaid.'))
  },
} satisfies Actions
