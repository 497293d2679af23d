import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessDate, BusinessRecords, Client, RatePlan, Worker } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { ratePreview } from '../shared/worker-planning-core.ts'
import { append as audit } from '../records/activity/chain.ts'
import { date, id, ticked, today } from '../records/helpers.ts'
import { isList, isNew, isOneOf, isWhole, type Unchecked } from '../records/values.ts'
import { nextYear } from './dated.ts'

// Hourly rates of workers and clients rise together, now or on a day to come. What was recorded before keeps its rate.

const MOST = 100

type Rise = Fields<'workers' | 'clients' | 'mode' | 'delta' | 'amount'>

/** Raises rates from a day on. `reviewed` is what somebody has agreed to: if it would come out otherwise now, nothing happens. */
export function raise(records: BusinessRecords, rise: Rise, effective: BusinessDate = today(), reviewed?: unknown) {
  const { rows, expected } = ratePreview(records, rise)
  if (reviewed !== undefined && JSON.stringify(reviewed) !== JSON.stringify(expected)) {
    throw refusal('Rates changed after the preview. Preview again before applying.')
  }
  if (!date(effective)) throw refusal('Choose a valid effective date.')

  const workers = new Map(records.workers.map(worker => [worker.id, worker]))
  const clients = new Map(records.clients.map(client => [client.id, client]))
  for (const { kind, id, from, to } of rows) {
    if (kind === 'workers') {
      const worker = workers.get(id) as Worker
      // Who starts later would otherwise begin with the old rate, which counts from that day on.
      note(worker, from, to, worker.start > effective ? worker.start : effective, worker.start)
      worker.rate = to
    } else {
      const client = clients.get(id) as Client
      note(client, from, to, effective)
      client.hourlyRate = to
    }
  }
  return {
    workers: rows.filter(({ kind }) => kind === 'workers').length,
    clients: rows.filter(({ kind }) => kind === 'clients').length,
    skippedClients: ticked(rise.clients) ? records.clients.filter(({ hourlyRate, deletedAt }) => hourlyRate === 0 && !deletedAt).length : 0,
  }
}

function note(record: Worker | Client, previousRate: number, rate: number, day: BusinessDate, start?: BusinessDate) {
  if (!record.rateHistory?.length) record.rateHistory = [{ date: start || '0001-01-01', rate: previousRate, initialRecorded: true }]
  // A rate that was changed since then has been raised here, too.
  const last = record.rateHistory.at(-1)?.date ?? day
  record.rateHistory.push({ date: last > day ? last : day, rate, previousRate })
}

const label = ({ mode, delta }: Pick<RatePlan, 'mode' | 'delta'>) =>
  mode === 'percent' ? `${(delta / 100).toFixed(2)}%` : `£${(delta / 100).toFixed(2)}`

export function raiseNow(records: BusinessRecords, input: Rise & Fields<'confirm' | 'effective' | 'preview'>) {
  if (!ticked(input.confirm)) throw refusal('Confirm the increase before applying it.')
  if (input.effective !== undefined && input.effective !== today()) {
    throw refusal('Bulk increases apply today. Schedule a rate plan for another date.')
  }
  const { mode, delta } = ratePreview(records, input)
  const { workers, clients, skippedClients } = raise(records, { ...input, mode, delta }, today(), input.preview)
  audit(
    records,
    `Hourly rate increase ${label({ mode, delta })}: ${workers} workers, ${clients} clients; ${skippedClients} clients without hourly rates skipped.`,
  )
}

export function planRise(records: BusinessRecords, input: Rise & Fields<'date' | 'enabled' | 'annual'>) {
  const { ratePlans } = records
  const next = input.date
  if (!date(next) || next < today()) throw refusal('Choose today or a future UK date.')
  if (ratePlans.length >= MOST) throw refusal('Maximum 100 rate plans.')
  const [workers, clients] = [ticked(input.workers), ticked(input.clients)]
  if (!workers && !clients) throw refusal('Select workers, clients, or both.')
  const { mode, delta } = ratePreview(records, input)
  const [enabled, annual] = [ticked(input.enabled), ticked(input.annual)]
  ratePlans.push({ id: id(), workers, clients, delta, mode, next, enabled, annual, runs: 0, last: null })
  audit(records, 'Scheduled hourly rate increase')
}

export function switchPlan(records: BusinessRecords, input: Fields<'id' | 'enabled'>) {
  const plan = records.ratePlans.find(({ id }) => id === input.id)
  if (!plan) throw refusal('Rate plan not found.')
  const enabled = input.enabled === true
  if (enabled && !plan.annual && plan.runs > 0) throw refusal('This one-time increase is already complete.')
  plan.enabled = enabled
  audit(records, enabled ? 'Enabled rate increase' : 'Disabled rate increase')
}

const isDue =
  (day: BusinessDate) =>
  ({ enabled, next }: RatePlan) =>
    enabled && next <= day

export const hasDue = ({ ratePlans }: Pick<BusinessRecords, 'ratePlans'>, day: BusinessDate = today()): boolean =>
  ratePlans.some(isDue(day))

/** The planned day that has come last. */
function plannedDay({ annual, next }: RatePlan, day: BusinessDate): BusinessDate {
  let planned = next
  if (annual) while (nextYear(planned) <= day) planned = nextYear(planned)
  return planned
}

/**
 * Applies the planned rises whose day has come, each once however long ago that was, and answers how many. One that can't be applied waits.
 * They count from the planned day, and follow each other as those days do: hours of the days on which nobody opened the program are entered
 * afterwards.
 */
export function due(records: BusinessRecords, day: BusinessDate = today()): number {
  let applied = 0
  const failures: unknown[] = []
  const plans = records.ratePlans.filter(isDue(day)).map(plan => ({ plan, from: plannedDay(plan, day) }))
  for (const { plan, from } of plans.toSorted((a, b) => a.from.localeCompare(b.from))) {
    const planned = plan.next
    try {
      plan.last = { date: day, planned, ...raise(records, plan, from) }
    } catch (error) {
      failures.push(error)
      continue
    }
    applied++
    plan.runs++
    if (plan.annual) while (plan.next <= day) plan.next = nextYear(plan.next)
    else plan.enabled = false
    const { workers, clients } = plan.last
    audit(records, `Scheduled hourly increase ${label(plan)}: ${workers} workers, ${clients} clients; planned ${planned}, applied ${day}.`)
  }
  if (applied === 0 && failures.length > 0) throw failures[0]
  return applied
}

export function validate({ ratePlans, clients }: BusinessRecords): true {
  const ids = new Set<unknown>()
  const sound = (plan: Unchecked<RatePlan>) =>
    isNew(plan?.id, ids) &&
    date(plan?.next) &&
    isOneOf([undefined, 'amount', 'percent'], plan?.mode) &&
    isWhole(plan?.delta, 1, plan?.mode === 'percent' ? 100_000 : 1_000_000) &&
    typeof plan?.enabled === 'boolean' &&
    typeof plan.annual === 'boolean' &&
    isWhole(plan.runs)
  if (!isList(ratePlans, MOST)) throw refusal('Invalid rate plans.')
  for (const plan of ratePlans) {
    if (!sound(plan)) throw refusal('Invalid rate plan.')
    if (!plan.workers && !plan.clients) throw refusal('Select workers, clients, or both.')
  }
  if (!clients.every(({ hourlyRate }) => isWhole(hourlyRate, 0, 100_000_000))) throw refusal('Invalid client hourly rate.')
  return true
}
