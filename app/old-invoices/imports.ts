// Old invoices that were taken over together, and the way back: as long as nothing was built on them, they leave as if they had never come.
import { append } from '../records/activity/chain.ts'
import { entriesOf } from '../records/activity/packed.ts'
import { digest } from '../records/digest.ts'
import { locked } from '../shared/closed-periods.ts'
import type { ImportHistory, ImportReview, ImportReviewRow } from '../shared/old-invoices.ts'
import type { AuditEntry, BusinessRecords, OldInvoice } from '../shared/records.ts'
import { codedRefusal } from '../shared/refusal.ts'
import { TYPED } from './register.ts'
import { immutable, invalid, remaining } from './stored.ts'

const PAGE = 25
const UNDONE = 'Undid an old invoice import'

type Listed = Pick<OldInvoice, 'id' | 'number'>
type Batch = AuditEntry & { records: Listed[] }

/** Newest first. */
const noted = (records: BusinessRecords, action: string) =>
  [...entriesOf(records.activity, action)].filter((entry): entry is Batch => Array.isArray(entry['records']))
const batches = (records: BusinessRecords) => noted(records, 'Imported old invoices')

const register = ({ historicalReceivables = [] }: BusinessRecords) => new Map(historicalReceivables.map(invoice => [invoice.id, invoice]))

/** Typed by hand, not taken over from a folder. Earlier versions didn't note that; but what comes from a folder has its original. */
const isTyped = ({ source, records }: Batch, kept: ReturnType<typeof register>) =>
  source === TYPED || (records.length === 1 && kept.get(records[0]?.id ?? '')?.original === null)

export function importHistory(records: BusinessRecords, asked: number): ImportHistory {
  const all = batches(records)
  const kept = register(records)
  const pages = Math.max(1, Math.ceil(all.length / PAGE))
  const page = Math.min(asked, pages - 1)
  return {
    page,
    pages,
    batches: all.slice(page * PAGE, (page + 1) * PAGE).map(batch => ({
      id: batch.entityId,
      at: batch.at,
      typed: isTyped(batch, kept),
      imported: batch.records.length,
      remaining: batch.records.filter(({ id }) => kept.has(id)).length,
      examples: batch.records.slice(0, 2).map(({ number }) => number),
    })),
  }
}

function isClosed(records: BusinessRecords, { issuedOn, startsOn, openingPence }: OldInvoice) {
  const owes = (openingPence ?? 0) > 0
  return (
    locked(records, issuedOn) ||
    (startsOn !== '' && locked(records, startsOn)) ||
    (owes && records.periodLocks.some(({ to }) => to >= startsOn))
  )
}

/** What would become of each invoice of a batch. Whoever undoes it proves with `proof` that they saw it so. */
function reviewBatch(
  records: BusinessRecords,
  batch: Batch,
  mayUndo: boolean,
  kept = register(records),
  undone = noted(records, UNDONE),
): ImportReview {
  const gone = new Set(undone.filter(({ entityId }) => entityId === batch.entityId).flatMap(entry => entry.records.map(({ id }) => id)))
  const statusOf = (id: string, invoice: OldInvoice | undefined): ImportReviewRow['status'] => {
    if (gone.has(id)) return 'undone'
    if (!invoice) return 'missing'
    if (invoice.payments.length > 0) return 'payments'
    if (isClosed(records, invoice)) return 'closed'
    return mayUndo ? 'eligible' : 'protected'
  }
  const rows = batch.records.map(({ id, number }): ImportReviewRow => {
    const invoice = kept.get(id)
    const startsOn = invoice && { startsOn: invoice.startsOn }
    return { id, number, status: statusOf(id, invoice), ...startsOn, outstandingPence: invoice ? remaining(invoice) : null }
  })
  const eligible = rows.filter(({ status }) => status === 'eligible')
  const proof = digest([batch.hash, rows, eligible.map(({ id }) => immutable(kept.get(id) as OldInvoice))])
  return {
    id: batch.entityId,
    at: batch.at,
    rows: rows.map(row => (row.status === 'eligible' ? { ...row, removeProof: digest(['single old invoice', proof, row.id]) } : row)),
    eligible: eligible.length,
    proof,
  }
}

export function reviewImport(records: BusinessRecords, batchId: unknown, mayUndo: boolean): ImportReview {
  const batch = batches(records).find(({ entityId }) => entityId === batchId)
  if (!batch) throw invalid('Choose an invoice import from this company.')
  return reviewBatch(records, batch, mayUndo)
}

/** What would become of everything that was ever taken over and is still there. What somebody has typed is taken back one by one. */
export function reviewAllImports(records: BusinessRecords, mayUndo: boolean) {
  const kept = register(records)
  const undone = noted(records, UNDONE)
  const plans = batches(records)
    .filter(batch => batch.records.some(({ id }) => kept.has(id)) && !isTyped(batch, kept))
    .map(batch => reviewBatch(records, batch, mayUndo, kept, undone))
  const eligible = plans.reduce((sum, plan) => sum + plan.eligible, 0)
  const all = plans.reduce((sum, { rows }) => sum + rows.filter(({ id }) => kept.has(id)).length, 0)
  return { plans, eligible, protected: all - eligible, proof: digest(plans.map(({ id, proof }) => [id, proof])) }
}

/**
 * Takes back what was reviewed, exactly as it was reviewed: one batch or all (`null`), or a single invoice of a batch. `released` are the
 * digests of the originals that went with them.
 */
export function undoImport(
  records: BusinessRecords,
  batchId: unknown,
  given: unknown,
  invoiceId?: unknown,
): { removed: number; released: string[] } {
  const all = batchId === null ? reviewAllImports(records, true) : undefined
  const plans = all?.plans ?? [reviewImport(records, batchId, true)]
  const isMeant = ({ id, status }: ImportReviewRow) => status === 'eligible' && (invoiceId === undefined || id === invoiceId)
  const chosen = plans.map(({ id, rows }) => ({ batch: id, rows: rows.filter(isMeant) })).filter(({ rows }) => rows.length > 0)
  const expected = invoiceId === undefined ? (all ?? plans[0])?.proof : chosen[0]?.rows[0]?.removeProof
  if (chosen.length === 0 || given !== expected) throw codedRefusal('HISTORICAL_IMPORT_CHANGED')

  const removed = new Set(chosen.flatMap(({ rows }) => rows.map(({ id }) => id)))
  const { left = [], gone = [] } = Object.groupBy(records.historicalReceivables ?? [], ({ id }) => (removed.has(id) ? 'gone' : 'left'))
  if (left.length > 0) records.historicalReceivables = left
  else {
    delete records.historicalReceivables
    records.version = 1
  }
  for (const { batch, rows } of chosen) {
    append(records, UNDONE, {
      entityType: 'old-invoice-import-undo',
      entityId: batch,
      records: rows.map(({ id, number }) => ({ id, number })),
      source: 'invoice-import',
    })
  }
  return { removed: removed.size, released: gone.flatMap(({ original }) => (original ? [original.sha256] : [])) }
}
