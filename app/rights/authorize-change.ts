import { fields } from '../records/helpers.ts'
import { assert } from '../records/users/users.ts'
import { actionRule, isAction } from '../shared/operations/index.ts'
import type { BusinessRecords, User } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'

/** Throws unless the user may make this change of the records. */
export function authorizeChange(records: BusinessRecords | undefined, user: User | undefined, action: unknown, sent: unknown): void {
  if (typeof action !== 'string' || !isAction(action)) throw refusal('Permission denied: unknown action.')
  const input = fields(sent)
  if (action === 'contact-delete' && input['kind'] !== 'workers') {
    throw refusal('Use Clients > Delete to review linked records and confirm deletion as Owner/Admin.')
  }
  if (INVOICE_FORMS.has(action) && (isFilled(input['workerIds']) || isFilled(input['staffWork']))) assert(user, 'workers.manage')
  const changesDraft = action === 'document' && records?.documents.some(document => document.id === input['id'])
  assert(user, ...(changesDraft ? ['invoices.edit' as const] : [actionRule(action).right].flat()))
}

const INVOICE_FORMS: ReadonlySet<string> = new Set(['document', 'financial-edit', 'correct-document'])

const isFilled = (list: unknown) => (Array.isArray(list) ? list.length > 0 : Boolean(list))
