// The same hours can be written down twice: as a time entry, and as private hours behind an invoice line. Both records
// stay as they are. Every figure about work is taken from the view made here, in which each piece of work stands once.
import { hash } from 'node:crypto'
import { isIssuedInvoice } from '../../shared/finance.ts'
import { sum, workAmount } from '../../shared/money-math.ts'
import type { BusinessDocument, BusinessRecords, StaffWork, TimeEntry, WorkEntry } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import { isNew, isOneOf, isWhole } from '../values.ts'

/** An id made from what it names, so that it comes out the same every time. */
export const stable = (text: string) => `work-${hash('sha256', text).slice(0, 32)}`

/** One record of work, from either side. */
type WorkSource = Omit<WorkEntry, 'workEntryId' | 'amount' | 'rateSnapshot' | 'excludedFromTotals' | 'needsReview' | 'sourceRefs'> &
  Partial<Pick<TimeEntry, 'amount' | 'legacyAmountNeedsReview'>>

type WorkWarning =
  | { type: 'origin-conflict' | 'legacy-rounding'; originId: string; message: Text }
  | { type: 'possible-duplicate'; sourceIds: [timeEntry: string, invoiceRow: string]; message: Text }

export interface WorkView {
  rows: WorkEntry[]
  /** All private hours of invoices, also those that are the same work as a time entry. */
  linked: WorkSource[]
  warnings: WorkWarning[]
}

type Sources = Pick<BusinessRecords, 'timesheets' | 'documents' | 'jobs'>

export function sources({ timesheets, documents, jobs }: Sources): { manual: WorkSource[]; linked: WorkSource[] } {
  const jobsById = new Map(jobs.map(job => [job.id, job]))
  const counts = (document: BusinessDocument) => isIssuedInvoice(document) && !document.archived
  const linked = documents.flatMap(document => (counts(document) ? (document.staffWork ?? []).map(invoiceRow(document)) : []))
  // Time entries name hours that were first recorded behind an invoice by their id, or by their source.
  const first = linked.filter(({ id, originId }) => originId === `invoice|${id}`)
  const names = new Map(first.map(({ sourceId, originId }) => [`invoice|${sourceId}`, originId]))
  return {
    linked,
    manual: timesheets.map(entry => {
      const job = jobsById.get(entry.jobId)
      return {
        ...entry,
        source: 'timesheet',
        id: entry.workEntryId ?? stable(`timesheet|${entry.id}`),
        sourceId: entry.id,
        originId: names.get(entry.originId ?? '') ?? entry.originId ?? `timesheet|${entry.id}`,
        jobId: entry.jobId || '',
        clientId: job?.clientId ?? '',
        description: entry.notes || 'Recorded hours',
        location: job?.name ?? '',
        approvalState: entry.approvalState ?? 'approved',
      }
    }),
  }
}

const invoiceRow =
  (document: BusinessDocument) =>
  (work: StaffWork, index: number): WorkSource => {
    const sourceId = work.sourceId || `${document.id}|${work.workEntryId || index}`
    const id = work.workEntryId || stable(`invoice|${sourceId}`)
    return {
      ...work,
      source: 'invoice',
      id,
      sourceId,
      originId: work.originId || `invoice|${id}`,
      invoiceId: document.id,
      number: document.number ?? '',
      jobId: document.jobId || '',
      clientId: document.clientId || document.client.id || '',
      client: document.client.name || '',
      description: document.lines[work.lineIndex]?.description || 'Work',
      location: work.location || document.workLocation || '',
      approvalState: work.approvalState || 'approved',
    }
  }

/** Two records describe the same work exactly when these texts are the same. */
export const signature = ({ workerId, date, jobId, hours, rate }: Pick<WorkSource, 'workerId' | 'date' | 'jobId' | 'hours' | 'rate'>) =>
  JSON.stringify([workerId, date, jobId || '', hours, rate])

/** The records of each piece of work. Every save asks for them, and nearly all stand alone: so no key is put together for each. */
const sameWork = (records: readonly WorkSource[]): WorkSource[][] =>
  [...Map.groupBy(records, row => row.originId).values()].flatMap(group =>
    group.length > 1 ? [...Map.groupBy(group, row => row.workerId).values()] : [group],
  )

/** Each piece of work once. Records that disagree about it stay out of all totals until somebody settles it. */
export function canonical(records: Sources): WorkView {
  const { manual, linked } = sources(records)
  const warnings: WorkWarning[] = []
  /** Hours of invoices whose time entry is known: they are no second record of another one. */
  const paired = new Set<WorkSource>()

  const rows = sameWork([...manual, ...linked]).map((group): WorkEntry => {
    const leading = (group.find(row => row.source === 'invoice') ?? group[0]) as WorkSource
    if (group.some(row => row.source !== leading.source)) for (const row of group) paired.add(row)
    const { originId, legacyAmountNeedsReview: legacy = false } = leading
    const conflict = group.length > 1 && group.some(row => signature(row) !== signature(leading))
    if (conflict) {
      const message = 'Linked records disagree. Confirm the actual hours and rate before using totals.'
      warnings.push({ type: 'origin-conflict', originId, message })
    }
    if (legacy) {
      const message =
        'A legacy recorded amount differs by one penny from precise rounding. The recorded amount is retained; review before payroll.'
      warnings.push({ type: 'legacy-rounding', originId, message })
    }
    return {
      ...leading,
      workEntryId: leading.id,
      rateSnapshot: leading.rate,
      amount: legacy ? (leading.amount ?? 0) : workAmount(leading.hours, leading.rate ?? 0),
      sourceRefs: group.map(({ source, sourceId }) => ({ source, sourceId })),
      approvalState: conflict ? 'needs-review' : leading.approvalState,
      excludedFromTotals: conflict,
      needsReview: legacy,
    }
  })

  const doubtful = new Set<string>()
  const invoiced = Map.groupBy(linked, row => row.date)
  for (const entry of manual) {
    for (const row of invoiced.get(entry.date) ?? []) {
      if (entry.workerId !== row.workerId || entry.originId === row.originId || paired.has(row)) continue
      if (entry.jobId && row.jobId && entry.jobId !== row.jobId) continue
      const message = 'Two separate records may describe the same work. Link them only after checking the job, hours and rate.'
      warnings.push({ type: 'possible-duplicate', sourceIds: [entry.sourceId, row.sourceId], message })
      doubtful.add(entry.originId).add(row.originId)
    }
  }
  for (const row of rows) row.needsReview ||= doubtful.has(row.originId)

  const order = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)
  rows.sort((a, b) => order(a.date, b.date) || order(a.workEntryId, b.workEntryId))
  return { rows, linked, warnings }
}

/** Gives older time entries their identity, and lists all work anew. */
export function sync(records: BusinessRecords): BusinessRecords {
  records.timesheets.forEach((entry, position) => {
    entry.id ||= stable(`legacy-timesheet|${position}|${entry.workerId}|${entry.date}`)
    entry.workEntryId ??= stable(`timesheet|${entry.id}`)
    entry.originId ??= `timesheet|${entry.id}`
    entry.approvalState ??= 'approved'
  })
  const view = canonical(records)
  records.workEntries = view.rows
  views.set(records, view)
  return records
}

/** By the records that were brought up to date last of all, and are saved like that. */
const views = new WeakMap<BusinessRecords, WorkView>()

/** The view of saved records, which was made for the save already. */
export const savedView = (records: BusinessRecords): WorkView => views.get(records) ?? canonical(records)

const within = (from: string, to: string) => (row: { date: string }) => row.date >= from && row.date <= to

/** Hours as typed have up to three decimals: added as doubles, a long list would drift. */
const sumOfHours = (rows: readonly WorkEntry[]) => sum(rows, ({ hours }) => Math.round(hours * 1000)) / 1000
const sumOfAmounts = (rows: readonly WorkEntry[]) => sum(rows, ({ amount }) => amount)

/** One worker's work between two days, both included. Who needs several figures makes the view once and hands it in. */
export function entries(records: Sources, workerId: string, from = '0000-01-01', to = '9999-12-31', view: WorkView = canonical(records)) {
  const isWanted = within(from, to)
  const all = view.rows.filter(row => row.workerId === workerId && isWanted(row))
  const rows = all.filter(row => !row.excludedFromTotals)
  const origins = new Set(all.map(row => row.originId))
  const ids = new Set(all.flatMap(row => row.sourceRefs.map(({ sourceId }) => sourceId)))
  const warnings = view.warnings.filter(warning =>
    'originId' in warning ? origins.has(warning.originId) : warning.sourceIds.some(id => ids.has(id)),
  )
  return {
    rows,
    linked: view.linked.filter(row => row.workerId === workerId && isWanted(row)),
    warnings,
    overlap: warnings.length,
    needsReview: all.filter(row => row.needsReview || row.excludedFromTotals).length,
    excluded: all.filter(row => row.excludedFromTotals),
    totalHours: sumOfHours(rows),
    totalGross: sumOfAmounts(rows),
  }
}

export function byJob(records: Sources, jobId: string, from = '0000-01-01', to = '9999-12-31', view: WorkView = canonical(records)) {
  const isWanted = within(from, to)
  const rows = view.rows.filter(row => row.jobId === jobId && !row.excludedFromTotals && isWanted(row))
  return { rows, hours: sumOfHours(rows), grossCost: sumOfAmounts(rows) }
}

export function validate({ workEntries }: Partial<BusinessRecords>): true {
  if (workEntries === undefined) return true
  if (!Array.isArray(workEntries)) throw refusal('Invalid canonical work records.')
  const ids = new Set<unknown>()
  const sound = (row: WorkEntry) =>
    isNew(row?.workEntryId, ids) &&
    row.originId &&
    row.sourceId &&
    isWhole(row.rateSnapshot) &&
    isOneOf(['approved', 'needs-review', 'voided'], row.approvalState) &&
    Number.isSafeInteger(row.amount)
  if (!workEntries.every(sound)) throw refusal('Invalid canonical work identity or amount.')
  return true
}
