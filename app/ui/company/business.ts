// A business is one legal entity for good: it gets its name in the selector here, rests in the archive, or goes on as another one.
import { actions as buttons, B, card, check, facts, field, grid, M, notice, select, submit, topic } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { sum } from '../../shared/money-math.ts'
import type { BusinessType } from '../../shared/records.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { BusinessTransitionPlan, TransitionResult } from '../../shared/transition.ts'
import { bal, unpaidDocuments } from '../common/document-status.ts'
import { businessType, isSole } from '../common/is-sole.ts'
import type { Actions, Dialogs, Field, Forms, Modal, UxContext } from '../context.ts'

const TYPES = {
  limited: 'Limited company · LTD',
  sole: 'Self-employed · Sole trader',
} as const satisfies Record<BusinessType, Text>

const SEPARATE: Text = 'Each legal business keeps its own invoices, payments, tax records, password and recovery key.'
const STAYS: Text =
  'Invoices, payments, expenses, workers, holiday balances, VAT registration, bank details and email credentials are kept in the original business.'
const PASSWORD: Text =
  'The new business uses this same local password and a separate encryption key. Export its new recovery key after opening it.'
const REPEATS =
  'Repeat invoices: {count}. Stop them here and set them up in the new business, or that work will be invoiced twice or not at all.'
const SAME: Text =
  'The type of business stays the same, so your invoice numbers continue. For this year’s tax, add up the profits of both businesses.'
const LAST_RETURN: Text =
  'You still have to send a tax return for your time as a sole trader. Its figures stay in the current business, and the new one does not remind you of it.'
const UNPAID =
  'Unpaid invoices stay in the current business: {amount}. Once it is archived, it shows no late invoices and sends no reminders until you reopen it.'
const ARCHIVED: Text =
  'Archived records can be downloaded or exported for your accountant. Reopen this business to change records, record late payments or send invoices.'

/** The business among the others of this computer. Its label stands only in the selector, never on a document. */
export const settings = ({ T, state }: UxContext): Markup =>
  card(
    topic(
      T('Business structure & history'),
      T(SEPARATE),
      html`<form data-form="x-business-rename">
        ${grid(field(T('Label in business selector'), 'label', { value: state.business.label, required: true, maxlength: 80, wide: true }))}
        ${submit(T('Save label'), { class: '' })}
      </form>`,
      state.currentUser.role === 'Owner' &&
        html`<div class="row">${B('bu-new', T('Move activity to a new business'))}${B('bu-status', T('Archive this business'))}</div>`,
    ),
  )

/**
 * A business with a history can't turn into another kind. Choosing one in its details leads to a new business instead; true if it was
 * so.
 */
export function typeChanged(field: Field, ux: UxContext): boolean {
  const { state, open } = ux
  const before = businessType(ux)
  if (field.name !== 'businessType' || field.form?.dataset['form'] !== 'company') return false
  if (!state.businessLifecycle.hasFinancialHistory || field.value === before) return false
  const wanted = field.value
  field.value = before
  open({ type: 'bu-transition', businessType: wanted })
  return true
}

function transitionForm({ T }: UxContext, { businessType }: Modal): Markup {
  const ticked = { checked: true }
  return html`<form data-form="bu-transition">
    <p>${T(SEPARATE)}</p>
    ${grid(
      field(T('New business name'), 'name', { required: true, maxlength: 150, long: true }),
      select(
        T('Legal business type'),
        'businessType',
        Object.entries(TYPES).map(([type, label]) => [type, T(label)]),
        String(businessType),
        { wide: true },
      ),
      field(T('New business start date'), 'effectiveDate', { type: 'date', value: today(), required: true }),
    )}
    <div class="stack tight">
      ${check(T('Copy active clients'), 'copyClients', ticked)}
      ${check(T('Copy services and rates'), 'copyServices', ticked)}
      ${check(T('Copy address, contact email, phone and website'), 'copyContactDetails', ticked)}
      ${check(T('Archive the current business after creating the new one'), 'archiveSource', ticked)}
    </div>
    <small>${T(STAYS)}</small>
    ${buttons(submit(T('Review before creating')), B('close', T('Cancel')))}
  </form>`
}

function review(ux: UxContext, { plan: given }: Modal): Markup {
  const { T, day, D } = ux
  const { recurring, documents, historicalReceivables = [] } = D()
  const repeats = recurring.filter(({ active, cancelledAt }) => active && !cancelledAt).length
  const old = historicalReceivables.filter(({ paymentIssuedInvoiceId }) => !paymentIssuedInvoiceId)
  const unpaid = sum(unpaidDocuments(documents), bal) + sum(old, ({ outstandingPence }) => outstandingPence ?? 0)
  const { sourceLabel, newLabel, businessType: type, effectiveDate, clients, services } = given as BusinessTransitionPlan
  // Somebody whose VAT registration begins is still the same company, to its clients and for its tax.
  const goesOn = type === businessType(ux)
  return html`<form data-form="bu-confirm">
    <h3>${sourceLabel} → ${newLabel}</h3>
    ${facts([
      [T('Legal business type'), T(TYPES[type])],
      [T('New business start date'), day(effectiveDate)],
      [T('Copy active clients'), clients],
      [T('Copy services and rates'), services],
    ])}
    <p>${T(STAYS)} ${!goesOn && T('New invoice numbering starts at 1 and can be changed in settings.')}</p>
    ${repeats > 0 && notice(T(REPEATS, { count: repeats }), { warm: true })}
    ${(goesOn || isSole(ux)) && notice(T(goesOn ? SAME : LAST_RETURN), { warm: true })}
    ${unpaid > 0 && notice(T(UNPAID, { amount: M(unpaid) }), { warm: true })}
    <small>${T(PASSWORD)}</small>
    ${field(T('Your current local password'), 'password', { type: 'password', required: true, autocomplete: 'current-password' })}
    ${check(T('I confirm this is a separate business. Keep the original financial history unchanged.'), 'confirm', { required: true })}
    ${buttons(submit(T('Move activity to a new business')), B('close', T('Cancel')))}
  </form>`
}

function result({ T }: UxContext, { result: given }: Modal): Markup {
  const { profileId, archiveNeedsReview, metadataNeedsReview } = given as TransitionResult
  const text = 'The new business was saved. Review the archive or business-selector warning before continuing.'
  return html`<p>${T(PASSWORD)}</p>
    ${(archiveNeedsReview || metadataNeedsReview) && notice(T(text), { warm: true })}
    ${buttons(B('bu-open', T('Open new business'), { class: 'primary', id: profileId }), B('close', T('Keep current business open')))}`
}

const statusLabel = (archive: unknown): Text => (archive ? 'Archive this business' : 'Reopen this business')

const statusForm = ({ T }: UxContext, { archived }: Modal): Markup => html`<form data-form="bu-status">
    <p>${T(ARCHIVED)}</p>
    ${!archived && html`<p>${T('If the work goes on in another business, write new invoices there, with its VAT, and archive this one again when you are done.')}</p>`}
    ${check(T('Confirm this reversible change. Your records will be kept.'), 'confirm', { required: true })}
    ${buttons(submit(T(statusLabel(archived))), B('close', T('Cancel')))}
  </form>`

export const actions = {
  'bu-new': {
    atOnce: true,
    do: ux => ux.open({ type: 'bu-transition', businessType: isSole(ux) ? 'limited' : 'sole' }),
  },
  'bu-status': { atOnce: true, do: ({ open, state }) => open({ type: 'bu-status', archived: !state.businessLifecycle.archived }) },
  'bu-open': ({ switchBusiness }, id) => switchBusiness(id),
} satisfies Actions

export const dialogs = {
  'bu-transition': { title: 'Move activity to a new business', draw: transitionForm },
  'bu-review': { title: 'Review before creating', draw: review },
  'bu-result': { title: 'Separate business created', width: 'compact', first: '.actions .btn', draw: result },
  'bu-status': { title: ({ T }, { archived }) => T(statusLabel(archived)), width: 'compact', draw: statusForm },
} satisfies Dialogs

export const forms = {
  async 'bu-transition'({ call, open }, { name = '', businessType, effectiveDate = '', ...ticked }) {
    const plan = await call('business-transition-preview', {
      name,
      businessType: businessType === 'sole' ? 'sole' : 'limited',
      effectiveDate,
      copyClients: 'copyClients' in ticked,
      copyServices: 'copyServices' in ticked,
      copyContactDetails: 'copyContactDetails' in ticked,
      archiveSource: 'archiveSource' in ticked,
    })
    open({ type: 'bu-review', plan })
  },

  async 'bu-confirm'({ modal, call, open, receive }, { password = '', ...values }) {
    const plan = modal?.['plan'] as BusinessTransitionPlan | undefined
    if (!plan) return
    const result = await call('business-transition-confirm', { token: plan.token, password, confirm: 'confirm' in values })
    receive(result.state)
    open({ type: 'bu-result', result })
  },

  'bu-status': {
    draft: false,
    async send({ modal, call, close, receive }, values) {
      const next = await call('business-status-set', { archived: modal?.['archived'] === true, confirm: 'confirm' in values })
      close()
      receive(next)
    },
  },
} satisfies Forms
