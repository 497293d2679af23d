import type { Attachment, BusinessDate, Instant, Pence } from './common.ts'

export interface ScheduleRow {
  date: BusinessDate
  weeklyHours: number
  daysPerWeek: number
}

export interface RateRow {
  date: BusinessDate
  rate: Pence
  previousRate?: Pence
  initialRecorded?: boolean
}

export const ENGAGEMENTS = ['permanent', 'temporary', 'probation'] as const
export const NI_CATEGORIES = ['A', 'M', 'H', 'C'] as const
/** What the law's plain rules of holiday don't cover, so that somebody has to look. */
export const HOLIDAY_SCENARIOS = ['standard', 'sickness', 'family', 'carryover', 'enhanced', 'other'] as const

export interface Worker {
  active: boolean
  inactiveReason: string
  id: string
  name: string
  role: string
  firstName: string
  lastName: string
  niNumber: string
  address: string
  phone: string
  insuranceNumber: string
  insuranceExpiry: string
  email: string
  status: 'employee' | 'contractor'
  engagement?: (typeof ENGAGEMENTS)[number]
  rate: Pence
  weeklyHours: number
  daysPerWeek: number
  holidayType: 'regular' | 'irregular'
  holidayPay: 'normal' | 'rolled'
  start: BusinessDate
  leaveYear: BusinessDate
  region: string
  payPeriod: 'weekly' | 'monthly'
  taxCode: string
  niCategory: string
  pension: boolean
  notes: string
  hoursHistory?: ScheduleRow[]
  payWeekEnds?: number
  payMonthAnchor?: number
  holidayCapHours?: number | null
  holidayScenario?: string
  holidayReviewed?: boolean
  rateHistory?: RateRow[]
  documents?: WorkerAttachment[]
  photo?: WorkerAttachment
}

export interface WorkerAttachment extends Attachment {
  id: string
  size: number
  addedAt: Instant
}

/** Private worker hours on an invoice line. */
export interface StaffWork {
  workEntryId: string
  sourceId: string
  originId: string
  approvalState: string
  workerId: string
  date: BusinessDate
  hours: number
  rate: Pence
  lineIndex: number
  location: string
}

export interface TimeEntry {
  id: string
  workEntryId?: string
  originId?: string
  sourceId?: string
  approvalState?: string
  workerId: string
  date: BusinessDate
  hours: number
  rate: Pence
  amount: Pence
  jobId: string
  notes: string
  legacyAmountNeedsReview?: boolean

  // Once it was corrected
  correctionVersion?: 1
  revision?: number
  reason?: string
  correctedAt?: Instant
  revisions?: TimeRevision[]
}

/** One correction of recorded hours. */
export interface TimeRevision {
  revision: number
  at: Instant
  reason: string
  /** The entry as it was, without its own history. */
  before: Omit<TimeEntry, 'revisions'>
}

export interface WorkerPayment {
  id: string
  workerId: string
  jobId: string
  date: BusinessDate
  amount: Pence
  companyCost: Pence
  notes: string
  reference: string
  separatePayrollCosts?: string[]

  // Entered by mistake: the payment stays, and a negative entry of the same day takes it back
  reversedBy?: string
  reversalOf?: string
  reason?: string
}

export interface Leave {
  id: string
  workerId: string
  date: BusinessDate
  hours: number
  notes: string
}

/** A rise of hourly rates on a day to come. */
export interface RatePlan {
  id: string
  workers: boolean
  clients: boolean
  /** Pence per hour, or hundredths of a percent. */
  delta: number
  mode: 'amount' | 'percent'
  next: BusinessDate
  enabled: boolean
  annual: boolean
  runs: number
  last: { date: BusinessDate; planned: BusinessDate; workers: number; clients: number; skippedClients: number } | null
}

/** A piece of recorded work, listed once however often it was written down. Worked out anew at each migration. */
export interface WorkEntry {
  id: string
  workEntryId: string
  source: 'timesheet' | 'invoice'
  sourceId: string
  originId: string
  workerId: string
  date: BusinessDate
  hours: number
  rate: Pence
  amount: Pence
  rateSnapshot: Pence
  approvalState: string
  excludedFromTotals: boolean
  needsReview: boolean
  sourceRefs: { source: string; sourceId: string }[]
  jobId: string
  clientId: string
  description: string
  location: string
  invoiceId?: string
  number?: string
  client?: string
  createdAt?: Instant
}
