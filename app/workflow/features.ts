import { startVat } from '../records/company/company-changes.ts'
import { ticked } from '../records/helpers.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessRecords, Features } from '../shared/records.ts'

const SWITCHES = ['workers', 'jobs', 'quotes', 'supplierCredit', 'advanced'] as const satisfies readonly (keyof Features)[]

/** Which parts of the program a business uses. A VAT status that may not change any more is refused by the save. */
export function saveFeatures(records: BusinessRecords, input: Fields<keyof Features | 'vatRegistered'>) {
  const { preferences, company } = records
  preferences.features = Object.fromEntries(SWITCHES.map(name => [name, ticked(input[name])])) as unknown as Features
  preferences.featuresConfigured = true
  if (input.vatRegistered === undefined) return
  const { vatRegistered } = company
  company.vatRegistered = ticked(input.vatRegistered)
  if (!vatRegistered) startVat(records)
}
