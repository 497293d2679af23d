import { append as audit } from '../records/activity/chain.ts'
import { text } from '../records/helpers.ts'
import { isList, isText } from '../records/values.ts'
import { acknowledge, find, LONGEST_KEY, MOST_KEYS, type PayrollCostPair } from '../shared/cost-review.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessRecords, Expense } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'

/** Notes that an expense and a worker payment are two separate costs, though they look like one. */
export function confirm(records: BusinessRecords, input: Fields<'key' | 'confirm' | 'reason'>): PayrollCostPair {
  const reason = text(input.reason, 1000)
  if (input.confirm !== true || !reason) throw refusal('Confirm the separate cost and record a reason.')
  const pair = find(records).pairs.find(({ key }) => key === input.key)
  if (!pair) throw refusal('Cost records changed. Review the current possible duplicate again.')
  acknowledge(records.expenses.find(({ id }) => id === pair.expenseId) as Expense, [pair.key])
  audit(records, 'Reviewed separate payroll expense', { entityType: 'expense', entityId: pair.expenseId, reason })
  return pair
}

export function validate({ expenses, workerPayments }: Pick<BusinessRecords, 'expenses' | 'workerPayments'>): true {
  const sound = ({ separatePayrollCosts: keys = [] }: { separatePayrollCosts?: string[] }) =>
    isList(keys, MOST_KEYS) && keys.every(key => isText(key, LONGEST_KEY))
  if (![...expenses, ...workerPayments].every(sound)) throw refusal('Invalid payroll cost review metadata.')
  return true
}
