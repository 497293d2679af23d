import { now } from '../shared/business-date.ts'
import type { BusinessDocument, BusinessRecords, Instant } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { FormInput } from '../shared/operations/actions.ts'
import type { TrashCleanupPreview } from '../shared/trash.ts'
import { digest } from '../records/digest.ts'
import { isMembers } from '../records/helpers.ts'

// Documents are only ever deleted for good by themselves when somebody switched that on, and then only drafts.

export const DAYS = 30
export const DAY = 86_400_000

type Policy = Pick<BusinessRecords, 'preferences'>

export function initialize({ preferences }: Policy) {
  const policy = (preferences.trashCleanup ??= { enabled: false })
  if (typeof policy.enabled !== 'boolean') policy.enabled = false
  return policy
}

export const enabled = ({ preferences }: Policy): boolean => preferences.trashCleanup?.enabled === true

export const graceEnd = (from: Date): Instant => new Date(from.getTime() + DAYS * DAY).toISOString()

/** Drafts that lie in the trash. */
const deletedDrafts = ({ documents }: Pick<BusinessRecords, 'documents'>) =>
  documents.filter(({ deletedAt, purgedAt, issued }) => deletedAt && !purgedAt && !issued)

function restart(records: BusinessRecords, deleteAfter: Instant): void {
  for (const draft of deletedDrafts(records)) draft.deleteAfter = deleteAfter
}

/** What another setting would mean for what lies in the trash now. */
export function preview(records: BusinessRecords, value: unknown, at = now()): TrashCleanupPreview {
  if (typeof value !== 'boolean') throw refusal('Choose whether automatic Trash cleanup is enabled.')
  const wasEnabled = enabled(records)
  const grantFreshGrace = value && !wasEnabled
  const inTrash = records.documents.filter(({ deletedAt, purgedAt }) => deletedAt && !purgedAt)
  return {
    enabled: value,
    wasEnabled,
    grantFreshGrace,
    existingTrashCount: deletedDrafts(records).length,
    days: DAYS,
    earliestCleanup: grantFreshGrace ? graceEnd(at) : null,
    fingerprint: digest({
      installation: records.installationId,
      policy: records.preferences.trashCleanup,
      documents: inTrash.map(({ id, deletedAt, deleteAfter, purgedAt }) => ({ id, deletedAt, deleteAfter, purgedAt })),
    }),
  }
}

/** Switched on, it gives everything in the trash its full time, however long ago it was deleted. */
export function set(records: BusinessRecords, input: FormInput, at = now()): TrashCleanupPreview {
  const reviewed = preview(records, input['enabled'], at)
  if (input['confirm'] !== true || input['fingerprint'] !== reviewed.fingerprint) {
    throw refusal('Trash changed. Review the cleanup setting again.')
  }
  if (reviewed.earliestCleanup) restart(records, reviewed.earliestCleanup)
  initialize(records).enabled = reviewed.enabled
  return reviewed
}

/** Tells of a document whether it is being e-mailed: then it must stay as it is. */
export function beingSent({ email }: Pick<BusinessRecords, 'email'>): (document: BusinessDocument) => boolean {
  const sending = new Set(email.messages.filter(({ status }) => status === 'sending').map(({ documentId }) => documentId))
  return ({ id, emailSchedule }) => emailSchedule?.status === 'sending' || sending.has(id)
}

/** Drafts whose time in the trash is over. One that was deleted in the future tells of a clock that was set back. */
export function due(records: BusinessRecords, at = now()): string[] {
  if (!enabled(records)) return []
  const isBeingSent = beingSent(records)
  const isOver = (time: Instant | undefined) => Date.parse(time ?? '') <= at.getTime()
  return deletedDrafts(records)
    .filter(draft => isOver(draft.deleteAfter) && isOver(draft.deletedAt) && !isBeingSent(draft))
    .map(({ id }) => id)
}

/** An older copy comes back: nothing in its trash may be gone at once. */
export function restored(records: BusinessRecords): void {
  if (enabled(records)) restart(records, graceEnd(now()))
}

export function validate({ preferences: { trashCleanup } }: Policy): true {
  if (trashCleanup !== undefined && !(isMembers(trashCleanup) && typeof trashCleanup.enabled === 'boolean')) {
    throw refusal('Invalid Trash cleanup setting.')
  }
  return true
}
