// Changes of the working year as they are saved, for tests.
import { rules } from '../main/record-modules.ts'
import { workingCopy } from '../records/copy.ts'
import type { ActionName, FormInput } from '../shared/operations/actions.ts'
import type { BusinessRecords } from '../shared/records.ts'

/** The records after a change, checked as every save checks them. A refusal leaves the given ones alone. */
export function changed(records: BusinessRecords, action: ActionName, input: FormInput): BusinessRecords {
  const next = workingCopy(records)
  if (!rules.apply(next, action, input)) throw new Error(`Nobody takes "${action}".`)
  rules.migrate(next)
  rules.validateDatabase(next)
  rules.validate(next)
  return next
}
