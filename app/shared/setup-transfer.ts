import type { BusinessType } from './records.ts'

/** What can be taken from one business to another. */
export const SETUP_CATEGORIES = ['company', 'preferences', 'services', 'clients'] as const
export type SetupCategory = (typeof SETUP_CATEGORIES)[number]

/** A set-up file that was chosen. */
export interface SetupSummary {
  company: string
  clients: number
  services: number
  /** What becomes of the legal business and its VAT status with the company details of the file. */
  businessType: BusinessType
  vatRegistered: boolean
  /** Clients of the file that this business has already. */
  conflicts: number
  categories: SetupCategory[]
  historyIncluded: false
}
