// A list of old invoices from another program: row by row it is checked and saved, and the next one follows by itself.
import { B, type Column, M, pill, pounds, type Row, table } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type {
  ClientMatch,
  Entry,
  EntryField,
  ListColumn,
  ListFailure,
  ListIssue,
  ListPreview,
  ListRow,
  PdfPreview,
} from '../../shared/old-invoices.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { Actions, List, Lists, Modal, UxContext } from '../context.ts'
import { enter, mayEnter } from './entry.ts'
import { IMPORT } from './intake.ts'
import { isNumber } from './read.ts'

export interface Importing extends Modal {
  preview?: ListPreview | PdfPreview | { error: ListFailure } | undefined
  /** The old invoices that came of its lines since it was opened. */
  saved: Map<number, string>
}

export const listOf = (modal: Modal | null): ListPreview | undefined => {
  const { preview } = (modal ?? {}) as Partial<Importing>
  return modal?.type === IMPORT && preview && 'rows' in preview ? preview : undefined
}

// ---- What a row says

const COLUMNS = {
  number: 'Invoice number',
  customer: 'Customer',
  address: 'Customer address',
  date: 'Invoice date',
  currency: 'Currency',
  total: 'Invoice total',
  outstanding: 'Balance due',
  net: 'Net amount',
  vat: 'VAT',
} as const satisfies Record<ListColumn, Text>

const OTHER: Readonly<Partial<Record<ListIssue, Text>>> = {
  'invoice-number-repeated': 'Repeated invoice number',
  'row-layout': 'Check columns and formula cells',
  'not-owed': 'A credit note, draft or void invoice: is it owed?',
  'sum-of-rows': 'This looks like the sum of other rows',
  'currency-not-supported': 'Only GBP is supported',
  'outstanding-exceeds-total': 'Amounts do not add up',
  'vat-exceeds-total': 'Amounts do not add up',
  'totals-do-not-reconcile': 'Amounts do not add up',
}

const wrong = (issue: ListIssue): Text => OTHER[issue] ?? (/required|unknown/.test(issue) ? 'Missing' : 'Check source')
const columnOf = (issue: ListIssue) => issue.slice(0, issue.indexOf('-')) as ListColumn

/** The reason, in words, with its column where the words don't tell. */
const reason = ({ T }: Pick<UxContext, 'T'>, issue: ListIssue) =>
  OTHER[issue] ? T(OTHER[issue]) : `${T(COLUMNS[columnOf(issue)])} · ${T(wrong(issue))}`

/** Which cells a field is filled from. */
const CELLS: Readonly<Partial<Record<EntryField, readonly ListColumn[]>>> = {
  clientId: ['customer', 'address'],
  number: ['number'],
  issuedOn: ['date'],
  originalAmount: ['total', 'currency', 'net', 'vat'],
  openingAmount: ['outstanding'],
}

/** Beside each field: what stands in the file, and what is wrong with it. */
function notes({ T }: UxContext, { raw, review }: ListRow): Partial<Record<EntryField, string>> {
  const fieldOf = (issue: ListIssue): EntryField => {
    if (issue === 'invoice-number-repeated') return 'number'
    return (Object.keys(CELLS) as EntryField[]).find(field => CELLS[field]?.includes(columnOf(issue))) ?? 'originalAmount'
  }
  const told = (Object.entries(CELLS) as [EntryField, readonly ListColumn[]][]).map(([field, columns]) => {
    const cells = columns
      .filter(column => raw[column])
      .map(column => (column === 'net' || column === 'vat' ? `${T(COLUMNS[column])} ${raw[column]}` : raw[column]))
    const reasons = new Set(review.filter(issue => fieldOf(issue) === field).map(issue => T(wrong(issue))))
    return [field, [cells.length > 0 && `${T('In the file')}: ${cells.join(' · ')}`, ...reasons].filter(Boolean).join(' — ')]
  })
  return Object.fromEntries(told) as Partial<Record<EntryField, string>>
}

const isPounds = ({ currency }: ListRow['invoice']) => currency === null || currency === 'GBP'

/** What can be taken over as it stands; nothing of a row that may have slipped, or that isn't about pounds. */
function valuesOf({ invoice, review, clientMatch }: ListRow): Partial<Entry> | null {
  const { number, date, currency, totalPence } = invoice
  if (review.includes('row-layout') || !isPounds(invoice)) return null
  const isTotal = currency === 'GBP' && totalPence && !review.includes('totals-do-not-reconcile')
  const values: Partial<Entry> = {
    ...(isNumber(number) && { number }),
    ...(date && { issuedOn: date }),
    ...(isTotal && { originalAmount: pounds(totalPence) }),
    ...(clientMatch?.status === 'suggested' && { clientId: clientMatch.id }),
  }
  return Object.keys(values).length > 0 ? values : null
}

const plain = (text: string) => text.normalize('NFKC').trim().toUpperCase()

/** Tells which rows are in the register already, from this list or from an earlier look at it. */
function savedRows({ D }: UxContext, saved: ReadonlyMap<number, string>) {
  const all = D().historicalReceivables ?? []
  const ids = new Set<string | undefined>(all.map(({ id }) => id))
  const known = new Set(
    all.flatMap(({ number, clientId, customerName }) => [clientId, plain(customerName)].map(who => `${plain(number)} ${who}`)),
  )
  return ({ line, invoice: { number, customer }, clientMatch }: ListRow) => {
    const who = clientMatch?.status === 'suggested' ? clientMatch.id : plain(customer)
    return ids.has(saved.get(line)) || known.has(`${plain(number)} ${who}`)
  }
}

// ---- The list

/** What a list holds, row by row. */
export function drawList(ux: UxContext, { filename, count, reviewCount }: ListPreview): Markup {
  const { T } = ux
  return html`<div class="row"><strong>${filename}</strong><span role="status">${T('Rows')} · ${count}</span><span>${T('Needs review')} · ${reviewCount}</span></div>
    ${ux.list('migration')}`
}

/** Who it is among the clients, to compare them before anything is filled in. */
const customerCard = ({ T }: UxContext, match: ClientMatch) =>
  match.status === 'suggested'
    ? html`<small>${B('migration-card', `${T('Suggested customer')} · ${match.name}`, { class: 'link', id: match.id })}</small>`
    : html`<small>${T('Check customer')}</small>`

function drawRows(ux: UxContext, rows: readonly ListRow[]): Markup {
  const { T, day, modal, allowed } = ux
  const isSaved = savedRows(ux, (modal as Importing).saved)
  const columns: Column[] = [
    { label: T('Row'), kind: 'number' },
    { label: T('Invoice number') },
    { label: T('Customer') },
    { label: T('Invoice date'), kind: 'date' },
    { label: T('Invoice total'), kind: 'number' },
    { label: '', kind: 'buttons' },
  ]
  const drawn = rows.map((row): Row => {
    const { line, raw, invoice, review, clientMatch } = row
    const isDone = isSaved(row)
    const fill = !isDone && mayEnter(ux) && valuesOf(row) !== null
    // What isn't filled in stands nowhere else.
    const rest = (...columns: ListColumn[]) =>
      !isDone && !fill && columns.map(column => raw[column] && html`<small>${T(COLUMNS[column])}: ${raw[column]}</small>`)
    return [
      line,
      html`<strong>${raw.number || '—'}</strong>${!isDone && [...new Set(review.map(issue => reason(ux, issue)))].map(text => html`<small>${text}</small>`)}`,
      html`${raw.customer || '—'}${rest('address')}${!isDone && allowed('clients.view') && clientMatch && customerCard(ux, clientMatch)}`,
      day(raw.date) || '—',
      html`${isPounds(invoice) && invoice.totalPence !== null ? M(invoice.totalPence) : [raw.total, raw.currency].filter(Boolean).join(' ') || '—'}${rest('outstanding', 'net', 'vat')}`,
      isDone
        ? pill(T('Already saved'), 'green')
        : fill &&
          B('migration-fill', T('Fill in old invoice'), {
            class: 'small',
            id: String(line),
            opens: true,
            'aria-label': `${T('Fill in old invoice')} ${raw.number}`,
          }),
    ]
  })
  return table(T('Old invoices'), columns, drawn)
}

export const lists = {
  migration: { rows: ({ modal }) => listOf(modal)?.rows ?? [], draw: drawRows } satisfies List<ListRow>,
} as Lists

/** Opens a row with what it says; once it is saved, the next one that isn't. */
function fill(ux: UxContext, importing: Importing, row: ListRow, options: { over: boolean }) {
  const { customer: name, address } = row.invoice
  enter(ux, valuesOf(row) ?? {}, {
    ...options,
    row: row.line,
    notes: notes(ux, row),
    customer: { name, address },
    after(ux, invoiceId) {
      importing.saved.set(row.line, invoiceId)
      const { rows = [] } = listOf(importing) ?? {}
      const isSaved = savedRows(ux, importing.saved)
      const next = rows.slice(rows.indexOf(row) + 1).find(other => valuesOf(other) && !isSaved(other))
      if (next) fill(ux, importing, next, { over: false })
      else ux.close()
    },
  })
}

export const actions = {
  'migration-card': { atOnce: true, do: (ux, id) => ux.open({ type: 'wf-client', id }, { over: true }) },
  'migration-fill': {
    atOnce: true,
    do(ux, line) {
      const row = listOf(ux.modal)?.rows.find(row => String(row.line) === line)
      if (row && mayEnter(ux)) fill(ux, ux.modal as Importing, row, { over: true })
    },
  },
} satisfies Actions
