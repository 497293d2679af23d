// What the page and the main side tell each other while somebody records what a stored original proves.
import type { Suggestion } from './bank-import.ts'
import type { BusinessDate, OperationResult, Pence, SourceDocument, StatementPaymentLink } from './records.ts'
import type { PublicState } from './state.ts'

/** The day by which an original belongs to a period; of one without a date, the day in UTC on which it was stored. */
export const periodDate = ({ date, createdAt }: Pick<SourceDocument, 'date' | 'createdAt'>) => date || createdAt.slice(0, 10)

/** One incoming payment of a statement, as it was read. */
export interface StatementPaymentRow {
  /** Tells it from all others of its statement, at every reading. */
  key: string
  /** The key that it had when it was recorded, if that was another one. */
  earlierKey?: string
  page: number | null
  date: BusinessDate
  amount: Pence
  payer: string
  reference: string
  reviewRequired: boolean
}

type Matched = Partial<Pick<StatementPaymentLink, 'statementKey'>> & Pick<StatementPaymentLink, 'date' | 'amount'>

/** Whether a payment was matched to this line. The key counts lines, and a later version of the reader may find more of them. */
export const isMatched = (
  { key, earlierKey = key, date, amount }: Pick<StatementPaymentRow, 'key' | 'earlierKey' | 'date' | 'amount'>,
  match: Matched,
): boolean => match.statementKey === earlierKey && match.date === date && match.amount === amount

export interface StatementReading<Row = StatementPaymentRow & { linked: boolean; suggestions: Suggestion[] }> {
  /** Lines that could not be read. */
  rejected: number
  /** What stands on the first of them, so that somebody finds them on the paper. */
  unread: { text: string; amount: Pence }[]
  /** How much is wrong with the whole. */
  warnings: number
  /** The account is in another currency, so nothing was read. */
  nonSterling: boolean
  rows: Row[]
}

/** A form about an original: texts as typed, ticks as true or false. */
export interface EvidenceOperation {
  kind: string
  sourceDocumentId: string
  /** Of this opening of the form: the same one never records twice. */
  requestId: string
  /** The values were compared with the original. */
  confirm: boolean
  confirmDuplicate?: boolean
  date?: string
  amount?: string
  // Of a payment on a statement
  statementPayment?: boolean
  separatePayment?: boolean
  existingPaymentId?: string
  statementEntryId?: string
  payer?: string
  /** Of the review, once that was seen. */
  reviewToken?: string
  [field: string]: unknown
}

/** What an operation would record. */
export interface OperationReview extends Partial<Omit<StatementPaymentLink, 'kind' | 'date' | 'amount'>> {
  token: string
  kind: 'expense' | 'payment'
  date: BusinessDate
  amount: Pence
  vat?: Pence
  net?: Pence
  category?: string
  sourceName: string
  clientName: string
  invoice: string
  balanceBefore: Pence | null
  balanceAfter: Pence | null
  /** What an already recorded payment says of itself. */
  existingReference?: string
  replayed?: boolean
}

export type OperationReply = OperationResult & { replayed?: boolean; state: PublicState }
