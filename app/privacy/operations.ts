// The Owner looks at what a deletion takes and leaves, and confirms it.

import { isDeepStrictEqual } from 'node:util'
import type { Carrier } from '../carrier.ts'
import { wasSent } from '../cloud/snapshot.ts'
import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import { lookFirst } from '../look-first.ts'
import { hasExactly } from '../records/helpers.ts'
import { isOwner } from '../records/users/users.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { PrivacyStatus } from '../shared/privacy.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import { realFolder } from '../vault/originals/plain-path.ts'
import { secondFolder } from '../vault/rotated-backups.ts'
import { begin, type Journal, prepare, strangers, targets } from './erasure.ts'
import { finish, unfinished } from './unfinished.ts'
import { eraseWithCopies, type WithCopies } from './windows-deletion.ts'

/** Whether somebody has entered anything that he could miss. */
export function hasBusinessRecords(records: BusinessRecords): boolean {
  const { activity: _, company, sole, email } = records
  const lists = Object.entries(records).filter(([name]) => name !== 'activity')
  const { address, email: mail, phone, companyNumber, vatNumber, bank, logo, soleTraderName, paymentMethods } = company
  return (
    lists.some(([, list]) => Array.isArray(list) && list.length > 0) ||
    [sole?.entries, sole?.plans, email?.messages, email?.suppression].some(list => list !== undefined && Object.keys(list).length > 0) ||
    [address, mail, phone, companyNumber, vatNumber, bank, logo, soleTraderName].some(Boolean) ||
    Boolean(paymentMethods?.length)
  )
}

const asOffline = (records: BusinessRecords) => ({ ...records, preferences: { ...records.preferences, offline: true } })

/** `copies`: the installed program on Windows, of which Setup keeps copies. */
export function deletionHandlers(main: Main, host: Pick<Host, 'folders'>, carrier: Carrier, copies?: WithCopies) {
  const changed = () => codedRefusal('PRIVACY_REVIEW_CHANGED', 'The business records or Owner session changed. Review deletion again.')
  const review = lookFirst<Journal>(main, {
    minutes: 5,
    changed,
    expired: () => codedRefusal('PRIVACY_REVIEW_EXPIRED', 'The deletion confirmation expired. Review deletion again.'),
    // Somebody may well go offline before he deletes.
    isSame: (before, after) => before === after || isDeepStrictEqual(asOffline(before), asOffline(after)),
  })

  function requireOwner() {
    main.requireOpen()
    if (!isOwner(main.user)) throw refusal('Only the business Owner can permanently delete this local business.', 'PRIVACY_OWNER_REQUIRED')
    if (main.workspace.mode === 'usb') {
      throw refusal('Return USB work and manage local business deletion in the installed office program.', 'PRIVACY_OFFICE_REQUIRED')
    }
  }

  const place = () => realFolder(host.folders.userData)

  function status(): PrivacyStatus {
    const { records, profile, user, workspace } = main
    const isCloud = records.cloud114 !== undefined
    return {
      localOnly: !isCloud,
      cloudSync: isCloud && profile.syncMode !== 'local',
      cloudCopiesMayRemain: isCloud || records.cloudPublish116 !== undefined,
      customStorageCopies: profile.storageLocations?.length ?? 0,
      localBusinessCanBeDeleted: isOwner(user) && workspace.mode !== 'usb',
      businessLabel: profile.label || records.company.name,
      hasBusinessRecords: hasBusinessRecords(records),
      counts: {
        clients: records.clients.filter(({ deletedAt }) => !deletedAt).length,
        invoices: records.documents.filter(({ kind, purgedAt }) => kind === 'invoice' && !purgedAt).length,
        workers: records.workers.length,
      },
      externalCopiesDeleted: false,
      physicalSecureEraseGuaranteed: false,
      googleAccountIsSeparate: true,
    }
  }

  return {
    'privacy-status'(request) {
      if (request !== undefined) throw refusal('Privacy status does not accept a target account.')
      main.requireOpen()
      return status()
    },

    'local-deletion-preview'(request) {
      if (request !== undefined) throw refusal('Deletion target is the current business only.')
      requireOwner()
      const { records, profile } = main
      const { backupLocation } = records.preferences
      const journal = prepare({
        profileId: profile.id,
        installationId: records.installationId,
        userIds: records.access.users.map(({ id }) => id),
        locations: profile.storageLocations ?? [],
      })
      return {
        ...status(),
        // What can't be told to be ours refuses here, before anybody types a password.
        stays: [...(backupLocation ? [secondFolder(backupLocation, records.installationId)] : []), ...strangers(place(), journal)],
        token: review.show(journal),
        irreversible: true,
        localBusinessOnly: true,
        serverAccountDeleted: false,
        externalBackupsMustBeManagedSeparately: Boolean(backupLocation),
        activeUsbTrip: Boolean(records.travelState?.active),
        hasUnsent: records.cloud114 !== undefined && !wasSent(records),
      }
    },

    async 'local-deletion-confirm'(input) {
      requireOwner()
      if (!hasExactly(input, ['token', 'confirm']) || input.confirm !== true) {
        throw refusal('Review permanent business deletion and explicitly confirm.')
      }
      const { what: journal } = review.confirmed(input.token)
      // Moved since, it would stay in its new folder.
      if (!isDeepStrictEqual(journal.locations ?? [], main.profile.storageLocations ?? [])) throw changed()
      if (main.records.travelState?.active) throw refusal('Return USB work before deleting the office business.')
      if (!carrier.settingsAreSound) {
        throw codedRefusal(
          'INSTALLER_ERASURE_METADATA_REQUIRED',
          'Recover the activation/settings metadata before permanently deleting this business. No business records were deleted.',
        )
      }
      const root = place()
      targets(root, journal)
      review.forget()
      return carrier.end(async ending => {
        if (copies) return eraseWithCopies(root, journal, ending, copies)
        begin(root, journal)
        try {
          await ending.lock()
          return await finish(root, journal, ending)
        } catch (error) {
          throw unfinished(error)
        }
      })
    },
  } satisfies Partial<Handlers>
}
