import { actor } from '../../request.ts'
import type { Fields, FormInput } from '../../shared/operations/actions.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { append as audit } from '../activity/chain.ts'
import { calculate } from './calculate.ts'
import { docInput, repeatInput } from './drafts.ts'
import { put, text } from '../helpers.ts'
import { readinessRefusal, review } from './readiness.ts'
import { issue } from './issuing.ts'
import { adjustPayment } from '../payments/adjustments.ts'
import { payment } from '../payments/payments.ts'
import { applying } from '../rules.ts'

export const apply = applying({
  document,
  duplicate,
  issue: issueHere,
  payment: (records, input) => payment(records, text(input['id']), input, { requestId: input['paymentRequestId'] }),
  'payment-adjust': (records, input) => adjustPayment(records, text(input['id']), input, { requestId: input['adjustmentRequestId'] }),
})

function document(records: BusinessRecords, input: FormInput) {
  const draft = docInput(records, input)
  put(records.documents, draft)
  audit(records, `Saved ${draft.kind} draft`)
}

function duplicate(records: BusinessRecords, input: Fields<'id'>) {
  const source = records.documents.find(document => document.id === input.id)
  if (!source) throw refusal('Document not found.')
  records.documents.push(repeatInput(records, source))
  audit(records, 'Copied a document to draft')
}

/** On its way to the cloud, and nobody here knows whether it has arrived: the next number may have been given there. */
export function requireSettled({ cloudPublish116 }: BusinessRecords): void {
  if (cloudPublish116?.['isSent'] !== true) return
  throw refusal(
    'This business is on its way to the cloud, and nobody knows yet whether it has arrived. Before it issues invoices, its Owner has to open “Google sign-in” and choose “Connect this business to Cloud” again, or “Keep on this computer”.',
  )
}

type Reviewed = Fields<'id' | 'reviewHash' | 'suppressOptional' | 'acknowledgeOptional'>

function issueHere(records: BusinessRecords, input: Reviewed) {
  if (records.cloud114) {
    throw refusal(
      'Review this cloud invoice and issue it with an internet connection so its number can be confirmed safely.',
      'SYNC_ISSUE_REVIEW',
    )
  }
  requireSettled(records)
  issueReviewed(records, input)
}

/** Issues what the user has reviewed: neither something else, nor something incomplete. */
export function issueReviewed(records: BusinessRecords, input: Reviewed): void {
  const { userId } = actor()
  const reviewed = review(records, text(input.id), userId)
  const current = input.reviewHash === reviewed.reviewHash
  if (input.reviewHash && !current) throw readinessRefusal(reviewed, 'INVOICE_REVIEW_CHANGED')
  if (!reviewed.canContinue) throw readinessRefusal(reviewed)
  issue(records, reviewed.documentId)
  if (input.suppressOptional === true) {
    if (input.acknowledgeOptional !== true || !current) throw refusal('Confirm the optional warning preference.')
    const warnings = (records.preferences.invoiceWarnings115 ??= { version: 1, users: {} })
    warnings.users[userId] = true
  }
}

/**
 * The document form as sent by somebody who may not see workers' hours: those stay as they are stored, whatever the form says.
 * They belong to lines by position, so the lines that carry them can't change either.
 */
export function withStoredHours(records: BusinessRecords, input: FormInput): FormInput {
  const stored = records.documents.find(document => document.id === input['id'])
  const { workerIds = [], staffWork = [], workLocation = '' } = stored ?? {}
  if (stored && staffWork.length && input['lines'] !== undefined) {
    const { vatRegistered } = stored.company ?? records.company
    const [typed, kept] = [input['lines'], stored.lines].map(lines => JSON.stringify(calculate(lines, 0, vatRegistered).lines))
    if (typed !== kept) {
      throw refusal('Permission denied: workers.manage is required to change rows linked to private worker hours.')
    }
  }
  return { ...input, ...structuredClone({ workerIds, staffWork, workLocation }) }
}
