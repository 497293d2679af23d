import type { WorkView } from '../records/work/work.ts'
import { add } from '../shared/business-date.ts'
import { expensePeriodClosed } from '../shared/closed-periods.ts'
import { isIssuedInvoice, isLive } from '../shared/finance.ts'
import { balance } from '../shared/invoice-status.ts'
import type { BusinessDate, BusinessRecords, Expense } from '../shared/records.ts'
import type { DashboardOverview } from '../shared/state.ts'
import type { ActionCentre, CatchUp, JobSummary, QuoteLifecycle } from '../shared/summaries.ts'

/** A list that is full says "more than these"; whoever has that much to do begins anywhere. */
export const MOST = 100

const ids = (rows: readonly { id: string }[]) => rows.slice(0, MOST).map(({ id }) => id)

const isWithoutReceipt = ({ attachment, sourceDocumentId, reversalOf, reversedBy }: Expense) =>
  !attachment && !sourceDocumentId && !reversalOf && !reversedBy

interface Worked {
  jobs: ReadonlyMap<string, JobSummary>
  quotes: ReadonlyMap<string, QuoteLifecycle>
  repeats: ReadonlyMap<string, CatchUp>
  work: WorkView
  overview: Pick<DashboardOverview, 'month'>
}

/** What needs doing today. It holds ids and sums only, since not everybody may see the records behind it. */
export function centre(records: BusinessRecords, day: BusinessDate, { jobs, quotes, repeats, work, overview }: Worked): ActionCentre {
  const { documents, recurring, expenses, workers, taxReminders } = records
  const [soon, recent] = [add(day, 7), add(day, -90)]
  const waits = (quote: (typeof documents)[number]) => {
    const state = quotes.get(quote.id)
    return state === 'accepted' || state === 'expired' || ((state === 'issued' || state === 'sent') && (quote.expiryDate ?? '') <= soon)
  }
  const doubtful = new Set(work.rows.filter(row => row.needsReview || row.excludedFromTotals).map(({ workerId }) => workerId))
  const { historicalPaymentsPence, historicalOutstandingPence, unknownHistoricalBalances, profit } = overview.month
  return {
    groups: {
      overdue: ids(documents.filter(document => isIssuedInvoice(document) && document.due < day && balance(document, day) > 0)),
      quotes: ids(
        documents.filter(
          document => document.kind === 'quote' && document.issued && !document.archived && isLive(document) && waits(document),
        ),
      ),
      recurring: ids(recurring.filter(({ id }) => (repeats.get(id)?.count ?? 0) > 0)),
      receipts: ids(
        expenses.filter(
          expense => isWithoutReceipt(expense) && expense.date >= recent && expense.date <= day && !expensePeriodClosed(records, expense),
        ),
      ),
      uninvoiced: ids(records.jobs.filter(({ id }) => jobs.get(id)?.completedNotInvoiced)),
      review: ids(workers.filter(({ id }) => doubtful.has(id))),
      deadlines: ids(taxReminders.filter(({ done, due }) => !done && due <= add(day, 30))),
    },
    month: {
      ...(historicalPaymentsPence !== undefined && { historicalPaymentsPence }),
      ...(historicalOutstandingPence !== undefined && { historicalOutstandingPence }),
      ...(unknownHistoricalBalances !== undefined && { unknownHistoricalBalances }),
      profit,
    },
  }
}
