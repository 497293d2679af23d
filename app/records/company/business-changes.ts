import type { ActionName, FormInput } from '../../shared/operations/actions.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { append as audit } from '../activity/chain.ts'
import { appearance, chart, profitBasis, taxSettings } from './business-settings.ts'
import { setNextNumber } from '../documents/numbering.ts'
import { applying } from '../rules.ts'
import { markSent, undoSent } from '../documents/sent-flag.ts'

const change = applying({
  'chart-preferences': chart,
  numbering: setNextNumber,
  'profit-basis': profitBasis,
  appearance,
  'tax-settings': taxSettings,
  'mark-sent': markSent,
  'undo-sent': undoSent,
})

export function apply(records: BusinessRecords, action: ActionName, input: FormInput): boolean {
  const changed = change(records, action, input)
  if (changed) audit(records, `Saved ${action}`)
  return changed
}
