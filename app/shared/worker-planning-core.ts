// Small rules about workers that both sides apply alike. What fails throws a bare code, which its screen puts into words.
import { add, valid } from './business-date.ts'
import { locked } from './closed-periods.ts'
import { portion, ratio } from './money-math.ts'
import type { BusinessDate, BusinessRecords, Pence, RateRow, TimeEntry } from './records.ts'

export { add, valid as date }

const LARGEST = 100_000_000

/** Pounds as typed or pasted, as whole pence: no thousands separators, no sign, two decimals at most. */
export function money(value: unknown): Pence {
  const typed = typeof value === 'string' || typeof value === 'number' ? String(value) : ''
  const [, pounds, pence = ''] = /^£?(\d{1,9})(?:\.(\d{1,2}))?$/.exec(typed.trim()) ?? []
  const amount = Number(pounds) * 100 + Number(pence.padEnd(2, '0'))
  if (!(amount <= LARGEST)) throw new Error('REF_MONEY')
  return amount
}

// ---- Holiday reference pay

const REASONS = ['none', 'unpaid', 'sickness', 'family'] as const
type Reason = (typeof REASONS)[number]

interface ReferenceWeek {
  /** The last day of the week. */
  ending: BusinessDate
  grossPence: Pence
  reason: Reason
}

const WEEK = 7
const PAID_WEEKS = 52
/** How many weeks are looked through for the paid ones. */
const WEEKS = 104

/** Reference weeks as pasted from a spreadsheet: week ending, gross pay and perhaps why there was none. */
export function csv(text: unknown): ReferenceWeek[] {
  if (typeof text !== 'string' || text.length > 30_000) throw new Error('REF_ROWS')
  const lines = text.split('\n').filter(line => line.trim())
  const [first = ''] = lines
  if (/week|ending|gross/i.test(first) && !/^\s*\d{4}-/.test(first)) lines.shift()
  if (lines.length > WEEKS) throw new Error('REF_ROWS')
  return lines.map((line, i) => {
    const [ending, gross, reason, ...rest] = line.split(',').map(part => part.trim())
    if (!valid(ending) || gross === undefined || rest.length > 0) throw new Error(`REF_ROW ${i + 1}`)
    return { ending, reason: asReason(reason), grossPence: money(gross) }
  })
}

function asReason(value: unknown): Reason {
  const reason = REASONS.find(known => known === (value || 'none'))
  if (!reason) throw new Error('REF_REASON')
  return reason
}

interface ReferencePayInput {
  leaveDate: unknown
  employmentStart: unknown
  /** The weekday that ends each week, 0 for Sunday. */
  weekEnding?: unknown
  entries: unknown
  grossConfirmed?: unknown
  historyComplete?: unknown
}

export interface ReferencePayResult {
  status: 'planning-estimate' | 'needs-review'
  averageWeeklyPence: Pence | null
  totalGrossPence: Pence
  paidWeeks: number
  consideredWeeks: number
  // Week endings, the first three newest first
  selected: BusinessDate[]
  excluded: BusinessDate[]
  missing: BusinessDate[]
  ignored: BusinessDate[]
  lastCompleteWeek: BusinessDate
  oldestAllowedWeek: BusinessDate
  scope: string
}

const weekday = (date: BusinessDate) => new Date(date).getUTCDay()

/** The average pay of the last 52 paid weeks before a leave, looked for within 104 weeks. */
export function referencePay(input: ReferencePayInput): ReferencePayResult {
  const { leaveDate, employmentStart, weekEnding = 6, entries } = input
  if (!valid(leaveDate) || !valid(employmentStart) || employmentStart >= leaveDate) throw new Error('REF_DATE')
  if (!Number.isInteger(weekEnding) || (weekEnding as number) < 0 || (weekEnding as number) > 6) throw new Error('REF_WEEK')
  if (!Array.isArray(entries) || entries.length > WEEKS) throw new Error('REF_ROWS')

  const lastCompleteWeek = add(leaveDate, -(((weekday(leaveDate) - (weekEnding as number) + 6) % WEEK) + 1))
  const oldestAllowedWeek = add(lastCompleteWeek, (1 - WEEKS) * WEEK)
  const isEmployed = (ending: BusinessDate) => add(ending, 1 - WEEK) >= employmentStart

  const weeks = new Map<BusinessDate, ReferenceWeek>()
  const ignored: BusinessDate[] = []
  for (const entry of entries as ({ [Member in keyof ReferenceWeek]?: unknown } | null)[]) {
    const { ending, grossPence } = entry ?? {}
    if (!valid(ending) || weekday(ending) !== weekEnding || weeks.has(ending)) throw new Error('REF_WEEK')
    if (ending > lastCompleteWeek) throw new Error('REF_FUTURE')
    if (!isPence(grossPence)) throw new Error('REF_MONEY')
    const reason = asReason(entry?.reason)
    if (ending < oldestAllowedWeek || !isEmployed(ending)) ignored.push(ending)
    else weeks.set(ending, { ending, grossPence, reason })
  }

  const lists = { selected: [] as BusinessDate[], excluded: [] as BusinessDate[], missing: [] as BusinessDate[] }
  let totalGrossPence = 0
  let consideredWeeks = 0
  for (
    let ending = lastCompleteWeek;
    ending >= oldestAllowedWeek && isEmployed(ending) && lists.selected.length < PAID_WEEKS;
    ending = add(ending, -WEEK)
  ) {
    const week = weeks.get(ending)
    consideredWeeks++
    if (!week) lists.missing.push(ending)
    else if (week.grossPence === 0 || week.reason !== 'none') lists.excluded.push(ending)
    else {
      lists.selected.push(ending)
      totalGrossPence += week.grossPence
    }
  }
  const paidWeeks = lists.selected.length
  const complete = input.grossConfirmed === true && input.historyComplete === true && lists.missing.length === 0 && paidWeeks > 0
  return {
    status: complete ? 'planning-estimate' : 'needs-review',
    averageWeeklyPence: complete ? ratio(totalGrossPence, paidWeeks) : null,
    totalGrossPence,
    paidWeeks,
    consideredWeeks,
    ...lists,
    ignored,
    lastCompleteWeek,
    oldestAllowedWeek,
    scope:
      'Gross eligible reference weeks only. Review contractual/absence exclusions; this read-only estimate does not post payroll or leave.',
  }
}

const isPence = (value: unknown): value is Pence => Number.isSafeInteger(value) && (value as number) >= 0 && (value as number) <= LARGEST

// ---- Time entries

type Reserving = Partial<Record<'documents' | 'recurring' | 'creditDrafts' | 'refundDrafts', unknown>>
type WorkRecords = Pick<BusinessRecords, 'timesheets' | 'workEntries' | 'periodLocks'> & Reserving

/** Deeper than any record of this program. What lies below could hold anything. */
const DEEPEST = 80

/**
 * The time entries that may still be corrected: those that stand by themselves. Who has hours on an invoice, in a draft or
 * in a proposal, even an old copy of one, would otherwise be paid for something else than was charged.
 */
export function editableTimesheetIds(records: WorkRecords): string[] {
  const { timesheets, workEntries, periodLocks, documents, recurring, creditDrafts, refundDrafts } = records
  const origins = new Set<unknown>()
  const entries = new Set<unknown>()
  const sources = new Set<unknown>()
  /** False where it goes too deep to be sure. */
  const reserve = (value: unknown, depth: number): boolean => {
    if (typeof value !== 'object' || value === null) return true
    if (depth > DEEPEST) return false
    return Object.entries(value).every(([name, member]) => {
      if (name === 'staffWork' && Array.isArray(member)) {
        for (const row of member) {
          origins.add(row?.originId)
          entries.add(row?.workEntryId)
          sources.add(row?.sourceId)
        }
      }
      return reserve(member, depth + 1)
    })
  }
  if (![documents, recurring, creditDrafts, refundDrafts].every(list => reserve(list, 1))) return []

  for (const row of workEntries ?? []) {
    const [source, ...others] = row.sourceRefs
    const alone = source?.source === 'timesheet' && others.length === 0
    if (row.needsReview || row.excludedFromTotals || row.approvalState !== 'approved' || !alone) origins.add(row.originId)
  }
  const shared = Map.groupBy(timesheets, entry => entry.originId)
  return timesheets
    .filter(
      entry =>
        entry.id &&
        entry.originId === `timesheet|${entry.id}` &&
        (!entry.sourceId || entry.sourceId === entry.id) &&
        shared.get(entry.originId)?.length === 1 &&
        !entry.legacyAmountNeedsReview &&
        (entry.approvalState ?? 'approved') === 'approved' &&
        isKnownVersion(entry) &&
        !origins.has(entry.originId) &&
        !entries.has(entry.workEntryId) &&
        !sources.has(entry.id) &&
        !locked({ periodLocks }, entry.date),
    )
    .map(({ id }) => id)
}

/** Corrected in the way this program corrects, or never. */
const isKnownVersion = ({ correctionVersion, revision, revisions }: TimeEntry) =>
  correctionVersion === 1 || [correctionVersion, revision, revisions].every(member => member === undefined)

type Worked = Pick<TimeEntry, 'workerId' | 'date' | 'jobId' | 'hours' | 'rate'>

/**
 * Whether hours written down by hand can be the same work as those behind an invoice. Who has named no job takes over the invoice's; one
 * that was named stays, and the invoice can't take it over any more.
 */
export const canBeSameWork = (entry: Worked, row: Worked): boolean =>
  (['workerId', 'date', 'hours', 'rate'] as const).every(name => entry[name] === row[name]) && (!entry.jobId || entry.jobId === row.jobId)

// ---- Hourly rates

/** The hourly rate in force on a day. */
export function rateAt({ rate, rateHistory = [] }: { rate: Pence; rateHistory?: readonly RateRow[] }, day: BusinessDate): Pence {
  let latest: RateRow | undefined
  for (const row of rateHistory) if (row.date <= day && (!latest || row.date >= latest.date)) latest = row
  return latest?.rate ?? rate
}

export interface RateRise {
  kind: 'workers' | 'clients'
  id: string
  name: string
  from: Pence
  to: Pence
}

export interface RatePreview {
  mode: 'amount' | 'percent'
  /** Pence per hour, or hundredths of a percent. */
  delta: number
  rows: RateRise[]
  /** What somebody agrees to by confirming: the same rise must come out again. */
  expected: [kind: RateRise['kind'], id: string, from: Pence, to: Pence][]
}

type RiseInput = { readonly [Field in 'mode' | 'delta' | 'amount' | 'workers' | 'clients']?: unknown }
interface RatedRecords {
  workers: readonly { id: string; name: string; rate: Pence; active?: boolean }[]
  clients: readonly { id: string; name: string; hourlyRate: Pence; active?: boolean; deletedAt?: string }[]
}

const isChosen = (value: unknown) => value === true || value === 'on'

/** What everybody's hourly rate would be after a rise. */
export function ratePreview({ workers, clients }: RatedRecords, input: RiseInput): RatePreview {
  const mode = input.mode === 'percent' ? 'percent' : 'amount'
  const delta = input.delta === undefined ? money(input.amount) : Number(input.delta)
  const most = mode === 'percent' ? 100_000 : 1_000_000
  const chosen = [isChosen(input.workers), isChosen(input.clients)]
  if (!chosen.includes(true) || !Number.isSafeInteger(delta) || delta <= 0 || delta > most) throw new Error('RATE_RANGE')

  const rise = (kind: RateRise['kind'], { id, name }: { id: string; name: string }, from: Pence): RateRise => {
    const to = from + (mode === 'percent' ? portion(from, delta, 10_000) : delta)
    if (!isPence(to)) throw new Error('RATE_RANGE')
    return { kind, id, name, from, to }
  }
  // A deleted client is not on the page, so nobody could agree to their new rate.
  const isActive = ({ active, deletedAt }: { active?: boolean; deletedAt?: string }) => active !== false && !deletedAt
  const rows = [
    ...(chosen[0] ? workers.filter(isActive).map(worker => rise('workers', worker, worker.rate)) : []),
    ...(chosen[1]
      ? clients.filter(client => isActive(client) && client.hourlyRate > 0).map(client => rise('clients', client, client.hourlyRate))
      : []),
  ]
  return { mode, delta, rows, expected: rows.map(({ kind, id, from, to }) => [kind, id, from, to]) }
}
