import { now } from '../../shared/business-date.ts'
import { locked } from '../../shared/closed-periods.ts'
import { workAmount } from '../../shared/money-math.ts'
import type { BusinessDocument, BusinessRecords, TimeEntry } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { canonical } from './work.ts'

export const MOST = 100

/** How often an entry was corrected. */
export const revisionOf = ({ correctionVersion, revision = 0 }: TimeEntry) => (correctionVersion === 1 ? revision : 0)

/** An entry with other values. What stood there before stays in its history, with the reason. */
export function revised(
  entry: TimeEntry,
  change: Pick<TimeEntry, 'date' | 'hours' | 'rate' | 'jobId'> & { notes?: string },
  reason: string,
): TimeEntry {
  const done = revisionOf(entry)
  if (done >= MOST) throw refusal('Maximum 100 time corrections. Keep the recorded history for review.')
  const { revisions = [], ...before } = entry
  const at = now().toISOString()
  return {
    ...entry,
    ...change,
    amount: workAmount(change.hours, change.rate),
    correctionVersion: 1,
    revision: done + 1,
    reason,
    correctedAt: at,
    revisions: [...revisions, { revision: done + 1, at, reason, before }],
  }
}

/**
 * Hours that somebody changed on their invoice hold: the entry that they were recorded with follows. Otherwise the two would disagree, the
 * work would count nowhere, and the worker would be paid too little.
 */
export function followInvoice(records: BusinessRecords, { id, staffWork }: BusinessDocument, reason: string): void {
  if (!staffWork?.length || records.timesheets.length === 0) return
  const entries = new Map(records.timesheets.map(entry => [entry.id, entry]))
  for (const { invoiceId, excludedFromTotals, sourceRefs, date, hours, rate, jobId } of canonical(records).rows) {
    if (invoiceId !== id || !excludedFromTotals) continue
    for (const { source, sourceId } of sourceRefs) {
      const entry = source === 'timesheet' ? entries.get(sourceId) : undefined
      if (!entry || entry.legacyAmountNeedsReview) continue
      if (locked(records, entry.date)) throw refusal('The original or proposed work period is closed. Reopen it with a reason first.')
      Object.assign(entry, revised(entry, { date, hours, rate, jobId }, reason))
    }
  }
}
