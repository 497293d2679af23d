import { isIssuedInvoice } from '../shared/finance.ts'
import { portion } from '../shared/money-math.ts'
import { original } from '../shared/original-figures.ts'
import type { AttributionAdjustment, BusinessDate, BusinessDocument, BusinessRecords, FinancialAdjustment } from '../shared/records.ts'
import type { Contribution } from '../shared/staff-figures.ts'
import { today } from '../records/helpers.ts'
import { isLasting } from '../records/lasting.ts'
import { isWhole } from '../records/values.ts'
import { sameShares } from '../records/work/attribution.ts'
import { revenueShares, type Shares, splitValue } from '../records/work/revenue-shares.ts'
import { canonical, entries, type WorkView } from '../records/work/work.ts'

// What somebody's work has brought in and cost. Revenue counts when it was invoiced, with each correction on its own day;
// work on the day it was done; payments on the day they were made.

type Documents = Pick<BusinessRecords, 'documents'>
type Records = Documents & Pick<BusinessRecords, 'workers' | 'timesheets' | 'jobs' | 'workerPayments'>

const within =
  (from: BusinessDate, to: BusinessDate) =>
  ({ date }: { date: BusinessDate }) =>
    date >= from && date <= to

function add(sums: Shares, shares: Shares, sign: 1 | -1 = 1) {
  for (const [key, amount] of Object.entries(shares)) sums[key] = (sums[key] ?? 0) + sign * amount
}

/** Splits of versions that never change any more, such as invoices as they were issued. */
const lastingSplits = new WeakMap<BusinessDocument, ReturnType<typeof revenueShares>>()

function splitOf(document: BusinessDocument): ReturnType<typeof revenueShares> {
  const known = lastingSplits.get(document)
  if (known) return known
  const split = revenueShares(document)
  if (isLasting(document)) lastingSplits.set(document, split)
  return split
}

// ---- Money received

/** From a day on, an invoice's money is shared in this way. */
interface Change {
  date: BusinessDate
  revision: number
  shares: Shares
}

/** What each worker has received of an invoice's payments, without VAT. Each payment is shared as the invoice was shared on its day. */
export function cashShares(document: BusinessDocument, from: BusinessDate, to: BusinessDate): Shares {
  const received: Shares = {}
  const { payments, vat, total } = document
  if (!payments.some(within(from, to))) return received

  const changes = changesOf(document)
  let split = splitOf(original(document)).shares
  let [paid, net] = [0, 0]
  // All that came under the present split, and what each had of it after the payment before: so the pennies add up.
  let underSplit = 0
  let before: Shares = {}
  for (const payment of payments.toSorted((a, b) => (a.date < b.date ? -1 : Number(a.date > b.date)))) {
    while (changes[0] && changes[0].date <= payment.date) {
      const { shares } = changes.shift() as Change
      if (!sameShares(shares, split)) [underSplit, before] = [0, {}]
      split = shares
    }
    paid += payment.amount
    const netSoFar = paid - (total === 0 ? 0 : portion(vat, paid, total))
    underSplit += netSoFar - net
    net = netSoFar
    const now = splitValue(underSplit, split)
    if (within(from, to)(payment)) {
      add(received, now)
      add(received, before, -1)
    }
    before = now
  }
  return received
}

/** Corrections and new assignments in the order in which they came. A cancellation changes nobody's share of what was paid. */
function changesOf(document: BusinessDocument): Change[] {
  const { revisions = [], financialAdjustments = [], attributionAdjustments = [] } = document
  const isRevision = (number: unknown): number is number => isWhole(number, 1, revisions.length)
  const taken = new Set<number>()

  const corrected = financialAdjustments.flatMap(({ date, revision, number, replacement }: FinancialAdjustment): Change[] => {
    if (!replacement) return []
    const named = Number(/-ADJ-(\d+)$/.exec(number)?.[1] ?? 0)
    return [{ date, revision: isRevision(revision) ? revision : named || Infinity, shares: splitOf(replacement).shares }]
  })
  const assigned = attributionAdjustments.map(({ date, revision, before, after }: AttributionAdjustment): Change => {
    // Older records don't tell which version it belongs to: it is the first one whose shares changed in this way.
    const sharesOf = (version: number) => splitOf(revisions[version]?.document ?? document).shares
    const fits = (_: unknown, version: number) =>
      !taken.has(version + 1) && sameShares(sharesOf(version), before) && sameShares(sharesOf(version + 1), after)
    const found = isRevision(revision) ? revision : revisions.findIndex(fits) + 1
    taken.add(found)
    return { date, revision: found || Infinity, shares: after }
  })
  const order = (a: Change, b: Change) => (a.date === b.date ? a.revision - b.revision || 0 : a.date < b.date ? -1 : 1)
  return [...corrected, ...assigned].toSorted(order)
}

// ---- Revenue, work and cost

interface Money {
  revenue: Shares
  received: Shares
  /** Workers whose share is only an equal part, since no hours were recorded. */
  legacy: Set<string>
}

/** What all invoices have brought to whom within a period. */
function moneyOf({ documents }: Documents, from: BusinessDate, to: BusinessDate): Money {
  const isWanted = within(from, to)
  const money: Money = { revenue: {}, received: {}, legacy: new Set() }
  const equal = ({ workerIds = [] }: Partial<BusinessDocument>) => {
    for (const id of workerIds) money.legacy.add(id)
  }
  for (const document of documents) {
    if (!isIssuedInvoice(document)) continue
    const first = original(document)
    if (isWanted(first)) {
      const { shares, legacy } = splitOf(first)
      add(money.revenue, shares)
      if (legacy) equal(first)
    }
    for (const { previous = first, replacement } of (document.financialAdjustments ?? []).filter(isWanted)) {
      const before = splitOf(previous)
      const after = replacement && splitOf(replacement)
      add(money.revenue, before.shares, -1)
      if (after) add(money.revenue, after.shares)
      if (before.legacy || after?.legacy) equal(previous)
    }
    for (const { before, after } of (document.attributionAdjustments ?? []).filter(isWanted)) {
      add(money.revenue, after)
      add(money.revenue, before, -1)
    }
    add(money.received, cashShares(document, from, to))
  }
  return money
}

function summary(records: Records, id: string, money: Money, from: BusinessDate, to: BusinessDate, view: WorkView): Contribution {
  const work = entries(records, id, from, to, view)
  const payments = records.workerPayments.filter(payment => payment.workerId === id && within(from, to)(payment))
  const actualCost = payments.reduce((sum, { companyCost }) => sum + (companyCost || 0), 0)
  const revenue = money.revenue[id] ?? 0
  const cost = Math.max(work.totalGross, actualCost)
  return {
    revenue,
    received: money.received[id] ?? 0,
    earned: work.totalGross,
    hours: work.totalHours,
    actualNet: payments.reduce((sum, { amount }) => sum + amount, 0),
    actualCost,
    cost,
    contribution: revenue - cost,
    legacy: money.legacy.has(id),
    overlap: work.overlap,
    needsReview: work.needsReview,
    warnings: work.warnings,
  }
}

/** One worker's figures between two days, both included. */
export const contribution = (records: Records, id: string, from = '0000-01-01', to = today(), view = canonical(records)): Contribution =>
  summary(records, id, moneyOf(records, from, to), from, to, view)

/** Every worker’s figures between two days. It looks at each invoice and each piece of work once. */
export function contributions(records: Records, from = '0000-01-01', to = today(), view = canonical(records)): Map<string, Contribution> {
  const money = moneyOf(records, from, to)
  const own = byWorker(view)
  return new Map(records.workers.map(({ id }) => [id, summary(records, id, money, from, to, own(id))]))
}

/** Each worker's part of all work. */
export function byWorker({ rows, linked, warnings }: WorkView): (id: string) => WorkView {
  const ownRows = Map.groupBy(rows, ({ workerId }) => workerId)
  const ownLinked = Map.groupBy(linked, ({ workerId }) => workerId)
  return id => ({ rows: ownRows.get(id) ?? [], linked: ownLinked.get(id) ?? [], warnings })
}

/** The rows of a chart that compares workers. */
export function chartContributions(records: Records, from = '0000-01-01', to = today(), view = canonical(records)) {
  const all = contributions(records, from, to, view)
  return records.workers.map(({ id, name }) => {
    const { revenue, cost, contribution: value } = all.get(id) as Contribution
    return { label: name, revenue, cost, value }
  })
}
