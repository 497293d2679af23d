import { B, type Column, empty, M, type Row, table, twoLines } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import * as finance from '../../shared/finance.ts'
import type { Markup } from '../../shared/markup.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { Shell } from '../shell/shell.ts'
import { sending } from './sending.ts'
import { badge, bal } from '../common/document-status.ts'

/** A table of the documents that it is given. */
export function docTable(shell: Shell, documents: readonly VisibleDocument[]): Markup {
  const { T, D } = shell
  if (documents.length === 0) return noDocuments(shell)
  const sendingPill = sending(D().email)
  const columns: Column[] = [
    { label: T('Document'), kind: 'date' },
    { label: T('Client') },
    { label: T('Due'), kind: 'date' },
    { label: T('Amount'), kind: 'number' },
    { label: T('Status'), kind: 'date' },
    { label: T('Sending status'), kind: 'date' },
    { label: '', kind: 'buttons' },
  ]
  const row = (document: VisibleDocument): Row => {
    const { id, number, kind, date, due, client, total, issued } = document
    return {
      'data-tone': finance.age(document, today()).tone,
      cells: [
        twoLines(number ?? T('Draft'), `${T(kind === 'quote' ? 'Quotation' : 'Invoice')} · ${date}`),
        client.name,
        due,
        twoLines(M(total), kind === 'invoice' && issued && `${T('Due @amount')}: ${M(bal(document))}`),
        badge(T, document),
        sendingPill(T, document),
        B('open-document', T('Open'), { class: 'small', id, opens: true }),
      ],
    }
  }
  return table(T('Invoices & quotes'), columns, documents.map(row))
}

function noDocuments({ T, D, allowed }: Shell): Markup {
  if (D().documents.length > 0) {
    return empty(
      T('No documents match these filters'),
      T('Your saved documents are still available. Clear the search and filters to see them.'),
      B('reset-document-filters', T('Show all documents')),
    )
  }
  return allowed('invoices.create')
    ? empty(
        T('Your first invoice starts here'),
        T('Choose a client, add your work and see a preview.'),
        B('new-document', T('Create invoice'), { class: 'primary' }),
      )
    : empty(T('No invoices or quotes yet'), T('New documents will appear here when your team creates them.'))
}
