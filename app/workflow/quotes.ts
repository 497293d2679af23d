import { acceptedTerms, conversionKey, acceptedVersion } from '../records/documents/quote-conversion.ts'
import { repeatInput } from '../records/documents/drafts.ts'
import { id, oneOf } from '../records/helpers.ts'
import { now, today } from '../shared/business-date.ts'
import { isLive } from '../shared/finance.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessDocument, BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { QuoteLifecycle } from '../shared/summaries.ts'
import { findJob } from './jobs.ts'

export const QUOTE_STATES = ['draft', 'issued', 'sent', 'accepted', 'rejected'] as const

/** How an offer stands today. */
export function quoteState(quote: BusinessDocument, day = today()): QuoteLifecycle {
  const { conversionId, quoteState: stored, issued, expiryDate, sentAt, manualSentAt } = quote
  if (conversionId) return 'converted'
  if (stored === 'accepted' || stored === 'rejected') return stored
  if (!issued) return 'draft'
  if (expiryDate && expiryDate < day) return 'expired'
  return stored === 'sent' || sentAt || manualSentAt ? 'sent' : 'issued'
}

const find = ({ documents }: BusinessRecords, id: unknown) =>
  documents.find(document => document.id === id && document.kind === 'quote' && isLive(document))

/** How each offer stands, by its id. Once its invoice is gone for good, an accepted one can be billed anew. */
export function lifecycles({ documents }: Pick<BusinessRecords, 'documents'>, day = today()): Map<string, QuoteLifecycle> {
  const kept = new Set(documents.filter(({ purgedAt }) => !purgedAt).map(({ id }) => id))
  const state = (quote: BusinessDocument) => quoteState(kept.has(quote.conversionId ?? '') ? quote : { ...quote, conversionId: '' }, day)
  return new Map(documents.filter(({ kind }) => kind === 'quote').map(quote => [quote.id, state(quote)]))
}

/** Where the client said yes or no, or got the offer. It may come after the offer ran out. */
export function setQuoteState(records: BusinessRecords, input: Fields<'id' | 'state'>) {
  const quote = find(records, input.id)
  const state = oneOf(['sent', 'accepted', 'rejected'], input.state)
  if (!quote?.issued || quote.archived || !state) throw refusal('Choose an issued quote.')
  if (converted(records, quote)) throw refusal('This quote is already converted. Duplicate it for a new offer.')
  quote.quoteState = state
  // One flag tells of every document whether it went out, to its list and to the e-mail.
  if (state === 'sent' && !quote.sentAt) quote.manualSentAt ??= now().toISOString()
  if (state !== 'accepted') {
    delete quote.acceptedVersion
    return
  }
  quote.acceptedCount = (quote.acceptedCount ?? 0) + 1
  quote.acceptedVersion = {
    number: quote.acceptedCount,
    revision: quote.revision ?? 0,
    digest: acceptedTerms(quote),
    clientId: quote.clientId,
    at: now().toISOString(),
  }
}

/** The invoice that was made from a quotation. One that was deleted for good counts no more: the work can be billed anew. */
export const converted = ({ documents }: Pick<BusinessRecords, 'documents'>, { conversionId }: BusinessDocument) =>
  conversionId ? documents.find(document => document.id === conversionId && !document.purgedAt) : undefined

function accepted(records: BusinessRecords, id: unknown): BusinessDocument {
  const quote = find(records, id)
  if (!quote) throw refusal('Choose an issued quote.')
  acceptedVersion(quote)
  return quote
}

/** Makes the accepted work a job. */
export function jobFromQuote(records: BusinessRecords, input: Fields<'id'>) {
  const quote = accepted(records, input.id)
  if (findJob(records, quote.jobId)) return
  const title = quote.lines[0]?.description.slice(0, 200) ?? ''
  const client = records.clients.find(client => client.id === quote.clientId) ?? quote.client
  records.jobs.push({
    id: id(),
    name: title,
    title,
    clientId: quote.clientId,
    siteId: '',
    address: client.address,
    status: 'planned',
    plannedStart: '',
    dueDate: '',
    completedAt: '',
    quoteId: quote.id,
    notes: '',
    createdAt: now().toISOString(),
  })
  quote.jobId = records.jobs.at(-1)?.id ?? ''
  // Somebody may have begun the invoice of the whole sum before a deposit was thought of.
  const invoice = converted(records, quote)
  if (invoice && !invoice.issued) invoice.jobId ||= quote.jobId
}

/** Makes the one invoice of an accepted quotation. Asked again, it leaves that one as it is. */
export function convertQuote(records: BusinessRecords, input: Fields<'id'>) {
  const quote = accepted(records, input.id)
  const earlier = converted(records, quote)
  if (earlier?.deletedAt) {
    throw refusal('The invoice made from this quote is in Deleted. Restore it or delete it permanently first.')
  }
  if (earlier) return
  const invoice = repeatInput(records, quote, { convert: true })
  Object.assign(invoice, { sourceQuoteId: quote.id, conversionKey: conversionKey(quote), jobId: quote.jobId })
  quote.conversionId = invoice.id
  records.documents.push(invoice)
}

/** What a client accepted is never changed afterwards. */
export function assertNotAccepted({ documents }: BusinessRecords, { id }: Fields<'id'>) {
  const quote = documents.find(document => document.id === id && document.kind === 'quote')
  if (quote && (quote.quoteState === 'accepted' || quote.conversionId)) {
    throw refusal('Duplicate an accepted/converted quote before changing the offer. The accepted version stays preserved.')
  }
}
