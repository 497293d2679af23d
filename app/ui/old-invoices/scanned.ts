// One file that a check has found: its own page, what was read from it, and what becomes of that.
import {
  actions as buttons,
  B,
  check,
  type Choice,
  field,
  fold,
  folds,
  grid,
  M,
  notice,
  select,
  submit,
  table,
} from '../../shared/builders.ts'
import type { DocumentPreview, PreviewFields } from '../../shared/document-preview.ts'
import { type ItemReply, MAX_ITEMS, type NewCustomer } from '../../shared/folder-import.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import type { Entry } from '../../shared/old-invoices.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Dialogs, Forms, FormValues, Modal, UxContext } from '../context.ts'
import { pane, release } from '../evidence/evidence.ts'
import { customerChoices, whereabouts } from './customers.ts'
import { ACCEPT_VAT, enter, entryOf, type Errors, errorsOf, invoiceFields, showChosen } from './entry.ts'
import { goOn, IMPORT, intakeOf, look, type Reviewed } from './intake.ts'
import { fillFrom, notes, proposed, recipient, unread } from './read.ts'
import { itemsOf } from './register.ts'
import { LOCAL_ONLY } from './results.ts'
import { CUSTOMER_DETAIL, isDoubtful, NOT_OWED } from './states.ts'

const DOCUMENT = 'invoice-migration-document'
const FORM = 'migration-batch-review'
/** The choice of a customer who isn't there yet. */
const NEW = '__new'
/** One who is added with another document of the list: what follows is the id of that. */
const FROM_LIST = `${NEW}:`

interface Opened extends Modal, ItemReply {
  id: string
  values: FormValues
  errors: Errors & { customerName?: string }
  /** After this one the next one is opened. */
  goesOn?: boolean
}

// ---- What was read

const FIELDS = {
  supplier: 'Supplier',
  reference: 'Invoice number',
  issuedOn: 'Invoice date',
  dueOn: 'Due date',
  customer: 'Customer',
  customerAddress: 'Customer address',
  customerEmail: 'Customer email',
  customerFirstName: 'First name',
  customerLastName: 'Last name',
  netPence: 'Net amount',
  vatPence: 'VAT',
  totalPence: 'Invoice total',
} as const satisfies Record<keyof PreviewFields, Text>

/** Each value beside the lines that it was read from. */
export function read({ T, day }: UxContext, { fields }: Pick<DocumentPreview, 'fields'>): Markup {
  const shown = (name: string, value: string | number) => {
    if (typeof value === 'number') return M(value)
    return name === 'issuedOn' || name === 'dueOn' ? day(value) : value
  }
  const rows = (Object.keys(FIELDS) as (keyof PreviewFields)[])
    .filter(name => fields[name].status !== 'missing' || !/Name$|Email$/.test(name))
    .map(name => {
      const { status, value, evidence } = fields[name]
      const text = status === 'suggested' ? shown(name, value) : T(status === 'missing' ? 'Missing' : 'Check source')
      const lines = new Set(evidence.map(({ page, text }) => `${T('Page')} ${page} · ${text}`))
      return [T(FIELDS[name]), html`<strong>${text}</strong>`, [...lines].map(line => html`<small>${line}</small>`)]
    })
  return table(T('What was read'), [{ label: T('Field') }, { label: T('Preview') }, { label: T('Source') }], rows)
}

const WRONG_SELLER: Text = 'Check the seller and printed total in the original. Open the company that issued the invoice.'
const UNKNOWN_SELLER: Text = 'The seller could not be read. Save this invoice only if your company issued it.'

/** What a person has to look at, or why nothing can be saved. */
function remarks(ux: UxContext, { preview, original }: ItemReply): string[] {
  const { T } = ux
  const { fields, customerReviewDetail, warnings, localSave, invoiceDirection, requiresUnspecifiedVAT, isSelfBilled } = preview
  if (preview.manualInvoiceScan) return [localSave ? unread(ux, preview) : T(LOCAL_ONLY)]
  const isSales = invoiceDirection === 'sales' || (isSelfBilled && invoiceDirection === 'unknown')
  const isOwn = isSales && (original !== undefined || !requiresUnspecifiedVAT)
  const mayBeOwn = invoiceDirection === 'unknown' && original !== undefined && fields.supplier.value === null
  const texts: (Text | false | undefined)[] = [
    customerReviewDetail && CUSTOMER_DETAIL[customerReviewDetail],
    localSave && !isOwn && (mayBeOwn ? UNKNOWN_SELLER : WRONG_SELLER),
    warnings.includes('non_sterling_currency') && 'Only GBP is supported',
    warnings.includes('may_not_be_owed') && NOT_OWED,
    warnings.includes('receipt_adjustment_needs_review') && 'Review the refund, return or void on the original receipt.',
    !localSave && LOCAL_ONLY,
  ]
  return [...texts.map(text => (text ? T(text) : '')), unread(ux, preview)].filter(Boolean)
}

// ---- What is taken over

/** As it was left in the list, or as it was read. */
function valuesOf({ preview }: ItemReply, earlier: Reviewed | undefined): FormValues {
  const { clientId = '', ...values } = earlier ? earlier.values : { ...proposed(preview), customer: preview.newCustomer ?? null }
  const { customer, ...typed } = values
  const given = customer ?? preview.newCustomer ?? recipient(preview.fields)
  return {
    ...(typed as Partial<Entry>),
    clientId: clientId || (customer ? NEW : ''),
    customerName: given.name,
    customerAddress: given.address,
    customerEmail: given.email ?? '',
    ...(earlier?.acceptsVAT && { confirmPrintedTotal: 'on' }),
  }
}

/** Only what is certainly the user's own, and can be read to its end, is saved with others. */
const canSave = ({ original, preview: { invoiceDirection, localSave, pagesWithoutText } }: ItemReply) =>
  original !== undefined && localSave && invoiceDirection === 'sales' && pagesWithoutText.length === 0

function draw(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const opened = modal as Opened
  const { preview, original } = opened
  const back = B('close', T('Back to import results'))
  const details = html`<div class="stack">
    ${remarks(ux, opened).map(text => notice(text, { warm: true }))}
    ${canSave(opened) && form(ux, opened)}
    ${folds(itemsOf(T, preview.lineItems ?? []), fold(T('What was read'), read(ux, preview), { open: !canSave(opened) }))}
  </div>`
  return html`${original ? html`<div class="beside">${pane(T)}${details}</div>` : details}
    ${buttons(
      canSave(opened) && submit(T('Add to reviewed documents'), { form: FORM }),
      canSave(opened) && nextOf(ux, opened.id) && B('migration-batch-next', T('Add and open the next one')),
      back,
    )}`
}

/** The next file on the page that wants a look. */
function nextOf(ux: UxContext, id: string) {
  const intake = intakeOf(ux)
  const { rows = [] } = intake.results ?? {}
  return rows.slice(rows.findIndex(row => row.id === id) + 1).find(row => isDoubtful(intake, row))
}

/** The customers whom other documents of the list add, each once. */
function added(ux: UxContext, id: string): [id: string, customer: NewCustomer][] {
  const found = new Map<string, [string, NewCustomer]>()
  for (const { id: other, values } of intakeOf(ux).reviewed) {
    if (other !== id && values.customer) found.set(JSON.stringify(values.customer), [other, values.customer])
  }
  return [...found.values()]
}

function form(ux: UxContext, { id, preview, values, errors }: Opened): Markup {
  const { T, allowed } = ux
  const chosen = values['clientId']
  const isNew = chosen === NEW
  const unclear = notes(ux, preview)
  const { netPence, vatPence } = preview.fields
  const amounts = [
    netPence.value !== null && `${T('Net amount')} ${M(netPence.value)}`,
    vatPence.value !== null && `${T('VAT')} ${M(vatPence.value)}`,
  ].filter(Boolean)
  const choices: Choice[] = [
    ['', T('Choose an existing customer')],
    ...(allowed('clients.edit') ? [[NEW, [T('Add new customer'), values['customerName']].filter(Boolean).join(': ')] as const] : []),
    ...added(ux, id).map(([other, customer]) => [FROM_LIST + other, `${T('Add new customer')}: ${whereabouts(customer)}`] as const),
    ...customerChoices(ux, ({ active }) => active),
  ]
  return html`<form data-form="${FORM}" id="${FORM}">
    <small>${[T('Check these values against the original.'), ...amounts].join(' · ')}</small>
    ${select(T('Customer'), 'clientId', choices, chosen, { required: true, error: errors.clientId, hint: unclear.clientId })}
    <fieldset${attributes({ id: 'folder-review-new', hidden: !isNew, disabled: !isNew, 'aria-label': T('Add new customer') })}>${grid(
      field(T('Customer name'), 'customerName', {
        value: values['customerName'],
        maxlength: 150,
        required: true,
        error: errors.customerName,
      }),
      field(T('Customer email'), 'customerEmail', { type: 'email', value: values['customerEmail'], maxlength: 254 }),
      field(T('Customer address'), 'customerAddress', { value: values['customerAddress'], long: true }),
    )}</fieldset>
    ${invoiceFields(ux, { values: entryOf(values), errors, notes: unclear })}
    ${preview.requiresUnspecifiedVAT && check(T(ACCEPT_VAT), 'confirmPrintedTotal', { required: true, checked: values['confirmPrintedTotal'] === 'on' })}
  </form>`
}

export const dialogs = {
  [DOCUMENT]: {
    title: (_, modal) => (modal as Opened).preview.filename.split('/').at(-1) ?? '',
    width: 'wide',
    first: `#${FORM} :is(select, input), .actions .btn`,
    draw,
    drawn: showChosen,
    closing: release,
  },
} satisfies Dialogs

/** Opens a file of the results. `over`: it lies over them, and not in place of another file. */
async function open(ux: UxContext, id: string, options: { over: boolean }) {
  const intake = intakeOf(ux)
  const item = await ux.call('folder-item', { businessId: ux.state.business.id, id })
  if (intakeOf(ux) !== intake) return
  if (!item) {
    await look(ux)
    return
  }
  const { preview, original } = item
  if (original && preview.localSave && !canSave(item)) {
    // It is checked beside its page, and saved by itself.
    const after = async (ux: UxContext) => {
      const next = nextOf(ux, id)
      ux.close()
      await look(ux)
      if (next) goOn(`tbody [data-id="${next.id}"]`)
    }
    const remark = remarks(ux, item).join(' ')
    if (preview.manualInvoiceScan) enter(ux, {}, { ...options, original, after, remark })
    else fillFrom(ux, preview, { ...options, original, after, remark })
    return
  }
  const earlier = intake.reviewed.find(other => other.id === id && other.digest === item.digest)
  ux.open({ type: DOCUMENT, ...item, id, values: valuesOf(item, earlier), errors: {} }, options)
}

export const actions = {
  'migration-folder-item': (ux, id) => open(ux, id, { over: true }),
  'migration-batch-next': {
    atOnce: true,
    do(ux) {
      if (ux.modal?.type !== DOCUMENT) return
      const form = document.querySelector<HTMLFormElement>(`#${FORM}`)
      Object.assign(ux.modal, { goesOn: form?.matches(':valid') })
      form?.requestSubmit()
    },
  },
  'migration-batch-remove': {
    atOnce: true,
    do(ux, id) {
      const intake = intakeOf(ux)
      Object.assign(intake, { reviewed: intake.reviewed.filter(other => other.id !== id), failure: '' })
      ux.refreshModal({}, IMPORT)
      focusSave()
    },
  },
} satisfies Actions

const same = (one = '', other = '') => one.trim().toLowerCase() === other.trim().toLowerCase()

/**
 * There is a client of that name already, or another one is added with other details; or the customer has an invoice of that number.
 * `isTyped`: nobody has chosen the customer from the list.
 */
function doubles(ux: UxContext, id: string, { clientId, customer, number }: Reviewed['values'], isTyped: boolean): Opened['errors'] {
  const { D, T } = ux
  const { clients, documents, historicalReceivables = [] } = D()
  const others = intakeOf(ux).reviewed.filter(other => other.id !== id)
  if (customer && isTyped) {
    const isOther = ({ name, address }: NewCustomer) => same(name, customer.name) && !same(address, customer.address)
    const isKnown =
      clients.some(({ name }) => same(name, customer.name)) || others.some(({ values }) => values.customer && isOther(values.customer))
    if (isKnown) return { customerName: T('You already have a client with this name. Choose them in the list above.') }
  }
  const isTheirs = ({ values }: Reviewed) => values.clientId === clientId && same(values.customer?.name, customer?.name)
  if (others.some(other => isTheirs(other) && same(other.values.number, number))) {
    return { number: T('Several files use this invoice number. Compare the originals.') }
  }
  const invoices = [...documents.filter(({ kind }) => kind === 'invoice'), ...historicalReceivables]
  const isTaken = invoices.some(other => other.clientId === clientId && same(other.number ?? '', number))
  return isTaken ? { number: T('Invoice number already recorded for this customer') } : {}
}

const focusSave = () => goOn('[data-action="migration-batch-save"]')

export const forms = {
  [FORM]: {
    change: {
      clientId(_, { value }) {
        const fields = document.querySelector<HTMLFieldSetElement>('#folder-review-new')
        if (fields) fields.hidden = fields.disabled = value !== NEW
      },
    },
    async send(ux, sent) {
      const modal = ux.modal as Opened | null
      if (modal?.type !== DOCUMENT) return
      const { id, digest, size, preview, goesOn } = modal
      modal.goesOn = false
      const intake = intakeOf(ux)
      const others = intake.reviewed.filter(other => other.id !== id)
      if (others.length >= MAX_ITEMS) {
        ux.notify(ux.T('Save the current list before adding more than 50 documents.'))
        return
      }
      const chosen = sent['clientId'] ?? ''
      const isNew = chosen.startsWith(NEW)
      const entry = { ...entryOf(sent), ...(isNew && { clientId: '' }) }
      const { customerName: name = '', customerAddress: address = '', customerEmail: email = '' } = sent
      const listed = others.find(other => FROM_LIST + other.id === chosen)?.values.customer
      const customer = isNew ? (listed ?? { name, address, ...(email && { email }) }) : null
      // What is wrong is said now, at its field, and not once fifty of them are saved.
      const { issues } = await ux.call('old-invoice-review', entry)
      if (intakeOf(ux) !== intake) return
      const errors = {
        ...errorsOf(
          ux,
          issues.filter(issue => !(isNew && issue === 'clientId')),
        ),
        ...doubles(ux, id, { ...entry, customer }, !listed),
      }
      if (Object.keys(errors).length > 0) {
        ux.refreshModal({ errors, values: sent }, DOCUMENT)
        goOn('[aria-invalid="true"]')
        return
      }
      const acceptsVAT = preview.requiresUnspecifiedVAT === true && sent['confirmPrintedTotal'] === 'on'
      Object.assign(intake, {
        reviewed: [...others, { id, digest, name: preview.filename, kind: 'invoice', values: { ...entry, customer }, acceptsVAT, size }],
        failure: '',
      })
      const next = goesOn && nextOf(ux, id)
      if (next) {
        await open(ux, next.id, { over: false })
        return
      }
      ux.close()
      focusSave()
    },
  },
} satisfies Forms
