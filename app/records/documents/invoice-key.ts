import { isIssuedInvoice } from '../../shared/finance.ts'
import type { BusinessDocument } from '../../shared/records.ts'

/** What makes two invoices the same one: the client and the number, however its letters and digits are written. */
export const invoiceKey = ({ clientId, number }: { clientId: string; number: string }) =>
  JSON.stringify([clientId, number.normalize('NFKC').toUpperCase()])

/** The invoices issued here, by their key. */
export function issuedInvoiceKeys(documents: readonly BusinessDocument[]): Map<string, string> {
  const keys = new Map<string, string>()
  for (const document of documents) {
    const { id, creditNote, clientId, number } = document
    if (isIssuedInvoice(document) && !creditNote && number) keys.set(invoiceKey({ clientId, number }), id)
  }
  return keys
}
