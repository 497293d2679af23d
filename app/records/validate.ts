import { isLanguage } from '../shared/languages.ts'
import { workAmount } from '../shared/money-math.ts'
import type { BusinessRecords, Leave, ScheduleRow, TimeEntry, Worker, WorkerPayment } from '../shared/records.ts'
import { EMAIL_SCHEDULE_STATUSES } from '../shared/records/documents.ts'
import { COUNTRIES, FONT_SIZES, THEMES } from '../shared/records/preferences.ts'
import { refusal } from '../shared/refusal.ts'
import { date } from './helpers.ts'
import { lastingDigest } from './lasting.ts'
import { isList, isMissing, isNew, isNumber, isOneOf, isText, isTime, isWhole, type Unchecked } from './values.ts'

// What complete records must hold before they are saved or taken over, as far as no other module looks after it.

export function headerPin({ preferences }: BusinessRecords) {
  if (!isMissing(preferences.headerPinned) && typeof preferences.headerPinned !== 'boolean') throw refusal('Invalid header pin setting.')
}

export function settings({ preferences, tax, language }: BusinessRecords) {
  const sound =
    isOneOf(COUNTRIES, tax?.country) &&
    isLanguage(language) &&
    isOneOf(THEMES, preferences?.theme) &&
    isOneOf(FONT_SIZES, preferences.fontSize)
  if (!sound) throw refusal('Invalid extended settings.')
}

export function collections({ workers, timesheets, workerPayments, leave, jobs }: BusinessRecords) {
  if (![workers, timesheets, workerPayments, leave, jobs].every(list => isList(list))) throw refusal('Invalid business records.')
}

export function workerProfiles({ workers }: BusinessRecords) {
  const ids = new Set<unknown>()
  if (!workers.every(worker => isProfile(worker) && isNew(worker.id, ids))) throw refusal('Invalid worker profile.')
}

const isProfile = (worker: Unchecked<Worker>) =>
  isText(worker?.name) && worker.name.trim() !== '' && isWhole(worker.rate) && date(worker.leaveYear)

export function workerSchedules({ workers }: BusinessRecords) {
  const sound = ({ active, hoursHistory }: Worker) => typeof active === 'boolean' && isSchedule(hoursHistory)
  if (!workers.every(sound)) throw refusal('Invalid worker schedule history.')
}

function isSchedule(history: unknown) {
  const dates = new Set<unknown>()
  return (
    isList(history, 1000) &&
    (history as Unchecked<ScheduleRow>[]).every(
      row =>
        date(row?.date) &&
        isNew(row.date, dates) &&
        isNumber(row.weeklyHours) &&
        row.weeklyHours <= 168 &&
        isNumber(row.daysPerWeek) &&
        row.daysPerWeek > 0 &&
        row.daysPerWeek <= 7,
    )
  )
}

export function work({ workers, timesheets, workerPayments, leave }: BusinessRecords) {
  const known = new Set<unknown>(workers.map(worker => worker.id))

  const isTimeEntry = (entry: Unchecked<TimeEntry>) =>
    known.has(entry?.workerId) &&
    date(entry?.date) &&
    isNumber(entry.hours) &&
    entry.hours > 0 &&
    entry.hours <= 24 &&
    isWhole(entry.amount) &&
    Math.abs(entry.amount - workAmount(entry.hours, entry.rate as number)) <= (entry.legacyAmountNeedsReview === true ? 1 : 0)
  if (!timesheets.every(isTimeEntry)) throw refusal('Invalid time entry.')

  const payments = new Map<unknown, WorkerPayment>(workerPayments.map(payment => [payment?.id, payment]))
  const isPaid = ({ amount, companyCost, reversedBy, id }: WorkerPayment) =>
    isWhole(amount, 1) && isWhole(companyCost, amount) && (!reversedBy || payments.get(reversedBy)?.reversalOf === id)
  /** It takes all of one payment back: the same worker's, on the same day. */
  const takesBack = ({ id, reversalOf, ...reversal }: WorkerPayment) => {
    const original = payments.get(reversalOf)
    return (
      original?.reversedBy === id &&
      isPaid(original) &&
      (['workerId', 'jobId', 'date'] as const).every(name => original[name] === reversal[name]) &&
      (['amount', 'companyCost'] as const).every(name => original[name] + reversal[name] === 0)
    )
  }
  const isWorkerPayment = (payment: WorkerPayment | null | undefined) =>
    known.has(payment?.workerId) && date(payment?.date) && (payment.reversalOf ? takesBack(payment) : isPaid(payment))
  if (!workerPayments.every(isWorkerPayment)) throw refusal('Invalid worker payment.')

  const isLeave = (entry: Unchecked<Leave>) => known.has(entry?.workerId) && date(entry?.date) && isNumber(entry.hours) && entry.hours > 0
  if (!leave.every(isLeave)) throw refusal('Invalid leave entry.')
}

export function documents({ documents, workers }: BusinessRecords) {
  const known = new Set<unknown>(workers.map(worker => worker.id))
  for (const { issuedSnapshot, issuedSnapshotHash, workerIds, emailSchedule, emailClaims } of documents) {
    if (issuedSnapshot && lastingDigest(issuedSnapshot) !== issuedSnapshotHash) {
      throw refusal('Originally issued invoice snapshot was modified. Restore a verified copy.')
    }
    const assigned = new Set<unknown>()
    if (!isMissing(workerIds) && !(Array.isArray(workerIds) && workerIds.every(id => known.has(id) && isNew(id, assigned)))) {
      throw refusal('Invalid invoice worker assignment.')
    }
    if (emailSchedule && !(isTime(emailSchedule.when) && isOneOf(EMAIL_SCHEDULE_STATUSES, emailSchedule.status))) {
      throw refusal('Invalid email schedule.')
    }
    if (!isMissing(emailClaims) && !Object.values(emailClaims).every(claim => isText(claim?.id, 100) && isTime(claim.at))) {
      throw refusal('Invalid email schedule.')
    }
  }
}
