// One stored original: beside it what is recorded from it, below that what was.
import { actions as buttons, area, B, field, fold, folds, grid, items, M, pill, submit } from '../../shared/builders.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { SourceDocumentView, SourceLink } from '../../shared/state.ts'
import type { Actions, Dialogs, Field, Forms, InDocument, Modal, UxContext } from '../context.ts'
import { isTouched, mayChange } from './operation-form.ts'
import { type PageSource, pane, release, showOriginal } from './pane.ts'
import * as recording from './recording.ts'
import { readingPanel } from './statement.ts'
import type { Opened } from './opened.ts'

export const find = ({ D }: Pick<UxContext, 'D'>, id: unknown): SourceDocumentView | undefined =>
  D().sourceDocuments?.find(document => document.id === id)

export const statusPill = ({ T }: Pick<UxContext, 'T'>, { status }: SourceDocumentView) =>
  status === 'recorded' ? pill(T('Recorded'), 'green') : pill(T('Unfilled'), 'amber')

/** Opens an original: one from which something was recorded shows that first. */
export function openOriginal(ux: UxContext, id: string, more: Partial<Opened> = {}) {
  release()
  ux.open({ type: 'ev-document', id, ready: (find(ux, id)?.links ?? []).length > 0, ...more })
}

const pagesOf = ({ call }: UxContext, { id, type }: SourceDocumentView): PageSource => ({
  key: `document:${id}`,
  load: page => (type === 'application/pdf' ? call('source-page-image', { id, page }) : call('source-content', id)),
})

function draw(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const opened = modal as Opened
  const document = find(ux, modal.id)
  if (!document) return html`<p>${T('Document not found.')}</p>`
  const { content, next, back } = recording.step(ux, opened, document)
  return html`<div class="row"><b>${document.name}</b>${statusPill(ux, document)}${readingPanel(ux, opened, document)}</div>
    <div class="beside">
      ${pane(T)}
      <div>${content}${folds(details(ux, opened, document))}${linked(ux, document)}</div>
    </div>
    ${buttons(next, back ?? [B('ev-original', T('Save original'), { id: document.id }), B('close', T('Close · file stays saved'))])}`
}

function details(ux: UxContext, { details }: Opened, document: SourceDocumentView): Content {
  const { T, day } = ux
  const { id, date, notes } = document
  if (!mayChange(ux, document)) return false
  const typed = details ?? { date, notes }
  const form = html`<form data-form="ev-details">
    <input type="hidden" name="id" value="${id}">
    ${grid(field(T('Document date (optional)'), 'date', { id: 'evDocumentDate', type: 'date', value: typed.date }))}
    ${area(T('Notes'), 'notes', { id: 'evDocumentNotes', value: typed.notes, rows: 2 })}
    <div class="row">${submit(T('Save document details'), { class: '' })}</div>
  </form>`
  return fold(T('Document details (no financial effect)'), form, { value: day(date) || notes.slice(0, 60) || '—' })
}

/** The dialogs of what was recorded. */
const LINKED = { expense: 'wf-expense', payment: 'document', historical: 'historical-invoice-detail' } as const

const label = ({ T }: Pick<UxContext, 'T'>, { kind }: Pick<SourceLink, 'kind'>) =>
  T(kind === 'expense' ? 'Expense' : 'Client invoice payment')

function linked(ux: UxContext, { links = [] }: SourceDocumentView): Markup {
  const { T, day } = ux
  const rows = links.map(link => {
    const { id, date, amount, documentId, historical, payer } = link
    return {
      main: html`${link.label || label(ux, link)} · ${M(amount)}`,
      details: [day(date), payer].filter(Boolean).join(' · '),
      end: B('ev-linked', T('Open'), { class: 'small', id: `${historical ? 'historical' : link.kind}:${documentId ?? id}`, opens: true }),
    }
  })
  return html`<h3>${T('Linked records')} · ${links.length}</h3>${rows.length > 0 && items(rows)}`
}

/** The lines of bank statements that prove payments of an invoice. */
export function inDocument({ T, day, D }: UxContext, { id }: { id: string }): InDocument {
  const lines = new Map<string, { link: SourceLink; name: string }>()
  for (const { name, links = [] } of D().sourceDocuments ?? []) {
    for (const link of links) {
      if (link.statementKey && link.documentId === id && !lines.has(link.id)) lines.set(link.id, { link, name })
    }
  }
  if (lines.size === 0) return {}
  const rows = [...lines.values()].map(({ link: { date, payer, amount }, name }) => ({
    main: `${day(date)} · ${payer || T('Payer not supplied')}`,
    details: name,
    end: html`<b class="num">${M(amount)}</b>`,
  }))
  return { beside: html`<h3>${T('Payments matched to statements')}</h3>${items(rows)}` }
}

export const dialogs = {
  'ev-document': {
    title: 'Business record',
    width: 'wide',
    first: ':is(.asides, .beside > div) :is(select, input:not([type="hidden"]), .btn)',
    begins: () => ({ requestId: crypto.randomUUID() }),
    draw,
    drawn(ux, modal) {
      const document = find(ux, modal.id)
      if (document) showOriginal(ux, modal, pagesOf(ux, document))
    },
    closing: release,
    draft(ux, modal) {
      const opened = modal as Opened
      const document = find(ux, modal.id)
      if (!document) return false
      if (opened.review) return 'ev-confirm-operation'
      if (!opened.ready && isTouched(opened, document)) return 'ev-operation'
      const { details } = opened
      return details && (details.date !== document.date || details.notes.trim() !== document.notes) ? 'ev-details' : false
    },
  },
} satisfies Dialogs

/** What is typed about the document itself outlives every repaint. */
function remember({ modal }: UxContext, { form }: Field) {
  if (modal?.type === 'ev-document' && form) modal['details'] = Object.fromEntries(new FormData(form))
}

export const forms = {
  ...recording.forms,
  'ev-details': {
    input: remember,
    change: remember,
    async send(ux, { id = '', date = '', notes = '' }) {
      ux.receive(await ux.call('source-details-save', { id, date, notes }))
      // What is entered beside it was checked against the document as it was.
      ux.refreshModal({ details: undefined, review: undefined, ...recording.unconfirmed(ux.modal as Opened) }, 'ev-document')
    },
  },
} satisfies Forms

export const actions = {
  ...recording.actions,
  'ev-original': (ux, id) => ux.call('source-original-export', id),
  'ev-linked': {
    atOnce: true,
    do(ux, linked) {
      const [kind, id = ''] = linked.split(':')
      ux.open({ type: LINKED[kind as keyof typeof LINKED], id }, { over: true })
    },
  },
  async 'ev-save-pending'(ux, _, trigger) {
    const form = trigger.closest('form')
    const values = form ? (Object.fromEntries(new FormData(form)) as Record<string, string>) : {}
    const { date = '', notes = '' } = values
    const { state, id } = await ux.call('source-receipt-save', { date, notes })
    ux.receive(state)
    openOriginal(ux, id, { kind: 'expense', values })
  },
} satisfies Actions
