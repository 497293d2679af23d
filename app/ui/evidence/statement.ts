// The payments that a stored bank statement tells of: first those that need somebody.
import {
  asides,
  B,
  check,
  type Column,
  field,
  fold,
  M,
  notice,
  pager,
  pill,
  pounds,
  type Row,
  submit,
  table,
} from '../../shared/builders.ts'
import { type Content, html } from '../../shared/markup.ts'
import { isMatched, type StatementReading } from '../../shared/source-documents.ts'
import type { SourceDocumentView } from '../../shared/state.ts'
import type { Actions, Field, Forms, UxContext } from '../context.ts'
import type { Opened } from './opened.ts'

const PAGE = 20
type Line = StatementReading['rows'][number]

/** The line that the form is about. */
export const rowOf = ({ reading, values }: Opened): Line | undefined =>
  reading?.rows.find(({ key }) => key === values?.['statementEntryId'])

const onlyMatch = ({ suggestions, reviewRequired }: Line) => {
  const [first] = suggestions
  return suggestions.length === 1 && first?.strong && !reviewRequired ? first : undefined
}

/** Lines that need somebody come first, then what matches, last what is linked. */
function ordered({ rows }: StatementReading, { links = [] }: SourceDocumentView): [Line, rank: number][] {
  const rank = (row: Line) => (links.some(link => isMatched(row, link)) ? 2 : onlyMatch(row) ? 1 : 0)
  return rows.map((row): [Line, number] => [row, rank(row)]).toSorted(([, a], [, b]) => a - b)
}

export function readingPanel(ux: UxContext, opened: Opened, document: SourceDocumentView): Content {
  const { T, allowed } = ux
  const may = (['bank.import', 'payments.record', 'clients.view', 'invoices.view'] as const).every(allowed)
  if (document.kind !== 'statement' || !may) return false
  const {
    reading,
    year = (document.date || document.links?.[0]?.date || '').slice(0, 4),
    sterling = reading !== undefined,
    values,
    review,
  } = opened
  const lines = reading ? ordered(reading, document) : []
  const linked = lines.filter(([, rank]) => rank === 2).length
  const content = html`<form class="row" data-form="ev-statement-read">
      <input type="hidden" name="id" value="${document.id}">
      ${field(T('Year shown on the statement'), 'year', { type: 'number', min: 1900, max: 9999, step: 1, value: year, required: true })}
      ${check(T('The statement account is in GBP'), 'sterling', { checked: sterling, required: true })}
      ${submit(T('Read statement payments'), { class: '' })}
    </form>
    ${reading ? found(ux, opened, reading, lines) : document.status === 'recorded' && html`<small>${T('Some payments may not be linked yet. Read the statement again to see them.')}</small>`}`
  // The table gives way to the original and the form, once a line is chosen.
  const open = !values?.['statementEntryId'] && !review
  return asides(fold(T('Read statement payments'), content, { open, value: reading && `${T('Linked')} ${linked} / ${lines.length}` }))
}

function found({ T, day }: UxContext, { readingPage = 0 }: Opened, reading: StatementReading, lines: readonly [Line, number][]): Content {
  const { nonSterling, rejected, unread, warnings } = reading
  const doubtful = html`${T('Check the original before confirming payments.')}${
    rejected > 0 &&
    html` ${T('Unread rows')} · ${rejected}${unread.map(({ text, amount }) => html`<br>${text} ${amount !== 0 && M(Math.abs(amount))}`)}`
  }`
  const told = nonSterling
    ? notice(T('The statement uses a currency other than GBP.'), { warm: true })
    : (rejected > 0 || warnings > 0) && notice(doubtful, { warm: true })
  if (lines.length === 0)
    return [told, html`<p>${T('No readable incoming payments. You can check and enter a payment from the original.')}</p>`]

  const pages = Math.ceil(lines.length / PAGE)
  const page = Math.min(readingPage, pages - 1)
  const columns: Column[] = [
    { label: T('Date'), kind: 'date' },
    { label: T('Payer from statement') },
    { label: T('Amount'), kind: 'number' },
    { label: T('Status') },
    { label: '', kind: 'buttons' },
  ]
  const status = (row: Line, rank: number): Content => {
    if (rank === 2) return pill(T('Linked'), 'green')
    if (rank === 1) return html`${pill(T('Match found'), 'green')} <span class="muted">${onlyMatch(row)?.number}</span>`
    if (row.reviewRequired) return pill(T('Verify the original'), 'amber')
    return pill(T(row.suggestions.length > 1 ? 'Choose the right invoice' : 'Check the invoice'), 'amber')
  }
  const rows = lines
    .slice(page * PAGE, (page + 1) * PAGE)
    .map(
      ([row, rank]): Row => [
        day(row.date),
        row.payer,
        M(row.amount),
        status(row, rank),
        rank < 2 && B('ev-statement-row', T('Review payment'), { class: 'small', id: row.key, opens: true }),
      ],
    )
  return [
    told,
    table(T('Read statement payments'), columns, rows),
    pages > 1 &&
      pager(
        `${page + 1} / ${pages}`,
        page > 0 && B('ev-statement-page', T('Previous'), { class: 'small', id: String(page - 1) }),
        page < pages - 1 && B('ev-statement-page', T('Next'), { class: 'small', id: String(page + 1) }),
      ),
  ]
}

function remember({ modal }: UxContext, { form }: Field) {
  if (modal?.type !== 'ev-document' || !form) return
  const { year, sterling } = Object.fromEntries(new FormData(form))
  Object.assign(modal, { year, sterling: sterling === 'on' })
}

/** What was unfolded stays so through a repaint, but this makes room. */
const closeTable = () => document.querySelector('#modalroot .asides details')?.removeAttribute('open')

export const forms = {
  'ev-statement-read': {
    draft: false,
    input: remember,
    change: remember,
    async send(ux, { id = '', year = '', sterling }) {
      const scope = ux.currentAccessScope()
      const reading = await ux.call('statement-payment-rows', { id, year, sterling: sterling === 'on' })
      const { modal } = ux
      // Meanwhile somebody else may sit here, or another document be open.
      if (ux.currentAccessScope() !== scope || modal?.type !== 'ev-document' || modal.id !== id) return
      ux.refreshModal({ reading, year, sterling: true, readingPage: 0, review: undefined, values: undefined }, 'ev-document')
      ux.say(reading.rows.length > 0 ? `${ux.T('Search results')}: ${reading.rows.length}` : ux.T('No matching records'))
    },
  },
} satisfies Forms

export const actions = {
  'ev-statement-page': {
    atOnce: true,
    steps: true,
    do(ux, page) {
      ux.refreshModal({ readingPage: Number(page) }, 'ev-document')
      document.querySelector<HTMLElement>('#modalroot .asides tbody .btn')?.focus()
    },
  },
  'ev-statement-row': {
    atOnce: true,
    do(ux, key) {
      const row = (ux.modal as Opened).reading?.rows.find(row => row.key === key)
      if (!row) return
      const match = onlyMatch(row)
      closeTable()
      ux.refreshModal(
        {
          kind: 'payment',
          ready: false,
          review: undefined,
          warning: undefined,
          requestId: crypto.randomUUID(),
          previewPage: row.page ?? 1,
          values: {
            kind: 'payment',
            statementEntryId: key,
            clientId: match?.clientId ?? '',
            documentId: match?.id ?? '',
            date: row.date,
            amount: pounds(row.amount),
            payer: row.payer.slice(0, 200),
            note: row.reference.slice(0, 120),
          },
        },
        'ev-document',
      )
      const form = document.querySelector<HTMLElement>('#ev-operation')
      form?.scrollIntoView({ block: 'nearest' })
      // What is left to choose, or to look at.
      form
        ?.querySelector<HTMLElement>(match ? '[name="documentId"]' : '[name="statementCandidate"], [name="clientId"]')
        ?.focus({ preventScroll: true })
    },
  },
} satisfies Actions
