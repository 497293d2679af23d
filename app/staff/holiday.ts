import { add } from '../shared/business-date.ts'
import { ratio, workAmount } from '../shared/money-math.ts'
import type { BusinessDate, BusinessRecords, ScheduleRow, Worker } from '../shared/records.ts'
import type { HolidaySummary, ReviewReason } from '../shared/staff-figures.ts'
import { thisYear } from '../shared/tax-year.ts'
import { today } from '../records/helpers.ts'
import { bounds } from '../records/work/work-period.ts'
import { canonical, entries, sources, type WorkView } from '../records/work/work.ts'
import { nextYear } from './dated.ts'

// Statutory holiday: 5.6 weeks a year for regular hours, at most 28 days; 12.07% of the hours worked for irregular ones.
// Hours are added and compared in thousandths, and given as hours.

const REFORM = '2024-04-01'

type Records = Pick<BusinessRecords, 'timesheets' | 'documents' | 'jobs' | 'leave'>

interface Year {
  from: BusinessDate
  /** The first day after it. */
  to: BusinessDate
  /** From here on somebody who started within the year has holiday. */
  counted: BusinessDate
}

/** What a kind of work gives, before any cap. */
interface Allocation {
  hours: number | null
  provisional?: number
  periods?: HolidaySummary['periods']
  reasons?: ReviewReason[]
  warnings: string[]
  /** What a first year has released by a day. */
  released?: (asOf: BusinessDate) => number
}

const thousandths = (hours: number) => Math.round(hours * 1000)
const days = (from: BusinessDate, to: BusinessDate) => (Date.parse(to) - Date.parse(from)) / 86_400_000
const later = (a: BusinessDate, b: BusinessDate) => (a > b ? a : b)
const earlier = (a: BusinessDate, b: BusinessDate) => (a < b ? a : b)

/** Up to the next hundredth, but not for the sake of a double's last digits. */
const roundUp = (hours: number) => Math.max(0, Math.ceil((hours - 1e-9) * 100) / 100)

/** Who needs it of several workers makes the view of the work once and hands it in. */
export function estimate(
  records: Records,
  worker: Worker,
  asOf: BusinessDate = today(),
  view: WorkView = canonical(records),
): HolidaySummary {
  const { start, leaveYear, holidayType, holidayScenario = 'standard', holidayReviewed, holidayCapHours = null } = worker
  const year: Year = { from: leaveYear, to: nextYear(leaveYear), counted: later(leaveYear, start) }
  const reviewReasons: ReviewReason[] = []
  const warnings: string[] = []

  const leave = records.leave.filter(({ workerId, date }) => workerId === worker.id && date >= year.from && date < year.to)
  if (leave.some(({ date }) => date < start)) {
    reviewReasons.push('LEAVE_BEFORE_EMPLOYMENT_START')
    warnings.push('Leave before employment start is excluded from holiday totals. Review the worker start date and saved leave records.')
  }

  const allocation = allocate(records, worker, year, asOf, view)
  reviewReasons.push(...(allocation.reasons ?? []))
  warnings.push(...allocation.warnings)
  const isCapped = holidayType === 'irregular' && allocation.hours !== null && holidayCapHours !== null && holidayCapHours > 0
  const entitlement = isCapped ? Math.min(allocation.hours ?? 0, holidayCapHours) : allocation.hours

  const counted = leave.filter(({ date }) => date >= start)
  const hoursOf = (isWanted: (date: BusinessDate) => boolean) =>
    counted.reduce((sum, { date, hours }) => sum + (isWanted(date) ? thousandths(hours) : 0), 0)
  const taken = hoursOf(date => date <= asOf)
  const booked = hoursOf(date => date > asOf)

  const anniversary = nextYear(start)
  let accruedToDate = entitlement
  let availabilityBasis = 'Recorded completed pay periods only: 12.07%, rounded to whole hours per period.'
  if (allocation.released && entitlement !== null) {
    if (asOf < start) {
      accruedToDate = 0
    } else if (asOf < anniversary) {
      accruedToDate = Math.min(entitlement, allocation.released(asOf))
      availabilityBasis =
        'First employment year: first month prorated, then 1/12 on each calendar month start. Schedule changes require review.'
    } else {
      availabilityBasis = 'After the first employment year, full leave-year allocation is available; this is not hourly accrual.'
    }
  }

  const isDisputed = reviewReasons.includes('WORK_REVIEW')
  const left = (hours: number | null, used: number) => (isDisputed || hours === null ? null : Math.max(0, thousandths(hours) - used) / 1000)

  if (holidayScenario !== 'standard') reviewReasons.push('SPECIAL_CIRCUMSTANCES')
  if (holidayReviewed !== true) reviewReasons.push('PROFILE_REVIEW_REQUIRED')
  if (asOf >= year.to) reviewReasons.push('LEAVE_YEAR_ENDED')
  if (asOf < year.from) reviewReasons.push('LEAVE_YEAR_NOT_STARTED')
  const hasChangedInFirstYear = asOf < anniversary && (worker.hoursHistory?.length ?? 0) > 1
  const needsReview = reviewReasons.length > 0 || entitlement === null || hasChangedInFirstYear
  const isFixedPay = allocation.released !== undefined && entitlement !== null && holidayScenario === 'standard'

  return {
    uncappedEntitlement: allocation.hours,
    reviewedCapHours: holidayCapHours,
    periods: allocation.periods ?? [],
    reviewReasons,
    asOf,
    periodBasis: 'Saved worker pay-period settings',
    status: needsReview ? 'needs-review' : 'estimated',
    needsReview,
    rulesYear: thisYear().year,
    from: year.from,
    to: year.to,
    entitlement,
    taken: taken / 1000,
    booked: booked / 1000,
    accruedToDate,
    available: left(accruedToDate, taken),
    provisional: allocation.provisional ?? 0,
    availabilityBasis,
    remaining: left(entitlement, taken + booked),
    fixedHourlyPayEstimate: isFixedPay ? workAmount(entitlement, worker.rate) : null,
    payWarning:
      'Holiday pay amount is an estimate for fixed regular hourly pay only. Variable pay, commission or regular overtime need the relevant gross-pay history; net worker payments cannot supply a lawful 52-week average.',
    warnings,
  }
}

function allocate(records: Records, worker: Worker, year: Year, asOf: BusinessDate, view: WorkView): Allocation {
  if (worker.status === 'contractor') {
    return {
      hours: null,
      warnings: [
        'Self-employed contractors do not automatically receive employee holiday entitlement; confirm the actual legal worker status.',
      ],
    }
  }
  if (worker.holidayType === 'irregular') {
    if (year.from >= REFORM) return irregular(records, worker, year, asOf, view)
    return {
      hours: null,
      reasons: ['LEAVE_YEAR_BEFORE_REFORM'],
      warnings: ['The 12.07% method is not calculated for leave years starting before 1 April 2024.'],
    }
  }
  return regular(worker, year)
}

// ---- Irregular hours

function irregular(records: Records, worker: Worker, year: Year, asOf: BusinessDate, view: WorkView): Allocation {
  const last = asOf < year.to ? asOf : add(year.to, -1)
  const work = entries(records, worker.id, year.counted, last, view)
  const conflicts = conflictsOf(records, worker.id, year.counted, last, view)
  const reasons: ReviewReason[] = []
  const warnings: string[] = []
  if (work.needsReview > 0 || work.warnings.length > 0 || conflicts.length > 0) {
    reasons.push('WORK_REVIEW')
    const messages = [...work.warnings, ...conflicts].map(({ message }) => message)
    warnings.push('Review conflicting or possibly duplicated work records before relying on the holiday balance.', ...new Set(messages))
  }

  const worked = new Map<BusinessDate, { from: BusinessDate; to: BusinessDate; sum: number }>()
  for (const { date, hours } of work.rows) {
    const period = bounds(date, worker.payPeriod, worker)
    const known = worked.get(period.from) ?? { ...period, sum: 0 }
    known.sum += thousandths(hours)
    worked.set(period.from, known)
  }
  const periods = [...worked.values()]
    .toSorted((a, b) => (a.from < b.from ? -1 : 1))
    .map(({ from, to, sum }) => ({
      from,
      to,
      hours: sum / 1000,
      rawHours: (sum * 1207) / 10_000_000,
      roundedHours: ratio(sum * 1207, 10_000_000),
      completed: to <= asOf,
    }))
  const earned = (completed: boolean) =>
    periods.reduce((sum, period) => sum + (period.completed === completed ? period.roundedHours : 0), 0)

  const { holidayReviewed, holidayCapHours, holidayScenario = 'standard' } = worker
  if (holidayReviewed !== true || !holidayCapHours || holidayScenario !== 'standard') reasons.push('IRREGULAR_SCOPE_REVIEW')
  warnings.push(
    '12.07% accrual is rounded per pay period from recorded hours. Additional accrual during sickness/statutory family leave and statutory maximum need review. The current pay period may be incomplete.',
  )
  return { hours: earned(true), provisional: earned(false), periods, reasons, warnings }
}

/** Records that disagree about the same work can name different days, and only one of them may lie in this leave year. */
function conflictsOf(records: Records, workerId: string, from: BusinessDate, to: BusinessDate, view: WorkView) {
  const disputed = new Set(view.rows.filter(row => row.workerId === workerId && row.excludedFromTotals).map(({ originId }) => originId))
  if (disputed.size === 0) return []
  const { manual, linked } = sources(records)
  const within = new Set(
    [...manual, ...linked].filter(row => row.workerId === workerId && row.date >= from && row.date <= to).map(({ originId }) => originId),
  )
  return view.warnings.filter(
    warning => warning.type === 'origin-conflict' && disputed.has(warning.originId) && within.has(warning.originId),
  )
}

// ---- Regular hours

/** A schedule while it is in force within the leave year, with the holiday hours that it gives in a whole year. */
interface Stretch {
  from: BusinessDate
  to: BusinessDate
  annual: number
}

function regular(worker: Worker, year: Year): Allocation {
  const { start, weeklyHours, daysPerWeek, hoursHistory = [{ date: start, weeklyHours, daysPerWeek }] } = worker
  if (!hoursHistory.some(row => row.weeklyHours > 0 && row.daysPerWeek > 0)) {
    return { hours: null, warnings: ['Enter contracted weekly hours and working days to calculate regular-hours holiday.'] }
  }
  const rows = hoursHistory.toSorted((a, b) => (a.date < b.date ? -1 : 1))
  const stretches = rows
    .map(
      (row, i): Stretch => ({
        from: later(year.counted, row.date),
        to: earlier(rows[i + 1]?.date ?? year.to, year.to),
        annual: annualHours(row),
      }),
    )
    .filter(({ from, to }) => from < to)
  const whole = days(year.from, year.to)
  return {
    hours: roundUp(stretches.reduce((sum, { from, to, annual }) => sum + (annual * days(from, to)) / whole, 0)),
    warnings: [
      'Regular-hours entitlement for this leave year is prorated by calendar days for start date and recorded schedule changes; hours round up to 0.01. This is annual allocation, not first-year monthly availability. Carry-over, enhanced contractual leave and absence adjustments need review.',
    ],
    released: asOf => roundUp(firstYear(stretches, year, asOf)),
  }
}

const annualHours = ({ weeklyHours, daysPerWeek }: ScheduleRow) =>
  daysPerWeek > 0 ? Math.min(28, daysPerWeek * 5.6) * (weeklyHours / daysPerWeek) : 0

/** A twelfth of the year's holiday at the start of each month; of the first month as much as was left of it. */
function firstYear(stretches: readonly Stretch[], year: Year, asOf: BusinessDate): number {
  const firstOf = (day: BusinessDate) => `${day.slice(0, 8)}01`
  let released = 0
  for (let month = firstOf(year.counted); month <= asOf && month < year.to; ) {
    const next = firstOf(add(month, 31))
    for (const { from, to, annual } of stretches) {
      const inForce = days(later(from, month), earlier(to, next))
      if (inForce > 0) released += ((annual / 12) * inForce) / days(month, next)
    }
    month = next
  }
  return released
}
