import type { AuditEntry, NotebookEntry, User } from './records/access.ts'
import type {
  BankAccount,
  BankAction,
  BankClassification,
  BankCredit,
  BankIncome,
  BankRule,
  BankSession,
  BankTransaction,
} from './records/bank.ts'
import type { Client, ImportBatch } from './records/clients.ts'
import type { BusinessDate, Instant, Language } from './records/common.ts'
import type { Company, Service } from './records/company.ts'
import type { CreditProposal, RefundProposal } from './records/credits.ts'
import type { BusinessDocument } from './records/documents.ts'
import type { Email, Smtp } from './records/email.ts'
import type { OldInvoice, SourceDocument } from './records/originals.ts'
import type { Preferences, Sole, TaxSettings } from './records/preferences.ts'
import type { Leave, RatePlan, TimeEntry, WorkEntry, Worker, WorkerPayment } from './records/staff.ts'
import type { Expense, Job, Occurrence, PeriodLock, Recurring, TaxReminder } from './records/workflow.ts'
import type { TravelState, Trip } from './travel.ts'

export type * from './records/access.ts'
export type * from './records/bank.ts'
export type * from './records/clients.ts'
export type * from './records/common.ts'
export type * from './records/company.ts'
export type * from './records/credits.ts'
export type * from './records/documents.ts'
export type * from './records/email.ts'
export type * from './records/originals.ts'
export type * from './records/preferences.ts'
export type * from './records/staff.ts'
export type * from './records/workflow.ts'

interface BusinessLifecycle {
  v: 1
  status: 'active' | 'archived'
  /** When it was last archived or reopened. */
  statusChangedAt?: Instant
  // Of a business that continues another one under a new legal structure
  effectiveDate?: BusinessDate
  predecessorProfileId?: string
  transitionId?: string
  createdAt?: Instant
}

export interface CloudLink {
  accountId?: string
  company?: string
  /** The user who stands for the account here. */
  userId?: string
  /** That user also has a password. */
  offlineConfigured?: boolean
  /** Of the live service. */
  environment?: 'live'
  /** An Admin of somebody else's company works on it only while the service agrees. */
  teamOnlineRequired?: true
}

/**
 * All data of one business, as it is after migration. Members stand in the order in which they come into being;
 * the order is kept through every read and write, because digests are taken over parts of it.
 */
export interface BusinessRecords {
  /** 2 while there are old invoices. */
  version: 1 | 2
  company: Company
  clients: Client[]
  services: Service[]
  documents: BusinessDocument[]
  recurring: Recurring[]
  expenses: Expense[]
  /** Newest first. */
  /** The newest entries of the log, the newest first. The others are read through `records/activity/audit.ts`. */
  activity: AuditEntry[]
  mode: 'easy' | 'advanced'
  language: Language
  lockMinutes: number
  smtp: Smtp
  schemaRevision: number
  creditDrafts: CreditProposal[]
  refundDrafts: RefundProposal[]
  ratePlans: RatePlan[]
  workers: Worker[]
  timesheets: TimeEntry[]
  workerPayments: WorkerPayment[]
  leave: Leave[]
  jobs: Job[]
  preferences: Preferences
  tax: TaxSettings
  installationId: string
  sole: Sole
  workEntries: WorkEntry[]
  auditVersion: number
  workflowVersion: number
  periodLocks: PeriodLock[]
  occurrences: Occurrence[]
  taxReminders: TaxReminder[]
  bankAccounts: BankAccount[]
  bankSessions: BankSession[]
  bankTransactions: BankTransaction[]
  bankActions: BankAction[]
  bankRules: BankRule[]
  bankIncome: BankIncome[]
  bankCredits: BankCredit[]
  bankClassifications: BankClassification[]
  bankVersion: number
  bankPermissions: { auditRoles: string[]; localActor: string; multiUser: boolean }
  access: { version: number; users: User[] }
  notebook: NotebookEntry[]
  email: Email

  // Present once they are first used
  businessLifecycle?: BusinessLifecycle
  historicalReceivables?: OldInvoice[]
  sourceDocuments?: SourceDocument[]
  clientImportBatches?: ImportBatch[]
  sync99?: Record<string, unknown>
  /** The business is the copy of a cloud company on this computer. */
  cloud114?: CloudLink
  cloudPublish116?: Record<string, unknown>
  /** Only in a copy on a USB drive. */
  travelContext?: Trip
  /** Only in the office's copy. */
  travelState?: TravelState
}
