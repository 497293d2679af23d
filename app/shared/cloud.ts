// Google accounts, and companies that are kept at the account service, as both sides know them.
import type { Kind } from './activity-words.ts'
import type { BusinessDate, Instant } from './records.ts'
import type { PublicState, UnlockReply } from './state.ts'

export interface CloudCompany {
  id: string
  name: string
  role: 'owner' | 'admin'
}

/** What somebody has come for: records of their own, or those of a company that others share with them. */
export type Journey = 'personal' | 'join'

/** Where a failed sign-in stood. The last three are on this computer. */
export type SignInStage =
  'session-prepare' | 'google-sign-in' | 'refresh' | 'resolve' | 'personal-prepare' | 'binding-check' | 'workspace-start'

/** How it went with the key that opens a business for its Google account. */
export type BindingOutcome = 'accepted' | 'state-changed' | 'no-match' | 'key-mismatch' | 'read-refused'

export interface CloudAccountStatus {
  version: 2
  /** Somebody is being signed in, or asked who they are. */
  busy: boolean
  onboardingIntent: Journey | null
  /** The account's own business was opened without asking the service. */
  localOnly: boolean
  personalWorkspaceReady?: boolean
  status: 'checking' | 'local' | 'signed-in' | 'signed-out'
  account: { id: string; email: string; displayName: string } | null
  companies: CloudCompany[]
  canCreate: boolean
  enrolmentPending: boolean
  /** There is an account, and nobody has asked yet which companies it has. */
  needsRefresh: boolean
  nextAction:
    | 'sign-in'
    | 'resume'
    | 'checking'
    | 'choose-company'
    | 'create-company'
    | 'enrolment-pending'
    | 'workspace'
    | 'offline-choice'
    | 'service-unavailable'
    | 'local-choice'
    | 'continue-personal'
    | 'cloud-unconfirmed'
  /** Of the last failure. */
  errorCode: string | null
  errorDiagnostic: { stage: SignInStage; bindingOutcome?: BindingOutcome; httpStatus?: number; serverError?: string } | null
  selectedCompany: string | null
  /** Whether what is said of companies holds. */
  cloudSync: boolean
  companyDiscovery: boolean
  teamAccess: boolean
  /** A business has just been opened by it. */
  opened?: true
}

/** The others of a business need to know whether there is an account, and not whose it is. */
export type VisibleAccount = CloudAccountStatus | { account: { id: string } | null; teamAccess: boolean }

/**
 * `unfinished` and `on-its-way` are those of a business that is no company yet: its Owner has begun to put it online. While it is on its way,
 * nobody knows whether its records have arrived, and it issues no invoices.
 */
export interface SyncStatus {
  status:
    | 'local-only'
    | 'signed-out'
    | 'connected'
    | 'syncing'
    | 'synced'
    | 'pending'
    | 'conflict'
    | 'paused'
    | 'offline'
    | 'unfinished'
    | 'on-its-way'
  error: string | null
  lastSync: Instant | null
  connected: boolean
  busy: boolean
  company?: string | null
  accountId?: string | null
}

/** What lets an Admin of somebody else's company work on its records: the service says so anew each minute. */
export interface TeamStatus {
  allowed: boolean
  kind: 'team-online' | 'live-team-unavailable'
  onlineOnly?: true
  reason?: 'revoked'
  expires?: Instant | null
  message: string
}

/** How much there is in a business. */
export interface BusinessCounts {
  clients: number
  invoices: number
  quotes: number
  expenses: number
  originalDocuments: number
  historicalReceivables?: number
  historicalPayments?: number
}

/** What would go to the account service, for the Owner to confirm. */
export interface PublicationReview {
  reviewHash: string
  snapshotDigest: string
  name: string
  counts: BusinessCounts
  workers: number
  jobs: number
  bytes: number
  maxBytes: number
  embeddedFiles: number
  embeddedBytes: number
  /** An earlier attempt goes on. */
  retry: boolean
  includes: string[]
  excludes: string[]
}

/** What it means to keep a business on this computer that was to go to the account service. */
export interface PublicationEnd {
  /** Confirms it. */
  token: string
  /** The service may have its records, which stay there. */
  mayHaveArrived: boolean
  /** The number of the next invoice here. */
  next: string
}

/** A record that isn't the same in two versions of a company, or that only one of them has. `kind`: as the activity log calls it. */
export interface Difference {
  kind: Kind
  name: string
  /** Where the name alone doesn't tell which one it is. */
  date?: BusinessDate
  where: 'here' | 'both' | 'cloud'
}

/** Two versions of a company that both have changes. */
export interface ConflictReview {
  localDigest: string
  revision: number
  digest: string
  local: BusinessCounts
  server: BusinessCounts
  differences: Difference[]
  /** The other version lacks old invoices of this one, so it can't be taken. */
  historicalConflict?: true
}

/** Businesses on this computer that an account could open. */
export interface PersonalChoices {
  profiles: { id: string; label: string; users: { id: string; name: string }[]; canLink: boolean }[]
  canCreateSeparate: boolean
  /** The business that it opened has become another one. */
  staleLink?: true
}
export interface PersonalLink {
  profileId: string
  userId: string
  password: string
  confirm: true
  confirmRelink?: true
}
export type PersonalLinkReply = { linked: true; opened: true; state: PublicState } | (UnlockReply & { linked: false })

/** What the service names an answer by, to be sent back with what is confirmed on it. */
export type Mark = string | number

interface TeamReplies {
  // Whoever wants to join
  request: { code: string }
  invitations: { invitations: { id: string; company: { name: string } }[] }
  accept: { state: 'accepted'; company: { id?: string; name: string }; context: CloudAccountStatus }
  decline: object
  // The Owner of the open company
  members: {
    members: { accountId: string; email: string; role: CloudCompany['role'] }[]
    invitations: { id: string; email: string }[]
    revision: Mark
  }
  review: { email: string; company: { name: string }; review: Mark }
  invite: object
  cancel: object
  remove: object
  // Its Admins
  access: TeamStatus
}
interface TeamInputs {
  request: { confirm: true; format?: 'short-v1' }
  accept: { confirm: true; id: string }
  decline: { confirm: true; id: string }
  review: { code: string }
  invite: { confirm: true; code: string; review: Mark }
  cancel: { confirm: true; id: string; revision: Mark }
  remove: { confirm: true; accountId: string; revision: Mark }
}
export type TeamAction = keyof TeamReplies
export type TeamReply<A extends TeamAction = TeamAction> = TeamReplies[A]
export type TeamInput<A extends TeamAction = TeamAction> = A extends keyof TeamInputs ? TeamInputs[A] : Record<string, never>

/** How much of an account's storage is used, in bytes. */
export interface CloudStorage {
  includedBytes: number
  extraBytes: number
  totalBytes: number
  availableBytes: number
  recordBytes: number
  objectBytes: number
  usedBytes: number
  reservedBytes: number
  pending: number
  warning: 0 | 80 | 95 | 100
  uploadsAllowed: boolean
  environment: 'staging' | 'production'
  countsTrash: true
  countsRetainedVersions: true
  pendingDeletionBytes?: number
  companies: { company: string; bytes: number; name?: string }[]
  objects: {
    company: string
    category: 'receipt' | 'statement' | 'supplier' | 'staff' | 'invoice'
    trashed: 0 | 1
    bytes: number
    name?: string
  }[]
}

type CleanupKind = 'original' | 'version'
/** One stored original, or one older version of the records. */
export interface CleanupItem {
  kind: CleanupKind
  id: string
  bytes: number
  category: 'records' | CloudStorage['objects'][number]['category']
  /** In milliseconds. */
  created: number | null
  trashed: boolean
  purgeAfter: number | null
  protected: boolean
  reason: '' | 'latest-recovery-version' | 'referenced-by-retained-records' | 'inventory-incomplete'
  canTrash: boolean
  canRestore: boolean
  canPurge: boolean
  review: string
}
export interface CleanupPage {
  providerCleanup?: true
  pendingDeletionBytes?: number
  version: 1
  environment: 'staging'
  company: string
  kind: CleanupKind
  items: CleanupItem[]
  next: string | null
  inventoryPending: number
  retentionDays: 30
  keepVersions: 3
  backupAvailable: boolean
  countsTrash: true
}
export interface CleanupInput {
  action: 'trash' | 'restore' | 'purge'
  confirm: true
  id: string
  kind: CleanupKind
  review: string
}
export interface CleanupResult extends Pick<CleanupInput, 'action' | 'kind' | 'id'> {
  releasedBytes: number
  recoveryAvailable: boolean
  operatorBackupPreserved: boolean
  cloudDeletionPending?: boolean
}
