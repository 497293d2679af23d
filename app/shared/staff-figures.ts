// What is worked out of the records of workers, as the page gets it. None of it is stored.
import type { BusinessDate, Pence, WorkEntry } from './records.ts'
import type { TaxYear } from './tax-year.ts'

/** The pay of one whole week or month, estimated. */
export interface PayrollEstimate {
  rules: TaxYear
  estimate: true
  base: Pence
  /** Holiday pay that is paid out with the wages. */
  holiday: Pence
  gross: Pence
  incomeTax: Pence
  employeeNI: Pence
  employerNI: Pence
  pensionEmployee: Pence
  pensionRelief: Pence
  pensionEmployer: Pence
  net: Pence
  employerCost: Pence
  warnings: string[]
  /** What the last of the warnings names, where the rate lies below it. */
  minimumWage?: { rate: string; from: BusinessDate }
}

export const BELOW_MINIMUM =
  'Rate is below the 21+ National Living Wage (£{rate} from {from}). Check the pay-reference-period start date, age and eligibility.'

/** Why somebody has to look at a figure before relying on it. */
export type ReviewReason =
  | 'MONTH_BOUNDARY'
  | 'CURRENT_PERIOD'
  | 'WORK_REVIEW'
  | 'UNSUPPORTED_RULES'
  | 'PROFILE_REVIEW_REQUIRED'
  | 'SPECIAL_CIRCUMSTANCES'
  | 'LEAVE_YEAR_ENDED'
  | 'LEAVE_YEAR_NOT_STARTED'
  | 'LEAVE_YEAR_BEFORE_REFORM'
  | 'IRREGULAR_SCOPE_REVIEW'
  | 'LEAVE_BEFORE_EMPLOYMENT_START'

/** A worker's holiday in the current leave year, in hours. What can't be told is null. */
export interface HolidaySummary {
  uncappedEntitlement: number | null
  reviewedCapHours: number | null
  /** What each week or month of irregular hours has earned. */
  periods: { from: BusinessDate; to: BusinessDate; hours: number; rawHours: number; roundedHours: number; completed: boolean }[]
  reviewReasons: ReviewReason[]
  asOf: BusinessDate
  periodBasis: string
  status: 'needs-review' | 'estimated'
  needsReview: boolean
  rulesYear: string
  from: BusinessDate
  /** The first day of the next leave year. */
  to: BusinessDate
  entitlement: number | null
  taken: number
  booked: number
  accruedToDate: number | null
  available: number | null
  /** Of periods that haven't ended. */
  provisional: number
  availabilityBasis: string
  remaining: number | null
  fixedHourlyPayEstimate: Pence | null
  payWarning: string
  warnings: string[]
}

/** What a worker's work has brought in and cost. */
export interface Contribution {
  /** Invoiced and received without VAT, as far as it is this worker's. */
  revenue: Pence
  received: Pence
  earned: Pence
  hours: number
  actualNet: Pence
  actualCost: Pence
  /** What was earned or what was recorded as cost, whichever is more. */
  cost: Pence
  contribution: Pence
  /** Some of the revenue is only an equal share, since nobody's hours were recorded. */
  legacy: boolean
  overlap: number
  needsReview: number
  /** Where two records may be the same work, `sourceIds` names the entry made by hand and the one behind an invoice. */
  warnings: readonly { type: string; message: string; sourceIds?: readonly string[] }[]
}

/** One month of a worker, up to today. */
export interface WorkerMonthReport extends Omit<Contribution, 'warnings'> {
  month: string
  from: BusinessDate
  to: BusinessDate
  planning: Pick<
    PayrollEstimate,
    'gross' | 'holiday' | 'incomeTax' | 'employeeNI' | 'employerNI' | 'pensionEmployee' | 'pensionEmployer' | 'net' | 'employerCost'
  > | null
  /** Why there is no estimate. */
  planningError: string
  planningReasons: ReviewReason[]
  planningPeriods: { from: BusinessDate; to: BusinessDate; hours: number; base: Pence; reasons: ReviewReason[] }[]
  planningBasis: string
  work: {
    id: string
    number: string
    client: string
    date: BusinessDate
    description: string
    location: string
    hours: number
    earned: Pence
    source: WorkEntry['source']
    workEntryId: string
    originId: string
    needsReview: boolean
  }[]
  rows: WorkEntry[]
  warnings: Contribution['warnings']
  /** The twelve months that end with this one, oldest first. */
  graph: (Contribution & { month: string; paid: Pence })[]
  warning: string
}
