import { hasUnknownBalances } from '../old-invoices/stored.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { codedRefusal } from '../shared/refusal.ts'
import type { Reply } from './account.ts'

/** Refuses where the service, by what it has said to `context`, doesn't keep old invoices as these records have them. */
export function requireOldInvoices(records: BusinessRecords, context: Reply): void {
  if (records.version !== 2) return
  if (context['historicalReceivables'] !== true) throw codedRefusal('HISTORICAL_SYNC_UPDATE_REQUIRED')
  if (hasUnknownBalances(records) && context['historicalUnknownBalances'] !== true) throw codedRefusal('HISTORICAL_SYNC_UNKNOWN_BALANCE')
}
