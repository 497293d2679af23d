import type { CloudAccountStatus, SyncStatus, TeamStatus, VisibleAccount } from './cloud.ts'
import type { BusinessProfile, MetadataStatus } from './installation.ts'
import type {
  Attachment,
  BusinessDate,
  BusinessDocument,
  BusinessRecords,
  BusinessType,
  Client,
  Email,
  EmailDelivery,
  Expense,
  Job,
  Language,
  OldInvoice,
  Pence,
  Recurring,
  Smtp,
  Sole,
  SourceDocument,
  StatementPaymentLink,
  User,
  Worker,
  WorkerAttachment,
} from './records.ts'
import type { Permission, Role } from './rights.ts'
import type { Refusal } from './refusal.ts'
import type { Contribution, HolidaySummary } from './staff-figures.ts'
import type { LIMITS } from './storage-limits.ts'
import type { SoleReports } from './tax-figures.ts'
import type { ActionCentre, CatchUp, ClientSummary, JobSummary, JobWork, QuoteLifecycle } from './summaries.ts'
import type { TravelSummary } from './travel.ts'

export interface WindowTheme {
  color: string
  symbolColor: string
}

export interface BackgroundSettings {
  closeAction: 'exit' | 'tray' | 'ask'
  background?: boolean
  startWithWindows?: boolean
  autoLock?: boolean
  notificationSounds?: boolean
  lockMinutes: number | string
}

export interface LegalBundle {
  version: string
  date: BusinessDate
  reviewRequired: false
  hash: string
  documents: { file: string; text: string }[]
}

export interface UnlockInput {
  password: string
  userId?: string
  confirmMigration?: boolean
}
export type UnlockReply =
  | PublicState
  | { migrationRequired: true; fromSchema: number; toSchema: number; message: string }
  | { recoveryRequired: true; message: string }
  | { unlocked: true }

export interface UserInput {
  id?: string
  name: string
  role: string
  password?: string
  active?: boolean
  permissions?: string[]
  actorPassword?: string
}

/** Business figures of a period; amounts in pence. */
export interface MetricSummary {
  from: BusinessDate
  to: BusinessDate
  count: number
  invoiced: Pence
  net: Pence
  vat: Pence
  received: Pence
  outstanding: Pence
  overdue: Pence
  overdueUnknown: Pence
  credits: Pence
  hasHistoricalInvoices: boolean
  historicalInvoiceGrossPence: Pence
  historicalPaymentsPence: Pence
  historicalOutstandingPence: Pence
  unknownHistoricalBalances: number
  expenseVat?: Pence
  payroll?: Pence
  expenses: Pence
  average: Pence
  clients: number
  workers: number
  jobs: number
  quotes: number
  note: string
}
export interface PeriodComparison {
  current: MetricSummary
  previous: MetricSummary
  changes: Record<string, { absolute: number; percent: number | null }>
}

/** Invoices from before the program was used. They never enter revenue or profit. */
export interface HistoricalTotals {
  historicalInvoiceGrossPence: Pence
  historicalPaymentsPence: Pence
  /** Payments on invoices that were issued here as well. */
  historicalOverlapPaymentsPence: Pence
  historicalOutstandingPence: Pence
  unknownHistoricalBalances: number
}

export interface PeriodSummary extends Partial<HistoricalTotals> {
  from: BusinessDate
  to: BusinessDate
  basis: 'invoiced' | 'received'
  revenue: Pence
  expenses: Pence
  labour: Pence
  profit: Pence
  estimate: true
  /** Of a sole trader: the period reaches beyond the tax years that the program knows, and was cut to them. */
  unsupported?: boolean
  historicalFrom?: BusinessDate
  historicalTo?: BusinessDate
}
export interface DashboardOverview {
  clients: number
  workers: number
  basis: 'invoiced' | 'received'
  month: PeriodSummary
  year: PeriodSummary
  all: PeriodSummary
}

export interface StorageInspection {
  exists: boolean
  currentExists: boolean
  currentStructurallyValid: boolean
  recoveryRequired: boolean
  error: string | null
  candidateCount: number
}

export interface BackupStatus {
  results?: { location: string; verifiedAt: string }[]
  errors: { location?: string; error: string }[]
  verifiedAt: string | null
  secondLocationConfigured?: boolean
  manualVerifiedAt?: string
}

export interface StorageSafety extends Partial<StorageInspection> {
  limits: typeof LIMITS
  metadataStatus?: MetadataStatus
  metadataError?: string
  backup?: BackupStatus | null
  /** How full the vault file is, in bytes, or with `isCloud` what the account service keeps of a company; `warning` from 70% on. */
  size?: { bytes: number; limit: number; warning: boolean; isCloud?: true }
  /** Receipts and documents still lie in the records, and can move into a store of their own. */
  canMoveOriginals?: boolean
  performance?: unknown
}

export interface WorkspaceState {
  mode: 'installed' | 'usb'
  travel: boolean
  code: string | null
  // What this computer can do, for this copy of the program
  startupAvailable: boolean
  trayAvailable: boolean
  /** Setup has installed it: new versions come over it, and it goes along when a business is put on a USB drive. */
  isInstalled: boolean
  /** Windows keeps tokens safe here, and this copy of the program is known to Google. Otherwise nothing of Google is shown. */
  accountsAvailable: boolean
}

/** Where a business is stored. The folders are for those who manage its settings. */
export interface WorkspaceStorage {
  syncMode: 'local' | 'cloud'
  cloudLinked: boolean
  folder?: string
  vaultName?: string
  encrypted?: true
  /** The program has chosen the folder. */
  automatic?: boolean
  /** Where copies of the records may have stayed when the business moved. */
  retainedFolders?: string[]
}

/** What is known of a stored original without its bytes. */
type Details<Original> = Omit<Original, 'data'>

/** A worker's profile with what it comes to today. */
export type VisibleWorker = Omit<Worker, 'photo' | 'documents'> & {
  photo?: Details<WorkerAttachment>
  documents?: Details<WorkerAttachment>[]
  holidaySummary?: HolidaySummary
  workSummary?: Contribution
}

/** What was recorded from a stored original. One matched to a line of a statement also tells that line. */
export interface SourceLink extends Partial<Omit<StatementPaymentLink, 'kind'>> {
  kind: 'expense' | 'payment'
  id: string
  /** The invoice of a payment, and its client. */
  documentId?: string
  clientId?: string
  date: BusinessDate
  amount: Pence
  label: string
}

/** An original without its bytes. `unfilled`: nothing was recorded from it yet. */
export type SourceDocumentView = Omit<SourceDocument, 'data' | 'requests'> & {
  /** Of a statement, until it is worked out what was recorded from it. */
  statementPayments?: StatementPaymentLink[]
  // For the page
  status?: 'recorded' | 'unfilled'
  links?: SourceLink[]
}

/** Whether the whole of an old invoice can be made due, or what is in the way. */
export type MarkUnpaidStatus = 'payments' | 'overlap' | 'unpaid' | 'date' | 'closed' | 'allowed'

/** An old invoice without its original, with what follows from other records. */
export type OldInvoiceView = Omit<OldInvoice, 'original'> & {
  original: Details<NonNullable<OldInvoice['original']>> | null
  customerName: string
  /** Null when nobody knows. */
  outstandingPence: Pence | null
  /** Empty where the log doesn't tell. */
  savedAt: string
  vatNotStated: boolean
  markUnpaidStatus: MarkUnpaidStatus
  /** The invoice with the same number that was issued here: that one counts. */
  paymentIssuedInvoiceId: string | null
}

/** The records with what is worked out of them, without secrets and without the bytes of originals. */
export type ProjectedRecords = Omit<
  BusinessRecords,
  | 'clients'
  | 'documents'
  | 'recurring'
  | 'jobs'
  | 'smtp'
  | 'expenses'
  | 'workers'
  | 'sourceDocuments'
  | 'historicalReceivables'
  | 'sync99'
  | 'cloudPublish116'
> & {
  clients: (Client & { summary?: Partial<ClientSummary> })[]
  documents: (BusinessDocument & { lifecycle?: QuoteLifecycle })[]
  recurring: (Recurring & { catchup?: CatchUp })[]
  jobs: (Job & { summary?: Partial<JobSummary>; workSummary?: JobWork })[]
  smtp: Smtp & { hasPassword?: boolean }
  expenses: (Omit<Expense, 'attachment'> & { attachment?: Details<Attachment> })[]
  workers: VisibleWorker[]
  sourceDocuments?: SourceDocumentView[]
  historicalReceivables?: OldInvoiceView[]
  /** What needs attention, for the home page. */
  actionCentre?: ActionCentre | null
}

/** What a document bills, credits or corrects on a day. */
export interface MoneyEvent {
  date: BusinessDate
  net: Pence
  vat: Pence
  total: Pence
}

/** For somebody who sees reports but no workers the money of the corrections stands here in place of the corrections. */
export type VisibleDocument = BusinessDocument & { financialEvents?: MoneyEvent[]; lifecycle?: QuoteLifecycle }

/** The records as one user may see them. Most parts that a user may not see are empty. */
export type VisibleRecords = Omit<
  ProjectedRecords,
  'access' | 'clientImportBatches' | 'travelContext' | 'travelState' | 'documents' | 'email' | 'sole'
> & {
  documents: VisibleDocument[]
  email?: Email
  sole: Partial<Sole>
}

/** What the page gets after unlocking and after every save. */
export interface PublicState {
  data: VisibleRecords
  legal: { version: string; accepted: boolean; reviewRequired?: boolean }
  appVersion: string
  travel: TravelSummary
  workspace: WorkspaceState & { storage: WorkspaceStorage }
  storageSafety: StorageSafety
  /** Of a sole trader in the UK: the tax years that the program knows. */
  soleReports: SoleReports | null
  business: BusinessProfile
  businesses: BusinessProfile[]
  overview: DashboardOverview | Record<string, never>
  googleWelcome: boolean
  emailSession: number
  emailDelivery?: Pick<EmailDelivery, 'provider' | 'sender'> | null
  gmailConnected: boolean
  cloudSync: boolean
  authMode: 'local' | 'google'
  cloudAccount: VisibleAccount | null
  /** Of an Admin in a company of somebody else. */
  teamStatus?: TeamStatus | null
  releaseEnvironment: 'live' | 'test'
  cloudStatus: SyncStatus | null
  /** Whether this release opens statement files. */
  statementImport: boolean
  offlineConfigured: boolean
  businessLifecycle: {
    archived: boolean
    hasFinancialHistory: boolean
    type: BusinessType
    effectiveDate: BusinessDate | null
    predecessorProfileId: string | null
    proposedActiveBusinesses: number
  }
  recoveryPending: boolean
  recoveryAvailable: boolean
  serial: string
  currentUser: { id: string; name: string; role: Role }
  permissions: Permission[]
  localUsers: Omit<User, 'slot'>[]
  sensitiveActionUsesGoogle: boolean
  canMarkOldInvoiceUnpaid: boolean
}

/** What only a running service knows of itself. */
export type ServiceState = Pick<Required<PublicState>, 'emailDelivery' | 'gmailConnected' | 'cloudSync' | 'cloudStatus' | 'teamStatus'> & {
  cloudAccount: CloudAccountStatus | null
}

/** The state of the open business before it is cut down to what one user may see. */
export type FullState = Omit<PublicState, 'data' | PersonalMember> & { data: ProjectedRecords }
type PersonalMember = 'currentUser' | 'permissions' | 'localUsers' | 'sensitiveActionUsesGoogle' | 'canMarkOldInvoiceUnpaid'

/** What the locked screen gets. */
export interface BootState extends StorageInspection {
  sessionOpen: boolean
  businesses: { id: string; label: string; status: 'active' | 'archived'; vaultCreated: boolean }[]
  activeBusinessId: string
  edition?: 'mini'
  releaseEnvironment: 'live' | 'test'
  googleWelcome: boolean
  cloudSync: false
  authMode: 'local' | 'google'
  personalGoogleLocal: boolean
  offlineConfigured: boolean
  metadataError: string
  /** Where the error has values in it: how it reads in any language. */
  metadataErrorText?: Pick<Refusal, 'template' | 'values'>
  metadataStatus: MetadataStatus
  loginUsers: { id: string; name: string }[]
  /** The folder in which the business lives, while its drive is away. */
  awayFolder?: string
  workspace: WorkspaceState
  version: string
  localQA: boolean
  qaEnvironment: string | null
  recoveryAvailable: boolean
  locale: Language
  /** How the page stood before it was loaded anew. */
  page?: object
}
