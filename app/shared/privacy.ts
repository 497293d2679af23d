import type { BootState } from './state.ts'

/** What of a business lies here, and what a deletion wouldn't reach. */
export interface PrivacyStatus {
  localOnly: boolean
  cloudSync: boolean
  cloudCopiesMayRemain: boolean
  customStorageCopies: number
  localBusinessCanBeDeleted: boolean
  businessLabel: string
  hasBusinessRecords: boolean
  counts: { clients: number; invoices: number; workers: number }
  externalCopiesDeleted: false
  physicalSecureEraseGuaranteed: false
  googleAccountIsSeparate: true
}

/** What somebody looks at before he deletes a business. */
export interface DeletionReview extends PrivacyStatus {
  token: string
  irreversible: true
  localBusinessOnly: true
  serverAccountDeleted: false
  externalBackupsMustBeManagedSeparately: boolean
  /** Somebody works on it on a USB drive: that comes back first. */
  activeUsbTrip: boolean
  /** Of a company: something was saved here that the cloud doesn't have. */
  hasUnsent: boolean
  /** Folders and files that stay on this computer: backups in a second place, and what isn't the program's. */
  stays: string[]
}

/** What of a copy that Setup keeps has gone. */
export interface InstallerSnapshot {
  transaction: string
  removedFiles: number
  metadataCopies: number
}

export interface Deletion {
  profileId: string
  installationId: string
  transactionId: string
  localRecordsDeleted: boolean
  applicationManagedCopiesDeleted: true
  externalCopiesDeleted: false
  serverAccountDeleted: false
  physicalSecureEraseGuaranteed: false
  removedEntries: number
  /** Lay among the files of the business and isn't the program's: it is still there. */
  kept: string[]
  installerSnapshots?: InstallerSnapshot[]
  boot: BootState
}
