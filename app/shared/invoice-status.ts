import { today } from './business-date.ts'
import * as finance from './finance.ts'
import type { BusinessDate, BusinessDocument, Pence } from './records.ts'

type Open = Pick<BusinessDocument, 'total' | 'payments' | 'archived' | 'deletedAt' | 'purgedAt'>

/** What is due on an invoice at the end of a day. Nothing is due on one that is cancelled or deleted. */
export const balance = (document: Open, date: BusinessDate = today()): Pence =>
  document.archived || document.deletedAt || document.purgedAt ? 0 : finance.balance(document, date)

type DocumentStatus = 'cancelled' | 'draft' | 'quote' | 'paid' | 'partial' | 'overdue-partial' | 'unpaid' | 'overdue'

/** How a document stands on a day. Time alone makes an invoice overdue: nothing is stored for it. */
export function status(document: Open & Pick<BusinessDocument, 'issued' | 'kind' | 'due'>, date: BusinessDate = today()): DocumentStatus {
  if (document.archived) return 'cancelled'
  if (!document.issued) return 'draft'
  if (document.kind === 'quote') return 'quote'
  if (balance(document, date) === 0) return 'paid'
  const late = document.due < date
  if (finance.received(document, date) > 0) return late ? 'overdue-partial' : 'partial'
  return late ? 'overdue' : 'unpaid'
}
