import { applying, type Check } from '../records/rules.ts'
import type { BusinessRecords } from '../shared/records.ts'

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

export const validate: Check = () => {}

export const apply = applying({})
