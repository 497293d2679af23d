import type { BusinessDate, BusinessType, Instant, Language, UiMode, VisualStyle } from './records.ts'

/** A dedicated storage folder of a business; the folder's own marker file says the same. */
export interface StorageLocation {
  v: 1
  id: string
  profileId: string
  installationId: string
  folder: string
  volume: string
}

/** Hides the activity entries up to this one from the displayed list; sequence 0, without a hash, hides none. */
export interface HistoryMarker {
  version: 1
  sequence: number
  hash: string | null
}

/** What the first business is called as long as nobody has named it. */
export const UNNAMED = 'Business 1'

/** One business of this installation, as listed beside the vaults. */
export interface BusinessProfile {
  /** `legacy` for the first business, whose vault lies in the user data folder itself. */
  id: string
  label: string
  vaultCreated?: boolean
  status?: 'active' | 'archived'
  businessType?: BusinessType
  authMode?: 'local' | 'google'
  googleLocal?: boolean
  googleLocalCreationPending?: boolean
  offlineConfigured?: boolean
  syncMode?: 'local' | 'cloud'
  storageLocations?: StorageLocation[]
  storageLocationId?: string
  workspaceMode?: UiMode
  historyView?: HistoryMarker
  recoveryExportRequired?: boolean
  /** Tells the recovery key that belongs to the newest records from every other one. */
  recoveryKnown?: string
  /** Where its backups on another drive are. */
  secondCopies?: string
  /** When an e-mail was last on its way. Records that don't know of it are an older copy, however they got here. */
  emailAttemptAt?: Instant
  /** When this computer last had what its company has in the cloud. */
  lastSync?: Instant
  predecessorId?: string
  /** Businesses with the same one are one company, and share their numbers. */
  company?: string
  effectiveDate?: BusinessDate
}

/** How long an activity log is, and its last digest. */
export interface LogEnd {
  length: number
  hash: string
}

/** What this computer remembers of a business outside its vault, however old the vault is that is opened. */
export interface NumberingMarks {
  /** The next numbers that it may use. */
  maxInvoice: number
  maxQuote: number
  seriesCounters: Record<string, number>
  /** The newest records that were saved or opened here. */
  newest?: LogEnd
  /** The versions beside the vault that somebody has heard of, by the `iv` that each was sealed with. */
  aside?: string[]
}

/** The installation's settings outside the vaults. */
export interface Metadata extends Partial<NumberingMarks> {
  profiles: BusinessProfile[]
  activeBusinessId: string
  businessCounters?: Record<string, NumberingMarks>
  locale?: Language
  visualStyle?: VisualStyle
  legalAcceptance?: { version: string; hash: string; acceptedAt: Instant; userId: string; role: string }
  historicalReceivablesReader?: boolean
  historicalUnknownBalanceReader?: boolean
  /** There are records here that no program before 1.0.78 can read: sealed in blocks, or with a reversed wage. */
  blocksReader?: boolean
  releaseTrust?: unknown
  releaseObserved?: unknown
}

export type MetadataStatus = 'new' | 'valid' | 'needs-review'
