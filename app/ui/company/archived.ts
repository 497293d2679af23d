// An archived business is there to be read, exported and deleted from. Its clients and its documents show these lists instead.
import { B, card, empty, M, pager, pageHead, pill, table, twoLines } from '../../shared/builders.ts'
import { attributes, type Content, html, type Markup } from '../../shared/markup.ts'
import type { Client } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, Pages, UxContext } from '../context.ts'

const ROWS = 50
const MOST_PDFS = 500
const ONLY_DRAFTS: Text =
  'Only draft invoices can be deleted. Issued invoices remain available to download; correct or cancel them through the invoice workflow.'

type ListView = 'clients' | 'documents'
type Row = Client | VisibleDocument

/** One set of choices for both lists. Another business, user or list begins anew. */
const chosen = { scope: '', view: 'documents' as ListView, ids: new Set<string>(), page: 0, deleted: false }

const rowsOf = ({ D }: UxContext): readonly Row[] =>
  chosen.view === 'clients'
    ? D().clients.filter(({ deletedAt }) => !deletedAt)
    : D().documents.filter(({ kind, deletedAt }) => kind === 'invoice' && Boolean(deletedAt) === chosen.deleted)

/** The rows of the list; what has left it, or belonged to another one, is no longer selected. */
function current(ux: UxContext): readonly Row[] {
  const scope = [ux.currentAccessScope(), chosen.view, chosen.deleted].join('|')
  if (scope !== chosen.scope) Object.assign(chosen, { scope, ids: new Set(), page: 0 })
  const rows = rowsOf(ux)
  const there = new Set(rows.map(({ id }) => id))
  for (const id of chosen.ids) if (!there.has(id)) chosen.ids.delete(id)
  return rows
}

function rights({ allowed, state }: UxContext) {
  const responsible = ['Owner', 'Admin'].includes(state.currentUser.role)
  return chosen.view === 'clients'
    ? { download: responsible && allowed('clients.export'), remove: responsible && allowed('clients.delete') }
    : { download: allowed('invoices.view'), remove: allowed('invoices.void') }
}

const archivedPage = (view: ListView) => (ux: UxContext) => {
  const { T, state, allowed, exists } = ux
  chosen.view = view
  const rows = current(ux)
  const reopen = state.currentUser.role === 'Owner' && B('bu-status', T('Reopen this business'), { class: 'primary' })
  const accountant = exists('accountant') && allowed('accountant.export') && B('bu-accountant', T('Accountant export'))
  const privacy = exists('privacy') && B('ex-privacy', T('Privacy & deletion'))
  const about: Text =
    'Archived records can be downloaded or exported for your accountant. Reopen this business to change records, record late payments or send invoices.'
  const pages = Math.max(1, Math.ceil(rows.length / ROWS))
  chosen.page = Math.min(chosen.page, pages - 1)
  const start = chosen.page * ROWS
  return html`${pageHead(T('Archived business · history kept'), T(about), [reopen, accountant, privacy])}
    ${view === 'documents' && card(tools(ux, rows), { title: T(chosen.deleted ? 'Deleted invoices' : 'Existing invoices') })}
    ${rows.length > 0 ? list(ux, rows.slice(start, start + ROWS)) : empty(T('No records in this list.'), false)}
    ${
      pages > 1 &&
      pager(
        `${chosen.page + 1} / ${pages}`,
        B('ex-page', T('Previous'), { class: 'small', id: 'previous', disabled: chosen.page === 0 }),
        B('ex-page', T('Next'), { class: 'small', id: 'next', disabled: chosen.page === pages - 1 }),
      )
    }`
}

function tools(ux: UxContext, rows: readonly Row[]): Content {
  const { T } = ux
  const { download, remove } = rights(ux)
  const invoices = chosen.view === 'documents'
  const downloads = invoices
    ? !chosen.deleted && [B('ex-download', T('Download selected PDFs'), { icon: 'download' }), B('ex-csv', T('Download invoices CSV'))]
    : B('ex-download-clients', T('Download clients CSV'), { icon: 'download' })
  return html`<div class="row">
      ${download ? downloads : html`<p>${T('Your role does not permit this export. Ask the business owner.')}</p>`}
      ${B('ex-all', T('Select all listed records'))}${B('ex-clear', T('Clear selection'))}
      ${remove && B('ex-delete', T(invoices && chosen.deleted ? 'Delete permanently' : 'Delete selected'), { class: 'danger' })}
      ${invoices && B('ex-trash', T(chosen.deleted ? 'Existing invoices' : 'Deleted invoices'))}
      <span aria-live="polite">${T('Selected')}: ${chosen.ids.size} / ${rows.length}</span>
    </div>
    ${invoices && !chosen.deleted && remove && html`<small>${T(ONLY_DRAFTS)}</small>`}
    <small>${T('Downloaded PDFs can be opened or printed in another application. ZRN Pane cannot control those copies.')}</small>`
}

function list(ux: UxContext, rows: readonly Row[]): Markup {
  const { T } = ux
  const invoices = chosen.view === 'documents'
  const download = rights(ux).download && !chosen.deleted
  const select = (id: string, name: string) => {
    const isChosen = chosen.ids.has(id)
    const marks = { role: 'checkbox', 'aria-checked': String(isChosen), 'aria-label': name, 'data-action': 'ex-toggle', 'data-id': id }
    return html`<button type="button" class="btn small"${attributes(marks)}>${isChosen ? `✓ ${T('Selected')}` : T('Select')}</button>`
  }
  const columns = invoices
    ? ([{ label: T('Document') }, { label: T('Date'), kind: 'date' }, { label: T('Amount'), kind: 'number' }] as const)
    : ([{ label: T('Client') }, { label: T('Phone') }] as const)
  return table(
    T(invoices ? 'Invoices & quotes' : 'Clients'),
    [{ label: '', kind: 'date' }, ...columns, ...(invoices ? [{ label: '', kind: 'buttons' } as const] : [])],
    rows.map(row => {
      if (!('client' in row)) return [select(row.id, row.name), twoLines(row.name, row.email || row.address), row.phone]
      const { id, number, issued, client, date, total } = row
      const name = number || T('Draft')
      return [
        select(id, name),
        [twoLines(name, client.name), issued && pill(T('Issued'))],
        date,
        M(total),
        download && B('ex-one', T('Download PDF'), { class: 'small', id }),
      ]
    }),
  )
}

const isArchived = ({ state }: UxContext) => state.businessLifecycle.archived

export const pages = {
  clients: { label: 'Clients', right: 'clients.view', only: isArchived, draw: archivedPage('clients') },
  documents: { label: 'Invoices & quotes', right: 'invoices.view', only: isArchived, draw: archivedPage('documents') },
} satisfies Pages

/** What works with the selected records needs some. */
function selected(ux: UxContext): string[] {
  current(ux)
  if (chosen.ids.size === 0) throw refusal('Select records first.')
  return [...chosen.ids]
}

export const actions = {
  'bu-accountant': { atOnce: true, do: ({ navigate }) => navigate('accountant') },
  'ex-privacy': { atOnce: true, do: ({ navigate }) => navigate('privacy') },
  'ex-toggle': {
    atOnce: true,
    do(ux, id) {
      if (!current(ux).some(row => row.id === id)) return
      if (!chosen.ids.delete(id)) chosen.ids.add(id)
      ux.paint()
    },
  },
  'ex-page': {
    atOnce: true,
    do(ux, way) {
      chosen.page = Math.max(0, chosen.page + (way === 'next' ? 1 : -1))
      ux.paint()
    },
  },
  'ex-all': {
    atOnce: true,
    do(ux) {
      chosen.ids = new Set(current(ux).map(({ id }) => id))
      ux.paint()
    },
  },
  'ex-clear': {
    atOnce: true,
    do(ux) {
      chosen.ids.clear()
      ux.paint()
    },
  },
  'ex-trash': {
    atOnce: true,
    do(ux) {
      chosen.deleted = !chosen.deleted
      ux.paint()
    },
  },

  async 'ex-one'({ T, call, notify }, id) {
    if (await call('document-pdf-save', id)) notify(T('PDF saved'))
  },
  async 'ex-csv'({ T, call, notify }) {
    if (await call('invoice-csv-export', {})) notify(T('CSV exported'))
  },
  async 'ex-download'(ux) {
    const ids = selected(ux)
    if (ids.length > MOST_PDFS) {
      throw refusal('Download up to 500 PDFs at a time. Select a smaller batch; invoice CSV includes the full list.')
    }
    const saved = await ux.call('document-archive-export', { ids })
    if (saved) ux.notify(`${ux.T('PDF archive saved')}: ${saved}`)
  },
  async 'ex-delete'(ux) {
    const ids = selected(ux)
    const { D, call, open } = ux
    if (D().documents.some(({ id, issued }) => issued && chosen.ids.has(id))) throw refusal(ONLY_DRAFTS)
    open({ type: 'ci-invoice-trash', plan: await call('document-delete-preview', { ids, action: chosen.deleted ? 'purge' : 'trash' }) })
  },
} satisfies Actions

export const reset = () => Object.assign(chosen, { scope: '', ids: new Set() })
