// A small business in memory, for tests of the record rules. Its day is 15 October 2026.

import { setClock } from '../shared/business-date.ts'
import { type DocumentInput, docInput } from '../records/documents/drafts.ts'
import { workingCopy } from '../records/copy.ts'
import type { ActionName, FormInput } from '../shared/operations/actions.ts'
import type { BusinessDocument, BusinessRecords, Company } from '../shared/records.ts'
import { rules } from './record-modules.ts'

/** Sets the clock; a day alone means its noon. */
export const setDay = (day: string) => setClock(() => Date.parse(day.includes('T') ? day : `${day}T12:00:00Z`))

/** A limited company with everything that an invoice needs, and its client `acme`. */
export function business(company: Partial<Company> = {}): BusinessRecords {
  setDay('2026-10-15')
  const records = rules.initial()
  Object.assign(records.company, { name: 'Hill Plumbing Ltd', address: '1 Hill Street, Leeds' }, company)
  const client = { id: 'acme', name: 'Acme Ltd', address: '2 Dale Road, York', email: '', phone: '' }
  records.clients.push(client as BusinessRecords['clients'][number])
  return rules.migrate(records)
}

/** Adds a draft invoice over £100 for that client. */
export function draft(records: BusinessRecords, more: DocumentInput = {}): BusinessDocument {
  const document = docInput(records, {
    clientId: 'acme',
    date: '2026-10-01',
    due: '2026-10-31',
    supply: '2026-10-01',
    lines: [{ description: 'Work', quantity: 1, price: 100, vat: 20 }],
    ...more,
  })
  records.documents.push(document)
  return document
}

/** The records after a change, checked as every save checks them. A refusal leaves the given ones alone. */
export function changed(records: BusinessRecords, action: ActionName, input: FormInput): BusinessRecords {
  const next = workingCopy(records)
  if (!rules.apply(next, action, input)) throw new Error(`Nobody takes "${action}".`)
  rules.migrate(next)
  rules.validateDatabase(next)
  rules.validate(next)
  return next
}

/** The last record of a list, which a test has just added; there must be one. */
export function last<T>(list: readonly T[]): T {
  const record = list.at(-1)
  if (record === undefined) throw new Error('The list is empty.')
  return record
}
