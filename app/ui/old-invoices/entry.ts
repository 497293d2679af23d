// An old invoice is typed in, looked at once more, and saved. Its original stands beside it.
import { actions as buttons, B, check, facts, field, grid, M, notice, select, submit } from '../../shared/builders.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import { type ChosenOriginal, ENTRY_FIELDS, type Entry, type EntryField, type ReviewedInvoice } from '../../shared/old-invoices.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Dialogs, Field, Fields, Forms, FormValues, Modal, UxContext } from '../context.ts'
import { paint } from '../common/paint.ts'
import { pane, release, showOriginal } from '../evidence/evidence.ts'
import { customerChoices } from './customers.ts'
import { chosenCustomer, DETAIL, maySee, owed } from './register.ts'

export const ENTRY = 'historical-entry'
const FORM = 'migration-manual'

export const ACCEPT_VAT: Text = 'Include invoices with unstated VAT. Save only the printed total. VAT will stay unspecified.'

/** What a file says beside each field. */
export type Notes = Partial<Record<EntryField, string>>

interface Entering extends Modal {
  /** As they are typed. */
  values: Entry
  /** The values as the form began with them, with the original: leaving it asks only once something else stands there. */
  begun: string
  issues: readonly EntryField[]
  /** What would be saved; gone with the next typed letter. */
  review?: (ReviewedInvoice & { clientName: string }) | undefined
  original?: ChosenOriginal | undefined
  /** It is filled from its original, which is no other one then. */
  isOfFile?: boolean
  accepted?: boolean | undefined
  /** The row of a list that it is filled from. */
  row?: number | undefined
  notes?: Notes | undefined
  /** What to look at first. */
  remark?: string | undefined
  /** Whom the file names; perhaps it is a new client. */
  customer?: { name: string; address: string; email?: string } | undefined
  /** What follows once it is saved. Otherwise it is shown. */
  after?: ((ux: UxContext, invoiceId: string) => unknown) | undefined
  /** The clients who were there before somebody went to add one. */
  known?: readonly string[] | undefined
}

const ISSUES = {
  clientId: 'Choose an existing customer',
  number: 'Enter the original number, up to 80 characters.',
  issuedOn: 'Enter an invoice date no later than today.',
  startsOn: 'Choose a date after the invoice date and no later than today.',
  dueOn: 'Choose a due date on or after the invoice date, or leave it blank.',
  originalAmount: 'Enter an invoice total above zero with up to two decimal places.',
  openingAmount: 'Enter a balance from zero to the invoice total.',
} as const satisfies Record<EntryField, Text>

/** What is wrong with a field, in words. */
export type Errors = Partial<Record<EntryField, string>>

export const errorsOf = ({ T }: Pick<UxContext, 'T'>, issues: readonly EntryField[]): Errors =>
  Object.fromEntries(issues.map(name => [name, T(ISSUES[name])]))

/** Of what was sent or read, what belongs to the invoice itself. */
export const entryOf = (values: Partial<FormValues>): Entry =>
  Object.fromEntries(ENTRY_FIELDS.map(name => [name, values[name] ?? ''])) as Record<EntryField, string>

const contents = ({ values, original }: Pick<Entering, 'values' | 'original'>) => JSON.stringify([values, original?.id])

const focus = (selector: string) => document.querySelector<HTMLElement>(`#modalroot ${selector}`)?.focus()

/** Opens the form with what is known already. */
export function enter(
  ux: UxContext,
  known: Partial<Entry>,
  { over = true, ...more }: Pick<Entering, 'row' | 'notes' | 'remark' | 'customer' | 'original' | 'after'> & { over?: boolean } = {},
) {
  const values = entryOf(known)
  ux.open(
    {
      type: ENTRY,
      values,
      begun: contents({ values, original: more.original }),
      issues: [],
      isOfFile: more.original !== undefined,
      ...more,
    },
    { over },
  )
  if (!more.notes) return
  // On to what the file doesn't tell.
  const lacking = [...document.querySelectorAll<HTMLInputElement>(`#${FORM} [required]`)].find(({ value }) => !value)
  if (lacking) lacking.focus()
  else focus('.actions .btn')
}

export const mayEnter = (ux: Pick<UxContext, 'allowed'>) => maySee(ux) && ux.allowed('invoices.create')

/** Whether an invoice may be saved for reference only: the cloud would want to know what is owed. */
const allowsUnknown = ({ state: { cloudSync, workspace } }: UxContext) => !cloudSync || workspace.storage.syncMode === 'local'

function draw(ux: UxContext, modal: Modal): Markup {
  const { T, D, allowed } = ux
  const opened = modal as Entering
  const { original, remark } = opened
  const addClient =
    allowed('clients.edit') && B('migration-client', T('Add client'), { class: D().clients.length > 0 ? 'small' : 'primary', icon: 'add' })
  const isFirst = D().clients.length === 0
  const form = isFirst
    ? html`<div class="stack">${notice(T('Add a customer before reviewing an old invoice.'), { warm: true })}</div>`
    : html`<div class="stack">${remark && notice(remark, { warm: true })}${entryForm(ux, opened, addClient)}${result(ux, opened)}</div>`
  // Who the customer is stands on the original.
  return html`${original ? html`<div class="beside">${pane(T)}${form}</div>` : form}
    ${isFirst ? buttons(addClient, B('close', T('Back'))) : buttons(steps(ux, opened))}`
}

/** What comes next: to look at what is typed, and then to save it. */
const steps = ({ T }: UxContext, { review, original, accepted, isOfFile }: Entering): Markup =>
  html`${
    review
      ? B('migration-manual-save', T('Save old invoice'), {
          class: 'primary',
          disabled: original?.requiresUnspecifiedVAT === true && !accepted,
        })
      : submit(T('Preview old invoice'), { form: FORM })
  }${!isOfFile && B('migration-original-choose', T('Choose original PDF'))}${B('close', T('Back'))}`

function entryForm(ux: UxContext, { values, issues, known, notes = {} }: Entering, addClient: Content): Markup {
  const { T, D } = ux
  const added = known && D().clients.find(({ id }) => !known.includes(id))?.id
  const customers = [['', T('Choose an existing customer')] as const, ...customerChoices(ux)]
  const errors = errorsOf(ux, issues)
  return html`<form data-form="${FORM}" id="${FORM}">
    <div class="stack tight">
      <div class="row">${select(T('Customer'), 'clientId', customers, added ?? values.clientId, { required: true, error: errors.clientId, 'aria-describedby': [errors.clientId && 'clientId-error', notes.clientId && 'clientId-note'] })}${addClient}</div>
      ${notes.clientId && html`<small id="clientId-note">${notes.clientId}</small>`}
    </div>
    ${invoiceFields(ux, { values, errors, notes })}
  </form>`
}

/** All that is typed of an old invoice, but for its customer. */
export function invoiceFields(ux: UxContext, { values, errors, notes }: { values: Entry; errors: Errors; notes: Notes }): Markup {
  const { T } = ux
  const isOptional = allowsUnknown(ux)
  const balance = isOptional
    ? 'Leave blank if you do not know the payment status. Enter 0 if paid, or enter the amount still owed.'
    : 'Enter what the customer still owed at the start of that day. Enter 0 if nothing was due.'
  const hints = (name: EntryField, hint: Text) => html`${notes[name] && html`<b>${notes[name]}</b><br>`}${T(hint)}`
  const amount = { type: 'number', maxlength: 13 } as const
  return grid(
    field(T('Invoice number'), 'number', {
      value: values.number,
      maxlength: 80,
      required: true,
      error: errors.number,
      hint: notes.number,
      autocomplete: 'off',
    }),
    field(T('Invoice date'), 'issuedOn', {
      type: 'date',
      value: values.issuedOn,
      required: true,
      error: errors.issuedOn,
      hint: notes.issuedOn,
    }),
    field(T('Due date'), 'dueOn', { type: 'date', value: values.dueOn, error: errors.dueOn, hint: notes.dueOn }),
    field(T('Invoice total (GBP)'), 'originalAmount', {
      ...amount,
      value: values.originalAmount,
      required: true,
      error: errors.originalAmount,
      hint: notes.originalAmount,
    }),
    field(T('Opening balance (GBP)'), 'openingAmount', {
      ...amount,
      value: values.openingAmount,
      required: !isOptional,
      error: errors.openingAmount,
      hint: hints('openingAmount', balance),
    }),
    field(T('Opening balance date'), 'startsOn', {
      type: 'date',
      value: values.startsOn,
      error: errors.startsOn,
      hint: T('When you enter a balance, this defaults to today.'),
    }),
  )
}

function result(ux: UxContext, { review, original, accepted }: Entering): Content {
  const { T, day } = ux
  if (!review) return false
  const { clientName, number, issuedOn, startsOn, dueOn, originalPence, openingPence } = review
  return html`<section class="stack" id="manual-invoice-review-result" role="status">
    ${notice(T('Manual preview. No invoice or payment has been saved.'))}
    ${facts([
      [T('Customer'), clientName],
      [T('Invoice number'), number],
      [T('Invoice date'), day(issuedOn)],
      ...(dueOn ? [[T('Due date'), day(dueOn)] as const] : []),
      [T('Invoice total (GBP)'), M(originalPence)],
      [T('Opening balance (GBP)'), [owed(ux, openingPence), startsOn && ` · ${day(startsOn)}`]],
      ...(original ? [[T('Original PDF (optional)'), original.name] as const] : []),
    ])}
    ${original?.requiresUnspecifiedVAT && check(T(ACCEPT_VAT), 'manual-accept-vat', { checked: accepted })}
  </section>`
}

/**
 * What is typed outlives every repaint. It was not looked at yet, so what was said of it goes; by hand, since a date that is drawn anew
 * while somebody types it begins again with its day.
 */
function remember(ux: UxContext, field: Field) {
  const modal = ux.modal as Entering | null
  if (modal?.type !== ENTRY || !field.form) return
  modal.values = entryOf(Object.fromEntries(new FormData(field.form)) as FormValues)
  modal.known = undefined
  modal.issues = modal.issues.filter(issue => issue !== field.name)
  field.removeAttribute('aria-invalid')
  document.querySelector(`#${field.id}-error`)?.remove()
  if (!modal.review) return
  Object.assign(modal, { review: undefined, accepted: false })
  document.querySelector('#manual-invoice-review-result')?.remove()
  paint(document.querySelector('#modalroot .actions'), steps(ux, modal))
}

/** Fills the pane beside the form with the original that was chosen, if there is one. */
export function showChosen(ux: UxContext, modal: Modal) {
  const { original } = modal as Modal & { original?: ChosenOriginal }
  if (!original) return
  const [businessId, originalId] = [ux.state.business.id, original.id]
  showOriginal(ux, modal, {
    key: `chosen:${originalId}`,
    load: page => ux.call('chosen-original-page-image', { businessId, originalId, page }),
  })
}

export const dialogs = {
  [ENTRY]: {
    title({ T }, modal) {
      const { row, original } = modal as Entering
      return [T('Old invoice'), row === undefined ? original?.name : `${T('Row')} ${row}`].filter(Boolean).join(' · ')
    },
    width: 'wide',
    first: '[name="clientId"]',
    draw,
    drawn: showChosen,
    closing: release,
    draft: (_, modal) => contents(modal as Entering) !== (modal as Entering).begun && FORM,
  },
} satisfies Dialogs

export const forms = {
  [FORM]: {
    input: remember,
    change: remember,
    async send(ux, sent) {
      const modal = ux.modal as Entering | null
      if (modal?.type !== ENTRY || !mayEnter(ux)) return
      const values = entryOf(sent)
      modal.values = values
      const { issues, invoice, clientName } = await ux.call('old-invoice-review', values)
      // Something else is typed by now.
      if (modal.values !== values) return
      ux.refreshModal({ issues, review: invoice && { ...invoice, clientName }, accepted: false }, ENTRY)
      focus(issues.length > 0 ? '[aria-invalid="true"]' : '.actions .btn:enabled')
    },
  },
} satisfies Forms

export const change = {
  'manual-accept-vat': (ux, box) => ux.refreshModal({ accepted: (box as HTMLInputElement).checked }, ENTRY),
} satisfies Fields

export const actions = {
  'migration-open-manual': {
    atOnce: true,
    do(ux) {
      if (mayEnter(ux)) enter(ux, { clientId: chosenCustomer(ux.modal) })
    },
  },
  'migration-client': {
    atOnce: true,
    do(ux) {
      if (ux.modal) ux.modal['known'] = ux.D().clients.map(({ id }) => id)
      const { customer } = (ux.modal ?? {}) as Partial<Entering>
      ux.open({ type: 'client', ...(customer && { given: customer }) }, { over: true })
    },
  },
  async 'migration-original-choose'(ux) {
    const modal = ux.modal as Entering | null
    if (modal?.type !== ENTRY) return
    const original = await ux.call('old-invoice-original-choose', { businessId: ux.state.business.id })
    if (!original) return
    const isOther = original.id !== modal.original?.id
    ux.refreshModal({ original, ...(isOther && { review: undefined, accepted: false }) }, ENTRY)
  },
  async 'migration-manual-save'(ux) {
    const modal = ux.modal as Entering | null
    if (modal?.type !== ENTRY || !modal.review || !mayEnter(ux)) return
    const { values, original, accepted } = modal
    const scope = ux.currentAccessScope()
    const { state, invoiceId, duplicate } = await ux.call('old-invoice-save', {
      businessId: ux.state.business.id,
      originalId: original?.id ?? '',
      confirm: true,
      invoice: values,
      ...(accepted && { acceptUnspecifiedVAT: true }),
    })
    if (ux.currentAccessScope() !== scope) return
    ux.receive(state)
    if (modal.after) await modal.after(ux, invoiceId)
    else ux.open({ type: DETAIL, id: invoiceId })
    ux.notify(ux.T(duplicate ? 'Already saved' : 'Old invoice saved.'))
  },
} satisfies Actions
