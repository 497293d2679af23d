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
  engagement?: 'permanent' | 'temporary' | 'probation'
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
  documents?: Attachment[]
  photo?: Attachment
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
  revisions?: unknown[]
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
}

export interface Leave {
  id: string
  workerId: string
  date: BusinessDate
  hours: number
  notes: string
}

export interface RatePlan {
  id: string
  [member: string]: unknown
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
