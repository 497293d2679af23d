import { now } from '../../shared/business-date.ts'
import type { Fields } from '../../shared/operations/actions.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { append as audit } from '../activity/chain.ts'
import { text } from '../helpers.ts'

type Input = Fields<'id' | 'confirm' | 'reason'>

/** Notes that a document went to the customer by other means, such as by post. */
export const markSent = (records: BusinessRecords, input: Input) => setSent(records, input, now().toISOString())
export const undoSent = (records: BusinessRecords, input: Input) => setSent(records, input, null)

function setSent(records: BusinessRecords, input: Input, manualSentAt: string | null) {
  const document = records.documents.find(document => document.id === input.id)
  if (!document?.issued || document.archived || input.confirm !== true) throw refusal('Confirm an issued document was sent.')
  const before = { manualSentAt: document.manualSentAt ?? null }
  if (!manualSentAt && !before.manualSentAt) throw refusal('No manual sent flag to undo.')
  const reason = text(input.reason, 1000)
  if (!reason) throw refusal('Give a reason for changing the manual sent flag.')
  document.manualSentAt = manualSentAt
  if (!manualSentAt && document.quoteState === 'sent') document.quoteState = 'issued'
  const details = { entityType: 'manual-send', entityId: document.id, before, after: { manualSentAt }, reason, source: 'manual' }
  audit(records, 'Changed manual communication flag', details)
}
