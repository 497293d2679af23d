import { actor } from '../../request.ts'
import { now } from '../../shared/business-date.ts'
import type { BusinessDate, BusinessDocument, BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { append } from '../activity/chain.ts'
import { locked } from '../../shared/closed-periods.ts'
import { lastingDigest } from '../lasting.ts'
import { assertNotDeleted } from './drafts.ts'
import { prepare, readinessRefusal, review } from './readiness.ts'
import { clientSeries, firstFree, invoiceSeries, LAST_NUMBER, quoteSeries, type Series, written } from './numbering.ts'
import { assertQuoteConversion } from './quote-conversion.ts'
import { assertWorkOriginsAvailable } from '../work/origins.ts'
import { followInvoice } from '../work/time-revisions.ts'

/** Gives a draft its number and fixes it: from here on its snapshot never changes, whatever happens to the document around it. */
export function issue(records: BusinessRecords, id: string): BusinessDocument {
  const document = records.documents.find(document => document.id === id)
  if (!document) throw refusal('Document not found.')
  assertNotDeleted(document)
  if (document.issued) throw refusal('This document has already been issued.')
  assertQuoteConversion(records, document)
  assertInvoicePeriodsOpen(records, document)
  assertWorkOriginsAvailable(records, document)
  const { refreshed, assessment } = prepare(records, document)
  if (!assessment.canContinue) throw readinessRefusal(review(records, id, actor().userId))
  const series = seriesOf(records, document)
  const sequence = firstFree(records, series)
  if (sequence > LAST_NUMBER) throw refusal('This document series has reached its maximum number.')

  document.company = refreshed.company
  document.client = refreshed.client
  document.number = written(series, sequence)
  series.next = sequence + 1
  if (document.kind === 'quote') {
    document.quoteState = 'issued'
    document.expiryDate ||= document.due
  }
  document.issued = true
  if (document.kind === 'invoice') {
    // These tell the customer document how invoices look by now; without them it prints as it did when they were issued.
    document.supplyCaptionVersion = 1
    document.showSupplyDate = document.showSupplyDate === true
    if (document.company.vatRegistered) document.printVatTotal = true
    if (document.workPhoto) document.printWorkPhoto = false
  }
  followInvoice(records, document, document.number)
  document.issuedAt = now().toISOString()
  document.issuedSnapshot = structuredClone(document)
  document.issuedSnapshotHash = lastingDigest(document.issuedSnapshot)
  append(records, `Issued ${document.number}`)
  return document
}

function seriesOf({ company, clients }: BusinessRecords, { kind, separateSeries, clientId }: BusinessDocument): Series {
  if (kind === 'quote') return quoteSeries(company)
  const own = separateSeries ? clientSeries(clients.find(client => client.id === clientId)) : undefined
  return own ?? invoiceSeries(company)
}

/** Refuses where an invoice, or what is about to be posted on it, belongs to a closed period. */
export function assertInvoicePeriodsOpen(records: BusinessRecords, document: BusinessDocument, posting?: BusinessDate): void {
  if (document.kind !== 'invoice') return
  const closed = (date: BusinessDate | undefined) => Boolean(date && locked(records, date))
  if ([document.date, document.supply, posting].some(closed)) {
    throw refusal('Invoice document, tax or posting period is closed. Reopen it with a reason first.')
  }
  if (document.staffWork?.some(work => closed(work.date))) {
    throw refusal('Invoice worker work period is closed. Reopen it with a reason first.')
  }
}
