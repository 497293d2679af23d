import { fields } from '../records/helpers.ts'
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
  /** Several at once are recorded all or none. */
  'bank-confirm'(records, input) {
    const { payments } = input
    for (const payment of Array.isArray(payments) ? payments : [input]) confirm(records, fields(payment))
  },
  'bank-undo': undo,
})
