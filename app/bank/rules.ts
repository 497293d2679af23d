import { applying } from '../records/rules.ts'
import type { BusinessRecords } from '../shared/records.ts'
import * as changes from './changes.ts'
import { confirm, undo } from './reconcile.ts'

export function initialize(records: BusinessRecords) {
  records.bankAccounts ??= []
  records.bankSessions ??= []
  records.bankTransactions ??= []
  records.bankActions ??= []
  records.bankRules ??= []
  records.bankIncome ??= []
  records.bankCredits ??= []
  records.bankClassifications ??= []
  records.bankVersion ??= 1
  records.bankPermissions ??= { auditRoles: ['Owner', 'Admin', 'Accountant'], localActor: 'local-owner', multiUser: false }
  records.preferences.sections ??= { easy: {}, advanced: {} }
  return records
}

export { validate } from './validate.ts'

export const apply = applying({
  'bank-account': changes.saveAccount,
  'bank-rule': changes.saveRule,
  'bank-correct-row': changes.correctRow,
  'bank-duplicate': changes.markDuplicate,
  'bank-reject-match': changes.rejectMatch,
  'bank-enable-outgoing': changes.enableOutgoing,
  'bank-confirm': confirm,
  'bank-undo': undo,
})
