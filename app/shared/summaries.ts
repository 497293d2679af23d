// What is worked out of the records for the screens of the working year.
import type { BusinessDate, Pence, WorkEntry } from './records.ts'
import type { PeriodSummary } from './state.ts'
import type { Text } from './texts/index.ts'

export type QuoteLifecycle = 'draft' | 'issued' | 'sent' | 'accepted' | 'rejected' | 'expired' | 'converted'

/** The dates of a repeat invoice that wait for a decision. */
export interface CatchUp {
  dates: BusinessDate[]
  count: number
  /** There are more than these. */
  truncated: boolean
  /** Why no draft can be made now, or empty. */
  blocked: Text | ''
}

/** The recorded work of a job, without what its records disagree about. */
export interface JobWork {
  rows: WorkEntry[]
  hours: number
  grossCost: Pence
}

export interface JobSummary {
  jobId: string
  quoted: Pence
  quotedDocumentId: string
  activeQuoteCount: number
  invoicedNet: Pence
  /** Without VAT. */
  received: Pence
  receivedGross: Pence
  /** With VAT, as clients owe it. */
  outstanding: Pence
  hours: number
  /** The ids of its recorded work. */
  work: string[]
  labourCost: Pence
  labourExpenses: Pence
  materials: Pence
  mileage: Pence
  other: Pence
  directCost: Pence
  contribution: Pence
  /** In percent of what was invoiced; null while nothing was. */
  margin: number | null
  warnings: Text[]
  needsReview: boolean
  completeness: 'complete' | 'partial'
  completedNotInvoiced: boolean
  documents: string[]
  payments: { documentId: string; date: BusinessDate; amount: Pence }[]
  costs: { id: string; date: BusinessDate; amount: Pence; directKind: string }[]
  note: Text
}

export interface ClientSummary {
  outstanding: Pence
  revenue: Pence
  invoicedGross: Pence
  issuedVat: Pence
  received: Pence
  receivedGross: Pence
  settledBeforeImport: Pence
  historicalInvoiceCount: number
  unknownHistoricalBalances: number
  historicalOverlapNeedsReview: boolean
  historicalOverlapPaymentsPence: Pence
  contribution: Pence
  needsReview: boolean
  linkedExpenses: Pence
  expenseVat: Pence
  workerPaid: Pence
  workerCost: Pence
  documents: string[]
  jobs: string[]
}

/** What needs doing, as the ids of the records behind it. */
export interface ActionGroups {
  overdue: string[]
  quotes: string[]
  recurring: string[]
  receipts: string[]
  uninvoiced: string[]
  review: string[]
  deadlines: string[]
}

export interface ActionCentre {
  groups: ActionGroups
  month: Partial<Pick<PeriodSummary, 'historicalPaymentsPence' | 'historicalOutstandingPence' | 'unknownHistoricalBalances' | 'profit'>>
  taxEstimate?: { amount: Pence; from: BusinessDate; to: BusinessDate } | { error: string }
}

export interface SearchResult {
  type: 'client' | 'worker' | 'job' | 'document' | 'historical'
  id: string
  /** Empty for a draft, which has no number yet. */
  title: string
  subtitle: string
}
