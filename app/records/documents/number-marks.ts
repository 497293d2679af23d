import type { Metadata, NumberingMarks } from '../../shared/installation.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { goesOnFrom, logEnd } from '../activity/newest.ts'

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

/**
 * Those of the open business, and of others that are the same company: one that registers for VAT goes on in a new business, and still may
 * send an invoice from the old one. To its clients both are one.
 */
export function companyCounters(metadata: Metadata): NumberingMarks[] {
  const { profiles, activeBusinessId } = metadata
  const company = profiles.find(({ id }) => id === activeBusinessId)?.company
  const others = company ? profiles.filter(profile => profile.company === company && profile.id !== activeBusinessId) : []
  return [counters(metadata), ...others.map(({ id }) => counters(metadata, id))]
}

const start = (): NumberingMarks => ({ maxInvoice: 1, maxQuote: 1, seriesCounters: {} })

/**
 * Lets a copy of the records go on behind the highest numbers that this installation has used. Those of a cloud company are given out by
 * the service: what came from there stays as it is.
 */
export function raiseCounters(records: Pick<BusinessRecords, 'company' | 'clients' | 'cloud114'>, marks: NumberingMarks): void {
  const { company, clients } = records
  if (records.cloud114) return
  company.nextInvoice = Math.max(company.nextInvoice, marks.maxInvoice)
  company.nextQuote = Math.max(company.nextQuote, marks.maxQuote)
  for (const client of clients) {
    if (client.series) client.nextInvoice = Math.max(client.nextInvoice || 1, marks.seriesCounters[client.series] ?? 1)
  }
}

/**
 * Remembers the counters of records that are safely saved, and how new they are. A mark never goes back. `before`: the open records that
 * they follow, where these are as new as any.
 */
export function advanceMarks(
  marks: NumberingMarks,
  records: Pick<BusinessRecords, 'company' | 'clients' | 'activity'>,
  before: Pick<BusinessRecords, 'activity'> = records,
): void {
  const { company, clients } = records
  for (const { series, nextInvoice } of clients) {
    if (series) marks.seriesCounters[series] = Math.max(nextInvoice || 1, marks.seriesCounters[series] ?? 1)
  }
  marks.maxInvoice = Math.max(company.nextInvoice, marks.maxInvoice)
  marks.maxQuote = Math.max(company.nextQuote, marks.maxQuote)
  const newest = logEnd(records)
  if (newest && !isOlder(before, marks)) marks.newest = newest
}

/** Whether these records lack something that was saved or opened here: they are an older copy, or went another way since. */
export const isOlder = (records: Pick<BusinessRecords, 'activity'>, { newest }: NumberingMarks): boolean => !goesOnFrom(records, newest)

/** Somebody has decided to go on with these records, though they are older. */
export function acceptOlder(marks: NumberingMarks, records: Pick<BusinessRecords, 'activity'>): void {
  const newest = logEnd(records)
  if (newest) marks.newest = newest
  else delete marks.newest
}
