import type { BusinessDate, BusinessRecords } from '../shared/records.ts'
import type { ActionCentre } from '../shared/summaries.ts'
import { taxEstimate } from './estimate.ts'

/** The home page's tax figure: of the period that somebody estimated last. */
export function homeEstimate(records: BusinessRecords): Pick<ActionCentre, 'taxEstimate'> {
  const { taxPreview } = records.preferences
  if (!taxPreview) return {}
  const { from, to }: { from: BusinessDate; to: BusinessDate } = taxPreview
  try {
    const { incomeOrCorporationTax, class4 } = taxEstimate(records, taxPreview)
    return { taxEstimate: { amount: incomeOrCorporationTax + class4, from, to } }
  } catch (error) {
    return { taxEstimate: { error: (error as Error).message } }
  }
}
