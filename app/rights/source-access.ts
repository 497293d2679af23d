import { fields } from '../records/helpers.ts'
import { assert, can, isOwnerOrAdmin } from '../records/users/users.ts'
import type { BusinessRecords, SourceDocument, User } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'

/** Whether a user may read, or store and change, originals of a kind. A statement shows the whole bank account. */
export const allowed = (user: User | undefined, kind: unknown, write = false): boolean =>
  can(user, kind === 'statement' ? 'bank.import' : write ? 'expenses.manage' : 'expenses.view')

/** A stored original, for somebody who may read it, or change it. */
export function get(records: BusinessRecords | undefined, id: unknown, user: User | undefined, write = false): SourceDocument {
  const found = records?.sourceDocuments?.find(document => document.id === id)
  if (!found) throw refusal('Document not found.')
  if (!allowed(user, found.kind, write)) throw refusal('Permission denied: document access.')
  return found
}

/** Throws unless the signed-in user may run this operation on originals. */
export function authorizeSource(records: BusinessRecords | undefined, user: User, operation: string, sent: unknown): void {
  const input = fields(sent)
  switch (operation) {
    case 'source-upload':
    case 'source-receipt-save':
      if (!allowed(user, operation === 'source-upload' ? input['kind'] : 'receipt', true)) {
        throw refusal('Permission denied: document upload.')
      }
      return
    case 'source-content':
    case 'source-page-image':
    case 'source-original-export':
      get(records, input['id'] ?? sent, user)
      return
    case 'source-details-save':
      get(records, input['id'], user, true)
      return
    case 'source-operation-review':
    case 'source-operation-confirm':
      get(records, input['sourceDocumentId'], user, true)
      return
    case 'source-pack-export':
    case 'source-images-pdf':
      assert(user, 'accountant.export')
      if (!isOwnerOrAdmin(user)) throw refusal('Only Owner/Admin may export document collections.')
      return
    default:
      throw refusal('Permission denied: unknown document operation.')
  }
}
