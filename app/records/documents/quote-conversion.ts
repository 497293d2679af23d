import type { BusinessDocument, BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { digest } from '../digest.ts'

/** Digest of what a client accepts with a quotation: the amounts and what they stand for. */
export const acceptedTerms = ({ lines, discountType, discountValue, net, vat, total }: BusinessDocument) =>
  digest([lines.map(line => [line.quantity, line.price, line.vat, line.unit]), discountType, discountValue, net, vat, total])

/** What the client accepted, while the quotation still says it. */
export function acceptedVersion(quote: BusinessDocument): NonNullable<BusinessDocument['acceptedVersion']> {
  const accepted = quote.acceptedVersion
  if (quote.quoteState !== 'accepted' || !accepted) throw refusal('Accept the quote first.')
  if (accepted.revision !== (quote.revision ?? 0) || accepted.digest !== acceptedTerms(quote)) {
    throw refusal('The accepted version changed. Obtain a new acceptance before conversion.')
  }
  if (quote.clientId !== accepted.clientId) {
    throw refusal('The accepted quote client changed. Duplicate the quote for a different client.')
  }
  return accepted
}

/** Marks the invoice that was made from an accepted version. */
export function conversionKey(quote: BusinessDocument): string {
  const { number, revision } = acceptedVersion(quote)
  return `quote|${quote.id}|${number}|${revision}`
}

/** An invoice made from a quotation stays with what its client accepted, until one of the two is dropped openly. */
export function assertQuoteConversion(
  { documents }: Pick<BusinessRecords, 'documents'>,
  document: Pick<BusinessDocument, 'id' | 'kind' | 'clientId' | 'sourceQuoteId' | 'conversionKey'>,
): true {
  const quotes = documents.filter(other => other.kind === 'quote' && other.conversionId === document.id)
  if (!document.sourceQuoteId && quotes.length === 0) return true

  const [quote] = quotes
  if (!quote || quotes.length > 1 || quote.id !== document.sourceQuoteId) {
    throw refusal('The quote conversion link changed. Restore the original quote and invoice link before continuing.')
  }
  const accepted = acceptedVersion(quote)
  if (document.kind !== 'invoice' || document.clientId !== accepted.clientId) {
    throw refusal('An invoice converted from an accepted quote must keep the same client. Duplicate the quote for a different client.')
  }
  if (document.conversionKey !== conversionKey(quote)) {
    throw refusal('The quote conversion marker changed. Restore the original quote and invoice link before continuing.')
  }
  return true
}
