// Which versions can read what lies on this computer. An older one could open a stale copy, or none at all.
import { hasUnknownBalances } from '../old-invoices/stored.ts'
import type { Metadata } from '../shared/installation.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { type Code, labels } from '../shared/messages/index.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'
import { isContainer } from '../vault/originals/database.ts'
import { file } from '../vault/profiles.ts'
import { compare } from './release.ts'

/** Each says which version is needed, where the catalogue has one sentence for them all. */
const tooOld = (text: Text, code: Code = 'UPDATE_STORAGE_READER') => Object.assign(refusal(text), { code })

/** Refuses a version that could not read the businesses of this installation. `folder`: the user data folder. */
export function requireReader(version: string, meta: Metadata, records: BusinessRecords, folder: string): void {
  const isAtMost = (last: string) => compare(version, last) <= 0
  const { profiles } = meta
  if (isAtMost('1.0.56') && (meta.historicalUnknownBalanceReader === true || hasUnknownBalances(records))) {
    throw tooOld(
      'You have imported invoices that need ZRN Pane 1.0.57 or newer. Choose a newer installer.',
      'HISTORICAL_UPDATE_STORAGE_READER',
    )
  }
  if (isAtMost('1.0.48') && (meta.historicalReceivablesReader === true || records.version === 2)) {
    throw codedRefusal('HISTORICAL_UPDATE_STORAGE_READER', labels.HISTORICAL_UPDATE_STORAGE_READER.en)
  }
  if (isAtMost('1.0.7') && profiles.some(({ storageLocationId }) => storageLocationId !== undefined)) {
    throw tooOld(
      'This installation uses a chosen business storage folder. Updates and rollback require version 1.0.8 or newer. An older program can open a stale retained copy instead. Test older versions only in a separate profile with a verified backup.',
    )
  }
  if (isAtMost('1.0.3') && profiles.some(({ id }) => isContainer(file(meta, folder, id)))) {
    throw tooOld(
      'This installation contains self-contained original files. Version 1.0.4 or newer is required to read the attachment container. Existing records were kept.',
    )
  }
  if (isAtMost('1.0.39')) {
    throw codedRefusal('UPDATE_STORAGE_READER', labels.UPDATE_STORAGE_READER.en)
  }
  if (isAtMost('1.0.77') && meta.blocksReader === true) {
    throw tooOld(
      'Records of this installation need ZRN Pane 1.0.78 or newer. Choose a newer installer. Saved businesses and backups were kept.',
    )
  }
}
