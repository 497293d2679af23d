import { can } from '../records/users/users.ts'
import type { User } from '../shared/records.ts'
import type { Permission } from '../shared/rights.ts'
import type { ProjectedRecords } from '../shared/state.ts'
import type { ActionGroups } from '../shared/summaries.ts'
import { pick } from './hide-members.ts'

// What a summary may say to everybody who sees reports, and what only with a right more. Anything else in it is left out.

type Summary = Partial<Record<'always' | Permission, readonly string[]>>

const JOB: Summary = {
  always: [
    'jobId',
    'quoted',
    'activeQuoteCount',
    'invoicedNet',
    'received',
    'receivedGross',
    'outstanding',
    'labourCost',
    'labourExpenses',
    'materials',
    'mileage',
    'other',
    'directCost',
    'contribution',
    'margin',
    'hours',
    'warnings',
    'needsReview',
    'completeness',
    'completedNotInvoiced',
    'note',
  ],
  'invoices.view': ['quotedDocumentId', 'documents', 'payments'],
  'expenses.view': ['costs'],
  'workers.view': ['work'],
}

const CLIENT: Summary = {
  always: [
    'outstanding',
    'revenue',
    'received',
    'contribution',
    'needsReview',
    'invoicedGross',
    'issuedVat',
    'receivedGross',
    'settledBeforeImport',
    'historicalInvoiceCount',
    'unknownHistoricalBalances',
    'historicalOverlapNeedsReview',
    'historicalOverlapPaymentsPence',
  ],
  'invoices.view': ['documents'],
  'jobs.view': ['jobs'],
  'expenses.view': ['linkedExpenses', 'expenseVat'],
  'workers.view': ['workerPaid', 'workerCost'],
}

const ACTION_GROUPS: Record<keyof ActionGroups, Permission> = {
  overdue: 'invoices.view',
  quotes: 'invoices.view',
  recurring: 'invoices.view',
  receipts: 'expenses.view',
  uninvoiced: 'jobs.view',
  review: 'workers.view',
  deadlines: 'tax.view',
}

/** Cuts the summaries of jobs, clients and the home page down to the figures that the user may see. */
export function redactDerived(records: ProjectedRecords, user: User): ProjectedRecords {
  const may = (right: string) => right === 'always' || can(user, right as Permission)
  const cut = <Row extends { summary?: object }>(rows: Row[], parts: Summary): Row[] => {
    const allowed = new Set(Object.entries(parts).flatMap(([right, names]) => (may(right) ? names : [])))
    return rows.map(row => (row.summary ? { ...row, summary: pick(row.summary, allowed) } : row))
  }
  records.jobs = cut(records.jobs, JOB)
  records.clients = cut(records.clients, CLIENT)
  if (!may('invoices.view')) {
    records.recurring = []
    records.occurrences = []
  }
  const centre = records.actionCentre
  if (centre) {
    const left = Object.entries(ACTION_GROUPS).map(([name, right]) => [name, may(right) ? centre.groups[name as keyof ActionGroups] : []])
    records.actionCentre = { ...centre, groups: Object.fromEntries(left) as unknown as ActionGroups }
  }
  return records
}
