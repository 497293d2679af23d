import type { BusinessDate, BusinessType } from './records.ts'
import type { PublicState } from './state.ts'

/** The business that shall carry on the activity, and what it takes along. */
export interface TransitionOptions {
  name: string
  label: string
  businessType: BusinessType
  effectiveDate: BusinessDate
  copyClients: boolean
  copyServices: boolean
  copyContactDetails: boolean
  archiveSource: boolean
}

export interface CopyCounts {
  clients: number
  services: number
  invoicesCopied: 0
  paymentsCopied: 0
  expensesCopied: 0
  workersCopied: 0
  bankCredentialsCopied: false
  vatRegistrationCopied: false
}

/** What the Owner looks at before the new business is made. The token stands for exactly this. */
export interface BusinessTransitionPlan extends Pick<TransitionOptions, 'businessType' | 'effectiveDate' | 'archiveSource'>, CopyCounts {
  token: string
  sourceLabel: string
  newLabel: string
}

export interface TransitionResult {
  created: true
  profileId: string
  copied: CopyCounts
  archivedSource: boolean
  /** The new business is there, but the old one could not be archived. */
  archiveNeedsReview: boolean
  /** It is there, but the list of businesses could not be saved. */
  metadataNeedsReview: boolean
  sameLocalPassword: true
  recoveryKeyNeedsExport: true
  state: PublicState
}
