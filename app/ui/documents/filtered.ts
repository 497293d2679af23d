import { valid } from '../../shared/business-date.ts'
import type { OldInvoiceView, VisibleDocument } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { PageState } from '../shell/state.ts'
import { bal, status } from '../common/document-status.ts'

/** Invoices from before the program was used stand among the others. */
export type Listed = VisibleDocument | OldInvoiceView
export const isOld = (row: Listed): row is OldInvoiceView => 'originalPence' in row

interface Filter {
  label: Text
  passes(document: VisibleDocument): boolean
  /** Cancelled documents may pass too. */
  cancelled?: true
  /** It shows what lies in the trash, and nothing else. */
  deleted?: boolean
  /** Old invoices pass. */
  old?: true
  /** Offered only to a business that has such documents. */
  rare?: true
}

const isSent = ({ sentAt, manualSentAt }: VisibleDocument) => Boolean(sentAt || manualSentAt)

/** What the document list can be narrowed to. */
export const FILTERS = {
  all: { label: 'All documents', passes: () => true, cancelled: true, old: true },
  historical: { label: 'Old invoices', passes: () => false, old: true, rare: true },
  deleted: { label: 'Deleted', passes: ({ deletedAt }) => Boolean(deletedAt), cancelled: true, deleted: true, rare: true },
  cancelled: { label: 'Cancelled invoices', passes: ({ archived }) => archived === true, cancelled: true, rare: true },
  'not-sent': {
    label: 'Not sent',
    passes: document => document.issued && !isSent(document) && !['pending', 'sending'].includes(document.emailSchedule?.status ?? ''),
  },
  sent: { label: 'SMTP accepted / sent manually', passes: isSent },
  scheduled: { label: 'Scheduled', passes: ({ emailSchedule }) => emailSchedule?.status === 'pending', rare: true },
  business: { label: 'Business clients', passes: ({ client }) => client.type === 'business' },
  unpaid: { label: 'Unpaid invoices', passes: document => document.kind === 'invoice' && document.issued && bal(document) > 0 },
  overdue: { label: 'Overdue invoices', passes: document => status(document) === 'overdue' },
  draft: { label: 'Drafts', passes: ({ issued }) => !issued },
  quote: { label: 'Quotes', passes: ({ kind }) => kind === 'quote' },
  paid: { label: 'Paid invoices', passes: document => status(document) === 'paid' },
} as const satisfies Record<string, Filter>

const filterOf = (name: string): Filter => (Object.hasOwn(FILTERS, name) ? FILTERS[name as keyof typeof FILTERS] : FILTERS.all)

const isIn = ({ deleted = false }: Filter, { deletedAt, purgedAt }: VisibleDocument) => !purgedAt && Boolean(deletedAt) === deleted

type Choice = Pick<PageState, 'docFilter' | 'documentSortBy' | 'documentOrder'>

/** What the list shows, in its order. */
export function filtered(
  documents: readonly VisibleDocument[],
  { docFilter, documentSortBy, documentOrder }: Choice,
  found: (text: string) => boolean,
  oldInvoices: readonly OldInvoiceView[] = [],
): Listed[] {
  const filter = filterOf(docFilter)
  const shown = documents.filter(
    document =>
      isIn(filter, document) &&
      (filter.cancelled || !document.archived) &&
      found(`${document.client.name} ${document.number ?? ''}`) &&
      filter.passes(document),
  )
  const old = filter.old ? oldInvoices.filter(({ customerName, number }) => found(`${customerName} ${number}`)) : []
  const rows: Listed[] = [...shown, ...old]
  const ascending = documentOrder === 'oldest'
  if (!ascending) rows.reverse()
  // Documents are stored in the order in which they were added.
  return documentSortBy === 'added' && old.length === 0 ? rows : byTime(rows, documentSortBy, ascending)
}

/** When a row was added, or its day; empty where nobody knows. */
function timeOf(row: Listed, by: Choice['documentSortBy']): string {
  if (by === 'added') return (isOld(row) ? row.savedAt : row.created) || ''
  const [date, due] = isOld(row) ? [row.issuedOn, row.dueOn] : [row.date, row.due]
  const day = by === 'date' ? date : due
  return valid(day) ? day : ''
}

/** What has no time stands last in both directions. */
function byTime(rows: readonly Listed[], by: Choice['documentSortBy'], ascending: boolean): Listed[] {
  const timed = rows.map(row => ({ row, time: timeOf(row, by) }))
  const sorted = timed.filter(({ time }) => time).toSorted((a, b) => (a.time === b.time ? 0 : a.time < b.time === ascending ? -1 : 1))
  return [...sorted, ...timed.filter(({ time }) => !time)].map(({ row }) => row)
}

/** The filters to choose from, the chosen one included. */
export const offeredFilters = (documents: readonly VisibleDocument[], chosen: string, hasOld = false) =>
  (Object.entries(FILTERS) as [string, Filter][]).filter(
    ([name, filter]) =>
      !filter.rare ||
      name === chosen ||
      (filter.old && hasOld) ||
      documents.some(document => isIn(filter, document) && filter.passes(document)),
  )
