import { valid } from '../../shared/business-date.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { PageState } from '../shell/state.ts'
import { bal, status } from '../common/document-status.ts'

interface Filter {
  label: Text
  passes(document: VisibleDocument): boolean
  /** Cancelled documents may pass too. */
  cancelled?: true
  /** It shows what lies in the trash, and nothing else. */
  deleted?: boolean
  /** Offered only to a business that has such documents. */
  rare?: true
}

const isSent = ({ sentAt, manualSentAt }: VisibleDocument) => Boolean(sentAt || manualSentAt)

/** What the document list can be narrowed to. */
export const FILTERS = {
  all: { label: 'All documents', passes: () => true, cancelled: true },
  // here: old invoices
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

/** The documents that the list shows, in its order. */
export function filtered(
  documents: readonly VisibleDocument[],
  { docFilter, documentSortBy, documentOrder }: Choice,
  found: (text: string) => boolean,
) {
  const filter = filterOf(docFilter)
  const shown = documents.filter(
    document =>
      isIn(filter, document) &&
      (filter.cancelled || !document.archived) &&
      found(`${document.client.name} ${document.number ?? ''}`) &&
      filter.passes(document),
  )
  const ascending = documentOrder === 'oldest'
  if (!ascending) shown.reverse()
  // Documents are stored in the order in which they were added.
  return documentSortBy === 'added' ? shown : byDay(shown, documentSortBy, ascending)
}

/** What has no day stands last in both directions. */
function byDay(documents: readonly VisibleDocument[], day: 'date' | 'due', ascending: boolean) {
  const known = documents.filter(document => valid(document[day]))
  const sorted = known.toSorted((a, b) => (a[day] === b[day] ? 0 : a[day] < b[day] === ascending ? -1 : 1))
  return [...sorted, ...documents.filter(document => !valid(document[day]))]
}

/** The filters to choose from, the chosen one included. */
export const offeredFilters = (documents: readonly VisibleDocument[], chosen: string) =>
  (Object.entries(FILTERS) as [string, Filter][]).filter(
    ([name, filter]) => !filter.rare || name === chosen || documents.some(document => isIn(filter, document) && filter.passes(document)),
  )
