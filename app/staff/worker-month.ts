import { pounds } from '../shared/builders.ts'
import { add } from '../shared/business-date.ts'
import type { BusinessDate, BusinessRecords, Worker } from '../shared/records.ts'
import type { PayrollEstimate, ReviewReason, WorkerMonthReport } from '../shared/staff-figures.ts'
import { today } from '../records/helpers.ts'
import { bounds, monthBounds } from '../records/work/work-period.ts'
import { canonical, entries } from '../records/work/work.ts'
import { contribution } from './contribution.ts'
import { workerOf } from './files.ts'
import { payroll, rolledUp } from './payroll.ts'

type Planning = NonNullable<WorkerMonthReport['planning']>
const PLANNED: readonly (keyof Planning & keyof PayrollEstimate)[] = [
  'gross',
  'holiday',
  'incomeTax',
  'employeeNI',
  'employerNI',
  'pensionEmployee',
  'pensionEmployer',
  'net',
  'employerCost',
]

/** A worker's month up to a day, with the pay that it comes to where all of its weeks or months are whole and undisputed. */
export function workerMonth(records: BusinessRecords, id: unknown, month: unknown, asOf: BusinessDate = today()): WorkerMonthReport {
  const worker = workerOf(records, id)
  const view = canonical(records)
  const { from, to } = monthBounds(month)
  const until = (end: BusinessDate) => (end < asOf ? end : asOf)
  const work = entries(records, worker.id, from, until(to), view)
  const {
    revenue,
    received,
    actualNet,
    actualCost,
    cost,
    contribution: left,
    legacy,
  } = contribution(records, worker.id, from, until(to), view)

  const periods = periodsOf(worker, work.rows)
  const planningPeriods = periods.map(period => {
    const reasons: ReviewReason[] = []
    if (period.from < from || period.to > to) reasons.push('MONTH_BOUNDARY')
    if (period.to > asOf) reasons.push('CURRENT_PERIOD')
    if (work.needsReview > 0) reasons.push('WORK_REVIEW')
    return { from: period.from, to: period.to, hours: period.hours, base: period.base, reasons }
  })
  const planningReasons = [...new Set(planningPeriods.flatMap(({ reasons }) => reasons))]
  const planned = plan(records, worker, periods, planningReasons)

  const clients = new Map(records.clients.map(client => [client.id, client.name]))
  return {
    month: from.slice(0, 7),
    from,
    to,
    revenue,
    received,
    cost,
    contribution: left,
    legacy,
    hours: work.totalHours,
    earned: work.totalGross,
    actualNet,
    actualCost,
    ...planned,
    planningPeriods,
    planningBasis: 'Saved worker pay-period settings',
    work: work.rows.map(row => ({
      id: row.invoiceId ?? row.workEntryId,
      number: row.number ?? '',
      client: row.client || clients.get(row.clientId) || '',
      date: row.date,
      description: row.description || 'Recorded hours',
      location: row.location || '',
      hours: row.hours,
      earned: row.amount,
      source: row.source,
      workEntryId: row.workEntryId,
      originId: row.originId,
      needsReview: row.needsReview,
    })),
    rows: work.rows,
    overlap: work.overlap,
    needsReview: work.needsReview,
    warnings: work.warnings,
    graph: lastTwelve(from).map(month => {
      const { from, to } = monthBounds(month)
      const figures = contribution(records, worker.id, from, until(to), view)
      return { month, ...figures, paid: figures.actualNet }
    }),
    warning:
      'Payroll figures are annualised planning estimates for recorded hours, not cumulative PAYE or a payslip. Boundary/current pay periods can be incomplete. Hours are combined by stable work origin, not date. Possible legacy duplicates require review. Contractor deductions are not calculated as employee PAYE.',
  }
}

interface Period {
  from: BusinessDate
  to: BusinessDate
  hours: number
  base: number
  /** The day of its first work. */
  first: BusinessDate
}

/** The weeks or months that a worker is paid for, with what was done in them. */
function periodsOf(worker: Worker, rows: readonly { date: BusinessDate; hours: number; amount: number }[]): Period[] {
  const periods = new Map<BusinessDate, Period>()
  for (const { date, hours, amount } of rows) {
    const span = bounds(date, worker.payPeriod, worker)
    const period = periods.get(span.from) ?? { ...span, hours: 0, base: 0, first: date }
    period.hours = Math.round((period.hours + hours) * 1000) / 1000
    period.base += amount
    periods.set(span.from, period)
  }
  return [...periods.values()]
}

type Planned = Pick<WorkerMonthReport, 'planning' | 'planningError' | 'planningReasons'>

/** Each period is taxed as one whole pay period, on what was recorded in it. */
function plan({ tax }: BusinessRecords, worker: Worker, periods: readonly Period[], reasons: ReviewReason[]): Planned {
  if (worker.status !== 'employee' || periods.length === 0) return { planning: null, planningError: '', planningReasons: reasons }
  if (reasons.length > 0) {
    const planningError =
      'Payroll planning is unavailable for an incomplete, month-boundary or disputed pay period. Review the period details and use the full-period pay calculator.'
    return { planning: null, planningError, planningReasons: reasons }
  }
  const planning = Object.fromEntries(PLANNED.map(name => [name, 0])) as unknown as Planning
  try {
    for (const { base, first } of periods) {
      const holiday = rolledUp(worker, base)
      const estimate = payroll({ date: first, hours: 0, rate: 0, bonus: pounds(base + holiday) }, worker, tax)
      for (const name of PLANNED) planning[name] += estimate[name]
      planning.holiday += holiday
    }
  } catch (error) {
    return { planning: null, planningError: (error as Error).message, planningReasons: [...reasons, 'UNSUPPORTED_RULES'] }
  }
  return { planning, planningError: '', planningReasons: reasons }
}

/** The months that end with the one that starts on a day, oldest first. */
function lastTwelve(start: BusinessDate): string[] {
  const months = [start.slice(0, 7)]
  for (let first = start; months.length < 12; ) {
    first = `${add(first, -1).slice(0, 8)}01`
    months.unshift(first.slice(0, 7))
  }
  return months
}
