import type { BusinessRecords, Pence } from '../../shared/records.ts'
import type { Refusal } from '../../shared/refusal.ts'
import { decimal, id } from '../helpers.ts'

// The page makes a request id for each payment dialog and sends it with the form. It becomes the id of what is recorded,
// so a dialog that is sent twice, or again after a lost answer, is recognised.

const REQUEST = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i

export interface Submission {
  requestId?: unknown
}

export const newId = (requestId: unknown): string => (typeof requestId === 'string' ? requestId.toLowerCase() : id())

/** What the same request has already recorded. */
export function submitted({ documents }: Pick<BusinessRecords, 'documents'>, requestId: unknown, conflict: () => Refusal) {
  if (requestId === undefined || requestId === null) return undefined
  if (typeof requestId !== 'string' || !REQUEST.test(requestId)) throw conflict()
  const wanted = requestId.toLowerCase()
  const found = documents.flatMap(document =>
    document.payments.filter(payment => payment.id.toLowerCase() === wanted).map(payment => ({ document, payment })),
  )
  if (found.length > 1) throw conflict()
  return found[0]
}

/** The amount of a form that was sent again. */
export function amountAgain(amount: unknown, conflict: () => Refusal): Pence {
  try {
    return decimal(amount)
  } catch {
    throw conflict()
  }
}
