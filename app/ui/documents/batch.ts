// What is done with several documents at once: deleted, brought back, or saved as PDFs in one archive.
import { actions as buttons, B, field, grid, submit } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { Text } from '../../shared/texts/index.ts'
import { PROGRESS, savePdfs } from '../common/pdf-archive.ts'
import type { Actions, Dialogs, Forms, Modal, ScreenModule, UxContext } from '../context.ts'

/** Stands above a list in which something is ticked. */
export function batchActions({ T, D, allowed }: UxContext, list: string, ticked: readonly string[], inTrash = false): Content {
  if (ticked.length === 0) return false
  const chosen = new Set(ticked)
  const documents = D().documents.filter(({ id }) => chosen.has(id))
  const allDocuments = documents.length === ticked.length
  const draftsOnly = allDocuments && !documents.some(({ issued }) => issued)
  const mayEmail = allDocuments && allowed('invoices.edit') && documents.every(({ issued, archived }) => issued && !archived)
  const mayDelete = allowed('invoices.void')
  const danger = { class: 'danger' }
  const remove = inTrash
    ? [
        B('ci-doc-restore-selected', T('Restore selected')),
        draftsOnly && B('ci-doc-purge-selected', T('Delete selected permanently'), danger),
      ]
    : draftsOnly && B('ci-doc-delete-selected', T('Delete selected'), danger)
  return html`<div class="row" role="status">
      <b>${T('Selected')}: ${ticked.length}</b>
      ${!inTrash && B('x-batch-selected', T('Download selected PDFs'), { icon: 'download', id: list })}
      ${!inTrash && mayEmail && B('x5-selected', T('Email @button'), { icon: 'email', id: list })}
      ${mayDelete && remove}
    </div>
    ${mayDelete && !inTrash && allDocuments && !draftsOnly && html`<small>${T('Issued invoices cannot be deleted. Select drafts only; correct or cancel issued invoices.')}</small>`}`
}

const PERIODS = { week: 'Previous week', month: 'Previous month', year: 'Previous year' } as const satisfies Record<string, Text>

/** The way to the PDFs of a whole period, whatever the list shows. */
export const periodButton = ({ T }: UxContext): Markup =>
  B('x-batch-choose', T('Download period as ZIP'), { icon: 'download', title: T('Download period as ZIP') })

function periodForm({ T }: UxContext): Markup {
  const day = today()
  const note =
    'Dates refer to invoice document dates. Previous periods are complete calendar periods. Up to 500 PDFs per ZIP. Exported files are not encrypted.'
  return html`<div class="row">${Object.entries(PERIODS).map(([period, label]) => B('x-batch-period', T(label), { id: period }))}</div>
    <form data-form="x-batch-custom">
      ${grid(
        field(T('Start date'), 'from', { type: 'date', value: `${day.slice(0, 8)}01`, required: true }),
        field(T('End date'), 'to', { type: 'date', value: day, required: true }),
      )}
      <small>${T(note)}</small>
      ${buttons(submit(T('Download period as ZIP'), { icon: 'download' }), B('close', T('Cancel')))}
    </form>`
}

const progressBar = ({ T }: UxContext, { done, total }: Modal): Markup =>
  html`<p role="status">${T('{shown} of {total}', { shown: Number(done), total: Number(total) })}</p>
    <progress value="${Number(done)}" max="${Number(total)}" aria-label="${T('Invoice PDFs (unencrypted)')}"></progress>
    ${buttons(B('close', T('Cancel')))}`

// None of them blocks the window: whoever waits can also stop it.
export const actions = {
  'x-batch-choose': { atOnce: true, do: ({ open }) => open({ type: 'x-batch-choose' }) },
  'x-batch-selected': { atOnce: true, do: (ux, list) => savePdfs(ux, { ids: ux.ticked(list) }) },
  'x-batch-period': { atOnce: true, do: (ux, preset) => savePdfs(ux, { preset }) },
} satisfies Actions

export const dialogs = {
  'x-batch-choose': { title: 'Download period as ZIP', width: 'compact', draw: periodForm },
  [PROGRESS]: {
    title: 'Invoice PDFs (unencrypted)',
    width: 'compact',
    draw: progressBar,
    closing({ call }, { finished }) {
      if (!finished) void call('document-archive-cancel')
    },
  },
} satisfies Dialogs

export const forms = {
  'x-batch-custom': {
    draft: false,
    send(ux, { from = '', to = '' }) {
      // Not awaited: the window stays usable, so that it can be stopped.
      savePdfs(ux, { from, to }).catch((error: Error) => ux.notify(error.message))
    },
  },
} satisfies Forms

export const events = {
  // It opens with the first one: a later one may still be on its way when the user has stopped it.
  'archive-progress'(ux, { done, total }) {
    if (!ux.refreshModal({ done, total }, PROGRESS) && done === 0) ux.open({ type: PROGRESS, done, total })
  },
} satisfies ScreenModule['events']
