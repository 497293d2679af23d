import type { Check, Restored } from '../records/rules.ts'
import type { BusinessRecords } from '../shared/records.ts'

/** Documents are only ever deleted for good by themselves when somebody switched that on. */
export function initialize({ preferences }: BusinessRecords) {
  const policy = (preferences.trashCleanup ??= { enabled: false })
  if (typeof policy.enabled !== 'boolean') policy.enabled = false
  return policy
}

export const validate: Check = () => {}

/** What was in the Trash when this copy was made gets its time anew. */
export const restored: Restored = () => {}
