import { workAmount } from '../shared/money-math.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessDate, BusinessRecords, TimeEntry, TimeRevision } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { canBeSameWork, editableTimesheetIds } from '../shared/worker-planning-core.ts'
import { locked } from '../shared/closed-periods.ts'
import { date, decimal, text } from '../records/helpers.ts'
import { isList, isNumber, isText, isTime, isWhole, type Unchecked } from '../records/values.ts'
import { MOST, revised, revisionOf } from '../records/work/time-revisions.ts'
import { canonical, entries, sources, stable } from '../records/work/work.ts'

/** Throws where somebody would have worked more hours than a day has, wherever they were recorded. */
export function requireOneDay(records: BusinessRecords, workerId: string, day: BusinessDate) {
  if (entries(records, workerId, day, day).totalHours > 24) {
    throw refusal('Combined worker hours on one day cannot exceed 24. Review linked records.')
  }
}

/** Puts recorded hours right. What stood there before stays in the entry's history, with the reason. */
export function correct(records: BusinessRecords, input: Fields<keyof TimeEntry | 'expectedRevision'>): TimeEntry {
  const entry = records.timesheets.find(({ id }) => id === input.id)
  if (!entry) throw refusal('Time entry not found. Reopen the worker profile.')
  if (input.expectedRevision !== revisionOf(entry)) throw refusal('This time entry changed. Reopen it before correcting.')
  const reason = text(input.reason, 1000)
  if (!reason) throw refusal('Explain the correction reason.')
  const day = input.date ?? entry.date
  if (!date(day)) throw refusal('Choose a valid work date.')
  if (locked(records, entry.date) || locked(records, day)) {
    throw refusal('The original or proposed work period is closed. Reopen it with a reason first.')
  }
  const free = editableTimesheetIds({ ...records, workEntries: canonical(records).rows })
  if (!free.includes(entry.id) || entry.workEntryId !== stable(`timesheet|${entry.id}`)) {
    throw refusal('Only standalone manual time can be corrected. Review linked invoices, reservations or shared work first.')
  }
  const { workerId = entry.workerId, originId } = input
  if (workerId !== entry.workerId || (originId && originId !== entry.originId)) {
    throw refusal('Worker and work origin are fixed for this correction.')
  }

  const hours = decimal(input.hours ?? entry.hours, 1000) / 1000
  const rate = input.rate === undefined ? entry.rate : decimal(input.rate)
  const jobId = text(input.jobId ?? entry.jobId, 80)
  if (hours <= 0 || hours > 24) throw refusal('Work hours must be above zero and at most 24.')
  if (jobId && !records.jobs.some(({ id }) => id === jobId)) throw refusal('Choose an existing job.')

  const corrected = revised(entry, { date: day, hours, rate, jobId, notes: text(input.notes ?? entry.notes, 2000) }, reason)
  const timesheets = records.timesheets.map(other => (other === entry ? corrected : other))
  requireOneDay({ ...records, timesheets }, entry.workerId, day)
  return Object.assign(entry, corrected)
}

/** Takes hours back that were entered twice, or for somebody else. Earlier versions of an invoice may still name them. */
export function deleteHours(records: BusinessRecords, { id, confirm }: Fields<'id' | 'confirm'>) {
  if (confirm !== true) throw refusal('Confirm deletion.')
  const entry = records.timesheets.find(entry => entry.id === id)
  if (!entry) throw refusal('Time entry not found. Reopen the worker profile.')
  if (locked(records, entry.date)) throw refusal('The original or proposed work period is closed. Reopen it with a reason first.')
  const isInvoiced = canonical(records).rows.some(
    ({ source, sourceRefs }) => source === 'invoice' && sourceRefs.some(({ sourceId }) => sourceId === id),
  )
  const isDrafted = records.documents.some(
    ({ issued, deletedAt, purgedAt, staffWork }) =>
      !(issued || deletedAt || purgedAt) &&
      staffWork?.some(({ workerId, originId }) => workerId === entry.workerId && originId === entry.originId),
  )
  if (isInvoiced || isDrafted) {
    throw refusal('Only standalone manual time can be corrected. Review linked invoices, reservations or shared work first.')
  }
  records.timesheets = records.timesheets.filter(other => other !== entry)
}

/**
 * Makes hours that were written down twice, by hand and behind an invoice, one piece of work: both records stay, and count once.
 * The invoice can't change: an entry without a job takes over the invoice's.
 */
export function linkHours(records: BusinessRecords, { id, sourceId }: Fields<'id' | 'sourceId'>) {
  const entry = records.timesheets.find(entry => entry.id === id)
  if (!entry) throw refusal('Time entry not found. Reopen the worker profile.')
  if (locked(records, entry.date)) throw refusal('The original or proposed work period is closed. Reopen it with a reason first.')
  // That it may be the same work as another is just the doubt that ends here.
  const workEntries = canonical(records).rows.map(row => ({ ...row, needsReview: false }))
  if (!editableTimesheetIds({ ...records, workEntries }).includes(entry.id)) {
    throw refusal('Only standalone manual time can be corrected. Review linked invoices, reservations or shared work first.')
  }
  const row = sources(records).linked.find(row => row.sourceId === sourceId && canBeSameWork(entry, row))
  if (!row) {
    throw refusal('To link the same work, job, date, hours and rate must match exactly. Otherwise record it as separate work.')
  }
  const { originId, jobId } = row
  // Every version of an entry names the same origin.
  const revisions = entry.revisions?.map(one => ({ ...one, before: { ...one.before, originId } }))
  Object.assign(entry, { originId, jobId, ...(revisions && { revisions }) })
}

/** Throws unless the history of each corrected entry is whole: somebody was paid by every one of these versions. */
export function validate({ timesheets }: Pick<BusinessRecords, 'timesheets'>): true {
  const sound = (entry: TimeEntry) => entry.correctionVersion === undefined || isWholeHistory(entry)
  if (!timesheets.every(sound)) throw refusal('Invalid time correction history.')
  return true
}

function isWholeHistory(entry: TimeEntry): boolean {
  const { correctionVersion, revision, reason, correctedAt, revisions } = entry
  if (correctionVersion !== 1 || !isWhole(revision, 1, MOST) || !isList(revisions, MOST) || revisions.length !== revision) return false
  const last = revisions.at(-1)
  return revisions.every((one, i) => isRevision(one, i + 1, entry)) && last?.reason === reason && last?.at === correctedAt
}

function isRevision(one: Unchecked<TimeRevision>, revision: number, entry: TimeEntry): boolean {
  const before = one?.before as Unchecked<TimeEntry>
  return (
    one?.revision === revision &&
    isText(one.reason) &&
    one.reason.trim() !== '' &&
    isTime(one.at) &&
    (['id', 'originId', 'workEntryId', 'workerId'] as const).every(name => before?.[name] === entry[name]) &&
    date(before?.date) &&
    isNumber(before.hours) &&
    before.hours > 0 &&
    before.hours <= 24 &&
    isWhole(before.rate) &&
    before.amount === workAmount(before.hours, before.rate) &&
    (before.revision ?? 0) === revision - 1
  )
}
