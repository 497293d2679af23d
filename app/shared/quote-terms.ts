import type { BusinessDocument, Pence } from './records.ts'
import type { TypedFigures } from './document-totals.ts'
import { isIssuedInvoice } from './finance.ts'

/** What is being charged: a document, or one that is still being typed. */
export interface Terms extends TypedFigures {
  lines: readonly { quantity?: unknown; price?: unknown; vat?: unknown; unit?: unknown }[]
}

const asNumbers = ({ lines, discountType, discountValue }: Terms) =>
  JSON.stringify([
    lines.map(({ quantity, price, vat, unit }) => [Number(quantity), Number(price), Number(vat), unit]),
    discountType,
    Number(discountValue),
  ])

/** Whether an invoice charges something else than the quotation that it was made from. Totals that can't be calculated don't count. */
export function differsFromQuote(
  invoice: Terms,
  quote: Pick<BusinessDocument, 'lines' | 'discountType' | 'discountValue' | 'net' | 'vat' | 'total'>,
  totals: { net: Pence | null; vat: Pence | null; total: Pence | null },
): boolean {
  const others = (['net', 'vat', 'total'] as const).some(name => totals[name] !== null && totals[name] !== quote[name])
  return others || asNumbers(invoice) !== asNumbers(quote)
}

/**
 * What was invoiced already on the job of an accepted quotation, such as a deposit. The invoice that is made of the quotation
 * asks for the whole sum all the same. Extras that were quoted by themselves are no part of it.
 */
export function invoicedBefore<Document extends BusinessDocument>(
  documents: readonly Document[],
  invoice: Pick<BusinessDocument, 'id' | 'sourceQuoteId'>,
): Document[] {
  const quote = documents.find(({ id }) => id === invoice.sourceQuoteId)
  if (!quote?.jobId) return []
  return documents.filter(
    other => isIssuedInvoice(other) && !other.archived && other.jobId === quote.jobId && !other.sourceQuoteId && other.id !== invoice.id,
  )
}
