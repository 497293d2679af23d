import type { BusinessDate, BusinessDocument } from '../../shared/records.ts'
import { date as isDate, today } from '../helpers.ts'

const INSTANT = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d{1,3})?(?:Z|[+-]\d\d:\d\d)$/

/**
 * The due date that an invoice had at the end of a day, or nothing where its history can't tell. Each revision keeps the
 * document as it was right before the change: so the first change after that day says what held until then.
 */
export function dueAtPeriodEnd(document: BusinessDocument, end: BusinessDate): BusinessDate | undefined {
  const { revisions = [], revision, correctedAt, archived, due } = document
  if (revisions.length === 0 && (revision || correctedAt)) return undefined
  // A cancellation keeps the version before it, too, but doesn't count as a correction.
  const complete = revision === revisions.length || (archived && revision === revisions.length - 1)
  if (revisions.length > 0 && revision && !complete) return undefined
  const changes = revisions.map(({ at, document }) => ({ time: INSTANT.test(at) ? Date.parse(at) : Number.NaN, due: document.due }))
  if (!changes.every(change => !Number.isNaN(change.time) && isDate(change.due))) return undefined
  const [next] = changes.filter(change => today(change.time) > end).toSorted((a, b) => a.time - b.time)
  const inForce = next ? next.due : due
  return isDate(inForce) ? inForce : undefined
}
