import { COLLECTIONS } from '../records/activity/changes.ts'
import type { AuditEntry } from '../shared/records.ts'
import type { Permission } from '../shared/rights.ts'
import type { ProjectedRecords } from '../shared/state.ts'

type Part = keyof ProjectedRecords

const EVERYBODY: readonly Permission[] = []

/**
 * The rights that it takes to see each part of the records. A new part doesn't compile without a line here, and what has
 * no line never leaves the main side.
 */
const RIGHTS: Record<Part, readonly Permission[] | 'nobody'> = {
  version: EVERYBODY,
  company: EVERYBODY,
  clients: ['clients.view'],
  services: EVERYBODY,
  documents: ['invoices.view'],
  recurring: ['invoices.view', 'reports.view'],
  expenses: ['expenses.view'],
  activity: ['audit.view'],
  mode: EVERYBODY,
  language: EVERYBODY,
  lockMinutes: EVERYBODY,
  smtp: ['settings.manage'],
  schemaRevision: EVERYBODY,
  creditDrafts: ['invoices.view'],
  refundDrafts: ['invoices.view'],
  ratePlans: ['settings.manage'],
  workers: ['workers.view'],
  timesheets: ['workers.view'],
  workerPayments: ['workers.view'],
  leave: ['workers.view'],
  jobs: ['jobs.view'],
  preferences: EVERYBODY,
  tax: ['tax.view'],
  installationId: EVERYBODY,
  sole: ['tax.view'],
  workEntries: ['workers.view'],
  auditVersion: EVERYBODY,
  workflowVersion: EVERYBODY,
  periodLocks: EVERYBODY,
  occurrences: ['invoices.view', 'reports.view'],
  taxReminders: ['tax.view'],
  bankAccounts: ['bank.import'],
  bankSessions: ['bank.import'],
  bankTransactions: ['bank.import'],
  bankActions: ['bank.import'],
  bankRules: ['bank.import'],
  bankIncome: ['bank.import'],
  bankCredits: ['bank.import'],
  bankClassifications: ['bank.import'],
  bankVersion: EVERYBODY,
  bankPermissions: EVERYBODY,
  access: 'nobody',
  notebook: EVERYBODY,
  email: ['invoices.view'],
  businessLifecycle: EVERYBODY,
  historicalReceivables: ['invoices.view', 'clients.view'],
  sourceDocuments: EVERYBODY,
  clientImportBatches: 'nobody',
  cloud114: EVERYBODY,
  travelContext: 'nobody',
  travelState: 'nobody',
  actionCentre: ['reports.view'],
}

const BY_ENTRY: Readonly<Record<string, readonly Permission[] | 'nobody'>> = {
  ...Object.fromEntries(Object.entries(COLLECTIONS).map(([part, entityType]) => [entityType, RIGHTS[part as Part] ?? EVERYBODY])),
  tax: ['tax.view'],
  'period-lock': ['tax.view'],
  'payment-adjustment': RIGHTS.documents,
  'manual-send': RIGHTS.documents,
  'old-invoice': RIGHTS.historicalReceivables,
  'old-invoice-import': RIGHTS.historicalReceivables,
  'old-invoice-import-undo': RIGHTS.historicalReceivables,
  bank: RIGHTS.bankActions,
  // Of a receipt or of a bank statement.
  'source-document': ['expenses.view', 'bank.import'],
}

/** An entry of the activity log holds its record as it was and as it is, so it takes the same rights. */
export const mayReadEntry = ({ entityType }: Pick<AuditEntry, 'entityType'>, may: (right: Permission) => boolean): boolean => {
  const rights = Object.hasOwn(BY_ENTRY, entityType) ? BY_ENTRY[entityType] : EVERYBODY
  return Array.isArray(rights) && rights.every(may)
}

/** What stands in place of a part that is no list; nothing at all for the e-mail. */
const INSTEAD: { [P in Part]?: unknown } = {
  smtp: { host: '', user: '', from: '', password: '', port: 465, secure: true, hasPassword: false },
  tax: { country: 'GB', region: 'England', businessType: 'limited', vatBasis: 'standard' },
  sole: {},
  email: undefined,
  actionCentre: null,
}

/** Empties every part of the records that takes a right which the user lacks. */
export function hideParts(records: ProjectedRecords, may: (right: Permission) => boolean): void {
  const parts = records as unknown as Record<string, unknown>
  for (const name of Object.keys(parts)) {
    const rights = Object.hasOwn(RIGHTS, name) ? RIGHTS[name as Part] : 'nobody'
    if (rights !== 'nobody' && rights.every(may)) continue
    const instead = Object.hasOwn(INSTEAD, name) ? INSTEAD[name as Part] : []
    if (rights === 'nobody' || instead === undefined) delete parts[name]
    else parts[name] = structuredClone(instead)
  }
}
