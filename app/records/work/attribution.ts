import type { AttributionAdjustment, BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { date } from '../helpers.ts'
import { isList, isMissing, isNew, isText, type Unchecked } from '../values.ts'
import type { Shares } from './revenue-shares.ts'

const isShares = (value: unknown): value is Shares => {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return false
  const shares = Object.entries(value)
  return shares.length <= 1000 && shares.every(([worker, amount]) => worker && worker.length <= 120 && Number.isSafeInteger(amount))
}

const sum = (shares: Shares) => Object.values(shares).reduce((total, amount) => total + amount, 0)

/** Whether every worker has the same in both; who is missing has nothing. */
export const sameShares = (first: Shares, second: Shares): boolean =>
  Object.keys({ ...first, ...second }).every(worker => (first[worker] ?? 0) === (second[worker] ?? 0))

/** Corrections may move an invoice's revenue from one worker to another; none of it may appear or vanish on the way. */
function validateAttribution(history: unknown): true {
  if (isMissing(history)) return true
  const ids = new Set<unknown>()
  const sound = (event: Unchecked<AttributionAdjustment>) =>
    isText(event?.id) && isNew(event.id, ids) && date(event.date) && isShares(event.before) && isShares(event.after)
  if (!isList(history, 100) || !history.every(event => sound(event as Unchecked<AttributionAdjustment>))) {
    throw refusal('Invalid worker attribution history.')
  }
  for (const { before, after } of history as AttributionAdjustment[]) {
    if (sum(before) !== sum(after)) throw refusal('Worker attribution must preserve invoice revenue.')
  }
  return true
}

export function validate({ documents }: Pick<BusinessRecords, 'documents'>): true {
  for (const { attributionAdjustments } of documents) validateAttribution(attributionAdjustments)
  return true
}
