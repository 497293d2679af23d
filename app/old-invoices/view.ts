import { entriesOf } from '../records/activity/packed.ts'
import { invoiceKey, issuedInvoiceKeys } from '../records/documents/invoice-key.ts'
import { today } from '../records/helpers.ts'
import type { BusinessRecords } from '../shared/records.ts'
import type { OldInvoiceView } from '../shared/state.ts'
import { markUnpaidStatus } from './register.ts'
import { originalMetadata, remaining } from './stored.ts'

/** The register as screens get it. */
export function screenRows(records: BusinessRecords): OldInvoiceView[] {
  const { historicalReceivables = [], clients, documents, activity } = records
  const day = today()
  const issued = issuedInvoiceKeys(documents)
  const names = new Map(clients.map(({ id, name }) => [id, name]))
  const saved = new Map(entriesOf(activity, 'Saved old invoice').map(entry => [entry.entityId, entry]))
  return historicalReceivables.map(invoice => {
    const entry = saved.get(invoice.id)
    return {
      ...invoice,
      original: originalMetadata(invoice.original),
      customerName: names.get(invoice.clientId) ?? '',
      outstandingPence: remaining(invoice),
      savedAt: entry?.at ?? '',
      vatNotStated: (entry?.['after'] as { vatNotStated?: boolean } | undefined)?.vatNotStated === true,
      markUnpaidStatus: markUnpaidStatus(records, invoice, day, issued),
      paymentIssuedInvoiceId: issued.get(invoiceKey(invoice)) ?? null,
    }
  })
}
