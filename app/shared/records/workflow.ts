import type { Attachment, BankOrigin, BusinessDate, Instant, Pence } from './common.ts'
import type { BusinessDocument, Totals } from './documents.ts'
import type { StaffWork } from './staff.ts'

export const JOB_STATUSES = ['planned', 'active', 'completed', 'cancelled'] as const

export interface Job {
  id: string
  name: string
  title: string
  clientId: string
  siteId: string
  address: string
  status: (typeof JOB_STATUSES)[number]
  plannedStart: string
  dueDate: string
  completedAt: string
  quoteId: string
  notes: string
  createdAt: Instant
  date?: BusinessDate
  plannedDate?: BusinessDate
  workerIds?: string[]
  staffWork?: StaffWork[]
}

/** What an expense was for on its job. */
export const DIRECT_KINDS = ['labour', 'materials', 'mileage', 'other'] as const

export interface Expense {
  id: string
  date: BusinessDate
  /** VAT included. */
  amount: Pence
  vat: Pence
  category: string
  description: string
  supplier?: string
  notes?: string
  attachment?: Attachment
  sourceDocumentId?: string
  jobId?: string
  directKind?: (typeof DIRECT_KINDS)[number] | ''
  paymentMethod?: string
  vatEligible?: boolean
  businessPercent?: number
  taxTreatment?: 'allowable' | 'disallowed' | 'review'
  taxPaid?: boolean
  paidDate?: string
  taxCategory?: string
  taxNote?: string
  reversalOf?: string
  reversedBy?: string
  reason?: string
  separatePayrollCosts?: string[]
  bankOrigin?: BankOrigin
  createdAt?: Instant
}

export const FREQUENCIES = ['weekly', 'fortnightly', 'monthly', 'quarterly', 'yearly', 'custom'] as const
export type Frequency = (typeof FREQUENCIES)[number]

/** What is charged to whom, without the history of the invoice that it was taken from. */
export type Pattern = Totals &
  Pick<
    BusinessDocument,
    | 'kind'
    | 'clientId'
    | 'client'
    | 'date'
    | 'due'
    | 'supply'
    | 'showSupplyDate'
    | 'notes'
    | 'reference'
    | 'paymentMethodId'
    | 'jobId'
    | 'separateSeries'
  >

/** A template for draft invoices that come again. */
export interface Recurring {
  id: string
  template: Pattern
  frequency: Frequency
  interval: number
  next: BusinessDate
  anchorDay: number
  anchorMonth: number
  dueDays: number
  active: boolean
  revision: number
  createdAt: Instant
  cancelledAt?: Instant
}

export interface Occurrence {
  id: string
  key: string
  recurringId: string
  date: BusinessDate
  revision: number
  /** Empty for a date that was skipped. */
  documentId: string
  createdAt: Instant
}

/** A closed period: nothing dated inside it may change. Both days belong to it. */
export interface PeriodLock {
  id: string
  from: BusinessDate
  to: BusinessDate
  reason: string
  at: Instant
}

export interface TaxReminder {
  id: string
  title: string
  due: BusinessDate
  notes: string
  done: boolean
  doneAt: string
  createdAt: Instant
}
