// The stored originals of one kind: receipts among the expenses, bank statements on the bank's page.
import {
  actions as buttons,
  B,
  check,
  type Column,
  empty,
  field,
  grid,
  notice,
  type Row,
  select,
  submit,
  table,
  twoLines,
} from '../../shared/builders.ts'
import { dayOf } from '../../shared/business-date.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { SourceDocument } from '../../shared/records.ts'
import { finder } from '../../shared/search-text.ts'
import { periodDate } from '../../shared/source-documents.ts'
import type { SourceDocumentView } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { isAdmin } from '../common/is-admin.ts'
import { onlyIf } from '../common/only-if.ts'
import type { Actions, Dialogs, Field, Fields, Forms, List, Lists, Modal, TickBoxes, UxContext } from '../context.ts'
import { openOriginal, statusPill } from './document.ts'
import { mayChange } from './operation-form.ts'

type Kind = SourceDocument['kind']

const STATUSES = { all: 'All', unfilled: 'Unfilled', recorded: 'Recorded' } as const satisfies Record<string, Text>
const NOTHING = { query: '', status: 'all', from: '', to: '' }
let filters = { ...NOTHING }
/** Whose originals were shown last, and of which kind. Others begin without filters and ticks. */
let shown = ''

export function reset() {
  filters = { ...NOTHING }
  shown = ''
}

const listName = (kind: Kind) => `ev-${kind}`

const ofKind = ({ D }: Pick<UxContext, 'D'>, kind: Kind) => (D().sourceDocuments ?? []).filter(document => document.kind === kind)

const isBackwards = () => Boolean(filters.from && filters.to) && filters.from > filters.to

/** What the filters let through, the newest first. */
function visible(ux: Pick<UxContext, 'D'>, kind: Kind): SourceDocumentView[] {
  const { status, from, to } = filters
  if (isBackwards()) return []
  const isFound = finder(filters.query)
  return ofKind(ux, kind)
    .filter(document => {
      const day = periodDate(document)
      return (
        isFound(`${document.name} ${document.notes}`) &&
        (status === 'all' || document.status === status) &&
        (!from || day >= from) &&
        (!to || day <= to)
      )
    })
    .toReversed()
}

export const uploadButton = (ux: UxContext, kind: Kind, primary = true) =>
  B('ev-upload', ux.T('Upload and save document'), {
    class: primary ? 'primary' : '',
    id: kind,
    icon: 'add',
    ...onlyIf(mayChange(ux, { kind }), ux.T),
  })

/** All originals of a kind. On a page of their own the page's heading says what they are, and holds the button that adds one. */
export function library(ux: UxContext, kind: Kind, { ownPage = false } = {}): Markup {
  const { T, D, state } = ux
  const scope = [D().installationId, state.business.id, state.currentUser.id, kind].join(':')
  if (scope !== shown) {
    reset()
    shown = scope
    ux.untick(listName(kind))
  }
  const isEmpty = ofKind(ux, kind).length === 0
  const name = T(kind === 'statement' ? 'Bank statements · manual entry' : 'Receipt documents')
  const what = T('A file alone does not change any financial totals. You can fill in its details later.')
  if (isEmpty && ownPage) return empty(T('Saved originals will appear here.'), what, uploadButton(ux, kind))
  const heading =
    !ownPage &&
    html`<div class="cardhead"><div><h2>${name}</h2><small>${T('Attach the original. Enter and check the values yourself.')} ${what}</small></div><div class="row">${uploadButton(ux, kind, false)}</div></div>`
  if (isEmpty)
    return html`<section class="stack" aria-label="${name}">${heading}<p class="muted">${T('Saved originals will appear here.')}</p></section>`
  return html`<section class="stack" aria-label="${name}">${heading}
    <div class="row">
      ${field(T('Search documents'), 'evQuery', { type: 'search', value: filters.query, autocomplete: 'off' })}
      ${select(
        T('Status'),
        'evStatus',
        Object.entries(STATUSES).map(([status, label]) => [status, T(label)]),
        filters.status,
      )}
      ${field(T('Date from'), 'evFrom', { type: 'date', value: filters.from })}
      ${field(T('Date to'), 'evTo', { type: 'date', value: filters.to })}
      ${B('ev-reset-filter', T('Reset filters'), { class: 'plain', id: kind })}
    </div>
    ${ux.list(listName(kind))}</section>`
}

function drawList(ux: UxContext, kind: Kind, documents: readonly SourceDocumentView[], boxes: TickBoxes): Markup {
  const { T, day, allowed, state } = ux
  const seesExport = allowed('accountant.export')
  const mayExport = onlyIf(isAdmin(state), T)
  const count = visible(ux, kind).length
  const columns: Column[] = [
    { label: T('Select'), kind: 'check' },
    { label: T('Document') },
    { label: T('Document / upload date'), kind: 'date' },
    { label: T('Status') },
    { label: '', kind: 'buttons' },
  ]
  const rows = documents.map((document): Row => {
    const { id, name, notes, date, createdAt, links = [] } = document
    return [
      boxes.one(id, `${T('Select document')} ${name}`),
      twoLines(name, notes),
      twoLines(day(date) || '—', day(dayOf(createdAt))),
      html`${statusPill(ux, document)} ${links.length > 0 && html`<span class="muted">${T('Linked records')} · ${links.length}</span>`}`,
      B('ev-open', T('Open'), { class: 'small', id, opens: true }),
    ]
  })
  const ticked = ux.ticked(listName(kind)).length
  const found = count > 0 ? table(T('Document'), columns, rows) : empty(T('No documents match these filters.'), '')
  return html`<div class="row"><small>${T('Uses document date; upload date is used when it is blank.')}</small><small class="push" role="status">${T('Visible documents')}: ${count}</small></div>
    ${isBackwards() ? notice(T('The start date must be on or before the end date.'), { warm: true, role: 'alert' }) : found}
    <div class="row">
      ${B('ev-select-all', T('Select visible'), { class: 'small', id: kind, disabled: count === 0 })}
      ${B('ev-clear', T('Clear selection'), { class: 'small', id: kind, disabled: ticked === 0 })}
      ${seesExport && B('ev-export-choice', T('Export documents'), { class: 'small', id: kind, icon: 'download', disabled: count === 0, ...mayExport })}
      <b>${ticked}</b>
      ${seesExport && html`<small>${T('Export uses selected documents, or all visible documents when none are selected.')}</small>`}
    </div>`
}

const list = (kind: Kind): List<SourceDocumentView> => ({
  rows: ux => visible(ux, kind),
  tick: (_, { id }) => id,
  draw: (ux, rows, boxes) => drawList(ux, kind, rows, boxes),
})

export const lists = { 'ev-receipt': list('receipt'), 'ev-statement': list('statement') } as Lists

const filtering = (name: keyof typeof NOTHING) => (ux: UxContext, field: Field) => {
  filters[name] = field.value
  const kind = shown.endsWith('statement') ? 'statement' : 'receipt'
  ux.renewList(listName(kind))
}

export const input = {
  evQuery: filtering('query'),
  evStatus: filtering('status'),
  evFrom: filtering('from'),
  evTo: filtering('to'),
} satisfies Fields

// ---- Export

interface ExportModal extends Modal {
  kind: Kind
  ids: string[]
  from: string
  to: string
}

const inPeriod = ({ D }: Pick<UxContext, 'D'>, { ids }: ExportModal, from: string, to: string) => {
  const chosen = new Set(ids)
  return (D().sourceDocuments ?? []).filter(document => {
    const day = periodDate(document)
    return chosen.has(document.id) && from <= day && day <= to
  }).length
}

function exportDialog(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const { ids, from, to } = modal as ExportModal
  return html`<form data-form="ev-export">
    <p>${T('Export originals with a register, or selected images as a PDF. Original PDF files stay separate.')}</p>
    <p>${T('Selected documents')}: <b>${ids.length}</b></p>
    ${grid(
      field(T('From'), 'from', { type: 'date', value: from, required: true }),
      field(T('To'), 'to', { type: 'date', value: to, required: true }),
    )}
    <small>${T('Uses document date; upload date is used when it is blank.')}</small>
    ${select(T('Export format'), 'format', [
      ['zip', T('Originals + register ZIP')],
      ['pdf', T('Images as PDF')],
    ])}
    <p role="status">${T('Documents in this period')}: <b id="evExportCount">${inPeriod(ux, modal as ExportModal, from, to)}</b></p>
    ${field(T('Your login password'), 'password', { type: 'password', required: true, autocomplete: 'current-password' })}
    ${check(T('I understand this export is not encrypted'), 'confirm', { required: true })}
    ${buttons(submit(T('Save export')), B('close', T('Cancel')))}
  </form>`
}

function count(ux: UxContext, { form }: Field) {
  const { modal } = ux
  if (!form || modal?.type !== 'ev-export') return
  const { from, to } = Object.fromEntries(new FormData(form)) as Record<string, string>
  const number = from && to && from <= to ? inPeriod(ux, modal as ExportModal, from, to) : 0
  const place = form.querySelector('#evExportCount')
  if (place) place.textContent = String(number)
  form.querySelector<HTMLButtonElement>('[type="submit"]')?.toggleAttribute('disabled', number === 0)
}

export const dialogs = { 'ev-export': { title: 'Export documents', first: '[name="from"]', draw: exportDialog } } satisfies Dialogs

export const forms = {
  'ev-export': {
    draft: false,
    input: { from: count, to: count },
    async send(ux, { from = '', to = '', format, password = '', confirm }) {
      const { kind, ids } = ux.modal as ExportModal
      const request = { from, to, kind, ids, password, confirm: confirm === 'on' }
      const saved = await ux.call(format === 'pdf' ? 'source-images-pdf' : 'source-pack-export', request)
      if (!saved) return
      ux.close()
      ux.notify(ux.T('Document export saved.'))
    },
  },
} satisfies Forms

export const actions = {
  async 'ev-upload'(ux, kind) {
    const saved = await ux.call('source-upload', { kind })
    if (!saved) return
    ux.receive(saved.state)
    openOriginal(ux, saved.id)
    if (saved.alreadySaved) ux.notify(ux.T('This original was already saved.'))
  },
  'ev-open': { atOnce: true, do: (ux, id) => openOriginal(ux, id) },
  'ev-reset-filter': {
    atOnce: true,
    do(ux, kind) {
      filters = { ...NOTHING }
      ux.untick(listName(kind as Kind))
      ux.paint()
    },
  },
  'ev-select-all': {
    atOnce: true,
    do(ux, kind) {
      ux.tick(
        listName(kind as Kind),
        visible(ux, kind as Kind).map(({ id }) => id),
      )
    },
  },
  'ev-clear': { atOnce: true, do: (ux, kind) => ux.tick(listName(kind as Kind), []) },
  'ev-export-choice': {
    atOnce: true,
    do(ux, kind) {
      const ticked = new Set(ux.ticked(listName(kind as Kind)))
      const chosen = visible(ux, kind as Kind).filter(({ id }) => ticked.size === 0 || ticked.has(id))
      const days = chosen.map(periodDate).toSorted()
      const [from] = days
      if (!from) ux.notify(ux.T('No documents match these filters.'))
      else ux.open({ type: 'ev-export', kind, ids: chosen.map(({ id }) => id), from, to: days.at(-1) })
    },
  },
} satisfies Actions
