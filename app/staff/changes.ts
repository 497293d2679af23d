import { isReversed, isStatement, mayFollow, requireSeparate } from '../shared/cost-review.ts'
import { workAmount } from '../shared/money-math.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessRecords, Leave, TimeEntry, WorkerPayment } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { rateAt } from '../shared/worker-planning-core.ts'
import { locked } from '../shared/closed-periods.ts'
import { date, decimal, id, numeric, put, text, ticked } from '../records/helpers.ts'
import { entries, stable } from '../records/work/work.ts'
import { correct, requireOneDay } from './timesheet-corrections.ts'
import { type WorkerForm, workerInput } from './worker-profile.ts'

// What is recorded of workers from day to day.

const isWorker =
  (workerId: unknown) =>
  ({ id }: { id: string }) =>
    id === workerId

export function saveWorker({ workers }: BusinessRecords, input: WorkerForm) {
  const stored = workers.find(isWorker(input.id))
  const worker = workerInput(input, stored)
  const { niNumber } = worker
  const isSame = (other: unknown) => typeof other === 'string' && other.replace(/\s/g, '').toUpperCase() === niNumber
  if (niNumber && niNumber !== stored?.niNumber && workers.some(other => other !== stored && isSame(other.niNumber))) {
    throw refusal('A worker with this National Insurance number already exists. Open the existing worker profile.')
  }
  put(workers, worker)
}

/** With an id it corrects hours that were recorded before. */
export function saveHours(records: BusinessRecords, input: Fields<keyof TimeEntry | 'expectedRevision'>) {
  if (input.id) correct(records, input)
  else addHours(records, input)
}

function addHours(records: BusinessRecords, input: Fields<keyof TimeEntry>) {
  const { date: day } = input
  const worker = records.workers.find(isWorker(input.workerId))
  if (!worker || !date(day)) throw refusal('Choose a worker and work date.')
  if (locked(records, day)) throw refusal('The work period is closed. Reopen it with a reason before adding worker hours.')
  const hours = Math.round(numeric(input.hours, 24) * 1000) / 1000
  if (hours === 0) throw refusal('Hours must be above zero.')
  const rate = (input.rate ?? '') === '' ? rateAt(worker, day) : decimal(input.rate)
  const jobId = text(input.jobId, 80)

  const originId = text(input.originId, 250)
  const isSameWork = (row: Pick<TimeEntry, 'originId' | 'jobId' | 'hours' | 'rate'>) =>
    row.originId === originId && row.jobId === jobId && row.hours === hours && row.rate === rate
  if (originId && !entries(records, worker.id, day, day).rows.some(isSameWork)) {
    throw refusal('To link the same work, job, date, hours and rate must match exactly. Otherwise record it as separate work.')
  }

  const entryId = id()
  const entry: TimeEntry = {
    id: entryId,
    workEntryId: stable(`timesheet|${entryId}`),
    originId: originId || `timesheet|${entryId}`,
    sourceId: entryId,
    approvalState: 'approved',
    workerId: worker.id,
    date: day,
    hours,
    rate,
    amount: workAmount(hours, rate),
    jobId,
    notes: text(input.notes, 2000),
  }
  requireOneDay({ ...records, timesheets: [...records.timesheets, entry] }, worker.id, day)
  records.timesheets.push(entry)
}

export function savePayment(records: BusinessRecords, input: Fields<keyof WorkerPayment | 'confirmDuplicate'>) {
  const { date: day } = input
  const worker = records.workers.find(isWorker(input.workerId))
  if (!worker || !date(day)) throw refusal('Choose a worker and payment date.')
  if (locked(records, day)) {
    throw refusal('The worker payment period is closed. Reopen it with a reason before recording the payment.')
  }
  const amount = decimal(input.amount)
  const companyCost = (input.companyCost ?? '') === '' ? amount : decimal(input.companyCost)
  if (amount <= 0 || companyCost < amount) throw refusal('Payment must be positive; company cost must cover the net payment.')
  const payment: WorkerPayment = {
    id: id(),
    workerId: worker.id,
    jobId: text(input.jobId, 80),
    date: day,
    amount,
    companyCost,
    notes: text(input.notes, 1000),
    reference: text(input.reference, 100),
  }
  const confirmed = ticked(input.confirmDuplicate)
  requireSeparate(records, payment, 'payment', confirmed)
  const line = confirmed ? undefined : lineOf(records, payment)
  if (line) {
    throw refusal(
      'Possible duplicate: the expense of {day} from a bank statement has this amount. If it is this wage, reverse that expense, then record the wage here.',
      { day: line.date },
    )
  }
  records.workerPayments.push(payment)
}

/** The expense that somebody may have made of a wage when they went through the bank statement, which shows what the worker got. */
const lineOf = (records: BusinessRecords, { date, amount }: WorkerPayment) =>
  records.expenses.find(
    expense =>
      expense.amount === amount &&
      !isReversed(expense) &&
      isStatement(records, expense.sourceDocumentId) &&
      mayFollow(date, expense.paidDate || expense.date),
  )

/** Takes a payment back that was entered by mistake, on its own day: so every figure is what it would be without it. */
export function reversePayment(records: BusinessRecords, input: Fields<'id' | 'reason' | 'confirm'>) {
  const original = records.workerPayments.find(({ id }) => id === input.id)
  if (!original) throw refusal('Choose an original payment.')
  if (isReversed(original)) throw refusal('This payment has already been fully resolved.')
  const reason = text(input.reason, 1000)
  if (input.confirm !== true || !reason) throw refusal('Confirm the reversal and give a reason.')
  if (locked(records, original.date)) throw refusal('Payment period is closed. Reopen it with a reason first.')
  const { workerId, jobId, date, amount, companyCost, reference } = original
  const reversal: WorkerPayment = {
    id: id(),
    workerId,
    jobId,
    date,
    amount: -amount,
    companyCost: -companyCost,
    notes: reason,
    reference,
    reversalOf: original.id,
    reason,
  }
  original.reversedBy = reversal.id
  records.workerPayments.push(reversal)
}

export function saveLeave(records: BusinessRecords, input: Fields<keyof Leave>) {
  const { date: day } = input
  const worker = records.workers.find(isWorker(input.workerId))
  if (!worker || !date(day)) throw refusal('Choose a worker and leave date.')
  if (day < worker.start) {
    throw refusal('Leave date cannot precede the employment start ({start}). Review the worker and leave date.', { start: worker.start })
  }
  const hours = numeric(input.hours, 744)
  if (hours === 0) throw refusal('Leave hours must be positive.')
  records.leave.push({ id: id(), workerId: worker.id, date: day, hours, notes: text(input.notes, 1000) })
}

/** Takes leave back that was entered by mistake: its hours are there again. */
export function deleteLeave(records: BusinessRecords, { id, confirm }: Fields<'id' | 'confirm'>) {
  if (confirm !== true) throw refusal('Confirm deletion.')
  const leave = records.leave.find(leave => leave.id === id)
  if (!leave) throw refusal('Record not found.')
  records.leave = records.leave.filter(other => other !== leave)
}
