import { add, today, valid } from './business-date.ts'
import { isIssuedInvoice } from './finance.ts'
import { balance } from './invoice-status.ts'
import type { BusinessDate, BusinessDocument, Email, EmailMessage } from './records.ts'

/** Asked for, on its way or with the client. A refused or cancelled one can be suggested again. */
const counts = ({ kind, status }: EmailMessage) => kind === 'reminder' && status !== 'failed' && status !== 'cancelled'

type Reminded = Pick<Email, 'messages' | 'reminders'>

/** Whether an invoice can be reminded of at all. */
export const isOwed = (document: BusinessDocument, day: BusinessDate = today()): boolean =>
  isIssuedInvoice(document) && !document.creditNote && balance(document, day) > 0

/**
 * Tells of each invoice which reminder is due on a day: the days after its due date (before it, below 0). Of several that
 * have come only the last one counts, and none once a later one was asked for.
 */
export function dueReminders({ messages, reminders: { enabled, offsets, disabledClients } }: Reminded, day: BusinessDate = today()) {
  const latest = new Map<string, number>()
  for (const message of messages.filter(counts)) {
    latest.set(message.documentId, Math.max(latest.get(message.documentId) ?? -Infinity, message.offset ?? -Infinity))
  }
  return (document: BusinessDocument): number | undefined => {
    if (!enabled || disabledClients.includes(document.clientId) || !isOwed(document, day) || !valid(document.due)) return undefined
    // Counted from today: an invoice that is due on the last day of the calendar, since nobody waits for it, has no day after that.
    const reached = Math.max(...offsets.filter(offset => document.due <= add(day, -offset)))
    return reached > (latest.get(document.id) ?? -Infinity) ? reached : undefined
  }
}
