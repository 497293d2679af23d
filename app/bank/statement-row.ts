import type { BusinessDate, Pence } from '../shared/records.ts'
import type { Text } from '../shared/texts/index.ts'

/** One line of a bank statement. */
export interface StatementRow {
  /** Whether date and amount are known. */
  valid: boolean
  date: BusinessDate
  /** Money in is above zero. */
  amount: Pence
  balance: Pence | null
  description: string
  reference: string
  externalId: string
  /** Its place in the file: the row of a table, or the number of the line in the whole reading. */
  sourceRow: number
  page: number | null
  source: 'native' | 'ocr' | 'table'
  /** Somebody should compare it with the original. */
  reviewRequired: boolean
  /** From 0 to 1. */
  confidence: number
  warnings: Text[]
  error?: Text
}

/** A statement as it was read. */
export interface Statement {
  rows: StatementRow[]
  /** What is wrong with the whole, in English. */
  warnings: string[]
  /** The account is in another currency, so nothing was read. */
  nonSterling: boolean
  /** Which one, where that is known. */
  currency?: string
}

/** Why a row can't be taken over as it is. */
const unclear = (date: BusinessDate | undefined, amount: Pence | undefined): Text | undefined => {
  if (date === undefined) return 'The date is missing or unclear.'
  return amount === undefined ? 'The amount is missing or unclear.' : undefined
}

type Listed = Pick<StatementRow, 'balance' | 'description' | 'reference' | 'externalId' | 'sourceRow'> & {
  date: BusinessDate | undefined
  amount: Pence | undefined
  /** What else is wrong with it. */
  fault?: Text | undefined
}

/** A row of a table or a list, where everything has its place: what was read is sure. */
export function listedRow({ date, amount, balance, description, reference, externalId, sourceRow, fault }: Listed): StatementRow {
  const error = fault ?? unclear(date, amount)
  return {
    valid: error === undefined,
    date: date ?? '',
    amount: amount ?? 0,
    balance,
    description: description.slice(0, 2000),
    reference: reference.slice(0, 200),
    externalId: externalId.slice(0, 200),
    sourceRow,
    page: null,
    source: 'table',
    reviewRequired: false,
    confidence: error ? 0 : 1,
    warnings: [],
    ...(error && { error }),
  }
}
