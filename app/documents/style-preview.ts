import { clientInput } from '../records/clients/client-input.ts'
import { companyInput } from '../records/company/company-input.ts'
import { docInput } from '../records/documents/drafts.ts'
import { today } from '../shared/business-date.ts'
import type { FormInput } from '../shared/operations/actions.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { invoiceHTML } from './customer-document.ts'

/** An example invoice as it would look with the settings that somebody is trying out. Nothing is saved. */
export function stylePreview(records: BusinessRecords, input: FormInput): string {
  const { vatRegistered } = records.company
  const company = companyInput({ ...records.company, ...input, vatRegistered }, records.company)
  const client = clientInput({ name: 'Example customer', address: 'Example address' })
  const day = today()
  const line = { description: 'Example service', quantity: 2, unit: 'hours', price: 25, vat: vatRegistered ? 20 : 0 }
  const draft = docInput(
    { ...records, company, clients: [client] },
    { clientId: client.id, date: day, due: day, supply: day, lines: [line] },
  )
  return invoiceHTML(draft)
}
