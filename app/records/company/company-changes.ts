import type { Fields, FormInput } from '../../shared/operations/actions.ts'
import type { BusinessRecords, Company } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { companyInput } from './company-input.ts'
import { PLAIN_COLOR } from '../documents/color.ts'
import { date } from '../helpers.ts'
import { followBankText } from '../payments/options.ts'
import { applying } from '../rules.ts'

export const apply = applying({
  company,
  'company-fy': financialYear,
  'document-style': (records, input) => setStyle(records, input),
  'document-style-reset': resetStyle,
})

function company(records: BusinessRecords, input: FormInput) {
  const { bank, vatRegistered } = records.company
  records.company = companyInput(input, records.company)
  if (!vatRegistered) startVat(records)
  records.tax.businessType = records.company.businessType ?? 'limited'
  followBankText(records.company, bank)
}

/** Until then the rate of a saved service had no meaning, and mostly is 0. Kept, its invoices would lack VAT that is owed all the same. */
export function startVat({ company, services }: BusinessRecords): void {
  if (company.vatRegistered) for (const service of services) service.vat ||= 20
}

function financialYear({ company }: BusinessRecords, { from }: Fields<'from'>) {
  if (!date(from)) throw refusal('Choose a valid financial-year start date.')
  company.financialYearStart = from
}

const PLAIN = {
  documentStyle: 'classic',
  logoPosition: 'left',
  logoWidth: 130,
  documentDensity: 'comfortable',
  color: PLAIN_COLOR,
} as const

/** Changes how customer documents look, and keeps the look before it for "undo". */
function setStyle(records: BusinessRecords, style: Fields<keyof Company>) {
  const { company, preferences } = records
  const { documentStyle, logoPosition, logoWidth, documentDensity, color } = { ...PLAIN, ...company }
  preferences.previousDocumentStyle = { documentStyle, logoPosition, logoWidth, documentDensity, color }
  records.company = companyInput({ ...company, ...style, vatRegistered: company.vatRegistered }, company)
}

function resetStyle(records: BusinessRecords, { confirm, undo }: Fields<'confirm' | 'undo'>) {
  if (confirm !== true) throw refusal('Confirm document appearance reset.')
  setStyle(records, (undo === true && records.preferences.previousDocumentStyle) || PLAIN)
}
