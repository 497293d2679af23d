import type { Metadata, NumberingMarks } from '../../shared/installation.ts'
import type { BusinessRecords } from '../../shared/records.ts'

// Records restored from an older copy know nothing of the numbers given out since. So the installation remembers them
// outside the vault: working copies are raised to its marks before anything is numbered, and saves move the marks on.

/** The marks of a business. Those of an installation's first one stand at the top of the metadata. */
export function counters(metadata: Metadata, businessId = metadata.activeBusinessId): NumberingMarks {
  const marks: Partial<NumberingMarks> = businessId === 'legacy' ? metadata : ((metadata.businessCounters ??= {})[businessId] ??= start())
  marks.maxInvoice ||= 1
  marks.maxQuote ||= 1
  marks.seriesCounters ??= {}
  return marks as NumberingMarks
}

const start = (): NumberingMarks => ({ maxInvoice: 1, maxQuote: 1, seriesCounters: {} })

/** Lets a copy of the records go on behind the highest numbers that this installation has used. */
export function raiseCounters({ company, clients }: Pick<BusinessRecords, 'company' | 'clients'>, marks: NumberingMarks): void {
  company.nextInvoice = Math.max(company.nextInvoice, marks.maxInvoice)
  company.nextQuote = Math.max(company.nextQuote, marks.maxQuote)
  for (const client of clients) {
    if (client.series) client.nextInvoice = Math.max(client.nextInvoice || 1, marks.seriesCounters[client.series] ?? 1)
  }
}

/** Remembers the counters of records that are safely saved. A mark never goes back. */
export function advanceMarks(marks: NumberingMarks, { company, clients }: Pick<BusinessRecords, 'company' | 'clients'>): void {
  for (const { series, nextInvoice } of clients) {
    if (series) marks.seriesCounters[series] = Math.max(nextInvoice || 1, marks.seriesCounters[series] ?? 1)
  }
  marks.maxInvoice = Math.max(company.nextInvoice, marks.maxInvoice)
  marks.maxQuote = Math.max(company.nextQuote, marks.maxQuote)
}
