import type { PublicState } from '../../shared/state.ts'
import type { Answers } from '../desktop.fake.ts'

/** A business that can be deleted, with its backups in a second place. */
export const privacyAnswers = (state: () => PublicState): Answers => ({
  'local-deletion-preview': () => ({
    localOnly: true,
    cloudSync: false,
    cloudCopiesMayRemain: false,
    customStorageCopies: 0,
    localBusinessCanBeDeleted: true,
    businessLabel: state().business.label,
    hasBusinessRecords: true,
    counts: { clients: 38, invoices: 214, workers: 2 },
    externalCopiesDeleted: false,
    physicalSecureEraseGuaranteed: false,
    googleAccountIsSeparate: true,
    token: 'a'.repeat(64),
    irreversible: true,
    localBusinessOnly: true,
    serverAccountDeleted: false,
    externalBackupsMustBeManagedSeparately: true,
    activeUsbTrip: false,
    hasUnsent: false,
    stays: ['E:\\Backups\\ZRNPane-5b9a1f0e-2c3d-4e5f-8a7b-6c5d4e3f2a1b'],
  }),
})
