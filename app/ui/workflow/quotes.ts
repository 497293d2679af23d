// Quotations: what was offered, and what became of it.
import { B, type Column, empty, facts, M, notice, table, timeline, twoLines } from '../../shared/builders.ts'
import { dayOf } from '../../shared/business-date.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { differsFromQuote } from '../../shared/quote-terms.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import { mayBegin } from '../common/may-begin.ts'
import { badge } from '../common/document-status.ts'
import { invoicedNotice } from '../common/invoiced-before.ts'
import type { Actions, InDocument, Lists, Pages, UxContext } from '../context.ts'
import { filters, latestFirst } from './pieces.ts'

const isQuote = ({ kind, deletedAt }: VisibleDocument) => kind === 'quote' && !deletedAt
const OPEN: readonly unknown[] = ['draft', 'issued', 'sent', 'expired']
const FILTERS = {
  all: ['All', () => true],
  open: ['Open @filter', ({ lifecycle }: VisibleDocument) => OPEN.includes(lifecycle)],
  accepted: ['Accepted @filter', ({ lifecycle }: VisibleDocument) => lifecycle === 'accepted'],
  converted: ['Converted @filter', ({ lifecycle }: VisibleDocument) => lifecycle === 'converted'],
} as const satisfies Parameters<typeof filters<VisibleDocument>>[2]

const filterOf = (filter: string) => FILTERS[filter as keyof typeof FILTERS] ?? FILTERS.all

function quotes(ux: UxContext): Markup {
  const { T, D, head, list } = ux
  const all = D().documents.filter(isQuote)
  const add = all.length > 0 && mayBegin(ux) && B('wf-quote-new', T('New quote'), { class: 'primary', icon: 'add' })
  return html`${head(T('Quotes'), T('Propose a price. Convert an accepted quote into an invoice once.'), add)}
    ${all.length > 0 && filters(ux, all, FILTERS)}${list('quote')}`
}

/** The step that an accepted offer waits for. */
function nextStep({ T, allowed }: UxContext, { id, lifecycle }: VisibleDocument, kind = '') {
  if (lifecycle === 'accepted' && allowed('invoices.create')) return B('wf-quote-convert', T('Convert to invoice'), { class: kind, id })
  return lifecycle === 'converted' && B('wf-quote-invoice', T('Open invoice'), { class: kind, id })
}

function quoteTable(ux: UxContext, rows: readonly VisibleDocument[]): Markup {
  const { T, day, D } = ux
  if (rows.length === 0) {
    return D().documents.some(isQuote)
      ? empty(T('No matching records'), '', B('wf-filter', T('Show all'), { id: 'all' }))
      : empty(
          T('No quotes yet'),
          T('When the client accepts, the quote becomes an invoice with one click.'),
          mayBegin(ux) && B('wf-quote-new', T('New quote'), { class: 'primary', icon: 'add' }),
        )
  }
  const columns: Column[] = [
    { label: T('Quote'), kind: 'date' },
    { label: T('Client') },
    { label: T('Expires'), kind: 'date' },
    { label: T('Total'), kind: 'number' },
    { label: T('Status'), kind: 'date' },
    { label: '', kind: 'buttons' },
  ]
  return table(
    T('Quotes'),
    columns,
    rows.map(quote => [
      twoLines(quote.number ?? T('Draft'), day(quote.date)),
      twoLines(quote.client.name, quote.lines[0]?.description.slice(0, 80)),
      day(quote.expiryDate || quote.due),
      M(quote.total),
      badge(T, quote),
      [nextStep(ux, quote, 'small'), B('open-document', T('Open'), { class: 'small', id: quote.id, opens: true })],
    ]),
  )
}

// ---- In the view of one document

/** The course of a quotation beside its paper. No day is kept of a refusal: there the pill tells it. */
function course({ T, day }: UxContext, { issuedAt, sentAt, manualSentAt, acceptedVersion }: VisibleDocument) {
  const steps = [
    [issuedAt, T('Issued')],
    [sentAt ?? manualSentAt, T('Sent')],
    [acceptedVersion?.at, T('Accepted')],
  ] as const
  return timeline(steps.flatMap(([at, event]) => (at ? [[day(dayOf(at)), event] as const] : [])))
}

export function inDocument(ux: UxContext, document: VisibleDocument): InDocument {
  const { T, day, D, allowed } = ux
  if (document.deletedAt) return {}
  if (document.kind === 'invoice') {
    const quote = D().documents.find(({ id }) => id === document.sourceQuoteId)
    return { above: quote && [quoteTermsNotice(ux, document, quote), !document.issued && invoicedNotice(ux, document)] }
  }
  const { id, lifecycle, issued, archived, jobId, quoteState, sentAt, manualSentAt } = document
  const open = issued && !archived && lifecycle !== 'converted'
  const answer = (state: string, label: string, kind?: string) => B('wf-quote-state', label, { class: kind, id: `${state}|${id}` })
  // One that has run out may still be accepted, but need not be sent again.
  const unsent = lifecycle === 'issued' || (lifecycle === 'expired' && quoteState !== 'sent' && !sentAt && !manualSentAt)
  const answered = lifecycle === 'accepted' || lifecycle === 'rejected'
  return {
    above: lifecycle === 'accepted' && invoicedNotice(ux, { id: '', sourceQuoteId: id }),
    beside: html`${facts([[T('Expires'), day(document.expiryDate || document.due)]])}${course(ux, document)}`,
    next: [
      nextStep(ux, document, 'primary'),
      open &&
        allowed('invoices.edit') && [
          unsent && answer('sent', T('Mark as sent'), 'primary'),
          lifecycle !== 'accepted' && answer('accepted', T('Accepted by client'), unsent || answered ? '' : 'primary'),
        ],
    ],
    others: [
      open && allowed('invoices.edit') && lifecycle !== 'rejected' && answer('rejected', T('Rejected by client')),
      open && allowed('invoices.edit') && answered && answer('sent', T('Back to “Sent”')),
      (lifecycle === 'accepted' || invoiceOf(D().documents, id)?.issued === false) &&
        allowed('invoices.create') &&
        !D().jobs.some(job => job.id === jobId) &&
        B('wf-quote-to-job', T('Create job'), { id }),
      jobId && allowed('jobs.view') && D().jobs.some(job => job.id === jobId) && B('wf-job', T('Open job'), { id: jobId }),
      allowed('invoices.create') && B('wf-quote-copy', T('Duplicate quote'), { id }),
    ],
  }
}

/** A client who accepted one price shouldn't be surprised by another. */
const quoteTermsNotice = ({ T }: Pick<UxContext, 'T'>, invoice: VisibleDocument, quote: VisibleDocument) =>
  quote.acceptedVersion &&
  differsFromQuote(invoice, quote, invoice) &&
  notice(T('This invoice differs from the accepted quote. Confirm the changes with the client before issuing.'), { warm: true })

export const pages = { quotes: { label: 'Quotes', right: 'invoices.view', draw: quotes } } satisfies Pages

export const lists = {
  quote: {
    rows: ({ D, filter }) => latestFirst(D().documents.filter(isQuote).filter(filterOf(filter)[1])),
    draw: quoteTable,
  },
} satisfies Lists

/** Opens a draft to be changed, and what was issued to be read. */
function show(ux: UxContext, document: VisibleDocument | undefined) {
  if (document?.deletedAt) {
    ux.notify(ux.T('The invoice made from this quote is in Deleted. Restore it or delete it permanently first.'))
  } else if (document && !document.issued) ux.fillEditor(document)
  else if (document) ux.open({ type: 'document', id: document.id })
}

const invoiceOf = (documents: readonly VisibleDocument[], id: string) =>
  documents.find(document => document.kind === 'invoice' && document.sourceQuoteId === id)

export const actions = {
  'wf-quote-new': { leaves: 'dialog', atOnce: true, do: (ux, clientId) => ux.newEditor('quote', clientId) },
  'wf-quote-invoice': { atOnce: true, do: (ux, id) => show(ux, invoiceOf(ux.D().documents, id)) },
  async 'wf-quote-state'(ux, both) {
    const [state, id = ''] = both.split('|')
    await ux.mutate('quote-state', { id, state })
    ux.refreshModal({}, 'document')
  },
  async 'wf-quote-to-job'(ux, id) {
    const { data } = await ux.mutate('quote-job', { id })
    const jobId = data.documents.find(document => document.id === id)?.jobId
    if (jobId && ux.allowed('jobs.view')) ux.open({ type: 'wf-job', id: jobId })
  },
  async 'wf-quote-convert'(ux, id) {
    const { data } = await ux.mutate('quote-convert', { id })
    show(ux, invoiceOf(data.documents, id))
  },
  async 'wf-quote-copy'(ux, id) {
    const known = new Set(ux.D().documents.map(document => document.id))
    const { data } = await ux.mutate('duplicate', { id })
    show(
      ux,
      data.documents.find(document => !known.has(document.id)),
    )
  },
} satisfies Actions
