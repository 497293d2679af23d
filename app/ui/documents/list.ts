import { B, choices, menu } from '../../shared/builders.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import type { Text } from '../../shared/texts/index.ts'
import { mayBegin } from '../common/may-begin.ts'
import { renewPart } from '../shell/stable-view.ts'
import type { Actions, Fields, Lists, Pages } from '../context.ts'
import type { Shell } from '../shell/shell.ts'
import type { PageState } from '../shell/state.ts'
import { batchActions, periodButton } from './batch.ts'
import { filtered, isOld, type Listed, offeredFilters } from './filtered.ts'
import { docTable } from './table.ts'
import * as trash from '../trash/trash.ts'

const SORTS = {
  added: 'Date added',
  date: 'Document date',
  due: 'Due date',
} as const satisfies Record<PageState['documentSortBy'], Text>

/** The page "Invoices & quotes". */
function documents(shell: Shell): Markup {
  const { T, D, page, allowed, head, search, list } = shell
  const { documents: all, historicalReceivables: old = [] } = D()
  const isEmpty = all.length + old.length === 0
  const create = allowed('invoices.create')
  return html`${head(T('Invoices & quotes'), T('Drafts can be edited. Issued documents keep their original details.'), [
    mayBegin(shell) && quotation(shell),
    old.length > 0 && B('historical-list', T('Old invoices')),
    create && B('migration-open', T('Import old invoices')),
    mayBegin(shell) && !isEmpty && B('new-document', T('New invoice'), { class: 'primary', icon: 'add' }),
  ])}
    ${
      !isEmpty &&
      html`<div class="row">
      <input${attributes({ name: 'docSearch', placeholder: T('Find client or invoice number'), 'aria-label': T('Search documents'), ...search('doc') })}>
      <select name="docFilter" aria-label="${T('Filter documents')}">${choices(
        offeredFilters(all, page.docFilter, old.length > 0).map(([filter, { label }]) => [filter, T(label)]),
        page.docFilter,
      )}</select>
      <select name="docSort" aria-label="${T('Sort by')}">${choices(
        Object.entries(SORTS).map(([sort, label]) => [sort, T(label)]),
        page.documentSortBy,
      )}</select>
      <span id="docDirection">${direction(shell)}</span>
      ${page.docFilter !== 'deleted' && periodButton(shell.ux())}
    </div>`
    }
    ${page.docFilter === 'deleted' && trash.card(shell.ux())}
    ${list('doc')}`
}

/** What a quotation is for, and the way to one. */
const quotation = ({ T }: Shell) =>
  menu(
    T('Price quotation — before an order'),
    [
      html`<p>${T('A quotation proposes a price; an invoice requests payment for agreed goods or work. It uses a separate Q- number and stays out of invoice revenue. Convert an accepted quotation into an invoice when needed.')}</p>`,
      B('new-document', T('Prepare price quotation'), { 'data-kind': 'quote' }),
    ],
    { below: true },
  )

function direction({ T, page: { documentSortBy, documentOrder } }: Shell): Markup {
  const ascending = documentOrder === 'oldest'
  const byDue = documentSortBy === 'due'
  const label = ascending ? (byDue ? 'Earliest due first' : 'Oldest first') : byDue ? 'Latest due first' : 'Newest first'
  return B('doc-sort-direction', `${ascending ? '↑' : '↓'} ${T(label)}`, { title: T('Reverse sort direction') })
}

function sort(shell: Shell, choice: Partial<Pick<PageState, 'documentSortBy' | 'documentOrder'>>) {
  Object.assign(shell.page, choice)
  shell.renewList('doc')
  renewPart(document.querySelector('#docDirection'), direction(shell))
}

export const lists = {
  doc: {
    rows: ({ D, page }, found) => filtered(D().documents, page, found, D().historicalReceivables),
    draw: docTable,
    // Of an old invoice there may be no PDF.
    tick: (_shell, row: Listed) => (!isOld(row) || row.original !== null) && row.id,
    batch: (shell, ticked) => batchActions(shell.ux(), 'doc', ticked, shell.page.docFilter === 'deleted'),
  },
} satisfies Lists<Shell>

export const pages = {
  documents: { label: 'Invoices & quotes', right: 'invoices.view', draw: documents },
} satisfies Pages<Shell>

export const actions = {
  'show-unpaid': {
    atOnce: true,
    do(shell) {
      shell.page.docFilter = 'unpaid'
      shell.show('documents')
    },
  },
  'reset-document-filters': {
    atOnce: true,
    do(shell) {
      Object.assign(shell.page, { searches: {}, docFilter: 'all' })
      shell.render()
    },
  },
  'doc-sort-direction': {
    atOnce: true,
    do: shell => sort(shell, { documentOrder: shell.page.documentOrder === 'oldest' ? 'newest' : 'oldest' }),
  },
} satisfies Actions<Shell>

export const change = {
  docFilter(shell, { value }) {
    Object.assign(shell.page, { docFilter: value, listPages: {} })
    shell.untick('doc')
    shell.render()
    shell.sayFound('doc')
  },
  docSort(shell, { value }) {
    if (Object.hasOwn(SORTS, value))
      sort(shell, { documentSortBy: value as PageState['documentSortBy'], documentOrder: value === 'due' ? 'oldest' : 'newest' })
  },
} satisfies Fields<Shell>
