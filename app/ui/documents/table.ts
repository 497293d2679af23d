import { B, type Column, empty, M, pill, type Row, table, twoLines } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import * as finance from '../../shared/finance.ts'
import { type Content, html, type Markup } from '../../shared/markup.ts'
import type { OldInvoiceView, VisibleDocument } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { mayBegin } from '../common/may-begin.ts'
import type { TickBoxes, UxContext } from '../context.ts'
import { sending } from './sending.ts'
import { badge, bal } from '../common/document-status.ts'
import { isOld, type Listed } from './filtered.ts'

/** What a table asks of whoever draws it. */
type Asked = Pick<UxContext, 'T' | 'D' | 'allowed' | 'day' | 'dayAndTime'>

/** A table of the documents that it is given. */
export function docTable(ux: Asked, documents: readonly Listed[], boxes: TickBoxes): Markup {
  const { T, day, D } = ux
  if (documents.length === 0) return noDocuments(ux)
  const sendingPill = sending(D().email)
  const columns: Column[] = [
    { label: boxes.all(T('Select visible documents')), kind: 'check' },
    { label: T('Document'), kind: 'date', names: true },
    { label: T('Client') },
    { label: T('Due'), kind: 'date' },
    { label: T('Amount'), kind: 'number' },
    { label: T('Status'), kind: 'date' },
    { label: T('Sending status'), kind: 'date' },
    { label: '', kind: 'buttons' },
  ]
  const row = (document: VisibleDocument): Row => {
    const { id, number, kind, date, due, client, total, issued, deletedAt } = document
    const name = number ?? T('Draft')
    return {
      'data-tone': finance.age(document, today()).tone,
      cells: [
        boxes.one(id, name),
        twoLines(name, `${T(kind === 'quote' ? 'Quotation' : 'Invoice')} · ${day(date)}`),
        [client.name, fate(ux, document)],
        day(due),
        twoLines(M(total), kind === 'invoice' && issued && !deletedAt && `${T('Due @amount')}: ${M(bal(document))}`),
        badge(T, document),
        sendingPill(ux, document),
        rowButtons(ux, document),
      ],
    }
  }
  const oldRow = (invoice: OldInvoiceView): Row => {
    const { id, number, issuedOn, customerName, dueOn, originalPence, outstandingPence, original } = invoice
    const left =
      outstandingPence === null
        ? T('Payment status unknown')
        : outstandingPence === 0
          ? pill(T('Paid'), 'green')
          : `${T('Still owed')} · ${M(outstandingPence)}`
    return [
      original && boxes.one(id, number),
      twoLines(number, `${T('Old invoice')} · ${day(issuedOn)}`),
      customerName || '—',
      day(dueOn) || '—',
      html`<strong>${M(originalPence)}</strong>`,
      left,
      '—',
      B('historical-open', T('Open'), { class: 'small', id, opens: true }),
    ]
  }
  return table(
    T('Invoices & quotes'),
    columns,
    documents.map(listed => (isOld(listed) ? oldRow(listed) : row(listed))),
  )
}

/** What becomes of a deleted document if nobody does anything. */
function fate({ T, D }: Asked, { deletedAt, issued }: VisibleDocument): Content {
  if (!deletedAt) return false
  const text: Text = issued
    ? 'Restore this issued document to keep its original record.'
    : D().preferences.trashCleanup?.enabled
      ? 'This draft is scheduled for permanent deletion after 30 days unless restored.'
      : 'Automatic cleanup is off. Restore or permanently delete when ready.'
  return html`<small>${T(text)}</small>`
}

function rowButtons({ T, allowed }: Asked, { id, deletedAt, issued }: VisibleDocument): Content {
  const mayDelete = allowed('invoices.void')
  const danger = { class: 'small danger', id }
  if (deletedAt) {
    return (
      mayDelete && [
        B('ci-doc-restore', T('Restore'), { class: 'small', id }),
        !issued && B('ci-doc-purge', T('Delete permanently'), danger),
      ]
    )
  }
  return [
    B('open-document', T('Open'), { class: 'small', id, opens: true }),
    mayDelete && !issued && B('ci-doc-delete', '', { ...danger, icon: 'delete', title: T('Delete'), 'aria-label': T('Delete') }),
  ]
}

function noDocuments({ T, D, allowed }: Asked): Markup {
  // What lies in the trash is no reason to look for it here.
  if (D().documents.some(({ deletedAt }) => !deletedAt) || D().historicalReceivables?.length) {
    return empty(
      T('No documents match these filters'),
      T('Your saved documents are still available. Clear the search and filters to see them.'),
      B('reset-document-filters', T('Show all documents')),
    )
  }
  return mayBegin({ allowed })
    ? empty(
        T('Your first invoice starts here'),
        T('Choose a client, add your work and see a preview.'),
        B('new-document', T('Create invoice'), { class: 'primary' }),
      )
    : empty(T('No invoices or quotes yet'), T('New documents will appear here when your team creates them.'))
}
