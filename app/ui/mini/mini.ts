// The small edition: invoices, workers and clients. It has pages, lists and an invoice view of its own; all else is as in the full one.
import {
  actions as buttons,
  area,
  B,
  card,
  check,
  choices,
  empty,
  facts,
  field,
  grid,
  inOneLine,
  items,
  M,
  submit,
  table,
} from '../../shared/builders.ts'
import { attributes, type Content, html, type Markup, nothing } from '../../shared/markup.ts'
import type { Client } from '../../shared/records.ts'
import type { VisibleDocument, VisibleWorker } from '../../shared/state.ts'
import { listedClients } from '../clients/list.ts'
import { isListed, peopleBar } from '../clients/search.ts'
import { mayBegin } from '../common/may-begin.ts'
import { badge, bal } from '../common/document-status.ts'
import type { Actions, Dialogs, Forms, Lists, Modal, Pages } from '../context.ts'
import { FILTERS, filtered } from '../documents/filtered.ts'
import { loadPreview } from '../documents/view.ts'
import { checkVatStatus, vatHint } from '../settings/company.ts'
import { isMini, type Shell } from '../shell/shell.ts'

// ---- Invoices

const OFFERED = ['draft', 'unpaid', 'paid'] as const

function invoices(shell: Shell): Markup {
  const { T, D, page, allowed, head, list, search } = shell
  const filters = [['all', T('All invoices')] as const, ...OFFERED.map(filter => [filter, T(FILTERS[filter].label)] as const)]
  return html`${head(T('Invoices'), '', [
    allowed('settings.manage') && B('mini-seller', T('Business details')),
    mayBegin(shell) && B('new-document', T('New invoice'), { class: 'primary', icon: 'add', 'data-kind': 'invoice' }),
  ])}
    ${
      D().documents.length > 0 &&
      html`<div class="row">
      <input${attributes({ name: 'docSearch', placeholder: T('Find client or invoice number'), 'aria-label': T('Search invoices'), ...search('doc') })}>
      <select name="docFilter" aria-label="${T('Filter invoices')}">${choices(filters, page.docFilter)}</select>
    </div>`
    }
    ${list('doc')}`
}

function drawInvoices({ T, day, D }: Shell, shown: readonly VisibleDocument[]): Markup {
  if (shown.length === 0) {
    const isNew = D().documents.length === 0
    return isNew
      ? empty(T('No invoices to show.'), T('Choose a client, add your work and see a preview.'))
      : empty(T('No invoices to show.'), false, B('reset-document-filters', T('All invoices')))
  }
  return table(
    T('Invoices'),
    [
      { label: T('Invoice'), kind: 'date', names: true },
      { label: T('Client') },
      { label: T('Due'), kind: 'date' },
      { label: T('Amount'), kind: 'number' },
      { label: T('Status'), kind: 'date' },
      { label: '', kind: 'buttons' },
    ],
    shown.map(document => [
      html`<strong>${document.number ?? T('Draft')}</strong>`,
      document.client.name,
      day(document.due),
      M(document.total),
      badge(T, document),
      B('open-document', T('Open'), { class: 'small', id: document.id, opens: true }),
    ]),
  )
}

/** One invoice, and the next step with it. */
function invoice({ T, D, allowed }: Shell, { id = '' }: Modal): Markup {
  const document = D().documents.find(document => document.id === id)
  if (document?.kind !== 'invoice') return nothing
  const { number, total, issued } = document
  const next: Content = issued
    ? bal(document) > 0 && allowed('payments.record') && B('payment', T('Record payment'), { class: 'primary', id })
    : allowed('invoices.edit') && [B('issue', T('Issue invoice'), { class: 'primary', id }), B('edit-document', T('Edit draft'), { id })]
  return html`<div class="document-view">
      <iframe class="preview" id="docPreview" data-keep="docPreview" title="${T('Invoice preview')}" sandbox inert></iframe>
      <div class="stack"><div class="row"><h3>${number ?? T('Draft')}</h3>${number && badge(T, document)}</div>
        ${facts([[T('Total'), html`<b>${M(total)}</b>`], ...(issued ? [[T('Remaining balance'), html`<b>${M(bal(document))}</b>`] as const] : [])])}</div>
    </div>
    ${buttons(next, B('pdf', T('Save PDF'), { id }), B('print', T('Print'), { id }))}`
}

// ---- Workers and clients

const people = (shell: Shell, list: 'client' | 'worker', title: Content, search: string, add: Content, any: boolean): Markup =>
  html`${shell.head(title, '', add)}${any && peopleBar(shell, list, search)}${shell.list(list)}`

function workers(shell: Shell): Markup {
  const { T, D, allowed } = shell
  const add = allowed('workers.manage') && B('x-worker', T('Add worker'), { class: 'primary', icon: 'add' })
  return people(shell, 'worker', T('Workers'), T('Search workers'), add, D().workers.length > 0)
}

function clients(shell: Shell): Markup {
  const { T, D, allowed } = shell
  const add = allowed('clients.edit') && B('new-client', T('Add client'), { class: 'primary', icon: 'add' })
  return people(shell, 'client', T('Clients'), T('Search clients'), add, D().clients.length > 0)
}

function drawWorkers({ T, D, allowed }: Shell, shown: readonly VisibleWorker[]): Markup {
  if (D().workers.length === 0) return empty(T('Your team starts here'), false)
  if (shown.length === 0) return empty(T('No matching records'), false, B('x-workers-all', T('Show all workers')))
  return card(
    items(
      shown.map(({ id, name, role }) => ({
        main: name,
        details: role,
        end: allowed('workers.manage') && B('x-worker', T('Edit'), { class: 'small', id, opens: true }),
      })),
    ),
  )
}

function drawClients({ T, D, allowed }: Shell, shown: readonly Client[]): Markup {
  if (shown.length === 0) {
    const isNew = D().clients.length === 0
    return isNew
      ? empty(T('No clients to show.'), T('You will be able to choose them when creating an invoice.'))
      : empty(T('No clients to show.'), false, B('show-all-clients', T('Show all clients')))
  }
  return card(
    items(
      shown.map(({ id, name, active, email, address, phone }) => ({
        main: name,
        details: email || inOneLine(address) || phone,
        end: [
          active && allowed('invoices.create') && B('client-invoice', T('Create invoice'), { class: 'small', id }),
          allowed('clients.edit') && B('edit-client', T('Edit'), { class: 'small', id, opens: true }),
        ],
      })),
    ),
  )
}

// ---- Business details

const seller = (shell: Shell): Markup => {
  const { T, D } = shell
  const { name, address, email, vatRegistered, vatNumber, terms } = D().company
  return html`<form data-form="mini-seller">
    ${grid(
      field(T('Business name'), 'name', { value: name, required: true, long: true }),
      area(T('Business address'), 'address', { value: address, required: true }),
      field(T('Business email'), 'email', { type: 'email', value: email, wide: true }),
    )}
    ${check(T('My business is VAT registered'), 'vatRegistered', { checked: vatRegistered, hint: vatHint(shell) })}
    ${grid(field(T('VAT registration number'), 'vatNumber', { value: vatNumber }), area(T('Payment terms'), 'terms', { value: terms }))}
    ${buttons(submit(T('Save business details')), B('close', T('Cancel')))}
  </form>`
}

// ---- What the shell gets

const only = isMini
const mayManage = (shell: Shell) => isMini(shell) && shell.allowed('settings.manage')

export const pages = {
  documents: { label: 'Invoices', right: 'invoices.view', only, draw: invoices },
  workers: { label: 'Workers', right: 'workers.view', only, draw: workers },
  clients: { label: 'Clients', right: 'clients.view', only, draw: clients },
} satisfies Pages<Shell>

export const lists = {
  doc: {
    only,
    rows: ({ D, page }, found) =>
      filtered(
        D().documents.filter(({ kind }) => kind === 'invoice'),
        page,
        found,
      ),
    draw: drawInvoices,
  },
  worker: {
    only,
    rows: ({ D, page }, found) => D().workers.filter(worker => isListed(page, worker) && found(worker.name)),
    draw: drawWorkers,
  },
  client: { only, rows: listedClients, draw: drawClients },
} satisfies Lists<Shell>

export const actions = {
  'mini-seller': { only: mayManage, leaves: 'dialog', atOnce: true, do: ({ open }) => open({ type: 'mini-seller' }) },
} satisfies Actions<Shell>

export const dialogs = {
  document: { title: 'Review your document', width: 'wide', only, first: '.actions .btn', draw: invoice, drawn: loadPreview },
  'mini-seller': { title: 'Business details', draw: seller },
} satisfies Dialogs<Shell>

export const forms = {
  'mini-seller': {
    only: mayManage,
    async send(shell, values) {
      const { pendingInvoice115: pending } = shell.page
      await shell.mutate('company', { ...shell.D().company, ...values, vatRegistered: 'vatRegistered' in values })
      shell.close()
      shell.toast(shell.T('Business details saved'))
      if (pending?.target === 'company') await shell.resumeInvoice115(pending)
    },
    change: { vatRegistered: checkVatStatus },
  },
} satisfies Forms<Shell>
