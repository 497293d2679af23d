import { resolved } from '../../email/templates.ts'
import { view } from '../../records/activity/view.ts'
import type { BusinessProfile, Metadata } from '../../shared/installation.ts'
import { features, isMode, olderMode } from '../../shared/presentation.ts'
import type { AuditEntry, BusinessRecords } from '../../shared/records.ts'
import type { Refusal } from '../../shared/refusal.ts'
import type { ProjectedRecords } from '../../shared/state.ts'
import { clone } from './screen-snapshot.ts'

/** The saved records as this computer shows them, before anybody's rights are looked at. */
export function projectRecords(
  records: BusinessRecords,
  { historyView, workspaceMode }: Pick<BusinessProfile, 'historyView' | 'workspaceMode'>,
  { visualStyle = 'classic' }: Pick<Metadata, 'visualStyle'>,
): ProjectedRecords {
  const data = clone(records)
  if (historyView) data.activity = displayedActivity(records, historyView)
  data.documents = data.documents.filter(document => !document.purgedAt)
  data.clients = data.clients.filter(client => !client.deletedAt)
  data.smtp = { ...data.smtp, password: '', hasPassword: Boolean(data.smtp.password) }
  data.email = { ...data.email, templates: resolved(records) }
  data.preferences = { ...data.preferences, visualStyle: data.preferences.visualStyle ?? visualStyle }
  if (isMode(workspaceMode)) {
    data.preferences.uiMode = workspaceMode
    data.mode = olderMode(workspaceMode)
  }
  data.preferences.features = features(data)
  return data
}

function displayedActivity(records: BusinessRecords, marker: NonNullable<BusinessProfile['historyView']>): AuditEntry[] {
  try {
    return [...view(records, marker).rows]
  } catch (error) {
    // After a restore the marker may name an entry that this history never had. Then the whole list is shown.
    if ((error as Refusal).code === 'HISTORY_VIEW_INVALID') return records.activity
    throw error
  }
}
