// An archived business is there to be read, exported and deleted from. Its clients and its documents show these lists instead.
import { B, type Column, empty, M, pageHead, pill, type Row, table, tabs, twoLines } from '../../shared/builders.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { Client } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { isAdmin } from '../common/is-admin.ts'
import { savePdfs } from '../common/pdf-archive.ts'
import type { Actions, Lists, Pages, TickBoxes, UxContext } from '../context.ts'

const MOST_PDFS = 500
const ABOUT: Text =
  'Archived records can be downloaded or exported for your accountant. Reopen this business to change records, record late payments or send invoices.'
const ONLY_DRAFTS: Text =
  'Only draft invoices can be deleted. Issued invoices remain available to download; correct or cancel them through the invoice workflow.'
const COPIES: Text = 'Downloaded PDFs can be opened or printed in another application. ZRN Pane cannot control those copies.'

/** Which invoices are listed. */
let deleted = false

const clientsOf = ({ D }: UxContext) => D().clients.filter(({ deletedAt }) => !deletedAt)
const invoicesOf = ({ D }: UxContext) => D().documents.filter(({ kind, deletedAt }) => kind === 'invoice' && Boolean(deletedAt) === deleted)

/** Whole lists of clients are for the Owner and Admins. */
const mayHave = ({ allowed, state }: UxContext, right: 'clients.export' | 'clients.delete') => isAdmin(state) && allowed(right)

function head({ T, state, allowed, exists }: UxContext, download: Content): Markup {
  const reopen = state.currentUser.role === 'Owner' && B('bu-status', T('Reopen this business'), { class: 'primary' })
  const accountant = exists('accountant') && allowed('accountant.export') && B('bu-accountant', T('Accountant export'))
  const privacy = exists('privacy') && B('ex-privacy', T('Privacy & deletion'))
  return pageHead(T('Archived business · history kept'), T(ABOUT), [privacy, accountant, download, reopen])
}

const none = ({ T }: UxContext) => empty(T('No records in this list.'), false)

/** Stands above a list in which something can be selected. */
function selection({ T }: UxContext, list: string, ticked: readonly string[], total: number, ...tools: Content[]): Markup {
  return html`<div class="row">
    <b role="status">${T('Selected')}: ${ticked.length} / ${total}</b>
    ${ticked.length > 0 && tools}
    ${ticked.length < total && B('ex-all', T('Select all listed records'), { class: 'small', id: list })}
    ${ticked.length > 0 && B('ex-clear', T('Clear selection'), { class: 'small', id: list })}
  </div>`
}

function clients(ux: UxContext): Markup {
  const mayExport = mayHave(ux, 'clients.export')
  return html`${head(ux, mayExport && B('ex-download-clients', ux.T('Download clients CSV'), { icon: 'download' }))}
    ${!mayExport && html`<small>${ux.T('Your role does not permit this export. Ask the business owner.')}</small>`}
    ${ux.list('archived-client')}`
}

function drawClients(ux: UxContext, shown: readonly Client[], boxes: TickBoxes): Markup {
  const { T } = ux
  if (shown.length === 0) return none(ux)
  const columns: Column[] = [
    { label: boxes.all(T('Select all listed records')), kind: 'check' },
    { label: T('Client') },
    { label: T('Phone') },
  ]
  return table(
    T('Clients'),
    columns,
    shown.map(({ id, name, email, address, phone }): Row => [boxes.one(id, name), twoLines(name, email || address), phone]),
  )
}

function invoices(ux: UxContext): Markup {
  const { T } = ux
  const lists = [
    ['existing', T('Existing invoices')],
    ['deleted', T('Deleted invoices')],
  ] as const
  return html`${head(ux, !deleted && B('ex-csv', T('Download invoices CSV'), { icon: 'download' }))}
    ${tabs('ex-trash', lists, deleted ? 'deleted' : 'existing')}
    ${ux.list('archived-invoice')}
    <small>${T(COPIES)}</small>`
}

function invoiceTools(ux: UxContext, ticked: readonly string[]): Content {
  const { T, D, allowed } = ux
  const all = invoicesOf(ux)
  if (all.length === 0) return false
  const chosen = new Set(ticked)
  const anyIssued = D().documents.some(({ id, issued }) => issued && chosen.has(id))
  const danger = { class: 'small danger' }
  return html`${selection(
    ux,
    'archived-invoice',
    ticked,
    all.length,
    !deleted && B('ex-download', T('Download selected PDFs'), { icon: 'download', class: 'small' }),
    allowed('invoices.void') && !anyIssued && B('ex-delete', T(deleted ? 'Delete permanently' : 'Delete selected'), danger),
  )}${allowed('invoices.void') && anyIssued && html`<small>${T(ONLY_DRAFTS)}</small>`}`
}

function drawInvoices(ux: UxContext, shown: readonly VisibleDocument[], boxes: TickBoxes): Markup {
  const { T, day } = ux
  if (shown.length === 0) return none(ux)
  const columns: Column[] = [
    { label: boxes.all(T('Select all listed records')), kind: 'check' },
    { label: T('Document') },
    { label: T('Date'), kind: 'date' },
    { label: T('Amount'), kind: 'number' },
    { label: T('Status'), kind: 'date' },
    { label: '', kind: 'buttons' },
  ]
  const row = ({ id, number, issued, archived, client, date, total }: VisibleDocument): Row => {
    const name = number || T('Draft')
    const buttons = !deleted && [
      B('open-document', T('Open'), { class: 'small', id, opens: true }),
      B('ex-one', T('Download PDF'), { class: 'small', id }),
    ]
    return [
      boxes.one(id, name),
      twoLines(name, client.name),
      day(date),
      M(total),
      issued && [pill(T('Issued')), archived && [' ', pill(T('Cancelled'))]],
      buttons,
    ]
  }
  return table(T('Invoices & quotes'), columns, shown.map(row))
}

const isArchived = ({ state }: UxContext) => state.businessLifecycle.archived

export const pages = {
  clients: { label: 'Clients', right: 'clients.view', only: isArchived, draw: clients },
  documents: { label: 'Invoices & quotes', right: 'invoices.view', only: isArchived, draw: invoices },
} satisfies Pages

export const lists = {
  'archived-client': {
    rows: clientsOf,
    draw: drawClients,
    tick: (_ux, { id }) => id,
    batch(ux, ticked) {
      const total = clientsOf(ux).length
      const remove = mayHave(ux, 'clients.delete') && B('ex-delete-clients', ux.T('Delete selected'), { class: 'small danger' })
      return total > 0 && selection(ux, 'archived-client', ticked, total, remove)
    },
  },
  'archived-invoice': { rows: invoicesOf, draw: drawInvoices, tick: (_ux, { id }) => id, batch: invoiceTools },
} satisfies Lists

export const actions = {
  'bu-accountant': { atOnce: true, do: ({ navigate }) => navigate('accountant') },
  'ex-privacy': { atOnce: true, do: ({ navigate }) => navigate('privacy') },
  'ex-all': {
    atOnce: true,
    do: (ux, list) =>
      ux.tick(
        list,
        (list === 'archived-client' ? clientsOf(ux) : invoicesOf(ux)).map(({ id }) => id),
      ),
  },
  'ex-clear': { atOnce: true, do: ({ tick }, list) => tick(list, []) },
  'ex-trash': {
    atOnce: true,
    do(ux, list) {
      deleted = list === 'deleted'
      ux.untick('archived-invoice')
      ux.paint()
    },
  },

  async 'ex-one'({ T, call, notify }, id) {
    if (await call('document-pdf-save', id)) notify(T('PDF saved'))
  },
  async 'ex-csv'({ T, call, notify }) {
    if (await call('invoice-csv-export', {})) notify(T('CSV exported'))
  },
  async 'ex-download-clients'({ T, call, ticked, notify }) {
    const ids = ticked('archived-client')
    if (await call('clients-export', { confirm: true, notes: false, ...(ids.length > 0 && { ids }) })) notify(T('CSV exported'))
  },
  // It shows by itself how far it is, and can be stopped.
  'ex-download': {
    atOnce: true,
    do(ux) {
      const ids = ux.ticked('archived-invoice')
      if (ids.length > MOST_PDFS) {
        throw refusal('Download up to 500 PDFs at a time. Select a smaller batch; invoice CSV includes the full list.')
      }
      return savePdfs(ux, { ids })
    },
  },
  async 'ex-delete'({ call, open, ticked }) {
    const ids = ticked('archived-invoice')
    open({ type: 'ci-invoice-trash', plan: await call('document-delete-preview', { ids, action: deleted ? 'purge' : 'trash' }) })
  },
  async 'ex-delete-clients'({ call, open, ticked }) {
    open({ type: 'ci-bulk', plan: await call('client-bulk-preview', ticked('archived-client'), 'delete') })
  },
} satisfies Actions

export const reset = () => {
  deleted = false
}
