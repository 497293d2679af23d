import { append as audit } from '../records/activity/chain.ts'
import { type Apply, applying, type Check } from '../records/rules.ts'
import { deleteLeave, reversePayment, saveHours, saveLeave, savePayment, saveWorker } from './changes.ts'
import * as rates from './rates.ts'
import * as staffAssets from './staff-assets.ts'
import * as timesheetCorrections from './timesheet-corrections.ts'

export const ratePlans: Check = rates.validate

/** Photos and documents of workers. */
export const files: Check = ({ workers }) => workers.every(staffAssets.validate)

/** Corrected hours. */
export const corrections: Check = timesheetCorrections.validate

const changeRates = applying({ 'rates-bulk': rates.raiseNow, 'rates-plan': rates.planRise, 'rates-enabled': rates.switchPlan })

const record = applying({
  worker: saveWorker,
  timesheet: saveHours,
  'timesheet-link': timesheetCorrections.linkHours,
  'timesheet-delete': timesheetCorrections.deleteHours,
  'worker-payment': savePayment,
  'worker-payment-reverse': reversePayment,
  leave: saveLeave,
  'leave-delete': deleteLeave,
})

export const apply: Apply = (records, action, input) => {
  if (changeRates(records, action, input)) return true
  const recorded = record(records, action, input)
  if (recorded) audit(records, `Saved ${action}`)
  return recorded
}
